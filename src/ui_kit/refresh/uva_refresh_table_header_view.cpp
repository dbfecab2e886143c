#include "ui_kit/refresh/uva_refresh_table_header_view.h"

#include "platform/base/localized.h"
#include "platform/views/motion/animation.h"
#include "platform/views/motion/sight.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "utilities/dates.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr QSizeF kLogo(27, 24);
constexpr double kPull = 65;      // so far it is pulled for a refresh
constexpr double kStrip = 60;     // stays open while loading
constexpr double kPulseStep = 3;  // points every tenth of a second

}  // namespace

UVARefreshTableHeaderView::UVARefreshTableHeaderView(const QRectF& frame) : View(frame) {
  setAutoresizing(kFlexibleWidth);
  setBackgroundColor(rgb(239, 239, 244));
  const double high = height(), wide = width();
  const double left = Phone::shared().applicationFrame().width() / 2 - 70;

  const Image picture = themeImage("blue122/news_logo");
  const auto makeLogo = [&](const QPointF& origin) {
    auto view = std::make_shared<ImageView>(QRectF(origin, kLogo));
    view->setContentMode(ContentMode::kAspectFit);
    view->setImage(picture);
    return view;
  };
  logo_ = makeLogo({left, high - 42});
  addSubview(logo_);
  logoMask_ = std::make_shared<View>(QRectF(QPointF(), kLogo));
  logoMask_->setBackgroundColor(Qt::white);
  logoMask_->setMask(makeLogo({}));
  logo_->addSubview(logoMask_);

  const double text = left + kLogo.width() + 10;
  lastUpdatedLabel_ = addLabel(*this, {text, high - 30, wide, 20}, false);
  statusLabel_ = addLabel(*this, {text, high - 48, wide, 20}, true);

  endView_ = std::make_shared<View>(QRectF(text, high - 40, 20, 30));
  addSubview(endView_);
  endStateImage_ = std::make_shared<ImageView>(themeImage("blue122/refresh_success"));
  endView_->addSubview(endStateImage_);
  endStateLabel_ = addLabel(*endView_, {23, 2, wide, 17}, true);
  setState(kNormal);
}

std::shared_ptr<Label> UVARefreshTableHeaderView::addLabel(View& parent, const QRectF& frame, bool isBold) {
  auto label = std::make_shared<Label>(frame);
  label->setFont(isBold ? Font::boldSystem(13) : Font::system(12));
  label->setTextColor(white(0.6));
  parent.addSubview(label);
  return label;
}

// States.

void UVARefreshTableHeaderView::setState(State state) {
  state_ = state;
  const bool isOver = state == kSucceeded || state == kFailed;
  endView_->setHidden(!isOver);
  statusLabel_->setHidden(isOver);
  lastUpdatedLabel_->setHidden(isOver);
  switch (state) {
    case kPulling:
      return statusLabel_->setText(localized("放开更新"));
    case kNormal:
      statusLabel_->setText(localized("下拉更新"));
      return refreshLastUpdatedDate();
    case kLoading:
      return statusLabel_->setText(localized("正在更新..."));
    case kSucceeded:
      return showOutcome(localized("refreshSuccess"), "blue122/refresh_success");
    case kFailed:
      return showOutcome(localized("refreshFail"), "blue122/refresh_failure");
  }
}

void UVARefreshTableHeaderView::showOutcome(const QString& text, const QString& mark) {
  endStateLabel_->setText(text);
  endStateLabel_->sizeToFit();
  endView_->setFrame(
      {frame::minX(*endView_), height() - 40, frame::maxX(*endStateLabel_), frame::height(*endStateLabel_)});
  endStateImage_->setImage(themeImage(mark));
  frame::setY(*endStateImage_, frame::minY(*endStateLabel_));
}

void UVARefreshTableHeaderView::refreshLastUpdatedDate() {
  const auto date =
      ask(delegate, &UVARefreshTableHeaderDelegate::dataSourceLastUpdated, std::optional<double>(), *this);
  if (date) {
    setLastUpdatedDate(*date);
  } else {
    lastUpdatedLabel_->setText({});
  }
}

void UVARefreshTableHeaderView::setLastUpdatedDate(double since1970) {
  const QString time =
      dates::stringWithFormat(since1970, dates::isToday(since1970) ? "HH:mm" : "MM-dd HH:mm");
  lastUpdatedLabel_->setText(localized("lastupdatetime") + ' ' + time);
}

// Pulling.

void UVARefreshTableHeaderView::setWhiteHeight(double height) {
  withoutAnimation([&] { logoMask_->setFrame({0, 0, kLogo.width(), height}); });
}

void UVARefreshTableHeaderView::uvaRefreshScrollViewDidScroll(ScrollView& scroll) {
  const double pulled = std::max(0.0, -scroll.contentOffset().y());
  if (state_ == kLoading) return scroll.setContentInset({0, std::min(pulled, kStrip), 0, 0});
  if (scroll.isDragging()) {
    const bool isFree = !isRefreshing();
    if (state_ == kPulling && pulled > 0 && pulled < kPull && isFree) {
      setState(kNormal);
    } else if (state_ == kNormal && pulled > kPull && isFree) {
      setState(kPulling);
    }
    if (scroll.contentInset().top() != 0) scroll.setContentInset({});
  }
  setWhiteHeight(std::floor(std::min(pulled, kPull) * kLogo.height() / kPull));
}

void UVARefreshTableHeaderView::uvaRefreshScrollViewDidEndDragging(ScrollView& scroll) {
  if (scroll.contentOffset().y() > -kPull || isRefreshing()) return;
  ask(delegate, &UVARefreshTableHeaderDelegate::didTriggerRefresh, *this);
  setState(kLoading);
  startAnimationLogo();
  animate({0.2}, [&] { scroll.setContentInset({0, kStrip, 0, 0}); });
  ask(delegate, &UVARefreshTableHeaderDelegate::doneLoadingTableViewData);
}

void UVARefreshTableHeaderView::startAnimationLogo() {
  logoAnimationVector_ = -kPulseStep;
  logoAnimationTimer_ = Timer::repeating(
      0.1,
      [this] {
        const double next = std::clamp(whiteHeight() + logoAnimationVector_, 0.0, kLogo.height());
        setWhiteHeight(next);
        if (next == 0 || next == kLogo.height()) logoAnimationVector_ = -logoAnimationVector_;
      },
      sight::queue());
}

// The end. Who has scrolled on meanwhile is left in peace.

namespace {

void slideBack(ScrollView& scroll) {
  if (scroll.contentOffset().y() < 0 && !scroll.isDragging()) scroll.setContentOffset({});
}

}  // namespace

void UVARefreshTableHeaderView::uvaRefreshScrollViewDataSourceDidFinishedLoading(ScrollView& scroll) {
  logoAnimationTimer_.stop();
  animate({0.3}, [&] {
    scroll.setContentInset({});
    slideBack(scroll);
  });
  setState(kNormal);
}

void UVARefreshTableHeaderView::uvaRefreshScrollViewDataSourceDidFinishedLoading(ScrollView& scroll,
                                                                                 bool succeeded) {
  if (state_ != kLoading) return;
  logoAnimationTimer_.stop();
  const auto end = [self = weak(this), table = weak(&scroll)](bool) {
    const auto kept = self.lock();
    const auto shown = table.lock();
    if (!kept || !shown) return;
    animate(
        {1}, [&] { slideBack(*shown); },
        [self](bool) {
          const auto header = self.lock();
          if (header && header->state_ >= kSucceeded) header->setState(kNormal);
        });
  };
  animate(
      {1},
      [&] {
        setState(succeeded ? kSucceeded : kFailed);
        scroll.setContentInset({});
      },
      end);
}
