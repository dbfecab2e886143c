#pragma once

#include <QPainter>

// The round white handle of switches and sliders, with its soft shadow.
void drawKnob(QPainter& painter, const QPointF& center, double radius);
