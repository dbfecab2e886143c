#include "gallery_page.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/page_dots.h"
#include "platform/views/controls/progress_bar.h"
#include "platform/views/controls/slider.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/controls/switch.h"
#include "platform/views/controls/wheel_picker.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

namespace {

using Row = std::vector<std::pair<QString, std::shared_ptr<View>>>;

// One control in each of its states.
template <class Make>
Row states(const Make& make) {
  Row row;
  for (const auto& [name, state] : {std::pair{"normal", unsigned{Control::kNormal}},
                                    {"pressed", unsigned{Control::kHighlighted}},
                                    {"selected", unsigned{Control::kSelected}},
                                    {"disabled", unsigned{Control::kDisabled}}}) {
    const auto control = make();
    control->setHighlighted(state & Control::kHighlighted);
    control->setSelected(state & Control::kSelected);
    control->setEnabled(!(state & Control::kDisabled));
    row.emplace_back(name, control);
  }
  return row;
}

Image star(const QColor& color) {
  return Image({22, 22}, [color](QPainter& painter, const QRectF& target) {
    QPolygonF points;
    for (int i = 0; i < 10; ++i) {
      const double radius = i % 2 ? 4.6 : 10;
      const double angle = (i * 36 - 90) * 3.14159265 / 180;
      points << target.center() + QPointF(std::cos(angle), std::sin(angle)) * radius;
    }
    painter.setPen(QPen(color, 1, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(color);
    painter.drawPolygon(points);
  });
}

// Red, green and blue fields around a round middle: shows what a content mode does.
Image testPicture() {
  return Image({60, 30}, [](QPainter& painter, const QRectF& target) {
    painter.fillRect(target, rgb(90, 170, 230));
    painter.fillRect(QRectF(target.topLeft(), QSizeF(target.width() / 4, target.height())),
                     rgb(240, 120, 100));
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawEllipse(target.center(), target.width() / 6, target.height() / 3);
  });
}

const GalleryPage buttons{
    "Buttons", [](GallerySheet& sheet) {
      sheet.heading("System");
      sheet.row(states([] {
        auto button = std::make_shared<Button>(Button::Kind::kSystem);
        button->setTitle("发送");
        button->sizeToFit();
        return button;
      }));
      sheet.heading("With a background of its own");
      sheet.row(states([] {
        auto button = std::make_shared<Button>(QRectF(0, 0, 64, 36));
        button->setFont(Font::system(16));
        button->setTitle("登录");
        button->setBackgroundImage(Image::solid(palette::tint(), {20, 20}, 5));
        button->setBackgroundImage(Image::solid(rgb(20, 118, 182), {20, 20}, 5), Control::kHighlighted);
        button->setBackgroundImage(Image::solid(rgb(60, 170, 110), {20, 20}, 5), Control::kSelected);
        button->setBackgroundImage(Image::solid(palette::track(), {20, 20}, 5), Control::kDisabled);
        return button;
      }));
      sheet.heading("Picture");
      sheet.row(states([] {
        auto button = std::make_shared<Button>(QRectF(0, 0, 40, 36));
        button->setImage(star(palette::secondaryText()));
        button->setImage(star(rgb(255, 176, 59)), Control::kSelected);
        return button;
      }));
      sheet.heading("Picture and title");
      const auto wide = [] {
        auto button = std::make_shared<Button>(QRectF(0, 0, 288, 40), Button::Kind::kSystem);
        button->setTitle("收藏这条消息");
        button->setImage(star(palette::tint()));
        button->setTitleInsets({6, 0, 0, 0});
        button->setBackgroundColor(palette::fieldBackground());
        button->setCornerRadius(5);
        return button;
      };
      sheet.add("middle", wide());
      auto left = wide(), right = wide(), tight = wide();
      left->setHorizontalAlignment(HorizontalAlignment::kLeft);
      left->setContentInsets({12, 0, 12, 0});
      right->setHorizontalAlignment(HorizontalAlignment::kRight);
      right->setContentInsets({12, 0, 12, 0});
      tight->setFrame({0, 0, 90, 40});
      sheet.add("left, with insets", left);
      sheet.add("right", right);
      sheet.add("too narrow for its title", tight);
    }};

const GalleryPage controls{
    "Controls", [](GallerySheet& sheet) {
      sheet.heading("Switch");
      Row switches;
      for (const bool isEnabled : {true, false}) {
        for (const bool isOn : {true, false}) {
          auto control = std::make_shared<Switch>();
          control->setOn(isOn);
          control->setEnabled(isEnabled);
          switches.emplace_back(QString(isOn ? "on" : "off") + (isEnabled ? "" : ", disabled"), control);
        }
      }
      sheet.row(switches);

      sheet.heading("Slider");
      for (const auto& [name, value, isEnabled] :
           {std::tuple{"at its beginning", 0.0, true}, {"half", 0.5, true}, {"disabled", 0.7, false}}) {
        auto slider = std::make_shared<Slider>(QRectF(0, 0, 160, 31));
        slider->setValue(value);
        slider->setEnabled(isEnabled);
        sheet.add(name, slider);
      }

      sheet.heading("Progress");
      for (const double progress : {0.0, 0.35, 1.0}) {
        auto bar = std::make_shared<ProgressBar>(QRectF(0, 0, 160, 3));
        bar->setProgress(progress);
        sheet.add(QString("%1 %").arg(progress * 100), bar);
      }
      auto high = std::make_shared<ProgressBar>(QRectF(0, 0, 60, 12));
      high->setProgress(0.6);
      sheet.add("higher", high);

      sheet.heading("Spinner");
      Row spinners;
      for (const auto& [name, kind] : {std::pair{"gray", Spinner::Kind::kGray},
                                       {"white", Spinner::Kind::kWhite},
                                       {"large", Spinner::Kind::kWhiteLarge}}) {
        auto box = std::make_shared<View>(QRectF(0, 0, 60, 60));
        box->setBackgroundColor(kind == Spinner::Kind::kGray ? palette::fieldBackground() : white(0, 0.7));
        box->setCornerRadius(9);
        auto spinner = std::make_shared<Spinner>(kind);
        spinner->setCenter({30, 30});
        spinner->startAnimating();
        box->addSubview(spinner);
        spinners.emplace_back(name, box);
      }
      sheet.row(spinners);

      sheet.heading("Page dots");
      for (const int page : {0, 3}) {
        auto dots = std::make_shared<PageDots>(QRectF(0, 0, 120, 24));
        dots->setNumberOfPages(5);
        dots->setCurrentPage(page);
        sheet.add(QString("page %1 of 5").arg(page + 1), dots);
      }
    }};

const GalleryPage images{"Pictures", [](GallerySheet& sheet) {
                           const auto shown = [](ContentMode mode) {
                             auto view = std::make_shared<ImageView>(QRectF(0, 0, 60, 60));
                             view->setImage(testPicture());
                             view->setContentMode(mode);
                             view->setClipsToBounds(true);
                             view->setBackgroundColor(palette::fieldBackground());
                             return view;
                           };
                           sheet.heading("Content modes");
                           sheet.row({{"scale to fill", shown(ContentMode::kScaleToFill)},
                                      {"aspect fit", shown(ContentMode::kAspectFit)},
                                      {"aspect fill", shown(ContentMode::kAspectFill)},
                                      {"center", shown(ContentMode::kCenter)}});
                           sheet.row({{"top", shown(ContentMode::kTop)},
                                      {"bottom", shown(ContentMode::kBottom)},
                                      {"left", shown(ContentMode::kLeft)},
                                      {"right", shown(ContentMode::kRight)}});

                           sheet.heading("Stretched between its caps");
                           const Image frame(Image({24, 24}, [](QPainter& painter, const QRectF& target) {
                                               painter.setPen(QPen(palette::tint(), 2));
                                               painter.setBrush(rgb(232, 244, 252));
                                               painter.drawRoundedRect(target.adjusted(1, 1, -1, -1), 8, 8);
                                             }).toQImage(2));
                           for (const QSizeF size : {QSizeF(24, 24), QSizeF(80, 40), QSizeF(280, 60)}) {
                             auto view = std::make_shared<ImageView>(QRectF(QPointF(), size));
                             view->setImage(frame.resizable({11, 11, 11, 11}));
                             sheet.add(QString("%1 x %2").arg(size.width()).arg(size.height()), view);
                           }
                         }};

const GalleryPage pickers{
    "Wheel picker", [](GallerySheet& sheet) {
      static const auto hours = [] {
        auto delegate = std::make_shared<WheelPickerDelegate>();
        delegate->numberOfWheels = [](WheelPicker&) { return 2; };
        delegate->numberOfRows = [](WheelPicker&, int) { return 24; };
        delegate->titleForRow = [](WheelPicker&, int, int row) {
          return QString("%1:00").arg(row, 2, 10, QChar('0'));
        };
        delegate->widthOfWheel = [](WheelPicker&, int) { return 100.0; };
        return delegate;
      }();
      auto picker = std::make_shared<WheelPicker>(QRectF(0, 0, sheet.width(), WheelPicker::kHeight));
      picker->setDelegate(hours);
      picker->selectRow(0, 22);
      picker->selectRow(1, 7);
      sheet.add("two wheels", picker);
    }};

}  // namespace
