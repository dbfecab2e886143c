#include "chat/screen/chat_unread_marks.h"

#include "chat/screen/rows/bubble_layout.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/base_chat.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr int kMost = 99;

std::shared_ptr<ImageView> addMark(View& around, const QString& picture, const QRectF& frame,
                                   std::function<void()> tapped) {
  const auto mark = std::make_shared<ImageView>(frame);
  mark->setImage(images::pngImageNamed(picture));
  mark->setHidden(true);
  mark->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([tapped = std::move(tapped)](GestureRecognizer&) { tapped(); });
  mark->addGestureRecognizer(tap);
  around.addSubview(mark);
  return mark;
}

std::shared_ptr<Label> addLabel(View& mark, const QRectF& frame, const QColor& color) {
  const auto label = std::make_shared<Label>(frame);
  label->setFont(Font::system(13));
  label->setTextColor(color);
  mark.addSubview(label);
  return label;
}

}  // namespace

ChatUnreadMarks::ChatUnreadMarks(ChatView& table, const std::function<void()>& wantsFirstUnread)
    : table_(table), seenUpTo_(newest()) {
  View& around = *table.superview();
  const QRectF top(table.width() - 97, 15, 97, 20), bottom(table.width() - 9 - 26, 0, 26, 34);
  markTopLocaitonView_ = addMark(around, "blue122/News_bg", top, [this, wantsFirstUnread] {
    first_ = First::kSeen;
    hideTopMark();
    wantsFirstUnread();
  });
  topMarkLabel_ = addLabel(*markTopLocaitonView_, {20, 0, 77, 20}, rgb(48, 159, 0));
  markBottomLocationView_ = addMark(around, "blue122/News_Bubble", bottom, [this] {
    table_.scrollTobuttom(true, true);
    showBottomMark();
  });
  bottomMarkLabel_ = addLabel(*markBottomLocationView_, {0, 0, 26, 26}, Qt::white);
  bottomMarkLabel_->setAlignment(TextAlignment::kCenter);
}

ChatUnreadMarks::~ChatUnreadMarks() {
  markTopLocaitonView_->removeFromSuperview();
  markBottomLocationView_->removeFromSuperview();
}

int ChatUnreadMarks::receivedAfter(double time) const {
  return int(std::ranges::count_if(table_.chatArray, [time](const BaseChat* chat) {
    return chat->logTime() > time && !bubble_layout::isMine(*chat);
  }));
}

int ChatUnreadMarks::rowOfNewest(int received) const {
  int row = int(table_.chatArray.size());
  while (received > 0 && row > 0) {
    if (!bubble_layout::isMine(*table_.chatArray[--row])) --received;
  }
  return row - received;
}

double ChatUnreadMarks::newestAbove(int row) const {
  while (row > 0 && bubble_layout::isMine(*table_.chatArray[row - 1])) --row;
  return row > 0 ? table_.chatArray[row - 1]->logTime() : 0;
}

// What lies above the first row counts as that.
std::optional<int> ChatUnreadMarks::rowAt(double y) const {
  const auto path = table_.indexPathForRowAtPoint({0, std::max(y, table_.rectForRow({0, 0}).top())});
  return path ? std::optional(path->row) : std::nullopt;
}

bool ChatUnreadMarks::isAboveView(int row) const {
  const auto top = rowAt(table_.topInView() + bubble_layout::kRowGap);
  return top && row < *top;
}

void ChatUnreadMarks::showTopMark() {
  if (first_ == First::kSeen || !isAboveView(firstUnreadRow())) return;
  first_ = First::kAbove;
  topMarkLabel_->setText(unReadChatNum_ <= kMost ? QString("%1条新消息").arg(unReadChatNum_) : "99+条新消息");
  markTopLocaitonView_->setHidden(false);
}

void ChatUnreadMarks::didMiss(int unread) {
  // What has come into view changes nothing above, and what lies below has its own mark.
  const bool mayStay = first_ == First::kAbove || !markBottomLocationView_->isHidden();
  if (unread == 0 || (mayStay && !isAboveView(rowOfNewest(unread)))) return;
  // Of what the mark has told before, the user may have read nothing yet.
  const int since = receivedAfter(toldUpTo_);
  const bool goesOn = !markTopLocaitonView_->isHidden() && since <= unread;
  unReadChatNum_ = goesOn ? std::max(unReadChatNum_ + since, unread) : unread;
  toldUpTo_ = newest();
  first_ = First::kInView;
  showTopMark();
}

void ChatUnreadMarks::hideTopMark() { markTopLocaitonView_->setHidden(true); }

void ChatUnreadMarks::setTopMarkY(double y) { frame::setY(*markTopLocaitonView_, y); }

void ChatUnreadMarks::setBarTop(double y) { frame::setMaxY(*markBottomLocationView_, y - 2); }

void ChatUnreadMarks::didScroll() {
  if (first_ == First::kAbove && !isAboveView(firstUnreadRow())) {
    first_ = First::kSeen;
    hideTopMark();
  }
  if (seenUpTo_ >= newest()) return;
  const auto bottom = rowAt(table_.contentOffset().y() + table_.height());
  seenUpTo_ = std::max(seenUpTo_, bottom ? newestAbove(*bottom + 1) : newest());
  showBottomMark();
}

// None while the table goes to the newest. Whoever stops it on the way is told of those that he hasn't seen.
void ChatUnreadMarks::showBottomMark() {
  const int unread = table_.followsNewest() ? 0 : receivedAfter(seenUpTo_);
  bottomMarkLabel_->setText(QString::number(std::min(unread, kMost)));
  markBottomLocationView_->setHidden(unread == 0);
}

void ChatUnreadMarks::didAddChat() {
  if (first_ == First::kInView) first_ = First::kSeen;  // from now on new messages push it out
  if (table_.isScrollingAtBottom()) seenUpTo_ = newest();
  showBottomMark();
}

void ChatUnreadMarks::didFillGap(const QList<BaseChat*>& chats, const BaseChat& first, bool areUnread) {
  if (first_ == First::kInView) first_ = First::kSeen;
  for (const BaseChat* chat : chats)
    unReadChatNum_ += chat->logTime() < toldUpTo_ && !bubble_layout::isMine(*chat);
  if (!markTopLocaitonView_->isHidden()) showTopMark();
  if (areUnread) didMiss(receivedAfter(newestAbove(table_.indexOf(&first))));
  showBottomMark();
}

void ChatUnreadMarks::didResizeRow() {
  if (first_ == First::kInView) showTopMark();
}
