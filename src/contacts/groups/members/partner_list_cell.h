#pragma once

#include "ui_kit/swipe/swipe_table_cell.h"

class Person;

// A member of a group: picture, name and remark, behind a badge for the owner and the administrators. A tap
// on the picture opens the person's card.
class PartnerListCell : public SwipeTableCell {
 public:
  static constexpr double kHeight = 56;

  PartnerListCell(const QString& reuseIdentifier, TableView& table);

  Person* person() const { return person_; }
  void setPerson(Person* person);  // null changes nothing
  // As Person::publicGroupStateInGroupChat() gives it; 0 leaves no room for a badge.
  void setLevel(qint64 level);
  void setIndent(double indent);

  void layoutSubviews() override;

 private:
  void toDetail();

  const std::shared_ptr<ImageView> groupImage_;
  Person* person_ = nullptr;
  qint64 level_ = 0;
  double indent_ = 0;
};
