#pragma once

#include "platform/views/controllers/view_controller.h"
#include "platform/views/scrolling/scroll_view.h"

// A sheet that takes things with a caption, from top to bottom.
class GallerySheet : public ScrollView {
 public:
  GallerySheet();

  void heading(const QString& text);
  // The caption on the left, the view on the right in its own size; a wide view goes below its caption.
  void add(const QString& caption, const std::shared_ptr<View>& view);
  // Several side by side, each above its caption.
  void row(const std::vector<std::pair<QString, std::shared_ptr<View>>>& views);

 private:
  void extend(double height);
  double y_ = 12;
};

// A page of the gallery: make it a static object, it finds its place by itself.
//   const GalleryPage switches{"Switches", [](GallerySheet& sheet) { sheet.add("on", ...); }};
class GalleryPage {
 public:
  using Fill = std::function<void(GallerySheet&)>;
  using Make = std::function<std::shared_ptr<ViewController>()>;

  GalleryPage(const QString& title, Fill fill);
  GalleryPage(const QString& title, Make make);  // a screen of its own, for tables and the like

  static const std::vector<std::pair<QString, Make>>& all();
};
