#include "store/conversations/chat_context.h"

#include "utilities/text.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace {

const QString kMarker = "[\\INS";

// Walks through a text. Every step passes over blanks first, unless they are kept.
class TextScanner {
 public:
  TextScanner(const QString& text, bool keepsBlanks) : text_(text), keepsBlanks_(keepsBlanks) {}

  bool isAtEnd() {
    passBlanks();
    return at_ == text_.size();
  }
  QString upTo(const QString& mark) {
    passBlanks();
    const qsizetype start = at_;
    at_ = text_.indexOf(mark, start);
    if (at_ < 0) at_ = text_.size();
    return text_.mid(start, at_ - start);
  }
  bool take(const QString& expected) {
    passBlanks();
    if (!QStringView(text_).mid(at_).startsWith(expected)) return false;
    at_ += expected.size();
    return true;
  }
  std::optional<qint64> takeNumber() {
    passBlanks();
    const qsizetype start = at_;
    while (at_ < text_.size() && text_[at_] >= '0' && text_[at_] <= '9') ++at_;
    if (at_ == start) return {};
    bool fits = false;
    const qint64 number = QStringView(text_).mid(start, at_ - start).toLongLong(&fits);
    return fits ? number : std::numeric_limits<qint64>::max();
  }

 private:
  void passBlanks() {
    while (!keepsBlanks_ && at_ < text_.size() && text_[at_].isSpace()) ++at_;
  }

  const QString& text_;
  const bool keepsBlanks_;
  qsizetype at_ = 0;
};

struct Prefix {
  QString text;
  bool hasNumber = false;  // behind the marker, in brackets
};

// "[5]", appended to `marker` as far as it is there.
std::optional<qint64> takeBracketed(TextScanner& scanner, QString& marker) {
  if (!scanner.take("[")) return {};
  marker += '[';
  const auto number = scanner.takeNumber();
  if (number) marker += QString::number(*number);
  if (scanner.take("]")) marker += ']';
  return number;
}

struct Split {
  QList<ChatContext> files;
  QString text;  // with the markers of files that aren't there
};

Split split(const QString& context, const QList<quint32>& fileIds, const QList<Prefix>& prefixes,
            bool keepsBlanks, bool hasThirdId, bool (*isNothing)(const QString&)) {
  Split result;
  TextScanner scanner(context, keepsBlanks);
  while (!scanner.isAtEnd()) {
    const QString written = scanner.upTo(kMarker);
    if (!isNothing(written)) result.text += written;

    const auto prefix =
        std::ranges::find_if(prefixes, [&](const Prefix& prefix) { return scanner.take(prefix.text); });
    if (prefix == prefixes.end()) {
      if (scanner.take(kMarker)) result.text += kMarker;
      continue;
    }
    // What only begins like a marker is dropped up to here.
    const auto id = scanner.takeNumber();
    if (!id || !scanner.take("]")) continue;

    ChatContext file{prefix->text + QString::number(*id) + ']', quint32(*id)};
    if (prefix->hasNumber) {
      takeBracketed(scanner, file.context);
      if (hasThirdId) file.thirdId = quint32(takeBracketed(scanner, file.context).value_or(0));
    }
    if (*id == file.fileId && fileIds.contains(file.fileId)) {
      result.files.append(file);
    } else {
      result.text += file.context;
    }
  }
  return result;
}

const QList<Prefix> kPrefixes = {{"[\\INSPICID:"}, {"[\\INSAUDIOID:", true}, {"[\\INSVIDEOID:", true}};

}  // namespace

QList<ChatContext> ChatContext::arrayWithContext(const QString& context, const QList<quint32>& fileIds) {
  if (fileIds.isEmpty()) return {{context}};
  static const QList<Prefix> prefixes = kPrefixes + QList<Prefix>{{"[\\INSPIC2ID:"}};
  Split parts = split(context, fileIds, prefixes, false, true, text::isNullString);
  if (!text::isNullString(parts.text)) parts.files.prepend({parts.text});
  return parts.files;
}

QList<ChatContext> ChatContext::splitReceived(const QString& context, const QList<quint32>& fileIds,
                                              bool hasMentions) {
  if (fileIds.isEmpty()) return {{context}};
  Split parts = split(context, fileIds, kPrefixes, hasMentions, false, text::isNullOrControlChar);
  if (!text::isNullOrControlChar(parts.text)) parts.files.append({parts.text});
  return parts.files;
}
