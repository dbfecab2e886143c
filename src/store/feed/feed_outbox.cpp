#include "store/feed/feed_outbox.h"

#include "api/account_events.h"
#include "api/requests/circle_req.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dong_tai_source.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <QFileInfo>
#include <QSet>

namespace {

// Posts and comments that wait for nothing any more. Main thread.
QSet<ObjectId>& failedRows() {
  static QSet<ObjectId> ids;
  return ids;
}

// Null when the user has deleted it meanwhile, or signed out.
DongTai* waitingPost(const ObjectId& id) {
  auto* post = accountStore().main().object<DongTai>(id);
  return post && post->state() == feed::kSending && !failedRows().contains(id) ? post : nullptr;
}

void giveUp(const ObjectId& id) {
  const DongTai* post = waitingPost(id);
  if (!post) return;
  failedRows().insert(id);
  postNotification(kDongtaiSendFailNotification, post->sId());
}

void publish(const ObjectId& id, qint64 sourceContactid) {
  const DongTai* post = waitingPost(id);
  if (!post) return;
  CircleReq::shareReq().sendDongtai(
      quint32(post->sourceId()), quint32(sourceContactid), post->content(), post->position(),
      post->positionInfo(), post->atInfos(), quint32(post->recvType()), post->recvDeptIds(),
      FileTranslation::attachinfo(feed::picturesOf(post->sId(), post->context())), quint32(post->sId()),
      quint32(post->updateTime()), [id] { giveUp(id); });
}

bool isUploading(const DongTai& post) {
  const auto pictures = feed::picturesOf(post.sId(), post.context());
  return !pictures.isEmpty() && ChatAttachSendList::getInstance().completeBlockWithFile(*pictures.first());
}

// Comments that were deleted while they waited: the server has those by now that it knows, and is told; the
// others have never reached it.
void forgetDeleted(const QList<ObjectId>& comments) {
  accountStore().saveLater(
      [comments](SaveContext& save) {
        for (const ObjectId& id : comments) {
          const auto* comment = save.object<DongTaiComment>(id);
          if (comment && comment->sId() >= feed::kLowestLocalId) save.remove(comment);
        }
      },
      [](const SaveResult&) { DongTaiService::syncLocalDongtai(); });
}

DongTai* createPost(const FeedOutbox::Draft& draft, quint32 sId, SaveContext& save) {
  auto* post = save.create<DongTai>();
  post->setSId(sId);
  post->setAuthorId(draft.authorId);
  post->setSourceId(std::max<qint64>(draft.sourceId, 0));
  post->setAtInfos(draft.atIds);
  post->setContent(draft.content);
  post->setRecvType(draft.recvType);
  post->setRecvDeptIds(draft.recvDeptIds);
  const QStringList place = draft.position.split('|');
  post->setPosition(place.size() == 3 ? QString(place[0] + ',' + place[1]) : QString(""));
  post->setPositionInfo(place.size() == 3 ? place[2] : QString(""));
  post->setUpdateTime(feed::now());
  post->setState(feed::kSending);
  if (draft.sourceId > 0) {
    if (const auto* original = save.first<DongTai>({"sId = %lld", draft.sourceId})) {
      DongTaiSource::copy(*original, sId, save);
    }
  }
  return post;
}

void createPicture(const QString& entry, quint32 fileId, quint32 sId, SaveContext& save) {
  const QStringList parts = entry.split('|');
  if (parts.size() != 3) return;
  auto* file = save.create<FileTranslation>();
  file->setSId(sId);
  file->setFileId(fileId);
  file->setType(feed::kCircleImage);
  file->setSize(qint64(files::fileSize(parts[0])));
  file->setName(QFileInfo(parts[0]).fileName());
  file->setFilePath(QString(parts[0]).remove(files::applicationDocumentsDirectory()));
  file->setThumbFilePath(Accountx::currentAccount()->filePathWithKFolder("circle/attachThumb") + '/' +
                         file->name());
  file->setWidth(qint64(parts[1].toDouble()));
  file->setHeight(qint64(parts[2].toDouble()));
  file->setState(kChatStateSend | kChatStateWaiting);
}

}  // namespace

// What was waiting when the program ended is not sent again: the server may have it, and then sends it back.
void FeedOutbox::prepare() {
  account_events::didOpenStore.add([](const Accountx::Ptr&) {
    failedRows().clear();
    for (const DongTai* post : accountStore().main().find<DongTai>({"state = %d", feed::kSending})) {
      failedRows().insert(post->objectID());
    }
    for (const DongTaiComment* comment : accountStore().main().find<DongTaiComment>(
             {"state = %d and type = %d", feed::kSending, DongTaiComment::kComment})) {
      failedRows().insert(comment->objectID());
    }
  });
  // The answers that the last session owed don't come any more. What the server has stored all the same, it
  // sends by itself soon after the login.
  account_events::didLoginToAppServer.add([](const Accountx::Ptr&) {
    constexpr double kUntilServerHasSent = 60;
    QList<ObjectId> posts, comments, deleted;
    for (const DongTai* post : accountStore().main().find<DongTai>({"state = %d", feed::kSending})) {
      if (!isUploading(*post)) posts << post->objectID();
    }
    for (const DongTaiComment* comment : accountStore().main().find<DongTaiComment>(
             {"state = %d and type = %d", feed::kSending, DongTaiComment::kComment})) {
      comments << comment->objectID();
    }
    for (const DongTaiComment* comment : accountStore().main().find<DongTaiComment>(
             {"state = %d and sId >= %lld", feed::kDeleting, feed::kLowestLocalId})) {
      deleted << comment->objectID();
    }
    runAfter(kUntilServerHasSent, [posts, comments, deleted] {
      for (const ObjectId& id : posts) giveUp(id);
      for (const ObjectId& id : comments) giveUpComment(id);
      forgetDeleted(deleted);
    });
  });
}

bool FeedOutbox::isSending() {
  const auto waits = [](const auto* row) { return !hasFailed(*row); };
  const Predicate unanswered("state = %d", feed::kSending);
  ObjectContext& store = accountStore().main();
  return std::ranges::any_of(store.find<DongTai>(unanswered), waits) ||
         std::ranges::any_of(store.find<DongTaiComment>(unanswered), waits);
}

bool FeedOutbox::hasFailed(const DongTai& post) {
  return post.state() == feed::kSending && failedRows().contains(post.objectID());
}

bool FeedOutbox::hasFailed(const DongTaiComment& comment) {
  return comment.state() == feed::kSending && failedRows().contains(comment.objectID());
}

void FeedOutbox::giveUpComment(const ObjectId& id) {
  const auto* comment = accountStore().main().object<DongTaiComment>(id);
  if (!comment || comment->state() != feed::kSending || hasFailed(*comment)) return;
  failedRows().insert(id);
  accountStore().save([&](SaveContext& save) { comment->refreshDongTaiInContext(save); });
  postNotification(kDongtaiCommentFailNotification);
}

DongTai* FeedOutbox::sendDongtai(const Draft& draft) {
  const quint32 sId = DongTai::createDongtaiId();
  const QList<quint32> fileIds = FileTranslation::createFileIds(quint32(draft.data.size()));
  ObjectId id;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    id = createPost(draft, sId, save)->objectID();
    for (qsizetype i = 0; i < draft.data.size(); ++i) createPicture(draft.data[i], fileIds[i], sId, save);
  });
  if (!result.saved) {
    postNotification(kDongtaiSendFailNotification, qint64(sId));
    return nullptr;
  }

  // The post leaves once, behind the last of its pictures.
  const auto didUpload = [id, sourceContactid = draft.sourceContactid](FileTranslation* file,
                                                                       bool succeeded) {
    if (!succeeded || !file) return giveUp(id);
    ChatAttachSendList& uploads = ChatAttachSendList::getInstance();
    if (!file->isAllFileUpload() || !uploads.completeBlockWithFile(*file)) return;
    uploads.deleteCompleteBlockWithFile(*file);
    publish(id, sourceContactid);
  };
  const QList<FileTranslation*> pictures = feed::picturesOf(sId, accountStore().main());
  for (FileTranslation* picture : pictures) ChatAttachSendList::getInstance().push(*picture, didUpload);
  if (pictures.isEmpty()) publish(id, draft.sourceContactid);
  return accountStore().main().object<DongTai>(id);
}
