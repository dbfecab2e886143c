#include "ui_kit/lists/empty_list.h"

#include "platform/base/localized.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view.h"
#include "ui_kit/other_bussiness.h"
#include "utilities/images.h"

std::shared_ptr<View> empty_list::addTo(TableView& table, const QString& textKey, const QString& picture) {
  const Phone& phone = Phone::shared();
  auto view = OtherBussiness::getNoRecordViewWithTitle(localized(textKey), images::pngImageNamed(picture),
                                                       phone.size.width());
  view->setCenter(
      {phone.size.width() / 2, phone.size.height() / 2 - phone.navigationBarHeight - phone.statusBarHeight});
  view->setHidden(true);
  table.addSubview(view);
  return view;
}

std::shared_ptr<View> empty_list::addNoHitsTo(TableView& table) {
  return addTo(table, "无结果！", "no_img_13");
}
