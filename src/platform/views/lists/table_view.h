#pragma once

#include "platform/views/lists/index_path.h"
#include "platform/views/lists/reuse_pool.h"
#include "platform/views/lists/table_changes.h"
#include "platform/views/lists/table_layout.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/lists/walked_list.h"
#include "platform/views/scrolling/scroll_view.h"

#include <map>
#include <QStringList>
#include <set>

class SectionIndex;
class TableView;

enum class TableStyle { kPlain = 0, kGrouped = 1 };
enum class EditingStyle { kNone = 0, kMark = 3 };  // what stands before a row in editing mode

// Where the rows come from; empty members have the answers named beside them.
struct TableDataSource {
  std::function<int(TableView&)> numberOfSections;  // 1
  std::function<int(TableView&, int section)> numberOfRows;
  std::function<std::shared_ptr<TableViewCell>(TableView&, IndexPath)> cellForRow;
  // What the row shows: its cell and the keys stay with that when the rows are loaded anew. Else with the
  // row.
  std::function<const void*(TableView&, IndexPath)> objectForRow;
  std::function<QString(TableView&, int section)> titleForHeader;
  std::function<QString(TableView&, int section)> titleForFooter;
  std::function<bool(TableView&, IndexPath)> canEditRow;      // yes
  std::function<QStringList(TableView&)> sectionIndexTitles;  // the letters down the right edge
  // The section to show for a letter; nothing: the table stays where it is.
  std::function<std::optional<int>(TableView&, const QString& title, int index)> sectionForIndexTitle;
};

struct TableDelegate : ScrollDelegate {
  std::function<double(TableView&, IndexPath)> heightForRow;  // the table's own heights
  std::function<double(TableView&, int section)> heightForHeader;
  std::function<double(TableView&, int section)> heightForFooter;
  std::function<std::shared_ptr<View>(TableView&, int section)> viewForHeader;  // one with the title
  std::function<std::shared_ptr<View>(TableView&, int section)> viewForFooter;
  std::function<void(TableView&, TableViewCell&, IndexPath)> willDisplayCell;
  std::function<void(TableView&, TableViewCell&, IndexPath)> didEndDisplayingCell;
  std::function<int(TableView&, IndexPath)> indentationLevelForRow;
  std::function<EditingStyle(TableView&, IndexPath)> editingStyleForRow;  // a mark in multiple selection
  // Only for touches; what the program selects it knows.
  std::function<void(TableView&, IndexPath)> didSelectRow;
  std::function<void(TableView&, IndexPath)> didDeselectRow;
};

// A list of rows in sections. It asks for all heights first and for a cell only when its row comes into view;
// cells that have gone out of view are used again.
//
// Views added to the table scroll with the rows, above them when added and below when inserted at 0. What
// lies above the first row (a refresh header at a negative y) shows when the table is pulled down.
class TableView : public ScrollView, public WalkedList {
 public:
  static constexpr double kAutomatic = -1;  // headers and footers as high as their title wants
  static const QString kIndexSearch;        // in the section index: a magnifying glass

  explicit TableView(const QRectF& frame = {}, TableStyle style = TableStyle::kPlain);
  ~TableView() override;

  TableStyle style() const { return style_; }
  void setDataSource(std::weak_ptr<TableDataSource> source);
  const std::weak_ptr<TableDataSource>& dataSource() const { return source_; }
  void setDelegate(std::weak_ptr<TableDelegate> delegate);
  const std::weak_ptr<TableDelegate>& delegate() const { return tableDelegate_; }

  // Counts and heights are asked for at once, cells before the next frame. The selection is cleared, for row
  // numbers may mean other things now. The offset stays as long as there is content for it.
  virtual void reloadData();
  // The same before the next frame, or as soon as somebody asks for a row: for many changes in a row.
  void setNeedsReloadData();
  // The same as reloadData() when `count` rows have come before all others and the `changed` ones behind them
  // may have other heights. Only these are asked for, however long the list is.
  void reloadAfterPrepending(int count, int changed);
  // The same as reloadData() when rows have come, gone or changed places; `newPath` tells where a former one
  // stands now, if it does. What is being read stays in place, unless the table stands near its top.
  void reloadAfterMoves(const std::function<std::optional<IndexPath>(IndexPath)>& newPath);
  std::shared_ptr<TableViewCell> dequeueReusableCell(const QString& identifier);
  template <class Cell>
  std::shared_ptr<Cell> dequeue(const QString& identifier) {
    return std::dynamic_pointer_cast<Cell>(dequeueReusableCell(identifier));
  }

  // Changes of single rows, with movement. The data source has changed already. Between beginUpdates() and
  // endUpdates() they count as one change, and until its end the table answers as before; an empty pair asks
  // for all heights again. What is being read stays in place when rows come or go above it, unless the table
  // stands near its top. Changes that don't add up to what the data source says reload the table.
  void beginUpdates() { ++updating_; }
  void endUpdates();
  void insertRows(const std::vector<IndexPath>& paths, RowAnimation animation);
  void deleteRows(const std::vector<IndexPath>& paths, RowAnimation animation);
  void reloadRows(const std::vector<IndexPath>& paths, RowAnimation animation);
  void moveRow(IndexPath from, IndexPath to);
  void insertSections(const std::vector<int>& sections, RowAnimation animation);
  void deleteSections(const std::vector<int>& sections, RowAnimation animation);

  int numberOfSections();
  int numberOfRows(int section);
  // Null when the row is not in view.
  std::shared_ptr<TableViewCell> cellForRow(IndexPath path);
  std::vector<std::shared_ptr<TableViewCell>> visibleCells();
  std::vector<IndexPath> indexPathsForVisibleRows();
  std::optional<IndexPath> indexPathForCell(const TableViewCell* cell) const;
  // Points and rectangles are in the table's own coordinates, which scroll. Empty for what doesn't exist.
  std::optional<IndexPath> indexPathForRowAtPoint(const QPointF& point);
  QRectF rectForRow(IndexPath path);
  QRectF rectForSection(int section);
  void scrollToRow(IndexPath path, ScrollPosition position, bool animated);

  // What to take where the delegate names no height.
  void setRowHeight(double height);
  double rowHeight() const { return rowHeight_; }
  void setSectionHeaderHeight(double height);
  double sectionHeaderHeight() const { return headerHeight_; }
  void setSectionFooterHeight(double height);
  // Above the first and below the last section, as wide as the table and as high as they are. After a change
  // of height set them again. Between beginUpdates() and endUpdates() the rows move for them, too.
  void setTableHeaderView(std::shared_ptr<View> view);
  const std::shared_ptr<View>& tableHeaderView() const { return header_; }
  void setTableFooterView(std::shared_ptr<View> view);
  const std::shared_ptr<View>& tableFooterView() const { return footer_; }
  void setBackgroundView(std::shared_ptr<View> view);  // behind all, doesn't scroll
  void setSeparatorStyle(SeparatorStyle style);
  void setSeparatorColor(const QColor& color);
  void setSeparatorInset(double left);

  // In the section index.
  void setSectionIndexColor(const QColor& color);
  void setSectionIndexBackgroundColor(const QColor& color);
  void reloadSectionIndexTitles();

  void setAllowsSelection(bool allows) { allowsSelection_ = allows; }
  void setAllowsMultipleSelectionDuringEditing(bool allows) { allowsMultipleInEditing_ = allows; }
  void selectRow(IndexPath path, bool animated, ScrollPosition position = ScrollPosition::kNone);
  void deselectRow(IndexPath path, bool animated);
  std::optional<IndexPath> indexPathForSelectedRow() const;
  std::vector<IndexPath> indexPathsForSelectedRows() const { return {selected_.begin(), selected_.end()}; }

  bool isEditing() const { return isEditing_; }
  virtual void setEditing(bool editing, bool animated);

  // The row whose buttons are uncovered. The first drag of the table then only closes it.
  const std::optional<IndexPath>& openIndexPath() const { return open_; }
  void setOpenIndexPath(std::optional<IndexPath> path) { open_ = path; }
  void closeOpenCell();

  void layoutSubviews() override;
  void touchesBegan(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;
  View* walkedItem() override;
  void enterWalk(bool atEnd, bool mayScroll) override;
  bool walk(Qt::Key key) override;

 protected:
  void sizeDidChange(const QSizeF& old) override;

 private:
  struct Heading {  // of a section
    std::shared_ptr<View> header;
    std::shared_ptr<View> footer;
  };

  void loadIfNeeded();
  void load();  // counts and heights
  void layoutDidChange();
  std::vector<double> rowHeights(int section, int count);
  double headingHeight(int section, bool isHeader);
  std::vector<int> rowCounts() const;

  void tile();
  const void* objectAt(IndexPath path);
  static ReusePool<TableViewCell>::Test hasShown(const void* object);
  std::shared_ptr<TableViewCell> makeCell(IndexPath path);
  void recycle(IndexPath path, const std::shared_ptr<TableViewCell>& cell);
  void dress(TableViewCell& cell, IndexPath path);
  void drawLines(TableViewCell& cell, IndexPath path);
  QRectF rectOf(const TableLayout::Span& span) const { return {0, span.top, width(), span.height()}; }
  std::shared_ptr<View> makeHeading(int section, bool isHeader);
  void tileHeadings();
  void placeHeading(int section, const Heading& heading);
  static void removeHeading(const Heading& heading);
  void placeFixedViews();
  TableLayout::Span visibleSpan() const { return {bounds().top(), bounds().bottom()}; }
  void dropAll();

  void change(const std::function<void()>& note);
  void applyChanges(const TableChanges& changes, const TableLayout& old, double scrolled);
  bool isReadBelowTop(double distance) const;
  double anchorShift(const TableChanges& changes, const TableLayout& old, double offset) const;

  bool selectsMany(IndexPath path);
  EditingStyle editingStyle(IndexPath path);
  void highlight(std::optional<IndexPath> path);
  void jumpToIndexTitle(int index);

  TableLayout::Span spanOf(IndexPath path) const;
  TableLayout::Span freeSpan() const;
  bool isWalked(IndexPath path);
  std::optional<IndexPath> nextWalked(IndexPath path, bool isBack);
  std::optional<IndexPath> walkedPath(bool atEnd);
  void revealWalked();
  const void* walkedObject() const;
  void followWalked(const void* object);

  const TableStyle style_;
  std::weak_ptr<TableDataSource> source_;
  std::weak_ptr<TableDelegate> tableDelegate_;

  TableLayout layout_;
  bool isLoaded_ = false;
  bool isTiling_ = false;
  std::shared_ptr<View> rows_;
  std::shared_ptr<View> headings_;
  std::map<IndexPath, std::shared_ptr<TableViewCell>> cells_;
  std::map<int, Heading> sections_;
  ReusePool<TableViewCell> pool_;
  const void* wanted_ = nullptr;  // what the cell is to show that is being asked for

  TableChanges changes_;
  int updating_ = 0;
  int moving_ = 0;  // animated changes under way: their cells are not taken out of view yet

  std::set<IndexPath> selected_;
  std::optional<IndexPath> highlighted_;
  std::optional<IndexPath> open_;
  std::optional<IndexPath> walked_;  // where the keys are
  bool allowsSelection_ = true;
  bool allowsMultipleInEditing_ = false;
  bool isEditing_ = false;

  double rowHeight_ = 44;
  double headerHeight_ = kAutomatic;
  double footerHeight_ = kAutomatic;
  std::shared_ptr<View> header_;
  std::shared_ptr<View> footer_;
  std::shared_ptr<View> background_;
  std::shared_ptr<SectionIndex> index_;
  SeparatorStyle separatorStyle_ = SeparatorStyle::kSingleLine;
  QColor separatorColor_;
  double separatorInset_ = 15;
  QColor indexColor_;
  QColor indexBackground_ = Qt::transparent;
};
