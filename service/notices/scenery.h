#pragma once

#include <QByteArray>
#include <QSize>

// Hills below a sun as a JPEG file, in colours that go by the hue (0 to 359).
QByteArray sceneryOf(const QSize& size, int hue);
