#include "support/fuzzer.h"

#include <QRegularExpression>

Fuzzer::Fuzzer() : Dice(quint32(qEnvironmentVariableIntValue("FUZZ_SEED"))) {}

int Fuzzer::rounds(int usually) { return usually * std::max(1, qEnvironmentVariableIntValue("FUZZ_TIMES")); }

void Fuzzer::overwrite(QByteArray& bytes, qsizetype from) {
  if (bytes.size() <= from) return;
  for (int hits = oneOf({1, 1, 1, 2, 3, 8}); hits > 0; --hits) {
    const qsizetype room = bytes.size() - from;
    const qsizetype place = from + below(oneIn(2) ? std::min<qsizetype>(room, 64) : room);
    const char old = bytes.at(place);
    const char value = char(oneOf({0, 0, 0xff, 0x7f, 0x80, old + 1, old - 1, below(16), below(256)}));
    std::fill_n(bytes.begin() + place, std::min<qsizetype>(oneOf({1, 1, 1, 2, 4}), bytes.size() - place),
                value);
  }
}

QByteArray Fuzzer::damaged(QByteArray bytes, const QByteArrayList& words) {
  do {
    const qsizetype place = below(bytes.size() + 1), length = 1 + below(oneIn(4) ? 200 : 8);
    switch (below(words.isEmpty() ? 7 : 11)) {
      case 0:
        bytes.truncate(place);
        break;
      case 1:
        bytes.remove(place, length);
        break;
      case 2:
        bytes.insert(place, bytes.mid(below(bytes.size() + 1), length).repeated(oneOf({1, 1, 2, 300})));
        break;
      case 3:
      case 4:
      case 5:
      case 6:
        overwrite(bytes);
        break;
      default:
        bytes.replace(place, oneIn(2) ? 0 : std::min(length, bytes.size() - place), oneOf(words));
    }
  } while (oneIn(3));
  return {bytes.constData(), bytes.size()};
}

QByteArray Fuzzer::damagedJson(const QByteArray& sound) {
  if (oneIn(2)) return damaged(sound, {"[", "{", "\"", "\\u0000", "\\ud83d", ","});
  // Still JSON, with a value of another kind.
  const QString text = QString::fromUtf8(sound);
  QList<QRegularExpressionMatch> values;
  for (const auto& match : QRegularExpression(R"(:("[^"]*"|\d+))").globalMatch(text)) values.append(match);
  const QRegularExpressionMatch value = oneOf(values);
  return QString(text)
      .replace(value.capturedStart(1), value.capturedLength(1),
               oneOf({"null", "[]", "{}", "true", "-1", "1e308", "0.5", "\"\"", "\"/../%\\n\""}))
      .toUtf8();
}

QString Fuzzer::text(const QStringList& words) {
  static const QStringList kOdd =
      QString(
          " |\n|\r\n|\t|a|我|😀|👩‍👩‍👧|\u0301|\u202e|\u2028|\ufffc|عربي|İ|%|%1|"
          "%@|%00|'|\"|\\|/|..|0|-1|7|"
          "2147483648|4294967296|99999999999999999999")
          .split('|') +
      QStringList{QChar(0), QChar(0xd83d), QChar(0xde00)};
  QString text;
  for (int count = below(12); count > 0; --count) {
    const QString piece = oneOf(oneIn(3) ? kOdd : words);
    text += oneIn(12) ? piece.left(below(piece.size() + 1)) : piece.repeated(oneIn(60) ? 50 : 1);
  }
  return text;
}
