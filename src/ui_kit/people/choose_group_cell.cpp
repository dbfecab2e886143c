#include "ui_kit/people/choose_group_cell.h"

#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/yw_selected_manager.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

std::shared_ptr<ChooseGroupCell> ChooseGroupCell::configureSelectedCell(const YWSelectedManager& manager,
                                                                        StoredObject* item,
                                                                        TableView& table) {
  auto* const group = dynamic_cast<CustomGroup*>(item);
  auto* const person = dynamic_cast<Person*>(item);
  auto* const chat = dynamic_cast<PublicGroupChat*>(item);
  const QString identifier = QString("partnerAddORGController%1").arg(group ? 1 : person ? 2 : 3);
  auto cell = table.dequeue<ChooseGroupCell>(identifier);
  if (!cell) cell = std::make_shared<ChooseGroupCell>(identifier);
  cell->cellType = person ? kPerson : group ? kCustomGroup : kPublicGroup;
  cell->setPerson(person);
  cell->setCustomGroup(group);
  cell->setPublicGroupChat(chat);
  if (group || chat) {
    cell->textLabel()->setText(group ? group->name() : chat->name());
    cell->imageView()->setImage(
        images::pngImageNamed(group ? "blue122/group_icon_3" : "blue122/group_icon_4"));
  }
  cell->detailTextLabel()->setText(person ? person->lastDeptString() : QString());  // tells namesakes apart
  const auto mark = manager.markOf(item);
  cell->setIsSetSelect(true);
  cell->setIsSelectAble(mark.isSelectAble);
  cell->setIsSelect(mark.isSelect);
  return cell;
}

ChooseGroupCell::ChooseGroupCell(const QString& reuseIdentifier)
    : PersonCell(CellStyle::kSubtitle, reuseIdentifier) {
  detailTextLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // departments of one kind differ at their end
}

void ChooseGroupCell::layoutSubviews() {
  PersonCell::layoutSubviews();
  imageView()->setFrame({10, (height() - 35) / 2, 35, 35});
  constexpr double kLeft = 55;
  for (Label* line : {textLabel(), detailTextLabel()}) {
    line->setFrame({kLeft, frame::minY(*line), frame::maxX(*line) - kLeft, line->height()});
  }
}
