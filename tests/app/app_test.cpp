#include "app/app_test.h"

#include "contacts/lists/contacts_guide.h"
#include "protocol/codec/records/message_ack.h"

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
  LoopbackService service;
  LoopbackNetwork network{service};
  World() {
    phone.window->setHidden(true);
    useLoopbackService();
    UserDefaults::standard().set(contacts_guide::kShownKey, "11");
    AppDelegate::shareDelegate().didFinishLaunching(true);
    phone.advance(1);
    phone.keepPicture("guide");
    phone.key(Qt::Key_Return);  // the pages of the first start
    phone.advance(1);
  }
};

AppTest::World& AppTest::world() {
  static auto* world = new World;  // the program's own windows and sessions end with the process
  return *world;
}

AppTest::AppTest() : phone(world().phone), service(world().service), network(world().network) {
  useLoopbackService();
}

AppTest::~AppTest() {
  network.fate = nullptr;
  service.im.loginAnswer.reset();
  service.organisation.serverMode = service.organisation.mode = 1;
  if (main()) main()->dismissSelfAnimated(false);
  phone.advance(1);
  while (const auto alert = TQAlertView::currentAletView()) {
    alert->dismissWithClickedButtonIndex(0);
    phone.advance(1);
  }
}

std::shared_ptr<MainController> AppTest::main() { return AppDelegate::shareDelegate().tabController(); }
LoginForm* AppTest::form() { return formIn(*AppDelegate::shareDelegate().window()); }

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
