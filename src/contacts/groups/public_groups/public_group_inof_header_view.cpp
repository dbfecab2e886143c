#include "contacts/groups/public_groups/public_group_inof_header_view.h"

#include "contacts/groups/group_list_look.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

#include <cmath>

PublicGroupInofHeaderView::PublicGroupInofHeaderView(const QString& groupName, qint64 sid) {
  const auto box = std::make_shared<ImageView>(images::pngImageNamed("blue122/head_box"));
  frame::setOrigin(*box, {15, 20});
  const auto icon = std::make_shared<ImageView>(images::pngImageNamed("blue122/Category_icon_5"));
  icon->setCenter(box->bounds().center());
  box->addSubview(icon);
  setFrame({0, 0, Phone::shared().applicationFrame().width(), frame::maxY(*box) + 20});
  addSubview(box);

  const double line = std::ceil(Font::system(16).lineHeight()), gap = (box->height() - 2 * line) / 3;
  const double x = frame::maxX(*box) + 15;
  const auto addLine = [&](double y, const QString& text, const QColor& color) {
    const auto label = std::make_shared<Label>(QRectF(x, y, width() - 15 - x, line));
    group_list_look::style(*label, 16, color);
    label->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
    label->setText(text);
    addSubview(label);
  };
  addLine(frame::minY(*box) + gap, groupName, Qt::black);
  addLine(frame::minY(*box) + 2 * gap + line, QString("群ID：%1").arg(sid), white(0.5));
}
