#pragma once

#include <functional>
#include <optional>
#include <QByteArray>
#include <QString>

// Digests and plain bytes. Any thread.
namespace digests {

// MD5 of the UTF-8 text as 32 upper-case digits; who needs lower case lowers it.
QString md5(const QString& text);
// SHA-1 of the UTF-8 text as 40 lower-case digits.
QString sha1(const QString& text);
// MD5 of the whole file as 32 lower-case digits, as file servers want it; null when it can't be read,
// or when `shouldStop` says so on the way.
QString getMd5withFilePath(const QString& path, const std::function<bool()>& shouldStop = {});

// Blanks are skipped and missing fill is accepted; anything else that is not Base64 gives none.
std::optional<QByteArray> decodeBase64WithString(const QString& text);

// Four bytes, the highest first.
QByteArray dataWithInt32(qint32 value);

}  // namespace digests
