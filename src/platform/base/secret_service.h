#pragma once

#include "platform/base/keychain.h"

// The desktop's secret service. All entries of one home folder are one item there, so that one read suffices
// and the user is asked once.
class SecretService final : public SecretStore {
 public:
  // What the first read would have to load. Any thread.
  static void loadLibrary();

  void read(std::function<void(Result, const QByteArray&)> answer) override;
  void write(const QByteArray& data, std::function<void(bool)> answer) override;
};
