#include "notices/notices_screens.h"

#include "api/router.h"
#include "notices/web/qxr_web_view_controller.h"
#include "notices/web/qxr_web_view_controller2.h"

void notices_screens::prepare() {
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
