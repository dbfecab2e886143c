#pragma once

#include "platform/views/scrolling/scroll_view.h"
#include "store/account/custom_emoticons.h"

#include <map>

class Button;
class ImageView;

// The pages of the user's own emoticons: two rows each. Its slots are counted across the pages; the first has
// the button that leads to their manager. Only the page in view and its neighbours have cells. Touches go on
// to the view around it.
class DefineEmotionScrollView : public ScrollView {
 public:
  static constexpr double kRowHeight = 70;

  explicit DefineEmotionScrollView(double width);

  const std::shared_ptr<Button>& folderButton() const { return folderButton_; }
  const QList<custom_emoticons::Item>& imagePathArray() const { return imagePathArray_; }
  void setImagePathArray(const QList<custom_emoticons::Item>& items);  // no page is loaded afterwards
  void loadPagesAround(int page);                                      // from 1

  int columns() const { return std::max(1, int(width() / kRowHeight)); }
  int perPage() const { return 2 * columns(); }
  double pitch() const { return width() / columns(); }
  int getRow() const { return int(imagePathArray_.size() + columns() - 1) / columns(); }  // of pictures alone
  int getPage() const { return int(imagePathArray_.size()) / perPage() + 1; }
  QRectF rectOfSlot(int slot) const;
  int visibleViewCount() const { return int(visibleViews_.size()); }

  void touchesBegan(Touch& touch) override { Responder::touchesBegan(touch); }
  void touchesMoved(Touch& touch) override { Responder::touchesMoved(touch); }
  void touchesEnded(Touch& touch) override { Responder::touchesEnded(touch); }
  void touchesCancelled(Touch& touch) override { Responder::touchesCancelled(touch); }

 private:
  void keepSlots(int first, int last);

  QList<custom_emoticons::Item> imagePathArray_;
  std::shared_ptr<View> pages_;  // a press on it waits a moment, whether it becomes a swipe
  std::shared_ptr<Button> folderButton_;
  std::map<int, std::shared_ptr<ImageView>> visibleViews_;  // by slot
  std::vector<std::shared_ptr<ImageView>> reuseableViews_;
};
