#include "files/storage/clean_up_view_controller.h"

#include "api/router.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/dates.h"
#include "utilities/text.h"

namespace {

CleanUpViewController::Groups summedGroups() {
  CleanUpViewController::Groups groups;
  for (size_t group = 0; group < groups.size(); ++group) {
    groups[group] = clean_up::folderUnit(clean_up::Group(group));
    clean_up::sumFolderUnit(groups[group]);
  }
  return groups;
}

}  // namespace

void CleanUpViewController::open() {
  HPProgressHUD::showWithStatus(localized("准备中..."));
  runAfter(
      0.5,
      [] {
        runOnMain([groups = summedGroups()] {
          HPProgressHUD::dismiss();
          const bool isSignedIn = !groups.front().pathArray.isEmpty();
          if (isSignedIn) router::push(std::make_shared<CleanUpViewController>(groups));
        });
      },
      ThreadManager::getInstance().otherOperQueue());
}

CleanUpViewController::CleanUpViewController(Groups groups)
    : RowsViewController({.valueSize = 15}), groups_(std::move(groups)) {
  setTitle(localized("cleanTrace"));
}

RowSections CleanUpViewController::sections() {
  const auto cleanAll30DayAgo = [] {
    return clean_up::cleanRecords(dates::dateAfterDay(Clock::shared().since1970(), -30));
  };
  const auto cleanAll = [] { return clean_up::cleanRecords(std::nullopt); };
  const auto emptying = [this](clean_up::Group group, const char* title, const char* failure) {
    const FolderUnit& unit = groups_[group];
    return rowOf({title, failure, [unit] { return clean_up::cleanWithFolderUnit(unit); }},
                 text::getUnitOfSize(unit.size));
  };
  return {{.rows = {rowOf({"清理30天以前记录",
                           "清理30天以前记录（聊天纪录、图片缓存、语音缓存）失败，是否重新清理？",
                           cleanAll30DayAgo, true}),
                    rowOf({"清理全部记录", "清理全部记录（聊天纪录、图片缓存、语音缓存）失败，是否重新清理？",
                           cleanAll, true})},
           .note = localized("清除本帐号的聊天记录、图片和语音缓存，不清除接收的文件。")},
          {{emptying(clean_up::kPictureCache, "清空图片缓存", "图片缓存清理失败，是否重新清理？"),
            emptying(clean_up::kVoiceCache, "清空语音缓存", "语音缓存清理失败，是否重新清理？"),
            emptying(clean_up::kMyFolder, "清空我的文件夹", "我的文件夹清理失败，是否重新清理？")}}};
}

Row CleanUpViewController::rowOf(const Task& task, const QString& value) {
  const choice_sheet::Choice confirmed{task.title, [task, screen = weak(this)] { run(task, screen); }};
  return {.title = localized(task.title),
          .value = value,
          .action = [confirmed] { choice_sheet::showDestructive({}, confirmed); },
          .hasArrow = false,
          .adjust = [](TableViewCell& cell) { cell.textLabel()->setFont(Font::system(15)); }};
}

// It comes to its end, also when the screen goes meanwhile.
void CleanUpViewController::run(const Task& task, const std::weak_ptr<CleanUpViewController>& screen) {
  HPProgressHUD::showWithStatus(localized("正在清理..."));
  HPProgressHUD::setCanDismiss(false);
  const auto finish = [task, screen](bool isDone, const Groups& groups) {
    if (task.changesStore) clean_up::didCleanRecords();
    if (const auto shown = screen.lock()) {
      shown->groups_ = groups;
      shown->refresh();
    }
    HPProgressHUD::setCanDismiss(true);
    if (isDone) return HPProgressHUD::dismissWithSuccess(localized("清理成功！"), 1);
    HPProgressHUD::dismiss();
    const auto alert = TQAlertView::withTitle(localized("清理失败"), localized(task.failure), {},
                                              localized("cancel"), {localized("重新清理")});
    alert->buttonActionHandler = [task, screen](int index) {
      if (index != 0 && !screen.expired()) run(task, screen);
    };
    alert->show();
  };
  ThreadManager::executeInBackgroundWithBlock([work = task.work, finish] {
    const bool isDone = work();
    runOnMain(std::bind_front(finish, isDone, summedGroups()));
  });
}
