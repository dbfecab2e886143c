#include "platform/views/text/text_layout.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>
#include <atomic>
#include <QRandomGenerator>
#include <thread>

namespace {

constexpr double kAny = TextLayout::kUnlimited;
const Font kFont = Font::system(14);

TextLayout layOut(const QString& text, double width, LineBreak lineBreak = LineBreak::kWordWrap,
                  int lines = 0) {
  return {AttributedText(text, kFont), {.lineBreak = lineBreak}, {width, kAny}, lines};
}

std::vector<QString> linesOf(const TextLayout& layout, const QString& text) {
  std::vector<QString> lines;
  for (int i = 0; i < layout.lineCount(); ++i) {
    const TextRange range = layout.lineRange(i);
    lines.push_back(text.mid(range.location, range.length));
  }
  return lines;
}

}  // namespace

TEST(TextLayout, EveryLineIsSixFifthsOfTheFontSizeHigh) {
  for (const QString text : {"", "x", "你好", "👍🏽", "你好 Hello 👨‍👩‍👧 ✓"}) {
    EXPECT_DOUBLE_EQ(layOut(text, kAny).size().height(), 14 * 1.2) << text.toStdString();
  }
  EXPECT_DOUBLE_EQ(layOut("一\n二\n", kAny).size().height(), 14 * 1.2 * 3) << "a line break opens a line";
  for (const QString text : {"一\r\n二", "一\r二", "一\v二", "一\f二", "一\u2029二"})
    EXPECT_DOUBLE_EQ(layOut(text, kAny).size().height(), 14 * 1.2 * 2) << "as other programs break them";
}

TEST(TextLayout, ATextFitsTheRoomThatWasMeasuredForIt) {
  for (const QString text :
       {"会议改到 15:30", "Please bring notes", "谢谢👍🏽大家❤️的支持", "WWWiii。。",
        // Signs that aren't seen come along from web pages, address books and documents.
        "Thanks, Jeff\u200B", "\u202A13800138000 OK\u202C", "final.pdf\uFFFC", "选项\u00ADj"}) {
    for (int size = 10; size < 20; ++size) {
      const AttributedText attributed(text, Font::system(size));
      const QSizeF room = TextLayout::measure(attributed, {}, {kAny, kAny});
      // What is left of a width after a view has been centred somewhere.
      const double center = 101.3 + room.width() / 2;
      const QSizeF kept((center - 101.3) * 2, room.height());
      for (const LineBreak lineBreak : {LineBreak::kWordWrap, LineBreak::kTruncateTail}) {
        const TextLayout again(attributed, {.lineBreak = lineBreak}, kept, 0);
        EXPECT_EQ(again.lineCount(), 1);
        EXPECT_FALSE(again.isTruncated());
      }
    }
  }
}

TEST(TextLayout, WrapsAtWordsOrAtCharacters) {
  const QString text = "请带上 documents 和笔记";
  const double width = TextLayout::measure("请带上 docu", kFont).width();
  EXPECT_EQ(linesOf(layOut(text, width), text), (std::vector<QString>{"请带上 ", "documents ", "和笔记"}));
  EXPECT_EQ(linesOf(layOut(text, width, LineBreak::kCharacterWrap), text).front(), "请带上 docu");
  EXPECT_EQ(layOut(text, width, LineBreak::kClip).lineCount(), 1);
  const QString korean = "안녕 안녕하세요";
  EXPECT_EQ(linesOf(layOut(korean, width), korean), (std::vector<QString>{"안녕 ", "안녕하세요"}));
}

TEST(TextLayout, RowsOfASpreadsheetFitABubble) {
  const QString rows = "姓名\t部门\t电话\n王晓芳\t财务部\t8001\n李雷\t客户端组\t8002";
  const TextLayout layout(AttributedText(rows, Font::system(16)), {}, {180, kAny}, 0);
  EXPECT_EQ(linesOf(layout, rows),
            (std::vector<QString>{"姓名\t部门\t电话\n", "王晓芳\t财务部\t8001\n", "李雷\t客户端组\t8002"}));
}

TEST(TextLayout, ARowOfASpreadsheetWrapsBetweenItsShortCells) {
  const auto wrappedBehind = [](const QString& start, const QString& text) {
    return linesOf(layOut(text, TextLayout::measure(start, kFont).width() + 1), text);
  };
  EXPECT_EQ(wrappedBehind("物料号\t名称\t数量\t单", "物料号\t名称\t数量\t单位\t库位"),
            (std::vector<QString>{"物料号\t名称\t数量\t", "单位\t库位"}));
  EXPECT_EQ(wrappedBehind("王晓芳\t人力资源", "王晓芳\t人力资源部\t在职"),
            (std::vector<QString>{"王晓芳\t", "人力资源部\t在职"}));
  EXPECT_EQ(wrappedBehind("1.\t会议改到", "1.\t会议改到下午三点"),
            (std::vector<QString>{"1.\t会议改到", "下午三点"}))
      << "a sentence goes on beside its number";
  EXPECT_EQ(wrappedBehind("\t单", "\t单位"), (std::vector<QString>{"\t单", "位"}));
}

TEST(TextLayout, CellsOfASpreadsheetStandApart) {
  for (int size = 12; size < 19; ++size) {
    const Font font = Font::system(size);
    for (const QString cell : {"8", "80", "800", "8000", "1.5%", "48.4°C", "部门"}) {
      SCOPED_TRACE(testing::Message() << size << ' ' << cell.toStdString());
      AttributedText row(cell + "\t0.12", font);
      double cells = TextLayout::measure(cell, font).width() + TextLayout::measure("0.12", font).width();
      EXPECT_GT(TextLayout::measure(row, {}, {kAny, kAny}).width(), cells + 4);
      const Font larger = Font::system(size + 2);
      row.append(AttributedText("\t" + cell, larger));
      cells += TextLayout::measure(cell, larger).width();
      EXPECT_GT(TextLayout::measure(row, {}, {kAny, kAny}).width(), cells + 8);
    }
  }
}

TEST(TextLayout, FillsEachLineWithAWordThatIsLongerThanMany) {
  const QString word = QString("0x7f3a").repeated(500);
  const auto lines = linesOf(layOut(word, 190, LineBreak::kCharacterWrap), word);
  EXPECT_EQ(linesOf(layOut(word, 190), word), lines);
  const QString text = "请看 " + word + "\n谢谢大家 " + word;
  auto around = linesOf(layOut(text, 190), text);
  ASSERT_EQ(around.size(), 2 * lines.size() + 2);
  EXPECT_EQ(around.front(), "请看 ");
  EXPECT_EQ(around[lines.size() + 1], "谢谢大家 ");
  EXPECT_EQ(around.back(), lines.back());
  const QString numbers = QString("13900001007 ").repeated(40);
  EXPECT_EQ(linesOf(layOut(numbers, 190), numbers), std::vector<QString>(20, numbers.first(24)));
}

TEST(TextLayout, BeginsNoLineWithACommaAndEndsNoneWithABracket) {
  struct Case {
    QString text;
    std::vector<QString> lines;
  };
  for (const Case& each :
       {Case{"随到随下，不论高低", {"随到随", "下，不论", "高低"}},
        Case{"会议改期》，请看", {"会议改", "期》，请", "看"}},
        Case{"随到随下\n，不论", {"随到随下\n", "，不论"}}, Case{"，。！？；：", {"，。！？", "；："}},
        Case{"我们都来😀！好", {"我们都来", "😀！好"}}, Case{"随到随（下）", {"随到随", "（下）"}},
        Case{"更多设置>声音", {"更多设", "置>声音"}}, Case{"研发中心/前端", {"研发中", "心/前端"}},
        Case{"古丽米娜·艾山", {"古丽米", "娜·艾山"}}, Case{"共三百五㎡", {"共三百", "五㎡"}}}) {
    const double width = TextLayout::measure("随到随下", kFont).width();
    EXPECT_EQ(linesOf(layOut(each.text, width, LineBreak::kCharacterWrap), each.text), each.lines)
        << each.text.toStdString();
  }
}

TEST(TextLayout, ADateThatBlanksMoveToTheRightIsNotParted) {
  for (const QString& blanks : {QString(8, u'\u3000'), QString(11, u'\u3000'), QString(40, u' ')}) {
    const QString text = "特此通知。\n" + blanks + "2027年1月1日";
    EXPECT_EQ(linesOf(layOut(text, 168), text),
              (std::vector<QString>{"特此通知。\n", blanks, "2027年1月1日"}));
  }
  const QString text = "　　请各部门于本周五之前确认。";
  EXPECT_EQ(linesOf(layOut(text, 168), text), (std::vector<QString>{"　　请各部门于本周五之前", "确认。"}));
}

TEST(TextLayout, EndsNoLineWithinAMentionOrAnArrow) {
  const double width = TextLayout::measure("一半。@陈", kFont).width() - 1;
  for (const QStringList& lines : {QStringList{"一半。", "@陈默辛", "苦了"},
                                   {"一半。@ ", "谢谢"},
                                   {"一半。@\n", "谢谢"},
                                   {"研发部门 ", "-> 平台组"},
                                   {"移动端", "研->平台"},
                                   {"order->", "customer"},
                                   {"会使用 ", "C++吗"},
                                   {"放在", "\\\\nas01"},
                                   {"请放在 ", "C:\\data"},
                                   {"请用 rm ", "-rf x"},
                                   {"log 放在 ", "/var/log"},
                                   {"王晓/张三/", "李四"},
                                   {"密码:", "welcome"},
                                   {"会议在", "No.5室"}}) {
    const QString text = lines.join("");
    const auto shown = linesOf(layOut(text, width), text);
    EXPECT_EQ(QStringList(shown.begin(), shown.end()), lines) << text.toStdString();
  }
  const QString code = "order->customerOfLastYear";
  for (const QString& line : linesOf(layOut(code, width), code)) EXPECT_NE(line, "-");
}

TEST(TextLayout, PartsALongCalculationOrRowBeforeOneOfItsAmounts) {
  for (const QStringList& lines : {QStringList{"1200+3500+4800+2600+", "1900=14000"},
                                   {"2,480+3,560+1,980+", "4,200+760=12,980"},
                                   {"合计 ", "10,000.00+600.00=", "10,600.00元"},
                                   {"合计\n", "9,800.00×6%=", "588.00"},
                                   {"12,580.00+3,450.00=", "¥16,030.00"},
                                   {"12:30~13:45&14:15~", "15:30"},
                                   {"8:30,9:15,10:00,11:30,", "13:45,15:00"},
                                   {"301,302,303,305,306,", "308,310,312"},
                                   {"需要C++,Java,Python,", "C++17,Docker等"},
                                   {"1380000×12×", "95%"},
                                   {"1.2,-0.8,-5.5,-2.5,", "-13.1"},
                                   {"1,280.00×12pcs+", "3,500.00×5pcs"},
                                   {"logs\\client-", "2026-12-31.log"},
                                   {"o.created_at>=", "'2026-12-01';"},
                                   {"http://", "192.168.100.150:8080/", "login"},
                                   {"连接 ", "mysql:3306"},
                                   {"合同编号：", "YS-HT-2027-0001"},
                                   {"ABCD-EFGH-IJKL-", "MNOP-QRST"},
                                   {"\"orderId\":", "\"20261231001\"}"}}) {
    const QString text = lines.join("");
    // Two digits of the next amount would fit.
    const QString longest = *std::ranges::max_element(lines, {}, &QString::size);
    const double width = TextLayout::measure(longest + "00", kFont).width();
    const TextLayout layout = layOut(text, width);
    const auto shown = linesOf(layout, text);
    EXPECT_EQ(QStringList(shown.begin(), shown.end()), lines) << text.toStdString();
    EXPECT_EQ(linesOf(layOut(text, layout.size().width()), text), shown) << "in the room that was measured";
  }
  const QString text = "1,280.00×12=15,360.00，请查收";
  const double room = TextLayout::measure(text.section(u'，', 0, 0), kFont).width() + 1;
  EXPECT_EQ(linesOf(layOut(text, room), text).back(), "15,360.00，请查收") << "no line begins with a comma";
}

TEST(TextLayout, CutsWhatDoesNotFitAndKnowsTheCharactersThatStay) {
  const QString text = "会议改到下午三点半，请大家带上自己的笔记本电脑准时参加";
  const int length = static_cast<int>(text.size());
  struct Case {
    LineBreak lineBreak;
    bool keepsFirst, keepsLast;
  };
  for (const Case& each :
       {Case{LineBreak::kTruncateTail, true, false}, Case{LineBreak::kTruncateHead, false, true},
        Case{LineBreak::kTruncateMiddle, true, true}}) {
    const TextLayout layout = layOut(text, 120, each.lineBreak, 1);
    EXPECT_TRUE(layout.isTruncated());
    EXPECT_EQ(layout.lineCount(), 1);
    EXPECT_LE(layout.size().width(), 120);
    EXPECT_GT(layout.size().width(), 120 - 14);
    const double y = 8;
    EXPECT_EQ(layout.characterAt({20, y}) == 1, each.keepsFirst);
    EXPECT_EQ(layout.characterAt({layout.size().width() - 1, y}) == length - 1, each.keepsLast);
  }
  const TextLayout two = layOut(text, 120, LineBreak::kTruncateTail, 2);
  EXPECT_EQ(two.lineCount(), 2);
  EXPECT_LE(two.size().width(), 120);
  EXPECT_GT(two.lineRect(1).width(), 120 - 14);

  const TextLayout low(AttributedText(text, kFont), {.lineBreak = LineBreak::kTruncateTail}, {120, 40});
  EXPECT_EQ(low.lineCount(), 2) << "only lines that fit the height are shown";
  EXPECT_TRUE(low.isTruncated());
  EXPECT_TRUE(layOut("a\nb", 120, LineBreak::kTruncateTail, 1).isTruncated());
}

TEST(TextLayout, NeverCutsAnEmojiInHalf) {
  const QString text = QString("👍🏽").repeated(30);
  for (int width = 20; width < 90; width += 9) {
    const TextLayout layout = layOut(text, width, LineBreak::kTruncateTail, 1);
    const int shown = layout.characterAt({layout.size().width() - 1, 5});
    EXPECT_EQ(shown % 4, 0) << width;
  }
  const QString call = "create(😀)";
  for (double less = 0; less < 0.1; less += 0.01) {
    const double width = TextLayout::measure(call.chopped(1), kFont).width() - less;
    EXPECT_EQ(linesOf(layOut(call, width), call), (std::vector<QString>{"create", "(😀)"})) << less;
  }
}

TEST(TextLayout, DrawsEmojiInColour) {
  struct Case {
    QString text;
    bool isColoured;
  };
  for (const Case& each :
       {Case{"👍", true}, Case{"❤️", true}, Case{"1️⃣", true}, Case{"✓", false}, Case{"1", false}}) {
    const TextLayout layout(AttributedText(each.text, Font::system(30)), {}, {kAny, kAny});
    QImage image(80, 60, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    layout.draw(painter, {10, 5}, Qt::black);
    painter.end();
    int coloured = 0, inked = 0;
    for (int x = 0; x < 80; ++x) {
      for (int y = 0; y < 60; ++y) {
        const QColor pixel = image.pixelColor(x, y);
        coloured += pixel.saturation() > 60;
        inked += pixel.value() < 250 || pixel.saturation() > 60;
      }
    }
    EXPECT_GT(inked, 30) << each.text.toStdString();
    EXPECT_EQ(coloured > 100, each.isColoured) << each.text.toStdString();
    EXPECT_EQ(layout.gapAt({layout.size().width(), 5}).position, each.text.size());
  }
}

TEST(TextLayout, PicturesStandInTheLineInPlaceOfACharacter) {
  AttributedText text("表情我在行里", kFont);
  auto picture = InlinePicture::make({20, 14}, kFont);
  QRectF drawn;
  picture->draw = [&](QPainter&, const QRectF& box) { drawn = box; };
  text.style({2, 1}, [&](TextAttributes& attributes) { attributes.picture = picture; });

  const TextLayout layout(text, {}, {kAny, kAny});
  EXPECT_NEAR(layout.size().width(), 5 * 14 + 20, 0.5);
  EXPECT_DOUBLE_EQ(layout.size().height(), 14 * 1.2)
      << "a picture no higher than the text leaves the line as it is";
  QImage image(200, 40, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::white);
  QPainter painter(&image);
  layout.draw(painter, {10, 5}, Qt::black);
  EXPECT_NEAR(drawn.left(), 10 + 28, 0.1);
  EXPECT_NEAR(drawn.center().y(), 5 + 14 * 1.2 / 2, 0.1);
  EXPECT_EQ(layout.characterAt({40, 8}), 2);
  painter.end();
  for (int x = 40; x < 56; ++x) {
    EXPECT_EQ(image.pixelColor(x, 14), QColor(Qt::white)) << "its character isn't seen";
  }
}

TEST(TextLayout, FindsCharactersAndGaps) {
  const TextLayout layout = layOut("一二三四五六", 14 * 3 + 2);
  ASSERT_EQ(layout.lineCount(), 2);
  EXPECT_EQ(layout.characterAt({15, 20}), 4);
  EXPECT_EQ(layout.characterAt({43, 20}), -1);
  EXPECT_EQ(layout.characterAt({15, 50}), -1);
  EXPECT_EQ(layout.gapAt({22, 20}).position, 5);
  const TextLayout::Gap behindFirstLine = layout.gapAt({500, 3});
  EXPECT_EQ(behindFirstLine, (TextLayout::Gap{3, true}))
      << "a click behind a wrapped line stays on that line";
  EXPECT_NEAR(layout.caretRect(behindFirstLine).x(), 42, 0.1);
  EXPECT_EQ(layout.caretRect({3}).topLeft(), QPointF(0, 14 * 1.2));
  EXPECT_EQ(layout.gapAt({500, 500}).position, 6);
  ASSERT_EQ(layout.rects({2, 2}).size(), 2U);
}

// Up and Down ask in the same way, and would never leave a line whose end leads back to it.
TEST(TextLayout, TheCaretStandsOnTheLineThatIsPointedAt) {
  for (const QString& text :
       {"各位同事，今天 10 点开会\n\n请带上 the schedule，谢谢👍🏽👍🏽 再见",
        "السلام عليكم، الاجتماع اليوم\n\nالساعة 10 في "
        "会议室，شكرا👍🏽"}) {
    const TextLayout layout = layOut(text, 14 * 5 + 2);
    ASSERT_GT(layout.lineCount(), 6);
    for (int line = 0; line < layout.lineCount(); ++line) {
      const QRectF place = layout.lineRect(line);
      for (double x = -3; x < place.right() + 9; ++x) {
        const TextLayout::Gap gap = layout.gapAt({x, place.center().y()});
        ASSERT_EQ(layout.caretRect(gap).y(), place.y()) << "line " << line << ", " << x;
        ASSERT_EQ(layout.lineAt(gap), line) << x;
      }
    }
  }
}

TEST(TextLayout, MeasuresOnManyThreadsAtOnce) {
  const AttributedText text("会议改到下午三点半 👍🏽 see you", Font::boldSystem(15));
  const QSizeF expected = TextLayout::measure(text, {}, {90, kAny});
  std::vector<std::thread> threads;
  std::atomic<int> wrong = 0;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      for (int round = 0; round < 50; ++round) wrong += TextLayout::measure(text, {}, {90, kAny}) != expected;
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(wrong, 0);
}

TEST(AttributedText, KeepsItsStretchesWhileItChanges) {
  AttributedText text("今天开会", kFont);
  text.style({2, 2}, [](TextAttributes& attributes) { attributes.color = Qt::red; });
  text.replace({1, 2}, "晚 ");
  EXPECT_EQ(text.string(), "今晚 会");
  EXPECT_FALSE(text.attributesAt(2).color.isValid());
  EXPECT_EQ(text.attributesAt(3).color, QColor(Qt::red));
  text.append(AttributedText("议", kFont, Qt::red));
  EXPECT_EQ(text.runs().size(), 2U) << "equal neighbours are one stretch";
  text.style({3, 99}, [](TextAttributes& attributes) { attributes.color = QColor(); });
  EXPECT_EQ(text, AttributedText("今晚 会议", kFont));
  text.replace({0, 5}, {});
  EXPECT_EQ(text, AttributedText({}, kFont)) << "an emptied text remembers its font";
}

// A bubble is made as large as its text was measured, and the text is then laid out in it.
TEST(TextLayout, WrappedProseHasTheSameLinesInTheRoomThatWasMeasuredForIt) {
  const QStringList prose{
      "Hello https://example.com and 13812345678, a long line to wrap the bubble nicely. If anyone of the "
      "staff "
      "is off on Friday, say so today: we’d rather shift the review of “Project Jiffy” (draft 7) by half a "
      "day "
      "than verify every fix by myself.  Why?\nWell, a half-finished copy of it went astray, if I recall.",
      "各位同事：今天 18:00 封版，请大家确认各自模块的状态。灰度环境已经部署好了（共 3 "
      "台），还剩两个一般问题，"
      "预计下午回归完；如有疑问，请在群里说一声，或者直接打电话给我。“先上线，再优化”不是好办法！",
      "报价12台×¥1,280.00=15,360.00元，95% "
      "95%,12/31=8:30,C++,3500,\\\\nas01\\share+C++,Java,Python,-12,5pcs;C++;Go+"
      "(1200+800)×5pcs+13900001007,13900001008,13900001009，库存差异：3.5、-12、8:30",
      "明天的 weekly review 改到 15:30，请把 Q3 roadmap 和 staff survey 发给 Jeffrey，谢谢 ok? 另外 proxy 的 "
      "key 要换，@陈默 @林悦 @Jeff 请跟进@所有人",
      "特此通知。\n　　　　　　　　　　人力资源部\n                              "
      "2027年1月1日　　　　　　　　　　　王晓芳 宣",
      "单价 　：银行转账，项目名称 　：银行转账，Total 　：云杉科技有限公司，联系人 　：2027-01-15",
      "مرحبا بالعالم، هذا نص طويل باللغة العربية للتجربة 123 abc 10237,10238,10245,10301 "
      "C++,Java,Python,MySQL وسطر آخر! "
      "שלום עולם نرجو تأكيد موعد "
      "الاجتماع غدا",
      "好的👍🏽 see you 🎉🎉 at half five 👨‍👩‍👧 生日快乐🎂！ ❤️ really "
      "🙏 "
      "谢谢大家 "
      "1️⃣ "
      "of "
      "😀 "};
  QRandomGenerator random(7);
  for (int round = 0; round < 4000; ++round) {
    const QString& source = prose[round % 2 ? 0 : random.bounded(int(prose.size()))];
    QString cut = source.mid(random.bounded(int(source.size()) - 1), random.bounded(1, 160));
    if (cut.front().isLowSurrogate()) cut.front() = u'a';
    if (cut.back().isHighSurrogate()) cut.back() = u'f';
    if (random.bounded(2)) cut += ' ';
    const AttributedText text(cut, Font::system(random.bounded(12, 18)));
    const TextLayout measured(text, {}, {double(random.bounded(60, 300)), kAny});
    const TextLayout shown(text, {}, measured.size());
    ASSERT_EQ(linesOf(shown, cut), linesOf(measured, cut)) << cut.toStdString();
    ASSERT_FALSE(shown.dropsText());
  }
}

TEST(TextLayout, TellsWhenLinesAreMissingWithoutPoints) {
  const QString text = "one two three four five six seven";
  EXPECT_TRUE(layOut(text, 60, LineBreak::kWordWrap, 2).dropsText());
  EXPECT_FALSE(layOut(text, 60, LineBreak::kTruncateTail, 2).dropsText());
  EXPECT_FALSE(layOut("one\n ", 60, LineBreak::kWordWrap, 1).dropsText());
}

TEST(TextLayout, ReadsHebrewFromTheRight) {
  const TextLayout layout = layOut("שלום עולם!\nשלום", kAny);
  EXPECT_NEAR(layout.rects({9, 1}).front().left(), layout.lineRect(0).left(), 0.5) << "the mark ends it";
  EXPECT_NEAR(layout.lineRect(1).right(), layout.lineRect(0).right(), 0.01);
  for (const QString text :
       {"שלום עולם שלום עולם שלום עולם", "שלום 大家好大家好大家好大家好", "大家好 שלום עולם שלום עולם"}) {
    const TextLayout cut = layOut(text, 90, LineBreak::kTruncateTail, 1);
    EXPECT_LE(cut.size().width(), 90) << text.toStdString();
    EXPECT_GT(cut.size().width(), 90 - 20) << text.toStdString();
  }
}

TEST(TextLayout, AWholeLineIsSelectedWhicheverWayItIsRead) {
  for (const QString text : {"大家好 שלום עולם שלום עולם", "שלום 大家好大家好大家好大家好"}) {
    const TextLayout layout = layOut(text, 70);
    ASSERT_GT(layout.lineCount(), 2);
    for (int i = 0; i < layout.lineCount(); ++i) {
      const QRectF line = layout.lineRect(i), selected = layout.rects(layout.lineRange(i)).front();
      EXPECT_NEAR(selected.left(), line.left(), 0.5) << i;
      EXPECT_NEAR(selected.right(), line.right(), 0.5) << i;
    }
  }
}

TEST(TextLayout, PicturesFollowTheWordBeforeThemInHebrew) {
  std::vector<QRectF> drawn;
  const auto picture = InlinePicture::make({20, 14}, kFont);
  picture->draw = [&](QPainter&, const QRectF& box) { drawn.push_back(box); };
  QImage image(300, 30, QImage::Format_RGB32);
  QPainter painter(&image);
  // Also where the text as a whole is read from the left.
  for (const QString text : {"שלום xxx עולם", "林悦：שלום xxx עולם"}) {
    const int first = int(text.indexOf('x'));
    AttributedText withPictures(text, kFont);
    withPictures.style({first, 3}, [&](TextAttributes& attributes) { attributes.picture = picture; });
    const TextLayout layout(withPictures, {}, {kAny, kAny});
    drawn.clear();
    layout.draw(painter, {0, 0}, Qt::black);
    ASSERT_EQ(drawn.size(), 3U);
    double end = layout.caretRect({first}).left();
    for (const QRectF& box : drawn) {
      EXPECT_NEAR(box.right(), end, 0.1) << text.toStdString();
      end = box.left();
    }
    EXPECT_NEAR(layout.caretRect({first + 3}).left(), end, 0.1) << text.toStdString();
  }
}

TEST(TextLayout, QuotesAreNarrowInWesternTextAndWideInChinese) {
  const auto width = [](const QString& text) { return layOut(text, kAny).size().width(); };
  EXPECT_EQ(width("it’s “fine”"), width("it's \"fine\""));
  EXPECT_GT(width("他说“好”"), width("他说\"好\""));
}

TEST(TextLayout, ASequenceOfEmojiIsOnePicture) {
  for (const QString text : {"🏳️‍🌈", "❤️‍🔥", "👨‍👩‍👧", "1️⃣"}) {
    EXPECT_NEAR(layOut(text, kAny).size().width(), layOut("😀", kAny).size().width(), 0.5)
        << text.toStdString();
  }
}
