#pragma once

#include <QByteArray>

// What the module for ciphers does. Any thread.
struct CipherModule {
  static constexpr char kName[] = "cipher";
  virtual ~CipherModule() = default;

  // Triple DES in CBC mode: whole blocks of 8 bytes, a key of 24 and an initial value of 8.
  virtual QByteArray tripleDes(const QByteArray& blocks, const QByteArray& key, QByteArray initial,
                               bool decrypts) = 0;
};
