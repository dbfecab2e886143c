#pragma once

#include <functional>
#include <mutex>
#include <optional>
#include <QString>
#include <QVariant>

// A property list among the configuration that nobody waits for: whoever reads it has what was written last,
// and the disk has that a moment later. Any thread.
class LateFile {
 public:
  // Has to live as long as the process: a change may come until the very end.
  explicit LateFile(const QString& name);

  QVariant read();  // invalid when there is none
  void write(const QVariant& value);
  void change(const std::function<void(QVariant&)>& change);

  // All of them, at the end of the program.
  static void waitUntilWritten();

 private:
  QVariant newest() const;
  void keep(QVariant value);
  void save();

  const QString name_;
  std::mutex mutex_;
  std::optional<QVariant> unwritten_;
};
