#include "platform/objects/predicate_parser.h"

#include "platform/objects/text_match.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <QHash>

namespace objects {
namespace {

bool isWordPart(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '.' ||
         c == '@' || c == '$';
}
bool isDigit(char c) { return c >= '0' && c <= '9'; }

class Parser {
 public:
  explicit Parser(const char* format) : text_(format) {}

  std::shared_ptr<const Term> parse(int argumentCount) {
    auto term = parseOr();
    skipBlanks();
    if (position_ != text_.size()) fail("something is left over");
    if (arguments_ != argumentCount) fail("the number of arguments differs");
    return term;
  }

 private:
  using TermPointer = std::shared_ptr<const Term>;

  [[noreturn]] void fail(const char* reason) {
    std::fprintf(stderr, "A predicate can't be read at %d: %s: %s\n", int(position_), reason,
                 text_.constData());
    std::abort();
  }

  void skipBlanks() {
    while (position_ < text_.size() && (text_[position_] == ' ' || text_[position_] == '\n')) ++position_;
  }

  bool take(const char* symbol) {
    skipBlanks();
    if (!text_.mid(position_).startsWith(symbol)) return false;
    position_ += qstrlen(symbol);
    return true;
  }

  QByteArray peekWord() {
    skipBlanks();
    qsizetype end = position_;
    while (end < text_.size() && isWordPart(text_[end])) ++end;
    return text_.mid(position_, end - position_);
  }

  bool takeWord(const char* word) {
    QByteArray found = peekWord();
    if (found.compare(word, Qt::CaseInsensitive) != 0) return false;
    position_ += found.size();
    return true;
  }

  TermPointer joined(Term::Type type, std::vector<TermPointer> terms) {
    if (terms.size() == 1) return terms.front();
    auto term = std::make_shared<Term>();
    term->type = type;
    term->terms = std::move(terms);
    return term;
  }

  TermPointer parseOr() {
    std::vector<TermPointer> terms{parseAnd()};
    while (take("||") || takeWord("or")) terms.push_back(parseAnd());
    return joined(Term::kOr, std::move(terms));
  }

  TermPointer parseAnd() {
    std::vector<TermPointer> terms{parseNot()};
    while (take("&&") || takeWord("and")) terms.push_back(parseNot());
    return joined(Term::kAnd, std::move(terms));
  }

  TermPointer parseNot() {
    if (!takeWord("not")) return parseComparison();
    auto term = std::make_shared<Term>();
    term->type = Term::kNot;
    term->terms = {parseNot()};
    return term;
  }

  // A bracket may hold a condition or an operand: "(a = 1 or b = 2)", "(state & 4) = 0".
  TermPointer parseComparison() {
    qsizetype start = position_;
    int arguments = arguments_;
    auto term = std::make_shared<Term>();
    if (parseExpression(term->left) && parseOperator(*term)) {
      if (!parseExpression(term->right)) fail("an operand is missing");
      return term;
    }
    position_ = start;
    arguments_ = arguments;
    if (!take("(")) fail("a comparison is missing");
    auto inner = parseOr();
    if (!take(")")) fail("a bracket is not closed");
    return inner;
  }

  bool parseOperator(Term& term) {
    struct Symbol {
      const char* text;
      Operator op;
    };
    static constexpr Symbol symbols[] = {
        {"==", Operator::kEqual},       {"=", Operator::kEqual}, {"!=", Operator::kNotEqual},
        {"<=", Operator::kLessOrEqual}, {"<", Operator::kLess},  {">=", Operator::kGreaterOrEqual},
        {">", Operator::kGreater},
    };
    for (auto& symbol : symbols) {
      if (!take(symbol.text)) continue;
      term.op = symbol.op;
      return true;
    }
    if (takeWord("in")) {
      term.op = Operator::kIn;
      return true;
    }
    term.op = Operator::kMatch;
    if (takeWord("contains")) {
      term.match = kContains;
    } else if (takeWord("beginswith")) {
      term.match = kBegins;
    } else if (takeWord("endswith")) {
      term.match = kEnds;
    } else {
      return false;
    }
    if (take("[cd]")) {
      term.match |= kIgnoreCase | kIgnoreAccents;
    } else if (take("[c]")) {
      term.match |= kIgnoreCase;
    } else if (take("[d]")) {
      term.match |= kIgnoreAccents;
    }
    return true;
  }

  bool parseExpression(Expression& expression) {
    if (!parseOperand(expression)) return false;
    skipBlanks();
    while (!text_.mid(position_).startsWith("&&") && take("&")) {
      Expression both;
      both.type = Expression::kBitAnd;
      both.operands = {expression, {}};
      if (!parseOperand(both.operands[1])) return false;
      expression = std::move(both);
      skipBlanks();
    }
    return true;
  }

  bool parseOperand(Expression& expression) {
    if (take("(")) return parseExpression(expression) && take(")");
    if (take("%")) {
      static constexpr const char* formats[] = {"lld", "llu", "ld", "lu", "hu", "hd", "d", "u", "f", "@"};
      for (auto* format : formats) {
        if (!take(format)) continue;
        expression.type = Expression::kArgument;
        expression.index = arguments_++;
        return true;
      }
      fail("an unknown format");
    }
    skipBlanks();
    if (position_ == text_.size()) return false;
    char first = text_[position_];
    if (first == '"' || first == '\'') {
      qsizetype end = text_.indexOf(first, position_ + 1);
      if (end < 0) fail("a text is not closed");
      expression.constant = QString::fromUtf8(text_.mid(position_ + 1, end - position_ - 1));
      position_ = end + 1;
      return true;
    }
    bool isNegative = take("-");
    QByteArray word = peekWord();
    if (word.isEmpty()) return false;
    if (isDigit(word[0])) {
      position_ += word.size();
      if (word.contains('.')) {
        expression.constant = isNegative ? -word.toDouble() : word.toDouble();
      } else {
        expression.constant = isNegative ? -word.toLongLong() : word.toLongLong();
      }
      return true;
    }
    if (isNegative) fail("a number is missing");
    return parseWord(word, expression);
  }

  bool parseWord(const QByteArray& word, Expression& expression) {
    QByteArray lower = word.toLower();
    if (lower == "and" || lower == "or" || lower == "not" || lower == "in") return false;
    position_ += word.size();
    if (lower == "yes" || lower == "true") {
      expression.constant = 1;
    } else if (lower == "no" || lower == "false") {
      expression.constant = 0;
    } else if (lower == "nil" || lower == "null") {
      expression.constant = {};
    } else if (lower == "subquery") {
      parseSubquery(expression);
    } else {
      expression.type = Expression::kPath;
      setPath(expression, word);
    }
    return true;
  }

  void setPath(Expression& expression, const QByteArray& word) {
    expression.path = word.split('.');
    if (expression.path.first().startsWith('$')) expression.variable = expression.path.takeFirst();
    if (!expression.path.isEmpty() && expression.path.first().toLower() == "self")
      expression.path.removeFirst();
    if (!expression.path.isEmpty() && expression.path.last() == "@count") {
      expression.path.removeLast();
      expression.type = Expression::kCount;
    }
  }

  void parseSubquery(Expression& expression) {
    if (!take("(")) fail("a subquery has no members");
    QByteArray members = peekWord();
    position_ += members.size();
    setPath(expression, members);
    expression.type = Expression::kSubquery;
    if (!take(",")) fail("a subquery has no variable");
    expression.variable = peekWord();
    position_ += expression.variable.size();
    if (!take(",")) fail("a subquery has no condition");
    expression.condition = parseOr();
    if (!take(")") || !take(".@count")) fail("a subquery must be counted");
  }

  QByteArray text_;
  qsizetype position_ = 0;
  int arguments_ = 0;
};

}  // namespace

std::shared_ptr<const Term> parsedPredicate(const char* format, int argumentCount) {
  static std::mutex mutex;
  static QHash<QByteArray, std::shared_ptr<const Term>> parsed;
  std::lock_guard lock(mutex);
  auto found = parsed.constFind(QByteArray::fromRawData(format, qstrlen(format)));
  if (found != parsed.constEnd()) return *found;
  return parsed[QByteArray(format)] = Parser(format).parse(argumentCount);
}

}  // namespace objects
