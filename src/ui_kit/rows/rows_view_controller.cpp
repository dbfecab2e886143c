#include "ui_kit/rows/rows_view_controller.h"

#include "platform/views/controls/switch.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double kMargin = 15;
constexpr double kGap = 10;  // above and below a section

// Null without words.
std::shared_ptr<View> greyWords(const QString& words, const QColor& color) {
  if (words.isEmpty()) return nullptr;
  const double width = Phone::shared().applicationFrame().width(), room = width - 2 * kMargin;
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(14));
  label->setTextColor(color);
  label->setNumberOfLines(0);
  label->setText(words);
  label->setFrame(
      {kMargin, 8, room, std::ceil(label->sizeThatFits({room, TextLayout::kUnlimited}).height())});
  const auto view = std::make_shared<View>(QRectF(0, 0, width, frame::maxY(*label) + 10));
  view->addSubview(label);
  return view;
}

void write(Label& label, const QString& text, double size, const QColor& color) {
  label.setText(text);
  label.setFont(Font::system(size));
  label.setTextColor(color);
  label.setHighlightedTextColor(color);
}

// Pictures and views are made anew each time: whether those look the same can't be told.
bool looksSame(const Row& row, const Row& other) {
  const auto isPlain = [](const Row& one) {
    return one.picture.isNull() && !one.accessory && !one.adjust && !one.makeCell;
  };
  return isPlain(row) && isPlain(other) && row.title == other.title && row.value == other.value &&
         row.subtitle == other.subtitle && row.isOn.has_value() == other.isOn.has_value() &&
         bool(row.action) == bool(other.action) && row.hasArrow == other.hasArrow &&
         row.height == other.height;
}

bool looksSame(const RowSection& section, const RowSection& other) {
  return section.heading == other.heading && section.note == other.note &&
         std::ranges::equal(section.rows, other.rows,
                            [](const Row& row, const Row& before) { return looksSame(row, before); });
}

}  // namespace

RowsViewController::RowsViewController(const RowLook& look, TableStyle style)
    : IOS7StyleTableViewController(style), look_(look) {
  source_.numberOfSections = [this](TableView&) { return int(shown_.size()); };
  source_.numberOfRows = [this](TableView&, int section) { return int(shown_[size_t(section)].rows.size()); };
  source_.cellForRow = [this](TableView&, IndexPath path) { return cellForRow(path); };
  events_.heightForRow = [this](TableView&, IndexPath path) { return rowAt(path).height; };
  events_.viewForHeader = [this](TableView&, int section) {
    return greyWords(shown_[size_t(section)].heading, look_.noteColor);
  };
  events_.viewForFooter = [this](TableView&, int section) {
    return greyWords(shown_[size_t(section)].note, look_.noteColor);
  };
  events_.heightForHeader = [this](TableView& table, int section) {
    const auto heading = greyWords(shown_[size_t(section)].heading, look_.noteColor);
    return heading ? heading->height() : table.style() == TableStyle::kGrouped ? kGap : 0;
  };
  events_.heightForFooter = [this](TableView&, int section) { return footerHeight(section); };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    // A copy: the action may refresh the list.
    if (const auto action = rowAt(path).action) action();
  };
}

void RowsViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  tableView()->setBackgroundColor(white(245 / 255.0));
}

void RowsViewController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  refresh();
}

void RowsViewController::refresh() {
  if (!isViewLoaded()) return;
  const RowSections before = std::exchange(shown_, sections());
  const bool staysSame = std::ranges::equal(
      shown_, before, [](const RowSection& now, const RowSection& was) { return looksSame(now, was); });
  if (!staysSame) return tableView()->reloadData();
  // A row may just be pressed, and new cells would take the click away.
  for (const RowSection& section : shown_) {
    for (const Row& row : section.rows) {
      if (row.isOn) switchOf(row);
    }
  }
}

const Row& RowsViewController::rowAt(IndexPath path) const {
  return shown_[size_t(path.section)].rows[size_t(path.row)];
}

double RowsViewController::footerHeight(int section) const {
  if (const auto note = greyWords(shown_[size_t(section)].note, look_.noteColor)) return note->height();
  return size_t(section) + 1 == shown_.size() ? 0 : kGap;
}

// The lists are short and their rows unlike each other, so no cell is used twice.
std::shared_ptr<TableViewCell> RowsViewController::cellForRow(IndexPath path) {
  const Row& row = rowAt(path);
  std::shared_ptr<TableViewCell> cell;
  if (row.makeCell) {
    cell = row.makeCell();
  } else {
    const bool hasSubtitle = !row.subtitle.isEmpty();
    cell = std::make_shared<RightAngleGroupCell>(hasSubtitle ? CellStyle::kSubtitle : CellStyle::kValue1);
    write(*cell->textLabel(), row.title, 16, look_.titleColor);
    write(*cell->detailTextLabel(), hasSubtitle ? row.subtitle : row.value,
          hasSubtitle ? 13 : look_.valueSize, look_.valueColor);
    // Nothing that opens would show the rest of it.
    if (!row.action) cell->detailTextLabel()->setMinimumScale(0.65);
    if (!row.picture.isNull()) cell->imageView()->setImage(row.picture);
  }
  if (const auto grouped = std::dynamic_pointer_cast<RightAngleGroupCell>(cell)) {
    grouped->isSectionTop = path.row == 0;
    grouped->isSectionBottom = size_t(path.row) + 1 == shown_[size_t(path.section)].rows.size();
  }
  if (!row.action || !look_.highlights) cell->setSelectionStyle(CellSelectionStyle::kNone);
  if (const auto accessory = accessoryOf(row)) cell->setAccessoryView(accessory);
  if (row.adjust) row.adjust(*cell);
  return cell;
}

std::shared_ptr<View> RowsViewController::accessoryOf(const Row& row) {
  if (row.isOn) return switchOf(row);
  if (!row.action || !row.hasArrow) return row.accessory;
  const auto arrow = std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle"));
  if (!row.accessory) return arrow;
  frame::setOrigin(*row.accessory, {0, 0});
  arrow->setCenter({row.accessory->width() + kMargin + arrow->width() / 2, row.accessory->height() / 2});
  const auto both = std::make_shared<View>(QRectF(0, 0, frame::maxX(*arrow), row.accessory->height()));
  both->addSubview(row.accessory);
  both->addSubview(arrow);
  return both;
}

std::shared_ptr<Switch> RowsViewController::switchOf(const Row& row) {
  std::shared_ptr<Switch>& toggle = switches_[row.title];
  if (!toggle) {
    toggle = std::make_shared<Switch>();
    toggle->setOn(*row.isOn);
  }
  if (toggle->isOn() != *row.isOn) toggle->setOn(*row.isOn, true);
  toggle->setOnColor(palette::tint());
  toggle->removeActions(ControlEvent::kTouchUpInside);
  toggle->addAction(ControlEvent::kTouchUpInside,
                    [screen = weak_from_this(), toggled = row.toggled](Control& control) {
                      if (const auto alive = screen.lock(); alive && toggled)
                        toggled(static_cast<Switch&>(control).isOn());
                    });
  return toggle;
}
