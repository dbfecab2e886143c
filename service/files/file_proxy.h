#pragma once

#include "service/files/file_server.h"

class FileProxyConnect;

// Keeps the offline files. Each has a connection of its own.
class FileProxy final : public FileServer {
 public:
  explicit FileProxy(Judge judge) : FileServer("fileProxy", std::move(judge)) {}
  ~FileProxy() override { hangUp(); }

 private:
  void serve(Connection& client) override;
  void takeFile(Connection& client, const FileProxyConnect& request);
  void giveFile(Connection& client, const FileProxyConnect& request);
  bool acknowledge(Connection& client, quint16 cmd, quint32 code);
};
