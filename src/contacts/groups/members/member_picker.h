#pragma once

#include "ui_kit/people/contact_picker.h"

class PublicGroupChat;
class ViewController;

// The picker for new members of a group, above the screen that keeps this as a member. A choice that is not
// empty goes to the block, when there is a network; then the picker goes.
class MemberPicker {
 public:
  using Send = std::function<void(const QList<Person*>& chosen)>;

  explicit MemberPicker(ViewController& opener) : opener_(opener) {}

  void openForPublicGroup(const PublicGroupChat& group, const QList<Person*>& locked, Send send);
  // The user is locked as well.
  void openForCustomGroup(const QList<Person*>& locked, const QList<Person*>& chosen, Send send);

 private:
  void open(ContactPicker picker, const QString& limitKey, Send send);

  ViewController& opener_;
  std::shared_ptr<YWSelectedDelegate> picking_;
};
