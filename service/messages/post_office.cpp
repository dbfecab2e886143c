#include "service/messages/post_office.h"

#include "protocol/codec/byte_writer.h"
#include "store/records/sync/message_kind.h"

namespace {

// The line between a person's own devices.
bool isDataLine(quint32 kind) { return message_kind::isBetweenOwnDevices(kind) || kind == 15; }

// Whether the conversation can hold many messages. Reading one of them reads those before it, too, whatever
// their kinds are: a file or a place belongs to the same conversation as the texts around it.
bool isRunning(const Conversation& read) {
  return isDataLine(read.kind) || read.personId != 0 || read.chatId != 0;
}
bool isSame(const Conversation& read, const Conversation& letter) {
  if (isDataLine(read.kind)) return isDataLine(letter.kind);
  return read.personId == letter.personId && read.createrId == letter.createrId &&
         read.chatId == letter.chatId;
}

QByteArray enveloped(quint32 kind, const Post& post, bool isRead) {
  ByteWriter packet;
  packet.writeInt32(kind);
  packet.writeInt32(post.time);
  packet.writeLong(post.recvSid);
  packet.writeInt32(isRead ? 1 : 0);
  packet.writeData(post.content);
  return packet.take();
}

void push(ClientSession& session, const Conversation& conversation, const Post& post) {
  if (post.cmd == 245) {
    // Clients store a place only when it comes like one that they have fetched.
    session.push(214, enveloped(conversation.kind, post, false));
    session.push(123);
  } else if (post.isWhole) {
    session.push(post.cmd, post.content.sliced(Messagex::kSize));
  } else {
    ByteWriter packet;
    packet.writeLong(post.recvSid);
    packet.writeInt32(post.time);
    packet.writeData(post.content);
    session.push(post.cmd, packet.take());
  }
}

}  // namespace

quint64 PostOffice::nextId() {
  if (isHistory_) return ++lastId_;
  return lastId_ = std::max(lastId_ + 1, quint64(ServerTime::now()) << 20);
}

void PostOffice::writeHistory(const std::function<void()>& write) {
  isHistory_ = true;
  write();
  isHistory_ = false;
}

void PostOffice::deliver(quint32 personId, const Conversation& conversation, const Post& post,
                         const ClientSession* origin) {
  // What is on its way to another device of his own still waits for him there.
  const bool isRead = personId == post.senderId && !isDataLine(conversation.kind);
  mailboxes_[personId].letters[post.recvSid] = {conversation, post, isRead};
  for (ClientSession* session : server_.sessionsOf(personId)) {
    if (session != origin) push(*session, conversation, post);
  }
  if (onDelivery) onDelivery(personId, conversation, post);
}

void PostOffice::notify(quint32 personId, quint32 kind, const Parser& notice) {
  Post post{notice.cmd(), notice.toData(), true};
  post.sendSid = post.recvSid = nextId();
  post.time = ServerTime::now();
  qToBigEndian(post.recvSid, post.content.data() + Messagex::kSize);
  deliver(personId, {kind}, post);
}

MessageListSync PostOffice::list(quint32 personId, quint64 aboveSid) const {
  MessageListSync list;
  list.setCmd(212);
  const auto mailbox = mailboxes_.find(personId);
  if (mailbox == mailboxes_.end() || mailbox->second.letters.empty()) return list;
  list.minRecvSid = mailbox->second.letters.begin()->first;

  std::map<Conversation, QList<MessageSID>> sids;
  for (auto letter = mailbox->second.letters.upper_bound(aboveSid); letter != mailbox->second.letters.end();
       ++letter) {
    const auto& [conversation, post, isRead] = letter->second;
    sids[conversation].append({post.sendSid, post.recvSid, isRead ? 1u : 0u});
  }
  for (const auto& [conversation, messages] : sids) {
    if (list.messageListSyncType.isEmpty() || list.messageListSyncType.last().type != conversation.kind) {
      list.messageListSyncType.append(MessageListSyncType{conversation.kind});
    }
    QList<MessageChat>& chats = list.messageListSyncType.last().chats;
    MessageChat chat{conversation.personId, conversation.createrId, conversation.chatId};
    chat.type = conversation.kind;
    if (chat.holdsOneMessage()) {
      for (const MessageSID& message : messages) {
        chat.sids = {message};
        chats.append(chat);
      }
    } else {
      chat.sids = messages;
      chats.append(chat);
    }
  }
  list.countFields();
  return list;
}

void PostOffice::fetch(ClientSession& session, const QList<quint64>& recvSids) const {
  if (const auto mailbox = mailboxes_.find(session.personId()); mailbox != mailboxes_.end()) {
    for (const quint64 recvSid : recvSids) {
      const auto letter = mailbox->second.letters.find(recvSid);
      if (letter == mailbox->second.letters.end()) continue;
      const auto& [conversation, post, isRead] = letter->second;
      session.push(214, enveloped(conversation.kind, post, isRead));
    }
  }
  session.push(123);
}

void PostOffice::markRead(quint32 personId, const ReadStateSet& states) {
  Mailbox& mailbox = mailboxes_[personId];
  for (const ::ReadState& group : states.readStates) {
    for (const ChatReadState& chat : group.chatReadStates) {
      const Conversation conversation = group.type == message_kind::kGroupChat
                                            ? Conversation{group.type, 0, chat.personId, chat.chatId}
                                            : Conversation{group.type, chat.personId, 0, chat.chatId};
      const bool hasMany = isRunning(conversation);
      ReadState& state = mailbox.readStates[{conversation, hasMany ? 0 : chat.recvSid}];
      // A device that is behind makes nothing unread.
      if (chat.recvSid > state.recvSid) state = {chat.recvSid, readTime_.ofNextChange()};
      for (auto& [recvSid, letter] : mailbox.letters) {
        if (recvSid > chat.recvSid) break;
        if (hasMany ? isSame(conversation, letter.conversation) : recvSid == chat.recvSid)
          letter.isRead = true;
      }
    }
  }
}

ReadStateSync PostOffice::readStates(quint32 personId, quint32 since) const {
  ReadStateSync sync;
  sync.setCmd(218);
  sync.time = since;
  const auto mailbox = mailboxes_.find(personId);
  if (mailbox == mailboxes_.end()) return sync;
  for (const auto& [key, state] : mailbox->second.readStates) {
    const Conversation& conversation = key.first;
    // Clients expect friend requests without their ids, and do nothing with them.
    if (state.time <= since || conversation.kind == message_kind::kFriendRequest) continue;
    sync.time = std::max(sync.time, state.time);
    sync.addReadStateWithType(conversation.kind, conversation.personId + conversation.createrId,
                              conversation.chatId, state.recvSid);
  }
  return sync;
}
