#pragma once

#include <optional>
#include <QImage>

// What the module for QR codes does. Any thread.
struct CodesModule {
  static constexpr char kName[] = "codes";
  virtual ~CodesModule() = default;

  // Of a picture in Format_Grayscale8 or Format_RGB32.
  virtual std::optional<QString> read(const QImage& picture) = 0;
  // One pixel a module, 0 where it is dark; null when the bytes fit into no code.
  virtual QImage encode(const QByteArray& bytes) = 0;
};
