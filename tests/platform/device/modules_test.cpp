#include "platform/device/modules.h"

#include "platform/base/files.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/counterparts.h"
#include "platform/device/film/film_player.h"
#include "platform/device/mail/mail.h"
#include "platform/device/pdf/pdf_document.h"
#include "platform/device/sound/audio_player.h"
#include "platform/device/sound/audio_recorder.h"
#include "platform/device/system_sound.h"
#include "platform/device/web/web_view.h"
#include "support/project_folders.h"

TEST(Modules, WithoutThemEverybodyGetsHisFailureOnce) {
  const QTemporaryDir folder;
  modules::setFolder(folder.path());
  const QString file = project_folders::source() + "/resources/sounds/msg.wav";
  system_sound::play("msg");
  EXPECT_FALSE(std::make_shared<AudioPlayer>(PcmSound())->play());
  EXPECT_FALSE(std::make_shared<AudioRecorder>(folder.filePath("a.caf"))->record(1));
  EXPECT_TRUE(qr_code::make("a").isNull());
  EXPECT_FALSE(PdfDocument::open(file));

  QStringList failures;
  FilmPlayer player;
  const auto filmEvents =
      std::make_shared<FilmPlayerDelegate>(FilmPlayerDelegate{.didFail = [&] { failures += "film"; }});
  player.delegate = filmEvents;
  player.open(file);
  const auto web = std::make_shared<WebView>();
  const auto webEvents = std::make_shared<WebViewDelegate>();
  webEvents->didFailLoad = [&](WebView&, const WebError&) { failures += "web"; };
  web->delegate = webEvents;
  web->loadHtml("text");
  mail::send({"a@b", "a@b"}, {"127.0.0.1"},
             [&](MailResult result) { failures += result == MailResult::kFailed ? "mail" : "?"; });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return failures.size() >= 3; }));
  failures.sort();
  EXPECT_EQ(failures, (QStringList{"film", "mail", "web"}));
  modules::setFolder({});
}

// A client runs for days, and opens its first web page long after the update.
TEST(Modules, AnUpdateLeavesARunningProgramItsOwn) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("libyarrowen_codes.so");
  ASSERT_TRUE(QFile::copy(project_folders::build() + "/lib/yarrowenw/libyarrowen_codes.so", path));
  modules::setFolder(folder.path());
  modules::hold();
  files::writeAtomically(path, "of another version");
  EXPECT_FALSE(qr_code::make("a").isNull());
  modules::setFolder({});
}

TEST(Modules, NoHeavyLibraryIsLoadedWithTheProgram) {
  const QByteArray libraries = outputOf("ldd", {QCoreApplication::applicationFilePath()});
  EXPECT_TRUE(libraries.contains("Qt6Gui"));
  for (const char* heavy : {"WebEngine", "Multimedia", "Qt6Pdf", "libav", "ZXing", "libcurl"}) {
    EXPECT_FALSE(libraries.contains(heavy)) << heavy;
  }
}
