#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/tree/view.h"

class DefineEmotionScrollView;
class DefineHighLightView;
class PageDotRow;

struct DefineEmotionListViewDelegate {
  // The picture's full path, and a new id for the message that it is to become.
  std::function<void(const QString& path, quint32 fileId)> didSendDefineEmotionPath;
  std::function<void()> defineEmotionManageButtonPressed;
};

// The user's own emoticons to choose from; it follows their store by itself. A tap sends one, a finger that
// slides over them only looks. Main thread.
class DefineEmotionListView : public View {
 public:
  // One for all screens, as long as a user is signed in.
  static std::shared_ptr<DefineEmotionListView> shared();
  static void clear();
  DefineEmotionListView();
  ~DefineEmotionListView() override;

  std::weak_ptr<DefineEmotionListViewDelegate> delegate;

  const std::shared_ptr<DefineEmotionScrollView>& listView() const { return listView_; }
  int pageNumber() const { return pageNumber_; }  // from 1
  void reloadData();
  void updateTheme();
  // Ends a press without a choice.
  void cancelHightLightView();

  std::vector<QRectF> pressPlaces() const override;
  bool walk(Qt::Key key) override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 private:
  int gridIndexWithTouch(const Touch& touch) const;  // the slot; -1 when it has no picture
  void updateWithGridIndex(int slot);
  void showPage();

  std::shared_ptr<DefineEmotionScrollView> listView_;
  std::shared_ptr<PageDotRow> pageDots_;
  std::shared_ptr<DefineHighLightView> highLightView_;
  const Touch* currentTouch_ = nullptr;  // only compared
  int pressedSlot_ = -1;
  bool hasSlid_ = false;
  int pageNumber_ = 1;
  Observation changes_;
};
