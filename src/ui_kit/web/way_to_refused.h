#pragma once

#include "platform/base/timer.h"

class WebView;

// What a server has refused still stands in its page, and the way back leads there instead of off the screen.
// Neither the second click of a double one, for which any other screen would be on its way already, nor one
// made while a slow server still sends that page leaves it. Where the page doesn't come, another press soon
// after leaves the screen, and a later one tries again.
class WayToRefused {
 public:
  bool leadsBack(WebView& page);  // yes: the screen stays
  void didSend() { latestTry_.stop(); }
  void didEndLoad();

 private:
  Timer return_, latestTry_;
};
