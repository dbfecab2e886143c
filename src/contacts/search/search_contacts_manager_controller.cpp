#include "contacts/search/search_contacts_manager_controller.h"

#include "api/router.h"
#include "contacts/search/search_contacts_by_name_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/scanning/scanned_text.h"
#include "utilities/images.h"

std::shared_ptr<SearchContactsManagerController> SearchContactsManagerController::make() {
  auto screen = std::make_shared<SearchContactsManagerController>();
  screen->setTitle(localized("添加联系人"));
  return screen;
}

void SearchContactsManagerController::viewDidLoad() {
  CurrentScreen::viewDidLoad();
  source_.numberOfSections = [](TableView&) { return 2; };
  source_.numberOfRows = [](TableView&, int) { return 1; };
  source_.cellForRow = [](TableView&, IndexPath path) {
    const auto cell = std::make_shared<RightAngleGroupCell>();
    cell->textLabel()->setFont(Font::system(16));
    cell->textLabel()->setTextColor(rgb(37, 37, 37));
    cell->textLabel()->setText(localized(path.section == 0 ? "查找联系人" : "扫描二维码名片"));
    cell->setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
    return cell;
  };
  events_.didSelectRow = [](TableView& table, IndexPath path) {
    if (path.section == 0) {
      router::push(SearchContactsByNameController::make());
    } else {
      ScannedText::openScanner(ScannedText::kAddContact);
    }
    table.deselectRow(path, false);
  };
}
