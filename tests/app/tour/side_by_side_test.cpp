#include "api/router.h"
#include "app/tour/tour.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/image_view.h"

#include <QDir>

namespace {

void forEachView(const View& view, const std::function<void(View&)>& look) {
  for (const auto& each : view.subviews()) {
    if (each->isHidden()) continue;
    look(*each);
    forEachView(*each, look);
  }
}

// How far the upper left corner is cut, along the diagonal, as a part of the side: 0 for a square, 0.05 for a
// face, 0.15 for a circle.
double cutOf(View& face) {
  const QImage picture = face.snapshot(4);
  int i = 0;
  while (i < picture.width() && picture.pixelColor(i, i).alpha() < 128) ++i;
  return double(i) / picture.width();
}

// What all rooms show of the same kind, in one picture, where a difference is seen at a glance.
class SideBySide : public Tour {
 protected:
  void gather(const QString& room) {
    QSet<qint64> faces;
    for (const auto* each : accountStore().main().find<Person>())
      faces << each->avatar().pixels().cacheKey() << each->originalAvatar().pixels().cacheKey();
    faces.remove(QImage().cacheKey());
    QSet<View*> rows;
    forEachView(*WindowStack::shared().keyWindow(), [&](View& view) {
      if (const auto* button = dynamic_cast<Button*>(&view); button && button->width() > 200)
        buttons_.push_back(view.snapshot(2));
      const auto* picture = dynamic_cast<ImageView*>(&view);
      if (!picture || !faces.contains(picture->image().pixels().cacheKey())) return;
      ++faces_;
      const double cut = cutOf(view);
      const bool isCircle = cut > 0.13;  // above the feed
      EXPECT_TRUE(isCircle || std::abs(cut - 0.053) < 0.03)
          << room.toStdString() << ", side " << view.width();
      View* const row = view.enclosing<TableViewCell>();
      if (rows.size() < 2 && !rows.contains(row)) parts_.push_back((row ? row : &view)->snapshot(2));
      rows << row;
    });
  }

  void keep() const {
    const QString folder = qEnvironmentVariable("YARROWEN_PICTURES");
    if (folder.isEmpty()) return;
    QImage sheet(2010, 1700, QImage::Format_RGB32);
    sheet.fill(QColor(239, 239, 244));
    QPainter painter(&sheet);
    QPoint next(10, 10);
    for (const auto* images : {&parts_, &buttons_}) {
      for (QImage image : *images) {
        image.setDevicePixelRatio(1);
        if (next.y() + image.height() > sheet.height()) next = {next.x() + 670, 10};
        painter.drawImage(next, image);
        next.ry() += image.height() + 10;
      }
    }
    QDir().mkpath(folder);
    sheet.save(folder + "/side-by-side.png");
  }

  int faces_ = 0;

 private:
  std::vector<QImage> parts_, buttons_;
};

TEST_F(SideBySide, FacesRowsAndButtonsAreAlike) {
  const struct {
    const char* room;
    std::vector<Step> steps;
  } ways[] = {
      {"conversations", {}},
      {"chat", {"夏然"}},
      {"members", {"新版本上线协调", rightItem(), "群成员列表"}},
      {"info", {"夏然", rightItem()}},
      {"requests", {"验证消息"}},
      {"all", {"联系人", "全部"}},
      {"search", {"联系人", {160, 86}, typing("zh")}},
      {"card", {[] { router::openPersonCard(person("苏晴")); }}},
      {"picker", {rightItem(), "发起会话", "全部", "陈默", "高飞"}},
      {"feed", {"同事圈"}},
      {"feed notices", {"同事圈", {24, 254}}},
      {"post", {"同事圈", {24, 254}, {160, 95}}},
      {"more", {"更多"}},
      {"profile", {"更多", "我的资料"}},
      {"code", {"更多", "我的资料", "二维码名片"}},
      {"muted", {"更多", "新消息提醒", "屏蔽消息提示"}},
  };
  for (const auto& way : ways) {
    SCOPED_TRACE(way.room);
    walk(way.steps);
    gather(way.room);
    leave();
  }
  EXPECT_GT(faces_, 40);
  keep();
}

}  // namespace
