#pragma once

#include "platform/base/timer.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/touches/every_move.h"
#include "settings/lock/draw_pattern_lock_view.h"

// A screen on which a pattern is drawn. The drawing may begin anywhere, and belongs to the finger that began
// it.
class PatternController : public ViewController {
 public:
  const std::shared_ptr<DrawPatternLockView>& nightDotView() const { return nightDotView_; }

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 protected:
  void addBoard(double top, const DrawPatternLockView::Dots& dots);
  // The finger was lifted after at least one dot.
  virtual void didDraw(const QString& key) = 0;
  // The drawing stays for half a second, in which no other can begin.
  void holdDrawing();

 private:
  std::shared_ptr<DrawPatternLockView> nightDotView_;
  std::optional<int> firstTouch_;
  EveryMove everyMove_;  // or a dot of a right drawing could be missing
  Timer hold_;
};
