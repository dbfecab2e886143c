#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

// A cipher for short texts that others have to read. The caller has a key of 24 bytes. Any thread.
//
// The result is Base64: eight bytes that are new each time, then the UTF-8 text in CBC mode, filled up by
// PKCS 7.
namespace triple_des {

// Null with any other key.
QString encrypt(const QString& text, const QByteArray& key);
// None for what wasn't written with this key, as far as that can be seen.
std::optional<QString> decrypt(const QString& text, const QByteArray& key);

}  // namespace triple_des
