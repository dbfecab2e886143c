#include "gallery_page.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/switch.h"
#include "platform/views/lists/grid_view.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

#include <algorithm>

namespace {

Image portrait(int number, double size = 40) {
  return {{size, size}, [number](QPainter& painter, const QRectF& target) {
            const QColor color = QColor::fromHsv(number * 47 % 360, 90, 215);
            painter.setPen(Qt::NoPen);
            painter.setBrush(color);
            painter.drawRoundedRect(target, 4, 4);
            painter.setBrush(color.darker(125));
            painter.save();
            painter.setClipRect(target, Qt::IntersectClip);
            painter.drawEllipse(target.center() - QPointF(0, target.height() * 0.1), target.width() * 0.17,
                                target.height() * 0.17);
            painter.drawEllipse(QPointF(target.center().x(), target.bottom()), target.width() * 0.32,
                                target.height() * 0.3);
            painter.restore();
          }};
}

class TablePage : public ViewController {
 public:
  explicit TablePage(TableStyle style) : style_(style) {}

  void loadView() override {
    table_ = std::make_shared<TableView>(QRectF(), style_);
    fill();
    table_->setDataSource(delegateOf(this, &TablePage::source_));
    table_->setDelegate(delegateOf(this, &TablePage::events_));
    setView(table_);
  }

 protected:
  virtual void fill() = 0;
  void button(const QString& title, BarButtonItem::Action press) {
    navigationItem()->setRightItem(std::make_shared<BarButtonItem>(title, std::move(press)));
  }

  std::shared_ptr<TableView> table_;
  TableDataSource source_;
  TableDelegate events_;

 private:
  const TableStyle style_;
};

// Every cell style, accessory and heading.
class Styles final : public TablePage {
 public:
  Styles() : TablePage(TableStyle::kGrouped) { setTitle("Cells"); }

 private:
  void fill() override {
    source_.numberOfSections = [](TableView&) { return 4; };
    source_.numberOfRows = [](TableView&, int) { return 3; };
    source_.titleForHeader = [](TableView&, int section) {
      return QStringList{"标准", "设置", "资料", "联系人"}[section];
    };
    source_.titleForFooter = [](TableView&, int section) {
      return section == 1 ? QString("关闭后，新消息不再发出声音。您可以随时在这里重新打开。") : QString();
    };
    source_.cellForRow = [](TableView&, IndexPath path) {
      static const char* const texts[4][3] = {{"新消息通知", "隐私", "关于"},
                                              {"声音", "免打扰时段", "一个很长的标题会占去后面文字的位置"},
                                              {"手机", "部门", "邮箱"},
                                              {"李晓梅", "王建国", "Anna Schmidt"}};
      static const char* const details[4][3] = {{"", "", ""},
                                                {"", "22:00 至 7:00", "关闭"},
                                                {"138 0013 8000", "研发部", "anna@example.com"},
                                                {"产品部 · 经理", "研发部 · 工程师", "Design"}};
      auto cell = std::make_shared<TableViewCell>(CellStyle(path.section));
      cell->textLabel()->setText(texts[path.section][path.row]);
      if (cell->detailTextLabel()) cell->detailTextLabel()->setText(details[path.section][path.row]);
      if (path.section == 3) cell->imageView()->setImage(portrait(path.row));
      if (path == IndexPath{1, 0}) {
        auto toggle = std::make_shared<Switch>();
        toggle->setOn(true);
        cell->setAccessoryView(toggle);
      } else if (path.row == 1) {
        cell->setAccessoryType(CellAccessory::kDisclosureIndicator);
      } else if (path.row == 0) {
        cell->setAccessoryType(CellAccessory::kCheckmark);
      }
      return cell;
    };
    events_.heightForRow = [](TableView&, IndexPath path) { return path.section == 3 ? 56.0 : 44.0; };
    events_.didSelectRow = [](TableView& table, IndexPath path) { table.deselectRow(path, true); };
  }
};

// Letters, floating headers, marks in editing mode.
class People final : public TablePage {
 public:
  People() : TablePage(TableStyle::kPlain) { setTitle("Directory"); }

 private:
  static constexpr int kPeople = 8;

  void fill() override {
    static const QString letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ#";
    source_.numberOfSections = [](TableView&) { return int(letters.size()); };
    source_.numberOfRows = [](TableView&, int) { return kPeople; };
    source_.titleForHeader = [](TableView&, int section) { return QString(letters[section]); };
    source_.sectionIndexTitles = [](TableView&) {
      QStringList titles{TableView::kIndexSearch};
      for (QChar letter : letters) titles << letter;
      return titles;
    };
    source_.sectionForIndexTitle = [](TableView&, const QString&, int index) {
      return std::max(0, index - 1);
    };
    source_.cellForRow = [](TableView& table, IndexPath path) {
      auto cell = table.dequeueReusableCell("person");
      if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kSubtitle, "person");
      const int number = path.section * kPeople + path.row;
      cell->imageView()->setImage(portrait(number));
      cell->textLabel()->setText(letters[path.section] + QString("安娜 %1").arg(number));
      cell->detailTextLabel()->setText("研发部 · 工程师");
      return cell;
    };
    table_->setRowHeight(56);
    table_->setAllowsMultipleSelectionDuringEditing(true);
    button("选择", [this](BarButtonItem&) { table_->setEditing(!table_->isEditing(), true); });
  }
};

// Rows come, go and move with each press.
class Changes final : public TablePage {
 public:
  Changes() : TablePage(TableStyle::kPlain) { setTitle("Changes"); }

 private:
  void fill() override {
    for (int i = 0; i < 30; ++i) rows_ << QString("第 %1 行").arg(i);
    source_.numberOfRows = [this](TableView&, int) { return int(rows_.size()); };
    source_.cellForRow = [this](TableView& table, IndexPath path) {
      auto cell = table.dequeueReusableCell("row");
      if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kDefault, "row");
      cell->textLabel()->setText(rows_[path.row]);
      return cell;
    };
    button("变化", [this](BarButtonItem&) { change(); });
  }

  void change() {
    table_->beginUpdates();
    rows_.removeAt(3);
    table_->deleteRows({{0, 3}}, RowAnimation::kFade);
    rows_.move(5, 1);
    table_->moveRow({0, 6}, {0, 2});
    rows_.prepend(QString("新的一行 %1").arg(++count_));
    table_->insertRows({{0, 0}}, RowAnimation::kFade);
    table_->endUpdates();
  }

  QStringList rows_;
  int count_ = 0;
};

class PictureCell final : public GridCell {
 public:
  PictureCell() : GridCell("picture"), picture_(std::make_shared<ImageView>()) {
    picture_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
    addSubview(picture_);
  }
  void show(int number) { picture_->setImage(portrait(number, 100)); }
  void setHighlighted(bool highlighted) override {
    GridCell::setHighlighted(highlighted);
    setAlpha(highlighted ? 0.6 : 1);
  }

 private:
  std::shared_ptr<ImageView> picture_;
};

// Keeps the data source of its grid.
class Pictures final : public GridView {
 public:
  Pictures(const QRectF& frame, Qt::Orientation scrolling, int count)
      : GridView(frame, scrolling), pictures_(std::make_shared<GridDataSource>()) {
    pictures_->numberOfItems = [count](GridView&) { return count; };
    pictures_->cellForItem = [](GridView& grid, int item) {
      auto cell = grid.dequeue<PictureCell>("picture");
      if (!cell) cell = std::make_shared<PictureCell>();
      cell->show(item);
      return cell;
    };
    setDataSource(pictures_);
  }

 private:
  std::shared_ptr<GridDataSource> pictures_;
};

class ZoomingPicture final : public ScrollView {
 public:
  explicit ZoomingPicture(const QRectF& frame)
      : ScrollView(frame),
        events_(std::make_shared<ScrollDelegate>()),
        picture_(std::make_shared<ImageView>(portrait(3, frame.width()))) {
    addSubview(picture_);
    setContentSize(picture_->frame().size());
    setMaximumZoomScale(4);
    events_->viewForZooming = [this](ScrollView&) { return picture_.get(); };
    setDelegate(events_);
  }

 private:
  std::shared_ptr<ScrollDelegate> events_;
  std::shared_ptr<ImageView> picture_;
};

const GalleryPage styles{"Lists: cells", GalleryPage::Make([] { return std::make_shared<Styles>(); })};
const GalleryPage people{"Lists: directory", GalleryPage::Make([] { return std::make_shared<People>(); })};
const GalleryPage changes{"Lists: changes", GalleryPage::Make([] { return std::make_shared<Changes>(); })};
const GalleryPage scrolling{
    "Lists: grids, pages, zoom", [](GallerySheet& sheet) {
      const double width = sheet.width() - 32;
      auto strip = std::make_shared<Pictures>(QRectF(0, 0, width, 49), Qt::Horizontal, 40);
      strip->setItemSize({35, 35});
      strip->setLineSpacing(5);
      strip->setItemInset({5, 7, 5, 7});
      sheet.add("a strip", strip);
      auto album = std::make_shared<Pictures>(QRectF(0, 0, width, 200), Qt::Vertical, 200);
      album->setItemSize({(width - 12) / 4, (width - 12) / 4});
      album->setItemSpacing(4);
      album->setLineSpacing(4);
      sheet.add("an album", album);
      auto pages = std::make_shared<Pictures>(QRectF(0, 0, 160, 160), Qt::Horizontal, 5);
      pages->setItemSize({160, 160});
      pages->setLineSpacing(0);
      pages->setPagingEnabled(true);
      sheet.add("pages: swipe, or turn the wheel", pages);
      sheet.add("zoom: two fingers, or Control and the wheel",
                std::make_shared<ZoomingPicture>(QRectF(0, 0, 160, 160)));
    }};

}  // namespace
