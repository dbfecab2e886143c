#pragma once

#include "platform/base/base_operation.h"
#include "transfer/avatars/avatar_configuration.h"
#include "transfer/avatars/avatar_list.h"
#include "transfer/engine/connection.h"

// One connection with the avatar server, which speaks in lines of text. A search asks whose pictures have
// changed, and ends. A download works off AvatarList and then waits for more, until it is cancelled or fails.
class AvatarOperation final : public BaseOperation {
 public:
  static std::shared_ptr<AvatarOperation> withAvatarTypeDown();
  // For each organisation the newest time that is known.
  static std::shared_ptr<AvatarOperation> withAvatarTypeSearch(const QStringList& domains,
                                                               const QList<double>& avatarTimes);

  // Its own: a download keeps its worker for as long as it waits.
  static OperationQueue& queue();

  // Any thread, both.
  void cancel() override;
  void didAddObject();

 private:
  enum Type { kSearch = 0, kDown = 1 };

  explicit AvatarOperation(Type type);
  void run() override;

  bool login();
  bool expect(QByteArrayView line);
  // All that comes up to the marker, without it.
  std::optional<QByteArray> readUntil(QByteArrayView marker);

  bool requestAvatarTime(const QString& domain, double time);
  std::optional<AvatarList::Entry> waitForEntry();
  bool getAvatar(const AvatarList::Entry& entry);
  void saveAvatar(qint64 avatarId, const QByteArray& answer);

  const Type type_;
  const AvatarConfiguration settings_ = AvatarConfiguration::getInstance();
  const quint32 opening_;  // of the store that the results are meant for
  QStringList domains_;
  QList<double> avatarTimes_;
  Connection connection_{double(settings_.timeout)};
  std::optional<QString> currentDomain_;

  std::mutex mutex_;
  Signal news_;  // guarded
};
