#include "chat/screen/chat_messages.h"

#include "api/requests/comm_manager.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_unread_marks.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "platform/base/clock.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/receiving/un_recv_message_list.h"
#include "transfer/file_translation.h"
#include "utilities/geometry.h"

#include <cmath>

namespace {

// So many rows are measured in one go: the screen answers in between.
constexpr int kMostAtOnce = 100, kMostNewAtOnce = 20;

}  // namespace

ChatMessages::ChatMessages(ChatViewController& screen, Parts parts)
    : screen_(screen),
      parts_(std::move(parts)),
      chat_(*screen.singleOrGroupChat()),
      chatView_(screen.chatView()),
      target_(parts_.target) {}

ChatMessages::~ChatMessages() = default;

std::shared_ptr<ChatMessages> ChatMessages::inScreen(ChatViewController& screen, pChatViewDelegate& table,
                                                     Parts parts) {
  const std::shared_ptr<ChatMessages> made(new ChatMessages(screen, std::move(parts)));
  made->answerFeed();
  made->answer(table);
  if (made->parts_.isFromYWDataLine) made->loadDescription();
  made->queryRecordAndReloadTableViewWhenInit();
  made->loadMentionStrip();
  return made;
}

void ChatMessages::loadDescription() {
  const Font font = Font::system(14);
  topDescLabel_ = std::make_shared<Label>(QRectF(10, 20, chatView_->width() - 20, font.lineHeight() + 4));
  topDescLabel_->setFont(font);
  topDescLabel_->setText("我的电脑能够实现手机和电脑间的数据互传");
  topDescLabel_->setTextColor(Qt::white);
  topDescLabel_->setAlignment(TextAlignment::kCenter);
  topDescLabel_->setBackgroundColor(white(0, 0.26));
  topDescLabel_->setCornerRadius(topDescLabel_->height() / 2);
  chatView_->addSubview(topDescLabel_);
}

void ChatMessages::loadMentionStrip() {
  atInfoAlertView_ =
      std::make_shared<YWAtInfoAlertView>(QRectF(0, 0, chatView_->width(), YWAtInfoAlertView::kHeight));
  atInfoAlertView_->delegate = delegateOf(this, &ChatMessages::bannerAnswers_);
  chatView_->superview()->addSubview(atInfoAlertView_);
}

void ChatMessages::answerFeed() {
  feedAnswers_.didAddChats = [this](const QList<BaseChat*>& chats) {
    const bool isWaiting = !arrived_.isEmpty();
    arrived_ += chats;
    if (!isWaiting) addNewRecords();
  };
  feedAnswers_.didFillGap = [this](const QList<BaseChat*>& chats) {
    const bool follows = chatView_->followsNewest();
    chatView_->insertRecords(chats);
    if (!parts_.isFromYWDataLine) tellOfLate(chats);
    parts_.didMove();
    if (follows) chatView_->scrollTobuttom(false);
  };
  feedAnswers_.didChangeState = [this](BaseChat& chat) {
    // With the server's time the row may have become higher.
    const bool follows = chatView_->followsNewest();
    chatView_->updateWithChat(chat);
    parts_.didMove();
    if (follows) chatView_->scrollTobuttom(true);
  };
  feedAnswers_.didChangeFileState = [this](BaseChat& chat) { chatView_->updateFileDownUploadProgress(chat); };
  feedAnswers_.didLoadOlder = [this](const QList<BaseChat*>& older) { showFetchResult(older); };
  feedAnswers_.didChangeContent = [this] { judgeSoon(); };
  bannerAnswers_.hideYWAtAlertView = [this](YWAtInfoAlertView&, bool isPressCloseView) {
    hideYWAtAlertView(isPressCloseView);
  };
  observations_.push_back(observe(kChatRecvServerTimeNotification, [this](const Notification& notice) {
    if (auto* sent = notice.object.value<BaseChat*>()) recvServerTimeNotify(*sent);
  }));
  for (const QString& back :
       {kApplicationDidBecomeActiveNotification, kApplicationDidComeToFrontNotification})
    observations_.push_back(observe(back, [this](const Notification&) { judgeSoon(); }));
}

void ChatMessages::answer(pChatViewDelegate& table) {
  table.chatViewDidScrolled = [this](ChatView&) { chatViewDidScrolled(); };
  table.willShowChat = [this](BaseChat& chat) {
    if (atInfoAlertView_ && !atInfoAlertView_->isHidden() && atInfoAlertView_->scrollToChat == &chat &&
        chatView_->isInView(chat)) {
      hideYWAtAlertView(true);
    }
  };
  table.chatViewDidResizeRow = [this] {
    parts_.didMove();
    unreadMarks_->didResizeRow();
  };
  table.chatViewDidAddChat = [this](BaseChat& chat) {
    // Whoever writes meanwhile reads below.
    if (bubble_layout::isWrittenHere(chat) && !ChatView::isNotice(chat)) {
      target_ = nullptr;
      isNewChatLocation_ = false;
      unreadMarks_->hideTopMark();
    }
    if (!parts_.isFromYWDataLine) unreadMarks_->didAddChat();
  };
}

void ChatMessages::screenWillAppear() {
  // Screens above may have deleted messages. A row without its message would still offer to send it.
  if (chatView_->chatArray.removeIf([](const BaseChat* message) { return message->isGone(); }) > 0) {
    chatView_->reloadDataAndCache();
    parts_.didMove();
    if (chatView_->chatArray.isEmpty()) reload();
  }
  // They may have played voice notes, too.
  for (const auto& row : chatView_->visibleCells()) {
    auto* cell = dynamic_cast<ChatTableViewCell*>(row.get());
    const BaseChat* message = cell ? cell->chatRecord() : nullptr;
    const FileTranslation* file = message ? message->fileTranslations().value(0) : nullptr;
    if (file && file->type() == "amr" && !file->unRead()) cell->showAudioUnread(false);
  }
}

void ChatMessages::screenDidAppear() {
  isOnTop_ = true;
  judgeSoon();
  feed_->stopWaiting();
  if (!feed_->hasOlder()) chatView_->hideLoadingView();
  mayLoadOlder_ = true;
  if (target_) return goOnToTarget();
  unreadMarks_->showTopMark();
  markMissed();
}

void ChatMessages::screenWillDisappear(bool isForGood) {
  isOnTop_ = false;
  if (!isForGood) return;
  if (!atInfoAlertView_->isHidden()) hideYWAtAlertView(true);
  feed_->delegate.reset();
}

void ChatMessages::setBarTop(double y) {
  unreadMarks_->setBarTop(y);
  // What they tell of may have come into view.
  unreadMarks_->didScroll();
  if (!atInfoAlertView_->isHidden()) judgeSoon();
}

void ChatMessages::queryRecordAndReloadTableViewWhenInit() {
  feed_ = ChatFeed::withChat(chat_, parts_.isFromYWDataLine);
  feed_->delegate = delegateOf(this, &ChatMessages::feedAnswers_);
  newestAtOpening_ = chat_.recvSid();
  const auto newest = feed_->loadNewest();
  unreadInGaps_ = feed_->unreadInGaps();
  chatView_->chatArray = QList<BaseChat*>(newest.crbegin(), newest.crend());
  unreadMarks_ = std::make_unique<ChatUnreadMarks>(*chatView_, [this] {
    isNewChatLocation_ = true;
    goOnToTarget();
  });
  unreadMarks_->setBarTop(frame::minY(*screen_.inputBar()));

  chatView_->reloadData();
  if (newest.size() == ChatFeed::kPage) chatView_->showLoadingView();
  if (topDescLabel_) topDescLabel_->setHidden(!newest.isEmpty());
}

void ChatMessages::reload() {
  arrived_.clear();
  chatView_->chatArray.clear();
  chatView_->hideLoadingView();
  chatView_->reloadDataAndCache();
  queryRecordAndReloadTableViewWhenInit();
  parts_.didMove();
  chatView_->scrollTobuttom(false);
}

// New messages.

void ChatMessages::addNewRecords() {
  const auto chats = arrived_.first(std::min(kMostNewAtOnce, int(arrived_.size())));
  for (BaseChat* chat : chats) {
    if (chat_.kind() == kRecentSingleChat && chat->isAutoReplay()) chatView_->showButtonSet.insert(chat);
  }
  if (topDescLabel_) topDescLabel_->setHidden(true);
  // Whoever is on the way up isn't taken down again.
  if (chatView_->isDragging() || chatView_->isDecelerating()) chatView_->lastChatShow();
  for (BaseChat* chat : chats) chatView_->addNewRecord(*chat);
  arrived_.remove(0, chats.size());
  if (arrived_.isEmpty()) return;
  runOnMain([messages = weak_from_this()] {
    if (const auto kept = messages.lock()) kept->addNewRecords();
  });
}

void ChatMessages::recvServerTimeNotify(BaseChat& sent) {
  const QVariant sendDate = SingletonObject::sendDateDic().take(sent.objectID().uri());
  // What took long on its way says nothing about the clocks.
  constexpr double kPrompt = 2;
  const double present = Clock::shared().since1970() - kSecondsFrom1970To2001;
  if (sendDate.isValid() && present - sendDate.toDouble() < kPrompt) {
    SingletonObject::setDiffValue(qint64(std::floor(sent.logTime()) - sendDate.toDouble()));
  }
  if (chatView_->indexOf(&sent) < 0) return;
  chatView_->clearAndReloadBaseChat(sent);
  parts_.didMove();
}

// Older messages.

void ChatMessages::chatViewDidScrolled() {
  if (unreadMarks_) unreadMarks_->didScroll();
  // The gap below a mention may have been in view before it.
  if (atInfoAlertView_ && !atInfoAlertView_->isHidden()) judgeSoon();
  if (!mayLoadOlder_ || feed_->isLoading() || !chatView_->loadingViewShowing()) return;
  // Whoever reads upwards finds the next page there already.
  const bool isReading = chatView_->isDragging() || chatView_->isDecelerating();
  const double near = isReading ? chatView_->height() : 0;
  if (chatView_->contentOffset().y() <= near) feed_->loadOlder();
}

void ChatMessages::showFetchResult(const QList<BaseChat*>& newestFirst) {
  const bool isWaitedFor = chatView_->isLoadingViewInSight();
  chatView_->showOlderRecords(newestFirst);
  parts_.didMove();
  if (!feed_->hasOlder()) chatView_->hideLoadingView();
  if (!newestFirst.isEmpty()) return goOnToTarget(isWaitedFor);
  // There is no more to be had, whatever the server has announced.
  target_ = nullptr;
  if (isNewChatLocation_) jumpToTarget();
}

void ChatMessages::scrollToChat(BaseChat* chat) {
  target_ = chat;
  goOnToTarget();
}

void ChatMessages::goOnToTarget(bool showsLoading) {
  if (!target_ && !isNewChatLocation_) return;
  const int missing = target_ ? feed_->distanceTo(*target_) : -unreadMarks_->firstUnreadRow();
  if (missing <= 0 || !feed_->hasOlder()) return jumpToTarget();
  feed_->loadOlder(std::min(missing, kMostAtOnce));
  // What only the server has can take a while.
  if (showsLoading && feed_->isLoading()) chatView_->scrollToLoadingView();
}

void ChatMessages::jumpToTarget() {
  chatView_->scrollToRecord(target_ ? chatView_->indexOf(target_)
                                    : std::max(unreadMarks_->firstUnreadRow(), 0));
  target_ = nullptr;
  isNewChatLocation_ = false;
}

// What has been seen.

bool ChatMessages::isLookedAt() const {
  return isOnTop_ && !parts_.isHidden() && Shell::shared()->isActive();
}

// The newest message needs a moment to come into view.
void ChatMessages::judgeSoon() {
  if (!judging_.isRunning()) judging_ = Timer::once(0.5, [this] { judgeWhatHasCome(); });
}

void ChatMessages::judgeWhatHasCome() {
  // A chat that was opened empty may have missed what lies above its first message.
  if (mayLoadOlder_ && !chatView_->loadingViewShowing() && feed_->hasOlder()) {
    chatView_->showLoadingView();
    chatViewDidScrolled();
  }
  if (!isLookedAt()) return;
  markMissed();
  chat_.readWhileOpen();
  if (chat_.kind() != kRecentSingleChat) updateAtInfoAlertView();
}

void ChatMessages::markMissed() {
  if (parts_.isFromYWDataLine) return;
  const int inGaps = feed_->unreadInGaps();
  unreadInGaps_ = std::max(unreadInGaps_, inGaps);
  // What the server has only announced lies above the others, or comes between them.
  const int above = UnRecvMessageList::unReadNumWithChat(&chat_) - inGaps;
  if (!isNewChatLocation_) unreadMarks_->didMiss(int(chat_.unReadNum()) + above);
  if (chat_.unReadNum() > 0) seenUpTo_ = chat_.recvSid();
}

// What was to come counts as read once the user has seen a newer one, and the server then announces it so.
void ChatMessages::tellOfLate(const QList<BaseChat*>& chats) {
  const BaseChat* first = std::ranges::min(chats, {}, &BaseChat::logTime);
  const bool isPassedOver = first->recvSid() > newestAtOpening_ && first->recvSid() < seenUpTo_;
  const bool tells = (unreadInGaps_ > 0 || chat_.unReadNum() > 0 || isPassedOver) && !isNewChatLocation_;
  unreadMarks_->didFillGap(chats, *first, tells);
  unreadInGaps_ = std::max(unreadInGaps_ - int(chats.size()), 0);
}

void ChatMessages::updateAtInfoAlertView() {
  const auto mentions = feed_->mentions();
  const bool areAllShown = std::ranges::all_of(mentions, [&](BaseChat* chat) {
    return chatView_->isInView(*chat) && !unreadMarks_->isAboveView(chatView_->indexOf(chat));
  });
  if (areAllShown) feed_->clearMentions();
  atInfoAlertView_->scrollToChat = areAllShown ? nullptr : mentions.last();
  atInfoAlertView_->setChat(areAllShown ? nullptr : mentions.first());
  unreadMarks_->setTopMarkY(atInfoAlertView_->isHidden() ? 15 : 50);
}

void ChatMessages::hideYWAtAlertView(bool isPressCloseView) {
  BaseChat* const chat = std::exchange(atInfoAlertView_->scrollToChat, nullptr);
  atInfoAlertView_->setHidden(true);
  unreadMarks_->setTopMarkY(15);
  feed_->clearMentions();
  if (!isPressCloseView && chat) scrollToChat(chat);
}
