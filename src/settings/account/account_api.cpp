#include "settings/account/account_api.h"

#include "api/accountx.h"
#include "platform/base/log.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/web_requests.h"

#include <QJsonObject>

namespace account_api {
namespace {

constexpr double kTimeOut = 10;

QString joinSorted(QStringList parameters) {
  parameters.sort();
  return parameters.join('&');
}

HttpRequest requestFor(const QString& action, const QStringList& ownParameters) {
  const auto account = Accountx::currentAccount();
  QStringList parameters{"user_id=" + QString::number(account->personId()),
                         "org_id=" + QString::number(account->orgId()),
                         "pcode=" + pcode(account->personId(), account->password()), "id=vok"};
  parameters += ownParameters;
  parameters += "ochecksum=" + ochecksum(kSalt.text(), parameters);
  QString address = kAddress.text();
  if (!address.endsWith('/')) address += '/';
  return web::formRequest(address + "api/index.php?r=account/" + action, joinSorted(parameters), kTimeOut);
}

}  // namespace

QString pcode(qint64 personId, const QString& passwordDigest) {
  return web::checksum(web::checksum(QString::number(personId)) + passwordDigest.toLower());
}

QString ochecksum(const QString& salt, QStringList parameters) {
  return web::checksum(salt + joinSorted(std::move(parameters)));
}

void send(const std::weak_ptr<void>& screen, const QString& action, const QStringList& ownParameters,
          const std::function<void()>& succeeded) {
  if (kAddress.text().isEmpty() || kSalt.text().isEmpty()) {
    logWarning("The site settings name no account service");
    return AlertViewUtil::showNetWorkToast();
  }
  HPProgressHUD::show();
  web::send(requestFor(action, ownParameters), [=](const JSONResponse& response) {
    const auto alive = screen.lock();
    if (!alive) return HPProgressHUD::dismiss();
    if (!response.error.isNull() || !response.json->isObject()) return AlertViewUtil::showNetWorkToast();
    const QJsonObject answer = response.json->toObject();
    if (answer["ret"].toVariant().toLongLong() == 0) return succeeded();
    HPProgressHUD::showErrorWithStatus(answer["msg"].toString(), 2);
  });
}

}  // namespace account_api
