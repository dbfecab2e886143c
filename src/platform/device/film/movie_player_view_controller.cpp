#include "platform/device/film/movie_player_view_controller.h"

#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/slider.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"

#include <QFileInfo>
#include <QKeyEvent>

namespace {

constexpr double kBarHeight = 48;
constexpr double kJumpSeconds = 5;
constexpr double kSecondsUntilHidden = 3;

Image symbol(const std::vector<QPolygonF>& shapes) {
  return Image({16, 16}, [shapes](QPainter& painter, const QRectF& target) {
    QPainterPath path;
    for (const QPolygonF& shape : shapes) path.addPolygon(shape.translated(target.topLeft()));
    painter.fillPath(path, Qt::white);
  });
}

QString timeText(double seconds) {
  const int whole = int(std::clamp(seconds, 0.0, 1e6));
  return QString::asprintf("%02d:%02d", whole / 60, whole % 60);
}

std::shared_ptr<Label> addLabel(View& view, const QRectF& frame, double size, unsigned autoresizing) {
  const auto label = std::make_shared<Label>(frame);
  label->setFont(Font::system(size));
  label->setTextColor(Qt::white);
  label->setAlignment(TextAlignment::kCenter);
  label->setAutoresizing(autoresizing);
  view.addSubview(label);
  return label;
}

}  // namespace

void MoviePlayerViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  const auto& screen = player_.view();
  screen->setFrame(view()->bounds());
  screen->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  screen->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction(
      [this](GestureRecognizer&) { showControls(bar_->alpha() == 0 || player_.facts().size.isEmpty()); });
  screen->addGestureRecognizer(tap);
  view()->addSubview(screen);
  notice_ = addLabel(*view(), view()->bounds().adjusted(20, 0, -20, 0), 17, kFlexibleWidth | kFlexibleHeight);
  addControls();
  answerPlayer();
  absence_ = observe(kApplicationWillResignActiveNotification, [this](const Notification&) { pause(); });
  player_.open(path_);
}

void MoviePlayerViewController::addControls() {
  const double width = view()->width();
  done_ = std::make_shared<Button>(QRectF(10, 28, 58, 30), Button::Kind::kSystem);
  done_->setTitle("完成");
  done_->setFont(Font::system(15));
  done_->setTitleColor(Qt::white);
  done_->setBackgroundColor(white(0.15, 0.8));
  done_->setCornerRadius(15);
  done_->setHidden(!closesItself);
  done_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { finish(); });
  view()->addSubview(done_);

  bar_ = std::make_shared<View>(QRectF(0, view()->height() - kBarHeight, width, kBarHeight));
  bar_->setAutoresizing(kFlexibleWidth | kFlexibleTopMargin);
  bar_->setBackgroundColor(white(0.12, 0.8));
  view()->addSubview(bar_);
  toggle_ = std::make_shared<Button>(QRectF(0, 0, 44, kBarHeight));
  toggle_->setImage(symbol({QPolygonF({{2, 0}, {15, 8}, {2, 16}})}));
  toggle_->setImage(symbol({QRectF(2, 1, 4, 14), QRectF(10, 1, 4, 14)}), Control::kSelected);
  toggle_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { toggle(); });
  bar_->addSubview(toggle_);
  elapsed_ = addLabel(*bar_, {40, 0, 44, kBarHeight}, 12, 0);
  remaining_ = addLabel(*bar_, {width - 54, 0, 50, kBarHeight}, 12, kFlexibleLeftMargin);

  slider_ = std::make_shared<Slider>(QRectF(86, 0, width - 142, kBarHeight));
  slider_->setAutoresizing(kFlexibleWidth);
  slider_->setTrackColors(Qt::white, white(1, 0.3));
  slider_->setThumbImage(Image::solid(Qt::white, {14, 14}, 7));
  slider_->addAction(ControlEvent::kValueChanged,
                     [this](Control&) { showTime(slider_->value() * player_.duration()); });
  for (const auto event : {ControlEvent::kTouchUpInside, ControlEvent::kTouchUpOutside}) {
    slider_->addAction(event, [this](Control&) { seek(slider_->value() * player_.duration()); });
  }
  bar_->addSubview(slider_);
  showTime(0);
}

void MoviePlayerViewController::answerPlayer() {
  events_.didBecomeReady = [this] {
    if (player_.facts().size.isEmpty()) notice_->setText(QFileInfo(path_).completeBaseName());
    showTime(0);
  };
  events_.didProgress = [this](double seconds) {
    if (!slider_->isTracking()) showTime(seconds);
  };
  events_.didFinish = [this] {
    pause();
    showTime(0);
    finish();
  };
  events_.didFail = [this] {
    pause();
    notice_->setText("无法播放此文件");
    bar_->setHidden(true);
  };
  player_.progressInterval = 0.2;
  player_.delegate = delegateOf(this, &MoviePlayerViewController::events_);
}

void MoviePlayerViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (!std::exchange(hasBegun_, true)) play();
}

void MoviePlayerViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  pause();
}

bool MoviePlayerViewController::keyPressed(const QKeyEvent& event) {
  if (event.key() == Qt::Key_Space) {
    toggle();
  } else if (event.key() == Qt::Key_Left || event.key() == Qt::Key_Right) {
    seek(player_.currentTime() + (event.key() == Qt::Key_Left ? -kJumpSeconds : kJumpSeconds));
  } else if (event.key() == Qt::Key_Escape && closesItself) {
    finish();
  } else {
    return ViewController::keyPressed(event);
  }
  return true;
}

void MoviePlayerViewController::play() {
  view();
  player_.play();
  showControls(true);
}

void MoviePlayerViewController::pause() {
  player_.pause();
  if (isViewLoaded()) showControls(true);
}

void MoviePlayerViewController::seek(double seconds) {
  player_.seek(seconds);
  showTime(std::clamp(seconds, 0.0, player_.duration()));
  showControls(true);
}

void MoviePlayerViewController::showTime(double seconds) {
  const double duration = player_.duration();
  elapsed_->setText(timeText(seconds));
  remaining_->setText('-' + timeText(std::round(duration) - std::floor(seconds)));
  if (!slider_->isTracking()) slider_->setValue(duration > 0 ? seconds / duration : 0);
}

void MoviePlayerViewController::showControls(bool shows) {
  toggle_->setSelected(player_.isPlaying());
  animate({0.2}, [&] {
    bar_->setAlpha(shows);
    done_->setAlpha(shows);
  });
  hiding_.stop();
  if (!shows || !player_.isPlaying()) return;
  hiding_ = Timer::once(kSecondsUntilHidden, [this] {
    if (!player_.facts().size.isEmpty()) showControls(slider_->isTracking());
  });
}

void MoviePlayerViewController::finish() {
  const auto held = ref(this);
  postNotification(kMoviePlayerPlaybackDidFinishNotification);
  if (closesItself && presentingViewController() && !isBeingDismissed()) dismissViewControllerAnimated(true);
}
