#pragma once

#include "platform/base/site_settings.h"
#include "ui_kit/navigation/session_screen.h"

class ImageView;
class Person;

inline constexpr SiteSetting kCardHost{"cardHost"};

// The user's own QR card: whoever scans it gets to the user's contact card.
class MyQRCodeCardController : public SessionScreen<ViewController> {
 public:
  MyQRCodeCardController();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  void addBox(const Person* person, double top);
  void qrCodeImageSet();
  void savePicToAlbum();

  std::shared_ptr<ImageView> qrCodeimageview_;
};
