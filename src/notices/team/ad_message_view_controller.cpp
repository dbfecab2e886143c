#include "notices/team/ad_message_view_controller.h"

#include "api/router.h"
#include "notices/common/notice_look.h"
#include "notices/team/ad_bottom_loading_view.h"
#include "notices/team/ad_link.h"
#include "notices/team/ad_loading_view.h"
#include "notices/team/ad_message_data_source.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/recent_chat.h"
#include "utilities/files.h"
#include "utilities/images.h"

namespace {

void clearUnread() {
  accountStore().save([](SaveContext& save) {
    auto* row = save.first<RecentChat>({"type = %d", kRecentService});
    if (!row) return;
    row->setUnReadNum(0);
    if (row->chat()) row->chat()->setUnReadNum(0);
  });
}

}  // namespace

void AdMessageViewController::viewDidLoad() {
  setTitle(localized("YW团队"));
  navigationItem()->setBackItem(std::make_shared<BarButtonItem>(localized("消息"), nullptr));
  view()->setBackgroundColor(white(246 / 255.0));
  tableView_ = std::make_shared<TableView>(notice_look::page());
  tableView_->setSeparatorStyle(SeparatorStyle::kNone);
  tableView_->setAllowsSelection(false);
  tableView_->setBackgroundColor(Qt::white);
  dataSource_ = AdMessageDataSource::withTableView(tableView_);
  events_.heightForRow = [this](TableView&, IndexPath path) {
    const auto model = dataSource_->modelAt(path.row);
    return model ? model->cellHeight() : 0;
  };
  events_.didScroll = events_.willBeginDragging = [this](ScrollView&) { askForOlder(); };
  tableView_->setDelegate(delegateOf(this, &AdMessageViewController::events_));
  hasMoreMessage_ = dataSource_->loadOlder() == AdMessageDataSource::kPage;
  dataSource_->scrollToBottom(false);
  view()->addSubview(tableView_);
  tLoadingView_ = std::make_shared<AdLoadingView>(QRectF(0, 10, tableView_->width(), 40));
  clearUnread();
  updateBackgroundImg();
}

void AdMessageViewController::updateBackgroundImg() {
  const auto* background = accountStore().main().first<ChatBackground>("isForAll = YES");
  if (!background) return;
  const auto picture = std::make_shared<ImageView>(tableView_->bounds());
  picture->setContentMode(ContentMode::kAspectFill);
  picture->setImage(background->official() ? images::pngImageNamed(background->path())
                                           : images::cacheImageAndWaitWithIdentifier(
                                                 files::fullPathOfFile(background->path()), {}));
  tableView_->setBackgroundView(picture);
}

void AdMessageViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  links_ = observe(kPleaseReDirectToUrlNotify, [](const Notification& notice) {
    runOnMain([link = notice.object.toMap()] {
      router::openTitledWebPage(link["url"].toString(), link["title"].toString(), link["showtitle"].toBool());
    });
  });
}

void AdMessageViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  clearUnread();
}

void AdMessageViewController::viewDidDisappear(bool animated) {
  ViewController::viewDidDisappear(animated);
  links_.end();
}

void AdMessageViewController::askForOlder() {
  if (tableView_->contentOffset().y() >= 0 || !hasMoreMessage_ || loading_.isRunning()) return;
  view()->addSubview(tLoadingView_);
  tLoadingView_->activityView->startAnimating();
  loading_ = Timer::once(1, [this] { delayLoadingOldMessage(); });
}

void AdMessageViewController::delayLoadingOldMessage() {
  hasMoreMessage_ = false;  // the table may move meanwhile
  hasMoreMessage_ = dataSource_->loadOlder() == AdMessageDataSource::kPage;
  tLoadingView_->activityView->stopAnimating();
  tLoadingView_->removeFromSuperview();
}

void AdMessageViewController::showBottomLoadingView() {
  ++loadingViewShowCount_;
  if (!bLoadingView_) {
    const QSizeF page = view()->bounds().size();
    bLoadingView_ = std::make_shared<AdBottomLoadingView>(QRectF(0, page.height() - 80, page.width(), 40));
  }
  view()->addSubview(bLoadingView_);
  bLoadingView_->activityView->startAnimating();
}

void AdMessageViewController::hideBottomLoadingView() {
  if (loadingViewShowCount_ == 0 || --loadingViewShowCount_ > 0) return;
  bLoadingView_->activityView->stopAnimating();
  bLoadingView_->removeFromSuperview();
}
