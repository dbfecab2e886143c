#include "platform/views/bars/navigation_bar.h"

#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"

#include <QPainterPath>

namespace {

constexpr double kSide = 8;  // from the edge to the first item
constexpr double kGap = 6;   // between the title and its neighbours
constexpr double kBetweenTitles = 16;
constexpr double kBackMost = 110;  // a longer back title says "back" instead
constexpr double kSeconds = 0.3;

}  // namespace

// What a bar shows of one item. In a transition there are two.
class NavigationBar::Face final : public View {
 public:
  Face(const QRectF& frame, const NavigationItem& item, const NavigationItem* previous, const BarLook& look,
       const std::function<void()>& goBack)
      : View(frame), left_(item.leftItems()), right_(item.rightItems()), title_(item.titleView()) {
    if (!title_) {
      auto label = std::make_shared<Label>();
      label->setText(item.title());
      label->setFont(look.titleFont);
      label->setTextColor(look.titleColor);
      label->setAlignment(TextAlignment::kCenter);
      label->setLineBreak(LineBreak::kTruncateMiddle);  // counts and numbers of pages stand at the end
      label_ = label;
      title_ = label;
    }
    addSubview(title_);
    if (left_.empty() && previous && !item.hidesBackButton()) {
      back_ = std::make_shared<Button>(Button::Kind::kSystem);
      back_->setFont(Font::system(16));
      back_->setTitleColor(look.tint);
      back_->setImage(backArrow(look.tint));
      const auto& named = previous->backItem();
      backTitle_ = named ? named->title() : previous->title();
      back_->setTitle(backTitle_);
      const bool isTooLong = back_->sizeThatFits(frame.size()).width() > kBackMost;
      if (backTitle_.isEmpty() || isTooLong) backTitle_ = localized("back");
      back_->addAction(ControlEvent::kTouchUpInside, [goBack](Control&) { goBack(); });
      addSubview(back_);
    }
    for (const auto* items : {&left_, &right_}) {
      for (const auto& item : *items) {
        item->setTint(look.tint);
        if (item->view()) addSubview(item->view());
      }
    }
  }

  void layoutSubviews() override {
    double left = kSide, right = width() - kSide;
    const QSizeF size = label_ ? label_->sizeThatFits({width(), height()}) : title_->frame().size();
    if (back_) {
      // Two names side by side would read as one line.
      const double room = (width() - size.width()) / 2 - kBetweenTitles;
      back_->setTitle(backTitle_);
      if (kSide + back_->sizeThatFits(bounds().size()).width() > room) back_->setTitle(localized("back"));
      const double wide = back_->sizeThatFits(bounds().size()).width() + kSide;
      back_->setFrame({0, 0, wide + kSide, height()});
      left = wide + kSide;
    }
    const auto place = [this](const BarButtonItem& item, double x, double wide) {
      if (!item.view()) return;
      const double high = item.button() ? height() : std::min(height(), item.view()->frame().height());
      item.view()->setFrame({x, (height() - high) / 2, wide, high});
    };
    for (const auto& item : left_) {
      const double wide = item->width();
      place(*item, left, wide);
      left += wide;
    }
    for (const auto& item : right_) {
      const double wide = item->width();
      place(*item, right - wide, wide);
      right -= wide;
    }
    // In the middle of the bar where it fits, else of the room that is left, else cut.
    left += kGap;
    right -= kGap;
    const double wide = std::min(size.width(), std::max(0.0, right - left));
    const double x = std::clamp((width() - wide) / 2, left, std::max(left, right - wide));
    title_->setFrame({x, std::round((height() - size.height()) / 2), wide, size.height()});
  }

  // Touches between the items go to whatever lies behind the bar's content: nothing.
  View* titlePart() const { return title_.get(); }

 private:
  NavigationItem::Items left_, right_;
  std::shared_ptr<View> title_;
  std::shared_ptr<Label> label_;
  std::shared_ptr<Button> back_;
  QString backTitle_;  // where there is room for it
};

NavigationBar::NavigationBar() : NavigationBar(QRectF(0, 0, 320, 44)) {}

NavigationBar::NavigationBar(const QRectF& frame)
    : View(frame),
      defaultVersion_(defaultLook().version()),
      background_(std::make_shared<View>()),
      picture_(std::make_shared<ImageView>()),
      line_(std::make_shared<View>()) {
  background_->addSubview(picture_);
  background_->addSubview(line_);
  background_->setUserInteractionEnabled(false);
  addSubview(background_);
  applyLook(defaultLook().look());
}

NavigationBar::~NavigationBar() {
  if (item_) item_->changed_ = nullptr;
}

Image NavigationBar::backArrow(const QColor& color) {
  return {QSizeF(15, 20), [color](QPainter& painter, const QRectF& area) {
            painter.setPen(QPen(color, 2.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            painter.setBrush(Qt::NoBrush);
            QPainterPath path(area.topLeft() + QPointF(9.5, 2));
            path.lineTo(area.topLeft() + QPointF(2, 10));
            path.lineTo(area.topLeft() + QPointF(9.5, 18));
            painter.drawPath(path);
          }};
}

DefaultBarLook& NavigationBar::defaultLook() {
  static DefaultBarLook look("NavigationBarLook");
  return look;
}

void NavigationBar::didMoveToWindow() {
  setNeedsLayout();
  defaultChanges_ = window() ? defaultLook().whenChanged([this] { setNeedsLayout(); }) : Observation();
}

void NavigationBar::setLook(const BarLook& look) {
  hasOwnLook_ = true;
  applyLook(look);
}

void NavigationBar::applyLook(const BarLook& look) {
  look_ = look;
  background_->setBackgroundColor(look.background);
  picture_->setImage(look.backgroundImage);
  line_->setBackgroundColor(palette::hairline());
  line_->setHidden(!look.showsLine);
  if (item_) rebuild(Transition::kNone);
}

void NavigationBar::setOverhang(double height) {
  overhang_ = height;
  setNeedsLayout();
}

void NavigationBar::layoutSubviews() {
  if (!hasOwnLook_ && defaultVersion_ != defaultLook().version()) {
    defaultVersion_ = defaultLook().version();
    applyLook(defaultLook().look());
  }
  background_->setFrame({0, -overhang_, width(), height() + overhang_});
  picture_->setFrame(background_->bounds());
  line_->setFrame({0, background_->height() - 0.5, width(), 0.5});
  if (face_) face_->setFrame(bounds());
}

void NavigationBar::showItem(const std::shared_ptr<NavigationItem>& item,
                             const std::shared_ptr<NavigationItem>& previous, Transition transition) {
  if (item_) item_->changed_ = nullptr;
  item_ = item;
  previous_ = previous;
  if (item_) item_->changed_ = [this] { rebuild(Transition::kNone); };
  rebuild(transition);
}

void NavigationBar::rebuild(Transition transition) {
  const std::shared_ptr<Face> old = std::exchange(face_, nullptr);
  if (item_) {
    face_ = std::make_shared<Face>(bounds(), *item_, previous_.get(), look_, [this] {
      if (backPressed) backPressed();
    });
    addSubview(face_);
  }
  if (transition == Transition::kNone || !old || !face_ || !window()) {
    if (old) old->removeFromSuperview();
    return;
  }
  // The titles follow the screens, half as far, and fade into each other.
  face_->layoutIfNeeded();
  const double way = (transition == Transition::kForth ? 1 : -1) * width() / 2;
  View* const title = face_->titlePart();
  const QPointF home = title->center();
  withoutAnimation([&] {
    title->setCenter(home + QPointF(way, 0));
    face_->setAlpha(0);
  });
  old->setUserInteractionEnabled(false);
  animate(
      {kSeconds, 0, Curve::kKeyboard},
      [&] {
        title->setCenter(home);
        face_->setAlpha(1);
        old->titlePart()->setCenter(old->titlePart()->center() - QPointF(way, 0));
        old->setAlpha(0);
      },
      [old](bool) { old->removeFromSuperview(); });
}
