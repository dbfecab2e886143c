#include "platform/device/sound/pcm_sound.h"

#include "platform/base/files.h"

#include <QDataStream>
#include <QtEndian>

namespace {

constexpr quint32 kCafLittleEndian = 2;
constexpr qint64 kCafChunkHead = 12;
constexpr qint64 kCafEditCount = 4;  // stands before the samples
constexpr qint64 kCafSamplesAt = 4096;

std::optional<PcmSound> checked(double rate, qint64 channels, qint64 bits, QByteArray samples) {
  if (!(rate >= 1000 && rate <= 192000) || channels < 1 || channels > 2 || bits != 16) return std::nullopt;
  samples.chop(samples.size() % (2 * channels));
  return PcmSound{int(rate), int(channels), samples};
}

std::optional<PcmSound> decodeCaf(const QByteArray& file) {
  const char* format = nullptr;
  for (qint64 at = 8; at + kCafChunkHead <= file.size();) {
    const QByteArray kind = file.mid(at, 4);
    qint64 size = qFromBigEndian<qint64>(file.constData() + at + 4);
    at += kCafChunkHead;
    if (size < 0 || size > file.size() - at) size = file.size() - at;
    if (kind == "desc" && size >= 32) format = file.constData() + at;
    if (kind == "data" && format && size >= kCafEditCount) {
      const auto number = [&](int offset) { return qFromBigEndian<quint32>(format + offset); };
      if (QByteArray(format + 8, 4) != "lpcm" || number(12) != kCafLittleEndian) break;
      return checked(qFromBigEndian<double>(format), number(24), number(28),
                     file.mid(at + kCafEditCount, size - kCafEditCount));
    }
    at += size;
  }
  return std::nullopt;
}

std::optional<PcmSound> decodeWave(const QByteArray& file) {
  constexpr int kPlainSamples = 1;
  const char* format = nullptr;
  for (qint64 at = 12; at + 8 <= file.size();) {
    const QByteArray kind = file.mid(at, 4);
    const qint64 size =
        std::min<qint64>(qFromLittleEndian<quint32>(file.constData() + at + 4), file.size() - at - 8);
    at += 8;
    if (kind == "fmt " && size >= 16) format = file.constData() + at;
    if (kind == "data" && format) {
      const auto number = [&](int offset) { return qFromLittleEndian<quint16>(format + offset); };
      if (number(0) != kPlainSamples) break;
      return checked(qFromLittleEndian<quint32>(format + 4), number(2), number(14), file.mid(at, size));
    }
    at += size + size % 2;
  }
  return std::nullopt;
}

}  // namespace

std::optional<PcmSound> PcmSound::decode(const QByteArray& file) {
  if (file.startsWith("caff")) return decodeCaf(file);
  return file.startsWith("RIFF") && file.mid(8, 4) == "WAVE" ? decodeWave(file) : std::nullopt;
}

std::optional<PcmSound> PcmSound::read(const QString& path) {
  return decode(files::read(path).value_or(QByteArray()));
}

QByteArray PcmSound::toCaf() const {
  QByteArray file;
  QDataStream out(&file, QIODevice::WriteOnly);
  const auto put = [&](const QByteArray& bytes) -> QDataStream& {
    out.writeRawData(bytes.constData(), int(bytes.size()));
    return out;
  };
  put("caff") << quint16(1) << quint16(0);
  put("desc") << qint64(32) << double(rate);
  put("lpcm") << kCafLittleEndian << quint32(bytesInFrame()) << quint32(1) << quint32(channels)
              << quint32(16);
  const qint64 room = kCafSamplesAt - file.size() - 2 * kCafChunkHead - kCafEditCount;
  put("free") << room;
  put(QByteArray(room, '\0'));
  put("data") << qint64(kCafEditCount + samples.size()) << quint32(0);
  put(samples);
  return file;
}
