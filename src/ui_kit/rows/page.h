#pragma once

#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

class ViewController;

// What plain pages, such as those of the settings, are made of. Each piece is added to `parent` and handed
// back; texts are shown as they stand. Main thread.
namespace page {

inline const QColor kBackground = white(245 / 255.0);
double width();
double height();  // below the navigation bar

struct ButtonColors {
  QColor normal, pressed;
};
inline const ButtonColors kGreen{{74, 187, 69}, {25, 151, 24}};
inline const ButtonColors kRed{{234, 71, 59}, {220, 37, 18}};
inline const ButtonColors kBlue{{72, 173, 236}, {25, 131, 227}};
ButtonColors skin();

std::shared_ptr<Button> addButton(View& parent, const QRectF& frame, const QString& title,
                                  const ButtonColors& colors, const std::function<void()>& action,
                                  double cornerRadius = 2);
// One line in the middle of the screen's width.
std::shared_ptr<Label> addLine(View& parent, double top, const QString& text, double size,
                               const QColor& color);
// As many lines as the text needs within the room's width and height.
std::shared_ptr<Label> addText(View& parent, const QRectF& room, const QString& text, double size,
                               const QColor& color);
// In its own size, in the middle of the screen's width.
std::shared_ptr<ImageView> addPicture(View& parent, double top, const Image& picture);

// The user's own picture, in no view yet.
std::shared_ptr<ImageView> ownAvatar(double side);

// Pushes a screen on the stack of another; with a key, under that title.
void push(const ViewController& from, const std::shared_ptr<ViewController>& screen,
          const QString& titleKey = {});

}  // namespace page
