// Whatever happens on the way: a file arrives whole, or its sender is told and can send it again.
#include "app/app_test.h"
#include "chat/screen/sending/message_sender.h"
#include "directory/person.h"
#include "files/storage/clean_up.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "support/dice.h"
#include "support/full_disk.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "transfer/transfers.h"
#include "utilities/dates.h"
#include "utilities/files.h"

namespace {

class Arriving : public AppTest, public testing::WithParamInterface<int> {
 protected:
  Arriving() {
    thinkingTime_ = std::exchange(service.colleague.thinkingTime, 1e9);
    enter();
  }
  ~Arriving() override {
    service.colleague.thinkingTime = thinkingTime_;
    calm();
  }

  void enter() {
    signIn("malong");
    phone.advance(3);
  }
  void calm() {
    for (StreamServer* server : servers) server->setFaults({});
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(60);
  }
  // The process ends in the middle of it all, and nothing is noted any more.
  void kill() {
    accountStore().close();
    transfers::cancelAllAndWait();
    if (main()) main()->dismissSelfAnimated(false);
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(10);
    enter();
  }

  QByteArray newContent() {
    QByteArray bytes = QByteArray::number(++count_) + ' ';
    return bytes.append(1 + dice.below(300'000), char('a' + dice.below(26)));
  }
  QString newFile(const QString& folder, const QString& ending) {
    const QString path =
        Accountx::currentAccount()->accountPath() + '/' + folder + '/' + QString::number(count_ + 1) + ending;
    files::createFolder(QFileInfo(path).path());
    contents[path] = {newContent()};
    files::writeAtomically(path, contents[path].last());
    return path;
  }
  std::shared_ptr<MessageSender> senderTo(const QString& colleague) {
    ObjectId id;
    accountStore().save([&](SaveContext& save) {
      auto* person = save.first<Person>({"personId = %u", idOf(colleague)});
      if (person) id = SingleChat::findOrCreateSingleChatWithPartner(person, save)->objectID();
    });
    auto* chat = accountStore().main().object<BaseChat>(id);
    return chat ? std::make_shared<MessageSender>(*chat, false) : nullptr;
  }
  void send(const QString& colleague) {
    const auto sender = senderTo(colleague);
    if (!sender) return;
    if (dice.oneIn(2)) return sender->sendFileWithPath(newFile("other", ".bin"));
    sender->sendPicWithPath(newFile("image", ".png"), FileTranslation::createFileId());
  }
  void receive(const QString& colleague) {
    const QByteArray bytes = newContent();
    quint32 id = 0;
    if (dice.oneIn(2)) {
      id = service.sendFile(idOf(colleague), idOf("malong"), dice.oneOf({"a.doc", "b.doc"}), bytes);
    } else {
      BaseChatSendVo text;
      text.type = 1;
      text.recverIds = {idOf("malong")};
      text.files = {service.offerAttachment(idOf(colleague), "photo", bytes)};
      id = text.files[0].attachId;
      text.context = QString("[\\INSPICID:%1]").arg(id);
      service.im.chat().sendText(idOf(colleague), text);
    }
    expected[id] = bytes;
  }

  static QList<FileTranslation*> rows(bool areSent) {
    auto found = accountStore().main().find<FileTranslation>();
    found.removeIf([&](const FileTranslation* file) {
      return !file->chat() || !file->chat()->conversation() ||
             areSent != bool(file->state() & kChatStateSend);
    });
    return found;
  }
  // As a tap on it does.
  static void move(FileTranslation& file) {
    if (!file.isOfflineFile())
      return ChatAttachRecvList::getInstance().push(file, ChatAttachObject::kPicture);
    if (file.isOnItsWay()) return file.pause();
    ThreadManager::addOperation(file.createOperation(), offline_file_queues::of(file));
  }
  void resend(const FileTranslation& file) {
    const auto* partner = file.chat()->conversation()->partners().value(0);
    auto* chat = file.chat()->conversation();
    if (partner) std::make_shared<MessageSender>(*chat, false)->resend(*file.chat());
  }
  void edit(FileTranslation& file) {
    if (!file.isOfflineFile() || file.state() & kChatStateSucc) return;
    const QString path = file.absolutePath();
    contents[path].append(newContent());
    files::writeAtomically(path, contents[path].last());
  }

  void step() {
    const QString colleague = dice.oneOf({"pengbo", "suqing"});
    const auto sent = rows(true), received = rows(false);
    switch (dice.below(14)) {
      case 0:
      case 1:
        return send(colleague);
      case 2:
      case 3:
        return receive(colleague);
      case 4:
      case 5:
        if (!received.isEmpty()) move(*dice.oneOf(received));
        return;
      case 6:
        if (!sent.isEmpty()) edit(*dice.oneOf(sent));
        return;
      case 7:
        for (const auto* file : sent) {
          if (file->state() & kChatStateFail) return resend(*file);
        }
        return;
      case 8:
        dice.oneOf(servers)->hangUp();
        return;
      case 9: {
        const qint64 at = dice.below(300'000);
        dice.oneOf(servers)->setFaults(dice.oneIn(2) ? StreamFaults{.cutAt = at}
                                                     : StreamFaults{.stallAt = at});
        return;
      }
      case 10:
        for (StreamServer* server : servers) server->setFaults({.secondsPerPiece = 0.1});
        return;
      case 11: {
        const bool isOfRecords = dice.oneIn(2);
        ThreadManager::executeInBackgroundWithBlock([isOfRecords] {
          if (isOfRecords) {
            clean_up::cleanRecords(dates::dateAfterDay(Clock::shared().since1970(), -30));
          } else {
            clean_up::cleanWithFolderUnit(clean_up::folderUnit(clean_up::kPictureCache));
          }
        });
        phone.advance(0.5);
        if (isOfRecords) clean_up::didCleanRecords();
        return;
      }
      case 12: {
        const FullDisk full;
        return phone.advance(dice.below(5));
      }
      default:
        if (dice.oneIn(3)) return kill();
        Reachability::fix(dice.oneOf({NetworkKind::kNone, NetworkKind::kWifi, NetworkKind::kWifi}));
    }
  }

  Dice dice{quint32(GetParam())};
  const QList<StreamServer*> servers{&service.attachments, &service.fileProxy};
  QHash<QString, QList<QByteArray>> contents;  // of the user's files, as they were edited
  QHash<quint32, QByteArray> expected;         // by the ids of what is sent to the user

 private:
  int count_ = 0;
  double thinkingTime_ = 0;
};

}  // namespace

TEST_P(Arriving, EveryFileEndsWholeOrMarkedAsFailedAndCanBeSentAgain) {
  for (int i = 0; i < 250; ++i) {
    step();
    phone.advance(dice.below(20) / 10.0);
  }
  for (int round = 0; round < 5; ++round) {
    calm();
    for (FileTranslation* file : rows(true)) {
      const auto state = file->state();
      const bool isUp = state & kChatStateFileTransmited && state & kChatStateSucc;
      // A tap goes on with an offline file that was paused.
      const bool isMarked = state & kChatStateFail || (file->isOfflineFile() && state & kChatStatePause);
      EXPECT_TRUE(isUp || isMarked) << file->name().toStdString() << ": "
                                    << file->chat()->description().toStdString();
      if (state & kChatStateFail) {
        resend(*file);
      } else if (!isUp) {
        move(*file);
      }
    }
    for (FileTranslation* file : rows(false)) {
      const bool isThere = files::fileExist(file->absolutePath());
      if (!(file->state() & kChatStateFileTransmited && isThere) && !file->isOnItsWay()) move(*file);
    }
  }
  calm();
  for (const FileTranslation* file : rows(true)) {
    SCOPED_TRACE(file->name().toStdString());
    EXPECT_EQ(file->state() & (kChatStateSucc | kChatStateFail | kChatStateFileTransmited),
              kChatStateSucc | kChatStateFileTransmited);
    const FileServer& server =
        file->isOfflineFile() ? static_cast<FileServer&>(service.fileProxy) : service.attachments;
    const auto arrived = server.files.content(idOf("malong"), quint32(file->fileId()));
    EXPECT_TRUE(arrived && contents[file->absolutePath()].contains(*arrived));
  }
  for (const FileTranslation* file : rows(false)) {
    // The server may have kept one of the user's that was then sent again.
    if (file->chat()->sender()->personId() == idOf("malong")) continue;
    EXPECT_TRUE(files::read(file->absolutePath()) == expected.take(quint32(file->fileId())))
        << file->filePath().toStdString() << ": " << file->chat()->description().toStdString();
  }
  EXPECT_TRUE(expected.isEmpty());
}

INSTANTIATE_TEST_SUITE_P(Seeds, Arriving, testing::Range(1, 4));
