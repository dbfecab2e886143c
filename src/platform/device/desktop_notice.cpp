#include "platform/device/desktop_notice.h"

#include "platform/device/notice_board.h"

namespace {

std::function<void(const desktop_notice::Notice&)>& installedPresenter() {
  static std::function<void(const desktop_notice::Notice&)> presenter;
  return presenter;
}

bool hasShown = false;

}  // namespace

void desktop_notice::show(const Notice& notice) {
  if (installedPresenter()) return installedPresenter()(notice);
  hasShown = true;
  NoticeBoard::shared().show(notice);
}

void desktop_notice::withdrawAll() {
  if (std::exchange(hasShown, false)) NoticeBoard::shared().withdrawAll();
}

void desktop_notice::setPresenter(std::function<void(const Notice& notice)> presenter) {
  installedPresenter() = std::move(presenter);
}
