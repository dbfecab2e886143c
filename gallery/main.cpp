#include "gallery_page.h"
#include "platform/base/folders.h"
#include "platform/base/manual_clock.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/theme.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

namespace {

class Contents final : public ViewController {
 public:
  Contents() { setTitle("Gallery"); }

  void loadView() override {
    const auto table = std::make_shared<TableView>();
    source_.numberOfRows = [](TableView&, int) { return int(GalleryPage::all().size()); };
    source_.cellForRow = [](TableView& table, IndexPath path) {
      auto cell = table.dequeueReusableCell("page");
      if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kDefault, "page");
      cell->textLabel()->setText(GalleryPage::all()[size_t(path.row)].first);
      cell->setAccessoryType(CellAccessory::kDisclosureIndicator);
      return cell;
    };
    events_.didSelectRow = [this](TableView& table, IndexPath path) {
      table.deselectRow(path, true);
      navigationController()->pushViewController(GalleryPage::all()[size_t(path.row)].second(), true);
    };
    table->setDataSource(delegateOf(this, &Contents::source_));
    table->setDelegate(delegateOf(this, &Contents::events_));
    setView(table);
  }

 private:
  TableDataSource source_;
  TableDelegate events_;
};

// Each page as it stands after a second, whole even where it is longer than the screen.
void paintPages(const QString& folder) {
  QDir().mkpath(folder);
  for (const auto& [title, make] : GalleryPage::all()) {
    ManualClock clock;
    const auto window = std::make_shared<Window>();
    const auto page = make();
    const auto navigation = NavigationController::withRoot(page);
    window->setRootViewController(navigation);
    window->makeKeyAndVisible();
    WindowStack::shared().layoutIfNeeded();
    clock.advance(1);
    WindowStack::shared().layoutIfNeeded();
    const auto sheet = std::dynamic_pointer_cast<GallerySheet>(page->view());
    if (sheet && sheet->contentSize().height() > sheet->height()) {
      sheet->setFrame({QPointF(), sheet->contentSize()});
      sheet->snapshot().save(folder + '/' + title + ".png");
    } else {
      WindowStack::shared().picture().save(folder + '/' + title + ".png");
    }
    window->setHidden(true);
    clock.advance(1);  // what lies above the page goes with it
  }
}

void useSkin(const QString& skin) {
  UserDefaults::standard().set(kSkinSetting, skin);
  ThemeManager::setThemeColor(int(QStringList{"blue", "green", "pink", "purple"}.indexOf(skin)));
  ThemeManager::setTheme();
}

}  // namespace

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  const QTemporaryDir home;  // the program's own settings stay as they are
  folders::setHome(home.path());
  const QStringList words = application.arguments();
  useSkin(words.value(3, "blue"));
  if (words.value(1) == "--pictures" && words.size() >= 3) {
    paintPages(words[2]);
    return 0;
  }
  Screen screen;
  const auto window = std::make_shared<Window>();
  window->setRootViewController(SBNavigationController::withRoot(std::make_shared<Contents>()));
  window->makeKeyAndVisible();
  screen.setWindowTitle("Gallery");
  screen.show();
  return QApplication::exec();
}
