#include "chat/media/browser/browser_window.h"

#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/window_stack.h"

#include <QKeyEvent>

void BrowserWindow::show() {
  setBackgroundColor(white(0, 0));
  setFillsScreen(true);
  open(kLevel);
}

void BrowserWindow::flyIn(const Image& image, const FlyingPicture::Place& from,
                          const FlyingPicture::Place& to, std::function<void()> completion) {
  flying_ = std::make_shared<FlyingPicture>(bounds(), image, from);
  addSubview(flying_);
  change(
      Qt::black, [&] { flying_->setPlace(to); }, std::move(completion));
}

void BrowserWindow::flyOut(const Image& image, const FlyingPicture::Place& from,
                           const FlyingPicture::Place& to, std::function<void()> completion) {
  if (!flying_) addSubview(flying_ = std::make_shared<FlyingPicture>(bounds(), image, from));
  change(
      white(0, 0), [&] { flying_->setPlace(to); }, std::move(completion));
}

void BrowserWindow::fadeOut(View* page, std::function<void()> completion) {
  const auto vanish = [](View* view) {
    if (!view) return;
    view->setTransform(view->transform() * QTransform::fromScale(1.5, 1.5));
    view->setAlpha(0);
  };
  change(
      white(0, 0), [&] { vanish(flying_ ? flying_.get() : page); }, std::move(completion));
}

void BrowserWindow::change(const QColor& background, const std::function<void()>& changes,
                           std::function<void()> completion) {
  if (!std::exchange(isIgnoringTouches_, true)) WindowStack::shared().beginIgnoringTouches();
  animate(
      {0.3},
      [&] {
        setBackgroundColor(background);
        changes();
      },
      [self = weak(this), change = ++changes_, completion = std::move(completion)](bool) {
        const auto kept = self.lock();
        if (!kept || kept->changes_ != change) return;
        kept->endChange();
        completion();
      });
}

void BrowserWindow::endChange() {
  ++changes_;
  if (const auto flying = std::exchange(flying_, nullptr)) flying->removeFromSuperview();
  if (std::exchange(isIgnoringTouches_, false)) WindowStack::shared().endIgnoringTouches();
}

void BrowserWindow::close() {
  endChange();
  park();
  setHidden(true);
}

bool BrowserWindow::keyPressed(const QKeyEvent& event) {
  if (const auto take = takeKey) take(event);
  return true;
}
