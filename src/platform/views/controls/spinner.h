#pragma once

#include "platform/base/timer.h"
#include "platform/views/tree/view.h"

// Says that something is going on for an unknown time. It can't be seen while it stands still.
class Spinner : public View {
 public:
  enum class Kind { kWhiteLarge, kWhite, kGray };

  explicit Spinner(Kind kind = Kind::kGray);

  void setKind(Kind kind);  // sets size and colour
  void setColor(const QColor& color);
  void startAnimating();
  void stopAnimating();
  bool isAnimating() const { return isAnimating_; }

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;
  void didMoveToWindow() override;

 private:
  void run();

  Kind kind_ = Kind::kGray;
  QColor color_;
  bool isAnimating_ = false;
  int step_ = 0;
  Timer timer_;
};
