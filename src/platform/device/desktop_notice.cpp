#include "platform/device/desktop_notice.h"

#include "platform/device/notice_board.h"

namespace {

struct Presenter {
  std::function<void(const desktop_notice::Notice&)> shows;
  std::function<void(const QString&)> withdraws;
};

Presenter& installedPresenter() {
  static Presenter presenter;
  return presenter;
}

bool hasShown = false;

}  // namespace

void desktop_notice::show(const Notice& notice) {
  if (installedPresenter().shows) return installedPresenter().shows(notice);
  hasShown = true;
  NoticeBoard::shared().show(notice);
}

void desktop_notice::withdraw(const QString& key) {
  if (installedPresenter().withdraws) installedPresenter().withdraws(key);
  if (hasShown) NoticeBoard::shared().withdraw(key);
}

void desktop_notice::withdrawAll() {
  if (std::exchange(hasShown, false)) NoticeBoard::shared().withdrawAll();
}

void desktop_notice::setPresenter(std::function<void(const Notice& notice)> presenter,
                                  std::function<void(const QString& key)> withdraws) {
  installedPresenter() = {std::move(presenter), std::move(withdraws)};
}
