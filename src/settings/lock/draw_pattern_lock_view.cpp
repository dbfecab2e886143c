#include "settings/lock/draw_pattern_lock_view.h"

#include "platform/views/tree/color.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kPitch = 95;
constexpr double kLineWidth = 4;
constexpr int kGlow = 5;  // points on each side of the line

}  // namespace

std::shared_ptr<DrawPatternLockView> DrawPatternLockView::withDots(const Dots& dots) {
  const auto board = std::make_shared<DrawPatternLockView>(QRectF(0, 0, kSide, kSide));
  board->pictures_ = dots;
  board->setTakesEveryClick(true);
  for (int i = 0; i < 9; ++i) {
    const auto dot = std::make_shared<ImageView>(images::pngImageNamed(dots.plain));
    const int column = i % 3, row = i / 3;
    frame::setOrigin(*dot, {kPitch * column, kPitch * row});
    dot->setTag(i + 1);
    board->addSubview(dot);
    board->dots_.push_back(dot);
  }
  board->clearLightAndLine();
  return board;
}

void DrawPatternLockView::drawLineFromLastDotTo(const QPointF& point) {
  trackPointValue_ = point;
  for (const auto& dot : dots_) {
    if (!dot->frame().contains(point) || paths_.contains(dot->tag())) continue;
    paths_.append(dot->tag());
    dot->setHighlighted(true);
  }
  setNeedsDisplay();
}

QString DrawPatternLockView::getKey() const {
  QString key;
  for (const int number : paths_) key += QString::asprintf("%02d", number);
  return key;
}

void DrawPatternLockView::showWrong() { changeLineColor(rgb(255, 0, 0, 0.8), pictures_.wrong); }

void DrawPatternLockView::clearLightAndLine() {
  paths_.clear();
  trackPointValue_.reset();
  for (const auto& dot : dots_) dot->setHighlighted(false);
  changeLineColor(Qt::white, pictures_.reached);
}

void DrawPatternLockView::changeLineColor(const QColor& color, const QString& dotPicture) {
  lineColor_ = color;
  const Image picture = images::pngImageNamed(dotPicture);
  for (const auto& dot : dots_) dot->setHighlightedImage(picture);
  setNeedsDisplay();
}

void DrawPatternLockView::draw(QPainter& painter) {
  if (paths_.isEmpty() || !trackPointValue_) return;
  QPolygonF line;
  for (const int number : paths_) line << dots_[size_t(number - 1)]->center();
  line << *trackPointValue_;
  painter.save();
  painter.setClipRect(bounds(), Qt::IntersectClip);  // the finger may be anywhere
  const auto stroke = [&](const QColor& color, double width) {
    painter.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(line);
  };
  // Faint strokes, each narrower than the last, add up to a glow.
  for (int reach = kGlow; reach > 0; --reach) stroke(rgb(255, 255, 0, 0.1), kLineWidth + 2 * reach);
  stroke(lineColor_, kLineWidth);
  painter.restore();
}
