#pragma once

#include <atomic>
#include <QColor>

// Colours as the screens name them: parts of 255, or a level of white from 0 to 1.
inline QColor rgb(int red, int green, int blue, double alpha = 1) {
  return QColor::fromRgbF(red / 255.0F, green / 255.0F, blue / 255.0F, static_cast<float>(alpha));
}
inline QColor white(double level, double alpha = 1) {
  const auto part = static_cast<float>(level);
  return QColor::fromRgbF(part, part, part, static_cast<float>(alpha));
}
inline QColor faded(QColor color, double by) {
  color.setAlphaF(static_cast<float>(color.alphaF() * by));
  return color;
}

// The few colours that all controls share, so that they look like one family.
namespace palette {
// The colour of what can be pressed or is on. Views take it when they are made; the skin sets it.
inline std::atomic<QRgb> currentTint{qRgb(29, 147, 221)};
inline QColor tint() { return QColor(currentTint); }
inline QColor text() { return rgb(34, 37, 41); }
inline QColor secondaryText() { return rgb(104, 109, 116); }
inline QColor placeholder() { return rgb(142, 146, 152); }
inline QColor disabledText() { return rgb(190, 194, 199); }
inline QColor track() { return rgb(221, 224, 228); }
inline QColor hairline() { return rgb(206, 209, 213); }
inline QColor fieldBackground() { return rgb(239, 241, 243); }
inline QColor selection() { return faded(tint(), 0.24); }
}  // namespace palette
