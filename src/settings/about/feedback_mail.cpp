#include "settings/about/feedback_mail.h"

#include "api/accountx.h"
#include "platform/base/localized.h"
#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/user_defaults.h"
#include "platform/device/mail/mail.h"
#include "utilities/data_util.h"
#include "utilities/device.h"
#include "utilities/files.h"

#include <QDir>
#include <QLocale>
#include <QSysInfo>

namespace feedback_mail {
namespace {

QString networkText() {
  const QString net = DataUtil::getCurrentNet();
  return net == "wifi" ? "WIFI" : net == "wan" ? "2G/3G/4G" : localized("noNet");
}

QString language() {
  const QStringList chosen = UserDefaults::standard().value("AppleLanguages").toStringList();
  return (chosen + QLocale::system().uiLanguages()).value(0);
}

QString sendContentHead() {
  QString head = localized("用户帐号：") + Accountx::currentAccount()->name() + "\r\n";
  for (const Fact& fact : facts()) head += fact.caption + fact.value + "\r\n";
  return head + localized("opinion") + "\r\n";
}

std::vector<Mail::Attachment> newestLog() {
  const QDir folder(files::directory(files::SystemFolder::kCaches) + "/Logs");
  const QString name = folder.entryList(QDir::Files, QDir::Time).value(0);
  const auto data = name.isEmpty() ? std::nullopt : files::read(folder.filePath(name));
  if (!data) return {};
  return {{.name = name,
           .data = *data,
           .contentType = "text/directory;\r\n\tx-unix-mode=0644;\r\n\tname=\"" + name + '"'}};
}

MailRelay relay() {
  MailRelay relay{.host = "smtp." + kSender.text().section('@', 1),
                  .login = kSender.text(),
                  .password = kPassword.text()};
  if (const QString other = kRelay.text(); !other.isEmpty()) {
    relay.host = other.section(':', 0, 0);
    if (const quint16 port = other.section(':', 1).toUShort()) relay.ports = {{port, port == 465}};
  }
  return relay;
}

}  // namespace

std::vector<Fact> facts() {
  return {{localized("versionSign"), 'V' + application::shortVersion()},
          {localized("iphoneSign"), QSysInfo::productType() + ' ' + QSysInfo::productVersion()},
          {localized("netSign"), networkText()},
          {localized("langueSign"), language()}};
}

void send(const QString& typed, bool attachesLog, const std::function<void(bool)>& done) {
  if (kSender.text().isEmpty() || kPassword.text().isEmpty() || kRecipient.text().isEmpty()) {
    logWarning("The site settings name no mailbox for feedback");
    return runOnMain([done] { done(false); });
  }
  // Input methods leave this narrow blank between the syllables of what was never converted.
  const QString text = QString(typed).replace(QChar(0x2006), '-');
  mail::send({.from = kSender.text(),
              .to = kRecipient.text(),
              .subject = "问题反馈(iPhone)",
              .text = sendContentHead() + "\r\n" + text,
              .attachments = attachesLog ? newestLog() : std::vector<Mail::Attachment>()},
             relay(), [done](MailResult result) { done(result == MailResult::kSent); });
}

}  // namespace feedback_mail
