#include "protocol/codec/data_handle_factory.h"

#include "platform/base/log.h"
#include "protocol/codec/context_names.h"
#include "protocol/codec/records/bare_header.h"

#include <map>

namespace {

constexpr quint16 kFirstAppServerCmd = 30000;

using Table = std::map<quint16, DataHandleFactory::Make>;

// Inside functions, because records of other files enter themselves before this file's own objects may exist.
Table& serverTable() {
  static Table table;
  return table;
}
Table& mailTable() {
  static Table table;
  return table;
}

}  // namespace

void DataHandleFactory::add(bool isMail, std::initializer_list<quint16> cmds, Make make) {
  Table& table = isMail ? mailTable() : serverTable();
  for (const quint16 cmd : cmds) {
    if (!table.emplace(cmd, make).second) qFatal("Two records claim the command %d", cmd);
  }
}

std::shared_ptr<Parser> DataHandleFactory::dataHandleWithCmd(quint16 cmd, const QString& contextIdentifier) {
  const bool isAppServer = contextIdentifier == kAppServerContext;
  const bool isMail = contextIdentifier == kMServerContext;
  const Table& table = isMail ? mailTable() : serverTable();
  const auto found = isMail || isAppServer == (cmd >= kFirstAppServerCmd) ? table.find(cmd) : table.end();
  if (found == table.end()) return nullptr;
  const std::shared_ptr<Parser> record = found->second();
  record->contextIdentifier = contextIdentifier;
  record->setCmd(cmd);
  record->isPushed = true;
  return record;
}

std::shared_ptr<Parser> DataHandleFactory::dataHandleWithPacket(const QByteArray& packet,
                                                                const QString& contextIdentifier) {
  const std::optional<Messagex> header = Messagex::fastParseWithData(packet);
  if (!header) return nullptr;
  std::shared_ptr<Parser> record = dataHandleWithCmd(header->mCmd, contextIdentifier);
  if (!record && contextIdentifier != kMServerContext && contextIdentifier != kAppServerContext) {
    record = std::make_shared<BareHeader>();
    record->contextIdentifier = contextIdentifier;
  }
  if (!record) return nullptr;
  ByteReader reader(packet);
  if (record->parsePacket(reader)) return record;
  logWarning(QString("Command %1 does not decode, %2").arg(header->mCmd).arg(reader.failure()));
  return nullptr;
}

QList<DataHandleFactory::Entry> DataHandleFactory::entries() {
  QList<Entry> entries;
  for (const auto& [cmd, make] : serverTable()) {
    entries.append({cmd, cmd < kFirstAppServerCmd ? kWServerContext : kAppServerContext});
  }
  for (const auto& [cmd, make] : mailTable()) entries.append({cmd, kMServerContext});
  return entries;
}
