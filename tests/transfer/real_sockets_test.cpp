#include "service/sessions/service_sockets.h"
#include "support/built_service.h"
#include "transfer/transfer_test.h"

namespace {

// The same service behind ports of this machine.
class RealSockets : public TransferTest {
 protected:
  RealSockets() {
    StreamNetwork::install(nullptr);
    do {
      sockets.reset();
      far = std::make_unique<LoopbackService>(BuiltService::somePort());
      sockets = std::make_unique<ServiceSockets>(*far);
    } while (sockets->takenPort() != 0);
    ServerInfo::shareInstance().update(far->serversFor(idOf("linyue")));
  }
  static bool comesTo(const FileTranslation* file, qint64 bit) {
    return BuiltProgram::waitUntil([&] { return file->state() & bit && operationCount() == 0; });
  }

  std::unique_ptr<LoopbackService> far;
  std::unique_ptr<ServiceSockets> sockets;
};

}  // namespace

TEST_F(RealSockets, CarryFilesAndEndAtACancelATimeOutAndAClosedPort) {
  const QByteArray content = noise(9'000'000);
  auto* file = outgoing("amr", content);
  send(file);
  ASSERT_TRUE(comesTo(file, kChatStateFileTransmited));
  EXPECT_TRUE(far->attachments.files.content(idOf("linyue"), lastId) == content);

  file = incoming("file", content);
  far->fileProxy.files.put(idOf("chenmo"), lastId, content);
  for (const quint64 at : {100'000, 200'000}) {
    far->fileProxy.setFaults({.stallAt = at});
    moveOffline(file);
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return files::fileSize(file->tmpFilePath()) == at; }));
    at == 100'000 ? file->operation()->cancel() : clock.advance(31);
    ASSERT_TRUE(comesTo(file, kChatStatePause));
    EXPECT_EQ(file->offset(), at);
  }
  far->fileProxy.setFaults({});
  moveOffline(file);
  ASSERT_TRUE(comesTo(file, kChatStateFileTransmited));
  EXPECT_TRUE(files::read(file->absolutePath()) == content);

  sockets.reset();
  file = outgoing("file", "abc");
  moveOffline(file);
  EXPECT_TRUE(comesTo(file, kChatStateFail));
}
