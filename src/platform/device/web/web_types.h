#pragma once

#include <optional>
#include <QString>

enum class WebNavigationType {
  kLinkClicked = 0,
  kFormSubmitted = 1,
  kBackForward = 2,
  kReload = 3,
  kOther = 5
};

// How far somebody has gone in a page since it has come. What he has pressed, drawn or written stands only
// there. What was sent may have been refused: it still stands there when he comes back.
enum class WebUse { kRead, kPressed, kSent, kWritten };

struct WebError {
  bool isCancelled = false;  // refused by the delegate, stopped, or replaced by another load
  QString text;
};

// What a page's script tells or asks its reader. The script waits until nobody holds this any more.
struct WebDialog {
  enum Kind { kAlert = 0, kConfirm = 1, kPrompt = 2 };
  Kind kind;
  QString host;  // whose script it is; a page may have frames of others. Empty where nobody can tell
  QString text;
  QString proposal;               // for what a prompt asks for
  std::optional<QString> answer;  // none is a no; to a confirm, any text is a yes
};
