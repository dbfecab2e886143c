#pragma once

#include <optional>
#include <QByteArray>
#include <QString>

// Sound as plain samples: 16 bits, signed, little-endian, the channels in turn. A value; any thread.
struct PcmSound {
  int rate = 8000;
  int channels = 1;
  QByteArray samples;

  int bytesInFrame() const { return 2 * channels; }
  double duration() const { return double(samples.size() / bytesInFrame()) / rate; }

  // From the bytes of a CAF or WAVE file of such samples; none for anything else. A cut file gives what is
  // there.
  static std::optional<PcmSound> decode(const QByteArray& file);
  static std::optional<PcmSound> read(const QString& path);
  // A CAF file with the chunks "desc", "free" and "data"; the samples begin at byte 4096.
  QByteArray toCaf() const;
};
