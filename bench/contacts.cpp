#include "api/accountx.h"
#include "api/shell.h"
#include "contacts/lists/all_person_controller.h"
#include "contacts/lists/contacts_controller.h"
#include "contacts/lists/contacts_guide.h"
#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/base/user_defaults.h"
#include "platform/base/work_count.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/searches.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/tree/org_delegate_object.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTemporaryDir>
#include <QThread>

namespace {

constexpr int kLarge = 50000, kSmall = 500, kCrowd = 5000;
constexpr double kFrame = 1.0 / 60;

// Name, account, telephone and mobile number.
QStringList textsOf(int i) {
  static const QString kFamily = "王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗",
                       kGiven = "伟芳娜敏静丽强磊军洋勇艳杰娟涛明超秀霞平刚桂英";
  const QString name =
      QString(kFamily[i % kFamily.size()]) + kGiven[i / 20 % kGiven.size()] + kGiven[i / 7 % kGiven.size()];
  return {name, QString("user%1@yunshan.example").arg(i), QString("021-55%1").arg(100000 + i),
          QString("139%1").arg(10000000 + i)};
}

// Two accounts, of a large and of a small company, and a phone on which their contacts are opened. Each turn
// opens the store anew, so that no object is at hand from the turn before.
struct Companies {
  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
  std::shared_ptr<ContactsController> tab;

  Companies() {
    folders::setHome(home.path());
    UserDefaults::standard().set(contacts_guide::kShownKey, "11");
    for (const int size : {kLarge, kSmall}) {
      signIn(size);
      accountStore().save([size](SaveContext& save) { fill(save, size); });
    }
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
  }

  // Twenty departments at the top and ten below each other one; a tenth of the people work in the first.
  static void fill(SaveContext& save, int size) {
    auto* domain = save.create<Domain>();
    domain->setName("yunshan.example");
    QList<Department*> departments;
    for (int i = 0; i < size / 25; ++i) {
      auto* department = save.create<Department>();
      department->setName(QString("第 %1 事业部").arg(i));
      department->setAccount(QString::number(10000 + i));
      if (i < 20) department->setDomain(domain);
      if (i >= 20) department->setParentDepartment(departments[1 + (i - 20) / 10]);
      departments << department;
    }
    for (int i = 0; i < size; ++i) {
      const QStringList texts = textsOf(i);
      auto* person = save.create<Person>();
      person->setPersonId(i + 1);
      person->setName(texts[0]);
      person->setAccount(texts[1]);
      person->setHeadPic(QString::number(i % 11));
      person->setDomainName(domain->name());
      person->setDepartment(departments[i < size / 10 ? 0 : 1 + i % (departments.size() - 1)]);
      person->setContactInfo(save.create<ContactInfo>());
      person->contactInfo()->setTel(texts[2]);
      person->contactInfo()->setMobile(texts[3]);
    }
  }

  void signIn(int size) {
    stack->popToRootViewControllerAnimated(false);
    tab = nullptr;
    rest();
    accountStore().close();
    const auto account = std::make_shared<Accountx>();
    account->setAccount(QString("of%1@yunshan.example").arg(size));
    account->setPersonId(1);
    account->setMode(1);
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
  }

  void paint() {
    QApplication::processEvents();
    screen.repaint();
  }
  // Until the workers are done; answers the longest turn of the main queue meanwhile.
  double rest() {
    double longest = 0;
    for (int quiet = 0; quiet < 3; quiet = WorkCount::isIdle() ? quiet + 1 : 0) {
      longest = std::max(longest, secondsOf([] { QApplication::processEvents(); }));
      QThread::msleep(1);
    }
    return longest;
  }

  double openTab(int size) {
    signIn(size);
    const double seconds = secondsOf([this] {
      stack->pushViewController(tab = ContactsController::make(), false);
      paint();
    });
    if (tab->tableView()->numberOfSections() != 22) fail("the tree is missing");
    rest();
    return seconds;
  }

  double openAllContacts(int size) {
    openTab(size);
    const auto all = AllPersonController::withPersons(tab->personFRC());
    const double seconds = secondsOf([&] {
      stack->pushViewController(all, false);
      paint();
    });
    if (tab->personFRC()->count() != size || all->tableView()->visibleCells().empty())
      fail("people are missing");
    return seconds;
  }

  double unfold() {
    openTab(kLarge);
    const double seconds = secondsOf([this] {
      accountStore().main().first<Department>({}, "account")->open = true;
      tab->tableView()->reloadData();
      paint();
    });
    if (tab->tableView()->numberOfRows(2) != kCrowd) fail("the department is not open");
    return seconds;
  }

  struct Typing {
    double slowestKey = 0;
    double longestTurn = 0;
  };
  // The first letters fit everybody, the last ones a few.
  static inline const QString kTyped = "user123";
  Typing type() {
    openTab(kLarge);
    Typing typing;
    SearchBar& bar = *tab->search().searchBar();
    typing.longestTurn = secondsOf([&] { bar.becomeFirstResponder(); });
    typing.longestTurn = std::max(typing.longestTurn, rest());
    for (const QChar letter : kTyped) {
      const double seconds = secondsOf([&] {
        bar.textField()->keyPressed(
            QKeyEvent(QEvent::KeyPress, letter.toUpper().unicode(), Qt::NoModifier, letter));
        paint();
      });
      typing.slowestKey = std::max(typing.slowestKey, seconds);
    }
    if (tab->search().results().count() != 111) fail("other hits than the plain loop's");
    typing.longestTurn = std::max(typing.longestTurn, typing.slowestKey);
    return typing;
  }
};

Companies& companies() {
  static auto* companies = new Companies;  // the store's threads end with the process
  return *companies;
}

// Twice the plain loop's slowest key, and a frame.
double allowedForAKey() {
  QList<QStringList> texts;
  for (int i = 0; i < kLarge; ++i) texts << textsOf(i);
  double slowest = 0;
  for (int length = 1; length <= Companies::kTyped.size(); ++length) {
    slowest = std::max(slowest,
                       secondsOf([&] { keep(plain::personsWith(texts, Companies::kTyped.left(length))); }));
  }
  return 2 * slowest + kFrame;
}

const Bar tab{"contacts.tab",
              1.5,
              [] { return companies().openTab(kLarge); },
              [] { return companies().openTab(kSmall); },
              "s",
              9};
const Bar all{"contacts.all",
              1.5,
              [] { return companies().openAllContacts(kLarge); },
              [] { return companies().openAllContacts(kSmall); },
              "s",
              9};
const Bar key{"contacts.key", 1, [] { return companies().type().slowestKey; }, allowedForAKey, "s", 9};
const Bar stall{"contacts.stall",     1,   [] { return companies().type().longestTurn; },
                [] { return 0.016; }, "s", 9};
const Bar unfold{"contacts.unfold", 1, [] { return companies().unfold(); }, [] { return 0.05; }, "s", 9};

}  // namespace
