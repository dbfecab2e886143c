#pragma once

#include <QByteArray>

// A drawn head and shoulders as a PNG file of 160 x 160 pixels; the same person gets the same each time.
QByteArray portraitOf(quint32 personId, bool isWoman);
