#include <gtest/gtest.h>

#include "platform/base/site_settings.h"
#include "support/test_home.h"

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <QApplication>

// Asked by the sanitizers. What the system's libraries for fonts, PDF and web pages keep is not ours, nor is
// what Qt leaves of a web request that is still on its way when the process ends.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libQt6Pdf\nleak:libQt6WebEngineCore\nleak:libQt6Network\nleak:libcrypto";
}

// The web engine waits for none of its own threads when the process ends.
extern "C" const char* __tsan_default_suppressions();
extern "C" const char* __tsan_default_suppressions() { return "thread:libQt6WebEngineCore"; }

namespace {

// Every test program has an application object, without a display, and a home of its own that goes with the
// process.
int run(int argc, char** argv) {
  if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  testing::InitGoogleTest(&argc, argv);
  TestHome home;
  // No test sees the user's own pictures.
  const SiteSettingsOverride site(SiteSetting{"photoLibraryFolder"}, home.path() + "/Pictures");
  // Nor does any reach the desktop that it is started from: a login would write over the user's own secrets.
  qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=" + home.path().toUtf8() + "/no-bus");
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  // Whatever link a test follows, no page is fetched from beyond this machine.
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--proxy-server=127.0.0.1:1");
  QApplication application(argc, argv);
  const int result = RUN_ALL_TESTS();
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // or they would count as leaks
  return result;
}

}  // namespace

int main(int argc, char** argv) {
  const int result = run(argc, argv);
  // The sanitizers report at the usual end. Else a test program ends as the client does: threads of the web
  // engine still run, and the destructors of statics would take away what they use.
#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)
  std::fflush(nullptr);
  std::quick_exit(result);
#endif
  return result;
}
