#pragma once

#include "platform/views/tree/image_view.h"

#include <optional>

// The board of three by three dots, numbered from 1 row by row, and the line through those that were reached.
class DrawPatternLockView : public View {
 public:
  static constexpr double kSide = 242;

  // Names of pictures.
  struct Dots {
    QString plain, reached, wrong;
  };
  using View::View;
  static std::shared_ptr<DrawPatternLockView> withDots(const Dots& dots);

  // The finger is at this point of the board. Only a dot that it touches joins, and only once.
  void drawLineFromLastDotTo(const QPointF& point);
  // Two digits a dot, in the order in which they were reached.
  QString getKey() const;
  // Line and dots turn red until the board is cleared.
  void showWrong();
  void clearLightAndLine();

  void draw(QPainter& painter) override;

 private:
  void changeLineColor(const QColor& color, const QString& dotPicture);

  Dots pictures_;
  std::vector<std::shared_ptr<ImageView>> dots_;
  QList<int> paths_;
  std::optional<QPointF> trackPointValue_;
  QColor lineColor_;
};
