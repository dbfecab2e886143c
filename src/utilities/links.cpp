#include "utilities/links.h"

#include <QRegularExpression>
#include <vector>

namespace {

enum class Shape { kMail, kAddress, kBareAddress, kPhone };

struct Pattern {
  Shape shape;
  QRegularExpression expression;
};

// Each pattern can begin only at the border of a word, so that a long text is read a fixed number of times.
const std::vector<Pattern>& patterns() {
  static const std::vector<Pattern> all = [] {
    const QString urlCharacter = R"([a-z0-9\-._~:/?#\[\]@!$&'()*+,;=%])";
    const QString rest = R"((?::\d{1,5}(?!\d))?(?:[/?#])" + urlCharacter + "*+)?";
    const auto make = [](Shape shape, const QString& pattern) {
      QRegularExpression expression(pattern, QRegularExpression::CaseInsensitiveOption);
      expression.optimize();
      return Pattern{shape, expression};
    };
    return std::vector{
        make(
            Shape::kMail,
            R"((?<![a-z0-9_%+-])[a-z0-9_%+-][a-z0-9._%+-]{0,63}+@(?:[a-z0-9][a-z0-9-]*+\.)+[a-z]{2,}+(?!\d))"),
        // Of several with nothing but commas between them, each is one of its own.
        make(Shape::kAddress, "(?:https?|ftp)://(?=[a-z0-9])(?:(?![,;]https?://)" + urlCharacter + ")++"),
        make(Shape::kBareAddress,
             R"((?<![a-z0-9.@_/\\-])(?:www(?:\.[a-z0-9][a-z0-9-]*+){2,}+|(?:[a-z0-9][a-z0-9-]*+\.)+)"
             R"((?:com|cn|net|org|gov|edu|info|cc|tv|io|hk|tw)(?![a-z0-9_-]|\.[a-z0-9])))" +
                 rest),
        // Card numbers are written in groups: an area code with a blank behind it is none among those.
        make(Shape::kPhone, R"((?<![a-z0-9+])(?<!\d[.-])(?:)"
                            R"((?:\+?86[ -]?)?1[3-9]\d(?:\d{8}|[ -]\d{4}[ -]?\d{4}))"
                            R"(|0[1-9]\d{1,2}(?:-?\d{7,8}|-\d{3,4}[ -]\d{4}))"
                            R"(|(?<!(?<!\d)\d{4} )0[1-9]\d{1,2} [2-9]\d{2,3}[ -]?\d{4})"
                            R"(|[(（]0[1-9]\d{1,2}[)）][ -]?(?:\d{7,8}|\d{3,4}[ -]\d{4}))"
                            R"(|\+86[ -][1-9]\d{1,2}[ -](?:\d{7,8}|\d{3,4}[ -]\d{4}))"
                            R"(|[48]00[ -]?\d{3}[ -]?\d{4}|\+\d{8,15})(?![a-z0-9]|\.\d))"),
    };
  }();
  return all;
}

// A sentence goes on behind an address: closing punctuation, brackets that were opened before it, and the
// sign of a mention are the sentence's.
qsizetype lengthOfAddress(QStringView address) {
  qsizetype round = address.count('(') - address.count(')');
  qsizetype square = address.count('[') - address.count(']');
  qsizetype length = address.size();
  for (; length > 0; --length) {
    const QChar last = address[length - 1];
    if (last == ')' && round < 0) {
      ++round;
    } else if (last == ']' && square < 0) {
      ++square;
    } else if (!QStringView(u".,;:!?*'([@").contains(last)) {
      break;
    }
  }
  return length;
}

struct Match {
  Shape shape;
  qsizetype start;
  qsizetype length;
};

// The first match of the pattern from there on; past the end when there is none.
Match find(const Pattern& pattern, const QString& text, qsizetype from,
           QRegularExpression::MatchOptions options) {
  const auto match = pattern.expression.match(text, from, QRegularExpression::NormalMatch, options);
  if (!match.hasMatch()) return {pattern.shape, text.size(), 0};
  const bool isAddress = pattern.shape == Shape::kAddress || pattern.shape == Shape::kBareAddress;
  return {pattern.shape, match.capturedStart(),
          isAddress ? lengthOfAddress(match.capturedView()) : match.capturedLength()};
}

QString targetOf(Shape shape, const QString& shown) {
  switch (shape) {
    case Shape::kMail:
      return "mailto:" + shown;
    case Shape::kBareAddress:
      return "http://" + shown;
    case Shape::kAddress:
    case Shape::kPhone:
      break;
  }
  return shown;
}

}  // namespace

QList<TextLink> text::calculateLink(const QString& text) {
  QList<TextLink> links;
  // Else each match would check the whole text anew.
  const QRegularExpression::MatchOptions options = text.isValidUtf16()
                                                       ? QRegularExpression::DontCheckSubjectStringMatchOption
                                                       : QRegularExpression::NoMatchOption;
  std::vector<Match> next;
  for (const Pattern& pattern : patterns()) next.push_back(find(pattern, text, 0, options));
  for (;;) {
    // The earliest holds, among those the longest.
    const Match best = *std::min_element(next.begin(), next.end(), [](const Match& a, const Match& b) {
      return a.start != b.start ? a.start < b.start : a.length > b.length;
    });
    if (best.start >= text.size()) return links;
    const auto kind = best.shape == Shape::kPhone ? TextLink::Kind::kPhoneNumber : TextLink::Kind::kLink;
    links +=
        {kind, int(best.start), int(best.length), targetOf(best.shape, text.mid(best.start, best.length))};
    for (size_t i = 0; i < next.size(); ++i) {
      const qsizetype end = best.start + best.length;
      if (next[i].start < end) next[i] = find(patterns()[i], text, end, options);
    }
  }
}
