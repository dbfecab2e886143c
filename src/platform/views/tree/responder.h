#pragma once

#include <memory>
#include <QString>

class QKeyEvent;
class TextInput;
class Touch;

// Whoever can be given touches, keys and actions: views and their controllers. What a responder does not want
// it passes on to the next one: from a view to its controller, to the view around it, up to the window.
// Main thread only, like everything in this folder.
class Responder : public std::enable_shared_from_this<Responder> {
 public:
  virtual ~Responder();
  Responder(const Responder&) = delete;
  Responder& operator=(const Responder&) = delete;

  // The name of the object's own class, "MyAccountViewController".
  QString className() const;

  virtual Responder* nextResponder() const = 0;

  // One call for each finger that changed. The inherited ones pass it on.
  virtual void touchesBegan(Touch& touch);
  virtual void touchesMoved(Touch& touch);
  virtual void touchesEnded(Touch& touch);
  virtual void touchesCancelled(Touch& touch);

  // The first responder is given keys and the input method. There is one on the whole screen; making another
  // window key does not take its caret.
  virtual bool canBecomeFirstResponder() const { return false; }
  virtual bool canResignFirstResponder() const { return true; }
  // False when this one cannot be it, or the present one refuses to go.
  virtual bool becomeFirstResponder();
  virtual bool resignFirstResponder();
  bool isFirstResponder() const;

  // True when the key was used. The inherited one asks the next responder.
  virtual bool keyPressed(const QKeyEvent& event);

  // Editors answer with what talks to the input method; such a first responder also announces the keyboard.
  virtual TextInput* textInput() { return nullptr; }

  // Commands of the edit menu ("copy", "paste" or a screen's own). The first responder up the chain that can
  // perform one gets it.
  virtual bool canPerformAction(const QString&) const { return false; }
  virtual void performAction(const QString&) {}

 protected:
  Responder() = default;
};

// A counted reference to an object that is known by its address only, typically `this`. Not in a constructor.
template <class T>
std::shared_ptr<T> ref(T* object) {
  return object ? std::static_pointer_cast<T>(object->shared_from_this()) : nullptr;
}
template <class T>
std::weak_ptr<T> weak(T* object) {
  return ref(object);
}
