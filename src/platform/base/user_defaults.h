#pragma once

#include <mutex>
#include <QString>
#include <QVariant>

// Settings of the application, for whoever is signed in: named values in one property list. An absent value
// differs from NO and from an empty text. Any thread may read and write.
class UserDefaults {
 public:
  // Those of the application, in its home folder.
  static UserDefaults& standard();
  explicit UserDefaults(const QString& path);
  ~UserDefaults();

  bool has(const QString& key) const;
  // Invalid when absent.
  QVariant value(const QString& key) const;
  // Null when absent.
  QString text(const QString& key) const;
  bool flag(const QString& key, bool whenAbsent = false) const;

  // A change reaches the disk a moment later, or at once with synchronize(). An invalid value removes the
  // key.
  void set(const QString& key, const QVariant& value);
  void remove(const QString& key) { set(key, {}); }
  // Writes what has changed and answers whether the disk holds all of it.
  bool synchronize();

 private:
  const QString path_;
  mutable std::mutex mutex_;
  QVariantMap values_;
  bool isChanged_ = false;
  bool isWriteQueued_ = false;
  std::mutex writing_;  // one writer at a time, so that an older state never lands on a newer one
};
