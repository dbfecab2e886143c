#pragma once

#include "platform/base/timer.h"

#include <memory>
#include <QRectF>

class StatusBarView;
class Window;

// The strip above everything with the time of day. It shows while there is a Screen; its state can be set and
// read at any time. Main thread only.
class StatusBar {
 public:
  enum class Style { kDark, kLight };  // of its letters

  static StatusBar& shared();

  bool isHidden() const { return isHidden_; }
  void setHidden(bool hidden, bool animated = false);  // fades
  Style style() const { return style_; }
  void setStyle(Style style);
  // Shown while more begins than ends have been called.
  void beginActivity();
  void endActivity();
  QRectF frame() const;  // empty while hidden

 private:
  friend class Screen;
  void attach(bool isAttached);
  void showTime();

  std::shared_ptr<Window> window_;
  std::shared_ptr<StatusBarView> view_;
  Timer minute_;
  Style style_ = Style::kDark;
  int activities_ = 0;
  bool isHidden_ = false;
};
