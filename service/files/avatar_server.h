#pragma once

#include "service/streams/stream_server.h"

#include <map>

// Hands out the pictures that people have of their own, in a protocol of text lines.
class AvatarServer final : public StreamServer {
 public:
  explicit AvatarServer(Judge judge) : StreamServer("avatars", std::move(judge)) {}
  ~AvatarServer() override { hangUp(); }

  // Any thread. The directory has to name the picture "10000" before a client asks for it.
  void put(quint32 personId, const QByteArray& picture, quint32 time);
  // One that is made when it is first asked for.
  void put(quint32 personId, std::function<QByteArray()> make, quint32 time);

 private:
  struct Picture {
    QByteArray bytes;
    std::function<QByteArray()> make;
    quint32 time = 0;
  };

  void serve(Connection& client) override;
  bool givePicture(Connection& client, quint32 personId);
  QByteArray listNewerThan(quint32 time);

  std::mutex picturesMutex_;
  std::map<quint32, Picture> pictures_;
};
