#pragma once

#include "service/files/passing_folder.h"

#include <mutex>
#include <optional>
#include <QTemporaryDir>

// The files of one server, by sender and id, in a folder that goes with it. Any thread.
class FileShelf {
 public:
  // As if that person had uploaded it.
  void put(quint32 fromId, quint32 fileId, const QByteArray& bytes);
  // None unless it is there, whole.
  std::optional<QByteArray> content(quint32 fromId, quint32 fileId) const;
  void remove(quint32 fromId, quint32 fileId);

  QString path(quint32 fromId, quint32 fileId) const;
  bool holds(quint32 fromId, quint32 fileId, const QString& checkSum) const;
  // What has arrived so far of an upload with that content.
  QString partialPath(quint32 fromId, quint32 fileId, const QString& checkSum) const;
  bool isArriving(quint32 fromId, quint32 fileId) const;
  // Puts an upload on the shelf when it has the content that was announced, and else throws it away.
  bool finish(quint32 fromId, quint32 fileId, const QString& checkSum);

 private:
  const QTemporaryDir folder_{passing_folder::path() + "/XXXXXX"};
  std::mutex finishing_;
};
