#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/device/counterparts.h"
#include "platform/device/desktop.h"
#include "platform/device/pdf/pdf_document.h"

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

  for (const QByteArray& data : {QByteArray(), QByteArray("text"), files::read(path)->left(400)}) {
    files::writeAtomically(folder.filePath("odd.pdf"), data);
    EXPECT_FALSE(PdfDocument::open(folder.filePath("odd.pdf"))) << data.size();
  }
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
  const std::pair<QString, QByteArray> made[] = {{"报告.doc", "text"}, {"a.desktop", launcher},
                                                 {"b.doc", launcher},  {"a.sh", "true"},
                                                 {"a.exe", "MZ"},      {"a.odd", "\1\2\3"}};
  for (const auto& [name, data] : made) {
    files::writeAtomically(folder.filePath(name), data);
    desktop::openFile(folder.filePath(name));
  }
  desktop::openFile(folder.filePath("gone.doc"));
  ManualClock::settle();
  desktop::setUrlOpener({});
  EXPECT_EQ(opened, QStringList{"报告.doc"});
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

TEST(OpenWith, OffersATextEditorForTextsOfAllKinds) {
  ManualClock clock;
  const QTemporaryDir folder;
  const QString program = folder.filePath("xdg-mime");
  files::writeAtomically(program, "#!/bin/sh\n[ \"$3\" != text/plain ] || echo editor.desktop\n");
  QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", folder.path().toUtf8());
  QList<bool> answers;
  for (const char* name : {"tables.sql", "service.yaml", "drawing.dwg", "run.sh"}) {
    files::writeAtomically(folder.filePath(name), "a: 1\n");
    desktop::canOpenFile(folder.filePath(name), [&](bool isServed) { answers += isServed; });
    ManualClock::settle();
  }
  qputenv("PATH", path);
  EXPECT_EQ(answers, QList<bool>({true, true, false, false}));
}
