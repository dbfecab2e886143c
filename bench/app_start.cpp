#include "harness/bar.h"
#include "harness/first_paint.h"

#include <QTemporaryDir>

namespace {

const Bar start{"app.start", 3,
                [] {
                  static const QTemporaryDir home;
                  return startToFirstPaint("login_screen", {home.path()}).seconds;
                },
                [] { return startToFirstPaint("empty_window").seconds; }};

}  // namespace
