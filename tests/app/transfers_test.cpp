#include "api/account_events.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <gmock/gmock.h>

using Transfers = AppTest;

TEST_F(Transfers, ListsFetchPortraitsAndEverythingEndsWithTheNetworkOrTheLogin) {
  service.givePortraits();
  signIn("tianyuan");
  service.sendFile(idOf("chenmo"), idOf("tianyuan"), "报销单.xlsx", QByteArray(100'000, 'x'));
  phone.advance(2);
  auto& store = accountStore().main();
  EXPECT_EQ(store.first<Person>({"personId = %u", idOf("chenmo")})->lAvatarTime(), Organisation::kFounded);
  // The search has told of those whom no screen has shown yet.
  EXPECT_EQ(store.first<Person>({"personId = %u", idOf("pengbo")})->sAvatarTime(), Organisation::kFounded);
  EXPECT_EQ(service.avatars.openConnections, 1);

  auto* file = store.first<FileTranslation>({"name = %@", "报销单.xlsx"});
  ASSERT_TRUE(file);
  service.attachments.files.put(idOf("chenmo"), quint32(file->fileId()), QByteArray(100'000, 'x'));
  service.attachments.setFaults({.stallAt = 10});
  auto& downloads = ThreadManager::getInstance().chatAttachRecvQueue();
  const auto begin = [&] {
    ChatAttachRecvList::getInstance().push(*file, ChatAttachObject::kVideo);
    phone.advance(1);
    EXPECT_EQ(downloads.operationCount(), 1);
  };
  begin();
  Reachability::fix(NetworkKind::kNone);
  phone.advance(1);
  EXPECT_EQ(downloads.operationCount(), 0);
  EXPECT_TRUE(file->state() & kChatStatePause);
  EXPECT_EQ(service.avatars.openConnections, 0);

  Reachability::fix(NetworkKind::kWifi);
  phone.advance(10);
  begin();
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(5);
  EXPECT_EQ(downloads.operationCount(), 0);
  EXPECT_EQ(ThreadManager::getInstance().otherOperQueue().operationCount(), 0);
  service.attachments.setFaults({});
}

TEST_F(Transfers, GetIdsOfTheirOwnTimeAfterANewStartAndMeetNoneOfTheUsersOtherDevices) {
  UserDefaults::standard().remove("kGlobleFileIdKey");
  signIn("tianyuan");
  const quint32 last = FileTranslation::createFileId();
  EXPECT_LE(last, Clock::shared().since1970());
  account_events::willTerminate.run(Accountx::currentAccount());
  const quint32 known = UserDefaults::standard().value("kGlobleFileIdKey").toUInt();
  EXPECT_GE(known, last);
  phone.advance(5);
  EXPECT_LT(known, Clock::shared().since1970())
      << "the next file would have the id of one sent then elsewhere";
}

TEST_F(Transfers, AreAnsweredBeforeTheProgramEnds) {
  signIn("tianyuan");
  const QString path = Accountx::currentAccount()->absoluteFilePathWithKFolder("circle/attach") + "/1.png";
  files::writeAtomically(path, QByteArray(100'000, 'x'));
  accountStore().save(
      [&](SaveContext& save) { FileTranslation::fileTranslationSet(path, save, 1, "circleImage"); });
  QList<bool> ends;
  ChatAttachSendList::getInstance().push(*accountStore().main().first<FileTranslation>({"fileId = 1"}),
                                         [&](FileTranslation*, bool isUp) { ends << isUp; });
  account_events::willTerminate.run(Accountx::currentAccount());
  EXPECT_THAT(ends, testing::ElementsAre(true)) << "a post waits for its pictures";
}
