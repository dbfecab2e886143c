#pragma once

#include "service/people/organisation.h"
#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"
#include "store/feed/records/dongtai_message_select.h"
#include "store/feed/records/dongtai_packet.h"

// Keeps posts, comments, likes and the notices about them. Clients never ask for any of it: who signs in is
// sent all that he may see, and from then on every change.
class FeedDesk {
 public:
  FeedDesk(SessionServer& server, const Organisation& organisation);

  void signedIn(ClientSession& session);

  // As if these people had done it. Each gives the new id; 0 when the post is not there for them.
  quint32 post(DongtaiPacketContent content);  // without a time: now
  quint32 comment(quint32 postId, quint32 authorId, const DongtaiPacketCommentContent& content,
                  quint32 time = ServerTime::now());
  quint32 like(quint32 postId, quint32 authorId, quint32 time = ServerTime::now());
  void removePost(quint32 postId);

  // What the block does has the same ids after every start, below all later ones.
  void writeHistory(const std::function<void()>& block);
  // All notices that this person has by now have been read.
  void markRead(quint32 personId);

  // Null when there has never been such a post.
  const DongtaiSinglePacket* postWithId(quint32 postId) const;
  // The first from this id on.
  const DongtaiSinglePacket* postAfter(quint32 postId) const {
    const auto found = posts_.lower_bound(postId);
    return found == posts_.end() ? nullptr : &found->second;
  }
  quint32 lastPostId() const { return posts_.empty() ? 0 : posts_.rbegin()->first; }

  // While set, every request is answered with this code and changes nothing.
  std::optional<quint32> refusal;
  // A client has posted something.
  std::function<void(quint32 postId)> didPost;

 private:
  struct Inbox {
    QList<DongtaiMessage> notices;
    quint32 readUpTo = 0;
  };
  enum NoticeType : quint32 { kMentionInPost, kComment, kMentionInComment, kLike, kForward, kReply };
  enum Code : quint32 { kDone = 0, kRefused = 1, kPostIsGone = 2, kDoneBefore = 4 };

  void answerPosts();
  void answerComments();
  void answerNotices();
  void confirm(const Request& from, quint16 cmd, quint32 transid, quint32 sid, quint32 code);
  Code removeComment(quint32 commentId, quint32 personId);

  quint32 nextId();
  bool maySee(const DongtaiSinglePacket& post, quint32 personId) const;
  DongtaiSinglePacket* livePost(quint32 postId, quint32 personId);
  quint32 addEntry(DongtaiSinglePacket& post, DongtaiPacketComment entry);
  void tell(const DongtaiSinglePacket& post, const DongtaiSinglePacket& change);
  void notifyAll(const DongtaiSinglePacket& post, const std::map<quint32, NoticeType>& concerned,
                 DongtaiMessage notice);
  void markNotices(const std::function<bool(const DongtaiMessage&)>& isGone);

  SessionServer& server_;
  const Organisation& organisation_;
  std::map<quint32, DongtaiSinglePacket> posts_;  // deleted ones and removed entries stay, marked
  std::map<quint32, Inbox> inboxes_;
  const ClientSession* asking_ = nullptr;  // learns of its own change from the answer
  quint32 lastId_ = 0;
  bool isHistory_ = false;
};
