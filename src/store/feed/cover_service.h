#pragma once

#include <QImage>

// The pictures above people's feeds: keeps each person's in step with the server, and puts the user's own
// there. Screens ask for one whenever they appear, and show what is stored. Main thread.
class CoverService {
 public:
  // Once, at launch: from then on the server's answers are heeded.
  static void prepare();

  // The file of the person's cover; null while there is none.
  static QString pathOf(qint64 personId);
  // A newer one is downloaded.
  static void ask(qint64 personId);
  // Stores the user's new cover, uploads it and tells the server. False when nothing has changed. Any thread,
  // and best a worker, since it waits for the disk.
  static bool dongtaiBackgroundSet(const QByteArray& jpeg);
  // Takes up an upload or a download of the user's cover that did not come to its end.
  static void dongtaiBackgroundReload();
};

// Another picture is in place. The object is the person's id.
inline const QString kDongtaiCoverDidChangeNotification = "kDongtaiCoverDidChangeNotification";
