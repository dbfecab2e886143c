#include "ui_kit/scanning/scanned_text.h"

#include "api/router.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/digests.h"
#include "utilities/text.h"

#include <QUrl>

namespace {

constexpr char kWrongKind[] = "二维码类型错误！", kNotAdded[] = "无法添加该联系人！",
               kLoginFailed[] = "登录失败！";
enum CardField { kName = 0, kAccount = 1, kRemark = 5, kPersonId = 6, kCardFields = 7 };

// Only somebody who is stored with this id and this account.
Person* personOfLink(const QString& link) {
  QHash<QString, QString> values;
  for (const QString& part : link.section('#', 0, 0).section('?', 1).split('&')) {
    if (part.contains('=')) values[part.section('=', 0, 0)] = part.section('=', 1, 1);
  }
  if (!values.contains("id") || values.value("account").isEmpty()) return nullptr;
  return accountStore().main().first<Person>({"personId=%lld and account=%@", values["id"].toLongLong(),
                                              QUrl::fromPercentEncoding(values["account"].toUtf8())});
}

// Anybody can print a card, so it never gets an id that belongs to somebody else. The servers know ids of 32
// bits: a longer one would be cut to a colleague's.
bool openCard(const QStringList& card) {
  ObjectContext& stored = accountStore().main();
  const QStringList address = card[kAccount].split('@');
  if (address.size() != 2 || !stored.first<Domain>({"name = %@", text::trim(address[1])})) return false;
  const qint64 id = card[kPersonId].toUInt();
  if (id == 0) return false;
  Person* const owner = stored.first<Person>({"personId = %lld", id});
  if (owner && !owner->account().isEmpty() && owner->account() != card[kAccount]) return false;

  const Predicate isThisOne("account = %@", card[kAccount]);
  // Somebody who has left may have had the same address.
  Person* const known = owner && !owner->account().isEmpty() ? owner : stored.first<Person>(isThisOne);
  if (known) {
    router::openScannedCard(known, known->isFriendForOrgMode() ? QStringList() : card);
    return true;
  }
  accountStore().save([&](SaveContext& save) {
    Person* const person = Person::findOrCreateByPersonId(id, save);
    if (!person->account().isEmpty()) return;  // the directory has brought it meanwhile
    person->setAccount(card[kAccount]);
    person->setName(card[kName]);
    person->setUpdateTime(0);
    person->setHeadPic("10000");
    person->setRemark(card[kRemark]);
    person->setPersonState(qint16(person->storedPersonState() & ~kStateDeleted));
  });
  Person* const made = stored.first<Person>(isThisOne);
  if (made) router::openScannedCard(made, card);
  return made;
}

}  // namespace

void ScannedText::openScanner(Opener opener) {
  router::openScanner(handler(opener),
                      opener == kAddContact ? ScanEntrance::kAddContact : ScanEntrance::kAnything);
}

ScanHandler ScannedText::handler(Opener opener) {
  return std::bind_front(&ScannedText::didScan, std::make_shared<ScannedText>(opener));
}

ScannedText::ScannedText(Opener opener) : opener_(opener) {
  loginAnswers_.loginCodeStatus = [this](LoginCodeOperation&, int status) { loginCodeStatus(status); };
}

ScannedText::~ScannedText() {
  if (!operation_) return;
  operation_->cancel();
  HPProgressHUD::dismiss();
}

void ScannedText::didScan(const std::shared_ptr<Scanner>& scanner, const QString& text) {
  scanner_ = scanner;
  scanner->pauseCapture();
  const bool wantsPerson = opener_ == kAddContact;
  if (const QStringList fields = text.split('_'); fields.size() == 5 && fields[0] == "YarrowenWLogin") {
    return wantsPerson ? scanner->showErrorNotice(localized(kWrongKind)) : beginLogin(*scanner, fields);
  }
  if (text.contains("http:")) {
    if (Person* const person = personOfLink(text)) return router::openPersonCard(person);
    if (wantsPerson) return scanner->showErrorNotice(localized(kNotAdded));
  }
  const QStringList card = text.split('|');
  if (card.size() != kCardFields) {
    return wantsPerson ? scanner->showErrorNotice(localized(kWrongKind)) : router::openScanResult(text);
  }
  if (!openCard(card)) scanner->showErrorNotice(localized(kNotAdded));
}

void ScannedText::beginLogin(Scanner& scanner, const QStringList& fields) {
  const QString salt = kLoginCodeSalt.text();
  if (salt.isEmpty()) return scanner.showErrorNotice(localized(kLoginFailed));
  if (digests::md5(fields[1] + fields[2] + fields[3] + salt).toLower() != fields[4]) {
    return opener_ == kFunctions ? scanner.showErrorNotice(localized(kLoginFailed))
                                 : scanner.continueCapture();
  }
  if (DataUtil::getCurrentNet().isEmpty()) {
    return scanner.showErrorNotice(localized("登录电脑版失败，请检查您的网络设置。"));
  }
  HPProgressHUD::showProgressWithStatus(localized("正在处理..."), 17);
  if (operation_) operation_->cancel();
  operation_ = std::make_shared<LoginCodeOperation>();
  operation_->setCode(fields[1]);
  operation_->setHost(text::ipStringFromLong(fields[2].toLongLong()));
  operation_->setPort(fields[3].toUShort());
  operation_->setDelegate(delegateOf(this, &ScannedText::loginAnswers_));
  if (!operation_->start()) return loginCodeStatus(-1);
  operation_->loginCode();
}

void ScannedText::loginCodeStatus(int status) {
  const auto operation = std::exchange(operation_, nullptr);
  if (!operation) return;
  HPProgressHUD::dismiss();
  if (status == 0) return router::openCodeLoginConfirm(operation);
  operation->cancel();
  const auto scanner = scanner_.lock();
  if (!scanner) return;
  if (status == -1) return scanner->showErrorNotice(localized("连接服务器失败！"));
  if (status == 1) return scanner->showErrorNotice(localized("二维码已失效，请到电脑版重新刷新。"));
  if (status == 2) HPProgressHUD::showErrorWithStatus(localized(kLoginFailed), 2);
  scanner->continueCapture();
}
