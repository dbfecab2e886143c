#include "notices/announcements/affi_che_detail_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/person.h"
#include "notices/announcements/affi_che_head_view.h"
#include "notices/announcements/affiche_attachment_list.h"
#include "notices/announcements/affiche_files.h"
#include "notices/announcements/affiche_page.h"
#include "notices/common/notice_look.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "protocol/codec/records/trans_ack.h"
#include "protocol/session/session_context.h"
#include "store/items/affiche.h"
#include "store/receiving/affiche_service.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "ui_kit/web/html_body_table.h"
#include "utilities/theme.h"

namespace {

constexpr quint16 kReceiptAnswer = 32010;

SessionContext& appServer() { return SessionContext::contextWithIdentifier(kAppServerContext); }

}  // namespace

AffiCheDetailViewController::AffiCheDetailViewController(Affiche& affiCheChat) : affiCheChat_(affiCheChat) {
  session_.didHandleRecvData = [this](SessionContext&, const auto& record, quint16 cmd) {
    const auto ack = std::dynamic_pointer_cast<TransAck>(record);
    if (cmd != kReceiptAnswer || !ack || ack->transid != transid_) return;
    endReceipt();
    isReceiptTaken_ = ack->state == 0;
    showReceiptState();
  };
  session_.sendFailWithDataHandle = [this](SessionContext&, const auto&, quint16) {
    endReceipt();
    AlertViewUtil::showNetWorkToast();
  };
}

void AffiCheDetailViewController::viewDidLoad() {
  setTitle(localized("电子公告"));
  view()->setBackgroundColor(Qt::white);
  replyItem_ =
      std::make_shared<BarButtonItem>(themeImage("blue122/reply_icon"), themeImage("blue122/reply_icon_a"),
                                      [this](BarButtonItem&) { functionItemHandle(); });
  navigationItem()->setRightItem(replyItem_);
  receipts_ = StoreWatch({StoreWatch::of<Affiche>({"isReceipted"})}, [this] { showReceiptState(); });
  showReceiptState();

  const auto head = makeHead();
  const auto files = affiche_files::ofType(affiCheChat_, "afficheAttach");
  const auto list = files.isEmpty() ? nullptr : AfficheAttachmentList::withFiles(files);
  const QRectF page = notice_look::page();
  tableView_ =
      HtmlBodyTable::make(page, list ? std::max(50.0, page.height() - head->height() - list->height()) : 200);
  tableView_->setTableHeaderView(head);
  if (list) tableView_->setTableFooterView(list);
  view()->addSubview(tableView_);
  page_ = AffichePage::show(affiCheChat_, tableView_);
}

std::shared_ptr<View> AffiCheDetailViewController::makeHead() const {
  const auto head = std::make_shared<AffiCheHeadView>(QRectF(0, 0, notice_look::page().width(), 135));
  head->setTitle(affiCheChat_.title());
  head->time->setText(notice_look::timeText(affiCheChat_.logTime()));
  if (Person* sender = affiCheChat_.sender()) {
    head->name->setText(sender->name());
    const auto tap = std::make_shared<TapGestureRecognizer>();
    tap->addAction([sender](GestureRecognizer&) { router::openPersonCard(sender); });
    head->name->addGestureRecognizer(tap);
  }
  notice_look::addLine(*head, 0, head->height() - 0.5);
  return head;
}

bool AffiCheDetailViewController::holdsWork() const { return tableView_ && tableView_->holdsWork(); }

// From the page of a link one gets back to the text. After a drag, the list is in sight already.
bool AffiCheDetailViewController::sbNavShouldPopViewControllerAnimated(SBNavigationController&,
                                                                       bool animated) {
  if (tableView_->returnsToForm()) return false;
  if (!animated || !tableView_->isElsewhere()) return true;
  page_ = AffichePage::show(affiCheChat_, tableView_);
  return false;
}

void AffiCheDetailViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  appServer().addDelegate(delegateOf(this, &AffiCheDetailViewController::session_));
  notice_look::showBar(*this);
}

void AffiCheDetailViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  affiCheChat_.clearUnReadNumAndSaveIfNeed();
}

void AffiCheDetailViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  appServer().removeDelegate(delegateOf(this, &AffiCheDetailViewController::session_));
  endReceipt();
}

// An announcement that has been taken back has no sender any more.
void AffiCheDetailViewController::showReceiptState() {
  if (affiCheChat_.isReceipted()) endReceipt();  // another screen may lie above, where the answer isn't heard
  const Person* sender = affiCheChat_.sender();
  replyItem_->setEnabled(sender && sender->personId() != Accountx::currentAccount()->personId() &&
                         !affiCheChat_.isReceipted() && !isReceiptTaken_);
  // The answer has come after all.
  const auto failure = replyItem_->isEnabled() ? nullptr : failure_.lock();
  if (failure) failure->dismissWithClickedButtonIndex(0);
}

void AffiCheDetailViewController::functionItemHandle() {
  const auto alert = TQAlertView::withTitle("", localized("您确定已阅读本公告并进行回执？"), {},
                                            localized("取消"), {localized("确定")});
  alert->buttonActionHandler = [screen = weak(this)](int index) {
    if (const auto self = screen.lock(); self && index != 0) self->sendReceipt();
  };
  alert->show();
}

void AffiCheDetailViewController::sendReceipt() {
  if (transid_ != 0 || !replyItem_->isEnabled()) return;
  transid_ = AfficheService::sendAfficheReceiptWithAffiche(affiCheChat_);
  if (transid_ == 0) return;
  HPProgressHUD::show();
  patience_ = Timer::once(PendingRequest::kTimeOut, [this] {
    endReceipt();
    failure_ = AlertViewUtil::showAlertWithMessage(localized("回执发送失败，请重新发送"), localized("提示"));
  });
}

void AffiCheDetailViewController::endReceipt() {
  patience_.stop();
  if (std::exchange(transid_, 0) != 0) HPProgressHUD::dismiss();
}
