#include "platform/views/editing/edit_menu.h"

#include "platform/base/notification_center.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"

#include <QPainterPath>

namespace {

constexpr double kHeight = 38;
constexpr double kArrow = 8;
constexpr double kMargin = 6;  // to the edge of the screen
constexpr double kRadius = 8;

QColor bubbleColor() { return rgb(43, 46, 51); }

Responder* performerOf(const QString& action) {
  const auto first = WindowStack::shared().firstResponder();
  for (Responder* next = first.get(); next; next = next->nextResponder()) {
    if (next->canPerformAction(action)) return next;
  }
  return nullptr;
}

class Bubble : public View {
 public:
  Bubble(const QRectF& frame, double tip, bool pointsDown)
      : View(frame), tip_(tip), pointsDown_(pointsDown) {}

  QRectF body() const { return {0, pointsDown_ ? 0 : kArrow, width(), kHeight}; }

  void draw(QPainter& painter) override {
    QPainterPath path;
    path.addRoundedRect(body(), kRadius, kRadius);
    const double base = pointsDown_ ? kHeight - 1 : kArrow + 1;  // within the box, or a hairline parts them
    const double peak = pointsDown_ ? kHeight + kArrow : 0;
    QPainterPath arrow;
    arrow.moveTo(tip_ - kArrow * 1.2, base);
    arrow.lineTo(tip_, peak);
    arrow.lineTo(tip_ + kArrow * 1.2, base);
    arrow.closeSubpath();
    painter.setPen(Qt::NoPen);
    painter.setBrush(bubbleColor());
    painter.drawPath(path.united(arrow));
    painter.setPen(QPen(white(1, 0.16), 0.5));
    for (const auto& item : subviews()) {
      const double x = item->frame().right();
      if (x < width() - 1) painter.drawLine(QPointF(x, body().top()), QPointF(x, body().bottom()));
    }
  }

 private:
  double tip_;
  bool pointsDown_;
};

// Lies over the whole screen: a touch that misses the bubble closes the menu and does nothing else.
class MenuWindow : public Window {
 public:
  void touchesBegan(Touch&) override { EditMenu::shared().hide(); }
  bool wheelTurned(const Wheel&) override {
    EditMenu::shared().hide(false);
    return true;
  }
};

}  // namespace

EditMenu& EditMenu::shared() {
  static EditMenu menu;
  return menu;
}

void EditMenu::setTarget(const QRectF& rect, const View& in) {
  target_ = in.convert(rect, nullptr);
  const Window* const window = in.window();
  targetLevel_ = window ? window->level() : kWindowLevelNormal;
}

QRectF EditMenu::frame() const { return bubble_ ? bubble_->frame() : QRectF(); }

void EditMenu::show(bool animated) {
  hide(false);
  const std::vector<Item> known = {{QStringLiteral("剪切"), kCut},
                                   {QStringLiteral("拷贝"), kCopy},
                                   {QStringLiteral("粘贴"), kPaste},
                                   {QStringLiteral("选择"), kSelect},
                                   {QStringLiteral("全选"), kSelectAll}};
  std::vector<std::shared_ptr<Button>> buttons;
  double width = 0;
  for (const auto* list : {&known, static_cast<const std::vector<Item>*>(&items_)}) {
    for (const Item& item : *list) {
      if (!performerOf(item.action)) continue;
      const auto button = std::make_shared<Button>();
      button->setFont(Font::system(14));
      button->setTitle(item.title);
      button->setBackgroundImage(Image::solid(white(1, 0.18)), Control::kHighlighted);
      button->addAction(ControlEvent::kTouchUpInside, [action = item.action](Control&) {
        Responder* const performer = performerOf(action);
        const auto kept = performer ? ref(performer) : nullptr;
        EditMenu::shared().hide();
        if (kept) kept->performAction(action);
      });
      width += button->titleLabel()->sizeThatFits({}).width();
      buttons.push_back(button);
    }
  }
  if (buttons.empty()) return;

  // Many commands stand closer together.
  const QRectF screen = Phone::shared().screenBounds();
  const double room = screen.width() - 2 * kMargin - width;
  const double padding = std::clamp(room / static_cast<double>(buttons.size()) / 2, 4.0, 14.0);
  width += padding * 2 * static_cast<double>(buttons.size());

  const bool pointsDown = target_.top() - kHeight - kArrow > Phone::shared().statusBarHeight;
  const double highest = pointsDown ? target_.top() - kHeight - kArrow : target_.bottom();
  const double top = std::min(highest, screen.height() - kHeight - kArrow - kMargin);
  const double middle = std::clamp(target_.center().x(), kMargin, screen.width() - kMargin);
  const double left =
      std::clamp(middle - width / 2, kMargin, std::max(kMargin, screen.width() - kMargin - width));
  const double tip =
      std::clamp(middle - left, kRadius + kArrow, std::max(kRadius + kArrow, width - kRadius - kArrow));
  const auto bubble = std::make_shared<Bubble>(QRectF(left, top, width, kHeight + kArrow), tip, pointsDown);
  double x = 0;
  for (const auto& button : buttons) {
    const double wide = button->titleLabel()->sizeThatFits({}).width() + padding * 2;
    button->setFrame({x, bubble->body().top(), wide, kHeight});
    bubble->addSubview(button);
    x += wide;
  }

  window_ = std::make_shared<MenuWindow>();
  window_->setLevel(std::max(kWindowLevelAlert + 100, targetLevel_ + 1));  // a lock lies above alerts
  window_->addSubview(bubble);
  window_->setHidden(false);
  bubble_ = bubble;
  if (animated) {
    bubble_->setAlpha(0);
    animate({.duration = 0.12}, [bubble] { bubble->setAlpha(1); });
  }
}

void EditMenu::hide(bool animated) {
  if (!window_) return;
  const auto window = std::exchange(window_, nullptr);
  const auto bubble = std::exchange(bubble_, nullptr);
  postNotification(kWillHide);
  window->setUserInteractionEnabled(false);
  animate(
      {.duration = animated ? 0.12 : 0}, [bubble] { bubble->setAlpha(0); },
      [window](bool) {
        window->setHidden(true);
        postNotification(kDidHide);
      });
}
