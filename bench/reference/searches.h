#pragma once

#include <QList>
#include <QStringList>

// The plain side of the bars on finding and clearing.
namespace plain {

// The places of the persons one of whose texts contains the word, in either case.
QList<int> personsWith(const QList<QStringList>& textsOfPersons, const QString& word);

// These open a store of the client and work on it by one statement; opening does not count.
struct Scan {
  double seconds;
  qint64 rows;
};
// The keys of the messages whose text contains the word.
Scan scanMessages(const QString& store, const QString& word);
// Deletes the messages of the one-to-one conversation with this key.
Scan deleteMessages(const QString& store, qint64 conversation);

// Names, sizes and times of the files in a folder; answers the sum of the sizes.
qint64 listFolder(const QString& folder);

}  // namespace plain
