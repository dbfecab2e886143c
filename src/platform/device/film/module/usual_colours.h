#pragma once

#include <QImage>

extern "C" {
#include <libavutil/pixfmt.h>
}

// Phones record for screens that show light far brighter than a white page. On a usual one such a film would
// be grey and pale. This gives its picture, once it is RGB, the colours that a usual film of the same would
// have; the brightest parts come close to white.
bool isForBrightScreens(AVColorTransferCharacteristic curve);
void giveUsualColours(QImage& picture, AVColorTransferCharacteristic curve);
