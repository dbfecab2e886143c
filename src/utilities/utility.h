#pragma once

#include "utilities/digests.h"

class Utility {
 public:
  // As digests::md5, but empty for a missing text.
  static QString md5(const QString& text) { return text.isNull() ? QString("") : digests::md5(text); }
};
