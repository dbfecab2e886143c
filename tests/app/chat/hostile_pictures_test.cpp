// Pictures that are none, or not what they say, on all ways by which they come unasked or are opened.
#include "support/hostile_pictures.h"

#include <QDir>
#include "app/chat/chat_room.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/save_context.h"

namespace {

class HostilePictures : public ChatRoom {
 protected:
  void givePortrait(const QByteArray& bytes, quint32 time) {
    service.avatars.put(other(), bytes, time);
    accountStore().save([&](SaveContext& save) {
      auto* sender = save.first<Person>({"personId = %u", other()});
      sender->setHeadPic("10000");
      sender->setDomainName(Organisation::kDomain);
      sender->setSAvatarTime(time);
    });
  }
  void send(const QByteArray& bytes) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {me()};
    text.files = {service.offerAttachment(other(), "photo", bytes)};
    text.context = QString("[\\INSPICID:%1]").arg(text.files.first().attachId);
    service.im.chat().sendText(other(), text);
  }
};

}  // namespace

TEST_F(HostilePictures, LeaveTheClientAsItWas) {
  const QString portrait = Accountx::currentAccount()->accountPath() + QString("/head/%1.png").arg(other());
  quint32 time = ServerTime::now();
  for (const auto& [name, bytes] : hostilePictures(portrait)) {
    SCOPED_TRACE(name);
    givePortrait(bytes, ++time);
    const auto before = messages().size();
    send(bytes);
    phone.advance(2);
    ASSERT_EQ(messages().size(), before + 1);
    EXPECT_FALSE(person("pengbo")->avatar().isNull());
    // Screens read these while they draw.
    for (const QString& path : {portrait, fileOf(last()).absoluteThumbPath()}) {
      const QSize size = picture_file::size(path);
      EXPECT_LE(std::max(size.width(), size.height()), 1024) << path.toStdString();
    }
    tap(last());
    phone.key(Qt::Key_Escape);  // closes the browser; where none has opened, the chat
    phone.advance(1);
    if (!dynamic_cast<ChatViewController*>(&*stack()->topViewController())) {
      router::openChatWithPerson(person("pengbo"));
      phone.advance(1);
    }
    chat().sendText("还在", {});
    phone.advance(1);
    EXPECT_EQ(last().state() & kOutcome, kChatStateSucc);
  }
}

TEST_F(HostilePictures, ThatAreTooLargeForAThumbnailAreNotFetched) {
  send(QByteArray(5 << 20, 'x'));
  phone.advance(2);
  EXPECT_TRUE(last().state() & kChatStateThumbFail || fileOf(last()).state() & kChatStateThumbFail);
  EXPECT_FALSE(files::fileExist(fileOf(last()).absoluteThumbPath()));
  EXPECT_TRUE(QDir(folders::temporary()).isEmpty());
}
