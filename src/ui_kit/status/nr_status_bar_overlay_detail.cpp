#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "ui_kit/status/nr_status_bar_overlay.h"

// What lies behind the strip (earlier messages or a text), its shrunk form, and what a tap does with them.

namespace {

constexpr double kStrip = 20;
constexpr QSizeF kDetail{280, 145};
constexpr double kRow = 25;
constexpr int kVisibleRows = 5;
constexpr double kStub = 26;
const QString kShrinkedKey = "kNRStatusBarOverlayStateShrinked";

}  // namespace

void NRStatusBarOverlay::buildDetailView() {
  detailView_ = std::make_shared<View>(QRectF({(width() - kDetail.width()) / 2, -kDetail.height()}, kDetail));
  detailView_->setAlpha(0.9);
  detailView_->setAutoresizing(kFlexibleLeftMargin | kFlexibleRightMargin);
  addSubview(detailView_);

  const QRectF below(0, kStrip, kDetail.width(), kDetail.height() - kStrip);
  detailTextView_ = std::make_shared<TextView>(below);
  detailTextView_->setBackgroundColor(Qt::transparent);
  detailTextView_->setTextColor(Qt::transparent);
  detailTextView_->setEditable(false);
  detailTextView_->setUserInteractionEnabled(false);
  detailTextView_->setHidden(true);
  detailView_->addSubview(detailTextView_);

  historyRows_.numberOfRows = [this](TableView&, int) { return int(history_.size()); };
  historyRows_.cellForRow = [this](TableView& table, IndexPath path) {
    const QString identifier = "NRStatusBarOverlayHistoryCellID";
    auto cell = table.dequeueReusableCell(identifier);
    if (!cell) {
      cell = std::make_shared<TableViewCell>(CellStyle::kValue1, identifier);
      cell->setBackgroundColor(Qt::transparent);
      cell->textLabel()->setFont(Font::boldSystem(10));
      cell->detailTextLabel()->setFont(Font::boldSystem(12));
    }
    const bool isLight = StatusBar::shared().style() == StatusBar::Style::kLight;
    cell->textLabel()->setTextColor(isLight ? Qt::white : white(0.749));
    cell->detailTextLabel()->setTextColor(isLight ? Qt::white : white(0.749));
    cell->textLabel()->setText(history_.value(path.row));
    cell->detailTextLabel()->setText("✓");
    return cell;
  };
  historyTableView_ = std::make_shared<TableView>(below);
  historyTableView_->setBackgroundColor(Qt::transparent);
  historyTableView_->setRowHeight(kRow);
  historyTableView_->setSeparatorStyle(SeparatorStyle::kNone);
  historyTableView_->setDataSource(delegateOf(this, &NRStatusBarOverlay::historyRows_));
  historyTableView_->setHidden(true);
  detailView_->addSubview(historyTableView_);
}

void NRStatusBarOverlay::setDetailViewMode(DetailMode mode) {
  detailMode_ = mode;
  historyTableView_->setHidden(mode != DetailMode::kHistory);
  detailTextView_->setHidden(mode != DetailMode::kText);
}

void NRStatusBarOverlay::setHistoryEnabled(bool enabled) {
  setDetailViewMode(enabled ? DetailMode::kHistory : DetailMode::kCustom);
}

void NRStatusBarOverlay::setDetailText(const QString& text) {
  if (detailText_ == text) return;
  detailText_ = text;
  detailTextView_->setText(text);
  const QRectF frame = detailTextView_->frame();
  detailTextView_->setFrame(
      {frame.topLeft(), QSizeF(frame.width(), detailTextView_->contentSize().height())});
  setDetailViewHidden(isDetailViewHidden(), true);
}

bool NRStatusBarOverlay::isDetailViewHidden() const {
  return detailView_->isHidden() || detailView_->alpha() == 0 || detailView_->frame().bottom() < kStrip;
}

void NRStatusBarOverlay::setDetailViewHidden(bool hidden, bool animated) {
  const Timing timing{.duration = animated ? 0.4 : 0, .curve = hidden ? Curve::kEaseOut : Curve::kEaseIn};
  animate(timing, [&] {
    QRectF frame = detailView_->frame();
    if (!hidden && detailMode_ == DetailMode::kText) frame.setHeight(detailTextView_->height() + kStrip);
    frame.moveTop(hidden ? -frame.height() : 0);
    if (!hidden && isHistoryEnabled()) {
      // As much comes down as there are rows.
      const double above = kRow * double(kVisibleRows - std::min<qsizetype>(history_.size(), kVisibleRows));
      frame.setHeight(kDetail.height());  // a text may have changed it
      frame.moveTop(-above);
      const QRectF table = historyTableView_->frame();
      historyTableView_->setFrame({QPointF(table.x(), kStrip + above), table.size()});
    }
    detailView_->setFrame(frame);
  });
}

void NRStatusBarOverlay::addMessageToHistory(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  history_ << text;
  if (!isHistoryEnabled()) return historyTableView_->reloadData();
  setDetailViewHidden(isDetailViewHidden(), true);
  const IndexPath last{0, int(history_.size()) - 1};
  historyTableView_->insertRows({last}, RowAnimation::kFade);
  historyTableView_->scrollToRow(last, ScrollPosition::kTop, true);
}

void NRStatusBarOverlay::clearHistory() {
  history_.clear();
  historyTableView_->reloadData();
}

void NRStatusBarOverlay::setAnimation(Animation animation) {
  animation_ = animation;
  if (animation == Animation::kFallDown) {
    if (isShrinked()) setShrinked(false, true);
  } else if (!isDetailViewHidden()) {
    setDetailViewHidden(true, true);
  }
}

bool NRStatusBarOverlay::isShrinked() const { return backgroundView_->width() == kStub; }

void NRStatusBarOverlay::setShrinked(bool shrinked, bool animated) {
  if (shrinked == isShrinked()) return;
  animate({animated ? 0.3 : 0}, [&] {
    if (shrinked) {
      oldBackgroundViewFrame_ = backgroundView_->frame();
      backgroundView_->setFrame({width() - kStub, 0, kStub, backgroundView_->height()});
    } else {
      backgroundView_->setFrame(oldBackgroundViewFrame_);
    }
    for (const auto& label : {statusLabel1_, statusLabel2_}) {
      label->setHidden(shrinked);
      const QRectF frame = label->frame();
      if (!shrinked)
        label->setFrame({frame.x(), frame.y(), backgroundView_->width() - frame.x() - 5, frame.height()});
    }
  });
  setStatusBarBackground();
}

void NRStatusBarOverlay::contentViewClicked(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  if (isShrinked()) {
    setShrinked(false, true);
  } else if (!isDetailViewHidden()) {
    setDetailViewHidden(true, true);
  } else if (animation_ == Animation::kShrink) {
    setShrinked(true, true);
  } else if (animation_ == Animation::kFallDown) {
    setDetailViewHidden(false, true);
  }
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::contentViewSwipedUp(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  setDetailViewHidden(true, true);
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::contentViewSwipedDown(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  setDetailViewHidden(false, true);
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::saveState(bool synchronized) {
  UserDefaults::standard().set(kShrinkedKey, isShrinked());
  if (synchronized) UserDefaults::standard().synchronize();
}

void NRStatusBarOverlay::restoreState() { setShrinked(UserDefaults::standard().flag(kShrinkedKey), false); }
