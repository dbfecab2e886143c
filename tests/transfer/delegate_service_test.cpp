#include "transfer/delegate_service/wc_attach_recv_list.h"
#include "transfer/delegate_service/wc_attach_send_list.h"
#include "transfer/delegate_service/wc_file_translation_manager.h"
#include "transfer/records/file_proxy_connect_ack.h"
#include "transfer/records/message_attach_login.h"
#include "transfer/records/message_attach_send_ack.h"
#include "transfer/transfer_test.h"

#include <gmock/gmock.h>

using namespace wire;
using testing::ElementsAre;

namespace {

class DelegateService : public TransferTest {
 protected:
  using File = WCFileTranslationManager::File;

  DelegateService() {
    const auto recorder = std::make_shared<WCFileTranslationDelegate>(WCFileTranslationDelegate{
        [this](WCFileModel&, quint64 state) { states.append(int(state)); },
        [this](WCFileModel&, float process) { processes.append(process); },
        [this](WCFileModel&, const std::shared_ptr<Parser>& answer) { refusal = answer; }});
    manager.configFileTranslation(kUser.text, kDigest.text.toUpper(), 3, 21, 5, recorder);
  }
  ~DelegateService() override { manager.serviceDelegate.reset(); }

  File toSend(quint32 fileId) {
    return {7, fileId, write("out/a.bin", content), 0, content.size(), kChatStateSend};
  }
  File toFetch(quint32 fileId, const QString& name = "a.bin") {
    return {7, fileId, pathOf("in/" + name), 0, content.size()};
  }
  QString context() const { return manager.wServerContext()->identifier(); }

  static constexpr int kStarted = kChatStateFileStarted, kWhole = kStarted | kChatStateFileTransmited;
  WCFileTranslationManager& manager = WCFileTranslationManager::sharedFileManager();
  const QByteArray content = noise(5000);
  QList<int> states;
  QList<float> processes;
  std::shared_ptr<Parser> refusal;
};

}  // namespace

TEST_F(DelegateService, SpeaksWithTheModelsValues) {
  const QByteArray login = header(316, 20000, context()) + bytes(21u, kUser, kDigest, S{3}, Zeros{2}) +
                           (context() == kPXWServerContext ? bytes(5u) : QByteArray());
  MessageAttachLogin ofSecondServer;
  ofSecondServer.contextIdentifier = kPXWServerContext;
  ofSecondServer.systemType = 5;
  EXPECT_EQ(ofSecondServer.toData().mid(316), bytes(5u));
  play(service.attachments,
       {{login, answer(20001, 0u)},
        {header(68, 20004, context()) + bytes(7u, 1u, 9u, 5000u, 0u, Fixed{md5(content), 34}, S{10}, 88u),
         answer(20005, 2u, 100u)}},
       [&] { manager.uploadVisitorAttach(toSend(9), 88); });
  EXPECT_THAT(states, ElementsAre(kChatStateSend | kStarted, kChatStateSend | kStarted | kChatStateFail));
  EXPECT_TRUE(std::dynamic_pointer_cast<MessageAttachSendAck>(refusal));
  EXPECT_TRUE(phone->errors.isEmpty());

  processes.clear();
  play(service.attachments,
       {{login, answer(20001, 0u)},
        {header(60, 20002, context()) + bytes(7u, 9u, 0u, Zeros{34}, S{9}), answer(20003, 0u, 5000u, 0u)},
        {"", content}},
       [&] { manager.downloadTarniImage(toFetch(9)); });
  EXPECT_THAT(processes, ElementsAre(2048 / 5000.f, 4096 / 5000.f, 1));

  const auto request = [&](quint16 cmd, quint32 to, const QString& checkSum, quint16 type) {
    return header(380, cmd, context()) + bytes(21u, 7u, to, 9u, 0u, 5000u, 0u, 0u, kUser, kDigest,
                                               Fixed{checkSum, 34}, S{type}, S{3}, S{5});
  };
  play(service.fileProxy, {{request(25, 1, md5(content), 8) + bytes(88u), answer(26, 2u, 0u, 9u, 0u)}},
       [&] { manager.uploadVisitorFile(toSend(9), 88); });
  EXPECT_TRUE(std::dynamic_pointer_cast<FileProxyConnectAck>(refusal));
  play(service.fileProxy, {{request(29, 0, " ", 7), answer(30, 2u)}},
       [&] { manager.downloadVisitorCommonFile(toFetch(9, "b.bin")); });
  EXPECT_EQ(states.last(), kStarted | kChatStateDelete);
}

TEST_F(DelegateService, MovesFilesBothWaysAndReportsEachStateOnce) {
  manager.uploadAudio(toSend(1), {8});
  clock.settle();
  manager.downloadAudio(toFetch(1));
  clock.settle();
  manager.uploadFile(toSend(2), {8, 9});
  clock.settle();
  manager.downloadFile(toFetch(2, "b.bin"), {8});
  clock.settle();
  EXPECT_TRUE(files::read(pathOf("in/a.bin")) == content && files::read(pathOf("in/b.bin")) == content);
  const QList<int> upAndDown{kChatStateSend | kStarted, kChatStateSend | kWhole, kStarted, kWhole};
  EXPECT_EQ(states, upAndDown + upAndDown);
}

TEST_F(DelegateService, HasOneTransferForEachFile) {
  service.fileProxy.setFaults({.stallAt = 1000});
  const auto model = manager.uploadFile(toSend(2), {8});
  EXPECT_EQ(manager.uploadFile(toSend(2), {8}), model);
  clock.settle();
  manager.cancelFileTransmit(*model);
  clock.settle();
  EXPECT_EQ(model->state(), kChatStateSend | kStarted | kChatStatePause);
  EXPECT_EQ(service.fileProxy.connections, 1);

  // Not there yet: picture and thumbnail wait side by side for their next try.
  auto& list = WCAttachRecvList::getInstance();
  const auto picture = manager.downloadImage(toFetch(3));
  const auto thumb = manager.downloadThumbImage(toFetch(3, "thumb.bin"));
  clock.settle();
  EXPECT_EQ(list.downloadingOrWaiting(3, true), thumb);
  EXPECT_EQ(list.downloadingOrWaitingWithFileId(3, pathOf("in/a.bin"), false), picture);
  list.removeFileModel(*picture);
  service.attachments.files.put(7, 3, "small");
  clock.advance(3);
  EXPECT_EQ(files::read(pathOf("in/thumb.bin")), "small");
  EXPECT_TRUE(thumb->state() & kChatStateThumbTransmited);
  EXPECT_FALSE(files::fileExist(pathOf("in/a.bin")));
}

TEST_F(DelegateService, StopsOneFileOrAllOfThem) {
  auto& uploads = WCAttachSendList::getInstance();
  auto& downloads = WCAttachRecvList::getInstance();
  service.attachments.files.put(7, 20, content);
  service.fileProxy.files.put(7, 21, content);
  service.attachments.setFaults({.stallAt = 1000});
  service.fileProxy.setFaults({.stallAt = 1000});
  QList<WCFileTranslationManager::Model> going;
  for (quint32 id = 1; id <= 6; ++id) going << manager.uploadImage(toSend(id), {8});
  const auto attachment = manager.downloadVisitorAttach(toFetch(20));
  const auto file = manager.downloadVisitorFile(toFetch(21, "visitor.bin"), 88);
  clock.settle();
  EXPECT_EQ(manager.downloadVisitorFile(toFetch(21, "visitor.bin"), 88), file);
  EXPECT_TRUE(
      ThreadManager::getInstance().chatAttachRecvQueue().operationNamed("WCAttachDownloadOperation-20"));

  // The sixth waits for a place, and has no operation.
  EXPECT_TRUE(uploads.uploadingOrWaiting(6) && !uploads.isEmpty());
  EXPECT_FALSE(uploads.removeOneWithFileId(6));
  EXPECT_TRUE(uploads.removeOneWithFileId(1));
  EXPECT_TRUE(downloads.removeOneWithFileId(20));
  clock.settle();
  EXPECT_TRUE(uploads.isEmpty() && downloads.isEmpty());
  EXPECT_FALSE(uploads.uploadingOrWaiting(1));
  EXPECT_EQ(attachment->state(), kStarted | kChatStatePause);
  EXPECT_EQ(going[1]->state(), kChatStateSend | kStarted);

  manager.cancelAllTranslationAndWait(false);
  clock.settle();
  EXPECT_EQ(operationCount(), 0);
  EXPECT_EQ(file->state(), kStarted | kChatStatePause);
  EXPECT_EQ(file->offset(), 1000);
  for (int i = 0; i < 5; ++i) EXPECT_EQ(going[i]->state(), kChatStateSend | kStarted | kChatStatePause);
  EXPECT_EQ(going[5]->state(), kChatStateSend);
}

TEST_F(DelegateService, KeepsAModelsOffsetWithinItsSize) {
  WCFileModel model(1);
  model.setSize(1000);
  for (const qint64 offset : {0, 500, 1500}) model.setOffset(offset);
  EXPECT_EQ(model.offset(), 1000);
  EXPECT_THAT(processes, ElementsAre(0.5, 1));
}
