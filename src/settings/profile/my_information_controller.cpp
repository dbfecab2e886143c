#include "settings/profile/my_information_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/services/other_service.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "settings/account/my_account_view_controller.h"
#include "settings/profile/more_my_information_controller.h"
#include "settings/profile/own_card.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/device.h"
#include "utilities/images.h"

namespace {

using Editor = ModifyMyInformationController;
using Source = ImagePickerController::SourceType;
using own_card::Field;

RowLook look() {
  RowLook facts = RowLook::facts();
  facts.highlights = false;
  return facts;
}

QString titled(const char* key) { return ' ' + localized(key); }

QString sexText() {
  const QString sex = own_card::value(Field::kSex);
  return sex == "1" ? localized("male") : sex == "2" ? localized("female") : QString();
}

void chooseSex() {
  const auto set = [](const char* sex) {
    return [sex] {
      if (PendingRequest::checkNetwork()) own_card::change(Field::kSex, sex, [](bool) {});
    };
  };
  choice_sheet::show({}, {{"male", set("1")}, {"female", set("2")}});
}

}  // namespace

MyInformationController::MyInformationController()
    : CardController(Accountx::currentAccount()->person(), look()) {
  setTitle(localized("myInformation"));
  picks_.didFinishPickingMedia = [this](ImagePickerController& picker, const PickedMedia& media) {
    picker.dismissViewControllerAnimated(true);
    didPick(media.editedImage);
  };
}

void MyInformationController::viewDidLoad() {
  CardController::viewDidLoad();
  avatars_ = observe(kAccountHeaderImage, [this](const Notification& notice) {
    if (person_ && notice.object.toLongLong() == person_->personId()) refresh();
  });
  changes_ = observe(own_card::kChanged, [this](const Notification&) { refresh(); });
}

void MyInformationController::viewDidAppear(bool animated) {
  CardController::viewDidAppear(animated);
  if (!std::exchange(didShow_, true)) CommManager::getContactInfoSingle(person_);
}

RowSections MyInformationController::sections() {
  const auto field = [this](const char* titleKey, Field shown, Editor::Type type, const char* editorKey) {
    return Row{.title = titled(titleKey), .value = own_card::value(shown), .action = edit(type, editorKey)};
  };
  return {
      {{{.title = titled("头像"),
         .action = [this] { changeHeadImage(); },
         .accessory = page::ownAvatar(30)}}},
      identity(),
      {{{.title = titled("sex"), .value = sexText(), .action = chooseSex},
        field("post", Field::kPost, Editor::kPost, "post"),
        field("个人签名", Field::kRemark, Editor::kRemark, "个性签名")}},
      {{field("mobile", Field::kMobile, Editor::kMobile, "mobile"),
        field("telephone", Field::kTel, Editor::kTel, "telephone"),
        field("电子邮件", Field::kEmail, Editor::kEmail, "电子邮件")}},
      {{{.title = titled("更多资料"),
         .action =
             [this] { page::push(*this, std::make_shared<MoreMyInformationController>(person_, true)); }}}},
  };
}

RowSection MyInformationController::identity() {
  const auto account = Accountx::currentAccount();
  Row name{.title = titled("姓名"), .value = person_ ? person_->name() : QString()};
  Row accounts{.title = titled("我的帐号"), .value = account->name()};
  // Of everybody else the organisation decides both.
  if (account->serverMode() == 2) {
    name.action = edit(Editor::kName, "姓名");
    accounts.action = [this] { page::push(*this, std::make_shared<MyAccountViewController>()); };
  }
  return {{name,
           accounts,
           {.title = titled("二维码名片"),
            .action = [this] { page::push(*this, router::openMyQRCodeCard.make(), "myQrCodeCard"); },
            .accessory = std::make_shared<ImageView>(images::pngImageNamed("blue122/business_card"))}}};
}

std::function<void()> MyInformationController::edit(Editor::Type type, const char* titleKey) {
  return [=, this] { page::push(*this, std::make_shared<Editor>(type), titleKey); };
}

void MyInformationController::changeHeadImage() {
  const auto from = [self = weak(this)](Source source) {
    return [=] {
      if (const auto screen = self.lock()) screen->movieAndImage(source);
    };
  };
  choice_sheet::show({}, {{"拍照", from(Source::kCamera)}, {"从相册选择", from(Source::kPhotoLibrary)}});
}

void MyInformationController::movieAndImage(Source source) {
  if (!ImagePickerController::isSourceTypeAvailable(source)) {
    return void(AlertViewUtil::showAlertNoTitle(localized("deviceUnavailable")));
  }
  if (source == Source::kCamera && !device::isCaptureAuthorization()) {
    return void(
        AlertViewUtil::showAlertNoTitle(localized("您没有权限访问相机，请在[设置->隐私->相机]打开权限。")));
  }
  const auto picker = std::make_shared<ImagePickerController>();
  picker->sourceType = source;
  picker->allowsEditing = true;
  picker->pickerDelegate = delegateOf(this, &MyInformationController::picks_);
  // Over the whole window, where no drag reaches the stack below.
  presentViewController(picker, true);
}

void MyInformationController::didPick(const QImage& square) {
  if (!PendingRequest::checkNetwork()) return;
  HPProgressHUD::showWithStatus(localized("请稍候..."));
  own_card::changeAvatar(square, [](bool succeeded) {
    if (succeeded) HPProgressHUD::dismiss();
  });
}
