#include "feed/comments/comment_input.h"

#include "api/accountx.h"
#include "chat/input/emoticons/total_emoticon_view.h"
#include "feed/models/model.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"
#include "utilities/text.h"
#include "utilities/views.h"

#include <QHash>
#include <QKeyEvent>

namespace {

// The lower edge of the phone, in a view that begins below the navigation bar.
double lowerEdge() {
  return Phone::shared().applicationFrame().height() - Phone::shared().navigationBarHeight;
}

// By the post on which it was begun, in the timeline or on its own screen.
QHash<QString, MentionField::Draft> halfWritten;

// Lies on the table while it takes no touches: they go on to the screen, but the wheel still turns the table.
class TableCover final : public View {
 public:
  explicit TableCover(std::shared_ptr<TableView> table) : table_(std::move(table)) { setHidden(true); }
  bool wheelTurned(const Wheel& wheel) override { return table_->wheelTurned(wheel); }

 private:
  const std::shared_ptr<TableView> table_;
};

}  // namespace

std::shared_ptr<CommentInput> CommentInput::withScreen(ViewController& screen,
                                                       const std::shared_ptr<TableView>& table) {
  const auto input = std::make_shared<CommentInput>(screen, table);
  input->bar_ =
      std::make_shared<CircleInputBar>(QRectF(0, lowerEdge(), table->width(), CircleInputBar::kHeight));
  input->bar_->setHidden(true);
  screen.view()->addSubview(input->cover_ = std::make_shared<TableCover>(table));
  screen.view()->addSubview(input->bar_);
  input->answerField();
  return input;
}

void CommentInput::answerField() {
  textAnswers_.didBeginEditing = [this](TextView&) { moveTo(Place::kOnKeyboard); };
  textAnswers_.shouldChangeText = [this](TextView& view, TextRange range, const QString& text) {
    if (text == "\n" && view.isReturnPressed()) {
      returnPressed();
      return false;
    }
    if (place_ == Place::kOnPanel && bar_->field().deleteWholeEmoticon(range, text)) return false;
    bar_->field().willChange(range, text);
    bar_->updateAtButton();
    return true;
  };
  textAnswers_.didChange = [this](TextView& view) {
    bar_->field().didChange();
    if (view.text().size() > bar_->maxLen) bar_->field().cut(bar_->maxLen);
  };
  textAnswers_.didChangeHeight = [this](TextView&) {
    // Whoever has scrolled to something else looks on at that.
    const double end = scrollOffset_.value_or(0) - table_->destination().y();
    const bool wasSeen = end < frame::minY(*bar_) + 1;
    bar_->resizeAndScroll();
    const bool isCovered = wasSeen && end > frame::minY(*bar_);
    if (isRaised()) isCovered ? showTarget() : makeRoom();
  };
  bar_->textView().textDelegate = delegateOf(this, &CommentInput::textAnswers_);

  emoticonAnswers_.didTouchEmotionListView = [this](const QString& token) {
    bar_->field().replace(bar_->field().end(), token);
  };
  emoticonAnswers_.emoticonViewDeleteButtonPressed = [this] {
    bar_->field().deleteBackwards(bar_->field().end());
  };
  emoticonAnswers_.emoticonViewSendButtonPressed = [this] { sendComment(); };
  bar_->emotionButton()->addAction(ControlEvent::kTouchUpInside,
                                   [this](Control&) { switchKeyAndEmoticon(); });
  bar_->atButton()->addAction(ControlEvent::kTouchUpInside, [this](Control&) { pickMentions(); });
}

void CommentInput::open(const StoredObject* target, const QString& placeholder,
                        std::optional<double> bottom) {
  if (isRaised()) putAside();
  currentComment_ = target;
  const auto* comment = dynamic_cast<const DongTaiComment*>(target);
  dongTaiSId_ = comment ? comment->dongTaiSId() : static_cast<const DongTai*>(target)->sId();
  replyId_ = comment ? comment->authorId() : 0;
  replyCommentId_ = comment ? comment->sId() : 0;
  scrollOffset_ = bottom;
  takeUp();
  bar_->textView().setPlaceholder(placeholder);
  bar_->textView().becomeFirstResponder();
}

void CommentInput::screenWillAppear() {
  if (needShowInputBar_ && currentComment_) bar_->textView().becomeFirstResponder();
}

void CommentInput::screenWillDisappear() {
  needShowInputBar_ |= isRaised() && hasText();
  close();
}

bool CommentInput::hasText() const { return !text::isNullString(bar_->textView().text()); }

void CommentInput::putAside() const {
  const QString post = Model::identifierWithId("CommentInput", dongTaiSId_);
  halfWritten.remove(post);
  if (hasText()) halfWritten.insert(post, bar_->field().draft());
}

void CommentInput::takeUp() {
  const auto draft = halfWritten.value(Model::identifierWithId("CommentInput", dongTaiSId_));
  if (draft.text != bar_->textView().text()) bar_->field().resume(draft);
}

void CommentInput::close() {
  if (isRaised()) putAside();
  moveTo(Place::kResting);
  bar_->endEditing();
}

void CommentInput::screenWasTouched(const Touch& touch) {
  const View* touched = touch.view();
  const bool isAtPanel = totalEmoticonView_ && touched->isDescendantOf(totalEmoticonView_.get());
  if (!touched->isDescendantOf(bar_.get()) && !isAtPanel) close();
}

bool CommentInput::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Escape || !isRaised()) return false;
  place_ == Place::kOnPanel ? switchKeyAndEmoticon() : close();
  return true;
}

// Sending.

void CommentInput::returnPressed() {
  if (sendsBlankText || hasText()) return sendComment();
  bar_->field().clear();
  close();
}

void CommentInput::sendComment() {
  const auto kept = shared_from_this();
  const QString content = bar_->field().realContent();
  if (content.size() > kMostCharacters) return HPProgressHUD::showErrorWithStatus("已超过256个字符上限！");
  if (currentComment_ && !send(content, bar_->field().atInfos())) return;
  currentComment_ = nullptr;
  bar_->field().clear();
  close();
  if (std::exchange(hasWritten_, false)) showWritten();
}

bool CommentInput::sendAsComment(const QString& content, const QString& atInfos) {
  return hasWritten_ = DongTaiService::sendDongtaiComment(dongTaiSId_, Accountx::currentAccount()->personId(),
                                                          DongTaiComment::kComment, atInfos, content,
                                                          replyId_, replyCommentId_);
}

void CommentInput::pickMentions() {
  MentionField& field = bar_->field();
  needShowInputBar_ =
      field.pick(screen_, localized("@人数已达上限！"),
                 [&field](const QList<Person*>& persons) { field.addAtPersons(persons, field.end()); });
  if (needShowInputBar_) close();
}

// Where the bar stands. A desktop's keyboard takes no room, so the caret may stay while the panel is open.

void CommentInput::switchKeyAndEmoticon() {
  if (place_ == Place::kOnPanel) {
    moveTo(Place::kOnKeyboard);
    bar_->textView().becomeFirstResponder();
  } else {
    moveTo(Place::kOnPanel);
    if (Phone::shared().keyboardHeight > 0) bar_->endEditing();
  }
}

void CommentInput::moveTo(Place place) {
  if (std::exchange(place_, place) == place) return;
  if (isRaised()) bar_->setHidden(false);
  if (didMove) didMove(isRaised());
  table_->setUserInteractionEnabled(!isRaised());
  cover_->setFrame(table_->frame());
  cover_->setHidden(!isRaised());
  bar_->setEmoticonIsShow(place == Place::kOnPanel);
  placePanel(place == Place::kOnPanel);
  const double below = totalEmoticonView_ ? totalEmoticonView_->height() : Phone::shared().keyboardHeight;
  views::mimicKeyboardAnimations(
      [&] {
        frame::setY(*bar_, isRaised() ? lowerEdge() - below - bar_->height() : lowerEdge());
        if (totalEmoticonView_) frame::setMaxY(*totalEmoticonView_, lowerEdge());
      },
      [input = weak_from_this()] {
        if (const auto kept = input.lock(); kept && !kept->isRaised()) kept->bar_->setHidden(true);
      });
  if (isRaised()) return showTarget();
  const QPointF before = table_->destination() - QPointF(0, std::exchange(madeWay_, 0));
  table_->setContentInset({});  // which may move it, too
  table_->setContentOffset(table_->restingOffset(before), true);
}

void CommentInput::placePanel(bool isShown) {
  if (isShown) {
    totalEmoticonView_ = TotalEmoticonView::sharedView();
    totalEmoticonView_->emoticonType = TotalEmoticonView::kSystem;
    totalEmoticonView_->checkAndRelayout();
    totalEmoticonView_->systemView()->setDelegate(delegateOf(this, &CommentInput::emoticonAnswers_));
    frame::setY(*totalEmoticonView_, lowerEdge());
    screen_.view()->addSubview(totalEmoticonView_);
  } else if (const auto panel = std::exchange(totalEmoticonView_, nullptr)) {
    panel->systemView()->cancelHightLightView();
    if (panel->superview() == screen_.view().get())
      panel->removeFromSuperview();  // another screen may have it
  }
}

void CommentInput::makeRoom() {
  table_->setContentInset({0, 0, 0, std::max(0.0, frame::maxY(*table_) - frame::minY(*bar_))});
}

// Where the bar doesn't cover it, it stays beside what was said before and after it.
void CommentInput::showTarget() {
  const double before = table_->destination().y() - std::exchange(madeWay_, 0);
  makeRoom();
  const double offset = std::max(before, scrollOffset_.value_or(0) - frame::minY(*bar_));
  if (place_ == Place::kOnPanel) madeWay_ = offset - before;
  if (offset != table_->destination().y()) table_->setContentOffset(table_->restingOffset({0, offset}), true);
}

// A comment is to be seen, or its author would write it again. But who answers one far above the end of a
// long discussion reads on there.
void CommentInput::showWritten() {
  constexpr double kAnswered = 40;
  const double end = endOfPost(), offset = end - table_->height(), now = table_->destination().y();
  const bool leavesAnswered = isReply() && scrollOffset_ && offset > *scrollOffset_ - kAnswered;
  const bool hasReadBeyond = end > 0 && end < now + kAnswered;
  if (hasReadBeyond || (offset > now && !leavesAnswered))
    table_->setContentOffset(table_->restingOffset({0, offset}), true);
}
