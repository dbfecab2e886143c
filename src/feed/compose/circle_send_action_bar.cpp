#include "feed/compose/circle_send_action_bar.h"

#include "feed/compose/spread_items.h"
#include "utilities/theme.h"

namespace {

void setPicture(Button& button, const QString& name) {
  button.setImage(themeImage("blue122/" + name));
  button.setImage(themeImage(name + 'a'), Control::kHighlighted);
}

std::shared_ptr<Button> makeButton(const QString& picture) {
  const auto button = std::make_shared<Button>(QRectF(0, 0, 26, 26));
  setPicture(*button, picture);
  return button;
}

}  // namespace

CircleSendActionBar::CircleSendActionBar(const QRectF& frame)
    : ToolBar(frame),
      photographButton(makeButton("bottombar-btn-c4")),
      albumButton(makeButton("bottombar-btn-c5")),
      expressionButton(makeButton("bottombar-btn-c6")),
      atButton(makeButton("bottombar-btn-c7")) {
  spreadItems(*this, {photographButton, albumButton, expressionButton, atButton});
}

void CircleSendActionBar::setIsAlbumImage(bool offersEmoticons) {
  setPicture(*expressionButton, offersEmoticons ? "bottombar-btn-c6" : "bottombar-btn-c8");
}
