#pragma once

#include <QString>

enum class WebNavigationType {
  kLinkClicked = 0,
  kFormSubmitted = 1,
  kBackForward = 2,
  kReload = 3,
  kOther = 5
};

struct WebError {
  bool isCancelled = false;  // refused by the delegate, stopped, or replaced by another load
  QString text;
};
