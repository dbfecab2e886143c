#include "platform/device/photos/picker/picker_parts.h"

#include "platform/base/operation_queue.h"
#include "platform/device/photos/photo_library.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

Queue& picker_parts::worker() {
  static auto* const queue = new SerialQueue("image picker");
  return *queue;
}

void picker_parts::addCancelItem(ViewController& screen, ImagePickerController& picker) {
  screen.navigationItem()->setRightItem(
      BarButtonItem::cancel([&picker](BarButtonItem&) { picker.cancel(); }));
}

std::shared_ptr<Label> picker_parts::addEmptyLabel(View& view) {
  const auto label = std::make_shared<Label>(QRectF(0, 0, view.width(), view.height() * 0.8));
  label->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  label->setAlignment(TextAlignment::kCenter);
  label->setTextColor(palette::secondaryText());
  view.addSubview(label);
  return label;
}

QString picker_parts::emptyText(MediaType type) {
  if (PhotoLibrary::shared().authorization() != PhotoAuthorization::kAuthorized) return "没有权限访问相册";
  if (type == MediaType::kAudio) return "没有音乐";
  return type == MediaType::kVideo ? "没有视频" : "没有照片";
}

std::shared_ptr<View> picker_parts::addBottomBar(View& view) {
  const auto bar =
      std::make_shared<View>(QRectF(0, view.height() - kBottomBarHeight, view.width(), kBottomBarHeight));
  bar->setAutoresizing(kFlexibleWidth | kFlexibleTopMargin);
  bar->setBackgroundColor(white(0.08, 0.9));
  view.addSubview(bar);
  return bar;
}

std::shared_ptr<Button> picker_parts::addBarButton(View& bar, Qt::Edge edge, const QString& title,
                                                   std::function<void()> action) {
  constexpr double kWidth = 110;
  const bool isLeft = edge == Qt::LeftEdge;
  const auto button = std::make_shared<Button>(
      QRectF(isLeft ? 0 : bar.width() - kWidth, 0, kWidth, bar.height()), Button::Kind::kSystem);
  button->setHorizontalAlignment(isLeft ? HorizontalAlignment::kLeft : HorizontalAlignment::kRight);
  button->setContentInsets({16, 0, 16, 0});
  button->setFont(Font::system(17));
  button->setTitle(title);
  button->setTitleColor(Qt::white);
  button->addAction(ControlEvent::kTouchUpInside, [action = std::move(action)](Control&) { action(); });
  bar.addSubview(button);
  return button;
}
