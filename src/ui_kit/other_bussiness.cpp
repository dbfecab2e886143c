#include "ui_kit/other_bussiness.h"

#include "api/accountx.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "platform/device/desktop.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/data_util.h"
#include "utilities/json_request_operation.h"

#include <QJsonArray>
#include <QUrlQuery>

namespace {

QJsonObject askStore() {
  QUrl url(OtherBussiness::kStoreLookupUrl.text());
  if (!url.isValid() || url.isEmpty()) return {};
  QUrlQuery query(url);
  query.addQueryItem("id", OtherBussiness::kStoreIdentifier.text());
  url.setQuery(query);

  const Signal answered;
  const auto answer = std::make_shared<QJsonObject>();
  const auto keep = [answered, answer](const JSONResponse& response) {
    if (response.json) *answer = response.json->toObject();
    answered.set();
  };
  JSONRequestOperation::JSONRequestOperationWithRequest(
      {.url = url, .method = "POST", .headers = {{"Content-Type", "application/json"}}, .timeOut = 10}, keep,
      keep)
      ->start();
  answered.wait();
  return answer->value("resultCount").toInt() ? answer->value("results").toArray().first().toObject()
                                              : QJsonObject();
}

}  // namespace

std::shared_ptr<View> OtherBussiness::getNoRecordViewWithTitle(const QString& title, const Image& tipImage,
                                                               double width) {
  const double height = tipImage.isNull() ? 0 : tipImage.size().height();
  const auto container = std::make_shared<ImageView>(QRectF(0, 0, width, height + 30));
  if (!tipImage.isNull()) {
    const auto picture = std::make_shared<ImageView>(tipImage);
    picture->setCenter({width / 2, height / 2});
    container->addSubview(picture);
  }
  const auto label = std::make_shared<Label>(QRectF(0, tipImage.isNull() ? 0 : height + 10, width, 20));
  label->setText(title);
  label->setTextColor(white(0.5));
  label->setAlignment(TextAlignment::kCenter);
  container->addSubview(label);
  return container;
}

void OtherBussiness::sendMailTo(const QString& address) {
  // People enter them in a directory with a blank at the end, several at once, or a name in front.
  const QString mail = QUrl("mailto:" + address.trimmed()).toEncoded();
  const QString companion = QStringLiteral("yarrowen://sendMail?account=") +
                            Accountx::currentAccount()->name() + "&toMailName=" + mail.section(':', 1);
  desktop::openUrl(companion, [mail](bool isServed) {
    if (isServed) return;
    desktop::openUrl(mail, [](bool isMailServed) {
      if (!isMailServed) AlertViewUtil::showAlertNoTitle(localized("canNotSendMail"));
    });
  });
}

OtherBussiness::AppInfo OtherBussiness::getAppInfoFromAppStore(
    const std::function<void(const AppInfo&)>& updateResult) {
  const AppInfo info = DataUtil::getCurrentNet().isNull() ? AppInfo() : askStore();
  if (updateResult) runOnMainAndWait([&] { updateResult(info); });
  return info;
}
