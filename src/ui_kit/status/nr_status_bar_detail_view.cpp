#include "ui_kit/status/nr_status_bar_detail_view.h"

#include "platform/views/bars/status_bar.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

namespace {

constexpr double kStrip = 20;
constexpr QSizeF kDetail{280, 145};
constexpr double kRow = 25;
constexpr int kVisibleRows = 5;

}  // namespace

NRStatusBarDetailView::NRStatusBarDetailView(double windowWidth)
    : View(QRectF({(windowWidth - kDetail.width()) / 2, -kDetail.height()}, kDetail)) {
  setAlpha(0.9);
  setAutoresizing(kFlexibleLeftMargin | kFlexibleRightMargin);

  const QRectF below(0, kStrip, kDetail.width(), kDetail.height() - kStrip);
  detailTextView_ = std::make_shared<TextView>(below);
  detailTextView_->setBackgroundColor(Qt::transparent);
  detailTextView_->setTextColor(Qt::transparent);
  detailTextView_->setEditable(false);
  detailTextView_->setUserInteractionEnabled(false);
  detailTextView_->setHidden(true);
  addSubview(detailTextView_);

  historyRows_->numberOfRows = [this](TableView&, int) { return int(history_.size()); };
  historyRows_->cellForRow = [this](TableView& table, IndexPath path) {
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
  historyTableView_->setDataSource(historyRows_);
  historyTableView_->setHidden(true);
  addSubview(historyTableView_);
}

void NRStatusBarDetailView::setDetailViewMode(DetailMode mode) {
  detailMode_ = mode;
  historyTableView_->setHidden(mode != DetailMode::kHistory);
  detailTextView_->setHidden(mode != DetailMode::kText);
}

void NRStatusBarDetailView::setHistoryEnabled(bool enabled) {
  setDetailViewMode(enabled ? DetailMode::kHistory : DetailMode::kCustom);
}

void NRStatusBarDetailView::setDetailText(const QString& text) {
  if (detailText_ == text) return;
  detailText_ = text;
  detailTextView_->setText(text);
  const QRectF frame = detailTextView_->frame();
  detailTextView_->setFrame(
      {frame.topLeft(), QSizeF(frame.width(), detailTextView_->contentSize().height())});
  setDetailViewHidden(isDetailViewHidden(), true);
}

bool NRStatusBarDetailView::isDetailViewHidden() const {
  return isHidden() || alpha() == 0 || frame().bottom() < kStrip;
}

void NRStatusBarDetailView::setDetailViewHidden(bool hidden, bool animated) {
  const Timing timing{.duration = animated ? 0.4 : 0, .curve = hidden ? Curve::kEaseOut : Curve::kEaseIn};
  animate(timing, [&] {
    QRectF place = frame();
    if (!hidden && detailMode_ == DetailMode::kText) place.setHeight(detailTextView_->height() + kStrip);
    place.moveTop(hidden ? -place.height() : 0);
    if (!hidden && isHistoryEnabled()) {
      // As much comes down as there are rows.
      const double above = kRow * double(kVisibleRows - std::min<qsizetype>(history_.size(), kVisibleRows));
      place.setHeight(kDetail.height());  // a text may have changed it
      place.moveTop(-above);
      const QRectF table = historyTableView_->frame();
      historyTableView_->setFrame({QPointF(table.x(), kStrip + above), table.size()});
    }
    setFrame(place);
  });
}

void NRStatusBarDetailView::addMessageToHistory(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  history_ << text;
  if (!isHistoryEnabled()) return historyTableView_->reloadData();
  setDetailViewHidden(isDetailViewHidden(), true);
  const IndexPath last{0, int(history_.size()) - 1};
  historyTableView_->insertRows({last}, RowAnimation::kFade);
  historyTableView_->scrollToRow(last, ScrollPosition::kTop, true);
}

void NRStatusBarDetailView::clearHistory() {
  history_.clear();
  historyTableView_->reloadData();
}
