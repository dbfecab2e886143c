#include "app/chat/chat_room.h"
#include "feed/lists/circle_change_bg_view_controller.h"
#include "files/codes/result/new_contact_controller.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/network/server_info.h"
#include "store/feed/cover_service.h"
#include "store/items/affiche.h"

#include <sys/syscall.h>
#include <unistd.h>
#include <QDir>
#include <QFile>
#include <QScopeGuard>

namespace {

bool isListening = false;
QStringList flushed, removed;  // by the main thread

}  // namespace

// These take the place of the system's in the whole program.
extern "C" int fdatasync(int file) {
  if (isListening && MainQueue::isMainThread())
    flushed += QFile::symLinkTarget(QString("/proc/self/fd/%1").arg(file));
  return int(::syscall(SYS_fdatasync, file));
}
extern "C" int remove(const char* path) noexcept {
  if (isListening && MainQueue::isMainThread()) removed += path;
  return ::unlink(path) == 0 ? 0 : ::rmdir(path);
}

namespace {

class WaitingForTheDisk : public ChatRoom {};

TEST_F(WaitingForTheDisk, IsNothingForTheMainThread) {
  isListening = true;
  const auto end = qScopeGuard([] { isListening = false, flushed.clear(); });
  phone.type("早");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  tap(*chat().inputBar()->voiceButton());
  phone.press({140, 546});
  phone.advance(2);
  phone.release();
  phone.advance(2);
  EXPECT_TRUE(isOn(service.attachments, last()));
  postNotification(kApplicationWillResignActiveNotification);
  postNotification(kApplicationDidBecomeActiveNotification);

  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(2);
  EXPECT_EQ(std::exchange(flushed, {}), QStringList());
  ServerInfo::shareInstance().update({});  // so the answer is a new one
  signIn("linyue");
  phone.advance(2);
  ASSERT_TRUE(main());
  // An account's store is made and opened before its screens are there.
  flushed.removeIf([](const QString& path) { return path.contains("@yunshan.example"); });
  EXPECT_EQ(flushed, QStringList());
}

// After so much the store's log begins anew, and its first page waits for the disk.
TEST_F(WaitingForTheDisk, IsNothingForATextAfterMuchWasStored) {
  accountStore().saveLater(
      [](SaveContext& save) { save.create<Affiche>()->setHtmlContent(QString(5'000'000, 'a')); });
  phone.advance(1);
  isListening = true;
  const auto end = qScopeGuard([] { isListening = false, flushed.clear(); });
  phone.type("早");
  phone.key(Qt::Key_Return);
  EXPECT_EQ(flushed, QStringList());
}

TEST_F(WaitingForTheDisk, IsLeftToWorkersWhenTheUserChoosesPicturesAndKeepsAContact) {
  TestPhotoLibrary library;
  library.add("湖.jpg", TestPhotoLibrary::plain({1200, 1600}, Qt::darkCyan));
  const auto account = Accountx::currentAccount();
  const auto choose = [&](const QStringList& way) {
    for (const QString& text : way) tap(text);
    phone.advance(2);
  };
  isListening = true;
  const auto end = qScopeGuard([] { isListening = false, flushed.clear(); });

  phone.tap({300, 42});
  phone.advance(1);
  choose({"设置聊天背景", "从相册选择", "湖", "确定", "设置为当前背景"});
  EXPECT_TRUE(chat().singleOrGroupChat()->chatBackground());

  stack()->pushViewController(std::make_shared<CircleChangeBGViewController>(), false);
  phone.advance(1);
  choose({"从相册选择", "相机胶卷", "湖", "选取"});
  EXPECT_FALSE(CoverService::pathOf(me()).isEmpty());

  ContactDraft person;
  person.lastName = "顾";
  stack()->pushViewController(std::make_shared<NewContactController>(person), false);
  phone.advance(1);
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Return);
  phone.advance(3);
  EXPECT_EQ(QDir(Accountx::absoluteOtherPath()).entryList(QDir::Files), QStringList{"顾.vcf"});

  stack()->popToRootViewControllerAnimated(false);
  choose({"更多", " 我的资料", " 头像", "从相册选择", "湖", "选取"});
  EXPECT_TRUE(files::fileExist(account->absoluteFilePathWithKFolder("head") + QString("/%1.png").arg(me())));
  EXPECT_EQ(flushed, QStringList());
}

TEST_F(WaitingForTheDisk, IsLeftToWorkersWhenTheUserDeletesManyFiles) {
  const QString folder = Accountx::absoluteDocPath();
  for (int i = 0; i < 20; ++i) files::writeAtomically(folder + QString("/%1.txt").arg(i), "x");
  isListening = true;
  const auto end = qScopeGuard([] { isListening = false, removed.clear(); });
  stack()->popToRootViewControllerAnimated(false);
  phone.advance(1);
  for (const char* text : {"更多", " 我的文件夹", "文档", "编辑", "全选", "删除"}) {
    tap(text);
    phone.advance(1);
  }
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_TRUE(QDir(folder).isEmpty());
  EXPECT_TRUE(phone.shows("编辑"));
  EXPECT_EQ(removed, QStringList());
}

}  // namespace
