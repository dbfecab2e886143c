#pragma once

#include <QVariant>

class QInputMethodEvent;

// What an editor shows to the input method. The screen forwards to the editor that is first responder.
class TextInput {
 public:
  virtual ~TextInput() = default;

  virtual void inputMethodEvent(QInputMethodEvent& event) = 0;
  // Rectangles and points in the bounds coordinates of the editor; the screen maps them to the desktop's.
  virtual QVariant inputMethodQuery(Qt::InputMethodQuery query) const = 0;
  // What is still being composed has been written: the user turns to something else.
  virtual void finishComposition();

  // To be called when caret, selection or surrounding text have changed.
  static void changed(Qt::InputMethodQueries what = Qt::ImQueryInput);
};
