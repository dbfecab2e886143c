#pragma once

#include "platform/views/tree/image_view.h"

class Label;
class MapInfo;

// A place: a map, and its name in a band over the lower edge.
class ChatLocationView : public ImageView {
 public:
  ChatLocationView();

  // A null picture: there is no map yet.
  void setMapInfo(MapInfo* mapInfo, const QImage& mapShot);
  MapInfo* mapInfo() const { return mapInfo_; }
  void layoutSubviews() override;

 private:
  MapInfo* mapInfo_ = nullptr;
  std::shared_ptr<Label> remarkLabel_;
};
