#pragma once

#include "platform/base/timer.h"
#include "platform/views/scrolling/scroll_view.h"

#include <map>

class Label;

// A text of any length, to be read. It is broken into lines piece by piece, as far as the user has scrolled,
// and only the pieces in view have labels.
class LongTextView : public ScrollView {
 public:
  explicit LongTextView(const QRectF& frame);

  // The offset stays, so a beginning can be replaced by the whole.
  void setText(QString text);

  bool walk(Qt::Key key) override;
  void layoutSubviews() override;

 protected:
  void offsetDidChange() override { setNeedsLayout(); }

 private:
  struct Piece {
    qsizetype begin, end;
    double top, bottom;
  };

  void addPiece();
  std::shared_ptr<Label> labelOf(const Piece& piece) const;

  QString text_;
  std::vector<Piece> pieces_;
  std::map<size_t, std::shared_ptr<Label>> labels_;
  Timer rest_;
  bool staysAtEnd_ = false;
};
