#include "notices/notices_screens.h"

#include "api/account_events.h"
#include "api/router.h"
#include "notices/announcements/affi_che_detail_view_controller.h"
#include "notices/broadcasts/broad_cast_detail_controller.h"
#include "notices/broadcasts/broad_cast_send_controller.h"
#include "notices/mail/mail_browser_controller.h"
#include "notices/oa/oa_message_detail_view_controller.h"
#include "notices/team/ad_message_view_controller.h"
#include "notices/web/qxr_web_view_controller.h"
#include "notices/web/qxr_web_view_controller2.h"
#include "platform/base/localized.h"
#include "platform/device/web/web_view.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "store/items/oa_msg.h"
#include "store/items/service_chat.h"

namespace {

std::shared_ptr<ViewController> screenOf(BaseChat* item, const QString& searchText) {
  if (auto* one = dynamic_cast<BroadCast*>(item))
    return std::make_shared<BroadCastDetailController>(*one, searchText);
  if (auto* one = dynamic_cast<OAMsg*>(item)) return std::make_shared<OAMessageDetailViewController>(*one);
  if (auto* one = dynamic_cast<Affiche*>(item)) return std::make_shared<AffiCheDetailViewController>(*one);
  if (auto* one = dynamic_cast<MailChat*>(item)) return std::make_shared<MailBrowserController>(one);
  if (dynamic_cast<ServiceChat*>(item)) return std::make_shared<AdMessageViewController>();
  return nullptr;
}

}  // namespace

void notices_screens::prepare() {
  // Else the next one to sign in would find the web mail of the last still open.
  account_events::didReturnToLogin.add([](const Accountx::Ptr&) { WebView::forgetVisits(); });
  router::openItem.with([](BaseChat* item) { return screenOf(item, {}); });
  router::openFoundBroadcast.with(screenOf);
  router::openNewBroadcast.with([] {
    const auto screen = std::make_shared<BroadCastSendController>();
    screen->setTitle(localized("发送广播消息"));
    return screen;
  });
  router::openMailBox.with([] { return std::make_shared<MailBrowserController>(); });
  router::openWebPage.with([](const QString& address) {
    const auto screen = std::make_shared<QXRWebViewController>();
    screen->urlString = address;
    return screen;
  });
  router::openTitledWebPage.with([](const QString& address, const QString& title, bool isShowTitle) {
    const auto screen = std::make_shared<QXRWebViewController2>();
    screen->urlString = address;
    screen->titleStr = title;
    screen->isShowTitle = isShowTitle;
    return screen;
  });
}
