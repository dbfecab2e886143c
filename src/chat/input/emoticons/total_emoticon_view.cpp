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
  DefineEmotionListView::clear();
}

TotalEmoticonView::TotalEmoticonView()
    : View(QRectF(0, Phone::shared().applicationFrame().height() - Phone::shared().navigationBarHeight,
                  Phone::shared().size.width(), kHeight)),
      systemView_(EmotionListView::shared()),
      customView_(DefineEmotionListView::shared()),
      sendButton_(std::make_shared<Button>()) {
  const double top = systemView_->height();
  const auto bar = std::make_shared<View>(QRectF(0, top, width(), kHeight - top));
  separator_ = std::make_shared<View>(QRectF(0, 0, width(), 0.5));
  const auto makeTab = [this](double x, const char* title, Tab tab) {
    const auto button = std::make_shared<Button>(QRectF(x, 12.75, 82, 29));
    button->setTitle(localized(title));
    button->setFont(Font::system(14));
    button->addAction(ControlEvent::kTouchUpInside, [this, tab](Control&) { emotionButtonPress(tab); });
    return button;
  };
  systemEmotion_ = makeTab(15, "systemEmotion", kSystem);
  defineEmotion_ = makeTab(systemEmotion_->frame().right(), "defineEmotion", kCustom);
  sendButton_->setFrame({width() - 70, bar->height() / 2 - 15, 60, 30});
  sendButton_->setTitle(localized("send"));
  sendButton_->setTitleColor(Qt::white);
  sendButton_->setFont(Font::system(14));
  sendButton_->setBackgroundColor(rgb(74, 187, 69));
  sendButton_->setCornerRadius(4);
  sendButton_->setIrrevocable(true);  // it comes up where the button was that has called the panel
  sendButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    ask(systemView_->delegate(), &EmotionListViewDelegate::emoticonViewSendButtonPressed);
  });
  for (const std::shared_ptr<View>& view : std::initializer_list<std::shared_ptr<View>>{
           separator_, systemEmotion_, defineEmotion_, sendButton_}) {
    bar->addSubview(view);
  }
  addSubview(bar);
  addSubview(customView_);
  checkAndRelayout();
  changeSkin();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { changeSkin(); });
}

void TotalEmoticonView::checkAndRelayout() {
  if (systemView_->superview() != this) addSubview(systemView_);
  systemView_->setFrame({QPointF(), systemView_->bounds().size()});
  systemEmotion_->setHidden(!(emoticonType & kSystem));
  defineEmotion_->setHidden(!(emoticonType & kCustom));
  emotionButtonPress(emoticonType & kCustom ? shownTab_ : kSystem);
}

void TotalEmoticonView::emotionButtonPress(Tab tab) {
  shownTab_ = tab;
  // A screen that shows the grid alone has a say about it meanwhile.
  if (systemView_->superview() == this) systemView_->setHidden(tab != kSystem);
  customView_->setHidden(tab != kCustom);
  systemView_->cancelHightLightView();
  customView_->cancelHightLightView();
  const QColor color = ThemeManager::themeButtonColor();
  for (Button* button : {systemEmotion_.get(), defineEmotion_.get()}) {
    const bool isSelected = (button == systemEmotion_.get()) == (tab == kSystem);
    button->setBorder(1, color);
    button->setBackgroundColor(isSelected ? color : Qt::transparent);
    button->setTitleColor(isSelected ? Qt::white : color);
  }
}

void TotalEmoticonView::changeSkin() {
  setBackgroundColor(ThemeManager::themeColor_light());
  separator_->setBackgroundColor(ThemeManager::themeEmoticonLineColor());
  emotionButtonPress(shownTab_);
  customView_->updateTheme();
}
