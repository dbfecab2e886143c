#pragma once

#include "chat/input/emoticons/emotion_scroll_view.h"
#include "platform/base/notification_center.h"

#include <QStringList>

class HighLightView;
class PageDotRow;

// What the grid and the panel around it tell the screen that shows them.
struct EmotionListViewDelegate {
  std::function<void(const QString& token)> didTouchEmotionListView;
  std::function<void()> emoticonViewDeleteButtonPressed;
  std::function<void()> emoticonViewSendButtonPressed;
};

// The program's emoticons to choose from. While one is pressed it moves in a bubble above the finger, which
// may slide on to another; where it is lifted counts. Main thread.
class EmotionListView : public View {
 public:
  static constexpr double kHeight = 162.5;

  // One for all screens, as long as a user is signed in.
  static std::shared_ptr<EmotionListView> shared();
  static void clear();
  EmotionListView();
  ~EmotionListView() override;

  void setDelegate(std::weak_ptr<EmotionListViewDelegate> delegate) { delegate_ = std::move(delegate); }
  const std::weak_ptr<EmotionListViewDelegate>& delegate() const { return delegate_; }
  const std::shared_ptr<EmotionScrollView>& listView() const { return listView_; }
  const std::shared_ptr<HighLightView>& highLightView() const { return highLightView_; }

  int getRow() const { return grid_.rows(symbols_.size()); }  // of all pages, had they no delete keys
  int getPage() const { return grid_.pages(symbols_.size()); }
  int pageNumber() const { return pageNumber_; }  // from 1
  // Ends a press without a choice.
  void cancelHightLightView();

  // Whoever takes it from the panel gets it visible, whichever tab was chosen there.
  void didMoveToSuperview() override { setHidden(false); }
  std::vector<QRectF> pressPlaces() const override;
  bool walk(Qt::Key key) override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 private:
  int indexWithTouch(const Touch& touch) const;  // -1: none there
  void updateWithIndex(int index);
  void scrollViewDidScroll();
  void updateTheme();

  const EmotionGrid grid_;
  const QStringList symbols_;
  std::shared_ptr<EmotionScrollView> listView_;
  std::shared_ptr<HighLightView> highLightView_;
  std::shared_ptr<PageDotRow> pageDots_;
  std::weak_ptr<EmotionListViewDelegate> delegate_;
  const Touch* currentTouch_ = nullptr;  // only compared
  int pageNumber_ = 1;
  Observation skin_;
};
