#include "ui_kit/people/tree/section_view.h"

#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/selection_mark.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

SectionView::SectionView(const QPointF& origin)
    : View(QRectF(origin, QSizeF(Phone::shared().applicationFrame().width(), kHeight))),
      leftImageView_(std::make_shared<ImageView>()),
      titleLabel_(std::make_shared<Label>()),
      countLabel_(std::make_shared<Label>()),
      rightButton_(std::make_shared<Button>()) {
  setBackgroundColor(Qt::white);
  titleLabel_->setFont(Font::system(18));
  titleLabel_->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  countLabel_->setFont(Font::system(16));
  countLabel_->setTextColor(white(0.5));
  countLabel_->setText("0/0");
  rightButton_->setExclusiveTouch(true);
  rightButton_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    const auto kept = ref(this);  // the table may be loaded anew
    ask(delegate, &SectionViewDelegate::sectionViewRightButtonPressed, *this);
  });
  addSubview(leftImageView_);
  addSubview(titleLabel_);
  addSubview(countLabel_);
  addSubview(rightButton_);
  for (const double y : {-0.5, kHeight - 0.5}) {
    bottomLineView_ = std::make_shared<View>(QRectF(0, y, width(), 0.5));
    bottomLineView_->setBackgroundColor(rgb(200, 199, 204));
    addSubview(bottomLineView_);
  }
}

void SectionView::setDeptOrDomain(StoredObject* node) {
  node_ = node;
  const auto* department = dynamic_cast<Department*>(node);
  titleLabel_->setFont(Font::system(department && department->parentDepartment() ? 16 : 18));
  showIcon();
}

void SectionView::showNode(DirectoryNode& node) {
  isOpen_ = node.open;
  setDeptOrDomain(&node);
  if (const auto* domain = dynamic_cast<Domain*>(&node)) {
    titleLabel_->setText(text::isNullString(domain->showName()) ? domain->name() : domain->showName());
  } else {
    titleLabel_->setText(static_cast<Department&>(node).name());
  }
}

void SectionView::setOpen(bool open) {
  isOpen_ = open;
  if (dynamic_cast<DirectoryNode*>(node_)) showIcon();
}

void SectionView::showIcon() {
  const QString turn = isOpen_ ? "b" : "r";
  const QString name = dynamic_cast<Domain*>(node_)            ? "triangle_m_" + turn
                       : dynamic_cast<Department*>(node_)      ? "triangle_s_" + turn
                       : dynamic_cast<CustomGroup*>(node_)     ? "group_icon_3"
                       : dynamic_cast<PublicGroupChat*>(node_) ? "group_icon_4"
                                                               : QString();
  leftImageView_->setImage(name.isEmpty() ? Image() : images::pngImageNamed("blue122/" + name));
  setNeedsLayout();
}

QString SectionView::rightLabelString() const { return countLabel_->text(); }

void SectionView::setRightLabelString(const QString& text) {
  countLabel_->setText(text);
  setNeedsLayout();
}

void SectionView::setFlag(bool& flag, bool value) {
  flag = value;
  const Image mark = isSetSelect_ ? selectionMark(isSelectAble_, isSelect_) : Image();
  rightButton_->setImage(mark);
  rightButton_->setImage(mark, Control::kHighlighted);
  rightButton_->setUserInteractionEnabled(!isSetSelect_ || isSelectAble_);
  setNeedsLayout();
}

void SectionView::layoutSubviews() {
  View::layoutSubviews();
  constexpr double kMostLevels = 10;
  frame::setMaxY(*bottomLineView_, height());
  const double level =
      std::min(kMostLevels, ask(delegate, &SectionViewDelegate::sectionViewIndentationLevel, 0, *this));
  const QSizeF icon = leftImageView_->image().size().expandedTo({0, 0});
  leftImageView_->setFrame(
      {{indent + 12 + 13 * level + (level > 0 ? 12 : 0), (height() - icon.height()) / 2}, icon});
  const double mark = std::max(0.0, rightButton_->image(Control::kNormal).size().width());
  rightButton_->setHidden(mark == 0);  // the row takes presses up to its edge
  const double button = mark + 20;
  rightButton_->setFrame({width() - button, 0, button, height()});
  const double count = std::ceil(countLabel_->sizeThatFits({width(), height()}).width());
  countLabel_->setFrame({width() - button - 5 - count, 0, count, height()});
  const double left = frame::maxX(*leftImageView_) + 9;
  titleLabel_->setFrame({left, 0, std::max(0.0, frame::minX(*countLabel_) - left), height()});
}

std::vector<QRectF> SectionView::pressPlaces() const { return {bounds()}; }

void SectionView::touchesBegan(Touch&) { setBackgroundColor(white(238 / 255.0)); }
void SectionView::touchesMoved(Touch&) { setBackgroundColor(Qt::white); }
void SectionView::touchesCancelled(Touch&) { setBackgroundColor(Qt::white); }

void SectionView::touchesEnded(Touch& touch) {
  const auto kept = ref(this);
  setBackgroundColor(Qt::white);
  if (isSetSelect_ && rightButton_->frame().contains(touch.location(this))) return;
  ask(delegate, &SectionViewDelegate::sectionViewSelected, *this);
}
