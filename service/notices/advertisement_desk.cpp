#include "service/notices/advertisement_desk.h"

#include "platform/base/clock.h"

#include <QCryptographicHash>
#include <QJsonObject>

AdvertisementDesk::AdvertisementDesk(HttpServer& http) : http_(http) {
  http.answer("/reg/qr2.php", [this](const HttpServer::Request& request) { return answer(request); });
}

void AdvertisementDesk::offer(int position, const QByteArray& jpeg) {
  const QString path = QString("/ad/%1.jpg").arg(position);
  http_.serve(path, "image/jpeg", jpeg);
  advertisements.append(QJsonObject{{"position", position}, {"display", "yes"}, {"pic_url", path}});
}

// The sum is over the salt and all other fields, in the order of their names.
HttpServer::Response AdvertisementDesk::answer(const HttpServer::Request& request) const {
  QMap<QByteArray, QByteArray> fields;
  for (const QByteArray& field : request.body.split('&')) fields[field.left(field.indexOf('='))] = field;
  const QByteArray claimed = fields.take("checksum").split('=').last();
  const QByteArray signedText = kSalt + ('&' + fields.values().join('&'));
  if (request.method != "POST" ||
      claimed != QCryptographicHash::hash(signedText, QCryptographicHash::Md5).toHex()) {
    return HttpServer::json({{"errcode", 1}, {"errmsg", "checksum"}});
  }
  QJsonArray items;
  for (const QJsonValue advertisement : advertisements) {
    QJsonObject item = advertisement.toObject();
    item["pic_url"] = http_.url(item["pic_url"].toString()).toString();
    items.append(item);
  }
  return HttpServer::json({{"updatetime", Clock::shared().now().toString("yyyy-MM-dd HH:mm:ss")},
                           {"advertisement_count", items.size()},
                           {"advertisement", items}});
}
