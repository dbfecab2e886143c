#include "notices/broadcasts/broad_cast_detail_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/person.h"
#include "notices/broadcasts/broad_cast_send_controller.h"
#include "notices/broadcasts/broadcast_texts.h"
#include "notices/common/notice_look.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/device/web/web_view.h"
#include "platform/views/bars/navigation_item.h"
#include "store/conversations/chat_state.h"
#include "store/items/broad_cast.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/status/badge_label.h"
#include "ui_kit/status/pending_request.h"

void BroadCastDetailController::viewDidLoad() {
  setTitle(localized("readBroadCast"));
  view()->setBackgroundColor(Qt::white);
  Person* sender = broadCast_.sender();
  const auto from = addRow(0, 2, localized("发  送  者："), sender ? sender->name() : QString());
  from->delegate = delegateOf(this, &BroadCastDetailController::senderTaps_);
  if (sender) senderTaps_.broadCastTextViewClick = [sender](Button&) { router::openPersonCard(sender); };
  const bool hasFailed = broadCast_.state() & kChatStateFail;
  const auto time = addRow(1, from->frame().bottom(), localized("sendTime") + "：",
                           hasFailed ? localized("发送失败") : notice_look::timeText(broadCast_.logTime()));
  if (hasFailed) time->textView->setTitleColor(BadgeLabel::color());

  contentTextView_ =
      std::make_shared<WebView>(notice_look::page().adjusted(0, time->frame().bottom() + 2, 0, 0));
  view()->addSubview(contentTextView_);
  contentTextView_->loadHtmlOnArrival(broadcast_texts::page(broadCast_.content(), searchText_));

  if (!sender || sender->personId() == Accountx::currentAccount()->personId()) return;
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("sendBack"), [this](BarButtonItem&) { sendBack(); }));
}

std::shared_ptr<BroadCastTextField> BroadCastDetailController::addRow(int type, double top,
                                                                      const QString& caption,
                                                                      const QString& value) {
  auto row = std::make_shared<BroadCastTextField>(type, QRectF(10, top, notice_look::page().width() - 20, 44),
                                                  85, false, false);
  row->setLeftViewText(caption);
  row->leftView->setTextColor(notice_look::kCaption);
  row->setText(value);
  view()->addSubview(row);
  notice_look::addLine(*view(), 10, row->frame().bottom());
  return row;
}

void BroadCastDetailController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  notice_look::showBar(*this);
}

void BroadCastDetailController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  broadCast_.clearUnReadNumAndSaveIfNeed();
}

void BroadCastDetailController::sendBack() {
  if (!PendingRequest::checkNetwork()) return;
  const auto screen = std::make_shared<BroadCastSendController>(&broadCast_);
  screen->setTitle(localized("sendBackBroadCast"));
  router::push(screen);
}
