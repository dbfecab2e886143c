#include "notices/team/bubbles/ad_full_picture.h"

#include "platform/views/motion/animation.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/pinch_gesture_recognizer.h"
#include "platform/views/touches/rotation_gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/phone.h"

template <class Recognizer, class Action>
void AdFullPicture::on(Action action) {
  const auto recognizer = std::make_shared<Recognizer>();
  recognizer->addAction([action](GestureRecognizer& gesture) { action(static_cast<Recognizer&>(gesture)); });
  addGestureRecognizer(recognizer);
}

AdFullPicture::AdFullPicture(const Image& picture)
    : View(Phone::shared().screenBounds()),
      bigImageView(std::make_shared<ImageView>(QRectF(0, 0, 100, 100))) {
  setBackgroundColor(Qt::black);
  setMultipleTouchEnabled(true);
  bigImageView->setImage(picture);
  bigImageView->setContentMode(ContentMode::kAspectFit);
  bigImageView->setCenter(bounds().center());
  addSubview(bigImageView);
  on<TapGestureRecognizer>([this](auto&) {
    animate(
        {0.5}, [this] { setAlpha(0); }, [self = ref(this)](bool) { self->removeFromSuperview(); });
  });
  on<PinchGestureRecognizer>([this](auto& pinch) {
    bigImageView->setTransform(QTransform(bigImageView->transform()).scale(pinch.scale(), pinch.scale()));
    pinch.setScale(1);
  });
  on<RotationGestureRecognizer>([this](auto& turn) {
    bigImageView->setTransform(QTransform(bigImageView->transform()).rotateRadians(turn.rotation()));
    turn.setRotation(0);
  });
  on<PanGestureRecognizer>([this](auto& pan) {
    bigImageView->setCenter(bigImageView->center() + pan.translation(this));
    pan.setTranslation({}, this);
  });
}

std::shared_ptr<AdFullPicture> AdFullPicture::show(const Image& picture, View& window) {
  auto view = std::make_shared<AdFullPicture>(picture);
  window.addSubview(view);
  const QSizeF size = picture.size().boundedTo(view->bounds().size() - QSizeF(20, 40));
  animate({0.4}, [&] { view->bigImageView->setBounds({QPointF(), size}); });
  return view;
}
