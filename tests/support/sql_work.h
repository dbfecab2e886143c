#pragma once

#include <QtGlobal>

// Counts the steps that SQLite takes for all stores of the process: the same on every machine, unlike time. A
// row that is written takes up to a hundred of them, one that is looked at a few.
class SqlWork {
 public:
  SqlWork();
  // Since it was made.
  qint64 steps() const;

 private:
  const qint64 start_;
};
