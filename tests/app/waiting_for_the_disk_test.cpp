#include "app/chat/chat_room.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/network/server_info.h"

#include <sys/syscall.h>
#include <unistd.h>
#include <QFile>
#include <QScopeGuard>

namespace {

bool isListening = false;
QStringList flushed;  // by the main thread

}  // namespace

// Takes the place of the system's in the whole program.
extern "C" int fdatasync(int file) {
  if (isListening && MainQueue::isMainThread())
    flushed += QFile::symLinkTarget(QString("/proc/self/fd/%1").arg(file));
  return int(::syscall(SYS_fdatasync, file));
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
  ServerInfo::shareInstance().update({});  // so the answer is a new one
  signIn("linyue");
  phone.advance(2);
  ASSERT_TRUE(main());
  // An account's store is made and opened before its screens are there.
  flushed.removeIf([](const QString& path) { return path.contains("@yunshan.example"); });
  EXPECT_EQ(flushed, QStringList());
}

}  // namespace
