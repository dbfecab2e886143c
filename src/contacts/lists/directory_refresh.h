#pragma once

#include "ui_kit/refresh/uva_refresh_table_header_view.h"

// The header that is pulled down to refresh the directory, in a table of people or groups. The screen hands
// view() to its data source, and passes on what it is told as a ShellScreen.
class DirectoryRefresh {
 public:
  explicit DirectoryRefresh(ScrollView& table);

  const std::shared_ptr<UVARefreshTableHeaderView>& view() const { return view_; }
  // Before the screen appears, and when a refresh begins: shows the time of the last, and one that is
  // running.
  void autoRefreshForDropDown(bool animated);
  void refreshDidEnd(bool succeeded);

 private:
  const std::weak_ptr<ScrollView> table_;
  const std::shared_ptr<UVARefreshTableHeaderView> view_;
  const std::shared_ptr<UVARefreshTableHeaderDelegate> answers_ =
      std::make_shared<UVARefreshTableHeaderDelegate>();
};
