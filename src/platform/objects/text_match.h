#pragma once

#include <QString>
#include <string>
#include <string_view>

// How CONTAINS, BEGINSWITH and ENDSWITH compare texts, in memory and in SQL. A search text is literal; an
// empty one matches everything.
namespace objects {

enum TextMatch { kContains = 0, kBegins = 1, kEnds = 2, kIgnoreCase = 4, kIgnoreAccents = 8 };

bool matchesText(const QString& text, const QString& wanted, int match);

// One search text for many stored ones, which it reads as the UTF-8 that they are wherever that gives the
// same answer.
class TextMatcher {
 public:
  TextMatcher(const QString& wanted, int match);
  bool matches(std::string_view utf8) const;

 private:
  enum class Way { kBytes, kAsciiLetters, kDecoded };

  const QString wanted_;
  const int match_;
  Way way_ = Way::kDecoded;
  std::string bytes_;
};

}  // namespace objects
