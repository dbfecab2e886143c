#include "feed/feed_screens.h"

#include "api/account_events.h"
#include "api/router.h"
#include "directory/person.h"
#include "feed/models/model.h"
#include "feed/person/person_circle_view_controller.h"
#include "feed/timeline/circle_view_controller.h"
#include "platform/base/localized.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/status/hp_progress_hud.h"

void feed_screens::prepare() {
  router::openFeed.with([] { return std::make_shared<CircleViewController>(); });
  // It is a colleague's card from which other rooms lead there.
  router::openPersonFeed.with([](Person* person) {
    return PersonCircleViewController::withPersonId(person->personId(),
                                                    person != Accountx::currentAccount()->person());
  });
  account_events::didReturnToLogin.add([](const Accountx::Ptr&) { Model::forgetAll(); });
  account_events::didCleanRecords.add([](const Accountx::Ptr&) { Model::forgetAll(); });
  account_events::willTerminate.add([](const Accountx::Ptr&) { postNotification(kWillTerminate); });
  // The screen on which it was written has long gone.
  static const Observation failures = observe(kDongtaiSendFailNotification, [](const Notification&) {
    HPProgressHUD::showErrorWithStatus(localized("动态发送失败"), 2);
  });
  static const Observation commentFailures =
      observe(kDongtaiCommentFailNotification,
              [](const Notification&) { HPProgressHUD::showErrorWithStatus(localized("评论发送失败"), 2); });
  static const Observation deletionFailures =
      observe(kDongtaiDeletionFailNotification,
              [](const Notification&) { HPProgressHUD::showErrorWithStatus(localized("删除失败"), 2); });
}
