#include "platform/device/pdf/module/written_texts.h"

#include <algorithm>
#include <array>
#include <QFontMetricsF>
#include <QMap>
#include <QPainterPath>
#include <QRegularExpression>
#include <QSet>
#include <QStringDecoder>
#include <QtEndian>

namespace {

struct Note {
  int generation;
  bool isField;
  QByteArray content, look;
};

QByteArray stringAt(const QByteArray& object, qsizetype at) {
  if (object.at(at) == '<') return QByteArray::fromHex(object.mid(at, object.indexOf('>', at) - at));
  const auto isOctal = [&](qsizetype i) {
    return i < object.size() && object.at(i) >= '0' && object.at(i) <= '7';
  };
  QByteArray text;
  for (int depth = 0; at < object.size(); ++at) {
    const char c = object.at(at);
    if (c == '\\' && isOctal(at + 1)) {
      int code = 0;
      for (int i = 0; i < 3 && isOctal(at + 1); ++i) code = 8 * code + object.at(++at) - '0';
      text += char(code);
    } else if (c == '\\' && ++at < object.size()) {
      text += object.at(at) == 'n' ? '\n' : object.at(at) == 'r' ? '\r' : object.at(at);
    } else if (c == ')' && --depth == 0) {
      break;
    } else if (c != '(' || depth++ > 0) {
      text += c;
    }
  }
  return text;
}

QString textOf(const QByteArray& note, const QString& source, bool isField) {
  static const QRegularExpression value(R"(/V\s*(?=\(|<[^<]))"), content(R"(/Contents\s*(?=\(|<[^<]))");
  const auto found = (isField ? value : content).match(source);
  if (!found.hasMatch()) return {};
  const QByteArray bytes = stringAt(note, found.capturedEnd());
  if (!bytes.startsWith("\xFE\xFF")) return QString::fromLatin1(bytes);
  return QStringDecoder(QStringDecoder::Utf16BE)(bytes);
}

constexpr double kEm = 100;

// The library would take a Chinese font that lacks signs such as a tick or a number in a circle.
QFont completeFont() {
  QFont font("Noto Sans CJK SC");  // as the program has everywhere
  font.setPixelSize(int(kEm));
  font.setHintingPreference(QFont::PreferNoHinting);
  return font;
}

// `most` is the room of a line, in the height of its letters.
QStringList linesOf(const QString& text, double most) {
  const QFontMetricsF metrics(completeFont());
  QStringList lines{QString()};
  double width = 0;
  for (const QChar c : text) {
    const bool isBreak = c == '\n' || c == '\r';
    const double own = c.isLowSurrogate() ? 0 : c.isHighSurrogate() ? 1 : metrics.horizontalAdvance(c) / kEm;
    if (isBreak || width + own > most) {
      lines.append(QString());
      width = 0;
    }
    if (isBreak) continue;
    lines.last() += c;
    width += own;
  }
  return lines;
}

QByteArray shapesOf(const QString& line) {
  QPainterPath path;
  path.addText(0, 0, completeFont(), line);
  QByteArray shapes;
  int curve = 0;  // its points so far
  for (int i = 0; i < path.elementCount(); ++i) {
    const QPainterPath::Element point = path.elementAt(i);
    shapes += QByteArray::number(point.x, 'f', 1) + ' ' + QByteArray::number(-point.y, 'f', 1);
    if (point.isMoveTo() || point.isLineTo()) {
      shapes += point.isMoveTo() ? " m " : " l ";
    } else {
      curve = (curve + 1) % 3;
      shapes += curve == 0 ? " c " : " ";
    }
  }
  return shapes + "f ";
}

// Empty without a text.
QByteArray lookOf(const QByteArray& note, bool isField) {
  static const QRegularExpression place(R"(/Rect\s*\[\s*([-\d.]+)\s+([-\d.]+)\s+([-\d.]+)\s+([-\d.]+))");
  static const QRegularExpression style(R"(/DA\s*\(([^)]*?)/\S+\s+([\d.]+)\s+Tf([^)]*)\))");
  static const QRegularExpression turn(R"(/(?:Rotate|R)\s+(90|180|270)\b)");
  constexpr std::array kTurned{"1 0 0 1 0 0", "0 1 -1 0 0 0", "-1 0 0 -1 0 0", "0 -1 1 0 0 0"};
  constexpr double kMargin = 2, kLineHeight = 1.35;
  constexpr int kMostSteps = 12;  // to a third of its size
  const QString source = QString::fromLatin1(note), text = textOf(note, source, isField);
  const auto rect = place.match(source), given = style.match(QString(source).replace("\\n", " "));
  if (text.isEmpty() || !rect.hasMatch()) return {};
  double width = std::abs(rect.captured(3).toDouble() - rect.captured(1).toDouble());
  double height = std::abs(rect.captured(4).toDouble() - rect.captured(2).toDouble());
  const int turns = turn.match(source).captured(1).toInt() / 90;
  if (turns % 2 == 1) std::swap(width, height);
  double size = given.captured(2).toDouble();
  if (size <= 0) size = std::clamp(0.7 * height, 4.0, 12.0);  // it is to fit

  QStringList lines = linesOf(text, (width - kMargin) / size);
  const auto isTooHigh = [&] { return (kLineHeight * double(lines.size() - 1) + 1) * size > height; };
  for (int step = 0; step < kMostSteps && lines.size() > 1 && isTooHigh(); ++step) {
    size *= 0.9;
    lines = linesOf(text, (width - kMargin) / size);
  }
  const double rest = height - kLineHeight * size * double(lines.size());
  double y = height - std::clamp(rest / 2, 0.0, 0.3 * size) - size;
  const QByteArray box = "0 0 " + QByteArray::number(width) + ' ' + QByteArray::number(height);
  QByteArray drawing = "q " + box + " re W n " + (given.captured(1) + given.captured(3)).toLatin1() + ' ';
  for (const QString& line : lines) {
    const QByteArray scale = QByteArray::number(size / kEm);
    drawing += "q " + scale + " 0 0 " + scale + ' ' + QByteArray::number(kMargin) + ' ' +
               QByteArray::number(y) + " cm " + shapesOf(line) + "Q ";
    y -= kLineHeight * size;
  }
  drawing += 'Q';
  return "<</Type/XObject/Subtype/Form/BBox[" + box + "]/Matrix[" + kTurned[size_t(turns)] + "]/Length " +
         QByteArray::number(drawing.size()) + ">>stream\n" + drawing + "\nendstream";
}

// By their numbers.
struct Objects {
  QMap<QByteArray, Note> notes;
  QMap<QByteArray, QByteArray> fields;  // that stand in several places, each of them a note
  QSet<QByteArray> heaps;
};

// The last version of each counts, whoever wrote it, and the number of one that was deleted may be something
// else by then, in the next generation.
Objects objectsOf(const QByteArray& pdf) {
  constexpr int kMost = 2000;
  constexpr qsizetype kLongest = 8 << 10, kLongestName = 16;
  constexpr QByteArrayView kBegin = " obj", kEnd = "endobj";
  static const QRegularExpression nameForm(R"((\d+) (\d+)$)");
  static const QRegularExpression contentForm(R"(^\s*(<<.*>>)\s*$)",
                                              QRegularExpression::DotMatchesEverythingOption);
  Objects objects;
  int examined = 0;
  for (qsizetype at = pdf.indexOf(kBegin); at >= 0 && examined < kMost; at = pdf.indexOf(kBegin, at + 1)) {
    const qsizetype longest = std::min(at, kLongestName);
    const auto name = nameForm.match(QString::fromLatin1(pdf.sliced(at - longest, longest)));
    if (!name.hasMatch()) continue;
    const QByteArray number = name.captured(1).toLatin1();
    objects.notes.remove(number);
    objects.fields.remove(number);
    objects.heaps.remove(number);
    const QByteArrayView rest = QByteArrayView(pdf).sliced(at + kBegin.size());
    QByteArrayView object = rest.first(std::min(rest.size(), kLongest));
    const qsizetype end = object.indexOf(kEnd);
    if (end >= 0) object = object.first(end);
    // Poppler sets each letter that the font of a form lacks between "q" and "Q". The library then goes back
    // to where the line begins, so that they lie in a heap.
    if (object.contains("q\n/popplerfont")) objects.heaps.insert(number);
    const bool isPlace = object.contains("/Subtype /Annot ") || object.contains("/Subtype/Annot ");
    const bool isField = object.contains("/Kids") && object.contains("/V");
    if (end < 0 || !(isPlace || isField || object.contains("/FreeText"))) continue;
    ++examined;
    const QByteArray content = contentForm.match(QString::fromLatin1(object)).captured(1).toLatin1();
    if (isField) {
      objects.fields.insert(number, content);
    } else {
      objects.notes.insert(number, {name.captured(2).toInt(), isPlace, content, {}});
    }
  }
  return objects;
}

// Those that have a text.
QMap<QByteArray, Note> notesWithoutLook(const QByteArray& pdf) {
  static const QRegularExpression fieldForm(R"(/Parent\s+(\d+))");
  static const QRegularExpression lookForm(R"(/AP\s*<<\s*/N\s+(\d+)\s+\d+\s+R\s*>>)");
  qsizetype left = 256 << 10;  // their shapes take some hundred times as much
  Objects objects = objectsOf(pdf);
  objects.notes.removeIf([&](const auto& entry) {
    Note& note = *entry;
    const QString source = QString::fromLatin1(note.content);
    const auto numberIn = [&](const QRegularExpression& form) {
      return form.match(source).captured(1).toLatin1();
    };
    if (objects.heaps.contains(numberIn(lookForm)))
      note.content = QString(source).remove(lookForm).toLatin1();
    if (left > 0 && !note.content.contains("/AP")) {
      note.look = lookOf(note.content + objects.fields.value(numberIn(fieldForm)), note.isField);
      left -= note.content.size();
    }
    return note.look.isEmpty();
  });
  return objects.notes;
}

}  // namespace

// As if an editor had saved the file once more: the changed objects, and a table of them in the form of the
// last one.
QByteArray written_texts::looks(const QByteArray& pdf) {
  static const QRegularExpression sizeEntry(R"(/Size\s+(\d+))"), rootEntry(R"(/Root\s+\d+\s+\d+\s+R)");
  constexpr qsizetype kLongestEnd = 40, kLongestTrailer = 2000;
  const auto notes = notesWithoutLook(pdf);
  if (notes.isEmpty() || pdf.contains("/Encrypt")) return {};
  const QByteArray end = pdf.mid(pdf.lastIndexOf("startxref"), kLongestEnd);
  const qsizetype table = end.simplified().split(' ').value(1).toLongLong();
  if (table <= 0 || table >= pdf.size()) return {};
  const bool isPlain = pdf.mid(table, 4) == "xref";
  const qsizetype trailer = isPlain ? pdf.indexOf("trailer", table) : table;
  const QString last = QString::fromLatin1(pdf.mid(trailer, kLongestTrailer));
  const auto size = sizeEntry.match(last), root = rootEntry.match(last);
  if (trailer < 0 || !size.hasMatch() || !root.hasMatch()) return {};

  QByteArray added = "\n", lines, numbers, places;
  const auto add = [&](const QByteArray& number, int generation, const QByteArray& content) {
    const quint32 place = quint32(pdf.size() + added.size()), bytes = qToBigEndian(place);
    const QByteArray version = QByteArray::number(generation);
    added += number + ' ' + version + " obj\n" + content + "\nendobj\n";
    lines += number + " 1\n" + QByteArray::number(place).rightJustified(10, '0') + ' ' +
             version.rightJustified(5, '0') + " n \n";
    numbers += number + " 1 ";
    places += '\1' + QByteArray(reinterpret_cast<const char*>(&bytes), sizeof bytes) + char(generation);
  };
  qint64 next = size.captured(1).toLongLong();
  for (const auto& [known, note] : notes.asKeyValueRange()) {
    const QByteArray number = QByteArray::number(next++);
    add(known, note.generation, note.content.chopped(2) + "/AP<</N " + number + " 0 R>>>>");
    add(number, 0, note.look);
  }
  const QByteArray begin = QByteArray::number(pdf.size() + added.size());
  const QByteArray entries = "/Size " + QByteArray::number(next + 1) + "/Prev " + QByteArray::number(table) +
                             root.captured().toLatin1();
  added += isPlain ? "xref\n" + lines + "trailer\n<<" + entries + ">>"
                   : QByteArray::number(next) + " 0 obj\n<</Type/XRef/W[1 4 1]/Index[" + numbers + ']' +
                         entries + "/Length " + QByteArray::number(places.size()) + ">>stream\n" + places +
                         "\nendstream\nendobj";
  return added + "\nstartxref\n" + begin + "\n%%EOF\n";
}
