#include "files/codes/my_qr_code_card_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/person.h"
#include "directory/records/people/contact_select_single_result.h"
#include "platform/base/localized.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/photos/photo_library.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/people/account_line.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/geometry.h"

#include <QUrl>

namespace {

constexpr double kCodeSide = 200, kHeadSide = 40;

QString cardLink(const Accountx& account) {
  const Person* const person = account.person();
  const QString address = person ? person->account() : account.account();
  const QString host = kCardHost.text().isEmpty() ? address.section('@', -1) : kCardHost.text();
  return QString("http://%1/reg/qr.php?type=0&account=%2&id=%3&serverMode=%4")
      .arg(host, QString::fromLatin1(QUrl::toPercentEncoding(address)),
           QString::number(person ? person->personId() : account.personId()),
           QString::number(account.serverMode()));
}

}  // namespace

MyQRCodeCardController::MyQRCodeCardController() {
  session_.didHandleRecvData = [this](SessionContext&, const auto& record, quint16) {
    const auto card = std::dynamic_pointer_cast<ContactSelectSingleResult>(record);
    if (card && card->account == Accountx::currentAccount()->account()) qrCodeImageSet();
  };
}

void MyQRCodeCardController::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  qrCodeimageview_ =
      std::make_shared<ImageView>(QRectF((page::width() - kCodeSide) / 2, 30, kCodeSide, kCodeSide));
  qrCodeimageview_->setBackgroundColor(Qt::white);
  qrCodeimageview_->setBorder(0.5, white(0.5));
  view()->addSubview(qrCodeimageview_);
  qrCodeImageSet();
  const auto logo = page::ownAvatar(kHeadSide);
  logo->setCenter(qrCodeimageview_->bounds().center());
  qrCodeimageview_->addSubview(logo);

  const double top = frame::maxY(*qrCodeimageview_) + 20;
  addBox(Accountx::currentAccount()->person(), top);
  page::addButton(
      *view(), {10, top + 100, page::width() - 20, 40}, localized("saveToAlbum"), page::kGreen,
      [this] { savePicToAlbum(); }, 3)
      ->setFont(Font::system(16));
}

void MyQRCodeCardController::addBox(const Person* person, double top) {
  const auto box = std::make_shared<View>(QRectF(10, top, page::width() - 20, 80));
  box->setBackgroundColor(Qt::white);
  box->setBorder(0.5, white(198 / 255.0));
  view()->addSubview(box);
  const auto head = page::ownAvatar(kHeadSide);
  frame::setOrigin(*head, {20, 20});
  box->addSubview(head);
  if (!person) return;
  const auto addLabel = [&](double y, const QString& text, const Font& font, const QColor& color) {
    const auto label = std::make_shared<Label>(QRectF(70, y, box->width() - 80, 20));
    label->setFont(font);
    label->setTextColor(color);
    label->setText(text);
    box->addSubview(label);
  };
  addLabel(25, person->name(), Font::boldSystem(18), Qt::black);
  const QString line = accountLineOf(*person);
  addLabel(42, line.isEmpty() ? person->name() : line, Font::system(13), rgb(29, 147, 221));
}

void MyQRCodeCardController::viewWillAppear(bool animated) {
  SessionScreen::viewWillAppear(animated);
  Person* const person = Accountx::currentAccount()->person();
  if (person && person->isOnline() && SingletonObject::getWNetWorkStatus() != 0) {
    CommManager::getContactInfoSingle(person);
  }
}

void MyQRCodeCardController::qrCodeImageSet() {
  qrCodeimageview_->setImage(qr_code::make(cardLink(*Accountx::currentAccount()), 2 * kCodeSide));
}

void MyQRCodeCardController::savePicToAlbum() {
  // The album may lie on a network drive that is out of reach.
  HPProgressHUD::showProgressWithStatus({}, PendingRequest::kTimeOut);
  PhotoLibrary::shared().save(qrCodeimageview_->snapshot(), [](bool isSaved) {
    if (isSaved) return HPProgressHUD::showSuccessWithStatus(localized("保存成功！"), 1);
    HPProgressHUD::dismiss();
    AlertViewUtil::showAlertWithMessage(
        localized("请在iPhone的“设置-隐私-照片”选项中，允许YarrowenW访问您的照片。"), localized("无法保存"));
  });
}
