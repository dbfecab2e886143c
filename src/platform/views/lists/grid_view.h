#pragma once

#include "platform/views/lists/reuse_pool.h"
#include "platform/views/lists/table_changes.h"
#include "platform/views/lists/walked_list.h"
#include "platform/views/scrolling/scroll_view.h"

#include <map>
#include <set>

class GridView;

// An item of a grid.
class GridCell : public View {
 public:
  explicit GridCell(const QString& reuseIdentifier = {}) : reuseIdentifier_(reuseIdentifier) {}

  const QString& reuseIdentifier() const { return reuseIdentifier_; }
  virtual void prepareForReuse() {}
  bool isHighlighted() const { return isHighlighted_; }  // while pressed
  virtual void setHighlighted(bool highlighted) { isHighlighted_ = highlighted; }
  bool isSelected() const { return isSelected_; }
  virtual void setSelected(bool selected) { isSelected_ = selected; }

 private:
  const QString reuseIdentifier_;
  bool isHighlighted_ = false;
  bool isSelected_ = false;
};

struct GridDataSource {
  std::function<int(GridView&)> numberOfItems;
  std::function<std::shared_ptr<GridCell>(GridView&, int item)> cellForItem;
};

struct GridDelegate : ScrollDelegate {
  std::function<void(GridView&, GridCell&, int item)> willDisplayCell;
  std::function<void(GridView&, GridCell&, int item)> didEndDisplayingCell;
  std::function<void(GridView&, int item)> didSelectItem;
};

// Items of one size in lines. A vertical grid fills rows and scrolls down; a horizontal one fills columns and
// scrolls to the right: a strip of faces, or pages as large as the grid.
class GridView : public ScrollView, public WalkedList {
 public:
  explicit GridView(const QRectF& frame = {}, Qt::Orientation scrolling = Qt::Vertical);
  ~GridView() override;

  void setDataSource(std::weak_ptr<GridDataSource> source);
  void setDelegate(std::weak_ptr<GridDelegate> delegate);

  void setItemSize(const QSizeF& size);
  // Between the items of a line they are spread to fill it; this is the least.
  void setItemSpacing(double spacing);
  void setLineSpacing(double spacing);
  void setItemInset(const QMarginsF& inset);  // around all items, scrolls with them

  void reloadData();
  std::shared_ptr<GridCell> dequeueReusableCell(const QString& identifier) { return pool_.take(identifier); }
  template <class Cell>
  std::shared_ptr<Cell> dequeue(const QString& identifier) {
    return std::dynamic_pointer_cast<Cell>(dequeueReusableCell(identifier));
  }
  // As in a table: the data source has changed already, and changes that don't add up load the grid anew.
  void beginUpdates() { ++updating_; }
  void endUpdates();
  void insertItems(const std::vector<int>& items);
  void deleteItems(const std::vector<int>& items);
  void moveItem(int from, int to);
  // The same by what tells the items apart; their cells may have to be filled anew. The others are seen to
  // make room: a click on one that still moves was meant for another, and doesn't count.
  void changeItems(const QStringList& before, const QStringList& now);

  int numberOfItems();
  std::shared_ptr<GridCell> cellForItem(int item);  // null when it is not in view
  std::vector<int> visibleItems();
  std::optional<int> itemForCell(const GridCell* cell) const;
  QRectF rectForItem(int item) const;  // also for an item that is still to come
  // Nothing happens for an item that doesn't exist. Top and bottom mean left and right in a horizontal grid.
  void scrollToItem(int item, ScrollPosition position, bool animated);

  void selectItem(int item);
  void deselectItem(int item);
  std::vector<int> selectedItems() const { return {selected_.begin(), selected_.end()}; }

  void layoutSubviews() override;
  void touchesBegan(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  View* walkedItem() override;
  void enterWalk(bool atEnd, bool mayScroll) override;
  bool walk(Qt::Key key) override;

 protected:
  void sizeDidChange(const QSizeF& old) override;

 private:
  bool isVertical() const { return scrolling_ == Qt::Vertical; }
  int itemsInLine() const;
  void measure();
  void tile();
  std::shared_ptr<GridCell> makeCell(int item);
  void recycle(int item, const std::shared_ptr<GridCell>& cell);
  void change(const std::function<void()>& note);
  void applyChanges(const TableChanges& changes);
  void highlight(std::optional<int> item);
  std::optional<int> walkedPlace(bool atEnd);

  const Qt::Orientation scrolling_;
  std::weak_ptr<GridDataSource> source_;
  std::weak_ptr<GridDelegate> gridDelegate_;
  QSizeF itemSize_{50, 50};
  double itemSpacing_ = 10;
  double lineSpacing_ = 10;
  QMarginsF inset_;

  int count_ = 0;
  bool isLoaded_ = false;
  bool isTiling_ = false;
  std::shared_ptr<View> layer_;
  std::map<int, std::shared_ptr<GridCell>> cells_;
  ReusePool<GridCell> pool_;
  TableChanges changes_;
  int updating_ = 0;
  int moving_ = 0;
  std::set<int> selected_;
  std::optional<int> highlighted_;
  std::optional<int> walked_;  // where the keys are
};
