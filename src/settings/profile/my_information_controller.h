#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/photos/image_picker_controller.h"
#include "settings/profile/card_controller.h"
#include "settings/profile/modify_my_information_controller.h"

// The user's own profile, and the way to change each part of it.
class MyInformationController : public CardController {
 public:
  MyInformationController();

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;

 private:
  RowSections sections() override;
  RowSection identity();
  std::function<void()> edit(ModifyMyInformationController::Type type, const char* titleKey);
  void changeHeadImage();
  void movieAndImage(ImagePickerController::SourceType source);
  void didPick(const QImage& square);

  ImagePickerDelegate picks_;
  Observation avatars_, changes_;
  bool didShow_ = false;
};
