#pragma once

#include "platform/views/editing/text_editing.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/text/link_label.h"

class TextView;

struct TextViewDelegate {
  std::function<bool(TextView&)> shouldBeginEditing;  // else yes
  std::function<void(TextView&)> didBeginEditing;
  std::function<bool(TextView&)> shouldEndEditing;  // else yes
  std::function<void(TextView&)> didEndEditing;
  // Before every edit, however it came: typing, deleting, paste, cut, undo, a commit of the input method. It
  // may refuse, and set text and selection itself.
  std::function<bool(TextView&, TextRange, const QString&)> shouldChangeText;  // else yes
  std::function<void(TextView&)> didChange;                                    // by the user
  std::function<void(TextView&)> didChangeSelection;
  // The lines have become more or fewer: also by the program, by a change of width, and while the input
  // method composes. For fields that grow.
  std::function<void(TextView&)> didChangeHeight;
  std::function<void(TextView&, const LabelLink&)> didSelectLink;
};

// Text of many lines to be typed or read; it scrolls. Return writes a line break: a screen that sends at
// Return refuses that edit, and asks isReturnPressed() to let pasted line breaks and Shift+Return pass.
class TextView : public ScrollView {
 public:
  static constexpr double kLinePadding = 5;  // beside the lines, within the insets

  TextView();
  explicit TextView(const QRectF& frame);

  std::weak_ptr<TextViewDelegate> textDelegate;

  const QString& text() const { return editor_.text(); }
  void setText(const QString& text);  // forgets the undo list, puts the caret at the end
  // As a step that the user can undo; the delegate isn't asked.
  void replaceText(TextRange range, const QString& replacement);
  void shorten(int length);  // to a limit; undone with the change that went beyond it
  TextRange selection() const { return editor_.selection(); }
  void setSelection(TextRange range) { editor_.setSelection(range); }
  bool isComposing() const { return editor_.isComposing(); }
  std::function<void()> lookDidChange;  // text, selection or composition
  bool isReturnPressed() const { return editing_.isReturnPressed(); }
  bool isUndoing() const { return editor_.isUndoing(); }
  bool isPasting() const { return editor_.isPasting(); }
  // At the caret, as if typed: the delegate is asked.
  void insertText(const QString& text) { editor_.insert(text); }

  const Font& font() const { return editor_.font(); }
  void setFont(const Font& font);
  void setTextColor(const QColor& color) { editor_.setColor(color); }
  void setPlaceholder(const QString& placeholder, const QColor& color = {});
  // Around the text; 8 above and below unless set.
  const QMarginsF& textInsets() const { return insets_; }
  void setTextInsets(const QMarginsF& insets);
  void setEditable(bool editable);
  void setSelectable(bool selectable) { isSelectable_ = selectable; }  // only asked where it can't be edited
  // Stretches that can be tapped, of a text that isn't edited.
  void setLinks(std::vector<LabelLink> links);

  // What the lines take, without insets; of the present text, or of another one in this view.
  QSizeF usedSize() const { return editor_.layout().size(); }
  QSizeF usedSize(const QString& text) const;
  QRectF caretRect() const { return editing_.caretRect(); }  // in the content
  QRectF caretRect(int position) const;
  void scrollCaretToVisible();

  bool isEditing() const { return isEditing_; }
  bool canBecomeFirstResponder() const override { return isEditable_ || isSelectable_; }
  bool becomeFirstResponder() override;
  bool resignFirstResponder() override;
  TextInput* textInput() override { return isEditable_ ? &editing_ : nullptr; }
  bool keyPressed(const QKeyEvent& event) override;
  bool canPerformAction(const QString& action) const override { return editing_.canPerform(action); }
  void performAction(const QString& action) override { editing_.perform(action); }

  QString shownText() const override { return text().isEmpty() ? placeholder_ : text(); }
  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;
  std::vector<QRectF> pressPlaces() const override;
  void didMoveToWindow() override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;

 protected:
  // After every change, also by setText().
  virtual void textDidChange() {}
  void sizeDidChange(const QSizeF& old) override;

 private:
  double lineWidth() const;
  QPointF textOrigin() const { return {insets_.left() + kLinePadding, insets_.top()}; }
  void fitContent();
  void endEditing();
  const LabelLink* linkAt(const QPointF& point) const;

  TextEditor editor_;
  TextEditing editing_;
  QMarginsF insets_{0, 8, 0, 8};
  QString placeholder_;
  QColor placeholderColor_;
  std::vector<LabelLink> links_;
  std::optional<LabelLink> pressedLink_;
  std::shared_ptr<PanGestureRecognizer> hold_;
  bool isEditable_ = true;
  bool isSelectable_ = true;
  bool isEditing_ = false;
  bool isSelecting_ = false;
};
