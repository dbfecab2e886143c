#include "platform/views/text/attributed_text.h"

#include <algorithm>

namespace {

using Runs = std::vector<AttributedText::Run>;

// The one that holds the character there.
auto runAt(auto& runs, int position) {
  return std::ranges::partition_point(runs, [&](const auto& run) { return run.range.end() <= position; });
}

// Those of them that look alike.
void join(Runs& runs, Runs::iterator first, Runs::iterator last) {
  auto joined = first;  // where the next one goes
  for (auto run = first; run != last; ++run) {
    if (run->range.isEmpty() && runs.size() > 1) continue;
    // Two pictures side by side stay two.
    if (joined != first && joined[-1].attributes == run->attributes && !run->attributes.picture) {
      joined[-1].range.length += run->range.length;
    } else {
      if (joined != run) *joined = std::move(*run);
      ++joined;
    }
  }
  runs.erase(joined, last);
}

}  // namespace

std::shared_ptr<InlinePicture> InlinePicture::make(const QSizeF& size, const Font& font,
                                                   Alignment alignment) {
  auto picture = std::make_shared<InlinePicture>();
  picture->width = size.width();
  switch (alignment) {
    case Alignment::kCenter:
      picture->ascent = (font.ascent() - font.descent() + size.height()) / 2;
      break;
    case Alignment::kTop:
      picture->ascent = font.ascent();
      break;
    case Alignment::kBottom:
      picture->ascent = size.height() - font.descent();
      break;
  }
  picture->descent = size.height() - picture->ascent;
  return picture;
}

AttributedText::AttributedText(QString string, const TextAttributes& attributes)
    : string_(std::move(string)), runs_{Run{{0, static_cast<int>(string_.size())}, attributes}} {}

AttributedText::AttributedText(QString string, const Font& font, const QColor& color)
    : AttributedText(std::move(string), TextAttributes{.font = font, .color = color}) {}

const TextAttributes& AttributedText::attributesAt(int position) const {
  const auto run = runAt(runs_, position);
  return (run == runs_.end() ? runs_.back() : *run).attributes;
}

void AttributedText::splitAt(int position) {
  const auto run = runAt(runs_, position);
  if (run == runs_.end() || position <= run->range.location) return;
  Run rest{{position, run->range.end() - position}, run->attributes};
  run->range.length = position - run->range.location;
  runs_.insert(run + 1, std::move(rest));
}

void AttributedText::joinEqual() { join(runs_, runs_.begin(), runs_.end()); }

void AttributedText::style(TextRange range, const std::function<void(TextAttributes&)>& change) {
  const int start = std::clamp(range.location, 0, length());
  const int end = std::clamp(range.end(), start, length());
  if (start == end && !isEmpty()) return;
  splitAt(start);
  splitAt(end);
  // A long list may have thousands of links: only those beside the range are looked at.
  auto first = isEmpty() ? runs_.begin() : runAt(runs_, start), last = first;
  for (; last != runs_.end() && last->range.end() <= end; ++last) change(last->attributes);
  if (first != runs_.begin()) --first;
  if (last != runs_.end()) ++last;
  join(runs_, first, last);
}

void AttributedText::append(const AttributedText& other) {
  if (other.isEmpty()) return;
  const int offset = length();
  string_ += other.string_;
  for (Run run : other.runs_) {
    run.range.location += offset;
    runs_.push_back(std::move(run));
  }
  joinEqual();
}

void AttributedText::replace(TextRange range, const QString& with) {
  const int start = std::clamp(range.location, 0, length());
  const int end = std::clamp(range.end(), start, length());
  TextAttributes attributes = attributesAt(start < end ? start : std::max(0, start - 1));
  attributes.picture = nullptr;
  AttributedText result = mid({0, start});
  result.append(AttributedText(with, attributes));
  result.append(mid({end, length() - end}));
  if (result.isEmpty()) result = AttributedText({}, attributes);
  *this = std::move(result);
}

AttributedText AttributedText::mid(TextRange range) const {
  AttributedText result(string_.mid(range.location, range.length), attributesAt(range.location));
  if (range.isEmpty()) return result;
  result.runs_.clear();
  for (const Run& run : runs_) {
    const int start = std::max(run.range.location, range.location);
    const int end = std::min(run.range.end(), range.end());
    if (start < end) result.runs_.push_back({{start - range.location, end - start}, run.attributes});
  }
  return result;
}

bool AttributedText::operator==(const AttributedText& other) const {
  return string_ == other.string_ && std::equal(runs_.begin(), runs_.end(), other.runs_.begin(),
                                                other.runs_.end(), [](const Run& a, const Run& b) {
                                                  return a.range == b.range && a.attributes == b.attributes;
                                                });
}
