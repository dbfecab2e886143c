#pragma once

#include "platform/base/delegate.h"
#include "platform/views/text/label.h"

class LinkLabel;

struct LabelLink {
  enum class Kind { kAddress, kPhoneNumber };

  TextRange range;
  QString target;
  Kind kind = Kind::kAddress;
  bool operator==(const LabelLink&) const = default;
};

struct LinkLabelDelegate {
  std::function<void(LinkLabel&, const LabelLink&)> didSelectLink;
};

// How links look, and the one under the finger.
struct LinkStyle {
  QColor color;  // invalid: as the text
  bool isUnderlined = false;
  // Behind the text of the pressed one.
  QColor fill;
  QColor stroke;
  double lineWidth = 0;
  double cornerRadius = 0;
  QMarginsF padding;
};

// A label of many lines with links that can be tapped, inline pictures, and a style of its own for line
// heights. A touch beside the links goes on to the view around it.
class LinkLabel : public Label {
 public:
  enum class VerticalAlignment { kCenter, kTop, kBottom };

  LinkLabel();
  explicit LinkLabel(const QRectF& frame);

  std::weak_ptr<LinkLabelDelegate> delegate;

  // The room for a text as this label shows it.
  static QSizeF sizeForText(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                            int numberOfLines);

  // Takes font and colour of the label; the block may then change stretches. All links go.
  void setText(const QString& text, const std::function<void(AttributedText&)>& edit = {});
  void setAttributedText(const AttributedText& text);
  using Label::setStyle;
  using Label::style;
  void setVerticalAlignment(VerticalAlignment alignment);

  void setLinkStyle(const LinkStyle& style) { linkStyle_ = style; }  // for links added from now on
  void setPressedLinkStyle(const LinkStyle& style) { pressedStyle_ = style; }
  // Where links overlap, the one added last takes the tap. A range beyond the text is dropped.
  void addLinks(const std::vector<LabelLink>& links);
  void addLink(const LabelLink& link) { addLinks({link}); }
  const std::vector<LabelLink>& links() const { return links_; }
  const LabelLink* linkAt(const QPointF& point) const;

  QRectF textRect(const QRectF& bounds, int numberOfLines) const override;

  std::vector<QRectF> pressPlaces() const override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 protected:
  struct Lines {
    const TextLayout& layout;
    QPointF origin;
  };
  // The text as it is drawn, for whoever draws it himself.
  virtual Lines lines() const;
  void drawText(QPainter& painter, const TextLayout& layout, const QPointF& origin) override;
  virtual void drawLinkBackground(QPainter& painter, const TextLayout& layout, const QPointF& origin,
                                  const LabelLink& link);

 private:
  // The character under a point; -1 outside of the text.
  int characterAt(const QPointF& point) const;
  void press(std::optional<LabelLink> link);

  std::vector<LabelLink> links_;
  std::optional<LabelLink> pressed_;
  LinkStyle linkStyle_;
  LinkStyle pressedStyle_;
  VerticalAlignment verticalAlignment_ = VerticalAlignment::kCenter;
};
