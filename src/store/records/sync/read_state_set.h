#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/sync/message_kind.h"

class SaveContext;

// The newest message read in a conversation, which is named by the ids that conversations of its kind have.
struct ChatReadState {
  quint32 personId = 0;
  quint32 chatId = 0;
  quint64 recvSid = 0;
  quint32 type = 0;  // not on the wire

  void fields(auto& f) {
    using namespace message_kind;
    if (type == kSingleChat || type == kGroupChat || isBetweenOwnDevices(type) || type == 15 || type == 19 ||
        type == kFileFeedback)
      f(personId);
    if (type == kGroupChat || type == kPublicGroup) f(chatId);
    f(recvSid);
  }
};

// The read conversations of one kind.
struct ReadState {
  quint32 type = 0;
  quint32 count = 0;
  QList<ChatReadState> chatReadStates;
  bool isPushed = false;  // not on the wire

  void fields(auto& f) {
    f(type);
    // The server leaves the friend requests uncounted, and tells none.
    if (!isPushed || type != message_kind::kFriendRequest) f(count);
    ChatReadState state;
    state.type = type;
    f(wholeEntries(chatReadStates, count, state));
  }
};

// Up to which message conversations have been read: by the user, or on another of the user's devices. Of a
// set that was cut off the whole entries count.
class ReadStateSet : public BaseVo<ReadStateSet> {
 public:
  quint32 count = 0;
  QList<ReadState> readStates;
  bool isCallMaxId = false;  // not on the wire: the id of a call stands for all calls up to it

  void addReadStateWithType(quint32 type, quint32 personId, quint32 chatId, quint64 recvSid) {
    auto state = std::ranges::find(readStates, type, &ReadState::type);
    if (state == readStates.end()) {
      state = readStates.insert(readStates.end(), ReadState{type});
    }
    state->chatReadStates.append({personId, chatId, recvSid, type});
    countFields();
  }

  // Counts again what is unread, inside the caller's save.
  void persistentInContext(SaveContext& save) const;

  void fields(auto& f) {
    ReadState state;
    state.isPushed = isPushed;
    f(count, wholeEntries(readStates, count, state));
  }
};

inline const Received<ReadStateSet> receivedReadStateSet{215};
