#pragma once

#include "platform/views/color.h"
#include "platform/views/font.h"
#include "platform/views/image.h"
#include "platform/views/view.h"

class ImageView;
class NavigationItem;

// How a bar looks. A value: screens keep it, change the bar, and put it back.
struct BarLook {
  QColor background = white(0.976);
  Image backgroundImage;  // above the colour, stretched
  QColor tint = palette::tint();
  QColor titleColor = palette::text();
  Font titleFont = Font::boldSystem(17);
  bool showsLine = true;
};

// Title, buttons and the way back, 44 points high. Controllers bring their own; a bar can also stand alone.
class NavigationBar : public View {
 public:
  enum class Transition { kNone, kForth, kBack };

  NavigationBar();
  explicit NavigationBar(const QRectF& frame);
  ~NavigationBar() override;

  // For all bars that are made from now on.
  static BarLook& defaultLook();
  const BarLook& look() const { return look_; }
  void setLook(const BarLook& look);

  // `previous` is the screen to which the back button leads; null for none.
  void showItem(const std::shared_ptr<NavigationItem>& item, const std::shared_ptr<NavigationItem>& previous,
                Transition transition = Transition::kNone);
  const std::shared_ptr<NavigationItem>& item() const { return item_; }
  std::function<void()> backPressed;
  // The background goes on above the bar, below the status bar.
  void setOverhang(double height);

  void layoutSubviews() override;
  void didMoveToWindow() override { setNeedsLayout(); }

 private:
  class Face;
  void rebuild(Transition transition);

  BarLook look_;
  std::shared_ptr<NavigationItem> item_, previous_;
  std::shared_ptr<View> background_;
  std::shared_ptr<ImageView> picture_;
  std::shared_ptr<View> line_;
  std::shared_ptr<Face> face_;
  double overhang_ = 0;
};
