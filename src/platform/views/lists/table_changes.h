#pragma once

#include "platform/views/lists/index_path.h"

#include <map>
#include <optional>
#include <set>
#include <vector>

enum class RowAnimation { kNone, kFade, kAutomatic };

// What happened to the rows of a table between two looks at its data source. Deleted, reloaded and moved-away
// places count as they were before all changes, inserted and moved-to places as they are after them: just as
// live results report them.
class TableChanges {
 public:
  void insertRow(IndexPath path, RowAnimation animation) { insertedRows_[path] = animation; }
  void deleteRow(IndexPath path, RowAnimation animation) { deletedRows_[path] = animation; }
  void reloadRow(IndexPath path, RowAnimation animation) { reloadedRows_[path] = animation; }
  void moveRow(IndexPath from, IndexPath to) { movedRows_[from] = to; }
  void insertSection(int section, RowAnimation animation) { insertedSections_[section] = animation; }
  void deleteSection(int section, RowAnimation animation) { deletedSections_[section] = animation; }

  bool isEmpty() const;
  // There are changes, and all of them are to happen at once.
  bool isStill() const;
  // Whether these changes lead from the one set of row counts, by section, to the other.
  bool lead(const std::vector<int>& before, const std::vector<int>& after) const;

  // Where an old section or row is now; nothing when it is gone.
  std::optional<int> newSection(int old) const;
  std::optional<IndexPath> newPath(IndexPath old) const;
  std::optional<IndexPath> oldPath(IndexPath now) const;
  bool isMoved(IndexPath old) const { return movedRows_.contains(old); }
  // How an old row goes, or a new one comes. Reloaded rows do both.
  std::optional<RowAnimation> leaving(IndexPath old) const;
  std::optional<RowAnimation> coming(IndexPath now) const;

 private:
  std::optional<int> oldSection(int now) const;
  // The rows taken out of an old section and those put into a new one, in order.
  std::set<int> takenFrom(int old) const;
  std::set<int> putInto(int now) const;

  std::map<IndexPath, RowAnimation> insertedRows_;
  std::map<IndexPath, RowAnimation> deletedRows_;
  std::map<IndexPath, RowAnimation> reloadedRows_;
  std::map<IndexPath, IndexPath> movedRows_;
  std::map<int, RowAnimation> insertedSections_;
  std::map<int, RowAnimation> deletedSections_;
};
