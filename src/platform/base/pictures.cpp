#include "platform/base/pictures.h"

#include <cmath>
#include <mutex>
#include <optional>
#include <QCache>
#include <QColor>
#include <QDirIterator>
#include <QFile>
#include <QHash>
#include <QPainter>
#include <QSvgRenderer>
#include <QXmlStreamReader>

namespace {

// One line of the catalogue.
struct Entry {
  QSizeF size;
  QString glyph;
  QString color;
  QString ground;  // "square", "tile", "disc", "ring" or none
  QString groundColor;
  double glyphSize = 0;
  bool isSoft = false;
};

struct Catalogue {
  QHash<QString, QString> colors;
  QHash<QString, Entry> entries;
};

struct Name {
  QString skin = QStringLiteral("blue");
  QString base;
};

// Every picture that a screen asks for comes through here.
Name parsed(const QString& name) {
  QStringView base = name;
  const auto leaveOut = [&base](std::initializer_list<QStringView> endings) {
    for (const QStringView ending : endings) {
      if (base.endsWith(ending)) return base.chop(ending.size());
    }
  };
  leaveOut({u".png", u".gif", u".jpg"});
  leaveOut({u"@2x", u"@3x"});
  leaveOut({u"-568h", u"_568h", u"@568h", u"-750", u"_750", u"@750", u"-g5", u"_g5", u"@g5"});
  for (const QStringView skin :
       {QStringView(u"blue"), QStringView(u"green"), QStringView(u"pink"), QStringView(u"purple")}) {
    if (!base.startsWith(skin) || !base.sliced(skin.size()).startsWith(u"122/")) continue;
    return {skin.toString(), base.sliced(skin.size() + 4).toString()};
  }
  return {.base = base.toString()};
}

QByteArray contentOf(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Every start reads it, so the words stay views of the text until they are kept.
Catalogue readCatalogue() {
  Catalogue catalogue;
  const QString text = QString::fromUtf8(contentOf(QStringLiteral(":/pictures/catalogue.txt")));
  for (const QStringView line : QStringView(text).split(u'\n')) {
    const QList<QStringView> words = line.split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty() || words[0].startsWith(u'#')) continue;
    if (words[0] == QLatin1String("color")) {
      catalogue.colors.insert(words.value(1).toString(), words.value(2).toString());
      continue;
    }
    const QStringView size = words.value(1);
    const qsizetype cross = size.indexOf(u'x');
    Entry entry{.size = {size.left(cross).toDouble(), size.mid(cross + 1).toDouble()},
                .glyph = words.value(2).toString(),
                .color = words.value(3).toString()};
    for (const QStringView word : words.mid(4)) {
      const qsizetype equals = word.indexOf(u'=');
      if (word == QLatin1String("soft")) {
        entry.isSoft = true;
      } else if (word.startsWith(QLatin1String("glyph="))) {
        entry.glyphSize = word.mid(equals + 1).toDouble();
      } else {
        entry.ground = word.left(equals).toString();
        entry.groundColor = word.mid(equals + 1).toString();
      }
    }
    catalogue.entries.insert(words[0].toString(), entry);
  }
  return catalogue;
}

const Catalogue& catalogue() {
  static const Catalogue read = readCatalogue();
  return read;
}

QString colorNamed(const QString& name, const QString& skin) {
  return name.startsWith('#') ? name : catalogue().colors.value(name == QLatin1String("skin") ? skin : name);
}

// The drawing of a glyph file, without its <svg> element.
QString drawingOf(const QString& glyph) {
  const QString svg = QString::fromUtf8(contentOf(QStringLiteral(":/pictures/glyphs/%1.svg").arg(glyph)));
  const qsizetype start = svg.indexOf('>', svg.indexOf(QLatin1String("<svg"))) + 1;
  return svg.mid(start, svg.lastIndexOf(QLatin1String("</svg>")) - start);
}

// Lines keep their weight whatever size the glyph is shown at, and grow a little on large pictures.
double lineWeight(double glyphSize) { return glyphSize <= 30 ? 1.5 : 1.5 * std::pow(glyphSize / 30, 0.7); }

QString groundOf(const Entry& entry, const QString& skin) {
  const double w = entry.size.width(), h = entry.size.height();
  const QString color = colorNamed(entry.groundColor, skin);
  if (entry.ground == QLatin1String("ring")) {
    return QStringLiteral(
               "<ellipse cx='%1' cy='%2' rx='%3' ry='%4' fill='none' stroke='%5' stroke-width='1.5'/>")
        .arg(w / 2)
        .arg(h / 2)
        .arg(w / 2 - 1)
        .arg(h / 2 - 1)
        .arg(color);
  }
  // The light comes from above.
  const QColor base(color);
  const auto lit = [](int part) { return part + (255 - part) / 7; };
  const QString light = QColor(lit(base.red()), lit(base.green()), lit(base.blue())).name();
  const double side = std::min(w, h);
  const double radius = entry.ground == QLatin1String("disc")   ? side / 2
                        : entry.ground == QLatin1String("tile") ? side * 0.18
                                                                : 0;
  return QStringLiteral(
             "<defs><linearGradient id='g' x1='0' y1='0' x2='0' y2='1'><stop offset='0' stop-color='%1'/>"
             "<stop offset='1' stop-color='%2'/></linearGradient></defs>"
             "<rect width='%3' height='%4' rx='%5' ry='%5' fill='url(#g)'/>")
      .arg(light, color)
      .arg(w)
      .arg(h)
      .arg(radius);
}

QByteArray composed(const Entry& entry, const QString& skin) {
  const double w = entry.size.width(), h = entry.size.height();
  const double glyphSize =
      entry.glyphSize > 0 ? entry.glyphSize : std::min(w, h) * (entry.ground.isEmpty() ? 1 : 0.62);
  const double scale = glyphSize / 24;
  const QString color = colorNamed(entry.color, skin);
  QString svg =
      QStringLiteral("<svg xmlns='http://www.w3.org/2000/svg' width='%1' height='%2' viewBox='0 0 %1 %2'>")
          .arg(w)
          .arg(h);
  if (!entry.ground.isEmpty()) svg += groundOf(entry, skin);
  svg += QStringLiteral(
             "<g transform='translate(%1 %2) scale(%3)' %5 stroke='currentColor' stroke-width='%4' "
             "stroke-linecap='round' stroke-linejoin='round'>")
             .arg((w - glyphSize) / 2)
             .arg((h - glyphSize) / 2)
             .arg(scale)
             .arg(lineWeight(glyphSize) / scale)
             .arg(entry.isSoft ? QLatin1String("fill='currentColor' fill-opacity='0.18'")
                               : QLatin1String("fill='none'"));
  svg += drawingOf(entry.glyph) + QLatin1String("</g></svg>");
  return svg.replace(QLatin1String("currentColor"), color).toUtf8();
}

// The picture as SVG: a file of its own, or a glyph as the catalogue tells.
QByteArray svgOf(const Name& name) {
  QByteArray own = contentOf(QStringLiteral(":/pictures/whole/%1.svg").arg(name.base));
  if (!own.isEmpty())
    return own.replace("currentColor", colorNamed(QStringLiteral("skin"), name.skin).toUtf8());
  const auto entry = catalogue().entries.constFind(name.base);
  return entry == catalogue().entries.constEnd() ? QByteArray() : composed(*entry, name.skin);
}

QImage drawn(const Name& name, double scale) {
  const QByteArray svg = svgOf(name);
  if (svg.isEmpty()) return {};
  QSvgRenderer renderer(svg);
  QImage image((QSizeF(renderer.defaultSize()) * scale).toSize().expandedTo({1, 1}),
               QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  renderer.render(&painter);
  painter.end();
  image.setDevicePixelRatio(scale);
  return image;
}

}  // namespace

QImage pictures::named(const QString& name, double scale) {
  static std::mutex mutex;
  static QCache<std::pair<QString, double>, QImage> cache(48 * 1024);  // KiB
  // Asked at every paint, so the name is taken apart only for a picture that has to be drawn.
  const std::pair key(name, scale);
  {
    std::lock_guard lock(mutex);
    if (const QImage* known = cache.object(key)) return *known;
  }
  const QImage image = drawn(parsed(name), scale);
  std::lock_guard lock(mutex);
  cache.insert(key, new QImage(image), 1 + int(image.sizeInBytes() / 1024));
  return image;
}

QSizeF pictures::sizeOf(const QString& name) {
  const QString base = parsed(name).base;
  QFile file(QStringLiteral(":/pictures/whole/%1.svg").arg(base));
  if (file.open(QIODevice::ReadOnly)) {
    QXmlStreamReader svg(&file);
    svg.readNextStartElement();
    return {svg.attributes().value("width").toDouble(), svg.attributes().value("height").toDouble()};
  }
  const auto entry = catalogue().entries.constFind(base);
  return entry == catalogue().entries.constEnd() ? QSizeF() : entry->size;
}

QString pictures::animationPath(const QString& name) {
  const Name wanted = parsed(name);
  for (const QString& folder : {wanted.skin + QStringLiteral("122/"), QString()}) {
    const QString path = QStringLiteral(":/animations/") + folder + wanted.base + QStringLiteral(".gif");
    if (QFile::exists(path)) return path;
  }
  return {};
}

QStringList pictures::allNames() {
  QStringList names = catalogue().entries.keys();
  const QString root = QStringLiteral(":/pictures/whole/");
  for (QDirIterator it(root, {"*.svg"}, QDir::Files, QDirIterator::Subdirectories); it.hasNext();) {
    names.append(it.next().mid(root.size()).chopped(4));
  }
  names.sort();
  return names;
}
