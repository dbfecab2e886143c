#include "ui_kit/people/persons_delegate_object.h"

#include "directory/person.h"
#include "platform/objects/live_results.h"
#include "platform/views/bars/search_bar.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/people/person_popup.h"
#include "ui_kit/people/section_header_view.h"

namespace {

const QString kNoLetter = "{";
constexpr double kHeaderHeight = 25;

}  // namespace

std::shared_ptr<PersonsDelegateObject> PersonsDelegateObject::withTableView(
    TableView& table, const std::shared_ptr<LiveList>& persons) {
  auto source = std::make_shared<PersonsDelegateObject>();
  table.setSectionIndexColor(white(76 / 255.0));
  source->takeOver(table, persons);
  return source;
}

PersonsDelegateObject::PersonsDelegateObject() {
  source_.sectionIndexTitles = [this](TableView&) {
    if (hideIndexTitle_) return QStringList();
    return QStringList{TableView::kIndexSearch, "+"} +
           QString("A,B,C,D,E,F,G,H,I,J,K,L,M,N,O,P,Q,R,S,T,U,V,W,X,Y,Z,#").split(',');
  };
  source_.sectionForIndexTitle = std::bind_front(&PersonsDelegateObject::sectionForIndexTitle, this);
  events_.heightForHeader = [](TableView&, int) { return kHeaderHeight; };
  events_.indentationLevelForRow = [](TableView&, IndexPath) { return -2; };
  events_.viewForHeader = [this](TableView& table, int section) -> std::shared_ptr<View> {
    if (viewForHeaderBlock) return viewForHeaderBlock(section);
    const QString title = frc()->sections().value(section).title;
    const auto header = std::make_shared<SectionHeaderView>(QRectF(0, 0, table.width(), kHeaderHeight));
    header->label()->setText(title == kNoLetter ? "#" : title);
    return header;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    if (didSelectCellBlock) return didSelectCellBlock(path);
    table.deselectRow(path, true);
    if (auto* person = dynamic_cast<Person*>(itemAtIndexPath(path))) person_popup::show(person);
  };
}

void PersonsDelegateObject::setIndexTitleHidden(bool hidden) {
  if (std::exchange(hideIndexTitle_, hidden) == hidden) return;
  if (const auto table = tableView()) table->reloadSectionIndexTitles();
}

std::optional<int> PersonsDelegateObject::sectionForIndexTitle(TableView& table, const QString& title,
                                                               int index) const {
  if (index < 2) {
    table.setContentOffset(table.restingOffset({0, index == 0 ? 0 : SearchBar::kHeight}));
    return {};
  }
  const auto& sections = frc()->sections();
  for (int i = 0; i < sections.size(); ++i) {
    if (sections[i].title == (title == "#" ? kNoLetter : title)) return i;
  }
  return {};
}
