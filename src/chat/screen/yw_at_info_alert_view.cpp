#include "chat/screen/yw_at_info_alert_view.h"

#include "directory/person.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "store/conversations/base_chat.h"
#include "store/display/display_content_info.h"
#include "utilities/emoticon_manager.h"
#include "utilities/images.h"

YWAtInfoAlertView::YWAtInfoAlertView(const QRectF& frame) : View(frame) {
  setBackgroundColor(white(0, 0.8));
  setHidden(true);

  constexpr double kMargin = 10;
  const double side = frame.height();
  label_ = std::make_shared<Label>(QRectF(kMargin, 0, frame.width() - side - kMargin, side));
  label_->setFont(Font::system(16));
  label_->setTextColor(Qt::white);
  addSubview(label_);

  closeButton_ = std::make_shared<Button>(QRectF(frame.width() - side, 0, side, side));
  closeButton_->setImage(images::pngImageNamed("blue122/close_icon_2"));
  closeButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { close(true); });
  addSubview(closeButton_);

  const auto blackLine = std::make_shared<View>(QRectF(0, side - 1, frame.width(), 1));
  blackLine->setBackgroundColor(Qt::black);
  addSubview(blackLine);

  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { close(false); });
  addGestureRecognizer(tap);
}

void YWAtInfoAlertView::setChat(const BaseChat* chat) {
  setHidden(!chat);
  if (!chat) return label_->setText({});
  label_->setText(QString("[有人@我]%1：%2")
                      .arg(chat->sender() ? chat->sender()->name() : QString(),
                           EmoticonManager::inWords(chat->displayContentInfo().displayContent)));
}

void YWAtInfoAlertView::close(bool isPressCloseView) {
  ask(delegate, &YWAtInfoAlertViewDelegate::hideYWAtAlertView, *this, isPressCloseView);
  setHidden(true);
}
