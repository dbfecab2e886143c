#include "platform/device/pdf/module/written_texts.h"

#include <algorithm>
#include <array>
#include <QMap>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QtEndian>

namespace {

struct Note {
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

// `most` is the room of a line, in Chinese characters.
QStringList linesOf(const QString& text, double most) {
  QStringList lines{QString()};
  double width = 0;
  for (const QChar c : text) {
    const bool isBreak = c == '\n' || c == '\r';
    const double own = c.unicode() < 0x80 ? 0.5 : 1;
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

// Empty without a text.
QByteArray lookOf(const QByteArray& note, bool isField) {
  static const QRegularExpression place(R"(/Rect\s*\[\s*([-\d.]+)\s+([-\d.]+)\s+([-\d.]+)\s+([-\d.]+))");
  static const QRegularExpression style(R"(/DA\s*\(([^)]*?)/\S+\s+([\d.]+)\s+Tf([^)]*)\))");
  static const QRegularExpression turn(R"(/(?:Rotate|R)\s+(90|180|270)\b)");
  constexpr std::array kTurned{"1 0 0 1 0 0", "0 1 -1 0 0 0", "-1 0 0 -1 0 0", "0 -1 1 0 0 0"};
  constexpr double kMargin = 2, kLineHeight = 1.35;
  const QString source = QString::fromLatin1(note), text = textOf(note, source, isField);
  const auto rect = place.match(source), given = style.match(source);
  if (text.isEmpty() || !rect.hasMatch()) return {};
  double width = std::abs(rect.captured(3).toDouble() - rect.captured(1).toDouble());
  double height = std::abs(rect.captured(4).toDouble() - rect.captured(2).toDouble());
  const int turns = turn.match(source).captured(1).toInt() / 90;
  if (turns % 2 == 1) std::swap(width, height);
  double size = given.captured(2).toDouble();
  if (size <= 0) size = std::clamp(0.7 * height, 4.0, 12.0);  // it is to fit

  const QStringList lines = linesOf(text, (width - kMargin) / size);
  const double rest = height - kLineHeight * size * double(lines.size());
  double y = height - std::clamp(rest / 2, 0.0, 0.3 * size) - size;
  const QByteArray box = "0 0 " + QByteArray::number(width) + ' ' + QByteArray::number(height);
  QByteArray drawing = "q " + box + " re W n BT " + (given.captured(1) + given.captured(3)).toLatin1() +
                       " /F " + QByteArray::number(size) + " Tf ";
  for (const QString& line : lines) {
    QByteArray units(2 * line.size(), Qt::Uninitialized);
    qToBigEndian<char16_t>(line.utf16(), line.size(), units.data());
    drawing += "1 0 0 1 " + QByteArray::number(kMargin) + ' ' + QByteArray::number(y) + " Tm <" +
               units.toHex() + "> Tj ";
    y -= kLineHeight * size;
  }
  drawing += "ET Q";
  return "<</Type/XObject/Subtype/Form/BBox[" + box + "]/Matrix[" + kTurned[size_t(turns)] +
         "]/Resources<</Font<</F<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H"
         "/DescendantFonts[<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/DW 1000/W[1 95 500]"
         "/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>>>]>>>>>>/Length " +
         QByteArray::number(drawing.size()) + ">>stream\n" + drawing + "\nendstream";
}

// Those that have a text and no look, by their numbers. The last version of each counts, whoever wrote it.
QMap<QByteArray, Note> notesWithoutLook(const QByteArray& pdf) {
  constexpr int kMost = 2000;
  constexpr qsizetype kLongest = 8 << 10, kLongestNumber = 10;
  static const QRegularExpression head(R"((\d+) 0 obj\s*(<<.*>>)\s*$)",
                                       QRegularExpression::DotMatchesEverythingOption);
  QMap<qsizetype, bool> places;  // and whether a field is there
  for (const QByteArray kind : {"/FreeText", "/Subtype /Annot ", "/Subtype/Annot "}) {
    qsizetype at = pdf.indexOf(kind);
    for (int i = 0; i < kMost && at >= 0; ++i, at = pdf.indexOf(kind, at + 1))
      places.insert(at, kind != "/FreeText");
  }
  QMap<QByteArray, Note> notes;
  for (const auto& [at, isField] : places.asKeyValueRange()) {
    const QByteArray before = pdf.sliced(std::max<qsizetype>(at - kLongest, 0), std::min(at, kLongest));
    const QByteArray after = pdf.mid(at, kLongest);
    const qsizetype begin = before.lastIndexOf(" 0 obj"), end = after.indexOf("endobj");
    if (begin < 0 || end < 0) continue;
    const qsizetype number = std::max<qsizetype>(begin - kLongestNumber, 0);
    const auto object = head.match(QString::fromLatin1(before.mid(number) + after.first(end)));
    if (!object.hasMatch()) continue;
    const QByteArray known = object.captured(1).toLatin1(), content = object.captured(2).toLatin1();
    const QByteArray look = content.contains("/AP") ? QByteArray() : lookOf(content, isField);
    notes.remove(known);
    if (!look.isEmpty()) notes.insert(known, {content, look});
  }
  return notes;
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
  const auto add = [&](const QByteArray& number, const QByteArray& content) {
    const quint32 place = quint32(pdf.size() + added.size()), bytes = qToBigEndian(place);
    added += number + " 0 obj\n" + content + "\nendobj\n";
    lines += number + " 1\n" + QByteArray::number(place).rightJustified(10, '0') + " 00000 n \n";
    numbers += number + " 1 ";
    places += '\1' + QByteArray(reinterpret_cast<const char*>(&bytes), sizeof bytes) + '\0';
  };
  qint64 next = size.captured(1).toLongLong();
  for (const auto& [known, note] : notes.asKeyValueRange()) {
    const QByteArray number = QByteArray::number(next++);
    add(known, note.content.chopped(2) + "/AP<</N " + number + " 0 R>>>>");
    add(number, note.look);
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
