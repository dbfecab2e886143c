#pragma once

#include "settings/lock/pattern_controller.h"

class DrawTableView;
class Label;

// A new pattern is drawn twice. Nothing is stored before the two agree; then the lock is on.
class DrawPatternLockViewController : public PatternController {
 public:
  const std::shared_ptr<DrawTableView>& drawTable() const { return drawTable_; }

  void viewDidLoad() override;

 private:
  void didDraw(const QString& key) override;
  void setNoticeLabelMessage(const QString& key);
  void setSuccPopToViewController();

  std::shared_ptr<DrawTableView> drawTable_;
  std::shared_ptr<Label> noticeLabel_;
  QString password1_;  // the first drawing, while the second is awaited
  Timer nextNotice_;
  Timer leave_;
};
