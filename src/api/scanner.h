#pragma once

#include <functional>
#include <memory>

class QString;

// The scanning screen, as whoever has opened it sees it. Main thread.
class Scanner {
 public:
  virtual ~Scanner() = default;

  virtual void pauseCapture() = 0;
  virtual void continueCapture() = 0;
  // Pauses, tells the text in an alert, and goes on when that is closed.
  virtual void showErrorNotice(const QString& text) = 0;
};

// Called once for each decoded text. The scanner keeps it as long as it lives.
using ScanHandler = std::function<void(const std::shared_ptr<Scanner>& scanner, const QString& text)>;

enum class ScanEntrance { kAnything = 0, kAddContact = 1 };
