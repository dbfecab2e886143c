#include "ui_kit/people/selected_grid_view.h"

#include "directory/person.h"
#include "ui_kit/people/yw_selected_manager.h"
#include "utilities/theme.h"

SelectedGridView::SelectedGridView(const QSizeF& around, const std::shared_ptr<YWSelectedManager>& manager)
    : GridView({0, around.height() - kHeight, around.width(), kHeight}, Qt::Horizontal), manager_(manager) {
  setBackgroundColor(ThemeManager::themeToolbarBlackColor());
  setAutoresizing(kFlexibleWidth | kFlexibleTopMargin);
  setItemSize({35, 35});
  setItemSpacing(5);
  setLineSpacing(5);
  setItemInset({5, 8, 5, 5});
  answers_->didSelectItem = [this](GridView&, int item) { didTap(item); };
  setDelegate(answers_);
  setDataSource(manager->gridSource());
  // A portrait is asked for when it is first shown, which may be here.
  pictures_ = StoreWatch({StoreWatch::of<Person>({"headPic", "lAvatarTime"})}, [this] { reloadData(); });
}

void SelectedGridView::didTap(int item) {
  deselectItem(item);
  const auto manager = manager_.lock();
  Person* person = manager ? manager->selectedObjs().value(item) : nullptr;
  if (!person || !manager->changeSelectedWithObject(person, false)) return;
  manager->changeGridView(*this, false);
  if (didDeselect) didDeselect();
}
