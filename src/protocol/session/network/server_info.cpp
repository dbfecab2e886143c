#include "protocol/session/network/server_info.h"

#include "platform/base/late_file.h"
#include "protocol/codec/records/servers2.h"

#include <tuple>

namespace {

LateFile& serversFile() {
  static auto* const file = new LateFile("server.plist");
  return *file;
}

}  // namespace

ServerInfo& ServerInfo::shareInstance() {
  static auto* info = new ServerInfo;  // sessions ask for it until the process has gone
  return *info;
}

ServerInfo::ServerInfo() {
  const QVariantMap stored = serversFile().read().toMap();
  for (const QVariant& ip : stored["ips"].toList()) ips_.append(ip.toString());
  for (const QVariant& port : stored["ports"].toList()) ports_.append(quint16(port.toUInt()));
  serverMode_ = stored["serverMode"].toInt();
  personId_ = stored["personId"].toUInt();
  orgId_ = stored["orgId"].toUInt();
}

QStringList ServerInfo::ips() const {
  std::lock_guard lock(mutex_);
  return ips_;
}

QString ServerInfo::hostAtIndex(int index) const {
  std::lock_guard lock(mutex_);
  return ips_.value(index);
}

quint16 ServerInfo::portAtIndex(int index) const {
  std::lock_guard lock(mutex_);
  return ports_.value(index);
}

int ServerInfo::serverMode() const {
  std::lock_guard lock(mutex_);
  return serverMode_;
}

quint32 ServerInfo::personId() const {
  std::lock_guard lock(mutex_);
  return personId_;
}

quint32 ServerInfo::orgId() const {
  std::lock_guard lock(mutex_);
  return orgId_;
}

void ServerInfo::update(const ServerTable& table) {
  QStringList ips;
  QList<quint16> ports;
  for (const ServerEntry& server : table.servers) {
    ips.append(server.host);
    ports.append(quint16(server.port));
  }
  std::lock_guard lock(mutex_);
  if (std::tie(ips, ports, table.personId, table.orgId) == std::tie(ips_, ports_, personId_, orgId_) &&
      int(table.serverMode) == serverMode_) {
    return;  // the file says the same
  }
  ips_ = ips;
  ports_ = ports;
  serverMode_ = int(table.serverMode);
  personId_ = table.personId;
  orgId_ = table.orgId;
  save();
}

void ServerInfo::save() const {
  QVariantList ports;
  for (const quint16 port : ports_) ports.append(port);
  serversFile().write(QVariantMap{{"ips", ips_},
                                  {"ports", ports},
                                  {"serverMode", serverMode_},
                                  {"personId", personId_},
                                  {"orgId", orgId_}});
}
