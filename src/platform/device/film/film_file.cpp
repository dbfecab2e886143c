#include "platform/device/film/film_file.h"

#include "platform/device/film/film_module.h"
#include "platform/device/modules.h"
#include "platform/device/photos/picture_file.h"

#include <QFileInfo>

std::optional<FilmFacts> film_file::facts(const QString& path) {
  auto* const module = QFileInfo(path).isFile() ? modules::get<FilmModule>() : nullptr;
  return module ? module->facts(path) : std::nullopt;
}

QImage film_file::thumbnail(const QString& path, const QSizeF& limit, Qt::AspectRatioMode mode) {
  auto* const module = QFileInfo(path).isFile() ? modules::get<FilmModule>() : nullptr;
  if (!module) return {};
  return module->firstPicture(path,
                              [&](const QSize& size) { return picture_file::shrunk(size, limit, mode); });
}
