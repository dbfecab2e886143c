#include "chat/forward/yw_transmit_group_controller.h"

#include "chat/forward/yw_transmit_root_controller.h"
#include "directory/custom_group.h"
#include "directory/directory_lists.h"
#include "directory/person.h"
#include "platform/objects/live_results.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/lists/empty_list.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/search/search_person_view_controller.h"
#include "ui_kit/people/tree/section_view.h"
#include "ui_kit/people/yw_selected_manager.h"

YWTransmitGroupController::YWTransmitGroupController(Type type, YWTransmitRootController& picker)
    : TransmitSectionsController(picker.manager()), type_(type), picker_(picker) {}

void YWTransmitGroupController::viewDidLoad() {
  TransmitSectionsController::viewDidLoad();
  TableView& table = *tableView();
  noContactView_ = type_ == kCustomGroups ? empty_list::addTo(table, "您没有联系组", "blue122/no_img_8")
                                          : empty_list::addTo(table, "您没有加入群", "blue122/no_img_9");
  const std::shared_ptr<LiveList> customGroups = directory_lists::customGroups(),
                                  publicGroups = directory_lists::publicGroups();
  show(type_ == kCustomGroups ? customGroups : publicGroups);

  search_ = PersonSearch::make(*this, SearchPersonViewController::kPick);
  search_->results().manager = manager_;
  search_->results().didSelectBlock = [this](TableView& hits, IndexPath path, StoredObject* item) {
    manager_->didSelectRow(hits, path, item);
  };
  search_->didChangeActive = [this](bool isActive) {
    if (!isActive) reload();
  };
  search_->setSources(directory_lists::persons(), customGroups, publicGroups);
  table.setTableHeaderView(search_->searchBar());
}

void YWTransmitGroupController::viewWillAppear(bool animated) {
  TransmitSectionsController::viewWillAppear(animated);
  search_->controller().resume();
}

void YWTransmitGroupController::reload() {
  noContactView_->setHidden(!sections_->isEmpty());
  TransmitSectionsController::reload();
}

bool YWTransmitGroupController::isOpen(StoredObject& section) const {
  const auto* group = dynamic_cast<CustomGroup*>(&section);
  return group && group->open;
}

void YWTransmitGroupController::dress(SectionView& header) const {
  const YWSelectedManager::Mark mark = manager_->markOf(header.deptOrDomain());
  header.titleLabel()->setText(header.deptOrDomain()->valueForKey("name").text());
  header.setIsSelectAble(mark.isSelectAble);
  header.setIsSelect(mark.isSelect);
  if (type_ == kCustomGroups) return;
  header.setIsSetSelect(false);
  header.setRightLabelString({});
  header.titleLabel()->setTextColor(white(mark.isSelectAble ? 0 : 0.5));
}

void YWTransmitGroupController::headerTapped(StoredObject& section) {
  if (auto* group = dynamic_cast<CustomGroup*>(&section)) {
    if (group->numOfAllPerson() > 0) group->open = !group->open;
  } else if (manager_->markOf(&section).isSelectAble) {
    picker_.transmitTo(static_cast<PublicGroupChat&>(section));
  }
}

void YWTransmitGroupController::markPressed(SectionView& header) {
  if (type_ == kCustomGroups) manager_->toggle(header.deptOrDomain());
}
