#include "ui_kit/people/search/search_table_cell.h"

#include "api/accountx.h"
#include "api/router.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

SearchRule SearchTableCell::contactSearchPredicateBlock() {
  const SearchRule always{{"name"}, {"contactInfo.tel", 3}, {"contactInfo.mobile", 3}};
  if (Accountx::currentAccount()->serverMode() != 2) return always + SearchRule{{"account"}};
  return always + SearchRule{{"bindMail"}, {"bindNickName"}, {"bindPhone"}};
}

SearchRule SearchTableCell::groupSearchPredicateBlock() { return {SearchField{"name"}}; }

std::shared_ptr<SearchTableCell> SearchTableCell::configureSearchCell(TableView& table, StoredObject* item) {
  auto cell = table.dequeue<SearchTableCell>("searchCell");
  if (!cell) cell = std::make_shared<SearchTableCell>();
  cells::showThemeSelection(*cell);
  cell->object = item;
  const auto show = [&](const QString& name, const Image& picture, const QString& detail) {
    cell->textLabel()->setText(name);
    cell->imageView()->setImage(picture);
    cell->detailTextLabel()->setText(detail);
  };
  if (const auto* person = dynamic_cast<Person*>(item)) {
    show(person->name(), person->avatar(), person->lastDeptString());
  } else if (const auto* group = dynamic_cast<CustomGroup*>(item)) {
    show(group->name(), images::pngImageNamed("blue122/group_icon_3"), localized("联系组"));
  } else if (const auto* chat = dynamic_cast<PublicGroupChat*>(item)) {
    show(chat->name(), images::pngImageNamed("blue122/group_icon_4"), localized("群"));
  } else {
    show({}, {}, {});
  }
  return cell;
}

SearchTableCell::SearchTableCell(CellStyle style, const QString& reuseIdentifier)
    : TableViewCell(style, reuseIdentifier) {
  cells::showPortraitLook(*this, 16);
  detailTextLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // departments of one kind differ at their end
  imageView()->setUserInteractionEnabled(true);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { pictureTapped(); });
  imageView()->addGestureRecognizer(tap);
}

void SearchTableCell::pictureTapped() const {
  if (auto* person = dynamic_cast<Person*>(object)) router::openPersonCard(person);
  if (auto* group = dynamic_cast<CustomGroup*>(object)) router::openCustomGroup(group);
  if (auto* chat = dynamic_cast<PublicGroupChat*>(object)) router::openMembers(chat);
}

void SearchTableCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  constexpr double kAvatar = 40, kGap = 10;
  imageView()->setFrame(
      {indentationWidth() * indentationLevel() + kGap, (height() - kAvatar) / 2, kAvatar, kAvatar});
  const double margin = rightPadding + kGap;
  const double accessory = accessoryView() ? margin + width() - frame::minX(*accessoryView()) : 0;
  const double left = frame::maxX(*imageView()) + kGap, room = width() - left - accessory - margin;
  double detailWidth = 0;
  if (Label* const detail = detailTextLabel()) {
    const auto whole = [this](const Label& label) {
      return std::ceil(label.sizeThatFits({width(), height()}).width());
    };
    // Namesakes are told apart by their departments, which get what a short name leaves.
    detailWidth = std::min(whole(*detail), std::max(room / 2.5, room - margin - whole(*textLabel())));
    detail->setFrame({width() - detailWidth - margin, frame::minY(*detail), detailWidth, detail->height()});
  }
  textLabel()->setFrame({left, 0, std::max(0.0, room - detailWidth - margin), height()});
}
