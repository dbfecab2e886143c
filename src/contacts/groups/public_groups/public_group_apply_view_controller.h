#pragma once

#include "ui_kit/rows/rows_view_controller.h"
#include "ui_kit/status/pending_request.h"
#include "ui_kit/swipe/ui_scroll_view_gesture_recognizer_delegate.h"

struct GroupQueryResultOne;
class Person;
class PublicGroupChat;

// What is known of a public group that need not be stored.
struct PGAObject {
  quint16 validateType = 0;   // who wants to join: 0 may, 1 has to ask, 2 may not
  Person* creater = nullptr;  // null when the directory doesn't have them
  QString name;
  QString synopsis;
  quint64 chatId = 0;
  QString createrName;  // as the search tells it, for an owner outside the directory
};

// The profile of a public group, and the button by which one joins it.
class PublicGroupApplyViewController : public RowsViewController {
 public:
  static std::shared_ptr<PublicGroupApplyViewController> withPublicGroup(const PublicGroupChat* group);
  static std::shared_ptr<PublicGroupApplyViewController> withQueryResultOne(const GroupQueryResultOne& group);
  explicit PublicGroupApplyViewController(const PGAObject& infoObject);

  bool showApplyButton = true;  // before the view is loaded

  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  void applyHandle();

  const PGAObject infoObject_;
  std::optional<UIScrollViewGestureRecognizerDelegate> gestureDelegate_;
  PendingRequest request_;
};
