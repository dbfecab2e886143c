#pragma once

#include "chat/media/paging/flying_picture.h"
#include "ui_kit/alerts/overlay_window.h"

// The window in which a photo browser lies above everything, the status bar too. It has all keys until it
// leaves, and while it fades in or out nothing can be touched. close() gives back whatever it has taken, at
// any moment.
class BrowserWindow : public OverlayWindow {
 public:
  static constexpr double kLevel = kWindowLevelStatusBar + 1;

  std::function<void(const QKeyEvent&)> takeKey;

  void show();
  // Black comes while the picture grows from one place to the other.
  void flyIn(const Image& image, const FlyingPicture::Place& from, const FlyingPicture::Place& to,
             std::function<void()> completion);
  // A picture that is still on its way in turns back where it is.
  void flyOut(const Image& image, const FlyingPicture::Place& from, const FlyingPicture::Place& to,
              std::function<void()> completion);
  // For a picture that has no place to go to.
  void fadeOut(View* page, std::function<void()> completion);
  void close();

  bool keyPressed(const QKeyEvent& event) override;

 private:
  // A change that is overtaken by another, or by the end, doesn't complete.
  void change(const QColor& background, const std::function<void()>& changes,
              std::function<void()> completion);
  void endChange();

  std::shared_ptr<FlyingPicture> flying_;
  int changes_ = 0;
  bool isIgnoringTouches_ = false;
};
