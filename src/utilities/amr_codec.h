#pragma once

#include <QByteArray>

// Voice notes as they travel: AMR-NB in its storage format, made from and turned into mono sound of 8 kHz and
// 16 bits. Whole files in memory, whoever has written them. Any thread; a minute of sound takes some tenths
// of a second to encode.
namespace amr {

// From AMR, or an MP4 or 3GP file that holds it. Null for anything else; AMR whose first frame can't be read
// comes back as it is. A frame counts only when something follows it, and sound ends after 100 seconds.
QByteArray decodeAmrToWave(const QByteArray& data);
// From a recording's CAF file or bare samples, at 12.2 kbit/s. Null when that is less than one frame.
QByteArray encodeWaveToAmr(const QByteArray& data);

// The second box of such a file as AMR; anything else as it is.
QByteArray amrDataFromMp4Container(const QByteArray& data);
// Where the sound begins in a CAF file of the chunks "desc", "free" and "data"; 0 in anything else.
qsizetype skipCafHeader(const QByteArray& data);

}  // namespace amr
