#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "app/app_delegate.h"
#include "app/tabs/main_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/base/notification_center.h"
#include "platform/base/reachability.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "service/feed/scenery.h"
#include "service/sessions/service_sockets.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/session_service.h"
#include "utilities/utility.h"

#include "platform/objects/save_context.h"
#include "programs/client_home.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <QApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QKeyEvent>
#include <QTimer>

// Somebody comes back to many missed messages, twenty of each colleague. Three processes play it, by the
// first argument:
//   service PORT COLLEAGUES PICTURES   the servers, with all that was written; says when it is ready
//   busy HOME PORT COLLEAGUES          opens chats, writes and scrolls while the messages come; prints the
//                                      longest turn until the first of them is there, and the longest after
//   day HOME PORT COLLEAGUES           then opens every chat and reads a long one back; prints by how many
//                                      megabytes the program has grown

namespace {

constexpr int kFromEach = 20, kRowsBack = 10000;
constexpr quint32 kUser = 1003, kFirstColleague = 1033;
const QString kName = "linyue@yunshan.example";

int serve(quint16 port, int colleagues, int pictures) {
  LoopbackService service(port);
  service.organisation.grow(10, int(kFirstColleague - 1001) + colleagues);
  service.colleague.thinkingTime = 1e9;
  const QByteArray photo = scenery::jpeg(scenery::Kind(0), 0, {480, 360});
  const int messages = colleagues * kFromEach;
  for (int i = 0; i < messages; ++i) {
    const quint32 sender = kFirstColleague + quint32(i % colleagues);
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {kUser};
    text.context = QString("第 %1 条，方案我下午发给大家").arg(i);
    if (pictures > 0 && i % (messages / pictures) == 0) {
      text.files = {service.offerAttachment(sender, QString("photo%1.jpg").arg(i), photo)};
      text.context = QString("[\\INSPICID:%1]").arg(text.files.first().attachId);
    }
    service.im.chat().sendText(sender, text, ServerTime::now() - quint32(messages - i));
  }
  const ServiceSockets sockets(service);
  if (sockets.takenPort() != 0) return 1;
  std::puts("ready");
  std::fflush(stdout);
  return QApplication::exec();
}

// The user knows everybody already, and has written with one of them for years.
void fillStore(int colleagues) {
  accountStore().save([&](SaveContext& save) {
    const auto make = [&](quint32 id, const QString& name) {
      auto* person = save.create<Person>();
      person->setPersonId(id);
      person->setName(name);
      person->setUpdateTime(Clock::shared().since1970());
      return person;
    };
    make(kUser, "林悦");
    for (int i = 0; i < colleagues; ++i) {
      auto* person = make(kFirstColleague + quint32(i), QString("同事%1").arg(i));
      if (i > 0) continue;
      auto* chat = SingleChat::findOrCreateSingleChatWithPartner(person, save);
      for (int row = 0; row < kRowsBack + 100; ++row) {
        auto* message = save.create<SingleChatDetail>();
        message->setSingleChat(chat);
        message->setSender(person);
        message->setContent(QString("收到，我下午把方案发给大家。%1").arg(row));
        message->setLogTime(600000000 + row * 20.0);
        message->setRecvSid(row + 1);
        message->setState(kChatStateRecv | kChatStateSucc);
      }
    }
  });
}

// How long the main thread was ready to run while others had all processors.
double secondsInQueue() {
  static const int file = ::open("/proc/thread-self/schedstat", O_RDONLY | O_CLOEXEC);
  char text[64] = {};
  double ran = 0, queued = 0;
  if (::pread(file, text, sizeof text - 1, 0) > 0) std::sscanf(text, "%lf %lf", &ran, &queued);
  return queued / 1e9;
}

// Times each event that the main thread handles, with all that it waits for but a free processor.
class Client : public QApplication {
 public:
  using QApplication::QApplication;
  bool notify(QObject* receiver, QEvent* event) override {
    if (std::exchange(isInTurn_, true)) return QApplication::notify(receiver, event);
    QElapsedTimer turn;
    turn.start();
    const double queued = secondsInQueue();
    const bool isUsed = QApplication::notify(receiver, event);
    const double seconds = double(turn.nsecsElapsed()) / 1e9 - (secondsInQueue() - queued);
    longestTurn = std::max(longestTurn, seconds);
    isInTurn_ = false;
    return isUsed;
  }

  double longestTurn = 0;

 private:
  bool isInTurn_ = false;
};

double megabytes() {
  QFile memory("/proc/self/statm");
  if (!memory.open(QIODevice::ReadOnly)) return 0;
  return memory.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

int stored() { return accountStore().main().count<SingleChatDetail>({"logTime > %f", 650000000.0}); }

NavigationController& stack() {
  return *AppDelegate::shareDelegate().tabController()->navigationController();
}

void key(int code, const QString& text = {}) {
  WindowStack::shared().key(QKeyEvent(QEvent::KeyPress, code, Qt::NoModifier, text));
}

// One thing at a time, as fast as a hand can.
void useProgram(int step) {
  const auto rows =
      accountStore().main().find<RecentChat>({"type = %d", kRecentSingleChat}, RecentChat::kNewestFirst, 8);
  switch (step % 8) {
    case 0:
      if (!rows.isEmpty()) router::openChat(rows[step / 8 % rows.size()]->chat());
      return;
    case 2:
      key(Qt::Key_Tab);
      for (const QChar letter : QString("马上就来")) key(Qt::Key_unknown, letter);
      return;
    case 3:
      return key(Qt::Key_Return);
    case 6:
      stack().popToRootViewControllerAnimated(true);
      return;
    default:
      WindowStack::shared().wheel({{160, 300}, {0, step % 3 == 0 ? 300.0 : -200.0}});
  }
}

void run(double seconds) {
  QElapsedTimer spent;
  spent.start();
  while (double(spent.elapsed()) < seconds * 1000) QApplication::processEvents(QEventLoop::AllEvents, 5);
}

void readBack() {
  for (const RecentChat* row : accountStore().main().find<RecentChat>({"type = %d", kRecentSingleChat})) {
    router::openChat(row->chat());
    run(0.05);
    stack().popToRootViewControllerAnimated(false);
  }
  router::openChat(accountStore().main().first<SingleChatDetail>({"recvSid = 1"})->singleChat());
  run(0.5);
  ChatView& table = *static_cast<ChatViewController&>(*stack().topViewController()).chatView();
  for (qsizetype rows = 0; table.chatArray.size() < kRowsBack;) {
    if (std::exchange(rows, table.chatArray.size()) == table.chatArray.size()) fail("no page has come");
    table.setContentOffset({0, -1});
    run(0.002);
  }
}

}  // namespace

int main(int argc, char** argv) {
  Client application(argc, argv);
  const QStringList arguments = QApplication::arguments();
  if (arguments[1] == "service")
    return serve(arguments[2].toUShort(), arguments[3].toInt(), arguments[4].toInt());

  const int colleagues = arguments[4].toInt(), messages = colleagues * kFromEach;
  const ClientHome home{.folder = arguments[2],
                        .name = kName,
                        .personId = kUser,
                        .messagePort = quint16(arguments[3].toUShort() + 1)};
  home.make([colleagues] { fillStore(colleagues); });
  Reachability::fix(NetworkKind::kWifi);
  UserDefaults::standard().set(Accountx::kServerHost, QStringLiteral("127.0.0.1"));
  UserDefaults::standard().set(Accountx::kServerPort, arguments[3]);
  home.remember(Utility::md5(LoopbackService::kPassword));
  Screen screen;
  AppDelegate::shareDelegate().didFinishLaunching(false);
  screen.show();
  application.longestTurn = 0;
  const double before = megabytes();

  const bool isBusy = arguments[1] == "busy";
  double first = 0;
  QElapsedTimer waited;
  waited.start();
  for (int step = 0; stored() < messages; ++step) {
    if (waited.elapsed() > 120'000) fail(std::to_string(stored()) + " messages after two minutes");
    run(0.08);
    if (first == 0 && stored() > 0) first = std::exchange(application.longestTurn, 0);
    if (isBusy && stored() > 0) useProgram(step);
  }
  if (isBusy) {
    std::printf("%.5f %.5f\n", first, application.longestTurn);
  } else {
    readBack();
    std::printf("%.1f\n", megabytes() - before);
  }
  std::fflush(stdout);
  _exit(0);
}
