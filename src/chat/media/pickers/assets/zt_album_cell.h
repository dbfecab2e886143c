#pragma once

#include "chat/media/pickers/assets/zt_asset_picker_manager.h"
#include "platform/views/lists/table_view_cell.h"

class AssetView;

// A row of the picker's albums: the newest picture, the name and how many it holds.
class ZT_AlbumCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "CellIdentifier";
  static constexpr double kHeight = 60;

  ZT_AlbumCell();
  void setModel(const ZT_AlbumModel& album, bool isShown);

 private:
  const std::shared_ptr<AssetView> imgView_;
  const std::shared_ptr<Label> albumNameLabel_;
};
