#include "ui_kit/people/person_cell.h"

#include "api/router.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/cell_look.h"
#include "ui_kit/people/selection_mark.h"
#include "ui_kit/people/yw_selected_manager.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

namespace {

constexpr double kAvatar = 40, kGap = 10, kIndexWidth = 20;

std::shared_ptr<PersonCell> cellWith(const std::shared_ptr<TableViewCell>& used, StoredObject* item,
                                     bool haveIndexTitle) {
  auto cell = std::dynamic_pointer_cast<PersonCell>(used);
  if (!cell)
    cell = std::make_shared<PersonCell>(CellStyle::kSubtitle, PersonCell::kIdentifier, haveIndexTitle);
  cells::showThemeSelection(*cell);
  cell->setPerson(dynamic_cast<Person*>(item));
  return cell;
}

}  // namespace

PersonCell::ConfigureBlock PersonCell::configCell(bool haveIndexTitle) {
  return [haveIndexTitle](std::shared_ptr<TableViewCell> used, StoredObject* item, IndexPath) {
    const auto cell = cellWith(used, item, haveIndexTitle);
    cell->imageView()->setUserInteractionEnabled(false);
    return cell;
  };
}

PersonCell::ConfigureBlock PersonCell::configSelectedCell(bool haveIndexTitle,
                                                          const std::shared_ptr<YWSelectedManager>& manager) {
  return [haveIndexTitle, manager](std::shared_ptr<TableViewCell> used, StoredObject* item, IndexPath) {
    const auto cell = cellWith(used, item, haveIndexTitle);
    const auto mark = manager->markOf(item);
    cell->setIsSetSelect(true);
    cell->setIsSelectAble(mark.isSelectAble);
    cell->setIsSelect(mark.isSelect);
    return cell;
  };
}

PersonCell::PersonCell(CellStyle style, const QString& reuseIdentifier, bool haveIndexTitle)
    : TableViewCell(style, reuseIdentifier),
      haveIndexTitle(haveIndexTitle),
      roleIcon_(std::make_shared<ImageView>(QRectF(7, 17.5, 17, 17))) {
  cells::showPortraitLook(*this, 14);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) {
    if (person_) router::openPersonCard(person_);
  });
  imageView()->addGestureRecognizer(tap);
  addSubview(roleIcon_);
}

void PersonCell::setPerson(Person* person) {
  if (!person) return;
  person_ = person;
  imageView()->setImage(person->avatar());
  imageView()->setUserInteractionEnabled(true);
  textLabel()->setText(person->name());
  if (Label* const detail = detailTextLabel()) {
    detail->setText(text::isNullString(person->remark()) ? " " : person->remark().remove("\r\n"));
  }
  setNeedsLayout();
}

void PersonCell::setLevel(qint64 level) {
  level_ = level;
  const bool hasRole = level == 1 || level == 2;
  roleIcon_->setImage(hasRole ? images::pngImageNamed(QString("blue122/group_icon_%1").arg(level)) : Image());
}

void PersonCell::setIsSetSelect(bool shows) {
  if (shows == isSetSelect()) return;
  mark_ = shows ? std::make_shared<Button>() : nullptr;
  if (mark_) mark_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { markPressed(); });
  setIsSelectAble(isSelectAble_);
  setAccessoryView(mark_);
}

void PersonCell::setIsSelectAble(bool isSelectAble) {
  isSelectAble_ = isSelectAble;
  showMark(isSelect_ || !isSelectAble);
}

void PersonCell::setIsSelect(bool isSelect) {
  isSelect_ = isSelect;
  showMark(isSelect);
}

void PersonCell::showMark(bool isTicked) {
  if (!mark_) return;
  const Image picture = selectionMark(isSelectAble_, isTicked);
  mark_->setBackgroundImage(picture);
  mark_->setBackgroundImage(picture, Control::kHighlighted);
  mark_->setUserInteractionEnabled(isSelectAble_);
  frame::setSize(*mark_, picture.size());
}

void PersonCell::markPressed() {
  TableView* const table = enclosing<TableView>();
  const auto path = table ? table->indexPathForCell(this) : std::nullopt;
  if (path) ask(table->delegate(), &TableDelegate::didSelectRow, *table, *path);
}

void PersonCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  // However deep the row lies in a tree, the name keeps some room.
  constexpr double kMostIndent = 130;
  const double x = 30 + std::min(kMostIndent, indentationWidth() * indentationLevel());
  imageView()->setFrame({x, (height() - kAvatar) / 2, kAvatar, kAvatar});
  double right = width() - kGap - (haveIndexTitle ? kIndexWidth : 0);
  if (mark_) {
    frame::setMaxX(*mark_, right);
    right = frame::minX(*mark_) - kGap;
  }
  const double left = x + kAvatar + kGap;
  for (Label* line : {textLabel(), detailTextLabel()}) {
    if (line) line->setFrame({left, frame::minY(*line), std::max(0.0, right - left), line->height()});
  }
  const Label* const remark = detailTextLabel();
  if (!remark || text::isNullString(remark->text())) frame::setCenterY(*textLabel(), height() / 2);
}
