#pragma once

#include "platform/views/tree/view.h"

class Font;
class ImageView;
class Label;

enum class CellStyle {
  kDefault = 0,   // picture and text
  kValue1 = 1,    // text on the left, detail on the right
  kValue2 = 2,    // small coloured text, detail beside it
  kSubtitle = 3,  // detail below the text
};
enum class CellAccessory { kNone, kDisclosureIndicator, kCheckmark };
enum class CellSelectionStyle { kNone, kDefault };
enum class SeparatorStyle { kNone, kSingleLine };

// A row of a table. From back to front: background, selected background, content, accessory, the mark of the
// editing mode, separator. Labels and picture lie in the content view and are made when first asked for.
class TableViewCell : public View {
 public:
  explicit TableViewCell(CellStyle style = CellStyle::kDefault, const QString& reuseIdentifier = {});
  ~TableViewCell() override;

  CellStyle style() const { return style_; }
  const QString& reuseIdentifier() const { return reuseIdentifier_; }
  // Called before the cell is handed out again. Selection, highlight and editing are reset by the table.
  virtual void prepareForReuse() {}

  View* contentView() const { return content_.get(); }
  Label* textLabel();
  Label* detailTextLabel();  // null in the default style
  ImageView* imageView();

  const std::shared_ptr<View>& accessoryView() const { return accessory_; }
  // Stands at the right edge in its own size, in place of the standard accessory.
  void setAccessoryView(std::shared_ptr<View> view);
  void setAccessoryType(CellAccessory type);

  // These fill the cell. The selected one shows while the row is highlighted or selected.
  void setBackgroundView(std::shared_ptr<View> view);
  const std::shared_ptr<View>& selectedBackgroundView() const { return selectedBackground_; }
  void setSelectedBackgroundView(std::shared_ptr<View> view);

  CellSelectionStyle selectionStyle() const { return selectionStyle_; }
  void setSelectionStyle(CellSelectionStyle style) { selectionStyle_ = style; }
  bool isHighlighted() const { return isHighlighted_; }  // while pressed
  bool isSelected() const { return isSelected_; }
  virtual void setHighlighted(bool highlighted, bool animated = false);
  virtual void setSelected(bool selected, bool animated = false);

  // In editing mode the content moves aside for a round mark that tells whether the row is selected.
  bool isEditing() const { return isEditing_; }
  virtual void setEditing(bool editing, bool animated);
  enum State : unsigned { kDefaultState = 0, kShowingEditControl = 1 };
  virtual void willTransitionToState(unsigned /*state*/) {}
  // The picture of the mark; null until the mark has been shown once. Who gives it other images does so after
  // each change of the selection.
  ImageView* editMark() const;

  int indentationLevel() const { return indentationLevel_; }
  void setIndentationLevel(int level);
  double indentationWidth() const { return indentationWidth_; }
  void setIndentationWidth(double width);

  // The line below the row. The table gives its own style and inset unless the cell has set one.
  bool isSeparatorHidden() const { return isSeparatorHidden_; }
  void setSeparatorHidden(bool hidden);
  void setSeparatorInset(double left);

  // A cell that can uncover buttons beside its content closes them. See TableView::openIndexPath().
  virtual void hideUtilityButtons(bool /*animated*/) {}
  // For the keys. False when it has none now.
  virtual bool showUtilityButtons() { return false; }

  void layoutSubviews() override;

 protected:
  // Content and accessory lie in this view, which fills the cell, in place of the cell itself: for cells that
  // move them aside. It is the caller who puts the view into the cell.
  void setContentHolder(const std::shared_ptr<View>& holder);

 private:
  friend class TableView;

  struct Lines {
    SeparatorStyle style = SeparatorStyle::kNone;
    QColor color;
    double inset = 0;
    bool hasTopLine = false;  // the first row of a group
    bool isLast = false;      // the last row of a group: its line runs edge to edge
    bool operator==(const Lines&) const = default;
  };
  void setLines(const Lines& lines);
  void layoutLines();
  void showSelection(bool animated);
  std::shared_ptr<Label> makeLabel(const Font& font, const QColor& color);
  View& holder() { return holder_ ? *holder_ : *this; }
  double layoutAccessory();
  void layoutText();

  const CellStyle style_;
  const QString reuseIdentifier_;
  const void* object_ = nullptr;  // what the table has shown in it; only to be compared
  std::shared_ptr<View> holder_;
  std::shared_ptr<View> content_;
  std::shared_ptr<Label> text_;
  std::shared_ptr<Label> detail_;
  std::shared_ptr<ImageView> image_;
  std::shared_ptr<View> background_;
  std::shared_ptr<View> selectedBackground_;
  std::shared_ptr<View> accessory_;
  std::shared_ptr<ImageView> standardAccessory_;
  std::shared_ptr<View> editControl_;
  std::shared_ptr<ImageView> mark_;
  std::shared_ptr<View> bottomLine_;
  std::shared_ptr<View> topLine_;
  Lines lines_;
  double separatorInset_ = -1;  // the table's
  double indentationWidth_ = 10;
  int indentationLevel_ = 0;
  CellAccessory accessoryType_ = CellAccessory::kNone;
  CellSelectionStyle selectionStyle_ = CellSelectionStyle::kDefault;
  bool isHighlighted_ = false;
  bool isSelected_ = false;
  bool isEditing_ = false;
  bool isSeparatorHidden_ = false;
};
