#include "platform/device/mail/mail.h"

#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/device/mail/mail_module.h"
#include "platform/device/modules.h"

#include <QRegularExpression>
#include <QUrl>
#include <QUuid>
#include <thread>

namespace {

constexpr int kLongestLine = 998;

// Nothing in it can end a line of the dialogue or of the header.
bool isAddress(const QString& text) {
  static const QRegularExpression address(R"(\A[\w.!#$%&'*+/=?^`{|}~-]+@[\w.-]+\z)");
  return address.match(text).hasMatch();
}

QByteArray base64Lines(const QByteArray& data) {
  QByteArray lines;
  for (qsizetype at = 0; at < data.size(); at += 57) lines += data.mid(at, 57).toBase64() + "\r\n";
  return lines;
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

QByteArray textPart(QString text) {
  const QByteArray bytes = text.replace(QRegularExpression("\r\n|\r|\n"), "\r\n").toUtf8();
  const QByteArrayList lines = bytes.split('\n');
  const bool isPlain = !bytes.contains('\0') &&
                       std::all_of(lines.begin(), lines.end(),
                                   [](const QByteArray& line) { return line.size() <= kLongestLine; });
  const QByteArray head = "Content-Type: text/plain;charset=utf-8\r\nContent-Transfer-Encoding: ";
  return isPlain ? QByteArray(head + "8bit\r\n\r\n" + bytes + "\r\n")
                 : QByteArray(head + "base64\r\n\r\n" + base64Lines(bytes));
}

QByteArray attachmentPart(const Mail::Attachment& attachment) {
  const QByteArray name = QUrl::toPercentEncoding(attachment.name);
  const QByteArray parameter =
      name.contains('%') ? QByteArray("filename*=UTF-8''" + name) : QByteArray("filename=\"" + name + '"');
  return "Content-Type: " + attachment.contentType.simplified().toLatin1() +
         "\r\nContent-Disposition: attachment;\r\n " + parameter +
         "\r\nContent-Transfer-Encoding: base64\r\n\r\n" + base64Lines(attachment.data);
}

QByteArray messageOf(const Mail& mail) {
  const auto unique = [] { return QUuid::createUuid().toByteArray(QUuid::Id128); };
  const QByteArray boundary = unique();
  QByteArray message = "Date: " + Clock::shared().now().toString(Qt::RFC2822Date).toLatin1();
  message += "\r\nMessage-ID: <" + unique() + '@' + mail.from.section('@', 1).toUtf8() + '>';
  message += "\r\nFrom: " + mail.from.toUtf8() + "\r\nTo: " + mail.to.toUtf8();
  message += "\r\nSubject: " + encodedWords(mail.subject);
  message +=
      "\r\nMIME-Version: 1.0\r\nContent-Type: multipart/mixed;\r\n boundary=\"" + boundary + "\"\r\n\r\n";
  message += "--" + boundary + "\r\n" + textPart(mail.text);
  for (const Mail::Attachment& attachment : mail.attachments)
    message += "--" + boundary + "\r\n" + attachmentPart(attachment);
  return message + "--" + boundary + "--\r\n";
}

MailResult deliver(const QByteArray& message, const Mail& mail, const MailRelay& relay) {
  auto* const module = modules::get<MailModule>();
  if (!module || !isAddress(mail.from) || !isAddress(mail.to) || relay.host.isEmpty())
    return MailResult::kFailed;
  for (const MailRelay::Port port : relay.ports) {
    if (const MailResult result = module->deliver(message, mail, relay, port);
        result != MailResult::kNoConnection)
      return result;
  }
  return MailResult::kNoConnection;
}

}  // namespace

void mail::send(const Mail& mail, const MailRelay& relay, std::function<void(MailResult)> completion) {
  // Not on a queue: whoever waits for the queues' work must not wait for a distant server.
  std::thread([message = messageOf(mail), mail, relay, completion = std::move(completion)]() mutable {
    runOnMain(
        [result = deliver(message, mail, relay), completion = std::move(completion)] { completion(result); });
  }).detach();
}
