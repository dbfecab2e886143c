#include "transfer/avatars/avatar_operation.h"

#include "platform/base/clock.h"
#include "protocol/session/network/comm_data_service.h"
#include "store/account/account_store.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <QRegularExpression>

namespace {

constexpr qsizetype kLongestHeader = 1024;
constexpr qsizetype kLongestAnswer = 16 << 20;
// In seconds. Firewalls forget a connection that has carried nothing for a while, many after two minutes, and
// swallow from then on what is sent there.
constexpr double kLongestRest = 60;

QHash<qint64, qint64> timesIn(const QString& list) {
  static const QRegularExpression entry(R"(\G\s*\* id:\s*(-?\d+)\s*time:\s*(-?\d+))");
  QHash<qint64, qint64> times;
  for (const auto& match : entry.globalMatch(list)) {
    times[match.capturedView(1).toLongLong()] = match.capturedView(2).toLongLong();
  }
  return times;
}

}  // namespace

std::shared_ptr<AvatarOperation> AvatarOperation::withAvatarTypeDown() {
  return std::shared_ptr<AvatarOperation>(new AvatarOperation(kDown));
}

std::shared_ptr<AvatarOperation> AvatarOperation::withAvatarTypeSearch(const QStringList& domains,
                                                                       const QList<double>& avatarTimes) {
  std::shared_ptr<AvatarOperation> operation(new AvatarOperation(kSearch));
  operation->domains_ = domains;
  operation->avatarTimes_ = avatarTimes;
  return operation;
}

OperationQueue& AvatarOperation::queue() {
  static auto* const queue = new OperationQueue("avatars", 2);  // a search goes on beside the download
  return *queue;
}

AvatarOperation::AvatarOperation(Type type)
    : BaseOperation(QString("AvatarOperation-%1").arg(type)),
      type_(type),
      opening_(accountStore().opening()) {
  if (const auto traffic = settings_.commDataDelegate) {
    connection_.didSend = [traffic](quint64 size) { traffic->sendDataSize(size); };
    connection_.didReceive = [traffic](quint64 size) { traffic->recvDataSize(size); };
  }
}

void AvatarOperation::cancel() {
  BaseOperation::cancel();
  connection_.cancel();
  didAddObject();
}

void AvatarOperation::didAddObject() {
  std::lock_guard lock(mutex_);
  news_.set();
}

void AvatarOperation::run() {
  const ObjectStore::OpeningScope scope(opening_);
  if (type_ == kSearch) {
    bool isWell = login();
    for (qsizetype i = 0; isWell && i < domains_.size(); ++i) {
      isWell = requestAvatarTime(domains_[i], avatarTimes_.value(i));
    }
  } else {
    const auto now = [] { return Clock::shared().since1970(); };  // which counts a computer's sleep, too
    for (double usedAt = 0; const auto entry = waitForEntry(); usedAt = now()) {
      const bool hasRested = now() - usedAt > kLongestRest;
      if (!hasRested && connection_.isOpen() && getAvatar(*entry)) continue;
      // That connection may have died while there was nothing to ask, which nobody tells of.
      if (!login()) break;
      if (!getAvatar(*entry)) AvatarList::getInstance().giveUp(*entry);
    }
    AvatarList::getInstance().operationDidEnd(*this);
  }
  connection_.close();
}

bool AvatarOperation::login() {
  currentDomain_.reset();
  const QString line = QStringList{settings_.loginCommand, settings_.account, settings_.password}.join(' ');
  return !settings_.host.isEmpty() && connection_.open(settings_.host, settings_.port) &&
         expect("connect success\r\n") && connection_.write(line.toUtf8() + "\r\n" + '\0') &&
         expect("* login success\r\n");
}

bool AvatarOperation::expect(QByteArrayView line) {
  const auto answer = connection_.readLine(line.size());
  return answer && QByteArrayView(*answer) == line;
}

std::optional<QByteArray> AvatarOperation::readUntil(QByteArrayView marker) {
  QByteArray answer;
  char piece[12288];
  while (!answer.endsWith(marker)) {
    const qsizetype count = answer.size() < kLongestAnswer ? connection_.readSome(piece, sizeof piece) : 0;
    if (count == 0) {
      connection_.close();
      return std::nullopt;
    }
    answer.append(piece, count);
  }
  answer.chop(marker.size());
  return answer;
}

bool AvatarOperation::requestAvatarTime(const QString& domain, double time) {
  const bool isOwn = settings_.account.contains('@') && domain == settings_.account.section('@', 1, 1);
  const QString line =
      "avatar search " + (isOwn ? "" : domain + ' ') + QString::number(quint32(qint64(time))) + "\r\n";
  if (!connection_.write(line.toUtf8()) || !expect("*avatar list\r\n")) return false;
  const auto list = readUntil("*ok avatar search done\r\n");
  if (!list) return false;
  const auto times = timesIn(QString::fromUtf8(*list));
  const auto& tell = settings_.avatarSyncDelegate.didSearchAvatar;
  if (!times.isEmpty() && tell) tell(domain, times);
  return true;
}

std::optional<AvatarList::Entry> AvatarOperation::waitForEntry() {
  for (;;) {
    const Signal news;
    {
      std::lock_guard lock(mutex_);
      news_ = news;
    }
    if (isCancelled()) return std::nullopt;
    if (const auto entry = AvatarList::getInstance().pop()) return entry;
    news.wait();
  }
}

bool AvatarOperation::getAvatar(const AvatarList::Entry& entry) {
  QString lines;
  if (std::exchange(currentDomain_, entry.domain) != entry.domain)
    lines = "avatar set " + entry.domain + "\r\n";
  lines += "avatar down " + QString::number(quint64(entry.avatarId)) + "\r\n";
  if (!connection_.write(lines.toUtf8())) return false;
  const auto answer = readUntil("\r\n* avatar get ok\r\n");
  if (!answer) return false;
  saveAvatar(entry.avatarId, *answer);
  // Also one that gave nothing: it would be asked for without end.
  AvatarList::getInstance().removeAvatarId(entry.avatarId, entry.domain);
  return true;
}

void AvatarOperation::saveAvatar(qint64 avatarId, const QByteArray& answer) {
  static const QRegularExpression form(R"(^\* avatar get \s*(\d+)\s+(\d+))");
  const qsizetype headerSize = answer.left(kLongestHeader).indexOf("\r\n");
  if (headerSize < 0) return;
  const auto header = form.match(QString::fromUtf8(answer.first(headerSize)));
  if (header.captured(1).toLongLong() == 0) return;
  // The marker tells where the picture ends, whatever length the header says.
  const QString folder = settings_.accountPath + "/head";
  if (!files::createFolder(folder) ||
      !files::writeAtomically(folder + '/' + QString::number(quint64(avatarId)) + ".png",
                              images::quicklyRead(answer.sliced(headerSize + 2)))) {
    return;
  }
  if (const auto& tell = settings_.avatarSyncDelegate.didSaveAvatar)
    tell(avatarId, header.captured(2).toLongLong());
}
