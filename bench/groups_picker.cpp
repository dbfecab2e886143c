#include "api/accountx.h"
#include "contacts/groups/members/group_list_controller.h"
#include "contacts/pickers/select_contacts_view_controller.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/base/work_count.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/tree/section_view.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QThread>

namespace {

constexpr int kLarge = 50000, kSmall = 500, kDepartments = 25;  // 2,000 in each of the large one's
const QString kDomain = "yunshan.example";

SectionView* headerOf(View& view, const StoredObject* node) {
  if (auto* header = dynamic_cast<SectionView*>(&view); header && header->deptOrDomain() == node)
    return header;
  for (const auto& subview : view.subviews()) {
    if (auto* header = headerOf(*subview, node)) return header;
  }
  return nullptr;
}

// Two organisations, and a phone. Every measurement begins with a store that has just been opened.
struct Directory {
  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
  std::shared_ptr<YWSelectedDelegate> delegate = std::make_shared<YWSelectedDelegate>(
      YWSelectedDelegate{.willSelectObjs = YWSelectedDelegate::withinLimit("群成员最多支持")});

  Directory() {
    folders::setHome(home.path());
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
    fill(kSmall);
    fill(kLarge);
  }

  void signIn(int persons) {
    stack->popToRootViewControllerAnimated(false);
    rest();
    accountStore().close();
    const auto account = std::make_shared<Accountx>();
    account->setAccount(QString("p%1@%2").arg(persons).arg(kDomain));
    account->setPersonId(1);
    account->setMode(1);
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    account->setupPerson();
    paint();
  }

  void fill(int persons) {
    signIn(persons);
    accountStore().save([persons](SaveContext& save) {
      const QString family = "赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨",
                    given = "晓雨明远若曦嘉慧志强美玲俊杰文静建国雪梅一凡宇辰婷";
      auto* domain = save.create<Domain>();
      domain->setName(kDomain);
      auto* group = save.create<PublicGroupChat>();
      group->setChatState(1);
      for (int d = 0, id = 1; d < kDepartments; ++d) {
        auto* department = save.create<Department>();
        department->setDeptId(d);
        department->setName(QString("第 %1 事业部").arg(d + 1));
        department->setAccount(QString::number(100 + d));
        department->setDomainName(kDomain);
        department->setDomain(domain);
        for (int i = 0; i < persons / kDepartments; ++i, ++id) {
          auto* person = save.create<Person>();
          person->setPersonId(id);
          person->setName(QString(family[id % family.size()]) + given[id / 7 % given.size()] +
                          given[id / 3 % given.size()]);
          person->setRemark("本周在苏州出差，有事请打电话");
          person->setHeadPic(QString::number(id % 12));
          person->setDomainName(kDomain);
          person->setDepartment(department);
          if (d == 0) group->addPartners(person);
          if (id == 1) group->setCreater(person);
        }
      }
    });
  }

  void paint() {
    QApplication::processEvents();
    screen.repaint();
  }

  // Until the workers have counted and read ahead.
  void rest() {
    do {
      QThread::msleep(1);
      paint();
    } while (!WorkCount::isIdle());
  }

  std::shared_ptr<PickerPage> openPicker(qint64 limit) {
    const auto picker = std::make_shared<SelectContactsViewController>(ContactPicker{
        .delegate = delegate, .ignoreObjs = {Accountx::currentAccount()->person()}, .limit = limit});
    stack->pushViewController(picker, false);
    paint();
    return picker;
  }
  static Department* second() { return accountStore().main().first<Department>("deptId = 1"); }

  // From the tap to the painted tree.
  double secondsToOpen(int persons) {
    signIn(persons);
    std::shared_ptr<PickerPage> picker;
    const double seconds = secondsOf([&] { picker = openPicker(200); });
    if (!headerOf(*picker->view(), second())) fail("the tree is missing");
    return seconds;
  }

  double secondsToTick(qint64 limit) {
    signIn(kLarge);
    const auto picker = openPicker(limit);
    rest();
    const auto mark = headerOf(*picker->view(), second())->rightButton();
    const double seconds = secondsOf([&] {
      mark->sendActions(ControlEvent::kTouchUpInside);
      paint();
    });
    if (picker->manager().selectedObjs().size() != (limit == 200 ? 0 : 2000))
      fail("the wrong persons are chosen");
    HPProgressHUD::dismiss();
    return seconds;
  }

  // Through the whole list, three rows a frame.
  double longestFrame() {
    signIn(kLarge);
    const auto list = GroupListController::withGroupChat(accountStore().main().first<PublicGroupChat>());
    stack->pushViewController(list, false);
    paint();
    if (list->personList().size() != 2000) fail("members are missing");
    TableView& table = *list->tableView();
    double longest = 0;
    for (double y = 0; y < table.contentSize().height() - table.height(); y += 170) {
      longest = std::max(longest, secondsOf([&] {
                           table.setContentOffset({0, y});
                           paint();
                         }));
    }
    return longest;
  }
};

Directory& directory() {
  static auto* directory = new Directory;  // the store's threads end with the process
  return *directory;
}

const Bar openLarge{"picker.open", 1.5, [] { return directory().secondsToOpen(kLarge); },
                    [] { return directory().secondsToOpen(kSmall); }};
const Bar tick{"picker.tick", 1, [] { return directory().secondsToTick(YWSelectedManager::kNoLimit); },
               [] { return 0.05; }};
const Bar refuse{"picker.refuse", 1, [] { return directory().secondsToTick(200); }, [] { return 0.05; }};
const Bar scroll{"groups.members_scroll", 1,   [] { return directory().longestFrame(); },
                 [] { return 0.016; },    "s", 5};

}  // namespace
