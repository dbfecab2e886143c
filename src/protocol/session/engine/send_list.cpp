#include "protocol/session/engine/send_list.h"

#include "protocol/session/engine/session_runner.h"

void SendList::addObject(const Record& record, SuccessBlock succ, FailureBlock fail) {
  runner_.perform([packet = runner_.packet(record, std::move(succ), std::move(fail)), this]() mutable {
    if (runner_.hasNetwork()) {
      runner_.engine().add(std::move(packet));
    } else {
      runner_.engine().refuse(std::move(packet));
    }
  });
}

void SendList::addObject(const Record& record) { addObject(record, {}, {}); }

void SendList::addObject(const Record& record, const std::function<void()>& before) {
  runner_.perform([packet = runner_.packet(record, {}, {}), before, this]() mutable {
    if (!runner_.hasNetwork()) return runner_.engine().refuse(std::move(packet));
    if (before) before();
    runner_.engine().add(std::move(packet));
  });
}

void SendList::clear() {
  runner_.perform([this] { runner_.engine().clear(); });
}

void SendList::resetMutiplyPacktLocation() {
  runner_.perform([this] {
    runner_.engine().takeBack();
    // Not at once: whoever resets the list usually has a packet to put in front.
    runner_.performLater([this] { runner_.engine().sendNext(); });
  });
}

void SendList::deleteCurrentSend() {
  runner_.perform([this] { runner_.engine().dropCurrent(); });
}

void SendList::deleteCacheForSendFail() { deleteCurrentSend(); }
