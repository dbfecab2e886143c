#include "app/login/gd_guide_view_controller.h"

#include "api/shell.h"
#include "app/lock_overlay.h"
#include "platform/base/localized.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/advertising/ad_guide_view.h"
#include "utilities/images.h"

#include <algorithm>
#include <cmath>
#include <QKeyEvent>

namespace {

const QStringList kWords = {"随时沟通", "同事都在这里", "安全可靠"};  // one a page
const int kPages = int(kWords.size());
constexpr double kSlide = 0.4;
constexpr double kAdvertisement = 3;

QRectF onscreenFrame() { return Phone::shared().screenBounds(); }
QRectF offscreenFrame() { return onscreenFrame().translated(0, -onscreenFrame().height()); }

// Whoever types while the launch picture passes by means the login screen, and gets to see it. Whoever clicks
// means it, too; a signed-in user's screens take no click that can't be seen.
class LaunchWindow : public OverlayWindow {
 public:
  LaunchWindow() { isBarrier = false; }
  View* hitTest(const QPointF& point) override {
    return Shell::shared()->navigationController() ? OverlayWindow::hitTest(point) : nullptr;
  }
  bool keyPressed(const QKeyEvent&) override {
    GDGuideViewController::hide();
    return false;
  }
};

}  // namespace

std::shared_ptr<GDGuideViewController> GDGuideViewController::sharedGuide() {
  static auto* guide =
      new auto(std::make_shared<GDGuideViewController>());  // views may end after the statics
  return *guide;
}

void GDGuideViewController::show() { sharedGuide()->showGuide(); }
void GDGuideViewController::showAdGuid() { sharedGuide()->showGuideWithIds(); }
void GDGuideViewController::hide() { sharedGuide()->hideGuide(); }

void GDGuideViewController::loadView() {
  const auto view = std::make_shared<View>(offscreenFrame());
  view->setBackgroundColor(Qt::white);
  setView(view);
}

void GDGuideViewController::showGuide() {
  const QSizeF size = onscreenFrame().size();
  for (const auto& old : std::vector<std::shared_ptr<View>>(view()->subviews())) old->removeFromSuperview();

  scrolls_.didScroll = [this](ScrollView& pages) { scrolled(pages); };
  pageScroll_ = std::make_shared<ScrollView>(QRectF(QPointF(), size));
  pageScroll_->setPagingEnabled(true);
  pageScroll_->setBounces(false);
  pageScroll_->setShowsHorizontalIndicator(false);
  pageScroll_->setContentSize({size.width() * kPages, size.height()});
  pageScroll_->setDelegate(delegateOf(this, &GDGuideViewController::scrolls_));
  for (int i = 0; i < kPages; ++i) {
    const auto page = std::make_shared<ImageView>(QRectF({i * size.width(), 0}, size));
    page->setImage(images::pngImageNamed(QString("guide_%1").arg(i + 1)));
    const auto words = std::make_shared<Label>(QRectF(0, 380, size.width(), 30));
    words->setText(localized(kWords[i]));
    words->setFont(Font::boldSystem(22));
    words->setTextColor(Qt::white);
    words->setAlignment(TextAlignment::kCenter);
    page->addSubview(words);
    pageScroll_->addSubview(page);
  }
  const auto enter =
      std::make_shared<Button>(QRectF((kPages - 0.5) * size.width() - 70, size.height() - 100, 140, 40));
  enter->setBackgroundImage(images::pngImageNamed("guide_btn"));
  enter->setTitle(localized("立即体验"));
  enter->setTitleColor(Qt::white);
  enter->addAction(ControlEvent::kTouchUpInside, [this](Control&) { hideGuide(); });
  pageScroll_->addSubview(enter);
  view()->addSubview(pageScroll_);
  const auto click = std::make_shared<TapGestureRecognizer>();
  click->addAction([this](GestureRecognizer&) { showNextPage(); });
  pageScroll_->addGestureRecognizer(click);

  guideDot_ = std::make_shared<ImageView>(QRectF(size.width() / 2 - 20, size.height() - 24, 40, 9));
  view()->addSubview(guideDot_);
  scrolled(*pageScroll_);
  const auto window = std::make_shared<OverlayWindow>();
  window->keyHandler = [this](const QKeyEvent&) {
    hideGuide();
    return true;
  };
  slideIn(window);
}

void GDGuideViewController::scrolled(const ScrollView& pages) {
  const int page = int(std::floor(pages.contentOffset().x() / pages.width() + 0.5));
  guideDot_->setImage(
      images::pngImageNamed(QString("guide_dot_%1").arg(std::clamp(page, 0, kPages - 1) + 1)));
}

// For a mouse, which doesn't invite to swipe.
void GDGuideViewController::showNextPage() {
  const int page = int(pageScroll_->contentOffset().x() / pageScroll_->width());
  pageScroll_->setContentOffset({std::min(page + 1, kPages - 1) * pageScroll_->width(), 0}, true);
}

void GDGuideViewController::showGuideWithIds() {
  const auto advertisement = std::make_shared<AdGuideView>(QRectF(QPointF(), onscreenFrame().size()));
  if (!advertisement->setupAdvertise()) return;
  adGuideView_ = advertisement;
  view()->addSubview(adGuideView_);
  slideIn(std::make_shared<LaunchWindow>());
  runAfter(kAdvertisement, [] { hide(); });
}

void GDGuideViewController::slideIn(const std::shared_ptr<OverlayWindow>& window) {
  if (animating_ || view()->window()) return;
  window_ = window;
  window_->open(LockOverlay::kLevel - 1);  // a lock that falls due meanwhile covers it
  StatusBar::shared().setHidden(true);
  view()->setFrame(offscreenFrame());
  window_->addSubview(view());
  animating_ = true;
  animate(
      {kSlide}, [this] { view()->setFrame(onscreenFrame()); }, [this](bool) { animating_ = false; });
}

void GDGuideViewController::hideGuide() {
  if (animating_ || !view()->window()) return;
  animating_ = true;
  window_->leave();  // a Tab that follows at once is meant for the login screen, too
  StatusBar::shared().setHidden(false);
  animate(
      {kSlide}, [this] { view()->setFrame(offscreenFrame()); },
      [this](bool) {
        animating_ = false;
        view()->removeFromSuperview();
        window_->park();
        window_ = nullptr;
      });
}
