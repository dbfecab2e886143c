#pragma once

#include "platform/views/text/link_label.h"

class Person;

// What a tap on a link of the feed does. The links themselves stand in store/feed/circle_links.h.
class CircleLabelLinkDelegateObject {
 public:
  static std::weak_ptr<LinkLabelDelegate> defaultDelegateObject();

  // The user's own page, or that of a colleague.
  static void openPersonCircle(qint64 personId);
  // For somebody whom the user has tapped. When the directory doesn't have him any more that is said, and all
  // that he wrote leaves the feed. Of somebody who isn't known yet it stays.
  static Person* colleagueOrClean(qint64 personId);
};
