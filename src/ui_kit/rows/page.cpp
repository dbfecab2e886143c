#include "ui_kit/rows/page.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <cmath>

namespace page {
namespace {

std::shared_ptr<Label> addLabel(View& parent, const QString& text, double size, const QColor& color) {
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(size));
  label->setTextColor(color);
  label->setText(text);
  parent.addSubview(label);
  return label;
}

}  // namespace

double width() { return Phone::shared().applicationFrame().width(); }
double height() { return Phone::shared().applicationFrame().height() - Phone::shared().navigationBarHeight; }

ButtonColors skin() { return {ThemeManager::themeButtonColor(), ThemeManager::themeButtonColorHighlight()}; }

std::shared_ptr<Button> addButton(View& parent, const QRectF& frame, const QString& title,
                                  const ButtonColors& colors, const std::function<void()>& action,
                                  double cornerRadius) {
  const auto button = std::make_shared<Button>(frame);
  const auto fill = [&](const QColor& color) {
    return images::imageWithColor(color, cornerRadius, frame.size());
  };
  button->setTitle(title);
  button->setTitleColor(Qt::white);
  button->setTitleColor(Qt::white, Control::kDisabled);
  button->setBackgroundImage(fill(colors.normal));
  button->setBackgroundImage(fill(colors.pressed), Control::kHighlighted);
  button->setBackgroundImage(fill(faded(colors.normal, 0.55)), Control::kDisabled);
  button->addAction(ControlEvent::kTouchUpInside, [action](Control&) { action(); });
  parent.addSubview(button);
  return button;
}

std::shared_ptr<Label> addLine(View& parent, double top, const QString& text, double size,
                               const QColor& color) {
  const auto label = addLabel(parent, text, size, color);
  label->setFrame({0, top, width(), std::ceil(label->font().lineHeight())});
  label->setAlignment(TextAlignment::kCenter);
  return label;
}

std::shared_ptr<Label> addText(View& parent, const QRectF& room, const QString& text, double size,
                               const QColor& color) {
  const auto label = addLabel(parent, text, size, color);
  label->setNumberOfLines(0);
  const double height = std::ceil(label->sizeThatFits({room.width(), TextLayout::kUnlimited}).height());
  label->setFrame({room.topLeft(), QSizeF(room.width(), std::min(height, room.height()))});
  return label;
}

std::shared_ptr<ImageView> addPicture(View& parent, double top, const Image& picture) {
  const auto view = std::make_shared<ImageView>(picture);
  view->setCenter({width() / 2, top + view->height() / 2});
  parent.addSubview(view);
  return view;
}

std::shared_ptr<ImageView> ownAvatar(double side) {
  const auto view = std::make_shared<ImageView>(QRectF(0, 0, side, side));
  cells::roundFace(*view, side);
  const Person* person = Accountx::currentAccount()->person();
  view->setImage(person ? person->avatar() : images::pngImageNamed(Person::defaultAvatarName()));
  return view;
}

void push(const ViewController& from, const std::shared_ptr<ViewController>& screen,
          const QString& titleKey) {
  if (!screen) return;  // it couldn't be made, as on a full disk
  if (!titleKey.isNull()) screen->setTitle(localized(titleKey));
  if (NavigationController* stack = from.navigationController()) stack->pushViewController(screen, true);
}

}  // namespace page
