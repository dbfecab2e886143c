#include "ui_kit/status/nr_status_bar_overlay.h"

#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controls/progress_bar.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "utilities/theme.h"

namespace {

constexpr double kHeight = 20;
constexpr double kMargin = 5;
constexpr double kBehindMark = 24;  // where a text begins beside a spinner or mark
constexpr double kScroll = 0.6;
constexpr double kStub = 26;
constexpr double kPause = 0.4;  // how long a message stays at least, once it stands
const QString kShrinkedKey = "kNRStatusBarOverlayStateShrinked";

// What covers the undone part of a text: a light strip with a dark lower edge.
Image cover() {
  return Image({5, kHeight}, [](QPainter& painter, const QRectF& target) {
    QLinearGradient light(target.topLeft(), target.bottomLeft());
    light.setColorAt(0, rgb(239, 246, 249));
    light.setColorAt(0.5, rgb(235, 243, 246));
    light.setColorAt(1, rgb(189, 197, 201));
    painter.fillRect(target, light);
    const double edge = target.height() / kHeight / 2;
    painter.fillRect(QRectF(target.left(), target.bottom() - edge, target.width(), edge), rgb(92, 99, 104));
  });
}

}  // namespace

std::shared_ptr<NRStatusBarOverlay> NRStatusBarOverlay::sharedOverlay() {
  if (!MainQueue::isMainThread()) {
    std::shared_ptr<NRStatusBarOverlay> overlay;
    runOnMainAndWait([&] { overlay = sharedOverlay(); });
    return overlay;
  }
  static auto* overlay = [] {
    auto* made = new std::shared_ptr<NRStatusBarOverlay>(std::make_shared<NRStatusBarOverlay>());
    (*made)->build();
    return made;
  }();
  return *overlay;
}

NRStatusBarOverlay::NRStatusBarOverlay() : Window({0, 0, Phone::shared().size.width(), kHeight}) {}
NRStatusBarOverlay::~NRStatusBarOverlay() = default;

void NRStatusBarOverlay::build() {
  setLevel(kWindowLevelStatusBar + 1);
  setAlpha(0);
  detailView_ = std::make_shared<NRStatusBarDetailView>(width());
  addSubview(detailView_);

  backgroundView_ = std::make_shared<View>(bounds());
  backgroundView_->setClipsToBounds(true);
  backgroundView_->setAutoresizing(kFlexibleWidth);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) { contentViewClicked(recognizer); });
  backgroundView_->addGestureRecognizer(tap);
  addSubview(backgroundView_);
  oldBackgroundViewFrame_ = backgroundView_->frame();

  const auto add = [this](const std::shared_ptr<View>& view) {
    view->setUserInteractionEnabled(false);
    backgroundView_->addSubview(view);
  };
  activityIndicator_ = std::make_shared<Spinner>(Spinner::Kind::kWhite);
  activityIndicator_->setFrame({6, 3, kHeight - 6, kHeight - 6});
  activityIndicator_->setTransform(QTransform::fromScale(0.75, 0.75));
  add(activityIndicator_);

  finishedLabel_ = std::make_shared<Label>(QRectF(4, 1, kHeight, kHeight - 1));
  finishedLabel_->setTextColor(Qt::white);
  finishedLabel_->setMinimumScale(0.5);
  finishedLabel_->setHidden(true);
  add(finishedLabel_);

  for (const auto label : {&statusLabel1_, &statusLabel2_}) {
    const double y = label == &statusLabel1_ ? 0 : kHeight;
    *label = std::make_shared<Label>(QRectF(5, y, width() - 10, kHeight - 1));
    (*label)->setFont(Font::boldSystem(12));
    (*label)->setTextColor(Qt::white);
    (*label)->setAutoresizing(kFlexibleWidth);
    add(*label);
  }
  hiddenStatusLabel_ = statusLabel2_;

  progressView_ = std::make_shared<ImageView>(backgroundView_->frame());
  progressView_->setImage(cover());
  progressView_->setAlpha(0.4);
  progressView_->setHidden(true);
  add(progressView_);

  sendProgress_ = std::make_shared<ProgressBar>(QRectF(259, 5, 60, 12));
  sendProgress_->setAlpha(0);
  addSubview(sendProgress_);

  observations_.push_back(
      observe(kApplicationWillResignActiveNotification, [this](const auto&) { hideTemporary(); }));
  observations_.push_back(observe(kApplicationDidBecomeActiveNotification, [this](const auto&) { show(); }));
  setHidden(false);
}

const std::shared_ptr<Label>& NRStatusBarOverlay::visibleStatusLabel() const {
  return hiddenStatusLabel_ == statusLabel1_ ? statusLabel2_ : statusLabel1_;
}

void NRStatusBarOverlay::postMessage(const Message& message) {
  if (message.text.isEmpty()) return;
  if (!MainQueue::isMainThread()) return runOnMainAndWait([&] { postMessage(message); });
  if (message.isImmediate && queue_.size() > 1) {
    std::vector<Message> removed;
    std::erase_if(queue_, [&](const Queued& queued) {
      if (queued.number == queue_.back().number) return false;
      if (queued.message.isImmediate && !canRemoveImmediateMessagesFromQueue) return false;
      removed.push_back(queued.message);
      return true;
    });
    if (!removed.empty()) ask(delegate, &NRStatusBarOverlayDelegate::didClearMessageQueue, removed);
  }
  queue_.push_front({message, ++lastNumber_});
  if (!isActive_) showNextMessage();
}

void NRStatusBarOverlay::showNextMessage() {
  if (isForcedToHide_ || isScrolling_) return;
  if (StatusBar::shared().isHidden()) queue_.clear();
  while (!queue_.empty() && !isReallyHidden() && visibleStatusLabel()->text() == queue_.back().message.text) {
    queue_.pop_back();
  }
  isActive_ = !queue_.empty();
  if (!isActive_) return;

  const Queued next = queue_.back();
  hide_.stop();
  clearHistory_.stop();
  setStatusBarBackground();
  updateUIForMessageType(next.message.type, next.message.duration);
  if (isReallyHidden()) {
    visibleStatusLabel()->setText({});
    animate({fadeTime()}, [this] { setAlpha(1); });
  }
  const auto& label = next.message.isAnimated ? hiddenStatusLabel_ : visibleStatusLabel();
  const bool hasMark = next.message.type != Type::kPlain && !hidesActivity;
  const QRectF frame = label->frame();
  const double x = hasMark ? kBehindMark : kMargin;
  label->setFrame({x, frame.y(), backgroundView_->width() - x - kMargin, frame.height()});
  if (next.message.isAnimated) return scrollIn(next);
  const QString old = visibleStatusLabel()->text();
  visibleStatusLabel()->setText(next.message.text);
  updateProgressView(*visibleStatusLabel());
  switchTo(next, old);
}

void NRStatusBarOverlay::scrollIn(const Queued& next) {
  const auto in = hiddenStatusLabel_, out = visibleStatusLabel();
  const auto moveTo = [](Label& label, double y) {
    const QRectF frame = label.frame();
    label.setFrame({frame.x(), y, frame.width(), frame.height()});
  };
  in->setText(next.message.text);
  updateProgressView(*in);
  moveTo(*in, kHeight);
  isScrolling_ = true;
  animate(
      {kScroll},
      [&] {
        moveTo(*in, 0);
        moveTo(*out, -kHeight);
      },
      [this, next, out](bool) {
        isScrolling_ = false;
        hiddenStatusLabel_ = out;
        switchTo(next, out->text());
      });
}

void NRStatusBarOverlay::switchTo(const Queued& next, const QString& old) {
  detailView_->addMessageToHistory(old);
  // The queue may have been emptied and filled again meanwhile.
  if (!queue_.empty() && queue_.back().number == next.number) queue_.pop_back();
  const QStringList& history = detailView_->messageHistory();
  ask(delegate, &NRStatusBarOverlayDelegate::didSwitch, history.isEmpty() ? QString() : history.last(),
      next.message.text);
  next_ = Timer::once(kPause, [this] { showNextMessage(); });
}

void NRStatusBarOverlay::updateUIForMessageType(Type type, double duration) {
  const bool isMarked = type == Type::kFinish || type == Type::kError;
  if (isMarked) {
    finishedLabel_->setText(type == Type::kFinish ? "✓" : "✗");
    finishedLabel_->setFont(Font::boldSystem(type == Type::kFinish ? 22 : 19));
    progress_ = 1;
  }
  finishedLabel_->setHidden(!isMarked || hidesActivity);
  if (type == Type::kActivity && !hidesActivity) {
    activityIndicator_->startAnimating();
  } else {
    activityIndicator_->stopAnimating();
  }
  if (duration <= 0) return;
  hide_ = Timer::once(duration, [this] { hide(); });
  clearHistory_ = Timer::once(duration, [this] { detailView_->clearHistory(); });
}

void NRStatusBarOverlay::setStatusBarBackground() {
  backgroundView_->setBackgroundColor(ThemeManager::themeStatusbarNoticeBackgroundColor());
}

void NRStatusBarOverlay::show() {
  isForcedToHide_ = false;
  if (!isReallyHidden()) return;
  if (!visibleStatusLabel()->text().isEmpty()) animate({fadeTime()}, [this] { setAlpha(1); });
  showNextMessage();
}

void NRStatusBarOverlay::hide() {
  activityIndicator_->stopAnimating();
  statusLabel1_->setText({});
  statusLabel2_->setText({});
  hide_.stop();
  detailView_->setDetailViewHidden(true, true);
  animate(
      {fadeTime()}, [this] { setAlpha(0); },
      [this](bool) {
        if (isReallyHidden()) ask(delegate, &NRStatusBarOverlayDelegate::didHide);
      });
}

void NRStatusBarOverlay::hideTemporary() {
  isForcedToHide_ = true;
  animate({fadeTime()}, [this] { setAlpha(0); });
}

void NRStatusBarOverlay::clearAndHide() {
  queue_.clear();
  detailView_->clearHistory();
  hide();
}

void NRStatusBarOverlay::setProgress(double progress) {
  if (!MainQueue::isMainThread()) return runOnMain([this, progress] { setProgress(progress); });
  progress = std::clamp(progress, 0.0, 1.0);
  if (progress == 0 || progress > progress_) progress_ = progress;
  updateProgressView(*visibleStatusLabel());
}

void NRStatusBarOverlay::updateProgressView(const Label& label) {
  progressView_->setHidden(progress_ >= 1);
  const double text = label.sizeThatFits(label.bounds().size()).width();
  if (progress_ >= 1 || text == 0) return;
  const double x = label.center().x() + text / 2 - text * (1 - progress_);
  const QRectF frame = progressView_->frame();
  progressView_->setFrame({x, frame.y(), backgroundView_->width() - x, frame.height()});
}

void NRStatusBarOverlay::setupSendProgress(double process, double duration, Queue::Block next, Queue& queue) {
  sendProgress_->setAlpha(1);
  setAlpha(1);
  detailView_->setDetailViewHidden(false, false);
  setStatusBarBackground();
  sendProgress_->setProgress(process, true, duration);
  sent_ = Timer::once(duration, [this, process, next = std::move(next), &queue] {
    if (process == 1) {
      sendProgress_->setProgress(0);
      sendProgress_->setAlpha(0);
    }
    if (next) queue.async(next);
  });
}

void NRStatusBarOverlay::hideSendProgressView() {
  if (sendProgress_->alpha() == 0) return;
  sendProgress_->setAlpha(0);
  postImmediateMessage(" ", 0.00001, false);
}

// Taps, and the shrunk form.

void NRStatusBarOverlay::setAnimation(Animation animation) {
  animation_ = animation;
  if (animation == Animation::kFallDown) {
    if (isShrinked()) setShrinked(false, true);
  } else if (!detailView_->isDetailViewHidden()) {
    detailView_->setDetailViewHidden(true, true);
  }
}

bool NRStatusBarOverlay::isShrinked() const { return backgroundView_->width() == kStub; }

void NRStatusBarOverlay::setShrinked(bool shrinked, bool animated) {
  if (shrinked == isShrinked()) return;
  animate({animated ? 0.3 : 0}, [&] {
    if (shrinked) {
      oldBackgroundViewFrame_ = backgroundView_->frame();
      backgroundView_->setFrame({width() - kStub, 0, kStub, backgroundView_->height()});
    } else {
      backgroundView_->setFrame(oldBackgroundViewFrame_);
    }
    for (const auto& label : {statusLabel1_, statusLabel2_}) {
      label->setHidden(shrinked);
      const QRectF frame = label->frame();
      if (!shrinked)
        label->setFrame({frame.x(), frame.y(), backgroundView_->width() - frame.x() - 5, frame.height()});
    }
  });
  setStatusBarBackground();
}

void NRStatusBarOverlay::contentViewClicked(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  if (isShrinked()) {
    setShrinked(false, true);
  } else if (!detailView_->isDetailViewHidden()) {
    detailView_->setDetailViewHidden(true, true);
  } else if (animation_ == Animation::kShrink) {
    setShrinked(true, true);
  } else if (animation_ == Animation::kFallDown) {
    detailView_->setDetailViewHidden(false, true);
  }
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::contentViewSwipedUp(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  detailView_->setDetailViewHidden(true, true);
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::contentViewSwipedDown(GestureRecognizer& recognizer) {
  if (recognizer.state() != GestureRecognizer::kEnded) return;
  detailView_->setDetailViewHidden(false, true);
  ask(delegate, &NRStatusBarOverlayDelegate::didRecognizeGesture, recognizer);
}

void NRStatusBarOverlay::saveState(bool synchronized) {
  UserDefaults::standard().set(kShrinkedKey, isShrinked());
  if (synchronized) UserDefaults::standard().synchronize();
}

void NRStatusBarOverlay::restoreState() { setShrinked(UserDefaults::standard().flag(kShrinkedKey), false); }
