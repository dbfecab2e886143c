#include "chat/input/emoticons/total_emoticon_view.h"

#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/theme.h"

namespace {

std::shared_ptr<TotalEmoticonView>& sharedPanel() {
  static auto* panel = new std::shared_ptr<TotalEmoticonView>;  // not taken down after the program's screen
  return *panel;
}

}  // namespace

std::shared_ptr<TotalEmoticonView> TotalEmoticonView::sharedView() {
  if (!sharedPanel()) sharedPanel() = std::make_shared<TotalEmoticonView>();
  return sharedPanel();
}

void TotalEmoticonView::clear() {
  sharedPanel().reset();
  EmotionListView::clear();
}

TotalEmoticonView::TotalEmoticonView()
    : View(QRectF(0, Phone::shared().applicationFrame().height() - Phone::shared().navigationBarHeight,
                  Phone::shared().size.width(), kHeight)),
      systemView_(EmotionListView::shared()),
      systemEmotion_(std::make_shared<Button>(QRectF(15, 12.75, 82, 29))),
      sendButton_(std::make_shared<Button>()) {
  const double top = systemView_->height();
  const auto bar = std::make_shared<View>(QRectF(0, top, width(), kHeight - top));
  separator_ = std::make_shared<View>(QRectF(0, 0, width(), 0.5));
  systemEmotion_->setTitle(localized("systemEmotion"));
  systemEmotion_->setFont(Font::system(14));
  systemEmotion_->setTitleColor(Qt::white);
  systemEmotion_->setCornerRadius(4);
  sendButton_->setFrame({width() - 70, bar->height() / 2 - 15, 60, 30});
  sendButton_->setTitle(localized("send"));
  sendButton_->setTitleColor(Qt::white);
  sendButton_->setFont(Font::system(14));
  sendButton_->setBackgroundColor(rgb(74, 187, 69));
  sendButton_->setCornerRadius(4);
  sendButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(systemView_->delegate(), &EmotionListViewDelegate::emoticonViewSendButtonPressed);
  });
  for (const std::shared_ptr<View>& view :
       std::initializer_list<std::shared_ptr<View>>{separator_, systemEmotion_, sendButton_}) {
    bar->addSubview(view);
  }
  addSubview(bar);
  checkAndRelayout();
  changeSkin();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { changeSkin(); });
}

void TotalEmoticonView::checkAndRelayout() {
  if (systemView_->superview() != this) addSubview(systemView_);
  systemView_->setFrame({QPointF(), systemView_->bounds().size()});
}

void TotalEmoticonView::changeSkin() {
  setBackgroundColor(ThemeManager::themeColor_light());
  separator_->setBackgroundColor(ThemeManager::themeEmoticonLineColor());
  systemEmotion_->setBackgroundColor(ThemeManager::themeButtonColor());
}
