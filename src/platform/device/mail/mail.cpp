#include "platform/device/mail/mail.h"

#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/device/mail/mail_module.h"
#include "platform/device/modules.h"

#include <QRegularExpression>
#include <QUuid>

namespace {

// Nothing in it can end a line of the dialogue or of the header.
bool isAddress(const QString& text) {
  static const QRegularExpression address(R"(\A[\w.!#$%&'*+/=?^`{|}~-]+@[\w.-]+\z)");
  return address.match(text).hasMatch();
}

// In words short enough for a line, each of whole characters.
QByteArray encodedWords(const QString& text) {
  QByteArrayList words;
  const QList<uint> characters = text.toUcs4();
  for (qsizetype at = 0; at < characters.size(); at += 9) {
    const auto word = characters.mid(at, 9);
    const QString part = QString::fromUcs4(reinterpret_cast<const char32_t*>(word.constData()), word.size());
    words.append("=?UTF-8?B?" + part.toUtf8().toBase64() + "?=");
  }
  return words.join("\r\n ");
}

QByteArrayList headerOf(const Mail& mail) {
  const QByteArray id = QUuid::createUuid().toByteArray(QUuid::Id128);
  return {"Date: " + Clock::shared().now().toString(Qt::RFC2822Date).toLatin1(),
          "Message-ID: <" + id + '@' + mail.from.section('@', 1).toUtf8() + '>',
          "From: " + mail.from.toUtf8(), "To: " + mail.to.toUtf8(), "Subject: " + encodedWords(mail.subject)};
}

MailResult deliver(const QByteArrayList& header, const Mail& mail, const MailRelay& relay) {
  auto* const module = modules::get<MailModule>();
  if (!module || !isAddress(mail.from) || !isAddress(mail.to) || relay.host.isEmpty())
    return MailResult::kFailed;
  for (const MailRelay::Port port : relay.ports) {
    if (const MailResult result = module->deliver(header, mail, relay, port);
        result != MailResult::kNoConnection)
      return result;
  }
  return MailResult::kNoConnection;
}

}  // namespace

void mail::send(const Mail& mail, const MailRelay& relay, std::function<void(MailResult)> completion) {
  // Not on a queue: whoever waits for the queues' work must not wait for a distant server.
  const bool isStarted =
      ThreadManager::executeApartWithBlock([header = headerOf(mail), mail, relay, completion]() mutable {
        runOnMain([result = deliver(header, mail, relay), completion = std::move(completion)] {
          completion(result);
        });
      });
  if (!isStarted) runOnMain([completion = std::move(completion)] { completion(MailResult::kFailed); });
}
