#include "gallery_page.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

#include <algorithm>

namespace {

constexpr double kMargin = 16;

std::vector<std::pair<QString, GalleryPage::Make>>& pages() {
  static std::vector<std::pair<QString, GalleryPage::Make>> pages;
  return pages;
}

std::shared_ptr<Label> caption(const QString& text, const QRectF& frame) {
  auto label = std::make_shared<Label>(frame);
  label->setText(text);
  label->setFont(Font::system(12));
  label->setTextColor(palette::secondaryText());
  return label;
}

class SheetController final : public ViewController {
 public:
  SheetController(const QString& title, GalleryPage::Fill fill) : fill_(std::move(fill)) { setTitle(title); }
  void loadView() override {
    const auto sheet = std::make_shared<GallerySheet>();
    setView(sheet);
    fill_(*sheet);
  }

 private:
  GalleryPage::Fill fill_;
};

}  // namespace

GallerySheet::GallerySheet() : ScrollView(Phone::shared().applicationFrame()) {
  setBackgroundColor(Qt::white);
  setAlwaysBounceVertical(true);
}

void GallerySheet::extend(double height) {
  y_ += height;
  setContentSize({width(), y_ + kMargin});
}

void GallerySheet::heading(const QString& text) {
  const auto label = caption(text, {kMargin, y_ + 8, width() - 2 * kMargin, 20});
  label->setFont(Font::boldSystem(14));
  label->setTextColor(palette::text());
  addSubview(label);
  extend(34);
}

void GallerySheet::add(const QString& text, const std::shared_ptr<View>& view) {
  const QSizeF size = view->frame().size();
  const double room = width() - 2 * kMargin;
  const bool isBelow = size.width() > room * 0.6;
  const double high = isBelow ? 18 : std::max(size.height(), 20.0);
  addSubview(caption(text, {kMargin, y_, isBelow ? room : room - size.width() - 8, high}));
  if (isBelow) extend(high + 2);
  const double x = size.width() > room ? 0 : isBelow ? kMargin : width() - kMargin - size.width();
  view->setFrame({x, y_ + (isBelow ? 0 : (high - size.height()) / 2), size.width(), size.height()});
  addSubview(view);
  extend((isBelow ? size.height() : high) + 12);
}

void GallerySheet::row(const std::vector<std::pair<QString, std::shared_ptr<View>>>& views) {
  const double wide = (width() - 2 * kMargin) / double(std::max<size_t>(1, views.size()));
  double high = 0, x = kMargin;
  for (const auto& [text, view] : views) high = std::max(high, view->frame().height());
  for (const auto& [text, view] : views) {
    view->setCenter({x + wide / 2, y_ + high / 2});
    addSubview(view);
    const auto label = caption(text, {x, y_ + high + 4, wide, 16});
    label->setFont(Font::system(10));
    label->setAlignment(TextAlignment::kCenter);
    addSubview(label);
    x += wide;
  }
  extend(high + 32);
}

GalleryPage::GalleryPage(const QString& title, Fill fill)
    : GalleryPage(title, Make([title, fill = std::move(fill)] {
                    return std::make_shared<SheetController>(title, fill);
                  })) {}

GalleryPage::GalleryPage(const QString& title, Make make) { pages().emplace_back(title, std::move(make)); }

const std::vector<std::pair<QString, GalleryPage::Make>>& GalleryPage::all() {
  std::stable_sort(pages().begin(), pages().end(),
                   [](const auto& one, const auto& other) { return one.first < other.first; });
  return pages();
}
