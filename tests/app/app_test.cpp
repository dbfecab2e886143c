#include "app/app_test.h"

#include "contacts/lists/contacts_guide.h"
#include "platform/base/folders.h"
#include "platform/base/property_list.h"
#include "platform/base/reachability.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "utilities/theme.h"

#include <cmath>
#include <deque>
#include <QDir>

namespace {

LoginForm* formIn(View& view) {
  if (auto* found = dynamic_cast<LoginForm*>(&view)) return found;
  for (const auto& subview : view.subviews()) {
    if (auto* found = formIn(*subview)) return found;
  }
  return nullptr;
}

}  // namespace

struct AppTest::World {
  ScreenDriver phone;
  // One for each test. Those of earlier tests stay, since delayed packets may still be on their way there.
  std::deque<LoopbackService> services;
  std::deque<LoopbackNetwork> networks;
  QVariantMap firstDefaults;
  double firstTime = 0;
  bool isUsed = false;

  World() {
    addServers();
    phone.window->setHidden(true);
    useLoopbackService();
    UserDefaults::standard().set(contacts_guide::kShownKey, "11");
    AppDelegate::shareDelegate().didFinishLaunching(true);
    phone.advance(1);
    phone.keepPicture("guide");
    phone.key(Qt::Key_Return);  // the pages of the first start
    phone.advance(1);
    firstDefaults = defaults();
    firstTime = phone.clock.uptime();
  }

  void addServers() { networks.emplace_back(services.emplace_back()); }

  static QVariantMap defaults() {
    UserDefaults::standard().synchronize();
    return property_list::readFile(folders::home() + "/defaults.plist").value_or(QVariant()).toMap();
  }

  // Neither side remembers an earlier test.
  World& anew() {
    if (!std::exchange(isUsed, true)) return *this;
    Reachability::fix(NetworkKind::kWifi);
    for (SessionContext* context : SessionContext::allContext()) context->socketManager().closeSocket();
    services.back().restart();
    phone.advance(
        3 + std::fmod(firstTime - phone.clock.uptime(), 1.0));  // also within the second, as the first did
    addServers();
    renewPhone();
    ThemeManager::setThemeColor(ThemeManager::kBlue);
    ThemeManager::setTheme();
    return *this;
  }

  void renewPhone() const {
    accountStore().close();
    Accountx::saveAllAccount({});
    Accountx::waitUntilSaved();
    QFile::remove(folders::conf() + "/folderOwners.plist");
    for (const QString& folder : QDir(folders::documents()).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
      QDir(folders::documents() + '/' + folder).removeRecursively();
    }
    for (const QString& key : defaults().keys() + firstDefaults.keys()) {
      UserDefaults::standard().set(key, firstDefaults.value(key));
    }
  }
};

AppTest::World& AppTest::world() {
  static auto* world = new World;  // the program's own windows and sessions end with the process
  return *world;
}

AppTest::AppTest()
    : phone(world().anew().phone), service(world().services.back()), network(world().networks.back()) {}

AppTest::~AppTest() {
  network.fate = nullptr;
  if (main()) main()->dismissSelfAnimated(false);
  phone.advance(1);
  while (const auto alert = TQAlertView::currentAletView()) {
    alert->dismissWithClickedButtonIndex(0);
    phone.advance(1);
  }
}

std::shared_ptr<MainController> AppTest::main() { return AppDelegate::shareDelegate().tabController(); }
LoginForm* AppTest::form() { return formIn(*AppDelegate::shareDelegate().window()); }

void AppTest::renewPhone() { world().renewPhone(); }

void AppTest::useLoopbackService() {
  UserDefaults::standard().set(Accountx::kServerHost, QString("127.0.0.1"));
  UserDefaults::standard().set(Accountx::kServerPort, QString::number(LoopbackService::kPort));
}

void AppTest::signIn(const QString& person, const QString& password) {
  ASSERT_TRUE(form()) << phone.texts().join(" | ").toStdString();
  form()->setName(person + '@' + Organisation::kDomain);
  form()->setPassword(false);
  phone.tapText("密码");
  phone.type(password);
  phone.key(Qt::Key_Return);
  phone.advance(1);
}

quint32 AppTest::idOf(const QString& person) const {
  return service.organisation.personWithAccount(person + '@' + Organisation::kDomain)->id;
}

void AppTest::sendAway(const QString& person, quint32 code) {
  MessageAck order;
  order.setCmd(5);
  order.mAck = code;
  for (ClientSession* session : service.im.sessionsOf(idOf(person))) session->dismiss(order);
  phone.advance(1);
}
