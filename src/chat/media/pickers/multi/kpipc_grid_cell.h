#pragma once

#include "chat/media/pickers/multi/kpipc_grid_item_view.h"
#include "platform/views/lists/table_view_cell.h"

class KPImagePickerController;

// A row of thumbnails; it turns taps into choices and previews.
class KPIPCGridCell : public TableViewCell {
 public:
  KPIPCGridCell(const KPImagePickerController& picker, const QString& reuseIdentifier);
  void configWithItems(const std::vector<KPIPCGridItem::Ptr>& items);
  std::vector<View*> photos() const;  // that it shows

 private:
  void tapHandle(const QPointF& point);

  const bool previews_;
  const int limit_;
  std::vector<std::shared_ptr<KPIPCGridItemView>> thumbImageViewArray_;
};
