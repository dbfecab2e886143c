#include "gallery_page.h"
#include "platform/views/bars/search_bar.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/text/link_label.h"
#include "platform/views/tree/color.h"

#include <QInputMethodEvent>

namespace {

const QString kMixed = QStringLiteral(
    "会议改到下午三点半 👍🏽 请带上 documents "
    "和笔记本电脑，准时参加。谢谢大家❤️ "
    "See "
    "you "
    "there!");

std::shared_ptr<Label> label(const QString& text, int lines = 1, double height = 22) {
  auto label = std::make_shared<Label>(QRectF(0, 0, 288, height));
  label->setFont(Font::system(15));
  label->setText(text);
  label->setNumberOfLines(lines);
  label->setBackgroundColor(rgb(246, 248, 250));
  return label;
}

const GalleryPage labels{
    "Labels", [](GallerySheet& sheet) {
      for (const int size : {10, 12, 14, 16, 19}) {
        for (const bool isBold : {false, true}) {
          auto sample = std::make_shared<Label>();
          sample->setFont(isBold ? Font::boldSystem(size) : Font::system(size));
          sample->setText("你好 Hello 123");
          sample->sizeToFit();
          sheet.add(QString("%1%2").arg(size).arg(isBold ? " bold" : ""), sample);
        }
      }
      sheet.heading("Too long for its line");
      for (const auto& [name, lineBreak] : {std::pair{"end", LineBreak::kTruncateTail},
                                            {"middle", LineBreak::kTruncateMiddle},
                                            {"beginning", LineBreak::kTruncateHead}}) {
        auto cut = label(kMixed);
        cut->setLineBreak(lineBreak);
        sheet.add(name, cut);
      }
      auto small = label("会议改到下午三点半，请带上笔记本电脑准时参加");
      small->setMinimumScale(0.5);
      sheet.add("shrinks to fit", small);
      sheet.heading("Several lines");
      sheet.add("two, then cut", label(kMixed, 2, 40));
      for (const auto& [name, alignment] :
           {std::pair{"in the middle", TextAlignment::kCenter}, {"right", TextAlignment::kRight}}) {
        auto aligned = label(kMixed, 0, 58);
        aligned->setAlignment(alignment);
        sheet.add(name, aligned);
      }
      auto shadow = label("阴影 shadow");
      shadow->setBackgroundColor(palette::tint());
      shadow->setTextColor(Qt::white);
      shadow->setShadow(white(0, 0.4), {0, 1});
      sheet.add("shadow", shadow);
    }};

const GalleryPage links{
    "Rich text", [](GallerySheet& sheet) {
      const auto make = [] {
        auto text = std::make_shared<LinkLabel>(QRectF(0, 0, 288, 62));
        text->setFont(Font::system(14));
        return text;
      };
      auto feed = make();
      feed->setText(
          "王小明 回复 李雷：图片我和文字我在同一行里 http://example.com/page 电话 13800138000",
          [](AttributedText& text) {
            auto picture = InlinePicture::make({14, 14}, Font::system(14));
            picture->draw = [](QPainter& painter, const QRectF& box) {
              painter.setPen(Qt::NoPen);
              painter.setBrush(rgb(255, 196, 60));
              painter.drawEllipse(box.adjusted(0.5, 0.5, -0.5, -0.5));
              painter.setBrush(rgb(90, 60, 20));
              painter.drawEllipse(box.center() + QPointF(-2.5, -1.5), 1, 1);
              painter.drawEllipse(box.center() + QPointF(2.5, -1.5), 1, 1);
            };
            for (const int position : {12, 16}) {
              text.style({position, 1}, [&](TextAttributes& attributes) { attributes.picture = picture; });
            }
          });
      for (const QString name : {"王小明", "李雷", "http://example.com/page", "13800138000"}) {
        feed->addLink({{int(feed->text().indexOf(name)), int(name.size())}, name});
      }
      sheet.add("links and pictures; press one", feed);
      auto loose = make();
      ParagraphStyle style = loose->style();
      style.firstLineIndent = 28;
      style.leading = 6;
      loose->setStyle(style);
      loose->setText(kMixed);
      sheet.add("indent and leading", loose);
      auto colored = make();
      colored->setText("重要通知：系统今晚 22:00 升级", [](AttributedText& text) {
        text.style({0, 5}, [](TextAttributes& attributes) {
          attributes.font = Font::boldSystem(18);
          attributes.color = rgb(229, 72, 60);
        });
        text.style({10, 5}, [](TextAttributes& attributes) { attributes.background = rgb(255, 240, 190); });
      });
      sheet.add("fonts, colours, background", colored);
    }};

std::shared_ptr<TextField> field(TextField::Border border, const QString& text) {
  auto field = std::make_shared<TextField>(QRectF(0, 0, 288, 34));
  field->setFont(Font::system(16));
  field->setBorder(border);
  field->setText(text);
  field->setPlaceholder("手机号或邮箱");
  return field;
}

const GalleryPage fields{
    "Text input", [](GallerySheet& sheet) {
      sheet.heading("Text field");
      sheet.add("empty", field(TextField::Border::kRounded, ""));
      auto clearable = field(TextField::Border::kRounded, "13800138000");
      clearable->setClearButton(TextField::Show::kAlways);
      sheet.add("with a clear button", clearable);
      auto secret = field(TextField::Border::kRounded, "password");
      secret->setSecure(true);
      sheet.add("secure", secret);
      auto disabled = field(TextField::Border::kLine, "不能修改");
      disabled->setEnabled(false);
      sheet.add("square, disabled", disabled);

      sheet.heading("Search bar");
      sheet.add("", std::make_shared<SearchBar>(QRectF(0, 0, sheet.width(), SearchBar::kHeight)));
      auto searching = std::make_shared<SearchBar>(QRectF(0, 0, sheet.width(), SearchBar::kHeight));
      searching->setText("王小明");
      searching->setShowsCancelButton(true);
      sheet.add("in use", searching);

      sheet.heading("Text view");
      const auto view = [](const QString& text) {
        auto view = std::make_shared<TextView>(QRectF(0, 0, 288, 62));
        view->setFont(Font::system(16));
        view->setBorder(0.5, palette::hairline());
        view->setCornerRadius(5);
        view->setPlaceholder("说点什么…");
        view->setText(text);
        return view;
      };
      sheet.add("empty", view(""));
      auto composing = view("明天 ");
      QInputMethodEvent event("kai'hui", {{QInputMethodEvent::Cursor, 7, 1, {}}});
      composing->textInput()->inputMethodEvent(event);
      sheet.add("while the input method composes", composing);
      sheet.add("longer than its frame", view(kMixed + "\n" + kMixed));
    }};

}  // namespace
