#include "platform/device/mail/mail_module.h"
#include "platform/device/modules.h"

#include <curl/curl.h>

#include <algorithm>
#include <QRegularExpression>
#include <QScopeGuard>
#include <QUrl>

namespace {

constexpr long kSilentSeconds = 60;

curl_mimepart* addPart(curl_mime* message, const QByteArray& data, const QByteArray& type,
                       const char* encoding) {
  curl_mimepart* const part = curl_mime_addpart(message);
  curl_mime_data(part, data.constData(), size_t(data.size()));
  curl_mime_type(part, type.constData());
  curl_mime_encoder(part, encoding);
  return part;
}

// Servers break or refuse what is longer.
bool hasShortLines(const QByteArray& text) {
  constexpr int kLongest = 998;
  return std::ranges::all_of(text.split('\n'), [](const auto& line) { return line.size() <= kLongest; });
}

// libcurl would write a name as it is, but a header is ASCII.
QByteArray dispositionOf(const QString& name) {
  const QByteArray encoded = QUrl::toPercentEncoding(name);
  return "Content-Disposition: attachment;\r\n " +
         (encoded.contains('%') ? "filename*=UTF-8''" + encoded : "filename=\"" + encoded + '"');
}

curl_mime* messageOf(CURL* curl, const Mail& mail) {
  curl_mime* const message = curl_mime_init(curl);
  const QByteArray text = QString(mail.text).replace(QRegularExpression("\r\n|\r|\n"), "\r\n").toUtf8();
  const bool isPlain = hasShortLines(text) && !text.contains('\0');
  addPart(message, text, "text/plain;charset=utf-8", isPlain ? "8bit" : "base64");
  for (const Mail::Attachment& attachment : mail.attachments) {
    curl_mimepart* const part =
        addPart(message, attachment.data, attachment.contentType.simplified().toLatin1(), "base64");
    curl_mime_headers(part, curl_slist_append(nullptr, dispositionOf(attachment.name).constData()), true);
  }
  return message;
}

MailResult resultOf(CURLcode code, bool hasBegun) {
  switch (code) {
    case CURLE_OK:
      return MailResult::kSent;
    case CURLE_LOGIN_DENIED:
      return MailResult::kLoginRefused;
    case CURLE_PEER_FAILED_VERIFICATION:
      return MailResult::kUntrustedServer;
    // Once the message is on its way, another port might deliver it a second time.
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_WEIRD_SERVER_REPLY:
    case CURLE_RECV_ERROR:
    case CURLE_OPERATION_TIMEDOUT:
      return hasBegun ? MailResult::kFailed : MailResult::kNoConnection;
    default:
      return MailResult::kFailed;
  }
}

struct Smtp : MailModule {
  Smtp() { curl_global_init(CURL_GLOBAL_DEFAULT); }

  MailResult deliver(const QByteArrayList& header, const Mail& mail, const MailRelay& relay,
                     MailRelay::Port port) override {
    QUrl url;
    url.setScheme(port.isTls ? "smtps" : "smtp");
    url.setHost(relay.host);
    url.setPort(port.number);
    CURL* const curl = url.host().isEmpty() ? nullptr : curl_easy_init();
    if (!curl) return MailResult::kFailed;
    curl_slist* const recipients = curl_slist_append(nullptr, ('<' + mail.to + '>').toUtf8().constData());
    curl_slist* lines = nullptr;
    for (const QByteArray& line : header) lines = curl_slist_append(lines, line.constData());
    curl_mime* const message = messageOf(curl, mail);
    const auto release = qScopeGuard([&] {
      curl_easy_cleanup(curl);
      curl_mime_free(message);
      curl_slist_free_all(lines);
      curl_slist_free_all(recipients);
    });

    const auto setText = [&](CURLoption option, const QString& text) {
      if (!text.isEmpty()) curl_easy_setopt(curl, option, text.toUtf8().constData());
    };
    setText(CURLOPT_URL, url.toString(QUrl::FullyEncoded));
    setText(CURLOPT_USERNAME, relay.login);
    setText(CURLOPT_PASSWORD, relay.password);
    setText(CURLOPT_MAIL_FROM, '<' + mail.from + '>');
    setText(CURLOPT_CAINFO, relay.trustedCertificates);
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_MAIL_RCPT, recipients);
    curl_easy_setopt(curl, CURLOPT_USE_SSL, long(CURLUSESSL_TRY));
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(relay.connectSeconds * 1000));
    curl_easy_setopt(curl, CURLOPT_SERVER_RESPONSE_TIMEOUT, kSilentSeconds);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, lines);
    curl_easy_setopt(curl, CURLOPT_MIMEPOST, message);
    const CURLcode code = curl_easy_perform(curl);
    curl_off_t sent = 0;
    curl_easy_getinfo(curl, CURLINFO_SIZE_UPLOAD_T, &sent);
    return resultOf(code, sent > 0);
  }
};

}  // namespace

YARROWEN_MODULE(MailModule, Smtp)
