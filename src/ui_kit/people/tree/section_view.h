#pragma once

#include "platform/views/tree/view.h"

class Button;
class DirectoryNode;
class ImageView;
class Label;
class SectionView;
class StoredObject;

struct SectionViewDelegate {
  std::function<void(SectionView&)> sectionViewRightButtonPressed;
  std::function<double(SectionView&)> sectionViewIndentationLevel;  // else 0
  std::function<void(SectionView&)> sectionViewSelected;
};

// The header of something that folds: an organisation, a department, a contact group or a public group. Arrow
// or icon, title, count, and a button that is the mark in pickers.
class SectionView : public View {
 public:
  static constexpr double kHeight = 44;

  explicit SectionView(const QPointF& origin = {});

  std::weak_ptr<SectionViewDelegate> delegate;
  double indent = 0;  // points, beside the delegate's level

  StoredObject* deptOrDomain() const { return node_; }
  void setDeptOrDomain(StoredObject* node);
  void showNode(DirectoryNode& node);  // the same, with its title and whether it is open
  bool open() const { return isOpen_; }
  void setOpen(bool open);
  QString rightLabelString() const;
  void setRightLabelString(const QString& text);

  bool isSetSelect() const { return isSetSelect_; }  // the mark is shown
  void setIsSetSelect(bool shows) { setFlag(isSetSelect_, shows); }
  bool isSelectAble() const { return isSelectAble_; }
  void setIsSelectAble(bool isSelectAble) { setFlag(isSelectAble_, isSelectAble); }
  bool isSelect() const { return isSelect_; }
  void setIsSelect(bool isSelect) { setFlag(isSelect_, isSelect); }

  const std::shared_ptr<Label>& titleLabel() const { return titleLabel_; }
  const std::shared_ptr<ImageView>& leftImageView() const { return leftImageView_; }
  const std::shared_ptr<Button>& rightButton() const { return rightButton_; }
  const std::shared_ptr<View>& bottomLineView() const { return bottomLineView_; }

  void layoutSubviews() override;
  std::vector<QRectF> pressPlaces() const override;
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;

 private:
  void setFlag(bool& flag, bool value);
  void showIcon();

  StoredObject* node_ = nullptr;
  std::shared_ptr<ImageView> leftImageView_;
  std::shared_ptr<Label> titleLabel_, countLabel_;
  std::shared_ptr<Button> rightButton_;
  std::shared_ptr<View> bottomLineView_;
  bool isOpen_ = false;
  bool isSetSelect_ = false;
  bool isSelectAble_ = false;
  bool isSelect_ = false;
};
