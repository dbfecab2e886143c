#include "notices/mail/web_mail.h"

#include "api/accountx.h"
#include "platform/base/keychain.h"
#include "store/items/mail_chat.h"
#include "utilities/data_util.h"
#include "utilities/web_requests.h"

namespace {

QString site() {
  return "http://" +
         (kWebMailHost.text().isEmpty() ? "mail." + Accountx::currentDomain() : kWebMailHost.text());
}

// The keychain has it only for those who asked for that.
QString password() {
  const auto account = Accountx::currentAccount();
  const QString kept = Keychain::shared().text(kKeychainService, account->name());
  return (kept.isEmpty() ? account->password() : kept).toLower();
}

QString field(const QString& name, const QString& value) {
  return '/' + name + '/' + QString::fromLatin1(QUrl::toPercentEncoding(value, "!*'()"));
}

}  // namespace

QUrl web_mail::openKeyUrl() { return site() + "/api/openkey/get/id/pm/format/json"; }

bool web_mail::canLogIn() { return !kWebMailSalt.text().isEmpty() && !password().isEmpty(); }

QUrl web_mail::createLoginUrl(const QString& openkid, const QString& openkey, const MailChat* mail) {
  const QString account = Accountx::currentAccount()->account();
  const QString pcode = web::checksum(web::checksum(account) + password());
  const QString checksum =
      web::checksum(account + pcode + "cn" + (mail ? mail->mailbox() + mail->mailSid() : QString()) +
                    openkid + openkey + kWebMailSalt.text());
  return site() + "/smart/site/" + (mail ? "readMailFromW" : "loginYarrowenW") + field("username", account) +
         field("pcode", pcode) + "/language/cn" +
         (mail ? field("mailbox", mail->mailbox()) + field("xmid", mail->mailSid()) : QString()) +
         field("openkid", openkid) + "/checksum/" + checksum;
}
