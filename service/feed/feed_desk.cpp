#include "service/feed/feed_desk.h"

#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_ack3.h"
#include "protocol/codec/records/trans_sid.h"
#include "store/feed/records/dongtai_comment_send.h"
#include "store/feed/records/dongtai_list_sync.h"
#include "store/feed/records/dongtai_message_delete.h"
#include "store/feed/records/dongtai_message_list_select.h"
#include "store/feed/records/dongtai_send.h"

#include <QScopedValueRollback>

namespace {

constexpr qsizetype kPostsInAPacket = 20;

template <class Record>
Record finished(quint16 cmd, Record record) {
  record.setCmd(cmd);
  record.countFields();
  return record;
}

DongtaiPacket packetOf(const QList<DongtaiSinglePacket>& posts) {
  DongtaiPacket packet;
  packet.dongtaiSinglePackets = posts;
  return finished(30015, packet);
}

DongtaiMessageSelect packetOf(const QList<DongtaiMessage>& notices) {
  DongtaiMessageSelect packet;
  packet.dongtaiMessages = notices;
  return finished(30025, packet);
}

// Up to where a person has read the notices, and which of them have gone since.
DongtaiMessageListSelect listOf(quint32 readUpTo, const QList<DongtaiMessageList>& gone = {}) {
  DongtaiMessageListSelect list;
  list.updatetime = ServerTime::now();
  list.maxSid = readUpTo;
  list.dongtaiMessageLists = gone;
  return finished(30021, list);
}

quint32 authorOf(const DongtaiSinglePacket& post) { return post.dongtaiPacketContent->authorId; }

const DongtaiPacketComment* likeOf(const DongtaiSinglePacket& post, quint32 personId) {
  for (const DongtaiPacketComment& entry : post.dongtaiPacketComments) {
    if (entry.type == 1 && entry.actionType == 0 && entry.authorId == personId) return &entry;
  }
  return nullptr;
}

}  // namespace

FeedDesk::FeedDesk(SessionServer& server, const Organisation& organisation)
    : server_(server), organisation_(organisation) {
  answerPosts();
  answerComments();
  answerNotices();
}

// Requests.

void FeedDesk::confirm(const Request& from, quint16 cmd, quint32 transid, quint32 sid, quint32 code) {
  TransAck3 result;
  result.transid = transid;
  result.sid = sid;
  result.state = code;
  result.update_time = ServerTime::now();
  from.session.push(finished(cmd, result));
}

void FeedDesk::answerPosts() {
  server_.answer<DongtaiSend>(30008, [this](const Request& from, const DongtaiSend& sent) {
    if (refusal) return confirm(from, 30009, sent.transid, 0, *refusal);
    const QScopedValueRollback<const ClientSession*> asking(asking_, &from.session);
    const quint32 id =
        post({.authorId = from.personId(),
              .source_type = sent.source_type,
              .content = sent.content,
              .source_contactid = sent.source_contactid,
              .source_sid = sent.source_sid,
              .is_position = sent.is_position,
              .positionPacket = sent.positionPacket,
              .atids = sent.atInfos,
              .recvDepPackets = QList<RecvDepPacket>(sent.recv_type != 0 ? 1 : 0, sent.recvDepPacket),
              .imagePackets = sent.imagePackets});
    confirm(from, 30009, sent.transid, id, kDone);
    if (didPost) didPost(id);
  });
  server_.answer<TransSid>(30010, [this](const Request& from, const TransSid& request) {
    const DongtaiSinglePacket* post = livePost(request.sid, from.personId());
    const quint32 code = refusal.value_or(!post                                ? kPostIsGone
                                          : authorOf(*post) == from.personId() ? kDone
                                                                               : kRefused);
    confirm(from, 30011, request.transid, request.sid, code);
    if (code == kDone) removePost(request.sid);
  });
}

void FeedDesk::answerComments() {
  server_.answer<DongtaiCommentSend>(30016, [this](const Request& from, const DongtaiCommentSend& sent) {
    if (refusal) return confirm(from, 30017, sent.transid, 0, *refusal);
    const QScopedValueRollback<const ClientSession*> asking(asking_, &from.session);
    const quint32 id = comment(sent.dongTaiSId, from.personId(),
                               {.replyId = sent.replyId,
                                .replyCommentId = sent.replyCommentId,
                                .content = sent.content,
                                .atIds = sent.atInfos});
    confirm(from, 30017, sent.transid, id, id != 0 ? kDone : kPostIsGone);
  });
  server_.answer<TransSid>(30018, [this](const Request& from, const TransSid& request) {
    const DongtaiSinglePacket* post = livePost(request.sid, from.personId());
    if (refusal || !post) return confirm(from, 30019, request.transid, 0, refusal.value_or(kPostIsGone));
    if (const auto* known = likeOf(*post, from.personId()))
      return confirm(from, 30019, request.transid, known->sid, kDoneBefore);
    const QScopedValueRollback<const ClientSession*> asking(asking_, &from.session);
    confirm(from, 30019, request.transid, like(request.sid, from.personId()), kDone);
  });
  server_.answer<TransSid>(30032, [this](const Request& from, const TransSid& request) {
    const QScopedValueRollback<const ClientSession*> asking(asking_, &from.session);
    confirm(from, 30033, request.transid, request.sid,
            refusal ? *refusal : removeComment(request.sid, from.personId()));
  });
}

void FeedDesk::answerNotices() {
  server_.answer<TransSid>(30026, [this](const Request& from, const TransSid& request) {
    quint32& read = inboxes_[from.personId()].readUpTo;
    read = std::max(read, request.sid);
    confirm(from, 30027, request.transid, request.sid, kDone);
    server_.pushToOthers(from.session, listOf(read));
  });
  server_.answer<DongtaiMessageDelete>(30028, [this](const Request& from,
                                                     const DongtaiMessageDelete& request) {
    Inbox& inbox = inboxes_[from.personId()];
    QList<DongtaiMessageList> gone;
    for (DongtaiMessage& notice : inbox.notices) {
      const bool isMeant = request.type == 1 ? notice.sid <= request.maxId : request.ids.contains(notice.sid);
      if (isMeant && !refusal) gone.append({notice.sid, notice.state = 3});
    }
    if (!gone.isEmpty()) server_.pushToOthers(from.session, listOf(inbox.readUpTo, gone));
    TransAck2 result;
    result.transid = request.transid;
    result.state = refusal.value_or(kDone);
    result.update_time = ServerTime::now();
    from.session.push(finished(30029, result));
  });
}

// The newest posts come first, so that the timeline has something to show at once.
void FeedDesk::signedIn(ClientSession& session) {
  DongtaiListSync list;
  QList<DongtaiSinglePacket> posts;
  for (const auto& [id, post] : posts_) {
    if (!maySee(post, session.personId())) continue;
    list.dongTaiLists.append({id, authorOf(post), post.dongtaiPacketContent->create_time, post.state});
    if (post.state == 0) posts.prepend(post);
  }
  if (!list.dongTaiLists.isEmpty()) session.push(finished(30013, list));
  for (qsizetype first = 0; first < posts.size(); first += kPostsInAPacket) {
    session.push(packetOf(posts.mid(first, kPostsInAPacket)));
  }

  const Inbox& inbox = inboxes_[session.personId()];
  if (inbox.notices.isEmpty()) return;
  session.push(packetOf(inbox.notices));
  session.push(listOf(inbox.readUpTo));
}

// What happens.

quint32 FeedDesk::nextId() { return lastId_ = std::max(lastId_ + 1, isHistory_ ? 0 : ServerTime::now()); }

void FeedDesk::writeHistory(const std::function<void()>& block) {
  const QScopedValueRollback history(isHistory_, true);
  block();
}

void FeedDesk::markRead(quint32 personId) { inboxes_[personId].readUpTo = lastId_; }

const DongtaiSinglePacket* FeedDesk::postWithId(quint32 postId) const {
  const auto found = posts_.find(postId);
  return found == posts_.end() ? nullptr : &found->second;
}

bool FeedDesk::maySee(const DongtaiSinglePacket& post, quint32 personId) const {
  const QList<RecvDepPacket>& range = post.dongtaiPacketContent->recvDepPackets;
  if (range.isEmpty() || authorOf(post) == personId) return true;
  const auto* person = organisation_.personWithId(personId);
  return person && range.first().recv_dep_ids.contains(person->departmentId);
}

DongtaiSinglePacket* FeedDesk::livePost(quint32 postId, quint32 personId) {
  const auto found = posts_.find(postId);
  return found != posts_.end() && found->second.state == 0 && maySee(found->second, personId) ? &found->second
                                                                                              : nullptr;
}

quint32 FeedDesk::post(DongtaiPacketContent content) {
  if (content.create_time == 0) content.create_time = ServerTime::now();
  const quint32 id = nextId();
  const DongtaiSinglePacket& post = posts_[id] = {.sid = id, .dongtaiPacketContent = content};
  tell(post, post);
  const DongtaiMessage notice{.updateTime = content.create_time, .authorId = content.authorId};
  std::map<quint32, NoticeType> concerned;
  if (content.source_sid != 0) concerned[content.source_contactid] = kForward;
  for (const AtInfo& mention : content.atids) concerned[mention.contactId] = kMentionInPost;
  notifyAll(post, concerned, notice);
  return id;
}

quint32 FeedDesk::addEntry(DongtaiSinglePacket& post, DongtaiPacketComment entry) {
  entry.sid = nextId();
  post.dongtaiPacketComments.append(entry);
  tell(post, {.sid = post.sid, .dongtaiPacketComments = {entry}});
  std::map<quint32, NoticeType> concerned{{authorOf(post), entry.type == 1 ? kLike : kComment}};
  if (entry.content.replyId != 0) concerned[entry.content.replyId] = kReply;
  for (const AtInfo& mention : entry.content.atIds)
    concerned.try_emplace(mention.contactId, kMentionInComment);
  notifyAll(post, concerned,
            {.updateTime = entry.updateTime, .authorId = entry.authorId, .commetId = entry.sid});
  return entry.sid;
}

quint32 FeedDesk::comment(quint32 postId, quint32 authorId, const DongtaiPacketCommentContent& content,
                          quint32 time) {
  DongtaiSinglePacket* post = livePost(postId, authorId);
  return post ? addEntry(*post, {.type = 0, .updateTime = time, .authorId = authorId, .content = content})
              : 0;
}

quint32 FeedDesk::like(quint32 postId, quint32 authorId, quint32 time) {
  DongtaiSinglePacket* post = livePost(postId, authorId);
  if (!post) return 0;
  const DongtaiPacketComment* known = likeOf(*post, authorId);
  return known ? known->sid : addEntry(*post, {.type = 1, .updateTime = time, .authorId = authorId});
}

FeedDesk::Code FeedDesk::removeComment(quint32 commentId, quint32 personId) {
  for (auto& [id, post] : posts_) {
    const auto entry = std::ranges::find(post.dongtaiPacketComments, commentId, &DongtaiPacketComment::sid);
    if (entry == post.dongtaiPacketComments.end()) continue;
    if (post.state != 0) return kPostIsGone;
    if (entry->authorId != personId) return kRefused;
    if (entry->actionType != 0) return kDoneBefore;
    entry->actionType = 1;
    entry->updateTime = ServerTime::now();
    tell(post, {.sid = id, .dongtaiPacketComments = {*entry}});
    markNotices([commentId](const DongtaiMessage& notice) { return notice.commetId == commentId; });
    return kDone;
  }
  return kDoneBefore;
}

void FeedDesk::removePost(quint32 postId) {
  const auto found = posts_.find(postId);
  if (found == posts_.end()) return;
  found->second.state = 1;
  tell(found->second, {.sid = postId, .state = 1});
  markNotices([postId](const DongtaiMessage& notice) { return notice.dongtaiId == postId; });
}

void FeedDesk::tell(const DongtaiSinglePacket& post, const DongtaiSinglePacket& change) {
  if (isHistory_) return;
  const DongtaiPacket packet = packetOf({change});
  for (const Organisation::Person& person : organisation_.persons()) {
    for (ClientSession* session : server_.sessionsOf(person.id)) {
      if (session != asking_ && maySee(post, person.id)) session->push(packet);
    }
  }
}

void FeedDesk::notifyAll(const DongtaiSinglePacket& post, const std::map<quint32, NoticeType>& concerned,
                         DongtaiMessage notice) {
  notice.dongtaiId = post.sid;
  for (const auto& [personId, type] : concerned) {
    if (personId == notice.authorId || !maySee(post, personId)) continue;
    notice.sid = nextId();
    notice.type = type;
    inboxes_[personId].notices.append(notice);
    server_.push({personId}, packetOf({notice}));
  }
}

// Clients mark theirs when they hear that the post or the comment has gone.
void FeedDesk::markNotices(const std::function<bool(const DongtaiMessage&)>& isGone) {
  for (auto& [personId, inbox] : inboxes_) {
    for (DongtaiMessage& notice : inbox.notices) {
      if (notice.state == 0 && isGone(notice)) notice.state = 1;
    }
  }
}
