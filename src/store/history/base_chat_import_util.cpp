#include "store/history/base_chat_import_util.h"

#include "api/accountx.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/operation_queue.h"
#include "platform/objects/object_context.h"
#include "platform/objects/predicate.h"
#include "platform/objects/save_context.h"
#include "platform/objects/stored_value.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/history/conversation_messages.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "utilities/data_util.h"

#include <array>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QSet>

namespace {

enum ImportedKind : quint32 { kSingle = 1, kGroup = 2, kBroadcast = 3, kLastKind = 4 };
using Records = std::vector<BaseChatRecvVo>;

// The people from whom senders and members are drawn.
class Pool {
 public:
  Pool() {
    const Predicate others("personId > 0 && (personState & %d) = 0 && personId != %lld", kStateDeleted,
                           Accountx::currentAccount()->personId());
    accountStore().read([&](ObjectContext& context) {
      for (const StoredValue& id : context.distinct<Person>("personId", others))
        ids_.append(quint32(id.integer()));
    });
  }

  bool isLargeEnough() const { return ids_.size() >= 4; }

  // Neighbours in the pool; for 0, up to 49 of them.
  QList<quint32> randomPersonIdsWithCount(qsizetype count) const {
    QRandomGenerator& chance = *QRandomGenerator::global();
    const qsizetype start = chance.generate() % (ids_.size() - 3);
    if (count == 0) count = chance.generate() % std::min<qsizetype>(ids_.size() - start - 1, 50);
    return ids_.mid(start, count == 0 ? 2 : count);
  }
  quint32 anybody() const { return randomPersonIdsWithCount(1).first(); }

 private:
  QList<quint32> ids_;
};

Records recordsOf(const QString& line, const Pool& pool) {
  const QStringList fields = line.split('|');
  if (fields.size() < 3) return {};
  const auto user = quint32(Accountx::currentAccount()->personId());
  const auto now = quint32(DataUtil::getSecondsFromCurrentDate());
  const QList<quint32> members = pool.randomPersonIdsWithCount(0);
  Records records;
  for (int left = fields[0].toInt(); left > 0; --left) {
    BaseChatRecvVo& record = records.emplace_back();
    record.type = fields[1].toUInt();
    record.time = now - quint32(left - 1);
    record.senderId = pool.anybody();
    const bool isNamed = record.type == kGroup && fields.size() == 5;
    if (record.type != kSingle) record.recverIds = isNamed ? members : pool.randomPersonIdsWithCount(0);
    record.recverIds.append(user);
    if (record.type == kGroup) {
      record.recverIds.prepend(isNamed ? fields[4].toUInt() : now);
      record.recverIds.prepend(fields.size() >= 4 ? fields[3].toUInt() : pool.anybody());
    }
    record.recverNum = quint32(record.recverIds.size());
    record.context = record.type == kBroadcast ? '\n' + fields[2] : fields[2];
  }
  return records;
}

// The records are stored as the newest of all, under ids that the server has yet to give out. They don't keep
// these: the real messages that get them would count as known.
void store(Records& records, SaveContext& save) {
  const qint64 newest = save.maximum<BaseChat>("recvSid").integer();
  auto sid = quint64(newest);
  QSet<BaseChat*> conversations;
  for (BaseChatRecvVo& record : records) {
    record.recvSid = ++sid;
    if (BaseChat* chat = record.persistentInContext(save)) conversations.insert(chat);
  }
  for (BaseChat* made : save.find<BaseChat>({"recvSid > %lld", newest})) made->setRecvSid(0);
  for (BaseChat* chat : std::as_const(conversations)) {
    const ConversationMessages messages = ConversationMessages::of(chat);
    chat->setRecvSid(save.aggregate(*messages.entity, "MAX", "recvSid", messages.predicate).integer());
  }
}

void persis(Records records) {
  static std::array<OperationQueue, kLastKind> queues{
      {{"import1", 1}, {"import2", 1}, {"import3", 1}, {"import4", 1}}};
  const quint32 kind = records.empty() ? 0 : records.front().type;
  if (kind < kSingle || kind > kLastKind) return;
  queues[kind - 1].async(forThisAccount([records = std::move(records)]() mutable {
    accountStore().save([&](SaveContext& save) { store(records, save); });
  }));
}

}  // namespace

void BaseChatImportUtil::setup() {
  const QString account = Accountx::currentAccount()->accountPath();
  if (account.isNull()) return;
  for (const QFileInfo& entry : QDir(account + "/import").entryInfoList(QDir::Files, QDir::Name)) {
    if (QFile file(entry.filePath()); file.open(QIODevice::ReadOnly))
      parse(QString::fromUtf8(file.readAll()));
  }
}

void BaseChatImportUtil::parse(const QString& text) {
  const Pool pool;
  if (!pool.isLargeEnough()) return;
  for (const QString& line : text.split('\n')) persis(recordsOf(line, pool));
}
