#include "files/codes/yw_scan_view_controller.h"

#include "files/codes/yw_scan_mask_view.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/camera/camera_view.h"
#include "platform/device/codes/qr_code.h"
#include "platform/views/motion/animation.h"
#include "platform/views/motion/sight.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/theme.h"

namespace {

constexpr double kBarHeight = 54;
constexpr double kLineStep = 5, kLineSeconds = 0.1;
constexpr double kOutOfSight = 2;
constexpr char kAim[] = "对准二维码就能自动识别";

double scale() { return page::width() / 320; }

}  // namespace

YWScanViewController::YWScanViewController(ScanHandler handler, ScanEntrance whichEntrance)
    : handler_(std::move(handler)), whichEntrance_(whichEntrance) {
  setTitle(localized("扫一扫"));
  pickerEvents_.didFinishPickingMedia = [this](ImagePickerController&, const PickedMedia& media) {
    decodeImage(media.originalImage);
  };
  pickerEvents_.didCancel = [this](ImagePickerController&) { closePicker(); };
  noticeEvents_.didDismiss = [this](TQAlertView&, int) { continueCapture(); };
  noCodeEvents_.didDismiss = [this](TQAlertView&, int) { closePicker(); };
}

void YWScanViewController::viewDidLoad() {
  view()->setBackgroundColor(Qt::black);
  capture_ = std::make_shared<CameraView>(QRectF(0, 0, page::width(), page::height()));
  capture_->didReadCode = [this](const QString& text) { didSee(text); };
  capture_->didFail = [this] {
    pauseCapture();
    noticeLabel_->setText(localized("没有可用的相机，请从相册选择"));
  };
  view()->addSubview(capture_);
  addWindow();
  addBottomBar();
  background_ =
      observe(kApplicationWillResignActiveNotification, [this](const Notification&) { setTorch(false); });
}

void YWScanViewController::addWindow() {
  const auto box = std::make_shared<ImageView>(images::pngImageNamed("blue122/card_box2"));
  const double width = std::round(box->width() * scale()), height = std::round(box->height() * scale());
  const QRectF window((page::width() - width) / 2, (page::height() - kBarHeight - height) / 2, width, height);
  box->setFrame(window);
  const auto mask = std::make_shared<YWScanMaskView>(capture_->frame(), window);
  mask->addSubview(box);
  view()->addSubview(mask);

  noticeLabel_ = page::addLine(*view(), window.bottom() + 16, localized(kAim), 13, white(0.75));
  frame::setHeight(*noticeLabel_, 20);
  minLineY_ = window.top() + 5;
  maxLineY_ = window.bottom() - 10;
  line_ = std::make_shared<ImageView>(images::pngImageNamed("blue122/card_thread"));
  line_->setFrame({window.left() + 5, minLineY_, width - 10, line_->height()});
}

void YWScanViewController::addBottomBar() {
  const auto bar = std::make_shared<View>(QRectF(0, page::height() - kBarHeight, page::width(), kBarHeight));
  bar->setBackgroundColor(ThemeManager::themeToolbarBlackColor());
  view()->addSubview(bar);
  const auto at = [](double x) { return QRectF(x * scale(), (kBarHeight - 32) / 2, 120 * scale(), 32); };
  page::addButton(*bar, at(28), localized("相册选择"), page::skin(), [this] { pickFromLibraryHandle(); });
  torchButton_ = page::addButton(*bar, at(172), localized("开灯"), page::skin(),
                                 [this] { setTorch(!capture_->camera().isTorchOn()); });
}

void YWScanViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  isShown_ = true;
  continueCapture();
}

void YWScanViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  isShown_ = false;
  pauseCapture();
}

void YWScanViewController::pauseCapture() {
  if (!std::exchange(isScanning_, false)) return;
  setTorch(false);  // it can't outlast the camera's run
  capture_->stop();
  scanTimer_.stop();
  outOfSight_.stop();
}

void YWScanViewController::continueCapture() {
  if (!isShown_ || std::exchange(isScanning_, true)) return;
  awaitNextCode();
  noticeLabel_->setText(localized(kAim));
  capture_->start();
  if (!line_->superview()) view()->addSubview(line_);
  scanTimer_ = Timer::repeating(
      kLineSeconds, [this] { moveDetail(); }, sight::queue());
}

void YWScanViewController::showErrorNotice(const QString& text) {
  pauseCapture();
  AlertViewUtil::showAlertNoTitle(text)->delegate = delegateOf(this, &YWScanViewController::noticeEvents_);
}

void YWScanViewController::moveDetail() {
  const double y = frame::minY(*line_);
  if (y >= maxLineY_) direction_ = -1;
  if (y <= minLineY_) direction_ = 1;
  animate({.duration = kLineSeconds, .curve = Curve::kLinear},
          [this] { frame::addY(*line_, direction_ * kLineStep); });
}

void YWScanViewController::setTorch(bool isOn) {
  capture_->camera().setTorch(isOn);
  torchButton_->setTitle(localized(isOn && capture_->camera().isTorchOn() ? "关灯" : "开灯"));
}

void YWScanViewController::didSee(const QString& text) {
  if (text == lastCode_) return awaitNextCode();
  lastCode_ = text;
  report(text);
}

void YWScanViewController::awaitNextCode() {
  outOfSight_ = Timer::once(kOutOfSight, [this] { lastCode_ = QString(); });
}

void YWScanViewController::report(const QString& text) {
  const auto self = ref(this);
  pauseCapture();
  if (handler_) handler_(self, text);
}

void YWScanViewController::pickFromLibraryHandle() {
  if (!ImagePickerController::isSourceTypeAvailable(ImagePickerController::SourceType::kPhotoLibrary)) {
    AlertViewUtil::showAlertNoTitle(localized("设备不可用"));
    return;
  }
  const auto picker = std::make_shared<ImagePickerController>();
  picker->pickerDelegate = delegateOf(this, &YWScanViewController::pickerEvents_);
  pauseCapture();
  presentViewController(picker, true);
}

void YWScanViewController::decodeImage(const QImage& picture) {
  HPProgressHUD::show();
  const auto done = decoding_.onMain(std::bind_front(&YWScanViewController::didDecodeImage, this));
  ThreadManager::executeInBackgroundWithBlock([picture, done] { done(qr_code::read(picture)); },
                                              HPProgressHUD::dismiss);
}

void YWScanViewController::didDecodeImage(const std::optional<QString>& text) {
  if (!text) {
    const bool wantsPerson = whichEntrance_ != ScanEntrance::kAnything;
    AlertViewUtil::showAlertNoTitle(localized(wantsPerson ? "二维码类型错误！" : "图片不是二维码！"))
        ->delegate = delegateOf(this, &YWScanViewController::noCodeEvents_);
    return;
  }
  // Only afterwards: coming back into view starts the camera, which the owner wants paused.
  closePicker([self = weak(this), text = *text] {
    if (const auto screen = self.lock()) screen->report(text);
  });
}

void YWScanViewController::closePicker(Completion completion) {
  decoding_.renew();
  if (presentedViewController()) dismissViewControllerAnimated(true, std::move(completion));
}
