#include "platform/objects/save_context.h"
#include "protocol/codec/messagex.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/chat_query_manager.h"
#include "store/history/conversation_messages.h"
#include "store/items/broad_cast.h"
#include "store/signed_in_test.h"
#include "support/full_disk.h"
#include "transfer/file_translation.h"

// Whatever the user has sent stands there once, and says whether it has arrived, whatever was lost on the
// way.
namespace {

using Copies = LoopbackNetwork::Copies;

class OwnMessages : public SignedInTest {
 protected:
  struct Kind {
    const char* name;
    std::function<BaseChat*(SaveContext&)> write;
    std::function<void(BaseChat*)> send;
  };

  OwnMessages() {
    logIn();
    save([this](SaveContext& save) {
      auto* group = save.create<GroupChat>();
      group->setChatId(77);
      group->setCreater(save.first<Person>({"personId = %u", idOf("linyue")}));
      group->setPartners({save.first<Person>({"personId = %u", idOf("chenmo")})});
    });
  }

  BaseChat* chatIn(SaveContext& save) const {
    return SingleChat::findOrCreateSingleChatWithPartner(
        save.first<Person>({"personId = %u", idOf("chenmo")}), save);
  }
  static BaseChat* placeIn(BaseChat* chat, SaveContext& save) {
    auto* message = chat->sendText("[位置]", false, {}, 0, {}, {}, true, save);
    auto* place = save.create<MapInfo>();
    place->setLocation("外滩");
    place->setLongitude(double(121.4903f));
    place->setLatitude(double(31.2362f));
    message->setMapInfo(place);
    return message;
  }
  // Its bytes are up already.
  static BaseChat* fileIn(BaseChat* chat, const QString& text, const char* type, bool isDataLine,
                          SaveContext& save) {
    const quint32 id = FileTranslation::createFileId();
    auto* message = chat->sendText(QString(text).replace('#', QString::number(id)), isDataLine, "/none/plan",
                                   id, type, {}, true, save);
    message->setState(kChatStateSend | kChatStateNO | kChatStateFileStarted | kChatStateFileTransmited);
    return message;
  }
  BaseChat* broadcastIn(SaveContext& save) const {
    auto* message = save.create<BroadCast>();
    message->setSender(save.first<Person>({"personId = %u", idOf("linyue")}));
    message->setPartners({save.first<Person>({"personId = %u", idOf("chenmo")})});
    message->setContent("九点开会");
    message->setLogTime(clock.since1970() - kSecondsFrom1970To2001);
    message->setState(kChatStateRecv | kChatStateNO);
    RecentChat::createWithChat(message, save);
    return message;
  }
  QList<Kind> kinds() {
    const auto tell = [this](BaseChat* message) {
      CommManager::uploadFileWithFileTranslaton(message->fileTranslations().first(), {idOf("chenmo")});
    };
    return {
        {"text",
         [this](SaveContext& save) { return chatIn(save)->sendText("好", false, {}, 0, {}, {}, true, save); },
         CommManager::sendBaseChat},
        {"text to several",
         [](SaveContext& save) {
           return save.first<GroupChat>()->sendText("好", false, {}, 0, {}, {}, true, save);
         },
         CommManager::sendBaseChat},
        {"place", [this](SaveContext& save) { return placeIn(chatIn(save), save); },
         CommManager::sendLocationChat},
        {"place to several", [](SaveContext& save) { return placeIn(save.first<GroupChat>(), save); },
         CommManager::sendLocationChat},
        {"broadcast", [this](SaveContext& save) { return broadcastIn(save); }, CommManager::sendBaseChat},
        {"picture",
         [this](SaveContext& save) { return fileIn(chatIn(save), "[\\INSPICID:#]", "png", false, save); },
         CommManager::sendBaseChat},
        {"voice note",
         [this](SaveContext& save) {
           return fileIn(chatIn(save), "[\\INSAUDIOID:#][3]", "amr", false, save);
         },
         CommManager::sendBaseChat},
        {"file", [this](SaveContext& save) { return fileIn(chatIn(save), "", "file", false, save); }, tell},
        {"file to several",
         [](SaveContext& save) { return fileIn(save.first<GroupChat>(), "", "file", false, save); }, tell},
        {"text to the own computer",
         [this](SaveContext& save) { return chatIn(save)->sendText("好", true, {}, 0, {}, {}, true, save); },
         CommManager::sendBaseChat},
        {"file to the own computer",
         [this](SaveContext& save) { return fileIn(chatIn(save), "", "file", true, save); }, tell},
    };
  }

  ObjectId send(const Kind& kind) {
    ObjectId id;
    save([&](SaveContext& save) {
      auto* message = kind.write(save);
      message->setLogTime(message->logTime() + clockError);
      id = message->objectID();
    });
    kind.send(main().object<BaseChat>(id));
    clock.advance(1);
    return id;
  }
  // Nothing of one side gets through.
  void lose(bool requests) {
    network.fate = [requests](bool isFromClient, const QByteArray&) {
      return isFromClient == requests ? Copies{} : Copies{0};
    };
  }
  void reconnect(bool isKilled = false) {
    if (isKilled) accountStore().close();
    network.fate = nullptr;
    goOffline();
    if (isKilled) startProgram();
    logIn();
  }
  QList<BaseChat*> messages(ObjectContext& context) const {
    QList<BaseChat*> found = context.find<BaseChat>({}, "logTime");
    found.removeIf(
        [](const BaseChat* chat) { return !chat->conversation() && !dynamic_cast<const BroadCast*>(chat); });
    return found;
  }
  QStringList outcomes() {
    QStringList states;
    for (const BaseChat* message : messages(main())) {
      const int state = message->state() & (kChatStateNO | kChatStateFail | kChatStateSucc);
      states << (state == kChatStateSucc   ? "there"
                 : state == kChatStateFail ? "failed"
                                           : "state " + QString::number(state));
    }
    states.sort();
    return states;
  }
  void clear() {
    save([this](SaveContext& save) { save.removeAll(messages(save)); });
  }

  double clockError = 0;
};

TEST_F(OwnMessages, StandThereOnceWhateverWasLost) {
  // An hour off, as on a computer whose zone is wrong.
  for (const double error : {-3600, 3600}) {
    clockError = error;
    for (const Kind& kind : kinds()) {
      for (const bool isKilled : {false, true}) {
        for (const bool isRequestLost : {false, true}) {
          SCOPED_TRACE(QString("%1, %2 lost, killed %3, clock %4")
                           .arg(kind.name, isRequestLost ? "request" : "acknowledgement")
                           .arg(isKilled)
                           .arg(error)
                           .toStdString());
          lose(isRequestLost);
          send(kind);
          reconnect(isKilled);
          const QStringList expected{isRequestLost ? "failed" : "there"};
          EXPECT_EQ(outcomes(), expected);
          reconnect(!isKilled);
          EXPECT_EQ(outcomes(), expected);
          clear();
        }
      }
    }
  }
}

TEST_F(OwnMessages, TwoThatSayTheSameStayTwo) {
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    send(kind);
    lose(false);
    send(kind);
    reconnect();
    EXPECT_EQ(outcomes(), (QStringList{"there", "there"}));
    lose(true);
    send(kind);
    reconnect(true);
    EXPECT_EQ(outcomes(), (QStringList{"failed", "there", "there"}));
    clear();
  }
}

// The connection breaks and is back before the request has arrived: the server's list can't name it yet.
TEST_F(OwnMessages, OneThatArrivesAfterTheNextLoginIsKnownAgain) {
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    network.fate = [isFirst = true](bool, const QByteArray&) mutable {
      return Copies{std::exchange(isFirst, false) ? 4. : 0.};
    };
    send(kind);
    linyue->context.cancelAndWait();
    logIn();
    EXPECT_EQ(outcomes(), QStringList{"failed"});
    clock.advance(3);
    EXPECT_EQ(outcomes(), QStringList{"there"});
    reconnect();
    EXPECT_EQ(outcomes(), QStringList{"there"});
    clear();
  }
  // Only one is taken for it.
  lose(true);
  send(kinds().first());
  reconnect();
  writeElsewhere();
  writeElsewhere();
  clock.advance(1);
  EXPECT_EQ(outcomes(), (QStringList{"there", "there"}));
}

TEST_F(OwnMessages, WhatIsDeletedOnItsWayStaysAway) {
  const auto remove = [this](const ObjectId& id) {
    save([&](SaveContext& save) {
      auto* message = save.object<BaseChat>(id);
      if (message->conversation()) return ConversationMessages::remove(*message, save);
      ChatQueryManager::deleteChat(*message, 0, save);
    });
  };
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    for (const bool isKilled : {false, true}) {
      lose(false);
      remove(send(kind));
      reconnect(isKilled);
      EXPECT_EQ(outcomes(), QStringList()) << "without an acknowledgement, killed " << isKilled;
      clear();
    }
    network.fate = [](bool isFromClient, const QByteArray&) { return Copies{isFromClient ? 0. : 1.5}; };
    remove(send(kind));
    clock.advance(3);
    reconnect();
    EXPECT_EQ(outcomes(), QStringList()) << "before its acknowledgement";
    clear();
  }
  // That was all: the same words of another device are a message of their own.
  network.fate = nullptr;
  goOffline();
  writeElsewhere();
  logIn();
  EXPECT_EQ(outcomes(), QStringList{"there"});
}

// The copy of what another device has written comes while the same words are on their way from here.
TEST_F(OwnMessages, TheSameWordsFromTwoDevicesAreTwoMessages) {
  goOffline();
  writeElsewhere();
  bool isAcknowledged = true;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    const quint16 cmd = Messagex::fastParseWithData(datagram)->mCmd;
    if (!isFromClient && (cmd == 214 || cmd == 123)) return Copies{2};
    return !isFromClient && cmd == 208 && !isAcknowledged ? Copies{} : Copies{0};
  };
  logIn();
  isAcknowledged = false;
  send(kinds().first());
  clock.advance(5);
  EXPECT_EQ(outcomes(), QStringList{"there"});
  isAcknowledged = true;
  clock.advance(10);
  EXPECT_EQ(outcomes(), (QStringList{"there", "there"}));
  reconnect();
  EXPECT_EQ(outcomes(), (QStringList{"there", "there"}));

  // One that has failed for good isn't taken for what comes later.
  lose(true);
  send(kinds().first());
  reconnect();
  goOffline();
  writeElsewhere();
  logIn();
  EXPECT_EQ(outcomes(), (QStringList{"failed", "there", "there", "there"}));
}

TEST_F(OwnMessages, AFullDiskChangesNothingAboutWhatHasArrived) {
  const auto sendOnFullDisk = [this](const Kind& kind) {
    ObjectId id;
    save([&](SaveContext& save) { id = kind.write(save)->objectID(); });
    const FullDisk full;
    kind.send(main().object<BaseChat>(id));
    clock.advance(40);
  };
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    sendOnFullDisk(kind);
    clock.advance(4);
    EXPECT_EQ(outcomes(), QStringList{"there"});
    clear();
    lose(true);
    sendOnFullDisk(kind);
    clock.advance(4);
    EXPECT_EQ(outcomes(), QStringList{"failed"});
    reconnect();
    clear();
  }

  // One of an earlier run, of which the server tells while there is no room.
  lose(true);
  send(kinds().first());
  accountStore().close();
  network.fate = nullptr;
  goOffline();
  startProgram();
  {
    const FullDisk full;
    logIn();
  }
  CommManager::messageListSync();
  clock.advance(1);
  EXPECT_EQ(outcomes(), QStringList{"failed"});
}

}  // namespace
