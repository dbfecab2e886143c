#include "ui_kit/status/connect_state_view.h"

#include "api/singleton_object.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/timer.h"
#include "platform/views/motion/sight.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "protocol/session/session_context.h"
#include "utilities/theme.h"

#include <cmath>

namespace {

constexpr double kCalm = 2;
constexpr double kTurn = 0.8;

}  // namespace

ConnectStateView::ConnectStateView()
    : loadingView_(std::make_shared<ImageView>(themeImage("blue122/loading"))),
      label_(std::make_shared<Label>()) {
  label_->setFont(Font::system(13));
  label_->setTextColor(Qt::white);
  label_->setText(localized("连接中..."));
  label_->setFrame({loadingView_->width() + 5, 0, 0, 0});
  label_->sizeToFit();
  loadingView_->setFrame(
      {QPointF(0, (label_->height() - loadingView_->height()) / 2), loadingView_->bounds().size()});
  addSubview(loadingView_);
  addSubview(label_);
  setHidden(true);
  // A picture that nobody sees needn't turn.
  background_ =
      observe(kApplicationWillResignActiveNotification, [this](const Notification&) { turn(false); });
  foreground_ = observe(kApplicationDidBecomeActiveNotification, [this](const Notification&) {
    if (!loadingView_->isHidden()) turn(true);
  });
}

QSizeF ConnectStateView::sizeThatFits(const QSizeF&) const {
  return {loadingView_->frame().right(), label_->height()};
}

void ConnectStateView::setConnectState(int state) {
  if (state != SessionContext::kNotConnected && state == connectState_) return;
  const double now = Clock::shared().uptime();
  const bool isSettled = state != SessionContext::kConnecting && state != SessionContext::kReceiving;
  const bool waits = isSettled && state != connectState_ && now - lastDate_.value_or(now) < kCalm;
  connectState_ = state;
  lastDate_ = now;
  const auto apply = [view = weak(this), state] {
    // What has waited while the state went on is no longer true.
    if (const auto self = view.lock(); self && self->connectState_ == state) self->show(state);
  };
  waits ? runAfter(kCalm, apply) : runOnMain(apply);
}

void ConnectStateView::show(int state) {
  const bool isWorking = state == SessionContext::kConnecting || state == SessionContext::kReceiving;
  switch (state) {
    case SessionContext::kNotConnected:
      // Without a network the list says so itself.
      setHidden(SingletonObject::getWNetWorkStatus() == 0);
      label_->setText(localized("未连接"));
      break;
    case SessionContext::kConnecting:
      setHidden(false);
      label_->setText(localized("连接中..."));
      break;
    case SessionContext::kReceiving:
      setHidden(false);
      label_->setText(localized("接收中..."));
      break;
    case SessionContext::kConnected:
      setHidden(true);
      label_->setText({});
      break;
    default:
      return;
  }
  loadingView_->setHidden(!isWorking);
  turn(isWorking);
  const double height = label_->height();
  label_->setFrame({isWorking ? loadingView_->width() + 5 : 0, 0, 0, 0});
  label_->sizeToFit();
  if (label_->text().isEmpty()) label_->setFrame({label_->frame().topLeft(), QSizeF(0, height)});
}

void ConnectStateView::turn(bool turns) {
  if (!turns) return rotation_.stop();
  rotation_ = Timer::repeating(
      1 / 60.0,
      [this] {
        const double uptime = Clock::shared().uptime();
        loadingView_->setTransform(QTransform().rotate(std::fmod(uptime, kTurn) / kTurn * 360));
      },
      sight::queue());
}
