#include "ui_kit/status/pending_request.h"

#include "api/requests/unsent_request.h"
#include "api/singleton_object.h"
#include "platform/base/localized.h"
#include "protocol/session/session_context.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <algorithm>

PendingRequest::PendingRequest() {
  unsent_ =
      observe(kRequestNotSent, [this](const Notification& notice) { didNotSend(notice.object.toUInt()); });
  session_->didHandleRecvData = [this](SessionContext&, const auto& record, quint16) {
    if (record) didHandle(*record);
  };
  session_->sendFailWithDataHandle = [this](SessionContext&, const auto&, quint16) {
    if (tellsOfEveryFailure) AlertViewUtil::showNetWorkToast();
  };
  SessionContext::contextWithIdentifier(kWServerContext).addDelegate(session_);
}

PendingRequest::~PendingRequest() {
  cancel();
  // The session may be going through its delegates at this moment, and holds them meanwhile.
  session_->didHandleRecvData = nullptr;
  session_->sendFailWithDataHandle = nullptr;
}

bool PendingRequest::checkNetwork() {
  if (SingletonObject::getWNetWorkStatus() != 0) return true;
  AlertViewUtil::showNetWorkToast();
  return false;
}

void PendingRequest::cancel() {
  if (showsProgress()) HPProgressHUD::dismiss();
  entries_.clear();
}

bool PendingRequest::showsProgress() const {
  return std::ranges::any_of(entries_, [](const Entry& entry) {
    return entry.timeOut.isRunning() && entry.options.progress != Progress::kNone;
  });
}

PendingRequest::Entry& PendingRequest::begin(quint32 transid, Options options) {
  // Asked again before the answer: the same request now waits anew.
  if (transid != 0) entries_.remove_if([transid](const Entry& entry) { return entry.transid == transid; });
  if (options.progress != Progress::kNone) {
    const bool hasText = options.progress == Progress::kPleaseWait;
    HPProgressHUD::showProgressWithStatus(hasText ? localized("请稍候...") : QString(), kTimeOut);
  }
  Entry& entry = entries_.emplace_back();
  entry.transid = transid;
  entry.options = std::move(options);
  entry.timeOut = Timer::once(kTimeOut, [&entry] {
    if (const auto failed = std::exchange(entry.options.failed, nullptr)) failed();
  });
  return entry;
}

// Takes it off the list before its blocks run, which may end the screen and this with it.
PendingRequest::Entry PendingRequest::finish(const Entry& entry) {
  const auto place = std::ranges::find_if(entries_, [&entry](const Entry& each) { return &each == &entry; });
  Entry finished = std::move(*place);
  entries_.erase(place);
  const bool wasShown = finished.timeOut.isRunning() && finished.options.progress != Progress::kNone;
  finished.timeOut.stop();
  finished.observation.end();
  if (wasShown && !showsProgress()) HPProgressHUD::dismiss();
  return finished;
}

void PendingRequest::awaitNotice(const QString& name, quint32 transid, Answered answered, IsOwn isOwn) {
  awaitNotice(name, transid, std::move(answered), std::move(isOwn), {});
}

void PendingRequest::awaitNotice(const QString& name, quint32 transid, Answered answered, IsOwn isOwn,
                                 Options options) {
  entries_.remove_if([&name](const Entry& entry) { return entry.notice == name; });
  Entry& entry = begin(transid, std::move(options));
  entry.notice = name;
  entry.observation = observe(name, [this, &entry, answered, isOwn](const Notification& notice) {
    if (isOwn && !isOwn(notice.object)) return;
    const Answered block = answered;
    finish(entry);
    if (block) block(notice.object);
  });
}

void PendingRequest::didHandle(const Parser& record) {
  const auto entry = std::ranges::find_if(
      entries_, [&record](const Entry& each) { return each.isAnswer && each.isAnswer(record); });
  if (entry != entries_.end()) finish(*entry).answered(record);
}

void PendingRequest::didNotSend(quint32 transid) {
  const auto entry = std::ranges::find(entries_, transid, &Entry::transid);
  if (transid == 0 || entry == entries_.end()) return;
  const Options options = finish(*entry).options;
  if (options.progress != Progress::kNone) AlertViewUtil::showNetWorkToast();
  if (options.failed) options.failed();
}
