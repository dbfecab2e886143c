#pragma once

#include "platform/views/tree/view.h"

// The thin bar that tells how far a file has come.
class QXRProgressView : public View {
 public:
  explicit QXRProgressView(const QRectF& frame = {});  // 9 high, whatever the frame says

  int progress() const { return progress_; }  // 0 to 100
  void setProgress(int progress);
  void setProgressColor(const QColor& color) { progressLayer_->setBackgroundColor(color); }
  void setupWhiteBorder();  // over pictures
  void setupGrayBorder();
  // Of a file whose size may be 0.
  static int percentOf(qint64 offset, qint64 size) { return size > 0 ? int(offset * 100 / size) : 0; }

  void setFrame(const QRectF& frame) override;
  void didMoveToSuperview() override;

 private:
  void placeBar();

  std::shared_ptr<View> progressLayer_ = std::make_shared<View>();
  int progress_ = 0;
};
