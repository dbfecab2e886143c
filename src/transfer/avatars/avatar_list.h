#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <QList>
#include <QSet>
#include <QString>

class AvatarOperation;

// The pictures that are still to be fetched: organisation after organisation, and in each the latest wish
// first, since that is what the user looks at. Sees to it that an operation fetches them. Any thread.
class AvatarList {
 public:
  struct Entry {
    QString domain;
    qint64 avatarId = 0;
  };

  static AvatarList& getInstance();

  void push(const QString& domain, qint64 avatarId);
  // The next one; it stays until it is removed.
  std::optional<Entry> pop() const;
  bool isEmpty() const { return !pop(); }
  void removeAvatarId(qint64 avatarId, const QString& domain);
  // The server can't deliver it. It is not asked for again in this run, and the others come.
  void giveUp(const Entry& entry);
  // What it has not fetched is forgotten, and asked for again when it is next shown.
  void operationDidEnd(const AvatarOperation& operation);

 private:
  struct Domain {
    QString name;
    QList<qint64> ids;  // never empty
  };

  void clear();

  mutable std::mutex mutex_;
  QList<Domain> domains_;
  QSet<std::pair<QString, qint64>> givenUp_;
  std::shared_ptr<AvatarOperation> operation_;
};
