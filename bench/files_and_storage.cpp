// A large folder, large documents and a clean-up, in a running window.
#include "api/accountx.h"
#include "files/folder/files_table_view_controller.h"
#include "files/preview/long_text_view.h"
#include "files/preview/pdf_pages_view.h"
#include "files/preview/ql_preview_controller.h"
#include "files/storage/clean_up.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/base/thread_manager.h"
#include "platform/base/work_count.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/searches.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/single_chat_detail.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

#include <QApplication>
#include <QPdfWriter>
#include <QTemporaryDir>
#include <QThread>

namespace {

constexpr int kFiles = 5000;

void fill(const QString& folder) {
  files::createFolder(folder);
  for (int i = 0; i < kFiles; ++i) {
    QFile file(folder + QString("/第 %1 周的项目周报.docx").arg(i));
    if (!file.open(QIODevice::WriteOnly) || !file.resize(1000 + i)) fail("no file");
  }
}

struct Stage {
  static Stage& shared() {
    static const QTemporaryDir home;
    static auto* const stage = new Stage(home.path());
    return *stage;
  }

  explicit Stage(const QString& home) {
    folders::setHome(home);
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.example");
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    fill(Accountx::absoluteDocPath());
    window->makeKeyAndVisible();
    screen.resize(640, 1136);
    screen.show();
    QApplication::processEvents();  // a window that has not come up yet paints nothing
  }

  void show(const std::shared_ptr<ViewController>& controller) {
    window->setRootViewController(controller);
    screen.repaint();
  }
  std::shared_ptr<FilesTableViewController> showList() {
    const auto list = std::make_shared<FilesTableViewController>(DataUtil::kDocument);
    show(NavigationController::withRoot(list));
    if (list->tableView()->numberOfRows(0) != kFiles) fail("files are missing");
    return list;
  }
  // Answers the longest turn of the main queue meanwhile.
  static double runUntil(const std::function<bool()>& isDone) {
    double longest = 0;
    for (int turn = 0; !isDone(); ++turn) {
      if (turn > 300'000) fail("it doesn't come");
      longest = std::max(longest, secondsOf([] { QApplication::processEvents(); }));
      QThread::usleep(200);
    }
    return longest;
  }
  void clear() {
    show(std::make_shared<ViewController>());
    runUntil(WorkCount::isIdle);
  }

  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
};

template <class T>
T* find(View& view) {
  if (auto* found = dynamic_cast<T*>(&view)) return found;
  for (const auto& subview : view.subviews()) {
    if (T* found = find<T>(*subview)) return found;
  }
  return nullptr;
}

Bar::Side limit(double seconds) {
  return [seconds] { return seconds; };
}

const Bar folderOpens{"files.folder_opens", 2,
                      [] {
                        Stage::shared().clear();
                        return secondsOf([] { Stage::shared().showList(); });
                      },
                      [] {
                        constexpr double kFrame = 1 / 60.0;
                        Stage::shared();  // makes the folder
                        return secondsOf([] { keep(plain::listFolder(Accountx::absoluteDocPath())); }) +
                               kFrame;
                      }};

const Bar folderScrolls{"files.folder_worst_frame",
                        1,
                        [] {
                          const auto list = Stage::shared().showList();
                          double worst = 0;
                          for (int frame = 1; frame <= 300; ++frame) {
                            worst = std::max(worst, secondsOf([&] {
                                               list->tableView()->setContentOffset({0, 150.0 * frame});
                                               Stage::shared().screen.repaint();
                                             }));
                          }
                          return worst;
                        },
                        limit(0.016),
                        "s",
                        3};

const Bar cleaning{"files.cleaning_longest_turn",
                   1,
                   [] {
                     Stage::shared().clear();
                     fill(Accountx::absoluteImagePath());
                     accountStore().save([](SaveContext& save) {
                       for (int i = 0; i < 50'000; ++i)
                         save.create<SingleChatDetail>()->setContent("收到，谢谢");
                     });
                     const auto list = accountStore().live<SingleChatDetail>();
                     bool isOver = false;
                     ThreadManager::executeInBackgroundWithBlock(
                         [] {
                           FolderUnit pictures = clean_up::folderUnit(clean_up::kPictureCache);
                           clean_up::sumFolderUnit(pictures);
                           if (pictures.size == 0 || !clean_up::cleanRecords(std::nullopt))
                             fail("not cleaned");
                         },
                         [&] {
                           clean_up::didCleanRecords();
                           isOver = true;
                         });
                     return Stage::runUntil([&] { return isOver; });
                   },
                   limit(0.05),
                   "s",
                   3};

// From the tap until the first page has been painted.
double firstPage(const QString& path, const std::function<bool(View&)>& isThere) {
  Stage& stage = Stage::shared();
  stage.clear();
  return secondsOf([&] {
    stage.show(QLPreviewController::withItem(qxrPreviewItem(path), [] {}));
    Stage::runUntil([&] { return isThere(*stage.window); });
    stage.screen.repaint();
  });
}

const Bar longText{
    "files.text_first_page",
    1,
    [] {
      Stage::shared();
      const QString path = folders::documents() + "/long.txt";
      const QByteArray line = "今天 18:00 封版，请大家确认各自模块的状态。The release is frozen at six.\n";
      if (!files::fileExist(path)) files::createFile(path, line.repeated(20'000'000 / line.size()));
      return firstPage(path, [](View& window) { return find<Label>(*find<LongTextView>(window)); });
    },
    limit(0.2),
    "s",
    5};

const Bar longPdf{"files.pdf_first_page",
                  1,
                  [] {
                    Stage::shared();
                    const QString path = folders::documents() + "/long.pdf";
                    if (!files::fileExist(path)) {
                      QPdfWriter pdf(path);
                      QPainter painter(&pdf);
                      for (int page = 0; page < 500; ++page) {
                        if (page > 0) pdf.newPage();
                        painter.drawText(
                            painter.viewport(), Qt::TextWordWrap,
                            QString("员工手册 Staff handbook, page %1. ").arg(page).repeated(60));
                      }
                    }
                    return firstPage(path, [](View& window) {
                      const auto* pages = find<PdfPagesView>(window);
                      return pages && pages->isDrawn();
                    });
                  },
                  limit(0.2),
                  "s",
                  5};

}  // namespace
