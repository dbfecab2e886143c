#pragma once

#include "ui_kit/people/yw_selected_manager.h"

class DirectoryNode;

// What router::pickContacts is opened with. The picker never closes itself: its delegate does.
//
//   picking_.willSelectObjs = YWSelectedDelegate::withinLimit("群成员最多支持");
//   picking_.didFinishSelect = [this](YWSelectedManager&, const QList<Person*>& persons) {
//     ...
//     return true;
//   };
//   const auto delegate = delegateOf(this, &Screen::picking_);
//   router::pickContacts({.delegate = delegate, .title = localized("添加成员"), .ignoreObjs = members});
struct ContactPicker {
  std::weak_ptr<YWSelectedDelegate> delegate = {};
  QString title = {};
  QList<Person*> ignoreObjs = {};  // shown, but locked
  qint64 limit = YWSelectedManager::kNoLimit;
  QList<Person*> selectedObjs = {};  // chosen beforehand
  bool ignoreDefaultSelect = true;   // the locked ones are ticked, and count towards the limit
  bool showFriendOrg = true;         // other organisations, too
  bool showGroup = true;             // the way through contact groups and public groups
  // For a picker that is one tab of several, and has neither strip nor button of its own: the selection that
  // they share, in place of the delegate, the persons and the limit above.
  std::shared_ptr<YWSelectedManager> manager = {};
  bool isTransMsgSelect = false;  // the navigation bar stays during a search
};

// What router::pickDepartments is opened with: who in the user's organisation may see a post.
struct DepartmentPicker {
  // The organisation when it is chosen as a whole, and every chosen department with those below it.
  QList<DirectoryNode*> superRecvDepts = {};
  // Gets the same, never empty, just before the screen goes. Not called when the user goes back.
  std::function<void(const QList<DirectoryNode*>&)> didConfirm = {};
};

// Screens on which people are picked derive from this as well. The way back from a chat passes over them,
// unless somebody is chosen there who would be lost.
class PickerScreen {
 public:
  virtual ~PickerScreen() = default;
};
