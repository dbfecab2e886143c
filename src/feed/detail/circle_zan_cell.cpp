#include "feed/detail/circle_zan_cell.h"

#include "feed/rows/avatar_view.h"
#include "utilities/theme.h"

CircleZanCell::CircleZanCell() : TableViewCell(CellStyle::kDefault, kIdentifier) {
  setSeparatorInset(0);
  setSelectionStyle(CellSelectionStyle::kNone);
  const auto heart = std::make_shared<ImageView>(AvatarView::kFrame);
  heart->setImage(themeImage("bottombar-btn-c3a"));
  contentView()->addSubview(heart);
}

void CircleZanCell::setCircleModel(const CircleZanModel& model) {
  for (const auto& view : std::exchange(zanImageViews_, {})) view->removeFromSuperview();
  for (const qint64 personId : model.dongTaiZans) {
    const auto view = std::make_shared<AvatarView>(personId != CircleZanModel::kMore);
    if (personId == CircleZanModel::kMore) {
      view->setImage(themeImage("blue122/Thumbnail.png"));
    } else {
      view->setPersonId(personId);
    }
    view->setFrame(model.frameOfPlace(int(zanImageViews_.size())));
    contentView()->addSubview(view);
    zanImageViews_.push_back(view);
  }
}
