#include "api/router.h"
#include "app/app_test.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "notices/broadcasts/broad_cast_send_controller.h"
#include "platform/base/reachability.h"
#include "platform/objects/database.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/history/conversation_messages.h"
#include "support/dice.h"
#include "support/shortest_part.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"

#include <numeric>
#include <QImage>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

const QStringList kPeople{"linyue", "chenmo", "suqing"};
const QString kGroup = "their group", kBroadcasts = "the broadcasts";

// Three colleagues write to each other and into their group. One of them has the phone, the others write from
// elsewhere, until somebody else takes it. Every message is a number, whatever its kind.
class ThreePeople : public AppTest {
 public:
  explicit ThreePeople(quint32 seed) : seed_(seed) {
    QList<quint32> members;
    for (const QString& who : kPeople) members << idOf(who);
    groupId_ = service.im.groups().create(kGroup, {}, members[0], members);
    service.im.post().onDelivery = [this](quint32 person, const Conversation& chat, const Post& post) {
      const QString number = numberIn(QString::fromUtf8(post.content));
      if (!number.isEmpty()) delivered_[accountOf(person)][nameOf(chat)].append({number, post.time});
    };
  }
  ~ThreePeople() override {
    bringCalm();
    service.im.post().onDelivery = nullptr;
  }

  // Takes these steps, then lets calm return. Each step has dice of its own: without some of them the others
  // stay as they are. Answers what somebody knows otherwise than he should.
  QString play(const QList<int>& steps) {
    takePhone(kPeople[0]);
    for (const int step : steps) {
      if (step % 3 == 0) bringStoreToDisk();
      dice_ = Dice(seed_ * 1000 + quint32(step));
      take(step);
      letTimePass(dice_.oneOf({0.0, 0.3, 1.2, 4.0, 30.0}));
    }
    bringCalm();
    goHome();
    letTimePass(70);

    std::map<QString, Knowledge> known{{holder_, knowledge()}};  // without another login
    for (const QString& who : kPeople) {
      if (!known.contains(who)) known[who] = knowledgeOf(who);
    }
    signOut();
    renewPhone();
    QString faults;
    for (const QString& who : kPeople) {
      Knowledge fresh = knowledgeOf(who);
      for (const QString& chat : kPeople + QStringList{kGroup, kBroadcasts}) {
        const QList<Delivery>& delivered = delivered_[who][chat];
        const Chat &here = known[who][chat], &there = fresh[chat];
        if (here.row == there.row && isRight(here, delivered) && isRight(there, delivered)) continue;
        faults += QString("%1, %2\n  knows           %3\n  a fresh client  %4\n  was delivered  ")
                      .arg(who, chat, here.text(), there.text());
        for (const Delivery& one : delivered)
          faults += QString(" %1 (%2 s)").arg(one.number).arg(one.second % 1000);
        faults += '\n';
      }
    }
    return faults;
  }
  QString story() const { return story_.join('\n'); }

 private:
  struct Chat {
    QStringList messages;
    QString row;  // of the conversation list: what is unread, and the latest message if that is wrong

    QString text() const { return messages.join(' ') + row; }
  };
  using Knowledge = std::map<QString, Chat>;  // by the partner, or the name above
  struct Delivery {
    QString number;
    quint32 second;
  };

  void TestBody() override {}

  static QString numberIn(const QString& text) {
    static const QRegularExpression number("9\\d{5}");
    return number.match(text).captured();
  }
  QString accountOf(quint32 id) const {
    return service.organisation.personWithId(id)->account.section('@', 0, 0);
  }
  QString nameOf(const Conversation& chat) const {
    if (chat.chatId != 0) return kGroup;
    return chat.personId != 0 ? accountOf(chat.personId) : kBroadcasts;
  }
  // Each delivery stands there once, in the order of the server's seconds, and each writer's messages in his
  // own. What he sent once more after a broken connection was delivered twice.
  bool isRight(const Chat& chat, QList<Delivery> delivered) {
    std::map<QString, QString> last;  // by writer
    quint32 second = 0;
    for (const QString& number : chat.messages) {
      const auto found = std::ranges::find(delivered, number, &Delivery::number);
      if (found == delivered.end() || found->second < second) return false;
      if (std::exchange(last[writers_[number]], number) > number) return false;
      second = found->second;
      delivered.erase(found);
    }
    return delivered.isEmpty();
  }

  // What the phone shows, but for what could not be sent.
  static Knowledge knowledge() {
    ObjectContext& store = accountStore().main();
    Knowledge known;
    const auto add = [&known](const QString& name, const QList<BaseChat*>& messages, const RecentChat* row) {
      Chat& chat = known[name];
      for (const BaseChat* message : messages) {
        const int outcome = message->state() & (kChatStateSucc | kChatStateFail | kChatStateNO);
        if (outcome == kChatStateFail) continue;
        const MapInfo* place = message->mapInfo();
        chat.messages << numberIn(place ? place->location() : message->content()) +
                             (outcome & kChatStateNO ? " (being sent)" : "");
      }
      if (!row) return;
      if (const int unread = row->realUnReadNum()) chat.row = QString(", %1 unread").arg(unread);
      const QString latest = row->chat()->content();
      if (messages.isEmpty() || messages.last()->content() != latest) chat.row += ", listed with " + latest;
    };
    for (const SingleChat* chat : store.find<SingleChat>()) {
      add(chat->partners().value(0)->account().section('@', 0, 0),
          ConversationMessages::of(chat).oldest(store, 100), chat->recentChat());
    }
    for (const PublicGroupChat* chat : store.find<PublicGroupChat>()) {
      add(kGroup, ConversationMessages::of(chat).oldest(store, 100), chat->recentChat());
    }
    QList<BaseChat*> broadcasts;
    for (const RecentChat* row :
         store.find<RecentChat>({"type = %d", kRecentBroadCast}, RecentChat::kNewestFirst)) {
      broadcasts.prepend(row->chat());
    }
    add(kBroadcasts, broadcasts, store.first<RecentChat>({"level = 0 and type = %d", kRecentBroadCast}));
    return known;
  }
  Knowledge knowledgeOf(const QString& who) {
    takePhone(who);
    letTimePass(5);
    return knowledge();
  }

  // Without a layout for every frame.
  void letTimePass(double seconds) {
    phone.clock.advance(seconds);
    phone.settle();
  }
  void bringCalm() {
    network.fate = nullptr;
    Reachability::fix(NetworkKind::kWifi);
  }
  static ViewController* top() { return main()->navigationController()->topViewController().get(); }
  void goHome() {
    TQAlertView::dismissAllAlertview();
    main()->navigationController()->popToRootViewControllerAnimated(false);
    phone.settle();
  }
  void signOut() {
    goHome();
    main()->logoutAndBackToLogoWithoutNotice();
    for (const double seconds : {0.1, 1.5}) letTimePass(seconds);
  }
  // Nobody signs in without a network, but then the weather goes on.
  void takePhone(const QString& who) {
    if (main()) signOut();
    Reachability::fix(NetworkKind::kWifi);
    const auto weather = std::exchange(network.fate, nullptr);
    signIn(who);
    network.fate = weather;
    holder_ = who;
  }
  void kill() {
    accountStore().close();  // from now on nothing is stored
    for (SessionContext* context : SessionContext::allContext()) context->socketManager().closeSocket();
    main()->dismissSelfAnimated(false);
    letTimePass(1.5);
  }

  // What is saved reaches the disk some time later, and all that came after that goes with the power.
  void bringStoreToDisk() {
    storeOnDisk_ = accountStore().path();
    QFile::remove(disk_.filePath("store"));
    Database file;
    const QByteArray copy = QFile::encodeName(disk_.filePath("store"));
    EXPECT_TRUE(file.open(storeOnDisk_, false) && file.run("VACUUM INTO '" + copy + "'"));
  }
  void losePower() {
    const bool isOnDisk = storeOnDisk_ == accountStore().path();
    kill();
    if (!isOnDisk) return;
    for (const char* ending : {"", "-wal", "-shm"}) QFile::remove(storeOnDisk_ + ending);
    EXPECT_TRUE(QFile::copy(disk_.filePath("store"), storeOnDisk_));
  }

  void take(int step) {
    const auto tell = [this](const QString& what) { story_ << what; };
    switch (dice_.below(21)) {
      case 0:
        tell(holder_ + "'s program is killed and started again");
        kill();
        return takePhone(holder_);
      case 20:
        tell(holder_ + "'s phone loses power and is started again");
        losePower();
        return takePhone(holder_);
      case 1: {
        const QString who = dice_.oneOf(kPeople);
        tell(who + " takes the phone");
        return takePhone(who);
      }
      case 2:
        tell("bad weather");
        network.fate = LoopbackNetwork::badWeather(0.2, 0.2, 1.5, quint32(step));
        return;
      case 3:
        tell("the servers hear nothing");
        network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
        return;
      case 4:
        tell("the servers are not heard");
        network.fate = [](bool isFromClient, const QByteArray&) {
          return isFromClient ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
        };
        return;
      case 5:
        tell("no network");
        return Reachability::fix(NetworkKind::kNone);
      case 6:
        tell("the servers start anew");
        return service.restart();
      case 7:
      case 8:
        tell("all is well");
        return bringCalm();
      default:
        write(QString::number(900000 + step));
    }
  }

  void write(const QString& number) {
    const QString who = writers_[number] = dice_.oneOf(kPeople);
    QStringList chats = kPeople + QStringList{kGroup, kBroadcasts};
    chats.removeAll(who);
    const QString chat = dice_.oneOf(chats);
    const bool isHere = who == holder_;
    QStringList kinds{"text"};
    if (chat != kBroadcasts)
      kinds << "text"
            << "picture";
    if (chat != kBroadcasts && isHere) kinds << "place";
    const QString kind = dice_.oneOf(kinds);
    story_ << QString("%1 writes %2 to %3: a %4%5")
                  .arg(who, number, chat, kind, isHere ? "" : ", from elsewhere");
    isHere ? writeHere(kind, chat, number) : writeElsewhere(who, kind, chat, number);
  }

  void writeHere(const QString& kind, const QString& chat, const QString& number) {
    ObjectContext& store = accountStore().main();
    goHome();
    if (chat == kBroadcasts) {
      router::openNewBroadcast();
      phone.advance(0.4);
      auto& screen = dynamic_cast<BroadCastSendController&>(*top());
      screen.setPartnerArray(store.first<PublicGroupChat>()->partners());
      screen.contentTextView().setText(number);
      phone.tapText("发送");
      return;
    }
    if (chat == kGroup) {
      router::openChat(store.first<PublicGroupChat>());
    } else {
      router::openChatWithPerson(store.first<Person>({"personId = %u", idOf(chat)}));
    }
    phone.advance(0.1);
    auto& screen = dynamic_cast<ChatViewController&>(*top());
    if (kind == "text") screen.sendText(number, {});
    if (kind == "place") screen.sendLocationData({30.25F, 120.14F, 15, number});
    if (kind == "picture") {
      const QString folder = Accountx::currentAccount()->absoluteFilePathWithKFolder("image");
      const QString path = folder + '/' + number + ".png";
      QImage(8, 8, QImage::Format_Mono).save(path);
      screen.sendPicWithPath(path, number.toUInt());
    }
    phone.settle();
  }

  void writeElsewhere(const QString& who, const QString& kind, const QString& chat, const QString& number) {
    BaseChatSendVo text;
    text.type = chat == kBroadcasts ? 3 : chat == kGroup ? 5 : 1;
    text.context = number;
    if (chat == kBroadcasts) {
      for (const QString& receiver : kPeople) text.recverIds << idOf(receiver);
      text.context.prepend(QString("%1\n").arg(text.recverIds[0]));
    } else {
      text.recverIds = {chat == kGroup ? groupId_ : idOf(chat)};
    }
    if (kind == "picture") {
      text.context = QString("[\\INSPICID:%1]").arg(number);
      text.files = {{.attachId = number.toUInt(), .attachSize = 4, .attachNameInServer = "photo"}};
    }
    service.im.chat().sendText(idOf(who), text);
  }

  const quint32 seed_;
  Dice dice_{0};
  quint32 groupId_ = 0;
  QString holder_;  // of the phone
  const QTemporaryDir disk_;
  QString storeOnDisk_;
  QStringList story_;
  std::map<QString, QString> writers_;                               // by message
  std::map<QString, std::map<QString, QList<Delivery>>> delivered_;  // by receiver and conversation
};

// Four seeds, or that of RESTLESS_SEED. The steps write fewer messages than a client fetches of a
// conversation.
TEST(ThreePeople, KnowInTheEndWhatFreshClientsKnow) {
  QList<int> seeds{0, 1, 2, 3};
  if (qEnvironmentVariableIsSet("RESTLESS_SEED")) seeds = {qEnvironmentVariableIntValue("RESTLESS_SEED")};
  QList<int> steps(30);
  std::iota(steps.begin(), steps.end(), 0);
  for (const int seed : seeds) {
    QString story, faults;
    const auto goesWrong = [&](const QList<int>& part) {
      ThreePeople people{quint32(seed)};
      const QString found = people.play(part);
      if (found.isEmpty()) return false;
      story = people.story();
      faults = found;
      return true;
    };
    if (!goesWrong(steps)) continue;
    shortestPart(steps, goesWrong);
    ADD_FAILURE() << "Seed " << seed << ", where " << kPeople[0].toStdString() << " has the phone:\n"
                  << story.toStdString() << "\n\n"
                  << faults.toStdString();
  }
}

}  // namespace
