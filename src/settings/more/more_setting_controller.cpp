#include "settings/more/more_setting_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "utilities/images.h"
#include "utilities/theme.h"

struct MoreSettingController::Row {
  const char* titleKey;
  const router::Route<>* opens;
  bool hasScreenTitle = true;
};

std::shared_ptr<MoreSettingController> MoreSettingController::make() {
  auto made = std::make_shared<MoreSettingController>();
  MoreSettingController* self = made.get();
  self->setTitle(localized("more"));
  self->source_ = {
      .numberOfSections = [self](TableView&) { return int(self->rows().size()); },
      .numberOfRows = [self](TableView&, int section) { return int(self->rows()[size_t(section)].size()); },
      .cellForRow = [self](TableView& table, IndexPath path) { return self->cellForRow(table, path); },
  };
  self->events_.didSelectRow = [self](TableView& table, IndexPath path) {
    const Row row = self->rows()[size_t(path.section)][size_t(path.row)];
    const auto screen = row.opens->make();
    screen->setTitle(row.hasScreenTitle ? localized(row.titleKey) : QString(""));
    self->navigationController()->pushViewController(screen, true);
    table.deselectRow(path, true);
  };
  return made;
}

std::vector<std::vector<MoreSettingController::Row>> MoreSettingController::rows() const {
  std::vector<Row> settings = {
      {"messageManager", &router::openMessageManager},
      {"systemSetting", &router::openSystemSetting},
      {"messageNotice", &router::openMessageNotice},
      {"safeAndSecret", &router::openSafeAndSecret},
      {"myFolder", &router::openMyFolder},
      {"功能", &router::openFunctions},
  };
  if (isShowMail_) settings.insert(settings.begin(), {"电子邮件", &router::openMailBox, false});
  return {{{"myInformation", &router::openMyInformation}},
          std::move(settings),
          {{"setingAbout", &router::openAbout}}};
}

void MoreSettingController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  tableView()->setBackgroundView(nullptr);
  tableView()->setBackgroundColor(white(245 / 255.0));
  tableView()->setTableFooterView(logoutView());
}

void MoreSettingController::viewWillAppear(bool animated) {
  isShowMail_ = Accountx::currentAccount()->serverMode() == 1;
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, false);
  IOS7StyleTableViewController::viewWillAppear(animated);
  SingletonObject::setCurrentController(ref<ViewController>(this));
  if (TabBarController* tabs = tabBarController()) {
    tabs->navigationItem()->setLeftItems({});
    tabs->navigationItem()->setRightItems({});
    tabs->navigationItem()->setTitleView(nullptr);
    tabs->setTitle(title());
  }
  reloadRows();
}

void MoreSettingController::reloadRows() {
  if (isViewLoaded()) tableView()->reloadData();
}

void MoreSettingController::reloadPerson(qint64 personId) {
  if (personId == Accountx::currentAccount()->personId()) reloadRows();
}

std::shared_ptr<TableViewCell> MoreSettingController::cellForRow(TableView& table, IndexPath path) const {
  auto cell = table.dequeue<RightAngleGroupCell>("MoreSetingCell");
  if (!cell) {
    cell = std::make_shared<RightAngleGroupCell>(CellStyle::kDefault, "MoreSetingCell");
    cell->textLabel()->setFont(Font::system(16));
    cell->textLabel()->setTextColor(rgb(37, 37, 37));
    cell->textLabel()->setHighlightedTextColor(rgb(37, 37, 37));
    cell->setSelectedBackgroundView(std::make_shared<View>());
  }
  cell->selectedBackgroundView()->setBackgroundColor(ThemeManager::themeCellHighlightedColor());
  const auto section = rows()[size_t(path.section)];
  cell->isSectionTop = path.row == 0;
  cell->isSectionBottom = size_t(path.row) + 1 == section.size();
  cell->textLabel()->setText(' ' + localized(section[size_t(path.row)].titleKey));

  const auto triangle = std::make_shared<ImageView>(themeImage("blue122/list_triangle"));
  if (path.section != 0) {
    cell->setAccessoryView(triangle);
    return cell;
  }
  const auto avatar = std::make_shared<ImageView>(QRectF(0, 0, 30, 30));
  const Person* person = Accountx::currentAccount()->person();
  avatar->setImage(person ? person->avatar() : images::pngImageNamed(Person::defaultAvatarName()));
  triangle->setCenter({avatar->frame().right() + 15 + triangle->width() / 2, avatar->center().y()});
  const auto both = std::make_shared<View>(QRectF(0, 7.5, 55, 30));
  both->addSubview(avatar);
  both->addSubview(triangle);
  cell->setAccessoryView(both);
  return cell;
}

std::shared_ptr<View> MoreSettingController::logoutView() {
  const double width = Phone::shared().size.width();
  const auto button = std::make_shared<Button>(QRectF(10, 20, width - 20, 40));
  button->setTitle(localized("logoutAccount"));
  button->setTitleColor(Qt::white);
  const auto background = [&](const QColor& color) {
    return images::imageWithColor(color, 3, button->bounds().size());
  };
  button->setBackgroundImage(background(rgb(234, 71, 59)));
  button->setBackgroundImage(background(rgb(220, 37, 18)), Control::kHighlighted);
  button->addAction(ControlEvent::kTouchUpInside, [](Control&) { Shell::shared()->logout(); });
  const auto footer = std::make_shared<View>(QRectF(0, 0, width, button->frame().bottom() + 20));
  footer->addSubview(button);
  return footer;
}
