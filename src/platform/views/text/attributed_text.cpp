#include "platform/views/text/attributed_text.h"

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
  for (const Run& run : runs_) {
    if (position < run.range.end()) return run.attributes;
  }
  return runs_.back().attributes;
}

void AttributedText::splitAt(int position) {
  for (size_t i = 0; i < runs_.size(); ++i) {
    const TextRange range = runs_[i].range;
    if (position <= range.location || position >= range.end()) continue;
    Run rest{{position, range.end() - position}, runs_[i].attributes};
    runs_[i].range.length = position - range.location;
    runs_.insert(runs_.begin() + static_cast<std::ptrdiff_t>(i) + 1, std::move(rest));
    return;
  }
}

void AttributedText::joinEqual() {
  std::vector<Run> joined;
  for (Run& run : runs_) {
    if (run.range.isEmpty() && runs_.size() > 1) continue;
    // Two pictures side by side stay two.
    if (!joined.empty() && joined.back().attributes == run.attributes && !run.attributes.picture) {
      joined.back().range.length += run.range.length;
    } else {
      joined.push_back(std::move(run));
    }
  }
  if (joined.empty()) joined.push_back(Run{{}, runs_.front().attributes});
  runs_ = std::move(joined);
}

void AttributedText::style(TextRange range, const std::function<void(TextAttributes&)>& change) {
  const int start = std::clamp(range.location, 0, length());
  const int end = std::clamp(range.end(), start, length());
  splitAt(start);
  splitAt(end);
  for (Run& run : runs_) {
    if (run.range.location >= start && run.range.end() <= end && (start < end || isEmpty())) {
      change(run.attributes);
    }
  }
  joinEqual();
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
