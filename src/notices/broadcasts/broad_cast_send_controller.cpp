#include "notices/broadcasts/broad_cast_send_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "api/shell.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "notices/broadcasts/broadcast_texts.h"
#include "notices/common/notice_look.h"
#include "platform/base/clock.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/items/broad_cast.h"
#include "store/receiving/session_service.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/theme.h"
#include "utilities/views.h"

namespace {

constexpr double kBar = 40, kGap = 20;
constexpr qsizetype kMostNames = 20;
const Font kFont = Font::system(16);

Person* ownPerson() { return Accountx::currentAccount()->person(); }
bool isIsolated(const Person* person) { return person->personState() & kStateNoChat; }

std::shared_ptr<Label> addCaption(View& parent, const QString& key, const QPointF& origin, double height) {
  auto label = std::make_shared<Label>();
  label->setFont(kFont);
  label->setTextColor(notice_look::kCaption);
  label->setText(localized(key));
  label->sizeToFit();
  label->setFrame({origin, QSizeF(label->width(), height)});
  parent.addSubview(label);
  return label;
}

std::shared_ptr<View> addBox(View& parent, double top, double height) {
  auto box = std::make_shared<View>(QRectF(-0.5, top, notice_look::page().width() + 1, height));
  box->setBackgroundColor(Qt::white);
  box->setBorder(0.5, notice_look::kLine);
  parent.addSubview(box);
  return box;
}

BroadCast* store(const QString& content, const QList<Person*>& partners, double time, qint16 state,
                 int unread, SaveContext& save) {
  auto* item = save.create<BroadCast>();
  item->setSender(save.take(ownPerson()));
  QList<Person*> receivers;
  for (const Person* person : partners) {
    if (Person* stored = save.take(person)) receivers.append(stored);
  }
  item->setPartners(receivers);
  item->setContent(content);
  item->setLogTime(time);
  item->setState(state);
  item->setUnReadNum(unread);
  RecentChat::createWithChat(item, save);
  return item;
}

}  // namespace

void BroadCastSendController::viewDidLoad() {
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("send"), [this](BarButtonItem&) { confirmSend(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button(), key_buttons::Text::kLong);
  contentTextView_ = std::make_shared<UIPlaceHolderTextView>();
  contentTextView_->setFont(kFont);
  broadCast_ ? initReplyBroadcastView() : initNewBroadcastView();
  if (broadCast_) {
    if (broadCast_->sender()) partnerArray_.append(broadCast_->sender());
    contentTextView_->setText(broadcast_texts::quote(*broadCast_));
    contentTextView_->setContentOffset({});  // the answer goes above the quote
    quote_ = contentTextView_->text();
  }
  setPartnerArray(partnerArray_);
  picking_.didFinishSelect = [this](YWSelectedManager&, const QList<Person*>& persons) {
    setPartnerArray(persons);
    way_back::popTo(*this);
    return true;
  };
}

void BroadCastSendController::initNewBroadcastView() {
  const QRectF page = notice_look::page();
  view()->setBackgroundColor(white(245 / 255.0));
  view()->setClipsToBounds(true);
  const auto bar = addBox(*view(), kGap, kBar);
  addPartners(*bar, 12, 55);
  const Image plus = themeImage("blue122/add_icon");
  const auto add =
      std::make_shared<Button>(QRectF(page.width() - 55 + (kBar - plus.size().width()) / 2, 0, kBar, kBar));
  add->setImage(plus);
  add->addAction(ControlEvent::kTouchUpInside, [this](Control&) { broadCastRightViewClick(); });
  bar->addSubview(add);

  const double top = bar->frame().bottom() + kGap;
  sendTextBaseView_ = addBox(*view(), top, page.height() - top - kGap);
  contentTextView_->setFrame(sendTextBaseView_->bounds());
  contentTextView_->setPlaceHolder(localized("内容"));
  contentTextView_->setPlaceHolderColor(notice_look::kCaption);
  contentTextView_->setTextInsets({8, 8, 8, 8});
  sendTextBaseView_->addSubview(contentTextView_);
}

void BroadCastSendController::initReplyBroadcastView() {
  view()->setBackgroundColor(Qt::white);
  addPartners(*view(), 14, 0);
  notice_look::addLine(*view(), 14, kBar);
  const auto caption =
      addCaption(*view(), "content", {14, kBar + 0.5 + kGap - kFont.lineHeight() / 2}, kFont.lineHeight());
  contentTextView_->setFrame(notice_look::page().adjusted(0, caption->frame().bottom() + 10, 0, 0));
  contentTextView_->setTextInsets({9, 8, 9, 8});
  view()->addSubview(contentTextView_);
}

void BroadCastSendController::addPartners(View& parent, double left, double rightMargin) {
  const double from = addCaption(parent, "接收者：", {left, 0}, kBar)->frame().right();
  partnerTextField_ =
      std::make_shared<Label>(QRectF(from, 0, notice_look::page().width() - from - rightMargin, kBar));
  partnerTextField_->setFont(kFont);
  partnerTextField_->setTextColor(Qt::black);
  partnerTextField_->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { partnersPressed(); });
  partnerTextField_->addGestureRecognizer(tap);
  parent.addSubview(partnerTextField_);
}

void BroadCastSendController::setPartnerArray(const QList<Person*>& persons) {
  partnerArray_ = persons;
  partnerArray_.removeAll(ownPerson());
  if (partnerTextField_)
    partnerTextField_->setText("  " + Person::getComponentsOfArray(partnerArray_, "name", ";"));
}

bool BroadCastSendController::holdsWork() const {
  if (!broadCast_ && !partnerArray_.isEmpty()) return true;
  return contentTextView_ && !contentTextView_->text().isEmpty() && contentTextView_->text() != quote_;
}

// Who writes may only want to be rid of what the input method proposes, or has touched the mouse.
bool BroadCastSendController::keyPressed(const QKeyEvent& event) {
  return (key_buttons::leadsBack(event) && holdsWork()) || ViewController::keyPressed(event);
}

void BroadCastSendController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  keyboardShown_ = observe(keyboard::kWillShow, [this](const Notification& notice) {
    views::mimicKeyboardAnimations([&] { fitTextAbove(keyboard::frame(notice).height()); });
  });
  keyboardHidden_ = observe(keyboard::kWillHide, [this](const Notification&) { fitTextAbove(0); });
  contentTextView_->setSelection(contentSelectedRange_);
  contentTextView_->becomeFirstResponder();
}

void BroadCastSendController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  contentSelectedRange_ = contentTextView_->selection();
  keyboardShown_.end();
  keyboardHidden_.end();
}

void BroadCastSendController::fitTextAbove(double keyboardHeight) {
  View& outer = sendTextBaseView_ ? *sendTextBaseView_ : *contentTextView_;
  QRectF frame = outer.frame();
  frame.setBottom(notice_look::page().height() - keyboardHeight - (sendTextBaseView_ ? kGap : 0));
  outer.setFrame(frame);
  if (sendTextBaseView_) contentTextView_->setFrame(sendTextBaseView_->bounds());
}

void BroadCastSendController::broadCastRightViewClick() {
  router::pickContacts({.delegate = delegateOf(this, &BroadCastSendController::picking_),
                        .title = localized("选择联系人"),
                        .ignoreObjs = {ownPerson()},
                        .selectedObjs = partnerArray_});
}

void BroadCastSendController::partnersPressed() {
  if (partnerArray_.isEmpty()) return;
  const auto list = router::openPersons.make(partnerArray_);
  list->setTitle(localized("接收人列表"));
  router::push(list);
}

QList<Person*> BroadCastSendController::firbidArray() const {
  QList<Person*> barred;
  std::ranges::copy_if(partnerArray_, std::back_inserter(barred), isIsolated);
  return barred;
}

// Null when nothing stands against sending.
QString BroadCastSendController::objection() const {
  if (partnerArray_.isEmpty()) return localized("pleaseAddPartner");
  if (contentTextView_->text().isEmpty()) return localized("pleaseWriteBroadCast");
  if (isIsolated(ownPerson())) return localized("chatSelfFirbid");
  const QList<Person*> barred = firbidArray();
  return barred.size() == partnerArray_.size() ? broadcast_texts::refusal(barred, kMostNames) : QString();
}

void BroadCastSendController::confirmSend() {
  if (isSent_ || !ownPerson() || !PendingRequest::checkNetwork()) return;
  if (const QString text = objection(); !text.isNull()) {
    AlertViewUtil::showAlertNoTitle(text);
    return;
  }
  const QList<Person*> barred = firbidArray();
  const QString text = contentTextView_->text();
  const double now = Clock::shared().since1970() - kSecondsFrom1970To2001;
  BroadCast *notice = nullptr, *outgoing = nullptr;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    if (!barred.isEmpty()) {
      notice = store(broadcast_texts::isolationNotice(barred, text), {ownPerson()}, now + 0.1,
                     kChatStateRecv | kChatStateSucc, 1, save);
    }
    outgoing = store(text, partnerArray_, now, kChatStateRecv | kChatStateNO, 0, save);
  });
  if (!result.saved) {  // the text stays, for another try
    AlertViewUtil::showAlertNoTitle(localized("发送失败"));
    return;
  }
  isSent_ = true;
  if (notice) {
    SessionService::alertSound();
    Shell::shared()->postMessageOfBaseChat(*inMain(notice), 3);
  }
  CommManager::sendBaseChat(inMain(outgoing));
  way_back::pop(*this);
}
