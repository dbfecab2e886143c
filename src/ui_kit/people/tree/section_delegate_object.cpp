#include "ui_kit/people/tree/section_delegate_object.h"

#include "directory/member_section.h"
#include "platform/objects/stored_object.h"
#include "platform/views/lists/table_view.h"

namespace {

// A header that sticks to the top belongs to the section below it, and has left its own place far behind.
std::optional<int> sectionStuckAt(TableView& table, const SectionView& header) {
  const QPointF middle = header.convert(header.bounds().center(), &table);
  const auto path = table.indexPathForRowAtPoint(middle);
  return path ? std::optional(path->section) : std::nullopt;
}

}  // namespace

SectionDelegateObject::SectionDelegateObject() {
  sectionViewSelected = [this](SectionView& header) {
    if (toggleOpen) {
      header.setOpen(toggleOpen());
    } else if (auto* node = dynamic_cast<MemberSection*>(header.deptOrDomain())) {
      node->open = !node->open;
      header.setOpen(node->open);
    }
    TableView* const table = header.enclosing<TableView>();
    if (!table) return;
    const auto stuck = sectionStuckAt(*table, header);
    table->reloadData();
    if (stuck) table->setContentOffset(table->restingOffset({0, table->rectForSection(*stuck).top()}));
  };
}
