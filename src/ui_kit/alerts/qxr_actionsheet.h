#pragma once

#include "platform/base/delegate.h"
#include "platform/views/controls/control.h"
#include "platform/views/tree/image.h"

#include <QStringList>

class Button;
class ImageView;
class OverlayWindow;
class QXRActionsheet;
class QXRContainerView;

struct QXRActionSheetDelegate {
  std::function<void(QXRActionsheet&, int index)> clickedButton;
  std::function<void(QXRActionsheet&)> cancel;  // closed without a choice
};

// A small menu that grows out of a point of the screen, typically the plus button of a navigation bar. It
// keeps itself alive while it is open.
class QXRActionsheet : public Control {
 public:
  // Null when there are pictures, but not one for each title.
  static std::shared_ptr<QXRActionsheet> withDelegate(std::weak_ptr<QXRActionSheetDelegate> delegate,
                                                      const QStringList& buttonTitles,
                                                      const std::vector<Image>& buttonImages = {});
  QXRActionsheet();
  ~QXRActionsheet() override;

  // On the next turn of the main queue.
  void showFromPoint(const QPointF& point, const std::shared_ptr<View>& inView);
  void cancel();  // tells the delegate
  void dismissView();
  static std::shared_ptr<QXRActionsheet> getShowingQxrActionsheet();

  void setButton(int index, bool enable, const QColor& titleColor, const Image& image);
  // The grey behind a pressed row.
  void setSelect(bool selected, int index);

  std::weak_ptr<QXRActionSheetDelegate> delegate;
  const std::shared_ptr<QXRContainerView>& containerView() const { return containerView_; }
  const std::vector<std::shared_ptr<Button>>& buttonsArray() const { return buttons_; }
  const std::vector<std::shared_ptr<ImageView>>& imageViewsArray() const { return imageViews_; }

 private:
  void build(const QStringList& titles, const std::vector<Image>& images);
  void present(const QPointF& point);
  QPointF restingCenter() const;

  std::shared_ptr<OverlayWindow> overlayWindow_;  // while it is open
  std::shared_ptr<QXRContainerView> containerView_;
  std::shared_ptr<View> mark_;
  std::vector<std::shared_ptr<Button>> buttons_;
  std::vector<std::shared_ptr<ImageView>> imageViews_;
  QPointF pointShowFrom_;
};
