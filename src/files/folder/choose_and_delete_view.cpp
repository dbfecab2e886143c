#include "files/folder/choose_and_delete_view.h"

#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "ui_kit/rows/page.h"
#include "utilities/theme.h"

std::shared_ptr<ChooseAndDeleteView> ChooseAndDeleteView::withController(
    std::weak_ptr<ChooseAndDeleteDelegate> controller, Mode mode) {
  const double width = page::width();
  const auto bar = std::make_shared<ChooseAndDeleteView>(QRectF(0, page::height() - kHeight, width, kHeight));
  const auto sending = [controller](auto action) {
    return [controller, action] { ask(controller, action); };
  };
  if (mode == Mode::kEdit) {
    bar->setBackgroundColor(ThemeManager::themeToolbarBlackColor());
    const auto addButton = [&](double x, const char* title, auto action) {
      return page::addButton(*bar, {x, 6, width / 2 - 18, 32}, localized(title), page::skin(),
                             sending(action), 3);
    };
    bar->delButton_ = addButton(12, "delete", &ChooseAndDeleteDelegate::fileDelete);
    bar->delButton_->setEnabled(false);
    addButton(12 + (width - 12) / 2, "allChoose", &ChooseAndDeleteDelegate::fileAllChoose);
    return bar;
  }
  static const QStringList titles{"addPicFromAlbum", "addEmotionFromAlbum", "addMusicFromDir",
                                  "addVideoFromDir"};
  const QColor color = ThemeManager::themeButtonColor();
  bar->setBackgroundColor(page::kBackground);
  const auto button =
      page::addButton(*bar, {12, 6, width - 24, 32}, localized(titles.value(int(mode))),
                      {Qt::transparent, faded(color, 0.15)}, sending(&ChooseAndDeleteDelegate::add), 3);
  button->setFont(Font::system(16));
  button->setTitleColor(color);
  button->setBorder(1, color);
  button->setCornerRadius(3);
  return bar;
}
