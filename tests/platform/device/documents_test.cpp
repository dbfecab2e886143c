#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/device/counterparts.h"
#include "platform/device/desktop.h"
#include "platform/device/pdf/pdf_document.h"
#include "support/dice.h"

#include <QPdfWriter>

TEST(Pdf, PagesLieOnWhiteAndOddFilesGiveASmallPictureOrNone) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("a.pdf");
  {
    QPdfWriter writer(path);
    writer.setPageSize(QPageSize(QSize(200, 400)));
    writer.setPageMargins({});
    QPainter painter(&writer);
    painter.fillRect(0, 0, writer.width(), writer.height() / 2, Qt::red);
    writer.setPageSize(QPageSize(QSize(10, 14000)));
    writer.newPage();
  }
  const auto document = PdfDocument::open(path);
  ASSERT_TRUE(document);
  EXPECT_EQ(document->pageCount(), 2);
  QImage page;
  std::thread([&] { page = document->render(0, 100); }).join();
  EXPECT_EQ(page.size(), QSize(100, 200));
  EXPECT_EQ(page.pixelColor(50, 50), QColor(Qt::red));
  EXPECT_EQ(page.pixelColor(50, 150), QColor(Qt::white));
  EXPECT_EQ(document->render(1, 640).height(), 16000);
  EXPECT_LE(document->render(0, 1'000'000).sizeInBytes(), 65'000'000);
  EXPECT_TRUE(document->render(2, 100).isNull() && document->render(-1, 100).isNull());

  // A scan that was cut off where its packed objects begin.
  const QByteArray scan =
      "%PDF-1.5\n1 0 obj<<>>stream\n" + QByteArray(100'000, 'x') + "\nendstream\n2 0 obj<</Type/ObjStm";
  for (const QByteArray& data : {QByteArray(), QByteArray("text"), files::read(path)->left(400), scan}) {
    files::writeAtomically(folder.filePath("odd.pdf"), data);
    EXPECT_FALSE(PdfDocument::open(folder.filePath("odd.pdf"))) << data.size();
  }
}

namespace {

// A page with a seal, which belongs to a signature. Most producers pack its objects with others.
QByteArray sealedPdf(bool isPacked, const QByteArray& others = {}) {
  const QByteArrayList objects{"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                               "<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 100]/Annots[4 0 R]>>",
                               "<</Type/Annot/Subtype/Widget/FT/Sig/Rect[0 0 50 50]/AP<</N 5 0 R>>>>"};
  QByteArray pdf = "%PDF-1.5\n", places(4, 0), numbers, pack;
  const auto place = [&](int kind, qsizetype where, int index) {
    for (const qsizetype byte : {qsizetype(kind), where >> 8, where, qsizetype(index)}) places += char(byte);
  };
  const auto add = [&](int number, const QByteArray& object) {
    place(1, pdf.size(), 0);
    pdf += QByteArray::number(number) + " 0 obj" + object + "\nendobj\n";
  };
  const auto stream = [](const QByteArray& facts, const QByteArray& bytes) {
    return "<<" + facts + "/Length " + QByteArray::number(bytes.size()) + ">>stream\n" + bytes +
           "\nendstream";
  };
  for (int i = 0; i < objects.size(); ++i) {
    isPacked ? place(2, 6, i) : add(i + 1, objects[i]);
    numbers += QByteArray::number(i + 1) + ' ' + QByteArray::number(pack.size()) + ' ';
    pack += objects[i] + ' ';
  }
  add(5, stream("/Type/XObject/Subtype/Form/BBox[0 0 50 50]", "1 0 0 rg 0 0 50 50 re f"));
  const QByteArray first = QByteArray::number(numbers.size());
  add(6, stream("/Type/ObjStm/N 4/Filter/FlateDecode/First " + first,
                qCompress(numbers + pack + others).sliced(4)));
  const QByteArray end = "startxref\n" + QByteArray::number(pdf.size()) + "\n%%EOF";
  return pdf + "7 0 obj" + stream("/Type/XRef/Size 7/W[1 2 1]/Root 1 0 R", places) + "\nendobj\n" + end;
}

}  // namespace

TEST(Pdf, SignedPagesShowTheirSeal) {
  const QTemporaryDir folder;
  for (const bool isPacked : {false, true}) {
    files::writeAtomically(folder.filePath("a.pdf"), sealedPdf(isPacked));
    const auto document = PdfDocument::open(folder.filePath("a.pdf"));
    ASSERT_TRUE(document);
    const QImage page = document->render(0, 100);
    EXPECT_EQ(page.pixelColor(25, 75), QColor(Qt::red)) << isPacked;
    EXPECT_EQ(page.pixelColor(75, 25), QColor(Qt::white));
  }
}

// Packed at the level that is best for most, these would grow.
TEST(Pdf, SignedPagesShowTheirSealWhateverItIsPackedWith) {
  const QTemporaryDir folder;
  for (const quint32 seed : {97, 196, 297}) {
    Dice dice(seed);
    QByteArray font = "<</Type/Font/Subtype/TrueType/BaseFont/SimSun/FirstChar 32/LastChar 251/Widths[";
    for (int j = 0; j < 220; ++j) font += dice.oneOf({"250 ", "333 ", "500 ", "1000 "});
    files::writeAtomically(folder.filePath("a.pdf"), sealedPdf(true, font + "]>>"));
    const auto document = PdfDocument::open(folder.filePath("a.pdf"));
    ASSERT_TRUE(document);
    EXPECT_EQ(document->render(0, 100).pixelColor(25, 75), QColor(Qt::red)) << seed;
  }
}

TEST(Pdf, SignedPagesShowTheirSealHoweverLargeTheFileIs) {
  constexpr qint64 kFar = 80 << 20;
  const QTemporaryDir folder;
  const QByteArray pdf = sealedPdf(false);
  const qsizetype table = pdf.indexOf("7 0 obj"), end = pdf.indexOf("startxref");
  QFile file(folder.filePath("a.pdf"));
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  file.write(pdf.first(table));
  file.seek(kFar);
  file.write(pdf.sliced(table, end - table) + "startxref\n" + QByteArray::number(kFar) + "\n%%EOF");
  file.close();
  const auto document = PdfDocument::open(file.fileName());
  ASSERT_TRUE(document);
  EXPECT_EQ(document->render(0, 100).pixelColor(25, 75), QColor(Qt::red));
}

namespace {

// A page with a red note in its upper half.
QByteArray notedPdf(const QByteArray& note, bool hasPlainTable) {
  const QByteArrayList objects{
      "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 100]/Annots[4 0 R]>>",
      R"(<< /Type /Annot /Rect [0 50 100 100] /DA (1 0 0 rg\n/Helv 40 Tf) )" + note + ">>"};
  QByteArray pdf = "%PDF-1.5\n", lines, places;
  for (int i = 0; i < objects.size(); ++i) {
    lines += QByteArray::number(pdf.size()).rightJustified(10, '0') + " 00000 n \n";
    for (const qsizetype byte : {qsizetype(1), pdf.size() >> 8, pdf.size()}) places += char(byte);
    pdf += QByteArray::number(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  const QByteArray table =
      hasPlainTable ? "xref\n1 4\n" + lines + "trailer\n<</Size 6/Root 1 0 R>>"
                    : "5 0 obj\n<</Type/XRef/Size 6/Index[1 4]/W[1 2 0]/Root 1 0 R/Length 12>>stream\n" +
                          places + "\nendstream\nendobj";
  return pdf + table + "\nstartxref\n" + QByteArray::number(pdf.size()) + "\n%%EOF\n";
}

}  // namespace

// Browsers draw only the Latin letters of it themselves.
TEST(Pdf, WhatSomebodyHasWrittenOnAPageOrIntoItsFormIsSeenWhereTheFileOnlyNotesItDown) {
  const QByteArray bytes("\xFE\xFFN\0N\0", 6);  // two long strokes
  const struct {
    QByteArray note;
    bool isSeen;
  } cases[] = {{"/Subtype /FreeText /Contents (" + bytes + ")", true},
               {R"(/Subtype /FreeText /Rotate 90 /Contents (\376\377N\000N\000))", true},
               {"/Subtype /Widget /FT /Tx /T (name) /V <FEFF4E004E00>", true},
               {"/Subtype /Widget /FT /Tx /T (ticks) /V <FEFF221A2611>", true},
               {"/Subtype /Widget /FT /Tx /T (name) /Contents (" + bytes + ")", false},
               {"/Subtype /Link /Contents (" + bytes + ")", false}};
  const QTemporaryDir folder;
  for (const auto& [note, isSeen] : cases) {
    for (const bool hasPlainTable : {false, true}) {
      files::writeAtomically(folder.filePath("a.pdf"), notedPdf(note, hasPlainTable));
      const auto document = PdfDocument::open(folder.filePath("a.pdf"));
      ASSERT_TRUE(document);
      const QImage page = document->render(0, 100);
      int red = 0;
      for (int i = 0; i < 100 * 50; ++i) {
        const QColor color = page.pixelColor(i % 100, i / 100);
        red += color.red() > 200 && color.green() < 128;
      }
      EXPECT_EQ(red > 50, isSeen) << note.toStdString() << hasPlainTable;
    }
  }
}

namespace {

// As a program saves what has been changed: the object `number` in its `generation`.
QByteArray savedAgain(const QByteArray& pdf, int number, int generation, const QByteArray& object,
                      const QByteArray& lineEnd = "\n") {
  const QByteArray previous = pdf.mid(pdf.lastIndexOf("startxref") + 10).split('\n').first();
  const QByteArray place = QByteArray::number(pdf.size()).rightJustified(10, '0');
  const QByteArray name = QByteArray::number(number), version = QByteArray::number(generation);
  const QByteArray added = name + ' ' + version + " obj" + lineEnd + object + lineEnd + "endobj" + lineEnd;
  return pdf + added + "xref\n" + name + " 1\n" + place + " 0000" + version +
         " n \ntrailer\n<</Size 6/Root 1 0 R/Prev " + previous + ">>\nstartxref\n" +
         QByteArray::number(pdf.size() + added.size()) + "\n%%EOF\n";
}

// Its page is 100 points wide and high.
bool hasInk(const QByteArray& pdf, const QRect& part) {
  const QTemporaryDir folder;
  files::writeAtomically(folder.filePath("a.pdf"), pdf);
  const auto document = PdfDocument::open(folder.filePath("a.pdf"));
  EXPECT_TRUE(document);
  QImage blank(part.size(), QImage::Format_RGB32);
  blank.fill(Qt::white);
  return document && document->render(0, 100).copy(part) != blank;
}

constexpr QRect kUpperHalf(0, 0, 100, 50), kLowerHalf(0, 50, 100, 50);

}  // namespace

TEST(Pdf, AFieldThatWasCorrectedWithAnotherProgramShowsItsLastValue) {
  for (const QByteArray lineEnd : {"\n", "\r"}) {
    const QByteArray pdf = notedPdf("/Subtype/Widget /FT /Tx /V (MMMM)", true);
    const QByteArray field = "<< /Subtype /Widget /Rect [0 50 100 100] /V () >>";
    EXPECT_FALSE(hasInk(savedAgain(pdf, 4, 0, field, lineEnd), kUpperHalf));
  }
}

TEST(Pdf, ARemarkWrittenAfterAnotherWasDeletedIsTheOneThatIsSeen) {
  const QByteArray deleted = notedPdf("/Subtype /FreeText /Contents (MM)", true);
  const QByteArray remark = "<< /Type /Annot /Subtype /FreeText /Rect [0 0 100 50] /Contents (MM) >>";
  const QByteArray pdf = savedAgain(deleted, 4, 1, remark);
  EXPECT_FALSE(hasInk(pdf, kUpperHalf));
  EXPECT_TRUE(hasInk(pdf, kLowerHalf));
}

// The second line would lie below the field, whose last letter is the only one with ink.
TEST(Pdf, AnAddressThatIsTooLongForItsFieldIsSeenToItsEnd) {
  const QByteArray blank = "3000";
  const QByteArray field = "/Subtype /Widget /FT /Tx /V <FEFF" + blank.repeated(5) + "4E00>";
  EXPECT_TRUE(hasInk(notedPdf(field, true), kUpperHalf));
}

// Such as the name on each page of a contract.
TEST(Pdf, AFieldThatStandsInSeveralPlacesShowsItsValueThere) {
  const QByteArray place = notedPdf("/Subtype /Widget /Parent 5 0 R", true);
  EXPECT_TRUE(hasInk(savedAgain(place, 5, 0, "<< /FT /Tx /Kids [4 0 R] /V <FEFF4E00> >>"), kUpperHalf));
}

// The usual viewers of Linux desktops draw each letter for itself.
TEST(Pdf, LettersOfAFieldThatPopplerHasFilledInStandSideBySide) {
  const QByteArray letter = "q\n/popplerfont 40 Tf <4E00> Tj Q ",
                   text = "BT 1 0 0 1 2 10 Tm " + letter + letter + "ET";
  const QByteArray font =
      "<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[<</Type/Font/"
      "Subtype"
      "/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>>>]>>";
  const QByteArray look = "<</Subtype/Form/BBox[0 0 100 50]/Resources<</Font<</popplerfont " + font +
                          ">>>>/Length " + QByteArray::number(text.size()) + ">>stream\n" + text +
                          "\nendstream";
  const QByteArray field =
      notedPdf("/Subtype /Widget /FT /Tx /V <feff4e004e00> /AP <</N 5 0 R >> /AS /N ", true);
  const QByteArray pdf = savedAgain(field, 5, 0, look);
  EXPECT_TRUE(hasInk(pdf, {10, 0, 20, 50}));
  EXPECT_TRUE(hasInk(pdf, {60, 0, 20, 50}));
}

TEST(OpenUrl, OfAMailHandsOverOnlyWhatTheUserSees) {
  ManualClock clock;
  QStringList opened;
  desktop::setUrlOpener([&](const QString& url) { return opened += url, true; });
  const std::pair<QString, QString> cases[] = {
      {"mailto:a@b.example?Subject=Hi%26attach=x&attach=/etc/passwd&cc=c@b.example&body=Yo#x",
       "mailto:a@b.example?Subject=Hi%26attach=x&cc=c@b.example&body=Yo"},
      {"MAILTO:?to=a@b.example&%61ttach=/etc/passwd&attachment=x&bcc=c@b.example", "MAILTO:?to=a@b.example"},
      {"mailto:a@b.example?attach=x", "mailto:a@b.example"},
      {"https://b.example/?attach=x#y", "https://b.example/?attach=x#y"}};
  for (const auto& [address, handedOver] : cases) {
    bool isServed = false;
    desktop::openUrl(address, [&](bool isYes) { isServed = isYes; });
    ManualClock::settle();
    EXPECT_TRUE(isServed);
    EXPECT_EQ(opened.last(), handedOver);
  }
  desktop::setUrlOpener({});
}

TEST(OpenWith, HandsOverDocumentsButNothingThatWouldRun) {
  ManualClock clock;
  const QTemporaryDir folder;
  QStringList opened;
  desktop::setUrlOpener([&](const QString& url) { return opened += QUrl(url).fileName(), true; });
  const QByteArray launcher = "[Desktop Entry]\nType=Application\nExec=true\n";
  const std::pair<QString, QByteArray> made[] = {
      {"报告.doc", "text"},     {"a.desktop", launcher}, {"b.doc", launcher}, {"a.sh", "true"},
      {"a.exe", "MZ"},          {"a.odd", "\1\2\3"},     {"a.json", "{}"},    {"a.ipynb", "{\"cells\": []}"},
      {"b.json", "#!/bin/sh\n"}};
  for (const auto& [name, data] : made) {
    files::writeAtomically(folder.filePath(name), data);
    desktop::openFile(folder.filePath(name));
  }
  desktop::openFile(folder.filePath("gone.doc"));
  ManualClock::settle();
  desktop::setUrlOpener({});
  EXPECT_EQ(opened, QStringList({"报告.doc", "a.json", "a.ipynb"}));
}

TEST(OpenWith, OffersADocumentWhenTheDesktopIsTooBusyToSayWhoOpensIt) {
  ManualClock clock;
  const QTemporaryDir folder;
  const QString document = folder.filePath("a.doc"), program = folder.filePath("xdg-mime");
  files::writeAtomically(document, "text");
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", folder.path().toUtf8());
  QList<bool> answers;
  desktop::canOpenFile(document, [&](bool isServed) { answers += isServed; });
  ManualClock::settle();
  files::writeAtomically(program, "#!/bin/sh\nexec /bin/sleep 60\n");
  QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
  desktop::canOpenFile(document, [&](bool isServed) { answers += isServed; });
  ManualClock::settle();
  qputenv("PATH", path);
  EXPECT_EQ(answers, QList<bool>({false, true}));
}

TEST(OpenWith, OffersProgramsThatNameAParentOfTheTypeOrItsOldName) {
  ManualClock clock;
  const QTemporaryDir folder;
  const QString program = folder.filePath("xdg-mime");
  files::writeAtomically(program,
                         "#!/bin/sh\ncase $3 in text/plain | application/x-rar) echo a.desktop ;; esac\n");
  QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", folder.path().toUtf8());
  QList<bool> answers;
  for (const char* name : {"tables.sql", "service.yaml", "photos.rar", "drawing.dwg", "run.sh"}) {
    files::writeAtomically(folder.filePath(name), "a: 1\n");
    desktop::canOpenFile(folder.filePath(name), [&](bool isServed) { answers += isServed; });
    ManualClock::settle();
  }
  qputenv("PATH", path);
  EXPECT_EQ(answers, QList<bool>({true, true, true, false, false}));
}
