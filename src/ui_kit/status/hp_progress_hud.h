#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/tree/view.h"

#include <atomic>

class ImageView;
class Label;
class OverlayWindow;
class Spinner;

// The one display of progress and results: a dark box with a spinner or an icon and a short text, above
// everything else. Any thread; the calls take effect on the main queue, in their order.
//
//   HPProgressHUD::showProgressWithStatus("正在登录", 17);   // says by itself when no answer comes
//   HPProgressHUD::dismiss();                               // or showSuccessWithStatus(),
//   showErrorWithStatus()
class HPProgressHUD : public View {
 public:
  // What lies around the box. All but kNone keep touches from the screens.
  enum class Mask { kNone = 1, kClear = 2, kBlack = 3, kGradient = 4 };

  static void show() { showWithStatus({}); }
  static void showWithStatus(const QString& status, Mask mask = Mask::kGradient,
                             bool networkIndicator = false);
  static void showWithMaskType(Mask mask, bool networkIndicator = false) {
    showWithStatus({}, mask, networkIndicator);
  }
  // A text alone, for that many seconds.
  static void showWithStatus(const QString& status, double duration);
  // A spinner that turns into an error when nobody has ended it in time.
  static void showProgressWithStatus(const QString& status, double duration);
  static void showSuccessWithStatus(const QString& status, double duration = 1);
  static void showErrorWithStatus(const QString& status, double duration = 1);

  // These change a box that is up.
  static void setStatus(const QString& status);
  static void dismiss();
  static void dismissAfterDelay(double delay);  // with the time-out error
  static void dismissWithStatus(const QString& status, double delay);
  static void dismissWithSuccess(const QString& status, double delay = 0.9);
  static void dismissWithError(const QString& status, double delay = 0.9);

  // While false, requests to end or change the box are dropped.
  static void setCanDismiss(bool canDismiss);
  // False from the moment the box begins to go.
  static bool isVisible();

  static HPProgressHUD& sharedView();  // main thread

  HPProgressHUD();
  ~HPProgressHUD() override;
  void draw(QPainter& painter) override;
  void setAlpha(double alpha) override;

 private:
  enum class Icon { kNone, kSuccess, kError };

  void appear(const QString& status, Mask mask, bool networkIndicator);
  void end(const QString& status, Icon icon, double delay);
  void vanish(std::function<void()> completion = {});
  void timeOut();
  void layOut(const QString& status);
  void makeBox();
  void position();
  void moveWithKeyboard(const Notification& notification);
  void setNetworkIndicator(bool shows);

  std::shared_ptr<OverlayWindow> overlayWindow_;
  std::shared_ptr<ImageView> hudView_;  // the box; it goes with the window, its content stays
  std::shared_ptr<Label> stringLabel_;
  std::shared_ptr<ImageView> imageView_;
  std::shared_ptr<Spinner> spinnerView_;
  std::vector<Observation> keyboard_;
  Timer fadeOutTimer_;  // the one pending dismissal or time-out
  Mask maskType_ = Mask::kGradient;
  bool showsNetworkIndicator_ = false;
  bool onlyText_ = false;

  // Read by whoever calls, on any thread; the view itself is the main thread's.
  static inline std::atomic<bool> canDismiss_ = true;
  static inline std::atomic<bool> isOpaque_ = false;
};
