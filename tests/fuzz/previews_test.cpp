#include "files/preview/document_screen.h"
#include "files/preview/long_text_view.h"
#include "files/preview/pdf_pages_view.h"
#include "files/preview/text_decoding.h"
#include "platform/base/files.h"
#include "platform/device/pdf/pdf_document.h"
#include "support/fuzzer.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

QByteArray pdfOf(const QByteArray& firstPaper, const QByteArray& secondPaper, int toldPages) {
  const QByteArray page = "<</Type/Page/Parent 2 0 R/Contents 5 0 R/Resources<</Font<</F 6 0 R>>>>";
  const QByteArrayList objects{
      "<</Type/Catalog/Pages 2 0 R>>",
      "<</Type/Pages/Kids[3 0 R 4 0 R]/Count " + QByteArray::number(toldPages) + ">>",
      page + firstPaper + ">>",
      page + secondPaper + ">>",
      "<</Length 52>>stream\n1 0 0 rg 9 9 50 50 re f BT /F 9 Tf 70 9 Td (a) Tj ET\nendstream",
      "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"};
  QByteArray bytes = "%PDF-1.4\n";
  for (int index = 0; index < objects.size(); ++index) {
    bytes += QByteArray::number(index + 1) + " 0 obj" + objects[index] + "\nendobj\n";
  }
  return bytes + "trailer<</Root 1 0 R>>\n%%EOF\n";
}

struct AnyDocument : testing::Test {
  // Null when it says that the file can't be shown.
  template <class Content>
  Content* preview(const QString& name, const QByteArray& bytes) {
    if (QFile file(folder.filePath(name)); file.open(QIODevice::WriteOnly)) file.write(bytes);
    screen = std::make_shared<DocumentScreen>(qxrPreviewItem(folder.filePath(name)));
    phone.show(screen);
    phone.settle();
    auto* content = dynamic_cast<Content*>(screen->view()->subviews().at(0).get());
    EXPECT_NE(content != nullptr, phone.shows("无法预览这个文件"));
    return content;
  }
  void lookAt(ScrollView& content, double part) {
    ASSERT_TRUE(std::isfinite(content.contentSize().height()));
    content.setContentOffset({0, std::max(0.0, content.contentSize().height() - content.height()) * part});
    phone.settle();
    phone.picture(1);
  }

  ScreenDriver phone;
  QTemporaryDir folder;
  std::shared_ptr<DocumentScreen> screen;
  Fuzzer fuzzer;
};

}  // namespace

TEST_F(AnyDocument, IsAPdfWithPagesOfABearableSizeOrSaysThatItIsNone) {
  const auto number = [&](int usually) {
    return fuzzer.oneIn(4)
               ? fuzzer.oneOf<QByteArray>({"0", "-1", "1", "0.0001", "0.00000000000000000001", "14400",
                                           "2147483647", "99999999999999999999999999999.0"})
               : QByteArray::number(usually);
  };
  const auto paper = [&]() -> QByteArray {
    const QByteArray width = number(200), height = number(100);
    return "/MediaBox[0 0 " + width + ' ' + height + "]/Rotate " + number(90);
  };
  auto* strip = preview<PdfPagesView>("a.pdf", pdfOf("/MediaBox[0 0 0.0001 14400]", "/MediaBox[0 0 9 9]", 2));
  ASSERT_TRUE(strip);
  EXPECT_LT(strip->contentSize().height(), 17'000);

  int understood = 0;
  for (int round = Fuzzer::rounds(16); round > 0 && !HasFailure(); --round) {
    const QByteArray first = paper(), second = paper();
    QByteArray bytes = pdfOf(first, second, fuzzer.oneOf({2, 2, 2, 0, 1, 5000}));
    if (fuzzer.oneIn(2))
      bytes = fuzzer.damaged(bytes, {"<<", ">>", "[", " 2 0 R", "/Encrypt", "/UserUnit 9", "-"});
    SCOPED_TRACE(bytes.toPercentEncoding(" /<>[]()").data());
    auto* pages = preview<PdfPagesView>("a.pdf", bytes);
    if (!pages) continue;
    ++understood;
    lookAt(*pages, 0);
    if (fuzzer.oneIn(3)) pages->setZoomScale(4, false);
    lookAt(*pages, fuzzer.oneOf({0.5, 1.0}));
    EXPECT_LE(PdfDocument::open(folder.filePath("a.pdf"))->render(0, 300).sizeInBytes(), 65'000'000);
  }
  EXPECT_GT(understood, 3);
}

TEST_F(AnyDocument, IsATextThatCanBeReadToItsEnd) {
  const QStringList words{"会议纪要。",      "quarterly report ",   "\n", "\r", "𠀀",
                          QString(399, 'x'), QString(30, u'\u200b')};
  const QByteArrayList marks{"\xff\xfe",         "\xfe\xff",         "\xef\xbb\xbf",
                             "\xd6\xd0\xce\xc4", "\x95\x32\x82\x36", "\x80"};
  for (int round = Fuzzer::rounds(40); round > 0 && !HasFailure(); --round) {
    const QString text = fuzzer.text(words).left(3000);
    const QByteArray units(reinterpret_cast<const char*>(text.utf16()), text.size() * 2);
    const QByteArray bytes =
        fuzzer
            .damaged(
                fuzzer.oneOf<QByteArray>({text.toUtf8(), units, marks[0] + units, marks[3].repeated(300)}),
                marks)
            .left(6000);
    SCOPED_TRACE(bytes.left(200).toHex().data());
    const QString readable = text_decoding::readable(bytes);
    EXPECT_TRUE(readable.isValidUtf16() && !readable.contains('\r') && readable.size() <= bytes.size());
    EXPECT_TRUE(text_decoding::readable(bytes, false).isValidUtf16());

    auto* view = preview<LongTextView>(fuzzer.oneOf({"a.txt", "a.log"}), bytes);
    ASSERT_TRUE(view);
    // Its length is a guess until the end has been seen.
    for (double height = -1;
         std::exchange(height, view->contentSize().height()) != view->contentSize().height();) {
      lookAt(*view, 1);
    }
    EXPECT_LT(view->subviews().size(), 30u);
  }
}
