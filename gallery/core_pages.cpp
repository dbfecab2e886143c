#include "gallery_page.h"
#include "platform/base/pictures.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/bars/tool_bar.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"

namespace {

std::shared_ptr<NavigationItem> titled(const QString& title) {
  auto item = std::make_shared<NavigationItem>();
  item->setTitle(title);
  return item;
}

std::shared_ptr<BarButtonItem> word(const QString& title, bool isEnabled = true) {
  auto item = std::make_shared<BarButtonItem>(title, nullptr);
  item->setEnabled(isEnabled);
  return item;
}

const GalleryPage bars{
    "Bars", [](GallerySheet& sheet) {
      const auto bar = [&](const QString& caption, const std::shared_ptr<NavigationItem>& item,
                           const QString& back = {}) {
        auto bar = std::make_shared<NavigationBar>(QRectF(0, 0, sheet.width(), 44));
        bar->showItem(item, back.isNull() ? nullptr : titled(back));
        sheet.add(caption, bar);
        return bar;
      };
      sheet.heading("Navigation bar");
      bar("title", titled("消息"));
      auto item = titled("产品周会");
      item->setRightItem(word("编辑"));
      bar("back and a button", item, "消息");
      item = titled("一个很长很长的标题会在结尾被截断");
      item->setRightItems({word("完成"), word("全选", false)});
      bar("long title, switched-off button", item, "通讯录");
      item = titled("Details");
      bar("back title too long", item, "A screen with a very long name");
      BarLook look;
      look.background = rgb(29, 147, 221);
      look.tint = look.titleColor = Qt::white;
      look.showsLine = false;
      item = titled("皮肤");
      item->setRightItem(std::make_shared<BarButtonItem>(pictures::named("blue122/reply_icon"),
                                                         pictures::named("blue122/reply_icon_a"), nullptr));
      bar("in the colour of a skin", item, "设置")->setLook(look);

      sheet.heading("Tool bar");
      auto tools = std::make_shared<ToolBar>(QRectF(0, 0, sheet.width(), 44));
      tools->setItems({word("转发"), BarButtonItem::flexibleSpace(), word("收藏"),
                       BarButtonItem::flexibleSpace(), word("删除", false)});
      sheet.add("flexible spaces", tools);

      sheet.heading("Tabs");
      auto tabs = std::make_shared<TabBar>(QRectF(0, 0, sheet.width(), 49));
      TabBar::Items items;
      const char* const names[] = {"消息", "通讯录", "更多"};
      const char* const files[] = {"bottombar-btn-1", "bottombar-btn-2", "bottombar-btn-4"};
      for (int i = 0; i < 3; ++i) {
        items.push_back(std::make_shared<TabBarItem>());
        items.back()->setTitle(names[i]);
        items.back()->setImages(pictures::named(QString("blue122/") + files[i]),
                                pictures::named(QString("blue122/") + files[i] + "a"));
      }
      tabs->setItems(items);
      tabs->setSelectedIndex(0);
      tabs->pressed = [tabs = tabs.get()](int index) { tabs->setSelectedIndex(index); };
      sheet.add("press one", tabs);
    }};

const GalleryPage looks{
    "Views", [](GallerySheet& sheet) {
      const auto box = [](double size = 60) {
        auto view = std::make_shared<View>(QRectF(0, 0, size, size));
        view->setBackgroundColor(palette::tint());
        return view;
      };
      const auto filled = [&] {
        auto view = box();
        auto inside = box(30);
        inside->setBackgroundColor(rgb(255, 176, 59));
        inside->setCenter({60, 60});
        view->addSubview(inside);
        return view;
      };
      auto rounded = box(), border = box(), faded = filled(), clipped = filled(), turned = filled(),
           masked = filled();
      rounded->setCornerRadius(12);
      border->setCornerRadius(12);
      border->setBackgroundColor(Qt::white);
      border->setBorder(2, palette::tint());
      sheet.row({{"plain", box()}, {"rounded", rounded}, {"border", border}, {"overhang", filled()}});
      faded->setAlpha(0.5);
      clipped->setClipsToBounds(true);
      clipped->setCornerRadius(30);
      turned->setTransform(QTransform().rotate(20));
      auto mask = std::make_shared<View>(QRectF(0, 0, 75, 75));
      mask->setCornerRadius(37);
      mask->setBackgroundColor(Qt::black);
      masked->setMask(mask);
      sheet.row({{"half alpha", faded}, {"clipped", clipped}, {"turned", turned}, {"masked", masked}});

      sheet.heading("Animation");
      const std::vector<std::pair<QString, Curve>> curves{{"ease in and out", Curve::kEaseInOut},
                                                          {"ease in", Curve::kEaseIn},
                                                          {"ease out", Curve::kEaseOut},
                                                          {"linear", Curve::kLinear},
                                                          {"keyboard", Curve::kKeyboard}};
      std::vector<std::pair<std::shared_ptr<View>, Curve>> runners;
      for (const auto& [name, curve] : curves) {
        auto track = std::make_shared<View>(QRectF(0, 0, 160, 16));
        track->setBackgroundColor(palette::fieldBackground());
        track->setCornerRadius(8);
        auto runner = box(16);
        runner->setCornerRadius(8);
        track->addSubview(runner);
        runners.emplace_back(runner, curve);
        sheet.add(name, track);
      }
      auto run = std::make_shared<Button>(QRectF(0, 0, 60, 30), Button::Kind::kSystem);
      run->setTitle("Run");
      run->addAction(ControlEvent::kTouchUpInside, [runners](Control&) {
        for (const auto& [runner, curve] : runners) {
          const double x = runner->center().x() > 80 ? 8 : 152;
          animate({1, 0, curve}, [&, runner = runner] { runner->setCenter({x, 8}); });
        }
      });
      sheet.add("", run);
    }};

}  // namespace
