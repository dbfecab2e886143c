#pragma once

#include "platform/base/timer.h"
#include "platform/views/editing/text_editor.h"
#include "platform/views/editing/text_input.h"
#include "platform/views/tree/view.h"

class QKeyEvent;

// What text fields and text views have in common: keys, mouse, input method, caret and edit menu for a
// TextEditor that is drawn in a view. The view owns it and hands its events over.
class TextEditing : public TextInput {
 public:
  // `owner` draws the text; the layout begins at `origin` in its bounds coordinates.
  TextEditing(View& owner, TextEditor& editor, std::function<QPointF()> origin);

  std::function<void()> returnPressed;  // empty: Return writes a line break
  // Whether the line break that the gate is being asked for is a plain press of Return. Return with Shift,
  // Control or Alt, and pasted text, are not: whoever sends at Return lets these go into the text.
  bool isReturnPressed() const { return isReturnPressed_; }

  // What is written of a composition when the user turns to something else; empty: all of it, as it stands.
  std::function<QString()> finishedComposition;

  // By the program. The input method forgets what it was composing.
  void setText(const QString& text);
  void replace(TextRange range, const QString& replacement);  // can be undone
  void setEditable(bool editable) { isEditable_ = editable; }
  void setHints(Qt::InputMethodHints hints) { hints_ = hints; }

  // The owner has become first responder, or is it no longer.
  void begin();
  void end();

  bool keyPressed(const QKeyEvent& event);
  void touchesBegan(Touch& touch);
  void touchesMoved(Touch& touch);
  void touchesEnded();  // or cancelled
  // Where a drag began that has brought the caret.
  void selectFrom(const QPointF& point);
  // For the selection, or for the place beside it that the user has pressed, in the owner's coordinates.
  void showMenu(const QPointF& point);
  bool canPerform(const QString& action) const;
  void perform(const QString& action);

  // Where the caret stands, in the owner's bounds coordinates.
  QRectF caretRect() const;
  // After everything that may have moved it.
  void placeCaret();

  void inputMethodEvent(QInputMethodEvent& event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
  void finishComposition() override;

 private:
  void showMenu();
  void selectTo(const QPointF& point);
  void forgetComposition();  // in the input method
  bool moveOrErase(const QKeyEvent& event);
  void blink();

  View& owner_;
  TextEditor& editor_;
  std::function<QPointF()> origin_;
  std::shared_ptr<View> caret_;
  Timer blinking_;
  Timer goingOn_;  // of a drag that rests beyond the edge
  Qt::InputMethodHints hints_ = Qt::ImhNone;
  bool isEditable_ = true;
  bool isActive_ = false;
  bool isReturnPressed_ = false;
  bool isInInputMethod_ = false;
  bool isForgetting_ = false;
  int pressedCharacter_ = 0;  // for which the menu was asked
  int wordStart_ = -1;        // of a double click that goes on as a drag
  int wordEnd_ = -1;
};

// Posted to the notification center.
inline const QString kTextDidUndo = "TextDidUndo";
inline const QString kTextDidRedo = "TextDidRedo";
