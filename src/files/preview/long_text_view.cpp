#include "files/preview/long_text_view.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

namespace {

constexpr double kMargin = 14;
constexpr qsizetype kPieceLength = 400;
constexpr size_t kPiecesAtOnce = 20;
constexpr ParagraphStyle kStyle{.minimumLineHeight = 23};
const Font kFont = Font::system(15);

class PieceLabel : public Label {
 public:
  PieceLabel() {
    setStyle(kStyle);
    setNumberOfLines(0);
    setFont(kFont);
    setTextColor(palette::text());
  }
};

}  // namespace

LongTextView::LongTextView(const QRectF& frame) : ScrollView(frame) {
  setBackgroundColor(Qt::white);
  setAlwaysBounceVertical(true);
}

void LongTextView::setText(QString text) {
  text_ = std::move(text);
  pieces_.clear();
  for (const auto& [index, label] : std::exchange(labels_, {})) label->removeFromSuperview();
  setNeedsLayout();
}

// A piece ends where a line does: its last one, which may be incomplete, begins the next.
void LongTextView::addPiece() {
  Piece piece{.begin = 0, .top = kMargin};
  if (!pieces_.empty()) piece = {.begin = pieces_.back().end, .top = pieces_.back().bottom};
  piece.end = std::min(piece.begin + kPieceLength, text_.size());
  if (piece.end < text_.size() && text_.at(piece.end).isLowSurrogate()) --piece.end;
  const TextLayout lines({text_.mid(piece.begin, piece.end - piece.begin), kFont}, kStyle,
                         {width() - 2 * kMargin, TextLayout::kUnlimited});
  piece.bottom = piece.top + lines.size().height();
  if (const int last = lines.lineCount() - 1; piece.end < text_.size() && last > 0) {
    piece.end = piece.begin + lines.lineRange(last).location;
    piece.bottom = piece.top + lines.lineRect(last).top();
  }
  pieces_.push_back(piece);
}

std::shared_ptr<Label> LongTextView::labelOf(const Piece& piece) const {
  QString text = text_.mid(piece.begin, piece.end - piece.begin);
  if (piece.end < text_.size() && text.endsWith('\n')) text.chop(1);
  const auto label = std::make_shared<PieceLabel>();
  label->setText(text);
  const double room = width() - 2 * kMargin;
  label->setFrame({kMargin, piece.top, room, label->sizeThatFits({room, TextLayout::kUnlimited}).height()});
  return label;
}

// Where the end lies is known only when all before it has been broken into lines.
bool LongTextView::walk(Qt::Key key) {
  const bool isHandled = ScrollView::walk(key);
  staysAtEnd_ = key == Qt::Key_End;
  return isHandled;
}

void LongTextView::layoutSubviews() {
  ScrollView::layoutSubviews();
  if (text_.isEmpty()) return;
  if (isDragging()) staysAtEnd_ = false;
  const double top = bounds().top(), bottom = bounds().bottom();
  const size_t known = pieces_.size();
  while (pieces_.empty() ||
         (pieces_.back().end < text_.size() && pieces_.back().bottom < bottom + height() / 2)) {
    // Who jumps to the end of a long text gets there in steps, and the window doesn't wait.
    if (pieces_.size() == known + kPiecesAtOnce) {
      rest_ = Timer::once(0, [this] { setNeedsLayout(); });
      break;
    }
    addPiece();
  }
  // The rest is taken to be like what has been seen.
  if (const Piece& last = pieces_.back(); pieces_.size() != known) {
    setContentSize({width(), last.bottom * double(text_.size()) / double(last.end) + kMargin});
    if (staysAtEnd_) setContentOffset(restingOffset({0, contentSize().height()}));
  }

  const auto firstWhere = [this](auto test) {
    return size_t(std::ranges::partition_point(pieces_, std::not_fn(test)) - pieces_.begin());
  };
  const size_t first = firstWhere([top](const Piece& piece) { return piece.bottom > top; });
  const size_t end = firstWhere([bottom](const Piece& piece) { return piece.top >= bottom; });
  std::erase_if(labels_, [&](const auto& entry) {
    const bool isOut = entry.first < first || entry.first >= end;
    if (isOut) entry.second->removeFromSuperview();
    return isOut;
  });
  for (size_t index = first; index < end; ++index) {
    if (!labels_.contains(index)) addSubview(labels_[index] = labelOf(pieces_[index]));
  }
}
