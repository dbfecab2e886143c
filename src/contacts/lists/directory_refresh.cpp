#include "contacts/lists/directory_refresh.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "platform/base/clock.h"
#include "store/account/system_setting.h"

DirectoryRefresh::DirectoryRefresh(ScrollView& table)
    : table_(weak(&table)),
      view_(std::make_shared<UVARefreshTableHeaderView>(
          QRectF(0, -table.height(), table.width(), table.height()))) {
  answers_->didTriggerRefresh = [](UVARefreshTableHeaderView&) { Shell::shared()->refresh(); };
  answers_->dataSourceIsLoading = [](UVARefreshTableHeaderView&) { return Shell::shared()->isRefreshing(); };
  answers_->dataSourceLastUpdated = [](UVARefreshTableHeaderView&) -> std::optional<double> {
    const SystemSetting* const setting = Accountx::currentAccount()->setting();
    if (!setting || setting->serverOrganizationTime() == 0) return {};
    return setting->serverOrganizationTime() + kSecondsFrom1970To2001;
  };
  view_->delegate = answers_;
  table.addSubview(view_);
}

void DirectoryRefresh::autoRefreshForDropDown(bool animated) {
  view_->refreshLastUpdatedDate();
  const auto table = table_.lock();
  if (!table || !Shell::shared()->isRefreshing() || view_->state() == UVARefreshTableHeaderView::kLoading)
    return;
  view_->setState(UVARefreshTableHeaderView::kLoading);
  // Who reads further down, or searches, is not taken away from there.
  if (!animated || table->contentOffset().y() > 0 || !table->isScrollEnabled()) return;
  constexpr double kShown = 65;
  table->setContentInset({0, kShown, 0, 0});
  table->setContentOffset({table->contentOffset().x(), -kShown}, true);
}

void DirectoryRefresh::refreshDidEnd(bool succeeded) {
  const auto table = table_.lock();
  if (table && view_->state() == UVARefreshTableHeaderView::kLoading) {
    view_->uvaRefreshScrollViewDataSourceDidFinishedLoading(*table, succeeded);
  }
}
