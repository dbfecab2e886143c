#pragma once

#include "platform/views/tree/view.h"

// Heights of windows; anything between is fine.
inline constexpr double kWindowLevelNormal = 0;
inline constexpr double kWindowLevelStatusBar = 1000;
inline constexpr double kWindowLevelAlert = 2000;

// A root of views on the phone's screen. Windows lie in order of their level, newer ones on top; they are no
// windows of the desktop. A window starts hidden and belongs to whoever made it: it leaves the screen when
// its last reference goes.
class Window : public View {
 public:
  Window();  // as large as the screen
  explicit Window(const QRectF& frame);
  ~Window() override;

  // While it is visible, no key and no input method reaches a window below it. Set before it is shown.
  bool isBarrier = false;

  double level() const { return level_; }
  void setLevel(double level);
  void setHidden(bool hidden) override;
  void makeKeyAndVisible();
  // The key window is offered the keys that no editor takes.
  void makeKey();
  bool isKey() const;

  const std::shared_ptr<ViewController>& rootViewController() const { return root_; }
  void setRootViewController(std::shared_ptr<ViewController> controller);

  // Takes also what a wide desktop window leaves beside the phone, as a film does on a phone that is held on
  // its side.
  void setFillsScreen(bool fills);
  bool fillsScreen() const { return fillsScreen_; }

  Window* window() const override { return const_cast<Window*>(this); }
  Responder* nextResponder() const override { return nullptr; }

 private:
  double level_ = kWindowLevelNormal;
  std::shared_ptr<ViewController> root_;
  bool fillsScreen_ = false;
};
