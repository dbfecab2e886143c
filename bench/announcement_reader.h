#pragma once

#include "harness/bar.h"
#include "notices/announcements/affi_che_detail_view_controller.h"
#include "notices/notices_screens.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "store/account/account_store.h"
#include "store/items/affiche.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/web/html_body_table.h"

#include <unistd.h>

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QPainter>
#include <QTemporaryDir>
#include <QTimer>

inline void run(int milliseconds) {
  QEventLoop loop;
  QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
  loop.exec();
}

// A phone with an announcement of some pages in its store, no longer than a web view.
struct Reader {
  static constexpr QPoint kProbed{160, 450};  // in the red block, at the end of the first screen
  static inline const QString kHtml =
      "<div style='height:480px;background:#f00'></div>" +
      QString("<p>各位同事：本周五下午三点在三楼会议室召开季度总结会。").repeated(25) +
      "<div style='height:60px;background:#f00'></div>";

  Reader() {
    if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    folders::setHome(home.path());
    if (!accountStore().open(home.filePath("store"))) fail("the store doesn't open");
    accountStore().save([](SaveContext& save) { save.create<Affiche>()->setHtmlContent(kHtml); });
    notices_screens::prepare();
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
    run(100);
  }

  static Reader& shared() {
    static auto* reader = new Reader;
    return *reader;
  }

  // The seconds until its first screen has been painted. It is closed when all of it has.
  double read() {
    std::shared_ptr<AffiCheDetailViewController> detail;
    const double seconds = secondsOf([&] {
      detail = std::make_shared<AffiCheDetailViewController>(*accountStore().main().first<Affiche>());
      stack->pushViewController(detail, false);
      detail->view();
      waitForRed([&] { return probe(detail->tableView().webView(), kProbed); });
    });
    WebView& page = detail->tableView().webView();
    waitForRed([&] { return probe(page, {kProbed.x(), int(page.contentHeight()) - 40}); });
    stack->popViewControllerAnimated(false);
    return seconds;
  }

  static QColor probe(WebView& page, const QPoint& point) {
    QImage pixel(1, 1, QImage::Format_RGB32);
    pixel.fill(Qt::white);
    QPainter painter(&pixel);
    painter.translate(-point);
    page.draw(painter);
    return pixel.pixelColor(0, 0);
  }

  static void waitForRed(const std::function<QColor()>& pixel) {
    for (QDeadlineTimer limit(30'000); pixel() != Qt::red; run(5)) {
      if (limit.hasExpired()) fail("the announcement is not shown");
    }
  }

  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
};
