#include "chat/screen/chat_unread_marks.h"

#include "chat/screen/rows/bubble_layout.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr QSizeF kTopSize(97, 20);
constexpr QSizeF kBottomSize(26, 34);
constexpr int kMost = 99;

std::shared_ptr<ImageView> makeMark(const QString& picture, const QSizeF& size,
                                    std::function<void()> tapped) {
  const auto mark = std::make_shared<ImageView>(QRectF(QPointF(), size));
  mark->setImage(images::pngImageNamed(picture));
  mark->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([tapped = std::move(tapped)](GestureRecognizer&) { tapped(); });
  mark->addGestureRecognizer(tap);
  return mark;
}

std::shared_ptr<Label> addLabel(View& mark, const QRectF& frame, const QColor& color) {
  const auto label = std::make_shared<Label>(frame);
  label->setFont(Font::system(13));
  label->setTextColor(color);
  mark.addSubview(label);
  return label;
}

void remove(std::shared_ptr<ImageView>& mark) {
  if (const auto removed = std::exchange(mark, nullptr)) removed->removeFromSuperview();
}

}  // namespace

ChatUnreadMarks::ChatUnreadMarks(const std::shared_ptr<ChatView>& table, int unread)
    : table_(table), unReadChatNum_(unread) {}

std::shared_ptr<ChatUnreadMarks> ChatUnreadMarks::withTable(const std::shared_ptr<ChatView>& table,
                                                            int unread) {
  return std::shared_ptr<ChatUnreadMarks>(new ChatUnreadMarks(table, unread));
}

ChatUnreadMarks::~ChatUnreadMarks() {
  removeTopMark();
  removeBottomMark();
}

// What lies above the first row counts as that.
std::optional<int> ChatUnreadMarks::rowAt(double y) const {
  const auto table = table_.lock();
  const auto path =
      table ? table->indexPathForRowAtPoint({0, std::max(y, table->rectForRow({0, 0}).top())}) : std::nullopt;
  return path ? std::optional(path->row) : std::nullopt;
}

int ChatUnreadMarks::placeFromEnd(int received) const {
  const auto table = table_.lock();
  const auto chats = table ? table->chatArray : QList<BaseChat*>();
  int place = 0;
  for (; received > 0 && place < chats.size(); ++place) {
    if (!bubble_layout::isWrittenHere(*chats[chats.size() - 1 - place])) --received;
  }
  return place + received;
}

int ChatUnreadMarks::receivedSince(const BaseChat& first) const {
  const auto table = table_.lock();
  if (!table) return 0;
  const auto since = table->chatArray.sliced(table->indexOf(&first));
  return int(std::ranges::count_if(
      since, [](const BaseChat* chat) { return !bubble_layout::isWrittenHere(*chat); }));
}

bool ChatUnreadMarks::isAboveView(int fromEnd) const {
  const auto table = table_.lock();
  const auto top = table ? rowAt(table->topInView()) : std::nullopt;
  return top && int(table->chatArray.size()) - *top < fromEnd;
}

void ChatUnreadMarks::showTopMark() {
  const auto table = table_.lock();
  if (!table || !table->superview()) return;
  const bool isAbove = isAboveView(firstUnreadFromEnd());
  if (first_ == First::kUnknown) first_ = isAbove ? First::kAbove : First::kInView;
  if (first_ != First::kAbove || !isAbove) return;
  if (!markTopLocaitonView_) {
    markTopLocaitonView_ = makeMark("blue122/News_bg", kTopSize, [this] {
      first_ = First::kSeen;
      removeTopMark();
      if (wantsFirstUnread) wantsFirstUnread();
    });
    frame::setOrigin(*markTopLocaitonView_, {Phone::shared().size.width() - kTopSize.width(), topMarkY_});
    topMarkLabel_ = addLabel(*markTopLocaitonView_, {20, 0, 77, 20}, rgb(48, 159, 0));
    table->superview()->addSubview(markTopLocaitonView_);
  }
  // More may come while the user presses it.
  topMarkLabel_->setText(unReadChatNum_ <= kMost ? QString("%1条新消息").arg(unReadChatNum_) : "99+条新消息");
}

void ChatUnreadMarks::didMiss(int unread) {
  hasToldOfAll_ = true;
  if (!isAboveView(placeFromEnd(unread))) {
    if (unread == 0 || first_ == First::kInView || first_ == First::kAbove) return;
    unReadChatNum_ = unread;
    addBottomChatNum_ = 0;
    if (first_ == First::kSeen) first_ = First::kInView;
    return;
  }
  // Of what the mark has told before, the user may have read nothing yet.
  const bool goesOn = markTopLocaitonView_ && addBottomChatNum_ <= unread;
  unReadChatNum_ = goesOn ? std::max(unReadChatNum_ + addBottomChatNum_, unread) : unread;
  addBottomChatNum_ = 0;
  first_ = First::kAbove;
  showTopMark();
}

void ChatUnreadMarks::removeTopMark() {
  remove(markTopLocaitonView_);
  topMarkLabel_ = nullptr;
}

void ChatUnreadMarks::setTopMarkY(double y) {
  topMarkY_ = y;
  if (markTopLocaitonView_) frame::setY(*markTopLocaitonView_, y);
}

void ChatUnreadMarks::setBarTop(double y) {
  barTop_ = y;
  if (markBottomLocationView_) frame::setMaxY(*markBottomLocationView_, y - 2);
}

void ChatUnreadMarks::didScroll(bool isLoading) {
  const auto table = table_.lock();
  if (!table) return;
  const int count = int(table->chatArray.size());
  if (first_ == First::kAbove && !isLoading) {
    const auto top = rowAt(table->topInView());
    if (top && *top <= count - firstUnreadFromEnd()) {
      first_ = First::kSeen;
      removeTopMark();
    }
  }
  if (!markBottomLocationView_) return;
  if (table->isScrollingAtBottom()) return removeBottomMark();
  const auto bottom = rowAt(table->contentOffset().y() + table->height());
  if (!bottom || *bottom < count - unReadBottomChatNum_) return;
  unReadBottomChatNum_ = count - *bottom - 1;
  showBottomMark();
}

void ChatUnreadMarks::didAddChat(const BaseChat& chat, bool isScrollingToBottom) {
  const bool isWrittenHere = bubble_layout::isWrittenHere(chat);
  if (!isWrittenHere) ++addBottomChatNum_;
  if (first_ == First::kInView) first_ = First::kSeen;  // from now on new messages push it out
  hasToldOfAll_ = false;
  const auto table = table_.lock();
  if (isWrittenHere && !ChatView::isNotice(chat)) removeTopMark();
  if (!table || isScrollingToBottom || !(chat.state() & kChatStateRecv) || table->isScrollingAtBottom())
    return removeBottomMark();
  // What the user has written on another device is nothing new, but stands among what is.
  if (bubble_layout::isMine(chat) && !markBottomLocationView_) return;
  ++unReadBottomChatNum_;
  showBottomMark();
}

// All of them are newer than what was there at opening, and older than the messages that the lower mark
// counts.
void ChatUnreadMarks::didFillGap(int count, const BaseChat& first, bool areUnread) {
  // Over a long line they come after the user has been told of the newest.
  if (markTopLocaitonView_ && hasToldOfAll_) {
    unReadChatNum_ += count;
    showTopMark();
  } else {
    addBottomChatNum_ += count;
    if (first_ == First::kInView) first_ = First::kSeen;
    if (areUnread && !markTopLocaitonView_) didMiss(receivedSince(first));
  }
  if (!markBottomLocationView_) return;
  unReadBottomChatNum_ += count;
  showBottomMark();
}

void ChatUnreadMarks::didResizeRow() {
  if (first_ != First::kInView || !isAboveView(firstUnreadFromEnd())) return;
  first_ = First::kAbove;
  showTopMark();
}

void ChatUnreadMarks::showBottomMark() {
  const auto table = table_.lock();
  if (unReadBottomChatNum_ < 1) return removeBottomMark();
  if (!markBottomLocationView_ && table && table->superview()) {
    markBottomLocationView_ = makeMark("blue122/News_Bubble", kBottomSize, [this] {
      removeBottomMark();
      if (const auto shown = table_.lock()) shown->scrollTobuttom(true, true);
    });
    frame::setX(*markBottomLocationView_, frame::width(*table) - 9 - kBottomSize.width());
    bottomMarkLabel_ = addLabel(*markBottomLocationView_, {0, 0, 26, 26}, Qt::white);
    bottomMarkLabel_->setAlignment(TextAlignment::kCenter);
    table->superview()->addSubview(markBottomLocationView_);
    setBarTop(barTop_);
  }
  if (bottomMarkLabel_) bottomMarkLabel_->setText(QString::number(std::min(unReadBottomChatNum_, kMost)));
}

void ChatUnreadMarks::removeBottomMark() {
  unReadBottomChatNum_ = 0;
  remove(markBottomLocationView_);
  bottomMarkLabel_ = nullptr;
}
