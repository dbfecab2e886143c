#pragma once

#include "platform/views/tree/image.h"

#include <functional>
#include <memory>
#include <QColor>
#include <QString>

class Button;
class View;

// One thing in a navigation bar or tool bar: a word, a picture, a view of the screen's own, or room. It keeps
// the view that shows it, so changes show at once.
class BarButtonItem : public std::enable_shared_from_this<BarButtonItem> {
 public:
  using Action = std::function<void(BarButtonItem&)>;

  BarButtonItem(const QString& title, Action action);
  BarButtonItem(const Image& image, const Image& highlighted, Action action);
  explicit BarButtonItem(std::shared_ptr<View> customView);
  virtual ~BarButtonItem();
  BarButtonItem(const BarButtonItem&) = delete;
  BarButtonItem& operator=(const BarButtonItem&) = delete;

  static std::shared_ptr<BarButtonItem> done(Action action);
  static std::shared_ptr<BarButtonItem> cancel(Action action);
  static std::shared_ptr<BarButtonItem> flexibleSpace();  // takes its share of what is left over

  QString title() const { return title_; }
  virtual void setTitle(const QString& title);
  void setImage(const Image& image, const Image& highlighted = {});
  bool isEnabled() const { return isEnabled_; }
  virtual void setEnabled(bool enabled);
  void setTitleColor(const QColor& color, unsigned state = 0);  // else the bar's
  int tag = 0;

  const std::shared_ptr<View>& view() const { return view_; }
  // Null for spaces and views of the screen's own.
  const std::shared_ptr<Button>& button() const { return button_; }
  bool isFlexible() const { return isFlexible_; }
  // As wide as it wants to be, unless that was set.
  double width() const;
  void setWidth(double width);
  // Set by the bar that shows it.
  void setTint(const QColor& tint);

 private:
  void makeButton(Action action);

  std::shared_ptr<View> view_;
  std::shared_ptr<Button> button_;
  QString title_;
  QColor ownColor_;
  double ownWidth_ = 0;
  bool isFlexible_ = false;
  bool isEnabled_ = true;
};
