#include "platform/views/lists/section_index.h"

#include "platform/views/lists/table_view.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/touches/drag_hold.h"
#include "platform/views/touches/touch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kFontSize = 11;
constexpr double kPitch = 14;

void drawGlass(QPainter& painter, const QPointF& middle, const QColor& color) {
  painter.setPen(QPen(color, 1.2, Qt::SolidLine, Qt::RoundCap));
  painter.setBrush(Qt::NoBrush);
  painter.drawEllipse(middle + QPointF(-1, -1), 3.2, 3.2);
  painter.drawLine(middle + QPointF(1.4, 1.4), middle + QPointF(4, 4));
}

}  // namespace

SectionIndex::SectionIndex() { addGestureRecognizer(std::make_shared<DragHold>(Qt::Vertical)); }
SectionIndex::~SectionIndex() = default;

void SectionIndex::setTitles(const QStringList& titles) {
  if (titles_ == titles) return;
  titles_ = titles;
  arrange();
}

void SectionIndex::sizeDidChange(const QSizeF& old) {
  if (old.height() != height()) arrange();
}

void SectionIndex::setColors(const QColor& text, const QColor& background) {
  color_ = text;
  setBackgroundColor(background);
  setNeedsDisplay();
}

void SectionIndex::arrange() {
  const int count = int(titles_.size());
  const int room = std::max(3, int(height() / kPitch));
  std::vector<QString> shown;
  if (count <= room) {
    shown.assign(titles_.begin(), titles_.end());
  } else {
    // Every other place is a dot; the ends stay.
    const int letters = (room + 1) / 2;
    for (int i = 0; i < letters; ++i) {
      if (i > 0) shown.push_back(QStringLiteral("•"));
      shown.push_back(titles_[int(std::lround(double(i) * (count - 1) / (letters - 1)))]);
    }
  }
  letters_.clear();
  for (const QString& title : shown) {
    letters_.push_back(title == TableView::kIndexSearch
                           ? nullptr
                           : std::make_unique<TextLayout>(AttributedText(title, Font::system(kFontSize)),
                                                          ParagraphStyle{},
                                                          QSizeF(TextLayout::kUnlimited, kPitch), 1));
  }
  setNeedsDisplay();
}

void SectionIndex::draw(QPainter& painter) {
  QPointF middle(width() / 2, (height() - kPitch * double(letters_.size()) + kPitch) / 2);
  for (const auto& letter : letters_) {
    if (letter) {
      letter->draw(painter, middle - QPointF(letter->size().width() / 2, letter->size().height() / 2),
                   color_);
    } else {
      drawGlass(painter, middle, color_);
    }
    middle.ry() += kPitch;
  }
}

void SectionIndex::choose(const Touch& touch) {
  const double extent = kPitch * double(letters_.size());
  if (titles_.isEmpty() || extent <= 0) return;
  const double part = (touch.location(this).y() - (height() - extent) / 2) / extent;
  const int index = std::clamp(int(std::floor(part * double(titles_.size()))), 0, int(titles_.size()) - 1);
  if (std::exchange(chosen_, index) != index && didChoose) didChoose(index);
}

void SectionIndex::touchesBegan(Touch& touch) { choose(touch); }
void SectionIndex::touchesMoved(Touch& touch) { choose(touch); }
void SectionIndex::touchesEnded(Touch&) { chosen_ = -1; }
void SectionIndex::touchesCancelled(Touch&) { chosen_ = -1; }
