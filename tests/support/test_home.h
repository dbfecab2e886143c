#pragma once

#include "platform/base/folders.h"

#include <QTemporaryDir>

// An empty home folder for the program, removed at the end.
class TestHome {
 public:
  TestHome() { folders::setHome(folder_.path()); }
  QString path() const { return folder_.path(); }

 private:
  QTemporaryDir folder_;
};
