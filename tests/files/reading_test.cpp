#include "files/codes/result/contact_draft.h"
#include "files/codes/result/scan_result.h"
#include "files/folder/local_files.h"
#include "files/preview/long_text_view.h"
#include "files/preview/pdf_pages_view.h"
#include "files/preview/qxr_preview_item.h"
#include "files/preview/text_decoding.h"
#include "files/storage/clean_up.h"
#include "files/storage/deal_traffic_controller.h"
#include "files/storage/detail_label_view.h"
#include "platform/device/pdf/pdf_document.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/screen.h"
#include "support/file_server_disk.h"
#include "support/screen_driver.h"
#include "support/test_home.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <algorithm>
#include <QDir>
#include <QRandomGenerator>

TEST(TextFiles, AreReadInTheirEncodingAlsoWhenCutInsideACharacter) {
  const std::pair<const char*, QString> cases[] = {
      {"e4b8ade69687", "中文"},      {"efbbbfe4b8ad", "中"},
      {"d6d0cec4", "中文"},          {"fffe2d4e8765", "中文"},
      {"feff4e2d6587", "中文"},      {"610062002d4e6300", "ab中c"},
      {"006100624e2d0063", "ab中c"}, {"d6d095328236", "中𠀀"},
      {"610d0a620d63", "a\nb\nc"},   {"", ""},
      {"61812062", "a\uFFFD b"}};
  for (const auto& [hex, text] : cases)
    EXPECT_EQ(text_decoding::readable(QByteArray::fromHex(hex)), text) << hex;
  // One that has been cut to fit a column leaves the others as they are.
  EXPECT_EQ(text_decoding::readable(QByteArray::fromHex("babcd6ddd4c6c9bcbf200ab9abcbbe")),
            "杭州云杉\uFFFD \n公司");
  EXPECT_EQ(text_decoding::readable(QByteArray::fromHex("e69dade5b79ee4200ae585ace58fb8")),
            "杭州\uFFFD \n公司");
  EXPECT_EQ(text_decoding::readable(QByteArray::fromHex("fffe2d4e3dd82000"
                                                        "87650a")),
            "中\uFFFD 文\uFFFD");
  EXPECT_EQ(text_decoding::readable(QByteArray::fromHex("e4b8ade6"), false), "中");
  EXPECT_EQ(text_decoding::readable(QByteArray::fromHex("d6d0cec4d6"), false), "中文");
  // Some devices end what they log with a zero.
  const QByteArray log = QByteArray("12:00 水泵 running, 21 C\0\n", 28).repeated(1000);
  EXPECT_EQ(text_decoding::readable(log), QString::fromUtf8(log));
  EXPECT_EQ(text_decoding::readable(QByteArray(log).replace("水泵", "\xcb\xae\xb1\xc3")),
            QString::fromUtf8(log));
}

TEST(TextFiles, ATxtIsServedFromOneCopyInUtf16) {
  const TestHome home;
  const auto item = [&](const char* name, const char* hex) {
    files::writeAtomically(home.path() + name, QByteArray::fromHex(hex));
    return qxrPreviewItem(home.path() + name);
  };
  qxrPreviewItem text = item("/甲.TXT", "d6d0");
  const QString copy = text.previewItemURL();
  EXPECT_EQ(files::read(copy)->toHex(), "fffe2d4e");
  files::deleteFile(text.path());
  EXPECT_EQ(text.previewItemURL(), copy);
  EXPECT_EQ(item("/乙.txt.bak", "d6d0").previewItemURL(), home.path() + "/乙.txt.bak");
  EXPECT_EQ(item("/丙.txt", "618120").previewItemURL(), home.path() + "/丙.txt");
}

TEST(TextFiles, ALongOneIsShownWholeWithoutGapsOrOverlaps) {
  const QStringList words{"会议纪要", "。", "quarterly ", "report ", "\n", "\n\n", "😀", QString(450, 'x')};
  QRandomGenerator random(7);
  QString text;
  while (text.size() < 9000) text += words[random.bounded(100) ? random.bounded(7) : 7];
  ScreenDriver phone;
  const auto view = std::make_shared<LongTextView>(QRectF(0, 0, 320, 500));
  phone.show(view);
  view->setText(text + "终");
  std::map<double, std::pair<QString, double>> pieces;
  for (double y = 0; y == 0 || y < view->contentSize().height(); y += 300) {
    view->setContentOffset({0, y});
    view->layoutIfNeeded();
    EXPECT_LT(view->subviews().size(), 8u);
    for (const auto& piece : view->subviews()) {
      if (const auto label = std::dynamic_pointer_cast<Label>(piece)) {
        pieces[label->frame().top()] = {label->text(), label->frame().bottom()};
      }
    }
  }
  QString shown;
  double bottom = pieces.begin()->first;
  for (const auto& [top, piece] : pieces) {
    EXPECT_NEAR(top, bottom, 1);
    shown += piece.first;
    bottom = piece.second;
  }
  EXPECT_EQ(shown.remove('\n'), text.remove('\n') + "终");
}

namespace {

struct Sheet : PdfDocument {
  explicit Sheet(const QSizeF& paper = {595, 842}) : paper(paper) {}
  int pageCount() const override { return 1; }
  QSizeF pageSize(int) const override { return paper; }
  QImage render(int, int width) const override {
    drawn = width;
    return {width, width, QImage::Format_RGB32};
  }
  const QSizeF paper;
  mutable int drawn = 0;
};

}  // namespace

TEST(PdfPages, AreDrawnAsSharpAsTheWindowShowsThem) {
  ScreenDriver phone;
  Screen window;
  const auto sheet = std::make_shared<Sheet>();
  const auto pages = PdfPagesView::make({0, 0, 320, 500}, sheet, {sheet->pageSize(0)});
  phone.show(pages);
  for (const int zoom : {2, 3, 4}) {
    window.resize(320 * zoom, 568 * zoom);
    phone.picture();
    phone.advance(0.1);
    EXPECT_TRUE(pages->isDrawn());
    EXPECT_EQ(sheet->drawn, 308 * zoom);
  }
  phone.doubleTap({160, 250});
  phone.advance(1);
  EXPECT_EQ(sheet->drawn, 308 * 4 * 2.5) << "small print can be read when it is enlarged";
}

TEST(PdfPages, APlanIsEnlargedUntilItsFiguresCanBeRead) {
  ScreenDriver phone;
  const auto plan = std::make_shared<Sheet>(QSizeF(2384, 1684));
  const auto pages = PdfPagesView::make({0, 0, 320, 500}, plan, {plan->paper});
  phone.show(pages);
  pages->setZoomScale(100, false);
  phone.advance(0.1);
  EXPECT_GE(pages->contentSize().width(), 2 * plan->paper.width());
  EXPECT_GE(plan->drawn, 1.9 * plan->paper.width());
}

TEST(PdfPages, CountFromTheFirstToTheLastAlsoWhenSeveralAreInView) {
  ScreenDriver phone;
  const auto pages = PdfPagesView::make({0, 0, 320, 500}, std::make_shared<Sheet>(), {5, {842, 595}});
  QList<int> seen;
  pages->didTurnToPage = [&](int page) {
    if (!seen.contains(page)) seen.append(page);
  };
  phone.show(pages);
  phone.advance(0.1);
  EXPECT_EQ(seen, QList{1});
  for (int i = 0; i < 40; ++i) {
    phone.wheel({160, 250}, {0, -20});
    phone.advance(0.1);
  }
  EXPECT_EQ(seen, (QList{1, 2, 3, 4, 5}));
}

TEST(TextFiles, TheEndOfAVeryLongOneIsReachedWithoutHoldingTheWindow) {
  ScreenDriver phone;
  const auto view = std::make_shared<LongTextView>(QRectF(0, 0, 320, 500));
  phone.show(view);
  view->setText(QString("一行\n").repeated(100'000));
  view->layoutIfNeeded();
  view->setContentOffset({0, view->contentSize().height() - 500});
  const auto showsText = [&] {
    return std::ranges::any_of(view->subviews(), [](const auto& piece) {
      return std::dynamic_pointer_cast<Label>(piece) != nullptr;
    });
  };
  view->layoutIfNeeded();
  EXPECT_FALSE(showsText());
  phone.advance(1);
  EXPECT_TRUE(showsText());
}

TEST(TextFiles, TheEndKeyLeadsToTheLastLineHoweverShortTheLinesBecome) {
  ScreenDriver phone;
  const auto view = std::make_shared<LongTextView>(QRectF(0, 0, 320, 500));
  phone.show(view);
  view->setText(QString("水泵通讯超时，正在重新连接服务器，请检查网络线路与电源\n").repeated(1000) +
                QString("正常\n").repeated(5000) + "终");
  phone.advance(1);
  view->walk(Qt::Key_End);
  phone.advance(2);
  EXPECT_TRUE(std::ranges::any_of(view->subviews(), [](const auto& piece) {
    const auto label = std::dynamic_pointer_cast<Label>(piece);
    return label && label->text().endsWith("终");
  }));
  EXPECT_EQ(view->contentOffset().y(), view->contentSize().height() - 500);

  view->walk(Qt::Key_Home);
  phone.advance(2);
  EXPECT_EQ(view->contentOffset().y(), 0);
}

TEST(ScanResults, TheFirstRuleThatFitsTellsTheKind) {
  using enum ScanResult::Kind;
  const std::tuple<QString, ScanResult::Kind, QString> cases[] = {{"\n\t TEL:1", kText, " TEL:1"},
                                                                  {"\r\nTel:0571;", kTelephone, "0571"},
                                                                  {"\n\x01", kText, {}},
                                                                  {"HTTPS://a.example", kWebAddress, {}},
                                                                  {"SMSTO:10086:查询:话费", kSms, {}},
                                                                  {"smsto:10086", kText, {}},
                                                                  {"MAIL:TO:a@b%;SUB:x", kMail, {}},
                                                                  {"matmsg:TO:a;SUB:x", kText, {}},
                                                                  {"MATMSG:SUB:x;TO:a", kText, {}},
                                                                  {"WIFI:", kWifi, {}},
                                                                  {"BEGIN:VCARD\nEND:VCARD", kCard, {}},
                                                                  {"BEGIN:VCARD\nEND:VCARD\r\n", kCard, {}},
                                                                  {"MECARD", kCard, {}}};
  for (const auto& [scanned, kind, text] : cases) {
    const ScanResult result = ScanResult::of(scanned);
    EXPECT_EQ(result.kind, kind) << qPrintable(scanned);
    EXPECT_EQ(result.text, text.isNull() ? scanned : text);
  }
  const auto mail = ScanResult::of("MAIL:TO:a@b%;%;c@d%;SUB:题%;TXT:文%;").mail().value();
  EXPECT_EQ(mail.recipients + QStringList({mail.subject, mail.body}),
            QStringList({"a@b", "c@d", "题%;", "文%;"}));
  EXPECT_FALSE(ScanResult::of("MATMSG:TO:a;SUB:x;TXT:y").mail());
  EXPECT_EQ(ScanResult::of("WIFI:S:旧;P:a:b;S:新;;").wifiField("S:"), "新");
  const auto wifi = ScanResult::of(R"(WIFI:S:三楼\;东;T:WPA;P:a\:b\\;c\d;;)");
  EXPECT_EQ(wifi.wifiField("S:") + ' ' + wifi.wifiField("P:"), R"(三楼;东 a:b\)") << "as phones write them";
}

TEST(ScanResults, ACardFillsAnEntryOfTheAddressBook) {
  const auto saved = [](const QString& card) {
    return QString(ContactDraft::ofLines(ScanResult::of(card).cardLines()).vCard()).split("\r\n").join('|');
  };
  EXPECT_EQ(saved("BEGIN:VCARD\r\nN:顾;清禾\r\nX:y\r\nTEL:1\r\nTEL:2\r\nORG:旧\r\nORG:青禾,设计\r\n"
                  "ADR:箱;室;文三路;杭州;浙江;310000;中国\r\nBDAY:19900203\r\nTIL:总监\r\nEND:VCARD"),
            "BEGIN:VCARD|VERSION:3.0|N:顾;清禾;;;|FN:顾清禾|ORG:青禾\\,设计|TITLE:总监|TEL;TYPE=IPHONE:1|"
            "TEL;TYPE=IPHONE:2|ADR;TYPE=HOME:;;文三路;杭州;浙江;310000;中国|BDAY:1990-02-03|END:VCARD|");
  // As most programs write them.
  EXPECT_EQ(
      saved(
          "BEGIN:VCARD\nVERSION:3.0\nN;CHARSET=UTF-8:顾;清禾;;;\nTEL;TYPE=CELL:+86 139\n"
          "TEL;TYPE=\"work,voice\";X=\"a:b\":0571;1\nitem1.EMAIL;TYPE=INTERNET:gu@qinghe.example\nEND:VCARD"),
      "BEGIN:VCARD|VERSION:3.0|N:顾;清禾;;;|FN:顾清禾|TEL;TYPE=IPHONE:+86 139|TEL;TYPE=IPHONE:0571\\;1|"
      "EMAIL;TYPE=WORK:gu@qinghe.example|END:VCARD|");
  EXPECT_EQ(saved("MECARD:N:顾清禾;URL:https\\://qinghe.example;ORG:Qinghe\\, Ltd.;NOTE:周一\\n周二;;"),
            "BEGIN:VCARD|VERSION:3.0|N:;顾清禾;;;|FN:顾清禾|ORG:Qinghe\\, Ltd.|"
            "URL;TYPE=HOME:https://qinghe.example|NOTE:周一 周二|END:VCARD|");
  // As phones of the first generation write them, in UTF-8 and in GBK.
  EXPECT_EQ(saved("BEGIN:VCARD\r\nN;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:=E9=A1=BE;=E6=B8=\r\n=85=E7=\r\n"
                  "=A6=BE;;;\r\nORG;ENCODING=quoted-printable:=C7=E0=BA=CC\r\nURL;X=1:a?b=\r\nEND:VCARD"),
            "BEGIN:VCARD|VERSION:3.0|N:顾;清禾;;;|FN:顾清禾|ORG:青禾|URL;TYPE=HOME:a?b=|END:VCARD|");
  EXPECT_EQ(saved("MECARD:N:顾清禾;ADR:文三路;BDAY:二月;NOTE:a\r\nTEL:9\\;;"),
            "BEGIN:VCARD|VERSION:3.0|N:;顾清禾;;;|FN:顾清禾|ADR;TYPE=HOME:;;文三路;;;;|NOTE:a\\nTEL:9\\\\|"
            "END:VCARD|");
}

TEST(ScanResults, NobodyReadsWhatPartsThePiecesOfACard) {
  EXPECT_EQ(CardLine::of("ADR;TYPE=WORK:;;文三路 90 号;杭州;;310000;中国\r").shownValue(),
            "文三路 90 号 杭州 310000 中国");
  EXPECT_EQ(ContactDraft::ofLines({"ORG:青禾设计;销售部"}).organisation, "青禾设计 销售部");
  EXPECT_EQ(CardLine::of("NOTE:周一;周二").shownValue(), "周一;周二");
}

TEST(LocalFiles, NoTitleLeavesItsFolderOrHidesThere) {
  const TestHome home;
  const QString folder = home.path() + "/music";
  files::createFolder(folder);
  const std::pair<QString, QString> cases[] = {
      {"A", "A.mp3"},      {"A", "A(0).mp3"},         {"A", "A(1).mp3"},      {"../x", "_x.mp3"},
      {"..", "music.mp3"}, {"AC/DC\n", "AC_DC_.mp3"}, {"%1 %2", "%1 %2.mp3"}, {QString(300, u'歌'), {}}};
  for (const auto& [title, name] : cases) {
    const QString path = local_files::freePath(folder, title, "mp3", "music");
    EXPECT_TRUE(files::writeAtomically(path, "x"));
    if (!name.isNull()) EXPECT_EQ(path, folder + '/' + name);
  }
  EXPECT_EQ(local_files::ofType(3, folder).size(), std::size(cases));
}

TEST(LocalFiles, OnlyWhatCanBeSentIsListed) {
  const TestHome home;
  const QString folder = home.path() + "/other";
  files::createFolder(folder + "/folder");
  for (const char* name : {"/file", "/own.tmp"}) files::writeAtomically(folder + name, "x");
  QFile::link(folder + "/file", folder + "/link");
  QFile::link(folder + "/nowhere", folder + "/dead link");
  ASSERT_EQ(mkfifo(QFile::encodeName(folder + "/pipe").constData(), 0600), 0);
  QStringList names;
  for (const auto& entry : local_files::ofType(DataUtil::kOther, folder)) names.append(entry.name);
  names.sort();
  EXPECT_EQ(names, QStringList({"file", "link", "own.tmp"}));
  for (const char* picture : {"/a.png", "/b.png.tmp"}) files::writeAtomically(home.path() + picture, "x");
  EXPECT_EQ(local_files::ofType(DataUtil::kPicture, home.path()).size(), 1u) << "the other is still coming";
}

TEST(LocalFiles, TheNewestStandsFirst) {
  const TestHome home;
  const QString folder = home.path() + "/other";
  files::createFolder(folder);
  files::writeAtomically(folder + "/a", "x");
  const double earlier = local_files::entriesOf(folder).at(0).created;
  double newest = earlier;
  while (newest <= earlier) {  // clocks of file systems are coarse
    files::writeAtomically(folder + "/b", "x");
    newest = std::ranges::max(local_files::entriesOf(folder), {}, &local_files::Entry::created).created;
  }
  EXPECT_EQ(local_files::ofType(DataUtil::kOther, folder).at(0).name, "b");
  // A file manager copies that, too.
  QFile copy(folder + "/b");
  ASSERT_TRUE(copy.open(QFile::ReadWrite) &&
              copy.setFileTime(QDateTime::fromSecsSinceEpoch(1e9), QFile::FileModificationTime));
  const FileServerDisk server;
  EXPECT_EQ(local_files::ofType(DataUtil::kOther, folder).at(0).name, "b");
}

TEST(LocalFiles, OneMadeAtTheCutOffStays) {
  const TestHome home;
  const QString folder = home.path() + "/image";
  files::createFolder(folder);
  files::writeAtomically(folder + "/a", "x");
  const double created = local_files::entriesOf(folder).at(0).created;
  EXPECT_TRUE(clean_up::deleteAllFilesAtPath(folder, created));
  EXPECT_TRUE(files::fileExist(folder + "/a"));
  EXPECT_TRUE(clean_up::deleteAllFilesAtPath(folder, created + 1));
  EXPECT_TRUE(QDir(folder).isEmpty());
}

TEST(TrafficFigures, HaveThreeUnits) {
  const std::pair<quint64, QString> cases[] = {
      {0, "0.00 B"}, {1023, "1023.00 B"}, {1536, "1.50 K"}, {1 << 20, "1.00 M"}, {5ULL << 30, "5120.00 M"}};
  for (const auto& [bytes, text] : cases) EXPECT_EQ(DealTrafficController::valueText(bytes), text);
}

TEST(DetailLabel, ColoursTheFirstPlaceOfAWordAndKeepsToItsLines) {
  ScreenDriver phone;
  const auto label = std::make_shared<DetailLabelView>();
  const Font font = Font::system(16);
  label->setText("12.50 K 12.50", font, Qt::black);
  label->setKeyWordTextArray({"M", "12.50"}, font, Qt::red);
  AttributedText expected("12.50 K 12.50", font, Qt::black);
  expected.style({0, 5}, [](TextAttributes& look) { look.color = Qt::red; });
  EXPECT_TRUE(label->attributedText() == expected);
  label->setFrame({0, 0, 70, 100});
  EXPECT_EQ(label->lineCount(), 1);
  label->setNumberOfLines(0);
  EXPECT_EQ(label->lineCount(), 2);
}
