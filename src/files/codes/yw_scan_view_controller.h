#pragma once

#include "api/scanner.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/device/photos/image_picker_controller.h"
#include "ui_kit/alerts/tq_alert_view.h"

class CameraView;

// Reads QR codes from the camera or from a picture of the library. It is paused when it hands a text to its
// owner, who alone knows what that means, and scans again whenever it comes into view.
class YWScanViewController : public ViewController, public Scanner {
 public:
  YWScanViewController(ScanHandler handler, ScanEntrance whichEntrance);

  bool isScanning() const { return isScanning_; }
  void pauseCapture() override;
  void continueCapture() override;  // nothing while another screen covers it
  void showErrorNotice(const QString& text) override;

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  void addWindow();
  void addBottomBar();
  void moveDetail();
  void setTorch(bool isOn);
  void pickFromLibraryHandle();
  void decodeImage(const QImage& picture);
  void didDecodeImage(const std::optional<QString>& text);
  void closePicker(Completion completion = {});
  void didSee(const QString& text);
  void awaitNextCode();
  void report(const QString& text);

  const ScanHandler handler_;
  const ScanEntrance whichEntrance_;
  std::shared_ptr<CameraView> capture_;
  std::shared_ptr<View> line_;
  std::shared_ptr<Label> noticeLabel_;
  std::shared_ptr<Button> torchButton_;
  double minLineY_ = 0, maxLineY_ = 0;
  int direction_ = 0;  // of the line: 1 is down
  bool isScanning_ = false;
  bool isShown_ = false;

  // The code that was handed over last counts again only when it has been out of sight: it is still before
  // the camera while the user reads what has become of it, and when he comes back.
  QString lastCode_;
  Timer outOfSight_;
  Timer scanTimer_;
  Observation background_;
  ImagePickerDelegate pickerEvents_;
  TQAlertViewDelegate noticeEvents_, noCodeEvents_;
  Lifetime decoding_;
};
