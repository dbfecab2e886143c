#pragma once

#include "platform/objects/object_context.h"

class FileTranslation;
class SaveContext;

// What the rows of the feed have in common. Any thread.
namespace feed {

// Of posts, comments and likes.
enum State : qint16 { kSending = -1, kConfirmed = 0, kDeleting = 1 };

// The types of the feed's files. A picture has the id of its post, a cover that of its person.
inline const QString kCircleImage = "circleImage";
inline const QString kCircleCover = "circleCover";
QList<FileTranslation*> picturesOf(qint64 dongTaiSId, ObjectContext& context);

// What the user writes has an id of this phone until the server has given one: from 0xFFFFFFFF down to this.
inline constexpr qint64 kLowestLocalId = 0x80000000;
quint32 nextLocalId(const QString& counterKey);

// Times of rows count from 2001.
double now();
double fromWire(quint32 since1970);
// "刚刚", "5分钟前", "3小时前", or the date.
QString timeDesc(double time);

QList<qint64> ids(const QList<StoredValue>& values);

}  // namespace feed
