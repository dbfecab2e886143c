#pragma once

#include "service/files/file_shelf.h"
#include "service/streams/stream_server.h"

class QIODevice;

// What attachment server and file proxy share: a shelf, and the way of a file's bytes to it and from it.
class FileServer : public StreamServer {
 public:
  FileShelf files;

 protected:
  using StreamServer::StreamServer;

  struct Upload {
    quint32 fromId;
    quint32 fileId;
    QString checkSum;
    qint64 size;
  };

  static bool skipReceivers(Connection& client, quint32 count);
  // Where it is to go on; its size when nothing is left to send, and then it is on the shelf.
  qint64 positionOf(const Upload& upload);
  // Whether it is on the shelf now; none when the connection is over.
  std::optional<bool> receive(Connection& client, const Upload& upload, qint64 position);
  bool send(Connection& client, QIODevice& file, qint64 position);
};
