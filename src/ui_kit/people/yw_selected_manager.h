#pragma once

#include "platform/views/lists/index_path.h"

#include <functional>
#include <memory>
#include <QList>
#include <QSet>
#include <QString>
#include <vector>

class DirectoryNode;
class GridView;
struct GridDataSource;
class Person;
class StoredObject;
class TableView;
class YWSelectedManager;

// What the screen that has opened a picker is asked and told.
struct YWSelectedDelegate {
  using Persons = QList<Person*>;
  using Question = std::function<bool(YWSelectedManager&, const Persons&)>;

  Question didFinishSelect;  // the user confirms; no keeps the selection
  Question willSelectObjs;   // no refuses all of them
  std::function<void(YWSelectedManager&, const Persons&)> didSelectObjs;
  Question willDeselectObjs;
  std::function<void(YWSelectedManager&, const Persons&)> didDeselectObjs;
  std::function<bool(StoredObject&)> takesRow;  // yes: a tap on that row means the item, not its persons

  // For willSelectObjs: refuses what would pass the limit, with the text of that key before the number.
  static Question withinLimit(const QString& textKey);
};

// Who is chosen in a picker, for all of its lists. Main thread.
//
// The marks on the directory's objects follow every change at once. There is one set of them, so of several
// pickers on the stack they show the one that has changed or called showMarks() last.
class YWSelectedManager {
 public:
  using Persons = QList<Person*>;
  static constexpr qint64 kNoLimit = 2147483647;

  YWSelectedManager();
  ~YWSelectedManager();
  YWSelectedManager(const YWSelectedManager&) = delete;
  YWSelectedManager& operator=(const YWSelectedManager&) = delete;

  std::weak_ptr<YWSelectedDelegate> delegate;
  bool ignoreDefaultSelect = true;  // the ignored ones count as chosen
  qint64 selectedLimit = kNoLimit;  // it is the delegate who enforces it

  // Shown, but neither to be chosen nor to be given up.
  const QSet<Person*>& ignoreObjs() const { return ignoreObjs_; }
  void setIgnoreObjs(const Persons& persons);
  const Persons& selectedObjs() const { return selectedObjs_; }  // in the order of choosing
  void setDefaultSelectedObjs(const Persons& persons) { changeSelectedWithObjs(persons, true, false); }

  qint64 currentSelectedCount() const;
  bool isReachLimit() const { return isOutOfLimitAfterAddCount(1); }
  bool isOutOfLimitAfterAddCount(qint64 count) const;

  // False only when the delegate refuses. `markDelete`: the strip removes them one by one.
  bool changeSelectedWithObjs(const Persons& persons, bool isSelect, bool markDelete);
  bool changeSelectedWithObject(Person* person, bool isSelect);
  void clearSelected();
  void notifyDidFinishSelect();
  // Somebody is chosen whom the delegate hasn't been given.
  bool holdsChoice() const { return !isFinishing_ && !selectedObjs_.isEmpty(); }

  // How the row or header of a person, a group, a department or an organisation is ticked.
  struct Mark {
    bool isSelectAble = false;
    bool isSelect = false;
  };
  Mark markOf(StoredObject* item) const;
  // A tap on that mark: chooses the item's persons, or gives them up when it is ticked. False when it is
  // locked or the delegate refuses.
  bool toggle(StoredObject* item);
  // The same for the item of a tapped row; the table follows.
  bool didSelectRow(TableView& table, IndexPath path, StoredObject* item);
  // For a picker that comes into view, or whose directory has changed.
  void showMarks();

  // The strip of the chosen: their pictures, and an empty place while there is room for more.
  std::weak_ptr<GridDataSource> gridSource() const { return gridSource_; }
  // Places in selectedObjs() that the last change has filled or emptied, ascending.
  const std::vector<int>& lastChangeIndexSet() const { return lastChangeIndexSet_; }
  // Shows the last change there.
  void changeGridView(GridView& grid, bool isSelect);

 private:
  bool add(const Persons& persons);
  bool remove(const Persons& persons, bool markDelete);
  bool isMarked(Person* person) const { return selected_.contains(person) || ignoreObjs_.contains(person); }
  void updateMarks(const Persons& persons);
  void mark(const Persons& persons);
  void dropMarks();

  QSet<Person*> ignoreObjs_;
  Persons selectedObjs_;
  QSet<Person*> selected_;  // the same
  bool isFinishing_ = false;
  std::vector<int> lastChangeIndexSet_;
  QSet<DirectoryNode*> markedNodes_;
  const std::shared_ptr<GridDataSource> gridSource_;
  static inline YWSelectedManager* marking_ = nullptr;  // whose marks the directory shows
};
