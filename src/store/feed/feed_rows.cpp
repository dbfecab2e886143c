#include "store/feed/feed_rows.h"

#include "platform/base/clock.h"
#include "platform/base/user_defaults.h"
#include "transfer/file_translation.h"
#include "utilities/dates.h"

#include <mutex>

QList<FileTranslation*> feed::picturesOf(qint64 dongTaiSId, ObjectContext& context) {
  return context.find<FileTranslation>({"type = %@ and sId = %lld", kCircleImage, dongTaiSId}, "fileId");
}

quint32 feed::nextLocalId(const QString& counterKey) {
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  auto& defaults = UserDefaults::standard();
  const auto last = quint32(defaults.value(counterKey).toLongLong());
  const quint32 id = last > kLowestLocalId ? last - 1 : 0xFFFFFFFF;
  defaults.set(counterKey, id);
  return id;
}

double feed::now() { return Clock::shared().since1970() - kSecondsFrom1970To2001; }

double feed::fromWire(quint32 since1970) { return since1970 - kSecondsFrom1970To2001; }

QString feed::timeDesc(double time) {
  const double then = time + kSecondsFrom1970To2001, present = Clock::shared().since1970();
  if (dates::getYear(then) < dates::getYear(present))
    return dates::stringWithFormat(then, "yyyy年MM月dd日 HH:mm");
  const auto minutes = qint64((present - then) / 60);
  if (minutes < 1) return "刚刚";
  if (minutes < 60) return QString("%1分钟前").arg(minutes);
  if (minutes <= 1410) return QString("%1小时前").arg(minutes / 60 + (minutes % 60 > 30 ? 1 : 0));
  return dates::stringWithFormat(then, "MM月dd日 HH:mm");
}

QList<qint64> feed::ids(const QList<StoredValue>& values) {
  QList<qint64> numbers;
  for (const StoredValue& value : values) numbers.append(value.integer());
  return numbers;
}
