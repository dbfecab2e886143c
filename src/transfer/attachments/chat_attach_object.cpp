#include "transfer/attachments/chat_attach_object.h"

#include "api/accountx.h"
#include "platform/base/delegate.h"
#include "platform/base/folders.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "platform/objects/sort.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/message_time.h"
#include "store/feed/dong_tai.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"
#include "utilities/images.h"
#include "utilities/prepared_picture.h"

#include <algorithm>

namespace {

// Nine photos as they are take that long on a slow line.
constexpr double kFreshSeconds = 600;

bool isOfFreshMessage(const FileTranslation& row, SaveContext& save) {
  const BaseChat* message = row.chat();
  if (!message) return false;
  if (std::abs(message_time::present() - message->logTime()) < kFreshSeconds) return true;
  // How wrong this computer's clock is isn't known before a text has been sent. The newest message bears the
  // server's time; its conversation, which has the same id, may bear that of a text on its way.
  const auto newest = save.find<BaseChat>("recvSid > 0", Sort::descending("recvSid"), 2);
  return std::ranges::any_of(newest, [message](const BaseChat* other) {
    return !other->isConversation() && std::abs(other->logTime() - message->logTime()) < kFreshSeconds;
  });
}

}  // namespace

bool ChatAttachObject::isEqual(const TransferFile& other) const {
  return identity.isOneWith(static_cast<const ChatAttachObject&>(other).identity);
}

std::optional<FileFacts> ChatAttachObject::facts(Way) {
  std::optional<FileFacts> facts;
  if (!isSignedIn()) return facts;
  accountStore().save([&](SaveContext& save) {
    auto* row = save.object<FileTranslation>(rowId());
    if (!row) return;
    const bool isThumb = type == kThumb;
    if ((isThumb ? row->thumbFilePath() : row->filePath()).isEmpty()) {
      const QString path = newPath(*row, type);
      if (path.isNull()) return;
      isThumb ? row->setThumbFilePath(path) : row->setFilePath(path);
    }
    // Without a place of its own it would be taken to have the thumbnail of another picture of that name.
    if (type == kPicture && row->thumbFilePath().isEmpty()) row->setThumbFilePath(newPath(*row, kThumb));
    facts = factsOf(*row);
    facts->kind = quint16(type);
    facts->isThumb = isThumb;
    facts->operationName = row->attachOperationName(isThumb);
    facts->liesAmongOthers = !isThumb && row->isOfflineFile();
    // Thumbnails and voice notes come unasked, and whoever has opened a picture can't ask once more.
    if (isThumb || type == kPicture || type == kVoice) facts->retries = FileFacts::kRetriesByItself;
    // These are asked for as soon as their message is here.
    facts->mayStillCome = (isThumb || type == kVoice) && isOfFreshMessage(*row, save);
    if (facts->mayStillCome) facts->retries = FileFacts::kRetriesWhileItMayCome;
    if (isThumb) {
      facts->path = row->absoluteThumbPath();
      facts->partialPath =
          folders::temporary() +
          QString("/%1-%2-%3.png").arg(identity.fileId).arg(identity.sId).arg(identity.senderId);
    }
    if (row->type() == "circleCover") {
      facts->fromId = quint32(row->sId());
    } else if (row->chat()) {
      facts->fromId = senderOf(*row);
    } else if (const auto* post = save.first<DongTai>({"sId=%lld and state = %d", row->sId(), 0})) {
      facts->fromId = quint32(post->authorId());
    }
  });
  return facts;
}

QString ChatAttachObject::newPath(const FileTranslation& row, qint32 type) const {
  const bool isOfPicture = row.isCircleFile() || row.type() == "png";
  QString folder, extension = ".png";
  if (type == kPicture && isOfPicture) {
    folder = row.isCircleFile() ? "circle/attach" : "image";
  } else if (type == kThumb && isOfPicture) {
    folder = row.isCircleFile() ? "circle/attachThumb" : "thumb";
  } else if (type == kVoice) {
    folder = "audio";
    extension = ".amr";
  } else if (type == kVideo) {
    folder = "video";
    extension.clear();
  } else {
    return {};
  }
  // The sender chose the name: it neither leads out of the folder nor takes the place of another file.
  return file_places::forAttachment(row, account_->filePathWithKFolder(folder),
                                    files::safeFileName(row.name()) + extension, type == kThumb);
}

void ChatAttachObject::make(const Change& change, TransferState& state) const {
  if (type != kThumb) return change(state);
  // Size and offset are those of the whole picture.
  TransferState ofThumb{.bits = state.bits};
  change(ofThumb);
  state.bits = ofThumb.bits;
}

void ChatAttachObject::didEnd(const TransferEnd& end) {
  const bool isWithoutRoom = end.result == TransferEnd::kNoRoom || end.result == TransferEnd::kNotWritable;
  if (isWithoutRoom && (type == kVideo || type == kAfficheAttach)) showNoRoom();
  if (isWithoutRoom && type == kPicture) {
    tell([this](FileTranslation& row) {
      // One that was fetched ahead has nobody who looks at it.
      if (!isFollowed()) return;
      showNoRoom();
      tellServerHasNone(row);  // no more comes for now
    });
  }
  if (end.result == TransferEnd::kDone) {
    const bool hasNewThumbnail = type == kPicture && makeMissingThumbnail();
    updateProcess(100);
    if (hasNewThumbnail) {
      tell([](FileTranslation& row) {
        postNotification(kThumbnailDidComeNotification, QVariant::fromValue(&row));
      });
    }
  } else if (end.result == TransferEnd::kNotNow || end.result == TransferEnd::kNotOnServer) {
    tell([this](FileTranslation& row) { tellServerHasNone(row); });
  } else if (end.result == TransferEnd::kNotWritable && type != kThumb) {
    settle([](TransferState& state) { state.set(kChatStateFail); });
  }
}

// Who pages through the pictures of a chat also sees some, and may send them on, whose rows were never shown.
bool ChatAttachObject::makeMissingThumbnail() const {
  const auto [picture, thumbnail] = readStored([&](ObjectContext& store) {
    const auto* row = store.object<FileTranslation>(rowId());
    return row ? std::pair(row->absolutePath(), row->absoluteThumbPath()) : std::pair<QString, QString>();
  });
  if (thumbnail.isEmpty() || files::fileExist(thumbnail)) return false;
  images::saveToPath(images::read(picture, PreparedPicture::kThumbnailSide), thumbnail);
  return true;
}

bool ChatAttachObject::isWorthSaving(int percent) {
  if (type != kAfficheImage && type != kAfficheAttach) return type != kThumb;
  return std::exchange(savedTenth_, percent / 10) != percent / 10;
}

void ChatAttachObject::follow(const std::weak_ptr<AttachDownloadOperationDelegate>& delegate) {
  std::erase_if(delegates, [wanted = delegate.lock()](const auto& known) {
    return known.expired() || known.lock() == wanted;
  });
  delegates.push_back(delegate);
}

bool ChatAttachObject::isFollowed() const {
  return !std::ranges::all_of(delegates, [](const auto& delegate) { return delegate.expired(); });
}

// Those who are told may ask for more.
void ChatAttachObject::showProgress(FileTranslation& row, int percent) {
  for (const auto& delegate : std::vector(delegates))
    ask(delegate, &AttachDownloadOperationDelegate::attachDownload, &row, percent);
}

void ChatAttachObject::tellServerHasNone(FileTranslation& row) const {
  for (const auto& delegate : std::vector(delegates))
    ask(delegate, &AttachDownloadOperationDelegate::attachDownloadServerNoFile, &row);
}
