#pragma once

#include "chat/forward/transmit_sections_controller.h"
#include "directory/person.h"
#include "platform/objects/stored_object.h"
#include "ui_kit/people/tree/section_view.h"

// The forward picker's tab of the user's own department; of the organisation for a user who is in none.
class TransmitMyDeptController : public TransmitSectionsController {
 public:
  explicit TransmitMyDeptController(std::shared_ptr<YWSelectedManager> manager)
      : TransmitSectionsController(std::move(manager)) {}

  void viewDidLoad() override;

 protected:
  int sectionCount() const override { return std::min(sections_->count(), 1); }
  bool isOpen(StoredObject&) const override { return open_; }
  void dress(SectionView& header) const override;
  void headerTapped(StoredObject&) override { open_ = !open_; }
  void markPressed(SectionView& header) override;

 private:
  // Its own members, without those of the departments in it.
  QList<Person*> choosable(const SectionView& header) const;

  bool open_ = false;
};
