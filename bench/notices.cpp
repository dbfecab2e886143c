#include "harness/bar.h"
#include "notices/announcements/affi_che_detail_view_controller.h"
#include "notices/common/html_body_table.h"
#include "notices/notices_screens.h"
#include "platform/base/folders.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "store/account/account_store.h"
#include "store/items/affiche.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

#include <unistd.h>

#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTemporaryDir>
#include <QTimer>

namespace {

QByteArray ofThisProcess(const QString& name) {
  QFile file("/proc/self/" + name);
  if (!file.open(QIODevice::ReadOnly)) fail("the system doesn't tell about processes");
  return file.readAll();
}

double residentMegabytes() {
  return ofThisProcess("statm").split(' ').at(1).toDouble() * getpagesize() / 1e6;
}

void run(int milliseconds) {
  QEventLoop loop;
  QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
  loop.exec();
}

// A phone with an announcement of some pages in its store.
struct Reader {
  Reader() {
    if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    folders::setHome(home.path());
    if (!accountStore().open(home.filePath("store"))) fail("the store doesn't open");
    accountStore().save([](SaveContext& save) {
      save.create<Affiche>()->setHtmlContent(
          "<div style='height:300px;background:#f00'></div>" +
          QString("<p>各位同事：本周五下午三点在三楼会议室召开季度总结会。").repeated(50));
    });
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

  // Until its text has been painted.
  void read() {
    const auto detail =
        std::make_shared<AffiCheDetailViewController>(*accountStore().main().first<Affiche>());
    stack->pushViewController(detail, false);
    detail->view();
    for (QDeadlineTimer limit(30'000);
         detail->tableView().webView().snapshot(0.1).pixelColor(16, 10) != Qt::red; run(5)) {
      if (limit.hasExpired()) fail("the announcement is not shown");
    }
    stack->popViewControllerAnimated(false);
  }

  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
};

// Bars run in this order, so no page has been opened yet.
const Bar engine{"notices.engine_before_first_page",
                 1,
                 [] {
                   Reader::shared();
                   const auto screen = std::make_shared<WebView>();
                   return double(ofThisProcess("maps").count("WebEngine"));
                 },
                 [] { return 0.5; },
                 "mappings",
                 1};

const Bar memory{"notices.memory_after_50",
                 1,
                 [] {
                   Reader::shared().read();
                   run(1500);
                   const double afterFirst = residentMegabytes();
                   for (int i = 0; i < 50; ++i) Reader::shared().read();
                   run(1500);
                   return std::max(0.0, residentMegabytes() - afterFirst);
                 },
                 [] { return 30.0; },
                 "MB",
                 1};

}  // namespace
