#include "utilities/triple_des.h"

#include "platform/device/cipher/cipher_module.h"
#include "platform/device/modules.h"
#include "utilities/digests.h"

#include <QRandomGenerator>
#include <QStringDecoder>

namespace {

constexpr qsizetype kKey = 24;
constexpr qsizetype kBlock = 8;

}  // namespace

QString triple_des::encrypt(const QString& text, const QByteArray& key) {
  auto* const module = modules::get<CipherModule>();
  if (!module || key.size() != kKey) return {};
  const quint64 chance = QRandomGenerator::system()->generate64();
  const QByteArray initial(reinterpret_cast<const char*>(&chance), kBlock);
  QByteArray bytes = text.toUtf8();
  const qsizetype fill = kBlock - bytes.size() % kBlock;
  bytes.append(fill, char(fill));
  return QString::fromLatin1((initial + module->tripleDes(bytes, key, initial, false)).toBase64());
}

std::optional<QString> triple_des::decrypt(const QString& text, const QByteArray& key) {
  auto* const module = modules::get<CipherModule>();
  const QByteArray all = digests::decodeBase64WithString(text).value_or("");
  if (!module || key.size() != kKey || all.size() < 2 * kBlock || all.size() % kBlock != 0) return {};
  QByteArray bytes = module->tripleDes(all.sliced(kBlock), key, all.first(kBlock), true);
  const qsizetype fill = bytes.isEmpty() ? 0 : bytes.back();
  if (fill < 1 || fill > kBlock || !bytes.endsWith(QByteArray(fill, char(fill)))) return {};
  bytes.chop(fill);
  QStringDecoder decoder(QStringDecoder::Utf8);
  const QString plain = decoder(bytes);
  return decoder.hasError() ? std::nullopt : std::optional(plain);
}
