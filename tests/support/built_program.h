#pragma once

#include <functional>
#include <QProcess>

// One of the programs that the build has made, in a process that ends with this object. It goes by the real
// clock, so a test waits for what it expects and never for a time.
class BuiltProgram {
 public:
  ~BuiltProgram();

  // Serves the test's own sockets and queues until the condition holds. False when that takes a minute.
  [[nodiscard]] static bool waitUntil(const std::function<bool()>& condition);
  // Sends the signal, and answers whether the program has then ended in order.
  bool end(int signal);
  bool hasLoaded(const QString& library) const;

 protected:
  BuiltProgram() = default;
  void start(const QString& path, const QStringList& arguments);  // a relative one lies in the build
  bool hasEnded() const { return process_.state() == QProcess::NotRunning; }
  // The next line of its output; nothing when it has ended instead.
  std::optional<QString> nextLine();

  QProcess process_;
};
