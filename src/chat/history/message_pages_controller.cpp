#include "chat/history/message_pages_controller.h"

#include "chat/screen/history_clearing.h"
#include "chat/screen/rows/chat_view.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <algorithm>
#include <QKeyEvent>

void MessagePagesController::viewDidLoad() {
  ViewController::viewDidLoad();
  const Phone& phone = Phone::shared();
  const double width = phone.size.width();
  const double barTop = phone.applicationFrame().height() - phone.navigationBarHeight - phone.toolBarHeight;
  view()->setFrame({0, 0, width, barTop + phone.toolBarHeight});
  view()->setBackgroundColor(Qt::white);
  chatView_ = std::make_shared<ChatView>(QRectF(0, 0, width, barTop));
  view()->addSubview(chatView_);

  bar_ = std::make_shared<View>(QRectF(0, barTop, width, phone.toolBarHeight));
  const auto line = std::make_shared<View>(QRectF(0, 0, width, 0.5));
  line->setBackgroundColor(white(195 / 255.0));
  bar_->addSubview(line);
  view()->addSubview(bar_);
  for (const Turn each : {kFirst, kPrevious, kNext, kLast}) {
    buttons_[each] = addButton(each + 1, 10 + 50 * each, 40, [this, each] { turn(each); });
    buttons_[each]->setTakesEveryClick(true);
  }
  historyCleared_ = observe(kHistoryClearNotification, [this](const Notification& notification) {
    if (notification.object.value<BaseChat*>() != singleOrGroupChat_) return;
    pages_ = {};
    showPage();
  });
  midnight_ = observe(kApplicationSignificantTimeChangeNotification,
                      [this](const Notification&) { chatView_->reloadData(); });
}

std::shared_ptr<Button> MessagePagesController::addButton(int picture, double x, double width,
                                                          std::function<void()> action) {
  const QString name = QString("bottombar_record_%1").arg(picture);
  const Image image = images::pngImageNamed("blue122/" + name);
  auto button = std::make_shared<Button>(QRectF(x * bar_->width() / 320, 6, width, 32));
  button->setImage(image);
  button->setImage(themeImage(name + 'a'), Control::kHighlighted);
  button->setImage(image.tinted(palette::track()), Control::kDisabled);
  button->addAction(ControlEvent::kTouchUpInside,
                    [screen = weak(this), action = std::move(action)](Control&) {
                      if (const auto alive = screen.lock()) action();
                    });
  bar_->addSubview(button);
  return button;
}

void MessagePagesController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  ChatTableViewCell::setDelegate(delegateOf(this, &MessagePagesController::cellAnswers_));
}

void MessagePagesController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  // The screen that comes may have taken the cells over already.
  if (ChatTableViewCell::delegate().lock().get() == &cellAnswers_) ChatTableViewCell::setDelegate({});
}

bool MessagePagesController::keyPressed(const QKeyEvent& event) {
  constexpr std::array kKeys{Qt::Key_Home, Qt::Key_Left, Qt::Key_Right, Qt::Key_End};
  if (const auto* found = std::ranges::find(kKeys, event.key()); found != kKeys.end()) {
    const auto wanted = Turn(found - kKeys.begin());
    if (button(wanted).isEnabled()) {
      turn(wanted);
    } else if (wanted == kFirst) {
      chatView_->setContentOffset({});
    } else if (wanted == kLast) {
      scrollToEnd();
    }
    return true;
  }
  if (event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown)
    return ViewController::keyPressed(event);
  chatView_->scrollByPage(event.key() == Qt::Key_PageUp);
  return true;
}

void MessagePagesController::reloadAvatars() {
  if (isViewLoaded()) chatView_->updateSenders();
}

// Reading goes on where the page before has left off.
void MessagePagesController::turn(Turn turn) {
  constexpr std::array kTurns{&MessagePages::first, &MessagePages::previous, &MessagePages::next,
                              &MessagePages::last};
  (pages_.*kTurns[turn])();
  showPage();
  if (turn <= kPrevious) return scrollToEnd();
  chatView_->setContentOffset({});
}

QString MessagePagesController::name() const {
  if (singleOrGroupChat_->kind() != kRecentSingleChat) return localized("chatChatLog");
  const Person* partner = singleOrGroupChat_->partners().value(0);
  return partner ? partner->name() : QString();
}

void MessagePagesController::showPage() {
  setTitle(name() + QString("(%1/%2)").arg(pages_.number()).arg(pages_.total()));
  for (const Turn each : {kFirst, kPrevious, kNext, kLast}) {
    button(each).setEnabled(each <= kPrevious ? pages_.number() > 1 : pages_.number() < pages_.total());
  }
  chatView_->chatArray = pages_.messages();
  chatView_->reloadDataAndCache();
}

void MessagePagesController::scrollToEnd() {
  chatView_->setContentOffset(chatView_->restingOffset({0, chatView_->contentSize().height()}));
}

void MessagePagesController::renewPage(const std::function<int(BaseChat* read)>& around) {
  ChatView& table = *chatView_;
  const auto visible = table.indexPathsForVisibleRows();
  BaseChat* const lowest = visible.empty() ? nullptr : table.chatArray.value(visible.back().row);
  const double end = lowest ? table.rectForRow(visible.back()).bottom() - table.contentOffset().y() : 0;
  const int row = around(lowest);
  if (row < 0) pages_.last();
  showPage();
  if (row < 0) return scrollToEnd();
  table.setContentOffset(table.restingOffset({0, table.rectForRow({0, row}).bottom() - end}));
}
