#pragma once

#include "platform/views/tree/view.h"

#include <QStringList>

class TextLayout;

// The strip of letters down the right edge of a table. A finger on it chooses; when there is no room for all
// letters, dots stand for some.
class SectionIndex final : public View {
 public:
  SectionIndex();
  ~SectionIndex() override;
  std::function<void(int index)> didChoose;

  const QStringList& titles() const { return titles_; }
  void setTitles(const QStringList& titles);
  void setColors(const QColor& text, const QColor& background);

  void draw(QPainter& painter) override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 protected:
  void sizeDidChange(const QSizeF& old) override;

 private:
  void arrange();
  void choose(const Touch& touch);

  QStringList titles_;
  QColor color_;
  std::vector<std::unique_ptr<TextLayout>> letters_;  // null: the magnifying glass
  int chosen_ = -1;
};
