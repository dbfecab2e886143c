#include "feed/comments/circle_input_bar.h"

#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "utilities/theme.h"

CircleInputBar::CircleInputBar(const QRectF& frame)
    : View(frame),
      inputTextView_(std::make_shared<InputTextView>()),
      field_(textView()),
      emotionButton_(std::make_shared<Button>(QRectF(frame.width() - 76, 7, 32, 30))),
      atButton_(std::make_shared<Button>(QRectF(frame.width() - 38, 7, 32, 30))) {
  View::setBackgroundColor(rgb(246, 246, 248));
  setClipsToBounds(true);
  for (const bool isTop : {true, false}) {
    const auto separator =
        std::make_shared<View>(QRectF(0, isTop ? 0 : frame.height() - 0.5, frame.width(), 0.5));
    separator->setBackgroundColor(rgb(165, 165, 170));
    if (!isTop) separator->setAutoresizing(kFlexibleTopMargin);
    addSubview(separator);
  }
  inputTextView_->setFrame({6, 7, frame.width() - 82, textView().font().lineHeight() + 12});
  addSubview(inputTextView_);
  addSubview(emotionButton_);
  addSubview(atButton_);
  setEmoticonIsShow(false);
  resizeAndScroll();
}

void CircleInputBar::updateAtButton() {
  atButton_->setEnabled(field_.countOfMentions() <= MentionField::kMostMentions);
}

void CircleInputBar::setEmoticonIsShow(bool isShown) {
  emotionButton_->setImage(themeImage(isShown ? "blue122/bottombar-btn-c8.png" : "blue122/dialog_btn_2.png"));
  emotionButton_->setImage(themeImage(isShown ? "bottombar-btn-c8a" : "dialog_btn_2a"),
                           Control::kHighlighted);
  atButton_->setImage(themeImage("blue122/dialog_btn_5"));
  atButton_->setImage(themeImage("dialog_btn_5a"), Control::kHighlighted);
}

void CircleInputBar::resizeAndScroll() { setFrame(frame().adjusted(0, -inputTextView_->fitToText(), 0, 0)); }
