#include "app/app_delegate.h"
#include "harness/first_paint.h"
#include "platform/base/folders.h"
#include "platform/views/tree/screen.h"

#include <QApplication>

// The client as it starts for somebody who has used it before and is signed out, up to the painted login
// screen. The argument is its home folder.
int main(int argc, char** argv) {
  QApplication application(argc, argv);
  endAtFirstPaint();
  folders::setHome(QString::fromLocal8Bit(argv[1]));
  Screen screen;
  AppDelegate::shareDelegate().didFinishLaunching(false);
  screen.show();
  return QApplication::exec();
}
