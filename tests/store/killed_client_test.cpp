#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/requests/ws_chat_req.h"
#include "api/shell.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/folders.h"
#include "platform/device/system_sound.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/network/udp_network.h"
#include "protocol/session/session_context.h"
#include "service/sessions/service_sockets.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/account/system_setting.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/session_service.h"
#include "store/receiving/un_recv_message_list.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>

#include <unistd.h>

// A client in a process of its own writes to a colleague, gets an answer, and is killed on the way: one step
// later in each run. Every run starts with what the one before has left behind.
namespace {

constexpr int kKilled = 7;

bool waitFor(const std::function<bool()>& isDone, int seconds = 20) {
  QElapsedTimer time;
  for (time.start(); !isDone() && time.elapsed() < seconds * 1000;) {
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
  }
  return isDone();
}

// Ends the process at a given step: before or after a datagram leaves, or when one has come.
class DeadlyNetwork final : public DatagramNetwork {
 public:
  explicit DeadlyNetwork(int steps) : steps_(steps) {}

  std::unique_ptr<DatagramSocket> connect(const QString& host, quint16 port, SessionThread& thread,
                                          DatagramSocket::Receiver receiver) override {
    auto socket = udp_.connect(host, port, thread, [this, receiver](auto& datagram) {
      step();
      receiver(datagram);
    });
    return std::make_unique<Socket>(*this, thread, std::move(socket));
  }

 private:
  struct Socket final : DatagramSocket {
    Socket(DeadlyNetwork& network, SessionThread& thread, std::unique_ptr<DatagramSocket> socket)
        : network(network), thread(thread), socket(std::move(socket)) {}
    void send(const QByteArray& datagram) override {
      network.step();
      socket->send(datagram);
      thread.runAfterwards([&network = network] { network.step(); });
    }
    DeadlyNetwork& network;
    SessionThread& thread;
    std::unique_ptr<DatagramSocket> socket;
  };
  void step() {
    if (--steps_ == 0) _exit(kKilled);
  }

  UdpNetwork udp_;
  std::atomic<int> steps_;
};

struct Screens : Shell {
  std::shared_ptr<NavigationController> navigationController() const override { return navigation; }
  std::shared_ptr<NavigationController> navigation = std::make_shared<NavigationController>();
};

// The client's side, in its own process.
class Client : public std::enable_shared_from_this<Client> {
 public:
  void start(quint16 port, quint32 ownId, quint32 partnerId) {
    partnerId_ = partnerId;
    Shell::install(std::make_shared<Screens>());
    system_sound::setPlayer([](auto&) {});
    auto account = std::make_shared<Accountx>();
    account->setAccount(QString("linyue@") + Organisation::kDomain);
    account->setName(account->account());
    account->setPassword(
        QCryptographicHash::hash(LoopbackService::kPassword, QCryptographicHash::Md5).toHex());
    account->setPersonId(ownId);
    Accountx::setCurrentAccount(account);
    ASSERT_TRUE(DbManager::setupDbWithAccount());
    accountStore().save([&](SaveContext& save) {
      if (save.count<Person>() > 0) return;
      for (const quint32 id : {ownId, partnerId}) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setState(3);
      }
      save.create<SystemSetting>();
    });
    account->setupPerson();

    SessionContext::setNetWorkStatus(1);
    auto& session = SessionContext::contextWithIdentifier(kWServerContext);
    session.configure(CommandTable::imServer(), WSRecvOperationFactory::operationWithCmd,
                      {std::make_shared<SessionService>()}, [port](SessionContext&, auto& user, bool) {
                        WSChatReq::shareReq().login(user->name(), user->password(), "127.0.0.1",
                                                    quint16(port + 1), 19, 2, "phone", 0, true, false, true,
                                                    0);
                      });
    delegate_.didLoginWithResult = [](SessionContext&, auto&) {
      CommManager::messageListSync();
      return true;
    };
    delegate_.didHandleRecvData = [this](SessionContext&, auto&, quint16 cmd) {
      isAnnounced_ = isAnnounced_ || cmd == 212;
    };
    session.addDelegate(delegateOf(this, &Client::delegate_));
    CheckConnectOperation::setCurrentUser([] { return Accountx::currentAccount(); });
    CheckConnectOperation::setIsCanAutoConnect(true);
    session.loginWithUserInfo(account, true);
    ASSERT_TRUE(waitFor([this] {
      return isAnnounced_ && main().count<UnRecvMessageList>("recvWhenLogin=YES") == 0 &&
             main().count<SingleChatDetail>({"(state & %d) > 0", kChatStateNO}) == 0;
    })) << "the synchronisation has no end: "
        << isAnnounced_ << ' ' << main().count<UnRecvMessageList>("recvWhenLogin=YES") << ' '
        << session.connectState();
  }

  void talk(const QString& text) {
    ObjectId id;
    accountStore().save([&](SaveContext& save) {
      auto* partner = save.first<Person>({"personId = %u", partnerId_});
      auto* chat = SingleChat::findOrCreateSingleChatWithPartner(partner, save);
      id = chat->sendText(text, false, {}, 0, {}, {}, true, save)->objectID();
    });
    auto* message = main().object<BaseChat>(id);
    CommManager::sendBaseChat(message);
    EXPECT_TRUE(waitFor([&] {
      return message->state() == (kChatStateSend | kChatStateSucc) &&
             main().count<SingleChatDetail>({"content = %@", "re: " + text}) > 0;
    }));
  }

  void report() {
    for (auto* message : main().find<SingleChatDetail>({}, "content")) {
      std::printf("> %s %s\n", qPrintable(message->content()),
                  message->state() & kChatStateNO     ? "on its way"
                  : message->state() & kChatStateFail ? "failed"
                                                      : "there");
    }
    auto* chat = main().first<SingleChat>();
    std::printf("> unread %d\n", chat && chat->recentChat() ? chat->recentChat()->realUnReadNum() : 0);
    std::fflush(stdout);
  }

 private:
  static ObjectContext& main() { return accountStore().main(); }

  SessionContextDelegate delegate_;
  quint32 partnerId_ = 0;
  bool isAnnounced_ = false;
};

}  // namespace

// Not a test of its own: the program that the next one kills.
TEST(KilledClient, DISABLED_Process) {
  const auto arguments = qEnvironmentVariable("KILLED_CLIENT").split(' ');
  if (arguments.size() != 6) GTEST_SKIP();
  folders::setHome(arguments[0]);
  DeadlyNetwork network(arguments[4].toInt());
  DatagramNetwork::install(&network);
  auto client = std::make_shared<Client>();
  client->start(arguments[1].toUShort(), arguments[2].toUInt(), arguments[3].toUInt());
  if (HasFatalFailure()) _exit(1);
  if (arguments[5] == "-") {
    client->report();
  } else {
    client->talk(arguments[5]);
  }
  _exit(HasFailure() ? 1 : 0);
}

TEST(KilledClient, HasEveryMessageOnceWhereverItWasKilled) {
  // Ports that nobody else on this machine uses.
  std::unique_ptr<LoopbackService> service;
  std::unique_ptr<ServiceSockets> sockets;
  for (quint16 port = quint16(20000 + getpid() % 30000); !sockets || sockets->takenPort() != 0; port += 4) {
    sockets.reset();
    service = std::make_unique<LoopbackService>(port);
    sockets = std::make_unique<ServiceSockets>(*service);
  }
  auto idOf = [&](const char* name) {
    return service->organisation.personWithAccount(QString(name) + '@' + Organisation::kDomain)->id;
  };
  const quint32 linyue = idOf("linyue"), chenmo = idOf("chenmo");

  QTemporaryDir home;
  auto run = [&](int steps, const QString& text, QStringList* lines = nullptr) {
    QProcess process;
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("KILLED_CLIENT", QStringList{home.path(), QString::number(service->routePort()),
                                                    QString::number(linyue), QString::number(chenmo),
                                                    QString::number(steps), text}
                                            .join(' '));
    environment.insert("TMPDIR", home.path());
    process.setProcessEnvironment(environment);
    process.start(QCoreApplication::applicationFilePath(),
                  {"--gtest_filter=KilledClient.DISABLED_Process", "--gtest_also_run_disabled_tests"});
    EXPECT_TRUE(waitFor([&] { return process.state() == QProcess::NotRunning; }, 60));
    // A later run may log in within the same second: the server would take that for the same login.
    service->restart();
    const QString output = process.readAllStandardOutput();
    if (process.exitCode() != kKilled && process.exitCode() != 0) ADD_FAILURE() << output.toStdString();
    if (lines) *lines = output.split('\n').filter("> ");
    return process.exitCode();
  };

  // 陈默 answers each text, and writes something while the client is away.
  service->colleague.thinkingTime = 0;
  QStringList arrived, expected;
  const auto read = service->im.post().onDelivery;
  service->im.post().onDelivery = [&](quint32 personId, const Conversation& conversation, const Post& post) {
    BaseChatSendVo text;
    if (personId == chenmo && text.parseWithData(post.content) && text.senderId == linyue) {
      arrived.append(text.context);
    }
    read(personId, conversation, post);
  };
  auto write = [&](const QString& text) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {linyue};
    message.context = text;
    service->im.chat().sendText(chenmo, message);
    expected.append("> " + text + " there");
  };
  int steps = 0, code = kKilled;
  while (code == kKilled && steps < 200) {
    const QString text = QString("text-%1").arg(++steps, 3, 10, QChar('0'));
    service->colleague.script = {{text, "re: " + text}};
    code = run(steps, text);
    if (steps % 8 == 0) write("missed: " + text);
  }
  EXPECT_GT(steps, 15);
  // Writing has read what was there before. What comes now is unread, also when it has to be fetched again
  // and again.
  const int unread = steps % 8 == 0 ? 5 : 4;
  for (const char* text : {"one", "two", "three"}) write(text);
  QStringList lines;
  steps = 0;
  do {
    code = run(++steps, "-", &lines);
  } while (code == kKilled && steps < 200);
  EXPECT_GT(steps, 10);

  for (const QString& text : arrived) {
    expected.append("> " + text + " there");
    expected.append("> re: " + text + " there");
  }
  EXPECT_EQ(arrived.size(), QSet<QString>(arrived.begin(), arrived.end()).size());
  expected.append(QString("> unread %1").arg(unread));
  // Of the texts that never left, those that had been stored can be sent again.
  lines.removeIf([](const QString& line) { return line.startsWith("> text-") && line.endsWith(" failed"); });
  expected.sort();
  lines.sort();
  EXPECT_EQ(lines.join('\n').toStdString(), expected.join('\n').toStdString());
}
