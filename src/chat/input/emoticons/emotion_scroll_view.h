#pragma once

#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/image.h"

class Button;

// Where the emoticons stand: pages of three rows, as many columns as fit, the last cell of each page a key
// that deletes.
struct EmotionGrid {
  static constexpr int kRows = 3;
  static constexpr double kPicture = 24, kRowHeight = 48;

  explicit EmotionGrid(double width);

  int perPage() const { return kRows * columns - 1; }
  int rows(qsizetype emoticons) const { return int(emoticons + columns - 1) / columns; }
  int pages(qsizetype emoticons) const;
  QRectF cell(int index) const;  // on its page

  int columns;
  double cellWidth;
};

// The pages of the emoticon grid, still pictures all of them. Touches go on to the view around it.
class EmotionScrollView : public ScrollView {
 public:
  EmotionScrollView(const EmotionGrid& grid, const std::vector<Image>& pictures);

  std::function<void()> backPress;  // a delete key
  const std::vector<std::shared_ptr<Button>>& deleteButtons() const { return deleteButtons_; }
  void updateTheme();

  void touchesBegan(Touch& touch) override { Responder::touchesBegan(touch); }
  void touchesMoved(Touch& touch) override { Responder::touchesMoved(touch); }
  void touchesEnded(Touch& touch) override { Responder::touchesEnded(touch); }
  void touchesCancelled(Touch& touch) override { Responder::touchesCancelled(touch); }

 private:
  std::vector<std::shared_ptr<Button>> deleteButtons_;
};
