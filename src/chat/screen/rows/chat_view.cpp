#include "chat/screen/rows/chat_view.h"

#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/chat_system_message_cell.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/person.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "store/conversations/base_chat.h"
#include "transfer/file_translation.h"
#include "utilities/geometry.h"

namespace {

constexpr double kLoadingHeight = 40;
constexpr double kNear = 40;  // so far from the end one still reads the newest message

}  // namespace

ChatView::ChatView(const QRectF& frame, TableStyle style)
    : TableView(frame, style),
      rowSource_(std::make_shared<TableDataSource>()),
      rowDelegate_(std::make_shared<TableDelegate>()) {
  setBackgroundColor(Qt::transparent);
  setSeparatorStyle(SeparatorStyle::kNone);
  setAllowsSelection(false);

  rowSource_->numberOfRows = [this](TableView&, int) { return int(chatArray.size()); };
  rowSource_->cellForRow = [this](TableView&, IndexPath path) { return cellForChat(path.row); };
  rowDelegate_->heightForRow = [this](TableView&, IndexPath path) { return heightForChat(path.row); };
  rowDelegate_->didEndDisplayingCell = [](TableView&, TableViewCell& cell, IndexPath) {
    if (auto* message = dynamic_cast<ChatTableViewCell*>(&cell)) message->baseView()->stopAnimating();
  };
  rowDelegate_->willBeginDragging = [this](ScrollView&) {
    ask(controller, &pChatViewDelegate::chatViewPressed);
  };
  rowDelegate_->didScroll = [this](ScrollView&) {
    furthest_ = std::max(furthest_, restingOffset(contentOffset()).y());
    if (isDisplayBottomMark_ && !isWanted_ && isInHand() && contentOffset().y() < furthest_ - kNear) {
      stayHere();
      lastChatShow();
    }
    ask(controller, &pChatViewDelegate::chatViewDidScrolled, *this);
  };
  rowDelegate_->didEndDecelerating = [this](ScrollView&) { lastChatShow(); };
  rowDelegate_->didEndScrollingAnimation = [this](ScrollView&) {
    // A hand may have stopped it, or the end has moved on meanwhile.
    const bool goesOn = isGlidingToBottom_ && !isDisplayBottomMark_ && wayToBottom() > 1;
    goesOn ? scrollTobuttom(true) : lastChatShow();
  };
  rowDelegate_->didEndDragging = [this](ScrollView&, bool willDecelerate) {
    if (!willDecelerate) lastChatShow();
  };
  setDataSource(rowSource_);
  TableView::setDelegate(rowDelegate_);
}

ChatView::~ChatView() = default;

// Rows.

bool ChatView::isNotice(const BaseChat& chat) { return chat.style().startsWith(kNoticeMessageFlag); }

const BaseChat* ChatView::preChatForIndex(int row) const {
  while (--row >= 0) {
    if (!isNotice(*chatArray[row])) return chatArray[row];
  }
  return nullptr;
}

bool ChatView::hasNoticeButton(const BaseChat& chat) const {
  return !showButtonSet.isEmpty() && showButtonSet.contains(&chat) && !bubble_layout::isMine(chat);
}

// A stranger's name comes after his message. It takes one line whatever it is, so the row keeps its height.
bool ChatView::hasStaleName(const BaseChat& chat) const {
  const auto found = layouts_.find(&chat);
  if (found == layouts_.end() || !chat.sender()) return false;
  const auto& runs = found->second.attributes.contentAttributes;
  return !runs.empty() && runs.front().type == CellContentAttributes::kSenderName &&
         runs.front().content != chat.sender()->name();
}

const ChatView::Row& ChatView::layoutOf(int row) {
  const BaseChat& chat = *chatArray[row];
  const auto [found, isNew] = layouts_.try_emplace(&chat);
  Row& layout = found->second;
  if (isNotice(chat)) {
    if (isNew) layout.attributes.cellHeight = ChatSystemMessageCell::heightForText(chat.content());
    return layout;
  }
  // A message that has come or gone above changes whether there is room for the time.
  const BaseChat* above = preChatForIndex(row);
  const bool hasTime = ChatTableViewCell::hasTimeLabel(chat, above);
  const bool hasButton = hasNoticeButton(chat);
  if (isNew || layout.hasTime != hasTime || layout.hasButton != hasButton) {
    layout = {.hasTime = hasTime, .hasButton = hasButton};
    ChatTableViewCell::cellHighFromChat(chat, above, layout.attributes, hasButton);
  }
  return layout;
}

double ChatView::heightForChat(int row) { return layoutOf(row).attributes.cellHeight; }

std::shared_ptr<TableViewCell> ChatView::cellForChat(int row) {
  BaseChat& chat = *chatArray[row];
  ask(controller, &pChatViewDelegate::willShowChat, chat);
  if (isNotice(chat)) {
    auto notice = dequeue<ChatSystemMessageCell>(ChatSystemMessageCell::kReuseIdentifier);
    if (!notice) notice = std::make_shared<ChatSystemMessageCell>();
    notice->textLabel()->setText(chat.content());
    notice->setNeedsLayout();
    return notice;
  }
  auto cell = dequeue<ChatTableViewCell>(ChatTableViewCell::kReuseIdentifier);
  if (!cell) {
    cell = std::make_shared<ChatTableViewCell>(false, false);
    cell->setExclusiveTouch(true);
  }
  fillCell(*cell, row, canDownload && message_files::isUserOnline());
  if (blinkIndexPath && blinkIndexPath->row == row) cell->baseView()->blinkSeconds();
  return cell;
}

void ChatView::fillCell(ChatTableViewCell& cell, int row, bool mayDownload) {
  BaseChat& chat = *chatArray[row];
  if (cell.chatRecord() != &chat) cell.forgetPresses();
  if (hasStaleName(chat)) layouts_.erase(&chat);
  const Row& layout = layoutOf(row);
  cell.setIsMy(bubble_layout::isMine(chat));
  cell.setHasNoticeButton(layout.hasButton);
  cell.clear();
  cell.setButtonCanPress(layout.hasButton && !canNotPressSet.contains(&chat));
  cell.setCanDownload(mayDownload);
  cell.updateCell(chat, preChatForIndex(row), layout.attributes);
  if (&chat == playingChat) cell.voiceAnimation();
}

void ChatView::reloadData() {
  addedHeight_ = 0;
  TableView::reloadData();
}

double ChatView::contentHigh() {
  if (addedHeight_ == 0) numberOfRows(0);  // measures what hasn't been yet
  return contentSize().height() + addedHeight_;
}

double ChatView::offsetAhead() {
  numberOfRows(0);  // loads those that have just been added: the way leads past them
  const bool goesToBottom = isDisplayBottomMark_ || isGlidingToBottom_;
  return contentOffset().y() + (goesToBottom ? std::max(wayToBottom(), 0.0) : 0);
}

double ChatView::topInView() { return offsetAhead() - std::min(0.0, frame::minY(*this)); }

bool ChatView::isInView(const BaseChat& chat) {
  const QRectF row = rectForRow({0, indexOf(&chat)});
  return !row.isEmpty() && row.bottom() > topInView() && row.top() < offsetAhead() + height();
}

// Changes.

double ChatView::barTop() const {
  const View* bar = ask(controller, &pChatViewDelegate::inputBar, nullptr);
  return bar ? frame::minY(*bar) : frame::maxY(*this);
}

void ChatView::addNewRecord(BaseChat& chat) {
  const bool isWrittenHere = bubble_layout::isWrittenHere(chat);
  const bool wasAtBottom = isWrittenHere || isLastRecordShow_;
  // Hundreds may come at once: each is measured, and the table loads all of them before the next frame.
  contentHigh();
  auto row = chatArray.size();
  // After a break the user may have written before the missed ones reach him, whether that has left or not.
  while (!isWrittenHere && row > 0 && chatArray[row - 1]->logTime() > chat.logTime()) --row;
  if (row < chatArray.size()) {
    insertRecords({&chat});  // what he has written stays where it is being read
  } else {
    chatArray.append(&chat);
    addedHeight_ += heightForChat(int(row));
    setNeedsReloadData();
  }
  const double content = contentHigh(), table = frame::height(*this), top = frame::minY(*this);
  if (content < table) {
    if (top + content > barTop() && wasAtBottom) {
      animate({}, [&] { frame::setY(*this, barTop() - content); });
    }
    isLastRecordShow_ = true;
  } else if (top == barTop() - table) {
    if (wasAtBottom) scrollTobuttom(true, isWrittenHere);
  } else if (wasAtBottom) {
    scrollTobuttom(false, isWrittenHere);
    animate({}, [&] { frame::setY(*this, barTop() - table); });
  }
  ask(controller, &pChatViewDelegate::chatViewDidAddChat, chat);
}

void ChatView::removeRecord(int row) {
  chatArray.removeAt(row);
  deleteRows({{0, row}}, RowAnimation::kFade);
  // The next message may have the time above it now.
  while (row < chatArray.size() && isNotice(*chatArray[row])) ++row;
  if (ChatTableViewCell* cell = cellOf(chatArray.value(row))) fillCell(*cell, row, false);
}

void ChatView::insertRecords(const QList<BaseChat*>& chats) {
  std::vector<IndexPath> rows = indexPathsForVisibleRows();
  std::erase_if(rows, [&](IndexPath path) { return chats.contains(chatArray.value(path.row)); });
  // Whoever has turned to older messages reads in the middle, not what is just coming into view below.
  if (!followsNewest()) rows.resize((rows.size() + 1) / 2);
  const BaseChat* anchor = rows.empty() ? nullptr : chatArray.value(rows.back().row);
  const double edge = anchor ? rectForRow(rows.back()).bottom() : 0;
  for (BaseChat* chat : chats) {
    chatArray.removeOne(chat);
    auto row = chatArray.size();
    while (row > 0 && chatArray[row - 1]->logTime() > chat->logTime()) --row;
    chatArray.insert(row, chat);
  }
  reloadData();
  if (!anchor) return;
  // As long as all of them have room, what stands below moves down. A row that has left the top for the end
  // leaves no empty space there.
  const double growth = rectForRow({0, indexOf(anchor)}).bottom() - edge;
  const double wayToTop = contentOffset().y() + contentInset().top();
  shiftContentOffset({0, std::clamp(growth, -std::max(wayToTop, 0.0), std::max(wayToBottom(), 0.0))});
}

void ChatView::showOlderRecords(const QList<BaseChat*>& newestFirst) {
  if (newestFirst.isEmpty()) return;
  // The first message may lose the time above it: everything from its lower edge on stays.
  const auto first =
      std::ranges::find_if_not(chatArray, [](const BaseChat* chat) { return isNotice(*chat); });
  const int anchor = first == chatArray.end() ? 0 : int(first - chatArray.begin());
  const bool hadRows = !chatArray.isEmpty();
  const double edge = rectForRow({0, anchor}).bottom();
  for (BaseChat* chat : newestFirst) chatArray.prepend(chat);
  reloadAfterPrepending(int(newestFirst.size()), anchor + 1);
  if (hadRows) {
    shiftContentOffset({0, rectForRow({0, anchor + int(newestFirst.size())}).bottom() - edge});
  }
}

void ChatView::reloadDataAndCache() {
  layouts_.clear();
  reloadData();
}

void ChatView::reloadLastData() {
  if (!chatArray.isEmpty()) reloadRows({{0, int(chatArray.size()) - 1}}, RowAnimation::kNone);
}

void ChatView::updateWithChat(BaseChat& chat) {
  if (indexOf(&chat) < 0) return;
  layouts_.erase(&chat);
  insertRecords({&chat});
}

void ChatView::clearAndReloadBaseChat(BaseChat& chat) {
  if (indexOf(&chat) < 0) return;
  // A late answer of the server takes nobody away from what is being read.
  const bool follows = followsNewest();
  updateWithChat(chat);
  if (follows && !isScrollingToBottom_ && chatArray.last() == &chat) scrollTobuttom(true);
}

void ChatView::updateSenders() {
  forMessageCells(nullptr, [this](ChatTableViewCell& cell) {
    const BaseChat* chat = cell.chatRecord();
    if (const int row = chat && hasStaleName(*chat) ? indexOf(chat) : -1; row >= 0)
      fillCell(cell, row, false);
    cell.updateAvatar();
  });
}

void ChatView::handleNoNoticeButtonPress() {
  canNotPressSet.clear();
  for (const BaseChat* chat : chatArray) {
    if (chat->isAutoReplay() && showButtonSet.contains(chat)) canNotPressSet.insert(chat);
  }
}

// Scrolling.

void ChatView::lastChatShow() {
  if (isDisplayBottomMark_) return;  // it is about to go on to the newest
  isGlidingToBottom_ = false;
  // Of a long text the end counts: whoever reads its beginning isn't done.
  isLastRecordShow_ = isScrollingAtBottom();
}

bool ChatView::isScrollingAtBottom() {
  const double offset =
      std::min(contentOffset().y(), destination().y());  // whoever is on the way up has left
  return contentHigh() - (offset + height() - contentInset().bottom()) < kNear;
}

double ChatView::wayToBottom() { return restingOffset({0, contentHigh()}).y() - contentOffset().y(); }

bool ChatView::followsNewest() { return isDisplayBottomMark_ || isGlidingToBottom_ || isScrollingAtBottom(); }

void ChatView::scrollTobuttom(bool animated, bool isWanted) {
  if (isScrollingToBottom_) return;
  isWanted_ = isWanted || (isWanted_ && isDisplayBottomMark_);
  if (!std::exchange(isDisplayBottomMark_, true)) furthest_ = restingOffset(contentOffset()).y();
  isAnimated_ = animated;
  // However quickly others write, it is shown while they do.
  if (!pendingScroll_.isRunning()) scrollSoon();
}

// Whoever moves the table just then shows by that whether he wants to see the end. An open menu never points
// at another message than its own.
void ChatView::scrollSoon() {
  constexpr double kDelay = 0.25;
  pendingScroll_ = Timer::once(kDelay, [this] {
    const bool isHeld = isInHand() || EditMenu::shared().isVisible();
    if (isHeld && !isWanted_) return scrollSoon();
    EditMenu::shared().hide();
    scrollToLastRow(isAnimated_);
  });
}

void ChatView::stayHere() {
  pendingScroll_ = {};
  isDisplayBottomMark_ = isGlidingToBottom_ = false;
  ask(controller, &pChatViewDelegate::chatViewPressed);
}

void ChatView::scrollToLastRow(bool animated) {
  if (chatArray.isEmpty()) return;
  isScrollingToBottom_ = true;
  scrollToRow({0, int(chatArray.size()) - 1}, ScrollPosition::kBottom, animated);
  isLastRecordShow_ = true;  // also when that has ended a movement elsewhere
  isScrollingToBottom_ = false;
  isGlidingToBottom_ = animated && wayToBottom() > 1;
  isDisplayBottomMark_ = false;
}

void ChatView::scrollToRecord(int row) {
  const QRectF place = rectForRow({0, row});
  if (place.isEmpty()) return;
  stayHere();
  const QPointF target = restingOffset(place.topLeft());
  isLastRecordShow_ = target == restingOffset({0, contentHigh()});
  setContentOffset(target, true);
}

void ChatView::scrollByPage(bool up) {
  constexpr double kPart = 0.9;  // what was at the edge stays in view
  const QPointF way(0, height() * (up ? -kPart : kPart));
  if (up) stayHere();
  // At once: a key that is held down would only ever begin to move it.
  setContentOffset(restingOffset(contentOffset() + way));
  lastChatShow();
}

// Whoever reads upwards by arrows stays there, too.
bool ChatView::walk(Qt::Key key) {
  if (key == Qt::Key_Up || key == Qt::Key_PageUp || key == Qt::Key_Home) stayHere();
  const bool went = TableView::walk(key);
  lastChatShow();
  return went;
}

void ChatView::scrollTotop(bool animated) {
  if (!chatArray.isEmpty()) scrollToRow({0, 0}, ScrollPosition::kTop, animated);
}

void ChatView::showLoadingView() {
  if (loadingViewShowing_) return;
  loadingViewShowing_ = true;
  if (!loadingView_) {
    constexpr QSizeF kBox(120, 30);
    loadingView_ = std::make_shared<View>(QRectF(0, -kLoadingHeight, width(), kLoadingHeight));
    const auto box = std::make_shared<View>(QRectF(QPointF((width() - kBox.width()) / 2, 5), kBox));
    box->setBackgroundColor(white(0, 0.4));
    box->setCornerRadius(5);
    const auto spinner = std::make_shared<Spinner>(Spinner::Kind::kWhite);
    spinner->setCenter({kBox.width() / 2, kBox.height() / 2});
    spinner->startAnimating();
    box->addSubview(spinner);
    loadingView_->addSubview(box);
  }
  addSubview(loadingView_);
  // Last: this may scroll, and so bring all older messages at once, which hides the view again.
  setContentInset({0, kLoadingHeight, 0, 0});
}

void ChatView::scrollToLoadingView() {
  showLoadingView();
  stayHere();
  setContentOffset(restingOffset({0, -contentInset().top()}), true);
}

bool ChatView::isLoadingViewInSight() const { return loadingViewShowing_ && contentOffset().y() < 0; }

void ChatView::hideLoadingView() {
  if (!loadingViewShowing_) return;
  loadingViewShowing_ = false;
  loadingView_->removeFromSuperview();
  QMarginsF inset = contentInset();
  inset.setTop(inset.top() - kLoadingHeight);
  setContentInset(inset);
}

// Voice notes and files.

void ChatView::forMessageCells(const BaseChat* chat, const std::function<void(ChatTableViewCell&)>& block) {
  for (const auto& cell : visibleCells()) {
    auto* message = dynamic_cast<ChatTableViewCell*>(cell.get());
    if (message && (!chat || message->chatRecord() == chat)) block(*message);
  }
}

void ChatView::stopPlayingCell() {
  forMessageCells(nullptr, [](ChatTableViewCell& cell) { cell.voiceStopAnimation(); });
  playingChat = nullptr;
}

void ChatView::pausePlayingCell() {
  if (playingChat) forMessageCells(playingChat, [](ChatTableViewCell& cell) { cell.voiceStopAnimation(); });
}

void ChatView::continuePlayingCell() {
  if (playingChat) forMessageCells(playingChat, [](ChatTableViewCell& cell) { cell.voiceAnimation(); });
}

ChatTableViewCell* ChatView::cellOf(const BaseChat* chat) {
  ChatTableViewCell* found = nullptr;
  if (chat) forMessageCells(chat, [&](ChatTableViewCell& cell) { found = &cell; });
  return found;
}

void ChatView::updateFileDownUploadProgress(const BaseChat& chat) {
  ChatTableViewCell* cell = cellOf(&chat);
  const int row = cell ? indexOf(&chat) : -1;
  if (row < 0) return;
  // It starts nothing here, or a download that fails would be tried without end.
  cell->isOutdated() ? fillCell(*cell, row, false) : cell->updateFileContentView();
}

void ChatView::attachOperationUpdateProgress(const FileTranslation& file, int percent) {
  const int row = indexOf(file.chat());
  if (row < 0) return;
  if (percent < 100) {
    if (ChatTableViewCell* cell = cellOf(file.chat())) cell->updateDown(file, percent);
    return;
  }
  // What is being read stays where it is, and so does the newest message.
  const bool follows = isGlidingToBottom_ || isScrollingAtBottom();
  const QRectF before = rectForRow({0, row});
  layouts_.erase(file.chat());
  reloadData();
  const double growth = rectForRow({0, row}).height() - before.height();
  if (growth == 0) return;
  if (follows && isInHand()) {
    scrollTobuttom(true);
  } else if (follows) {
    setContentOffset(restingOffset({0, contentHigh()}), isGlidingToBottom_);
  } else if (before.top() < (isInHand() ? contentOffset() : destination()).y()) {
    shiftContentOffset({0, growth});  // whoever is on the way to a message arrives there
  }
  ask(controller, &pChatViewDelegate::chatViewDidResizeRow);
}
