#pragma once

#include "platform/views/tree/view.h"

// A pattern in small: nine rings, of which those of the pattern are filled.
class DrawTableView : public View {
 public:
  static constexpr double kSide = 30;
  using View::View;

  const QString& keyString() const { return keyString_; }
  void setKeyString(const QString& key);

  void draw(QPainter& painter) override;

 private:
  QString keyString_;
};
