#pragma once

#include "platform/views/text/text_layout.h"

#include <functional>
#include <memory>
#include <optional>

class QInputMethodEvent;

// A text under the hands of its user: characters, selection, composition of the input method, undo list, and
// the laid-out lines. Text fields and text views are built around one.
//
// Whatever the user does to the text (typing, deleting, paste, cut, undo, a commit of the input method)
// becomes one range and its replacement and passes one gate, `mayChange`, before anything happens. Whoever
// guards it may refuse, and may set the text itself meanwhile.
class TextEditor {
 public:
  enum class Unit { kCharacter, kWord, kLine, kText };

  std::function<bool(TextRange, const QString&)> mayChange;  // empty: yes
  std::function<void()> textChanged;                         // by the user; setText() is silent
  std::function<void()> selectionChanged;
  std::function<void()> lookChanged;  // lines, selection or composition: the view draws anew

  const QString& text() const { return text_; }
  // By the program: asks nobody, ends a composition, forgets the undo list and puts the caret at the end.
  void setText(const QString& text);
  // By the program as well, but the user can undo it. The caret stands behind the replacement.
  void replace(TextRange range, const QString& replacement);
  // What is over a limit goes, as a part of the last change: undoing that brings it back. No emoji is left in
  // half, and the caret stays where there is text.
  void shorten(int length);

  TextRange selection() const;
  void setSelection(TextRange range);  // the caret at its end
  void select(int anchor, TextLayout::Gap caret);
  int caret() const { return caret_; }
  void moveTo(TextLayout::Gap gap, bool keepsAnchor);
  void selectWordAt(int character);

  // The text of the input method, which belongs to the text only when it is committed.
  bool isComposing() const { return !composition_.isEmpty(); }
  bool isCommitting() const { return isCommitting_; }  // the edit under way comes from the input method
  void handle(const QInputMethodEvent& event);
  const QString& composition() const { return composition_; }
  void endComposition();

  // What keys and menus do. Each answers whether the text has changed.
  bool insert(const QString& text);
  bool paste(const QString& text);
  bool erase(Unit unit, bool forward);  // the selection, when there is one
  bool undo();
  bool redo();
  // What the gate is being asked for.
  bool isUndoing() const { return isUndoing_; }  // or redoing
  bool isPasting() const { return isPasting_; }
  bool canUndo() const { return !done_.empty(); }
  void move(Unit unit, bool forward, bool keepsAnchor);
  void moveLine(int lines, bool keepsAnchor);

  // Look.
  void setFont(const Font& font);
  const Font& font() const { return font_; }
  void setColor(const QColor& color);
  void setSecure(bool isSecure);  // shows points
  bool isSecure() const { return isSecure_; }
  void setMultiline(bool isMultiline);
  void setWidth(double width);  // in which lines wrap
  // Colours and links of stretches, for texts that are shown rather than typed.
  void setStyling(std::function<void(AttributedText&)> styling);

  const TextLayout& layout() const;
  // Where the caret stands in the layout, the composition included.
  QRectF caretRect() const;
  // The place in the text for a point of the layout.
  TextLayout::Gap gapAt(const QPointF& point) const;
  // The character under the point, or the nearest one of its line.
  int characterAt(const QPointF& point) const;
  void draw(QPainter& painter, const QPointF& origin, bool showsSelection) const;

 private:
  struct Change {
    int location;
    QString before, after;
    bool isTyping;  // may grow by the next character
  };

  bool edit(TextRange range, const QString& replacement, bool isTyping);
  bool apply(TextRange range, const QString& replacement);
  void put(TextRange range, const QString& replacement, int caret);
  void remember(TextRange range, const QString& replacement, bool isTyping);
  void relayout();
  QString cleaned(QString text) const;
  AttributedText points(int count) const;
  TextLayout::Gap boundary(Unit unit, bool forward) const;
  // The place in the text for one in the layout, which also holds what is being composed.
  int inText(int shown) const;

  QString text_;
  int anchor_ = 0;
  int caret_ = 0;
  bool isAtLineEnd_ = false;      // of the two places at a wrapped line
  std::optional<double> column_;  // where moving up and down wants to go
  QString composition_;
  bool isCommitting_ = false;
  int compositionCaret_ = 0;
  std::vector<TextRange> compositionMarks_;
  std::vector<Change> done_, undone_;
  bool isUndoing_ = false, isPasting_ = false;
  int revision_ = 0;  // tells whether somebody else changed the text while the gate was asked

  Font font_;
  QColor color_ = Qt::black;
  bool isSecure_ = false;
  bool isMultiline_ = true;
  double width_ = TextLayout::kUnlimited;
  std::function<void(AttributedText&)> styling_;
  mutable std::unique_ptr<TextLayout> layout_;
};
