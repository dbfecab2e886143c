#include "platform/views/controls/wheel_picker.h"

#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double kNotch = 60;  // points that a mouse wheel asks for

}  // namespace

// A column of rows on a drum: the further from the middle, the flatter and paler.
class WheelPicker::Wheel : public ScrollView {
 public:
  explicit Wheel(std::vector<QString> titles) : titles_(std::move(titles)), layouts_(titles_.size()) {
    setShowsVerticalIndicator(false);
    setTakesEveryClick(true);
    setDecelerationRate(ScrollMotion::kFastRate);
    answers_->willEndDragging = [this](ScrollView&, const QPointF&, QPointF& target) {
      target.setY(offsetOf(rowAt(target.y())));
    };
    const auto settle = [this](ScrollView&) { settled(); };
    answers_->didEndDecelerating = settle;
    answers_->didEndScrollingAnimation = settle;
    answers_->didEndDragging = [this](ScrollView&, bool willDecelerate) {
      if (!willDecelerate) settled();
    };
    setDelegate(answers_);
  }

  std::function<void(int)> selected;

  // While it turns by itself, what is in the middle counts.
  int row() const { return isDragging() || isDecelerating() ? rowAt(contentOffset().y()) : row_; }

  void select(int row, bool animated) {
    if (titles_.empty()) return;
    row_ = std::clamp(row, 0, static_cast<int>(titles_.size()) - 1);
    setContentOffset({0, offsetOf(row_)}, animated);
  }

  void draw(QPainter& painter) override {
    const double radius = height() / 2;
    const double middle = bounds().center().y();
    const double arc = radius * std::numbers::pi / 2;
    for (size_t i = 0; i < titles_.size(); ++i) {
      const double way = (static_cast<double>(i) + 0.5) * kRowHeight - middle;
      if (std::abs(way) >= arc) continue;
      const double angle = way / radius;
      const double flat = std::cos(angle);
      if (flat < 0.15) continue;
      if (!layouts_[i]) {
        layouts_[i] = std::make_unique<TextLayout>(
            AttributedText(titles_[i], Font::system(20)),
            ParagraphStyle{.lineBreak = LineBreak::kTruncateTail, .alignment = TextAlignment::kCenter},
            QSizeF(std::max(1.0, width() - 8), kRowHeight), 1);
      }
      const double nearness = std::clamp(1 - std::abs(way) / kRowHeight, 0.0, 1.0);
      painter.save();
      painter.translate(4, middle + radius * std::sin(angle));
      painter.scale(1, flat);
      layouts_[i]->draw(painter, {0, -layouts_[i]->size().height() / 2},
                        faded(palette::text(), 0.12 + flat * (0.33 + 0.55 * nearness)));
      painter.restore();
    }
  }

  std::vector<QRectF> pressPlaces() const override { return {bounds()}; }

  bool walk(Qt::Key key) override {
    if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
    choose(row() + (key == Qt::Key_Up ? -1 : 1));
    return true;
  }

  // A notch is a row.
  bool wheelTurned(const ::Wheel& turned) override {
    ::Wheel wheel = turned;
    if (turned.phase == ::Wheel::Phase::kNone) wheel.delta *= kRowHeight / kNotch;
    return ScrollView::wheelTurned(wheel);
  }

  void touchesEnded(Touch& touch) override {
    const double way = touch.location(this).y() - bounds().center().y();
    const double angle = std::asin(std::clamp(way / (height() / 2), -1.0, 1.0));
    const int steps = static_cast<int>(std::lround(angle * height() / 2 / kRowHeight));
    if (steps != 0) {
      choose(rowAt(contentOffset().y()) + steps);
    } else {
      ScrollView::touchesEnded(touch);
    }
  }

 protected:
  void sizeDidChange(const QSizeF& old) override {
    ScrollView::sizeDidChange(old);
    layouts_.clear();
    layouts_.resize(titles_.size());
    const double edge = (height() - kRowHeight) / 2;
    setContentInset({0, edge, 0, edge});
    setContentSize({width(), kRowHeight * static_cast<double>(titles_.size())});
    setContentOffset({0, offsetOf(row_)});
  }

 private:
  double offsetOf(int row) const { return row * kRowHeight - (height() - kRowHeight) / 2; }
  int rowAt(double offset) const {
    const double row = (offset + (height() - kRowHeight) / 2) / kRowHeight;
    return std::clamp(static_cast<int>(std::lround(row)), 0,
                      std::max(0, static_cast<int>(titles_.size()) - 1));
  }
  // It counts at once: who confirms doesn't wait until the wheel stands still.
  void choose(int row) {
    const int before = row_;
    select(row, true);
    if (row_ != before && selected) selected(row_);
  }
  void settled() {
    const int row = rowAt(contentOffset().y());
    if (row == std::exchange(row_, row) || !selected) return;
    selected(row);
  }

  std::vector<QString> titles_;
  std::vector<std::unique_ptr<TextLayout>> layouts_;
  std::shared_ptr<ScrollDelegate> answers_ = std::make_shared<ScrollDelegate>();
  int row_ = 0;
};

WheelPicker::WheelPicker(const QRectF& frame) : View(frame) { setClipsToBounds(true); }

WheelPicker::~WheelPicker() = default;

void WheelPicker::setDelegate(std::weak_ptr<WheelPickerDelegate> delegate) {
  delegate_ = std::move(delegate);
  reload();
}

void WheelPicker::reload() {
  std::vector<int> rows;
  for (const auto& wheel : wheels_) {
    rows.push_back(wheel->row());
    wheel->removeFromSuperview();
  }
  wheels_.clear();
  const int count = ask(delegate_, &WheelPickerDelegate::numberOfWheels, 1, *this);
  for (int i = 0; i < count; ++i) {
    std::vector<QString> titles;
    const int size = ask(delegate_, &WheelPickerDelegate::numberOfRows, 0, *this, i);
    for (int row = 0; row < size; ++row) {
      titles.push_back(ask(delegate_, &WheelPickerDelegate::titleForRow, QString(), *this, i, row));
    }
    const auto wheel = std::make_shared<Wheel>(std::move(titles));
    wheel->selected = [this, i](int row) {
      ask(delegate_, &WheelPickerDelegate::didSelectRow, *this, i, row);
    };
    wheels_.push_back(wheel);
    addSubview(wheel);
    if (static_cast<size_t>(i) < rows.size()) wheel->select(rows[static_cast<size_t>(i)], false);
  }
  setNeedsLayout();
}

int WheelPicker::selectedRow(int wheel) const {
  return wheel >= 0 && wheel < numberOfWheels() ? wheels_[static_cast<size_t>(wheel)]->row() : -1;
}

void WheelPicker::selectRow(int wheel, int row, bool animated) {
  if (wheel >= 0 && wheel < numberOfWheels()) wheels_[static_cast<size_t>(wheel)]->select(row, animated);
}

void WheelPicker::setShowsSelectionIndicator(bool shows) {
  showsIndicator_ = shows;
  setNeedsDisplay();
}

void WheelPicker::layoutSubviews() {
  View::layoutSubviews();
  std::vector<double> widths;
  double total = 0;
  for (int i = 0; i < numberOfWheels(); ++i) {
    widths.push_back(
        ask(delegate_, &WheelPickerDelegate::widthOfWheel, width() / numberOfWheels(), *this, i));
    total += widths.back();
  }
  double x = (width() - total) / 2;
  for (size_t i = 0; i < wheels_.size(); ++i) {
    wheels_[i]->setFrame({x, 0, widths[i], height()});
    x += widths[i];
  }
}

void WheelPicker::draw(QPainter& painter) {
  if (!showsIndicator_) return;
  painter.setPen(Qt::NoPen);
  painter.setBrush(white(0, 0.045));
  painter.drawRoundedRect(QRectF(8, (height() - kRowHeight) / 2, width() - 16, kRowHeight), 7, 7);
}
