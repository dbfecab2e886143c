#pragma once

#include "platform/views/bars/bar_look.h"
#include "platform/views/tree/view.h"

class ImageView;
class NavigationItem;

// Title, buttons and the way back, 44 points high. Controllers bring their own; a bar can also stand alone.
class NavigationBar : public View {
 public:
  enum class Transition { kNone, kForth, kBack };

  NavigationBar();
  explicit NavigationBar(const QRectF& frame);
  ~NavigationBar() override;

  static DefaultBarLook& defaultLook();
  static Image backArrow(const QColor& color);
  const BarLook& look() const { return look_; }
  void setLook(const BarLook& look);  // from now on its own

  // `previous` is the screen to which the back button leads; null for none.
  void showItem(const std::shared_ptr<NavigationItem>& item, const std::shared_ptr<NavigationItem>& previous,
                Transition transition = Transition::kNone);
  std::function<void()> backPressed;
  // The background goes on above the bar, below the status bar.
  void setOverhang(double height);

  void layoutSubviews() override;
  void didMoveToWindow() override;

 private:
  class Face;
  void rebuild(Transition transition);
  void applyLook(const BarLook& look);

  BarLook look_;
  bool hasOwnLook_ = false;
  int defaultVersion_ = 0;
  Observation defaultChanges_;
  std::shared_ptr<NavigationItem> item_, previous_;
  std::shared_ptr<View> background_;
  std::shared_ptr<ImageView> picture_;
  std::shared_ptr<View> line_;
  std::shared_ptr<Face> face_;
  double overhang_ = 0;
};
