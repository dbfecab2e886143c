#include "contacts/card/detail_info_tableview_cell.h"

#include "contacts/card/trace_button.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/link_offer.h"
#include "ui_kit/other_bussiness.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/text.h"

namespace {

constexpr double kRowHeight = 44, kButtonWidth = 50, kValueX = 90;
const Font kFont = Font::system(16);

double topMargin() { return kRowHeight / 2 - std::ceil(kFont.lineHeight()) / 2; }

std::shared_ptr<View> buttonsFor(const DetailRow& row) {
  const auto holder = std::make_shared<View>(QRectF(0, 0, 0, kRowHeight));
  const auto add = [&](int icon, std::function<void()> action) {
    const double x = holder->width();
    const auto button = std::make_shared<TraceButton>(QRectF(x, 0, kButtonWidth, kRowHeight));
    button->setImage(images::pngImageNamed(QString("blue122/Data_icon_%1").arg(icon)));
    button->setImage(images::pngImageNamed(QString("blue122/Data_icon_%1a").arg(icon)),
                     Control::kHighlighted);
    button->upIn = [action = std::move(action)](TraceButton&) { action(); };
    holder->addSubview(button);
    frame::setWidth(*holder, x + kButtonWidth);
    if (row.kind != DetailRow::kMobile) return;
    const auto line = std::make_shared<View>(QRectF(std::max(0.0, x - 0.5), 0, 0.5, kRowHeight));
    line->setBackgroundColor(white(200 / 255.0));
    holder->addSubview(line);
  };
  const QString value = row.value;
  if (row.kind == DetailRow::kMail) {
    add(5, [value] { OtherBussiness::sendMailTo(value); });
    return holder;
  }
  add(3, [value] { link_offer::call(text::beginning(value, 40)); });
  if (row.kind == DetailRow::kMobile) add(4, [value] { link_offer::writeShortMessage(value); });
  return holder;
}

}  // namespace

double DetailInfoTableviewCell::heigthOfCell(const QString& text) {
  Label value;
  value.setFont(kFont);
  value.setNumberOfLines(0);
  value.setLineBreak(LineBreak::kWordWrap);
  value.setText(text);
  const double lines = value.sizeThatFits({Phone::shared().applicationFrame().width() - 105, 1e6}).height();
  return std::ceil(std::max(kRowHeight, lines + 2 * topMargin()));
}

void DetailInfoTableviewCell::answer(TableDataSource& source, TableDelegate& events,
                                     const DetailSections& sections) {
  source.numberOfSections = [&sections](TableView&) { return int(sections.size()); };
  source.numberOfRows = [&sections](TableView&, int section) { return int(sections[section].size()); };
  source.cellForRow = [&sections](TableView& table, IndexPath path) {
    auto cell = table.dequeue<DetailInfoTableviewCell>("cell");
    if (!cell) cell = std::make_shared<DetailInfoTableviewCell>();
    cell->setRow(sections[path.section][path.row]);
    return cell;
  };
  events.heightForRow = [&sections](TableView&, IndexPath path) {
    const DetailRow& row = sections[path.section][path.row];
    return row.kind == DetailRow::kText ? heigthOfCell(row.value) : kRowHeight;
  };
}

DetailInfoTableviewCell::DetailInfoTableviewCell() : RightAngleGroupCell(CellStyle::kValue1, "cell") {
  setSelectionStyle(CellSelectionStyle::kNone);
  textLabel()->setFont(kFont);
  textLabel()->setTextColor(white(0.5));
  detailTextLabel()->setFont(kFont);
  detailTextLabel()->setTextColor(Qt::black);
  detailTextLabel()->setAlignment(TextAlignment::kLeft);
}

void DetailInfoTableviewCell::setRow(const DetailRow& row) {
  const bool wraps = row.kind == DetailRow::kText, leadsOn = row.kind == DetailRow::kFurther;
  textLabel()->setText(localized(row.titleKey));
  detailTextLabel()->setText(row.value);
  detailTextLabel()->setNumberOfLines(wraps ? 0 : 1);
  detailTextLabel()->setLineBreak(wraps ? LineBreak::kWordWrap : LineBreak::kTruncateTail);
  detailTextLabel()->setMinimumScale(0.65);  // who has no program to dial with must be able to read it
  // Beside two buttons a phone number needs all the room there is.
  accessoryViewLeftPadding = accessoryViewRightPadding = wraps || leadsOn ? 15 : 0;
  if (leadsOn) {
    setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
  } else {
    setAccessoryView(wraps || row.value.isEmpty() ? nullptr : buttonsFor(row));
  }
  setNeedsLayout();
}

void DetailInfoTableviewCell::layoutSubviews() {
  RightAngleGroupCell::layoutSubviews();
  double used = 15;
  if (const auto& right = accessoryView()) {
    used = accessoryViewLeftPadding + accessoryViewRightPadding + right->width();
    frame::setMaxX(*right, width() - accessoryViewRightPadding);
  }
  const double room = width() - kValueX - used, line = std::ceil(kFont.lineHeight());
  const double lines = std::max(line, std::ceil(detailTextLabel()->sizeThatFits({room, 1e6}).height()));
  detailTextLabel()->setFrame({kValueX, topMargin(), room, lines});
  textLabel()->setFrame({15, topMargin(), 75, line});
}
