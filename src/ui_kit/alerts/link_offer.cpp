#include "ui_kit/alerts/link_offer.h"

#include "api/router.h"
#include "platform/base/localized.h"
#include "platform/device/desktop.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/text/link_label.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <QRegularExpression>
#include <QUrl>

namespace {

const QString kHttp = "http://", kMail = "mailto:", kPhone = "tel:";

// Anybody may have written it: nothing but web pages is opened.
void openWebPage(const QString& address) {
  if (!address.startsWith(kHttp, Qt::CaseInsensitive) &&
      !address.startsWith("https://", Qt::CaseInsensitive)) {
    return;
  }
  router::openWebPage(address);
}

choice_sheet::Choice copying(const QString& text) {
  return {"复制", [text] { clipboard::setText(text); }};
}

QString addressOfNumber(const char* scheme, const QString& number) {
  static const QRegularExpression kAreaCode(R"(^[(（](\d+)[)）])");
  const QString dialled = QString(number).remove(QRegularExpression("\\s")).replace(kAreaCode, R"(\1)");
  const QString url = scheme + ("://" + dialled);
  // What is no name of a host, a number with "+" for example, can only stand without the slashes.
  if (QUrl(url, QUrl::StrictMode).host().isEmpty() || dialled.contains(QRegularExpression("[^0-9-]"))) {
    return scheme + (':' + QString::fromLatin1(QUrl::toPercentEncoding(dialled, "+")));
  }
  return url;
}

void openNumber(const char* scheme, const QString& number, const char* failure) {
  desktop::openUrl(addressOfNumber(scheme, number), [failure](bool isServed) {
    if (!isServed) HPProgressHUD::showErrorWithStatus(localized(failure), 2);
  });
}

}  // namespace

void link_offer::call(const QString& number) { openNumber("tel", number, "没有可以拨打电话的程序"); }

void link_offer::writeShortMessage(const QString& number) {
  openNumber("sms", number, "没有可以发送短信的程序");
}

void link_offer::show(const LabelLink& link, const QString& text,
                      const std::function<void(const QString&)>& visit) {
  const QString& target = link.target;
  if (link.kind == LabelLink::Kind::kPhoneNumber || target.startsWith(kPhone)) {
    const QString number = target.startsWith(kPhone) ? target.mid(kPhone.size()) : target;
    return choice_sheet::show(number,
                              {{"呼叫", [number] { call(number); }},
                               {"发送短信", [number] { writeShortMessage(number); }},
                               copying(number)},
                              localized("可能是电话号码，您可以"));
  }
  if (target.startsWith(kMail)) {
    const QString address = target.mid(kMail.size());
    return choice_sheet::show(
        localized("邮件"),
        {copying(address), {"发邮件", [address] { OtherBussiness::sendMailTo(address); }}});
  }
  const bool isWritten = text.contains(target) || !target.startsWith(kHttp, Qt::CaseInsensitive);
  choice_sheet::show(localized("网址"),
                     {{"直接访问", [target, visit] { visit ? visit(target) : openWebPage(target); }},
                      copying(isWritten ? target : target.mid(kHttp.size()))});
}
