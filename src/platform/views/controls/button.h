#pragma once

#include "platform/views/controls/control.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/image.h"

#include <map>

class ImageView;
class Label;

enum class HorizontalAlignment { kCenter, kLeft, kRight, kFill };
enum class VerticalAlignment { kCenter, kTop, kBottom, kFill };

// A picture, a title or both, on a background, each by the button's state. What a state doesn't say it takes
// from the state that is one thing less: pressed and selected from selected, that from normal.
class Button : public Control {
 public:
  enum class Kind {
    kCustom,  // looks only as it is told; pictures darken while pressed
    kSystem,  // a title in the tint colour, pale while pressed
  };

  explicit Button(Kind kind = Kind::kCustom);
  explicit Button(const QRectF& frame, Kind kind = Kind::kCustom);
  ~Button() override;

  // `state` is a combination of Control::State.
  void setTitle(const QString& title, unsigned state = kNormal);
  void setAttributedTitle(const AttributedText& title, unsigned state = kNormal);
  void setTitleColor(const QColor& color, unsigned state = kNormal);
  void setImage(const Image& image, unsigned state = kNormal);
  void setBackgroundImage(const Image& image, unsigned state = kNormal);

  // As set for a state, or what serves for it.
  QString title(unsigned state) const;
  Image image(unsigned state) const;
  Image backgroundImage(unsigned state) const;
  QString currentTitle() const { return title(state()); }

  void setFont(const Font& font);
  // For what the button doesn't set by state: font, lines, shadow, alignment.
  const std::shared_ptr<Label>& titleLabel() const { return titleLabel_; }
  const std::shared_ptr<ImageView>& imageView() const { return imageView_; }

  void setHorizontalAlignment(HorizontalAlignment alignment);
  void setVerticalAlignment(VerticalAlignment alignment);
  void setContentInsets(const QMarginsF& insets);
  void setTitleInsets(const QMarginsF& insets);  // move the title, not the picture
  void setImageInsets(const QMarginsF& insets);
  void setShowsGlow(bool shows) { glows_ = shows; }  // a light below the finger

  // Where picture and title stand. Subclasses place them elsewhere.
  virtual QRectF imageRect(const QRectF& content) const;
  virtual QRectF titleRect(const QRectF& content) const;
  QRectF contentRect() const;

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void layoutSubviews() override;
  void draw(QPainter& painter) override;

 protected:
  void stateDidChange() override;

 private:
  template <class T>
  using ByState = std::map<unsigned, T>;
  template <class T>
  static const T* find(const ByState<T>& values, unsigned state);
  void apply();
  QSizeF titleSize(double width) const;
  QRectF place(const QSizeF& size, const QRectF& area, double x, double total) const;

  Kind kind_;
  std::shared_ptr<Label> titleLabel_;
  std::shared_ptr<ImageView> imageView_;
  ByState<AttributedText> titles_;
  ByState<QColor> titleColors_;
  ByState<Image> images_;
  ByState<Image> backgrounds_;
  HorizontalAlignment horizontal_ = HorizontalAlignment::kCenter;
  VerticalAlignment vertical_ = VerticalAlignment::kCenter;
  QMarginsF contentInsets_, titleInsets_, imageInsets_;
  bool glows_ = false;
};
