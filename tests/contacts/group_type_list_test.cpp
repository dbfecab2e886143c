#include "contacts/pickers/group_type_list_controller.h"
#include "platform/views/lists/table_view_cell.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

TEST(GroupTypeList, KeepsItsArrowsClearOfAnIndex) {
  ScreenDriver phone;
  const auto list = std::make_shared<GroupTypeListController>(true, false);
  phone.show(list);
  const auto arrow = [&] { return list->tableView()->cellForRow({0, 0})->accessoryView()->frame().x(); };
  const double before = arrow();
  list->setHaveIndexTitle(true);
  phone.settle();
  EXPECT_EQ(arrow(), before - 20);
}
