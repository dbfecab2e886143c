#pragma once

#include <QByteArray>
#include <QSize>

// Drawn pictures for the feed of the loopback service, as JPEG. The same seed gives the same picture.
namespace scenery {

enum class Kind { kMountains, kSea, kCity, kChart };

QByteArray jpeg(Kind kind, quint32 seed, const QSize& size);

}  // namespace scenery
