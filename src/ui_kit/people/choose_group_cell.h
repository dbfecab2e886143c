#pragma once

#include "ui_kit/people/person_cell.h"

class CustomGroup;
class PublicGroupChat;

// A picker's row of a person, a contact group or a public group.
class ChooseGroupCell : public PersonCell {
 public:
  enum Type { kPerson = 0, kCustomGroup = 1, kPublicGroup = 2 };  // cellType

  // The item's row, marked as the manager says.
  static std::shared_ptr<ChooseGroupCell> configureSelectedCell(const YWSelectedManager& manager,
                                                                StoredObject* item, TableView& table);

  explicit ChooseGroupCell(const QString& reuseIdentifier);

  // Null changes nothing.
  CustomGroup* customGroup() const { return customGroup_; }
  void setCustomGroup(CustomGroup* group) { customGroup_ = group ? group : customGroup_; }
  PublicGroupChat* publicGroupChat() const { return publicGroupChat_; }
  void setPublicGroupChat(PublicGroupChat* chat) { publicGroupChat_ = chat ? chat : publicGroupChat_; }

  void layoutSubviews() override;

 private:
  CustomGroup* customGroup_ = nullptr;
  PublicGroupChat* publicGroupChat_ = nullptr;
};
