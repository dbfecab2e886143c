#pragma once

#include "platform/views/tree/view.h"

#include <QString>

class Button;
class Window;

// The bubble with "copy", "paste" and a screen's own commands above a text, a message or a picture. There is
// one. It offers what the first responder, or one behind it, says it can perform, and hands the chosen
// command to that one. A touch beside it closes it, and the right button also asks for the one of what is
// there.
class EditMenu {
 public:
  // The commands that editors know; a screen may answer them as well.
  static inline const QString kCut = "cut";
  static inline const QString kCopy = "copy";
  static inline const QString kPaste = "paste";
  static inline const QString kSelect = "select";
  static inline const QString kSelectAll = "selectAll";
  // Posted to the notification center.
  static inline const QString kWillHide = "EditMenuWillHide";
  static inline const QString kDidHide = "EditMenuDidHide";

  struct Item {
    QString title;
    QString action;
  };

  static EditMenu& shared();

  // Commands beside the known ones. They stay until others are set.
  void setItems(std::vector<Item> items) { items_ = std::move(items); }
  // Points at a rectangle, from above if there is room. `in` is the view whose bounds coordinates are meant.
  void setTarget(const QRectF& rect, const View& in);
  // Shows nothing when nobody can perform any of the commands.
  void show(bool animated = true);
  void hide(bool animated = true);
  bool isVisible() const { return window_ != nullptr; }
  const std::shared_ptr<Window>& window() const { return window_; }  // null while hidden
  QRectF frame() const;                                              // on the screen; empty while hidden

 private:
  EditMenu() = default;

  std::vector<Item> items_;
  QRectF target_;
  double targetLevel_ = 0;  // of its window
  std::shared_ptr<Window> window_;
  std::shared_ptr<View> bubble_;
};
