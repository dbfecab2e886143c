#pragma once

#include "platform/base/delegate.h"
#include "platform/views/controls/control.h"
#include "platform/views/editing/text_editing.h"
#include "platform/views/tree/image.h"

class Button;
class LongPressGestureRecognizer;
class PanGestureRecognizer;
class TextField;

struct TextFieldDelegate {
  std::function<bool(TextField&)> shouldBeginEditing;  // else yes
  std::function<void(TextField&)> didBeginEditing;
  std::function<bool(TextField&)> shouldEndEditing;  // else yes
  std::function<void(TextField&)> didEndEditing;
  // Before every edit, however it came. It may refuse, and set the text itself.
  std::function<bool(TextField&, TextRange, const QString&)> shouldChangeCharacters;  // else yes
  std::function<bool(TextField&)> shouldClear;                                        // else yes
  std::function<bool(TextField&)> shouldReturn;                                       // else yes
};

// One line of text to be typed. It sends the editing events of Control, "editing changed" after every change
// by the user.
class TextField : public Control {
 public:
  enum class Border { kNone, kLine, kRounded };
  enum class Show { kNever, kWhileEditing, kUnlessEditing, kAlways };

  TextField();
  explicit TextField(const QRectF& frame);
  ~TextField() override;

  std::weak_ptr<TextFieldDelegate> delegate;

  const QString& text() const { return editor_.text(); }
  void setText(const QString& text);
  void shorten(int length) { editor_.shorten(length); }  // to a limit; undone with the change beyond it
  // A composition is pending: whoever cuts or checks the text waits for the commit.
  bool isComposing() const { return editor_.isComposing(); }
  const QString& composition() const { return editor_.composition(); }
  // What is written of one when the user turns to something else. Without it, all, as it stands.
  void setFinishedComposition(std::function<QString()> text) {
    editing_.finishedComposition = std::move(text);
  }
  std::function<void()> lookDidChange;  // text, selection or composition
  bool isCommitting() const { return editor_.isCommitting(); }
  TextRange selection() const { return editor_.selection(); }
  void setSelection(TextRange range) { editor_.setSelection(range); }
  void selectAll() { setSelection({0, static_cast<int>(text().size())}); }

  const QString& placeholder() const { return placeholder_; }
  void setPlaceholder(const QString& placeholder);
  void setFont(const Font& font);
  void setTextColor(const QColor& color);
  void setSecure(bool secure);
  void setHints(Qt::InputMethodHints hints) { editing_.setHints(hints); }  // digits only, mail address ...
  void setBorder(Border border);
  using View::setBorder;
  void setBackgroundImage(const Image& image);

  void setClearButton(Show show);
  // Inside the field, at its natural size.
  void setLeftView(const std::shared_ptr<View>& view, Show show = Show::kAlways);
  void setRightView(const std::shared_ptr<View>& view, Show show = Show::kAlways);

  // Around the text and what stands beside it. A field that fills the box in which it is seen takes each
  // press there.
  void setTextInsets(const QMarginsF& insets);
  // Where the text stands, between the views at the sides. Subclasses give it insets of their own.
  virtual QRectF textRect(const QRectF& bounds) const;

  bool isEditing() const { return isEditing_; }
  bool canBecomeFirstResponder() const override { return isEnabled(); }
  bool becomeFirstResponder() override;
  bool resignFirstResponder() override;
  TextInput* textInput() override { return &editing_; }
  bool keyPressed(const QKeyEvent& event) override;
  bool canPerformAction(const QString& action) const override { return editing_.canPerform(action); }
  void performAction(const QString& action) override { editing_.perform(action); }

  QString shownText() const override {
    return text().isEmpty() ? placeholder_ : editor_.isSecure() ? "" : text();
  }
  QSizeF sizeThatFits(const QSizeF& size) const override;
  void layoutSubviews() override;
  void draw(QPainter& painter) override;
  void didMoveToWindow() override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;

 protected:
  void stateDidChange() override;

 private:
  struct Side {
    std::shared_ptr<View> view;
    Show show = Show::kNever;
  };
  bool isShown(Show show) const;
  void clear();
  void endEditing();
  QPointF textOrigin() const;
  void reveal();  // brings the caret into the visible part of a long text

  TextEditor editor_;
  TextEditing editing_;
  QString placeholder_;
  QColor textColor_;
  std::unique_ptr<TextLayout> placeholderLayout_;
  Border border_ = Border::kNone;
  Image background_;
  Side left_, right_, clear_;
  QMarginsF insets_;
  std::shared_ptr<PanGestureRecognizer> hold_;
  double scroll_ = 0;
  bool isEditing_ = false;
  bool isSelecting_ = false;
};
