#include "notices/broadcasts/broad_cast_text_field.h"

#include "platform/base/delegate.h"
#include "platform/views/tree/color.h"
#include "utilities/theme.h"

BroadCastTextField::BroadCastTextField(int type, const QRectF& frame, double leftViewWidth,
                                       bool isSetTextBorder, bool isSetRightView)
    : View(frame), type(type), leftView(std::make_shared<Label>()), textView(std::make_shared<Button>()) {
  const Font font = Font::system(16);
  const double top = height() / 2 - font.lineHeight(), rest = width() - leftViewWidth;
  leftView->setFont(font);
  leftView->setFrame({0, top, leftViewWidth, height()});
  addSubview(leftView);

  textView->setFrame(isSetRightView ? QRectF(leftViewWidth, 6, rest - 55, height() - 12)
                                    : QRectF(leftViewWidth, top, rest, height() - 2));
  textView->setFont(font);
  textView->setTitleColor(Qt::black);
  textView->setHorizontalAlignment(HorizontalAlignment::kLeft);
  textView->titleLabel()->setLineBreak(LineBreak::kTruncateTail);
  if (isSetTextBorder) textView->setBorder(0.5, white(0.5));
  textView->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(delegate, &BroadCastTextFieldDelegate::broadCastTextViewClick, *textView);
  });
  addSubview(textView);
  if (!isSetRightView) return;

  rightView = std::make_shared<Button>(QRectF(textView->frame().right() + 10, 6, 50, height() - 12));
  rightView->setBackgroundImage(themeImage("blue122/add_icon"));
  rightView->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(delegate, &BroadCastTextFieldDelegate::broadCastRightViewClick, *rightView);
  });
  addSubview(rightView);
}
