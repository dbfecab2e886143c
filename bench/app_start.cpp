#include "harness/bar.h"
#include "harness/first_paint.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

namespace {

const Bar start{"app.start", 2.6,
                [] {
                  static const QTemporaryDir home;
                  return startToFirstPaint("login_screen", {home.path()}).seconds;
                },
                [] { return startToFirstPaint("empty_window").seconds; }};

// Of somebody who is signed in and has 100,000 messages.
Start startToConversations() {
  static const QTemporaryDir home;
  static const bool isFilled =
      QProcess::execute(QCoreApplication::applicationDirPath() + "/conversation_list",
                        {home.path(), "100000"}) == 0;
  if (!isFilled) fail("there are no messages");
  return startToFirstPaint("conversation_list", {home.path()});
}

const Bar conversations{"app.start_to_conversations", 3.1, [] { return startToConversations().seconds; },
                        [] { return startToFirstPaint("empty_window").seconds; }};
const Bar memory{"app.memory_with_conversations",
                 1,
                 [] { return startToConversations().megabytes; },
                 [] { return 70.0; },
                 "MB",
                 3};

}  // namespace
