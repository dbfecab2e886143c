#pragma once

#include "utilities/object_cache.h"

#include <memory>
#include <QSizeF>

class Person;
class StoredObject;

// Base of what the feed's views show: texts with their links, made ready and measured once, so that a row
// only has to be placed. Main thread.
class Model {
 public:
  virtual ~Model() = default;

  QSizeF size{0, 0};  // whoever makes it sets the width
  // Measures, and keeps the height in `size`.
  virtual double estimatedHeight() = 0;

  static ObjectCache& circleModleCache();
  static QString identifierWithId(const char* className, qint64 id);
  // Names have changed, or the account. Counted, for those that remember heights.
  static void forgetAll();
  static int generation() { return generation_; }

  // Null when the directory doesn't know the person.
  static Person* personWithId(qint64 personId);
  static QString nameOf(qint64 personId);
  // Forgets them all if one shows a name that has changed since, or none for somebody who is known by now.
  static void followNames();

 protected:
  static double screenWidth();

  // The measured model of a row. One that was made of another row, or before `version` changed, is made anew:
  // nobody has to watch the store for the cache's sake.
  template <class T, class Fill>
  static std::shared_ptr<T> cached(const char* className, qint64 id, const StoredObject* row, double version,
                                   const Fill& fill) {
    const QString key = identifierWithId(className, id);
    const auto found = circleModleCache().objectForKey<std::shared_ptr<T>>(key);
    if (found && (*found)->row_ == row && (*found)->version_ == version) return *found;
    const auto model = std::make_shared<T>();
    model->row_ = row;
    model->version_ = version;
    fill(*model);
    model->estimatedHeight();
    circleModleCache().setObject(model, key);
    return model;
  }

 private:
  static inline int generation_ = 0;
  const StoredObject* row_ = nullptr;
  double version_ = 0;
};
