#include "ui_kit/navigation/back_bar.h"

#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/tree/color.h"
#include "ui_kit/navigation/way_back.h"
#include "utilities/theme.h"

double addBackBar(ViewController& screen) {
  constexpr double kHeight = 44;
  const auto back = std::make_shared<BarButtonItem>(localized("back"),
                                                    [&screen](BarButtonItem&) { way_back::pop(screen); });
  appendBackItemStyleWhite(*back, true);
  const auto item = std::make_shared<NavigationItem>();
  item->setLeftItem(back);
  View& view = *screen.view();
  const auto bar = std::make_shared<NavigationBar>(QRectF(0, view.height() - kHeight, view.width(), kHeight));
  bar->setLook({.background = rgb(43, 47, 50), .tint = Qt::white, .showsLine = false});
  bar->showItem(item, nullptr);
  bar->setAutoresizing(kFlexibleTopMargin);
  view.addSubview(bar);
  return kHeight;
}
