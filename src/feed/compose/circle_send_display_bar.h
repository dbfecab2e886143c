#pragma once

#include "platform/views/tree/view.h"

class ImageView;
class Label;

// Says where a post is written, and who may see it.
class CircleSendDisplayBar : public View {
 public:
  static constexpr double kHeight = 24;

  explicit CircleSendDisplayBar(const QRectF& frame);

  void setPositionDataText(const QString& text);
  void changeAll();
  void changeDept();

  std::function<void()> touchPositionData, touchRecvDepts;
  std::vector<QRectF> pressPlaces() const override;  // of the one and the other

 private:
  void showRange(const QString& picture, const QString& text);

  std::shared_ptr<ImageView> positionIcon_, recvDeptIcon_;
  std::shared_ptr<Label> positionData_, recvDepts_;
};
