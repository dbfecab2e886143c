#pragma once

#include "platform/objects/predicate.h"

#include <QList>

// Which of the stored posts a list holds: those being sent, and the confirmed ones from some id upwards. It
// begins with a page, and reaches further down page by page. Main thread.
class PostWindow {
 public:
  static constexpr int kPage = 15;
  static constexpr int kMost = 100;

  // All that is stored of one author; with 0 of all whose posts the user may see and has not hidden.
  explicit PostWindow(qint64 personId);

  Predicate predicate() const;
  // False when there is no more.
  bool loadMore();

 private:
  Predicate ofAuthors(const Predicate& predicate) const;
  Predicate shown(const Predicate& predicate) const;

  qint64 personId_;
  qint64 lowestId_ = 0;  // 0: no bound, for there was less than a page
  int fetchedCount_ = kPage;
};
