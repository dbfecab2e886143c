#pragma once

#include "chat/forward/transmit_sections_controller.h"
#include "platform/objects/stored_object.h"
#include "platform/views/tree/view.h"

class PersonSearch;
class YWTransmitRootController;

// The forward picker's tab of the contact groups, whose members are ticked, or of the public groups, of which
// a tap chooses one.
class YWTransmitGroupController : public TransmitSectionsController {
 public:
  enum Type { kPublicGroups = 0, kCustomGroups = 1 };

  YWTransmitGroupController(Type type, YWTransmitRootController& picker);  // which owns this

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 protected:
  bool isOpen(StoredObject& section) const override;
  void dress(SectionView& header) const override;
  void headerTapped(StoredObject& section) override;
  void markPressed(SectionView& header) override;
  void reload() override;

 private:
  const Type type_;
  YWTransmitRootController& picker_;
  std::shared_ptr<PersonSearch> search_;
  std::shared_ptr<View> noContactView_;
};
