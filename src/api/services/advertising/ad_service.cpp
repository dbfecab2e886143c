#include "api/services/advertising/ad_service.h"

#include "api/requests/ws_ad_req.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/object_context.h"
#include "platform/views/tree/phone.h"
#include "protocol/session/network/server_info.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "utilities/dates.h"
#include "utilities/web_requests.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QStringDecoder>

namespace {

constexpr double kTimeOut = 30;

// Servers write numbers as texts, too.
int numberOf(const QJsonValue& value) { return value.toVariant().toInt(); }

void keep(const QString& key, const QVariant& value) { UserDefaults::standard().set(key, value); }

}  // namespace

void AdService::getAdvertise() const {
  const UserDefaults& defaults = UserDefaults::standard();
  const QDateTime asked = defaults.value(kAdSiteRequestLastTime).toDateTime();
  if (asked.isValid() && asked.toUTC().date() == Clock::shared().now().toUTC().date()) return;
  const QString host = ServerInfo::shareInstance().hostAtIndex(ServerInfo::kAdvertisementHost);
  if (host.isEmpty() || kAdSalt.text().isEmpty()) return;

  QString time = defaults.text(kLauchAdLastUpdateTiemKey);
  // Month and hundredths after the hour: the server only counts it into the checksum.
  if (time.isEmpty()) time = dates::stringWithFormat(Clock::shared().since1970(), "yyyy-MM-dd HH:MM:SS");
  const QSizeF pixels = Phone::shared().size * Phone::shared().scale;
  const QString fields = "&height=" + QString::number(int(pixels.height())) +
                         "&source=iphone&updatetime=" + time +
                         "&version=1.0&width=" + QString::number(int(pixels.width()));
  postData("http://" + host + "/reg/qr2.php", "checksum=" + web::checksum(kAdSalt.text() + fields) + fields);
}

void AdService::postData(const QString& url, const QString& param) const {
  web::send(web::formRequest(url, param, kTimeOut), [handle = handlePostData](const JSONResponse& response) {
    if (!handle) return;
    if (response.status == 0) return handle({});
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString answer = decoder(response.body);
    if (!decoder.hasError() && hadServerError(answer)) return;
    keep(kAdSiteRequestLastTime, Clock::shared().now());
    handle(decoder.hasError() ? QString() : answer);
  });
}

bool AdService::hadServerError(const QString& answer) {
  return answer.contains("\"errcode\":") && answer.contains("\"errmsg\":");
}

std::pair<int, QString> AdService::getServerError(const QString& answer) {
  const auto error = getJsonRetVal(answer);
  if (!error) return {-99999, localized("系统故障！")};
  return {numberOf(error->value("errcode")), error->value("errmsg").toString()};
}

std::optional<QJsonObject> AdService::getJsonRetVal(const QString& answer) {
  const QJsonDocument document = QJsonDocument::fromJson(answer.toUtf8());
  return document.isObject() ? std::optional(document.object()) : std::nullopt;
}

QString AdService::getLastUpdateTime(const QJsonObject& answer) {
  return answer["updatetime"].toVariant().toString();
}

int AdService::getAdverCount(const QJsonObject& answer) { return numberOf(answer["advertisement_count"]); }

QVariantMap AdService::getAdverDetail(const QJsonObject& answer, int index) {
  for (const QJsonValue item : answer["advertisement"].toArray()) {
    if (numberOf(item["position"]) != index) continue;
    if (item["display"] == "no" || (!item["url"].isString() && !item["pic_url"].isString())) return {};
    const QVariantMap detail{{"url", item["url"].toString("")},
                             {"picUrl", item["pic_url"].toString("")},
                             {"hrefShow", item["href_show"].toVariant().toString() + ""}};
    keep(index == 1 ? kLauchAdDetailKey : kBannerAdDetailKey, detail);
    return detail;
  }
  return {};
}

void AdService::getCircleAdMsg() {
  const auto* newest = accountStore().main().first<DongTaiAdMsg>({}, Sort::descending("logTime"));
  WSAdReq::shareReq().getYWAdMsgSync(newest ? dates::timeSinceReferenceWithTimeSince2001(newest->logTime())
                                            : 0);
}
