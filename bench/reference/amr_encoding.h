#pragma once

#include <opencore-amrnb/interf_enc.h>

#include <algorithm>
#include <QByteArray>
#include <span>

// The plain side of the voice notes' bar. Only a header, so that only the program that measures it links the
// codec.
namespace plain {

// An AMR file of 12.2 kbit/s from samples of 8 kHz; what doesn't fill a frame is left out.
inline QByteArray amrOf(std::span<const short> samples) {
  QByteArray file("#!AMR\n");
  void* encoder = Encoder_Interface_init(0);
  for (; samples.size() >= 160; samples = samples.subspan(160)) {
    short frame[160];  // the codec writes into its input
    std::copy_n(samples.begin(), 160, frame);
    unsigned char bytes[32];
    file.append(reinterpret_cast<char*>(bytes), Encoder_Interface_Encode(encoder, MR122, frame, bytes, 0));
  }
  Encoder_Interface_exit(encoder);
  return file;
}

}  // namespace plain
