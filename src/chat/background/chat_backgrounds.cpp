#include "chat/background/chat_backgrounds.h"

#include "api/accountx.h"
#include "directory/custom_group.h"
#include "platform/objects/object_store.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_background.h"
#include "utilities/data_util.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace chat_backgrounds {
namespace {

const QString kNoPicture = " ";

QString folder() { return Accountx::currentAccount()->filePathWithKFolder("background"); }

// Afterwards the pictures go that nothing names any more: those replaced, or after a failure the new one.
bool change(const std::optional<Choice>& choice, const ObjectStore::SaveBlock& block) {
  QSet<QString> unused = customPaths();
  if (choice && !choice->official) unused.insert(choice->path);
  if (!accountStore().isOpen()) return false;
  const bool isStored = !accountStore().save(block).isFailure();
  discardUnused(unused);
  return isStored;
}

void take(ChatBackground& background, const Choice& choice) {
  background.setOfficial(choice.official);
  background.setPath(choice.path);
}

template <class Owner>
void give(Owner* owner, const Choice& choice, SaveContext& save) {
  if (!owner) return;
  if (!owner->chatBackground()) owner->setChatBackground(save.create<ChatBackground>());
  take(*owner->chatBackground(), choice);
}

void setDefault(const std::optional<Choice>& choice, SaveContext& save) {
  auto* common = save.first<ChatBackground>("isForAll = YES");
  if (common && !choice) return;
  if (!common) common = save.create<ChatBackground>();
  common->setIsForAll(true);
  take(*common, choice.value_or(Choice{false, kNoPicture}));
}

}  // namespace

QSet<QString> customPaths() {
  QSet<QString> paths;
  for (const auto* background : accountStore().main().find<ChatBackground>("official = NO"))
    paths.insert(background->path());
  return paths;
}

void discardUnused(const QSet<QString>& paths) {
  if (paths.isEmpty() || !accountStore().isOpen()) return;  // a closed store names nothing
  const QString home = QFileInfo(files::fullPathOfFile(folder())).canonicalFilePath();
  for (const QString& path : paths - customPaths()) {
    const QFileInfo file(files::fullPathOfFile(path));
    if (file.isFile() && file.canonicalPath() == home) files::deleteFile(path);
  }
}

QStringList officialPaths() {
  const QSize pixels = (Phone::shared().size * Phone::shared().scale).toSize();
  const bool isTall = pixels == QSize(640, 1136) || pixels == QSize(750, 1334);
  const QString ending = isTall ? "-568h@2x" : pixels == QSize(640, 960) ? "@2x" : "@3x";
  QStringList paths{kNoPicture};
  for (int number = 1; number <= 11; ++number)
    paths << QString("chatBg.bundle/Chat_bg_%1%2.png").arg(number).arg(ending);
  return paths;
}

int officialIndexFor(const BaseChat* chat) {
  const ChatBackground* background = chat ? chat->chatBackground() : nullptr;
  if (!background) background = accountStore().main().first<ChatBackground>("isForAll = YES");
  if (!background || text::isNullString(background->path())) return 0;
  return background->official() ? int(officialPaths().indexOf(background->path())) : -1;
}

std::optional<Choice> write(const QImage& picture) {
  auto second = double(DataUtil::getSecondsFromCurrentDate());
  QString path;
  do {
    path = folder() + '/' + dates::stringWithFormat(second++, "yyyyMMddHHmmss") + ".png";
  } while (files::fileExist(path));
  if (!PreparedPicture::of(picture).write(files::fullPathOfFile(path))) return {};
  return Choice{false, path};
}

bool setForCurrent(const Choice& choice, BaseChat* chat, CustomGroup* group) {
  return change(choice, [&](SaveContext& save) {
    give(save.take(chat), choice, save);
    give(save.take(group), choice, save);
  });
}

bool setForAllUndefine(const Choice& choice) {
  return change(choice, [&](SaveContext& save) { setDefault(choice, save); });
}

bool setForAll(const std::optional<Choice>& choice) {
  return change(choice, [&](SaveContext& save) {
    save.removeAll(save.find<ChatBackground>("isForAll = NO"));
    setDefault(choice, save);
  });
}

std::optional<Image> pictureFor(BaseChat& chat, const CustomGroup* group) {
  const ChatBackground* background = chat.chatBackground();
  if (const ChatBackground* ofGroup = group ? group->chatBackground() : nullptr) {
    if (!background) {
      accountStore().save([&](SaveContext& save) {
        auto* copy = save.create<ChatBackground>();
        copy->setOfficial(ofGroup->official());
        copy->setIsForAll(ofGroup->isForAll());
        copy->setPath(ofGroup->path());
        copy->setChat(save.take(&chat));
      });
    }
    background = ofGroup;
  }
  if (!background) background = accountStore().main().first<ChatBackground>("isForAll = YES");
  if (!background || (background->official() && text::isNullString(background->path()))) {
    return Image();
  }
  const Image picture =
      background->official()
          ? images::pngImageNamed(background->path())
          : Image(images::cacheImageAndWaitWithIdentifier(files::fullPathOfFile(background->path()), {}));
  return picture.isNull() ? std::nullopt : std::optional(picture);
}

}  // namespace chat_backgrounds
