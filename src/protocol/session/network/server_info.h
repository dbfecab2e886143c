#pragma once

#include <mutex>
#include <QStringList>

struct ServerTable;

// The servers of the signed-in account, as the route server last told them. Any thread.
class ServerInfo {
 public:
  // What the entries of the table are for.
  enum Index {
    kImServer = 0,
    kFileProxy = 2,
    kCity = 3,  // no server: its text begins with a number that the login carries
    kAttachmentServer = 9,
    kMailServer = 10,
    kAppServer = 11,
    kAdvertisementHost = 14,
  };

  // Read from "server.plist" on first use.
  static ServerInfo& shareInstance();

  QStringList ips() const;
  // A null text beyond the list.
  QString hostAtIndex(int index) const;
  // 0 beyond the list.
  quint16 portAtIndex(int index) const;
  int serverMode() const;
  quint32 personId() const;
  quint32 orgId() const;

  // Takes over a good answer and keeps it in the file.
  void update(const ServerTable& table);

 private:
  ServerInfo();
  void save() const;

  mutable std::mutex mutex_;
  QStringList ips_;
  QList<quint16> ports_;
  int serverMode_ = 0;
  quint32 personId_ = 0;
  quint32 orgId_ = 0;
};
