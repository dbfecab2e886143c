#pragma once

#include <mutex>
#include <optional>
#include <QHash>

class SaveContext;
class TransAck3;

// Posts, or comments, that waited for an answer and wait no more when it comes, by their ids of this phone: a
// packet has given them a server's id, or the user has deleted them. Any thread.
class SettledRows {
 public:
  static constexpr qint64 kDeleted = 0;

  static SettledRows& posts();
  static SettledRows& comments();

  void note(qint64 localId, qint64 sId);
  std::optional<qint64> take(qint64 localId);

 private:
  std::mutex mutex_;
  QHash<qint64, qint64> rows_;
};

// Stores what the answer to such a row brings, a DongTai or a DongTaiComment; `taken` is what take() gave.
// Whether the user has deleted it, which the server is to hear now.
template <class Row>
bool settleLate(std::optional<qint64> taken, const TransAck3& ack, SaveContext& save);
