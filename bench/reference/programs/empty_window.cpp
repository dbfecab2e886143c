#include "harness/first_paint.h"

#include <QApplication>
#include <QWidget>

// The least that a Qt program can do before somebody sees it: one empty window of the phone's size.
int main(int argc, char** argv) {
  QApplication application(argc, argv);
  endAtFirstPaint();
  QWidget window;
  window.resize(320, 568);
  window.show();
  return application.exec();
}
