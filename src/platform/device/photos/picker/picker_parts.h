#pragma once

#include "platform/device/photos/image_picker_controller.h"
#include "platform/views/tree/view.h"

class Button;
class Label;
class Queue;

// What the screens of the image picker share.
namespace picker_parts {

inline constexpr double kBottomBarHeight = 72;

// Photos are read and cut there, one after the other.
Queue& worker();

void addCancelItem(ViewController& screen, ImagePickerController& picker);
// Says in the middle of the view why there is nothing to choose.
std::shared_ptr<Label> addEmptyLabel(View& view);
QString emptyText(MediaType type);

// The dark bar at the lower edge, and a word at its left or right end.
std::shared_ptr<View> addBottomBar(View& view);
std::shared_ptr<Button> addBarButton(View& bar, Qt::Edge edge, const QString& title,
                                     std::function<void()> action);

}  // namespace picker_parts
