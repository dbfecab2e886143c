#include "settings/profile/more_my_information_controller.h"

#include "api/requests/comm_manager.h"
#include "directory/contact_info.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/rows/page.h"

namespace {

constexpr double kPadding = 12;

std::shared_ptr<Label> addValue(View& parent, const QString& value) {
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(16));
  label->setTextColor(rgb(37, 37, 37));
  label->setNumberOfLines(0);
  label->setLineBreak(LineBreak::kCharacterWrap);
  label->setText(value.isEmpty() ? " " : value);
  const double width = page::width() - 110;
  label->setFrame(
      {95, kPadding, width, std::ceil(label->sizeThatFits({width, TextLayout::kUnlimited}).height())});
  parent.addSubview(label);
  return label;
}

// A short title, and beside it a value on as many lines as it needs.
Row fact(const char* titleKey, const QString& value) {
  const auto cell = std::make_shared<RightAngleGroupCell>();
  page::addText(*cell->contentView(), {15, kPadding, 70, 20}, localized(titleKey), 16, rgb(147, 147, 147));
  const double height = addValue(*cell->contentView(), value)->height() + 2 * kPadding;
  return {.height = height, .makeCell = [cell] { return cell; }};
}

}  // namespace

MoreMyInformationController::MoreMyInformationController(Person* person, bool isFromMore)
    : CardController(person, {}), isFromMore_(isFromMore) {
  setTitle(localized("更多资料"));
}

void MoreMyInformationController::viewDidAppear(bool animated) {
  CardController::viewDidAppear(animated);
  CommManager::getContactInfoSingle(person_);
}

RowSections MoreMyInformationController::sections() {
  if (!person_) return {};
  const ContactInfo* card = person_->contactInfo();
  const auto ofCard = [card](const char* key) { return card ? card->valueForKey(key).text() : QString(); };
  std::vector<Row> rows = {fact("国家", ofCard("country")), fact("省份", ofCard("province")),
                           fact("城市", ofCard("city")), fact("联系地址", ofCard("address")),
                           fact("个人说明", ofCard("desp"))};
  if (isFromMore_) rows.insert(rows.begin(), fact("部门", person_->departmentString()));
  return {{rows}};
}
