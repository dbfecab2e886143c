// Pictures that are none, or not what they say, on all ways by which they come unasked or are opened.
#include "support/hostile_pictures.h"

#include <QDir>
#include "app/chat/chat_room.h"
#include "chat/screen/rows/map_pictures.h"
#include "feed/rows/custom_image_view.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/site_settings.h"
#include "platform/device/photos/picture_file.h"
#include "platform/objects/save_context.h"
#include "service/messages/sample_messages.h"
#include "store/conversations/map_info.h"
#include "store/feed/cover_service.h"
#include "support/built_program.h"
#include "support/no_long_turn.h"
#include "transfer/web_cache/web_pictures.h"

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

 private:
  const SiteSettingsOverride site_{{{"feedTab", "yes"}}};
};

}  // namespace

TEST_F(HostilePictures, LeaveTheClientAsItWas) {
  const QString portrait = Accountx::currentAccount()->accountPath() + QString("/head/%1.png").arg(other());
  quint32 time = ServerTime::now();
  for (const auto& [name, bytes] : hostilePictures(portrait)) {
    SCOPED_TRACE(name);
    const NoLongTurn noLongTurn;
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

TEST_F(HostilePictures, FromTheWebAndOfPlacesDoSoToo) {
  const QString address = service.http.url("/picture").toString();
  const SiteSettingsOverride maps(kMapPictureService, address), key(kMapPictureKey, "key");
  const TestPhotoLibrary library;
  SampleMessages(service, library.path()).send(SampleMessages::kPlace, other(), me());
  phone.advance(1);
  const QString map = map_pictures::pathOf(*last().mapInfo());
  for (const auto& [name, bytes] : hostilePictures(map)) {
    SCOPED_TRACE(name);
    const NoLongTurn noLongTurn;
    service.http.serve("/picture", "image/png", bytes);
    service.http.requests.clear();
    ASSERT_TRUE(BuiltProgram::waitUntil([&] {
      QFile::remove(map);  // the last one's may be late
      chat().chatView()->reloadData();
      phone.advance(0.02);
      return !service.http.requests.isEmpty();
    }));
    bool hasEnded = false;
    web_pictures::manager().download(address + '?' + name, LMWebFileManager::kRetryFailed, {},
                                     [&](const LMWebFileManager::Result&) { hasEnded = true; });
    ASSERT_TRUE(BuiltProgram::waitUntil([&] {
      phone.advance(0.02);
      return hasEnded;
    }));
    chat().chatView()->reloadData();
    phone.advance(1);
  }
}

TEST_F(HostilePictures, OfTheFeedDoSoToo) {
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  quint32 file = 500;
  for (const auto& [name, bytes] : hostilePictures({})) {
    SCOPED_TRACE(name);
    const NoLongTurn noLongTurn;
    ++file;
    for (const quint32 owner : {me(), other()}) service.attachments.files.put(owner, file, bytes);
    service.covers.set(me(), file, quint32(bytes.size()));
    const quint32 post = service.app.feed().post(
        {.authorId = other(), .content = name, .imagePackets = {{file, quint32(bytes.size()), 300, 400}}});
    phone.tapText("更多");
    phone.tapText("同事圈");
    phone.advance(2);
    EXPECT_TRUE(phone.shows(name));
    EXPECT_TRUE(CoverService::pathOf(me()).endsWith(QString("/%1.png").arg(file)));
    auto* const picture = partOf<CustomImageView>(*AppDelegate::shareDelegate().window());
    ASSERT_TRUE(picture);
    tap(*picture);
    phone.advance(1);
    EXPECT_TRUE(phone.shows("1/1"));
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    service.app.feed().removePost(post);
    phone.advance(1);
  }
}
