#include "utilities/amr_codec.h"

#include <opencore-amrnb/interf_dec.h>
#include <opencore-amrnb/interf_enc.h>
#include <cstring>
#include <QDataStream>
#include <QIODevice>
#include <QtEndian>

namespace {

const QByteArray kMagic = "#!AMR\n";
constexpr int kSamples = 160, kPcmBytes = 2 * kSamples;  // of a frame
constexpr int kLargestFrame = 32;
constexpr qsizetype kLongestSound = 100 * 16000;  // bytes; no voice note is longer than a minute

quint32 numberAt(const QByteArray& data, qsizetype at) {
  return qFromBigEndian<quint32>(data.constData() + at);
}

// The size of the frame that begins there, its header byte included; 0 when there is none to be used.
int readAmrFrame(const QByteArray& data, qsizetype at) {
  constexpr int kSizes[16] = {13, 14, 16, 18, 20, 21, 27, 32};  // the other types hold no speech
  if (at >= data.size()) return 0;
  const int size = kSizes[quint8(data[at]) >> 3 & 15];
  return at + size < data.size() ? size : 0;
}

QByteArray waveHeader(qsizetype bytes) {
  QByteArray header;
  QDataStream out(&header, QIODevice::WriteOnly);
  out.setByteOrder(QDataStream::LittleEndian);
  out.writeRawData("RIFF", 4);
  out << quint32(40 + bytes);
  out.writeRawData("WAVEfmt ", 8);
  out << quint32(20) << quint16(1) << quint16(1) << quint32(8000) << quint32(16000) << quint16(2)
      << quint16(16) << quint32(0);
  out.writeRawData("data", 4);
  out << quint32(bytes);
  return header;
}

QByteArray encodePcmToAmr(const char* pcm, qsizetype frames) {
  void* encoder = frames > 0 ? Encoder_Interface_init(0) : nullptr;
  if (!encoder) return {};
  QByteArray file = kMagic;
  file.reserve(kMagic.size() + frames * kLargestFrame);
  for (; frames > 0; --frames, pcm += kPcmBytes) {
    short samples[kSamples];  // the codec writes into its input
    qFromLittleEndian<qint16>(pcm, kSamples, samples);
    unsigned char frame[kLargestFrame];
    file.append(reinterpret_cast<char*>(frame), Encoder_Interface_Encode(encoder, MR122, samples, frame, 0));
  }
  Encoder_Interface_exit(encoder);
  return file;
}

}  // namespace

QByteArray amr::amrDataFromMp4Container(const QByteArray& data) {
  constexpr qsizetype kShortest = 50, kBoxHead = 8, kLeastType = 16;
  if (data.size() < kShortest || data.mid(4, 4) != "ftyp") return data;
  const qsizetype box = std::max<qsizetype>(kLeastType, numberAt(data, 0) / 4 * 4);
  if (box + kBoxHead > data.size() || numberAt(data, box) < kBoxHead) return data;
  return kMagic + data.mid(box + kBoxHead, numberAt(data, box) - kBoxHead);
}

QByteArray amr::decodeAmrToWave(const QByteArray& file) {
  const QByteArray data = file.startsWith(kMagic) ? file : amrDataFromMp4Container(file);
  if (!data.startsWith(kMagic)) return {};
  qsizetype at = kMagic.size();
  const int size = readAmrFrame(data, at);
  if (size == 0) return data;
  void* decoder = Decoder_Interface_init();
  if (!decoder) return {};
  QByteArray sound;
  // All frames are of the first one's mode; whatever else stands between them is passed over.
  for (const char header = data[at]; at >= 0 && at + size < data.size() && sound.size() < kLongestSound;
       at = data.indexOf(header, at + size)) {
    unsigned char frame[kLargestFrame] = {};
    std::memcpy(frame, data.constData() + at, size_t(size));
    short samples[kSamples];
    Decoder_Interface_Decode(decoder, frame, samples, 0);
    qToLittleEndian<qint16>(samples, kSamples, samples);
    sound.append(reinterpret_cast<char*>(samples), kPcmBytes);
  }
  Decoder_Interface_exit(decoder);
  return waveHeader(sound.size()) + sound;
}

qsizetype amr::skipCafHeader(const QByteArray& data) {
  constexpr qsizetype kChunkHead = 12;
  if (!data.startsWith("caff")) return 0;
  qsizetype at = 8, size = 0;
  for (const char* type : {"desc", "free", "data"}) {
    at += size;
    if (at + kChunkHead > data.size() || data.mid(at, 4) != type) return 0;
    size = numberAt(data, at + 8);
    if (size == 0) return 0;
    at += kChunkHead;
  }
  return at;
}

QByteArray amr::encodeWaveToAmr(const QByteArray& data) {
  const qsizetype start = skipCafHeader(data);
  return encodePcmToAmr(data.constData() + start, (data.size() - start) / kPcmBytes);
}
