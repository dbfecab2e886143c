#include "api/shell.h"
#include "api/singleton_object.h"
#include "chat/input/input_bar.h"
#include "chat/screen/actions/chat_photos.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_unread_marks.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/base/clock.h"
#include "platform/views/text/label.h"
#include "store/conversations/base_chat.h"
#include "store/receiving/un_recv_message_list.h"
#include "utilities/geometry.h"

#include <cmath>

namespace {

// So many rows are measured in one go: the screen answers in between.
constexpr int kMostAtOnce = 100, kMostNewAtOnce = 20;

}  // namespace

void ChatViewController::answerFeed() {
  feedAnswers_.didAddChats = [this](const QList<BaseChat*>& chats) {
    const bool isWaiting = !arrived_.isEmpty();
    arrived_ += chats;
    if (!isWaiting) addNewRecords();
  };
  feedAnswers_.didFillGap = [this](const QList<BaseChat*>& chats) {
    const bool follows = chatView_->followsNewest();
    chatView_->insertRecords(chats);
    if (!isFromYWDataLine_) unreadMarks_->didFillGap(int(chats.size()));
    setChatViewY();
    if (follows) chatView_->scrollTobuttom(false);
  };
  feedAnswers_.didChangeState = [this](BaseChat& chat) {
    // With the server's time the row may have become higher.
    const bool follows = chatView_->followsNewest();
    chatView_->updateWithChat(chat);
    setChatViewY();
    if (follows) chatView_->scrollTobuttom(true);
  };
  feedAnswers_.didChangeFileState = [this](BaseChat& chat) { chatView_->updateFileDownUploadProgress(chat); };
  feedAnswers_.didLoadOlder = [this](const QList<BaseChat*>& older) { showFetchResult(older); };
  feedAnswers_.didChangeContent = [this] { judgeSoon(); };
  tableAnswers_.chatViewDidScrolled = [this](ChatView&) { chatViewDidScrolled(); };
  tableAnswers_.willShowChat = [this](BaseChat& chat) {
    if (atInfoAlertView_ && !atInfoAlertView_->isHidden() && atInfoAlertView_->scrollToChat == &chat) {
      hideYWAtAlertView(true);
    }
  };
  tableAnswers_.chatViewDidAddChat = [this](ChatView&, BaseChat& chat, bool isScrollingToBottom) {
    if (!isFromYWDataLine_) unreadMarks_->didAddChat(chat, isScrollingToBottom);
  };
  bannerAnswers_.hideYWAtAlertView = [this](YWAtInfoAlertView&, bool isPressCloseView) {
    hideYWAtAlertView(isPressCloseView);
  };
}

void ChatViewController::queryRecordAndReloadTableViewWhenInit() {
  const qint64 unread =
      singleOrGroupChat_->unReadNum() + UnRecvMessageList::unReadNumWithChat(singleOrGroupChat_);
  unreadMarks_ = ChatUnreadMarks::withTable(chatView_, int(unread));
  unreadMarks_->wantsFirstUnread = [this] {
    isNewChatLocation_ = true;
    goOnToTarget();
  };
  unreadMarks_->setBarTop(frame::minY(*inputBar_));
  unreadMarks_->setTopMarkY(15);

  feed_ = ChatFeed::withChat(*singleOrGroupChat_, isFromYWDataLine_);
  feed_->delegate = delegateOf(this, &ChatViewController::feedAnswers_);
  const auto newest = feed_->loadNewest();
  chatView_->chatArray = QList<BaseChat*>(newest.crbegin(), newest.crend());
  chatView_->reloadData();
  if (newest.size() == ChatFeed::kPage) chatView_->showLoadingView();
  if (topDescLabel_) topDescLabel_->setHidden(!newest.isEmpty());
}

void ChatViewController::cleanRecord() {
  if (!isViewLoaded()) return;
  arrived_.clear();
  actions_->stopPlay();
  chatView_->chatArray.clear();
  chatView_->hideLoadingView();
  chatView_->reloadDataAndCache();
  queryRecordAndReloadTableViewWhenInit();
  setChatViewY();
}

// New messages.

void ChatViewController::addNewRecords() {
  const auto chats = arrived_.first(std::min(kMostNewAtOnce, int(arrived_.size())));
  for (BaseChat* chat : chats) {
    if (type_ == kSingleChat && chat->isAutoReplay()) chatView_->showButtonSet.insert(chat);
  }
  if (std::ranges::any_of(chats, [](const BaseChat* chat) { return ChatView::isNotice(*chat); })) {
    updateNavigationTitleView();  // it may tell of new members
  }
  if (topDescLabel_) topDescLabel_->setHidden(true);
  // Whoever is on the way up isn't taken down again.
  if (chatView_->isDragging() || chatView_->isDecelerating()) chatView_->lastChatShow();
  for (BaseChat* chat : chats) chatView_->addNewRecord(*chat);
  arrived_.remove(0, chats.size());
  if (arrived_.isEmpty()) return;
  runOnMain([screen = weak(this)] {
    if (const auto kept = screen.lock()) kept->addNewRecords();
  });
}

void ChatViewController::recvServerTimeNotify(BaseChat& sent) {
  const QVariant sendDate = SingletonObject::sendDateDic().take(sent.objectID().uri());
  // What took long on its way says nothing about the clocks.
  constexpr double kPrompt = 2;
  const double present = Clock::shared().since1970() - kSecondsFrom1970To2001;
  if (sendDate.isValid() && present - sendDate.toDouble() < kPrompt) {
    SingletonObject::setDiffValue(qint64(std::floor(sent.logTime()) - sendDate.toDouble()));
  }
  if (chatView_->indexOf(&sent) < 0) return;
  chatView_->clearAndReloadBaseChat(sent);
  setChatViewY();
}

// Older messages.

void ChatViewController::chatViewDidScrolled() {
  if (unreadMarks_) unreadMarks_->didScroll(feed_->isLoading());
  if (!mayLoadOlder_ || feed_->isLoading() || !chatView_->loadingViewShowing()) return;
  // Whoever reads upwards finds the next page there already.
  const bool isReading = chatView_->isDragging() || chatView_->isDecelerating();
  const double near = isReading ? chatView_->height() : 0;
  if (chatView_->contentOffset().y() <= near) feed_->loadOlder();
}

void ChatViewController::showFetchResult(const QList<BaseChat*>& newestFirst) {
  chatView_->showOlderRecords(newestFirst);
  if (!feed_->hasOlder()) chatView_->hideLoadingView();
  if (!newestFirst.isEmpty()) return goOnToTarget();
  // There is no more to be had, whatever the server has announced.
  target_ = nullptr;
  if (isNewChatLocation_) jumpToTarget();
}

void ChatViewController::scrollToChat(BaseChat* chat) {
  target_ = chat;
  goOnToTarget();
}

void ChatViewController::goOnToTarget() {
  if (!target_ && !isNewChatLocation_) return;
  const int count = int(chatView_->chatArray.size());
  const int missing = target_ ? feed_->distanceTo(*target_) : unreadMarks_->firstUnreadFromEnd() - count;
  if (missing > 0 && feed_->hasOlder()) return feed_->loadOlder(std::min(missing, kMostAtOnce));
  jumpToTarget();
}

void ChatViewController::jumpToTarget() {
  const int count = int(chatView_->chatArray.size());
  chatView_->scrollToRecord(target_ ? chatView_->indexOf(target_)
                                    : std::max(count - unreadMarks_->firstUnreadFromEnd(), 0));
  target_ = nullptr;
  isNewChatLocation_ = false;
}

// What has been seen.

bool ChatViewController::isLookedAt() const {
  return isOnTop_ && !actions_->photos().isOpen() && Shell::shared()->isActive();
}

// The newest message needs a moment to come into view.
void ChatViewController::judgeSoon() {
  if (!judging_.isRunning()) judging_ = Timer::once(0.5, [this] { judgeWhatHasCome(); });
}

void ChatViewController::judgeWhatHasCome() {
  // A chat that was opened empty may have missed what lies above its first message.
  if (mayLoadOlder_ && !chatView_->loadingViewShowing() && feed_->hasOlder()) {
    chatView_->showLoadingView();
    chatViewDidScrolled();
  }
  if (!isLookedAt()) return;
  singleOrGroupChat_->readWhileOpen();
  if (type_ != kSingleChat) updateAtInfoAlertView();
}

void ChatViewController::updateAtInfoAlertView() {
  const auto mentions = feed_->mentions();
  const auto rows = chatView_->indexPathsForVisibleRows();
  const bool areAllShown = std::ranges::all_of(mentions, [&](BaseChat* chat) {
    const IndexPath path{0, chatView_->indexOf(chat)};
    return std::ranges::find(rows, path) != rows.end();
  });
  if (areAllShown) feed_->clearMentions();
  atInfoAlertView_->scrollToChat = areAllShown ? nullptr : mentions.last();
  atInfoAlertView_->setChat(areAllShown ? nullptr : mentions.first());
  unreadMarks_->setTopMarkY(atInfoAlertView_->isHidden() ? 15 : 50);
}

void ChatViewController::hideYWAtAlertView(bool isPressCloseView) {
  BaseChat* const chat = std::exchange(atInfoAlertView_->scrollToChat, nullptr);
  atInfoAlertView_->setHidden(true);
  unreadMarks_->setTopMarkY(15);
  feed_->clearMentions();
  if (!isPressCloseView && chat) scrollToChat(chat);
}
