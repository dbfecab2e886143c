#include "feed/detail/circle_detail_action_bar.h"

#include "feed/compose/spread_items.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "utilities/theme.h"

namespace {

// Its title stands below its picture.
class ActionButton : public Button {
 public:
  ActionButton(const QString& picture, const QString& title)
      : Button(QRectF(0, 0, 26, CircleDetailActionBar::kHeight)) {
    setImage(themeImage("blue122/" + picture));
    setImage(themeImage(picture + 'a'), kHighlighted);
    setTitle(title);
    setFont(Font::system(10));
    titleLabel()->setAlignment(TextAlignment::kCenter);
    setTitleColor(Qt::black);
    setTitleColor(white(0.5), kDisabled);
    setTitleColor(ThemeManager::themeTextColor(), kHighlighted);
  }
  QRectF imageRect(const QRectF&) const override { return {0, 3, 26, 26}; }
  QRectF titleRect(const QRectF&) const override { return {0, 27, 26, 11}; }
  bool pointInside(const QPointF& point) const override {
    return bounds().adjusted(-20, 0, 20, 0).contains(point);
  }
};

}  // namespace

CircleDetailActionBar::CircleDetailActionBar(const QRectF& frame)
    : ToolBar(frame),
      commentButton(std::make_shared<ActionButton>("bottombar-btn-c1", localized("评论"))),
      forwardButton(std::make_shared<ActionButton>("bottombar-btn-c2", localized("convertSend"))),
      zanButton(std::make_shared<ActionButton>("bottombar-btn-c3", "赞")) {
  zanButton->setImage(themeImage("bottombar-btn-c3a2"), Control::kSelected);
  spreadItems(*this, {commentButton, forwardButton, zanButton});
}
