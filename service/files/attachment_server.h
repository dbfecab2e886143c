#pragma once

#include "service/files/file_server.h"

// Keeps the pictures, voice notes and videos of messages, and the files of feed and announcements. It makes
// the thumbnails of pictures itself.
class AttachmentServer final : public FileServer {
 public:
  explicit AttachmentServer(Judge judge) : FileServer("attachments", std::move(judge)) {}
  ~AttachmentServer() override { hangUp(); }

 private:
  void serve(Connection& client) override;
  bool logIn(Connection& client);
  bool takeFile(Connection& client, const QByteArray& packet);
  bool giveFile(Connection& client, const QByteArray& packet);
  bool acknowledge(Connection& client, quint32 code);
};
