#include "chat/calls/call_outcome.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "store/conversations/single_chat_detail.h"

namespace {

enum Status { kInProgress = 1, kDeclined = 2, kCancelled = 3, kEnded = 4 };

bool isOwnCall(const SingleChatDetail& call) {
  return call.sender() && call.sender()->personId() == Accountx::currentAccount()->personId();
}

}  // namespace

CallOutcome CallOutcome::of(const SingleChatDetail& call, const QString& beforeDuration) {
  constexpr int kVideoCall = 1;
  const bool isOwn = isOwnCall(call);
  CallOutcome outcome{isOwn ? "Tel_4" : "Tel_3", call.type() == kVideoCall ? localized("[视频]") : QString()};
  if (call.status() == kInProgress) {
    outcome.text += localized("通话中");
  } else if (call.status() == kEnded) {
    outcome.text += beforeDuration + call.callTimeString();
  } else if (call.status() == kDeclined) {
    outcome.text += localized(isOwn ? "对方已拒绝" : "已拒绝");
  } else if (isOwn) {
    outcome.text += localized(call.status() == kCancelled ? "已取消" : "无应答");
  } else {
    outcome.picture = "Tel_5";
    outcome.text += localized("未接来电");
  }
  return outcome;
}

CallOutcome CallOutcome::ofStored(const SingleChatDetail& call) {
  const bool isOwn = isOwnCall(call);
  if (call.status() == kInProgress || call.status() == kEnded) {
    return {isOwn ? "Tel_4" : "Tel_3", call.status() == kInProgress
                                           ? localized("通话中")
                                           : localized("通话时间") + call.callTimeString()};
  }
  if (isOwn) return {"Tel_4", localized(call.status() == kCancelled ? "已取消呼叫" : "无人应答")};
  if (call.status() == kDeclined) return {"Tel_4", localized("已取消来电")};
  return {"Tel_5", localized("未接来电")};
}
