#include "platform/device/mail/mail_module.h"
#include "platform/device/modules.h"

#include <curl/curl.h>

#include <QBuffer>
#include <QFile>
#include <QScopeGuard>
#include <QUrl>

namespace {

constexpr long kSilentSeconds = 60;

size_t readMessage(char* into, size_t size, size_t count, void* buffer) {
  return size_t(std::max<qint64>(0, static_cast<QBuffer*>(buffer)->read(into, qint64(size * count))));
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

  MailResult deliver(const QByteArray& message, const Mail& mail, const MailRelay& relay,
                     MailRelay::Port port) override {
    QUrl url;
    url.setScheme(port.isTls ? "smtps" : "smtp");
    url.setHost(relay.host);
    url.setPort(port.number);
    CURL* const curl = url.host().isEmpty() ? nullptr : curl_easy_init();
    if (!curl) return MailResult::kFailed;
    curl_slist* const recipients = curl_slist_append(nullptr, ('<' + mail.to + '>').toUtf8().constData());
    QBuffer buffer;
    buffer.setData(message);
    buffer.open(QIODevice::ReadOnly);
    const auto release = qScopeGuard([&] {
      curl_easy_cleanup(curl);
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
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_READFUNCTION, readMessage);
    curl_easy_setopt(curl, CURLOPT_READDATA, &buffer);
    const CURLcode code = curl_easy_perform(curl);
    return resultOf(code, buffer.pos() > 0);
  }
};

}  // namespace

YARROWEN_MODULE(MailModule, Smtp)
