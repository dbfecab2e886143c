#pragma once

#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/signed_in_test.h"
#include "support/wire.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "utilities/files.h"

#include <QRandomGenerator>

// 林月, logged in, with files in her chat with 陈默.
class TransferTest : public SignedInTest {
 protected:
  TransferTest() {
    logIn();
    delegate->attachDownload = [this](FileTranslation*, int process) { percents.append(process); };
    delegate->attachDownloadServerNoFile = [this](FileTranslation*) { ++noFiles; };
  }

  static QByteArray noise(qint64 size) {
    QList<quint32> words(size / 4 + 1);
    QRandomGenerator(quint32(size)).fillRange(words.data(), words.size());
    return {reinterpret_cast<const char*>(words.data()), size};
  }
  static QString md5(const QByteArray& bytes) {
    return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
  }
  static QString pathOf(const QString& inAccount) {
    return Accountx::currentAccount()->accountPath() + '/' + inAccount;
  }
  static QString write(const QString& inAccount, const QByteArray& bytes) {
    const QString path = pathOf(inAccount);
    files::createFolder(QFileInfo(path).path());
    EXPECT_TRUE(files::writeAtomically(path, bytes));
    return path;
  }
  FileTranslation* row(qint64 fileId) { return main().first<FileTranslation>({"fileId = %lld", fileId}); }
  // Without the bit that only tells of progress.
  static int bits(const FileTranslation* file) { return int(file->state() & ~kChatStateUpdateProcess); }

  FileTranslation* outgoing(const QString& type, const QByteArray& bytes) {
    const QString path = write(QString("doc/out-%1.bin").arg(++lastId), bytes);
    save([&](SaveContext& save) {
      FileTranslation::fileTranslationSet(path, save, lastId, type)[0]->setChat(
          message("linyue", kChatStateSend, save));
    });
    return row(lastId);
  }
  // Waits at both servers.
  FileTranslation* incoming(const QString& type, const QByteArray& bytes, const QString& name = {}) {
    service.attachments.files.put(idOf("chenmo"), ++lastId, bytes);
    service.fileProxy.files.put(idOf("chenmo"), lastId, bytes);
    save([&](SaveContext& save) {
      auto* file = save.create<FileTranslation>();
      file->setFileId(lastId);
      file->setType(type);
      file->setName(name.isNull() ? QString("in-%1").arg(lastId) : name);
      file->setSize(bytes.size());
      if (type == "file") file->setFilePath(file->fileDir() + '/' + file->name());
      file->setChat(message("chenmo", kReceived, save));
    });
    return row(lastId);
  }

  void send(FileTranslation* file) {
    ChatAttachSendList::getInstance().push(*file,
                                           [this](FileTranslation*, bool isUp) { completions.append(isUp); });
  }
  void fetch(FileTranslation* file, qint32 type = ChatAttachObject::kVoice) {
    ChatAttachRecvList::getInstance().push(*file, type, delegate);
  }
  static void moveOffline(FileTranslation* file) {
    EXPECT_TRUE(ThreadManager::addOperation(file->createOperation(), offline_file_queues::of(*file)));
  }
  static int operationCount() {
    auto& queues = ThreadManager::getInstance();
    return queues.chatAttachRecvQueue().operationCount() + queues.chatAttachSendQueue().operationCount() +
           offline_file_queues::uploads().operationCount() +
           offline_file_queues::downloads().operationCount();
  }

  // A conversation written out by hand: the server expects the first of each pair and answers with the
  // second. The test fails unless it comes to its end.
  using Script = QList<std::pair<QByteArray, QByteArray>>;
  void play(StreamServer& server, const Script& script, const std::function<void()>& begin) {
    const auto steps = std::make_shared<std::atomic<int>>(0);
    server.setFaults({.impostor = [script, steps](Connection& client) {
      for (const auto& [expected, answer] : script) {
        const QByteArray heard = client.read(expected.size()).value_or("");
        ASSERT_EQ(heard.left(500).toHex(' '), expected.left(500).toHex(' ')) << "step " << *steps;
        ASSERT_TRUE(heard == expected) << "step " << *steps;
        client.write(answer);
        ++*steps;
      }
      EXPECT_FALSE(client.read(1)) << "The client says more";
    }});
    begin();
    clock.settle();
    EXPECT_EQ(*steps, script.size());
    server.setFaults({});
  }
  // As the client sends it, and as a server does.
  static QByteArray header(quint16 length, quint16 cmd, const QString& context = kWServerContext) {
    const auto& session = SessionContext::contextWithIdentifier(context);
    return wire::bytes(wire::S{length}, wire::S{cmd}, quint32(session.securityCode().toULongLong()),
                       session.sessionId());
  }
  template <class... Values>
  static QByteArray answer(quint16 cmd, const Values&... values) {
    const QByteArray body = wire::bytes(values...);
    return wire::bytes(wire::S{quint16(12 + body.size())}, wire::S{cmd}, 0u, 0u) + body;
  }
  static std::pair<QByteArray, QByteArray> attachLogin() {
    return {header(312, 20000) + wire::bytes(19u, kUser, kDigest, wire::S{2}, wire::Zeros{2}),
            answer(20001, 0u)};
  }

  static constexpr int kReceived = kChatStateRecv | kChatStateSucc;
  static inline const wire::Fixed kUser{"linyue@yunshan.example", 260};
  static inline const wire::Fixed kDigest{md5("yunshan"), 36};

  quint32 lastId = 40;
  std::shared_ptr<AttachDownloadOperationDelegate> delegate =
      std::make_shared<AttachDownloadOperationDelegate>();
  QList<int> percents;
  int noFiles = 0;
  QList<bool> completions;

 private:
  BaseChat* message(const QString& sender, qint16 state, SaveContext& save) const {
    const auto person = [&](const QString& name) {
      return save.first<Person>({"personId = %u", idOf(name)});
    };
    auto* message = save.create<SingleChatDetail>();
    message->setSingleChat(SingleChat::findOrCreateSingleChatWithPartner(person("chenmo"), save));
    message->setSender(person(sender));
    message->setState(state);
    return message;
  }
};
