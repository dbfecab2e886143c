#include "harness/bar.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"
#include "reference/pictures.h"

#include <algorithm>

namespace {

using P = plain::RowPlaces;

std::shared_ptr<Label> label(const QRectF& frame, double size, const QColor& color,
                             TextAlignment alignment = TextAlignment::kLeft) {
  auto label = std::make_shared<Label>(frame);
  label->setFont(Font::system(size));
  label->setTextColor(color);
  label->setAlignment(alignment);
  return label;
}

// A row as the conversation list shows it.
class Row final : public TableViewCell {
 public:
  Row() : TableViewCell(CellStyle::kDefault, "row") {
    setSeparatorHidden(true);
    picture_->setCornerRadius(4);
    picture_->setClipsToBounds(true);
    badge_->setBackgroundColor(rgb(0xf4, 0x35, 0x30));
    badge_->setCornerRadius(9);
    badge_->addSubview(number_);
    line_->setBackgroundColor(rgb(0xdc, 0xdc, 0xdc));
    const std::shared_ptr<View> parts[] = {picture_, name_, time_, text_, badge_, line_};
    for (const auto& part : parts) contentView()->addSubview(part);
  }

  void bind(const plain::ConversationRow& row) {
    picture_->setImage(row.picture);
    name_->setText(row.name);
    time_->setText(row.time);
    text_->setText(row.text);
    badge_->setHidden(row.badge == 0);
    number_->setText(QString::number(row.badge));
  }

 private:
  std::shared_ptr<ImageView> picture_ = std::make_shared<ImageView>(P::kPicture);
  std::shared_ptr<Label> name_ = label(P::kName, 16, Qt::black);
  std::shared_ptr<Label> time_ = label(P::kTime, 12, rgb(0x99, 0x99, 0x99), TextAlignment::kRight);
  std::shared_ptr<Label> text_ = label(P::kText, 14, rgb(0x88, 0x88, 0x88));
  std::shared_ptr<View> badge_ = std::make_shared<View>(P::kBadge);
  std::shared_ptr<Label> number_ = label({0, 0, 18, 18}, 12, Qt::white, TextAlignment::kCenter);
  std::shared_ptr<View> line_ = std::make_shared<View>(P::kLine);
};

struct Conversations {
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<TableView> table = std::make_shared<TableView>(window->bounds());
  std::shared_ptr<TableDataSource> source = std::make_shared<TableDataSource>();

  Conversations() {
    source->numberOfRows = [](TableView&, int) { return 1000; };
    source->cellForRow = [](TableView& table, IndexPath path) {
      auto row = table.dequeue<Row>("row");
      if (!row) row = std::make_shared<Row>();
      row->bind(plain::conversationRow(path.row));
      return row;
    };
    table->setRowHeight(P::kHeight);
    table->setShowsVerticalIndicator(false);
    table->setDataSource(source);
    window->setBackgroundColor(Qt::white);
    window->addSubview(table);
    window->setHidden(false);
  }
};

// The main window's picture, painted whole into an image like the reference's.
double secondsToPaint(const QImage& expected) {
  static QImage screen = plain::emptyScreen();
  WindowStack& stack = WindowStack::shared();
  stack.layoutIfNeeded();
  const double seconds = secondsOf([&] {
    QPainter painter(&screen);
    stack.paint(painter, screen.rect(), QTransform::fromScale(plain::kScale, plain::kScale), 1);
  });
  // Qt's threads read what is compared. The screen itself stays near this processor, as the reference's does.
  if (plain::differenceOf(screen.copy(), expected) >= 1) fail("the pictures differ");
  return seconds;
}

std::shared_ptr<Window> boxes() {
  auto window = std::make_shared<Window>();
  window->setBackgroundColor(Qt::white);
  std::shared_ptr<View> group;
  for (int i = 0; i < plain::kBoxes; ++i) {
    if (i % 100 == 0) {
      group = std::make_shared<View>(window->bounds());
      window->addSubview(group);
    }
    const plain::Box box = plain::box(i);
    const auto view = std::make_shared<View>(box.frame);
    view->setBackgroundColor(box.color);
    group->addSubview(view);
  }
  window->setHidden(false);
  return window;
}

template <class Paint>
QImage painted(Paint paint) {
  QImage screen = plain::emptyScreen();
  QPainter painter(&screen);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  painter.scale(plain::kScale, plain::kScale);
  paint(painter);
  return screen;
}

const Bar oneScreen{"views.rows", 2,
                    [] {
                      static const QImage expected =
                          painted([](QPainter& painter) { plain::paintRows(painter, 0); });
                      const Conversations conversations;
                      return secondsToPaint(expected);
                    },
                    plain::secondsOfRows};

// From the new offset to the painted image: binding, layout, painting.
QVector<double> secondsOfScrolling() {
  static QImage screen = plain::emptyScreen();
  const Conversations conversations;
  WindowStack& stack = WindowStack::shared();
  QVector<double> frames;
  for (int i = 0; i < 300; ++i) {
    frames << secondsOf([&] {
      conversations.table->setContentOffset({0, i * plain::kScrollStep});
      stack.layoutIfNeeded();
      QPainter painter(&screen);
      stack.paint(painter, screen.rect(), QTransform::fromScale(plain::kScale, plain::kScale), 1);
    });
  }
  const QImage last = painted([](QPainter& painter) { plain::paintRows(painter, 299 * plain::kScrollStep); });
  if (plain::differenceOf(screen, last) >= 1) fail("the pictures differ after scrolling");
  return frames;
}

// 95 of 100 frames are at least as quick as this one.
double usual(QVector<double> frames) {
  std::sort(frames.begin(), frames.end());
  return frames[frames.size() * 95 / 100 - 1];
}
const Bar mostFrames{"views.scrolling", 2, [] { return usual(secondsOfScrolling()); },
                     [] { return usual(plain::secondsOfScrolling()); }};
const Bar slowestFrame{"views.slowest frame", 1, [] { return secondsOfScrolling().last(); },
                       [] { return 0.016; }};

const Bar manyViews{"views.3000", 2,
                    [] {
                      static const QImage expected = painted(plain::paintBoxes);
                      const auto window = boxes();
                      return secondsToPaint(expected);
                    },
                    plain::secondsOfBoxes};

}  // namespace
