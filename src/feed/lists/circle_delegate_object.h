#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"

#include <QHash>

class DongTai;

// Feeds a table with posts, and with advertisements between them when it has a second list. After a change
// the table is loaded anew, and what is being read stays where it is.
class CircleDelegateObject : public FetchedResultsTableDataSource {
 public:
  CircleDelegateObject();

  // Of a post or an advertisement. Asked once, and again when the post has changed.
  std::function<double(const StoredObject& item)> heightBlock;
  std::function<void()> didChangeContent;
  // The post that stays where it is when others come or go, or 0: then it is the uppermost.
  std::function<qint64()> heldPost;
  // How far what stays on the screen moves in the table, which is about to follow it.
  std::function<void(double by)> willMove;

  // Null beyond the end. As the table knows its rows.
  StoredObject* itemAtRow(int row) const;
  std::optional<IndexPath> rowOfPost(qint64 sId) const;
  int getShouldShowAdCount(int posts) const;
  // The first list that isn't this one, or null.
  std::shared_ptr<LiveList> getOtherFrc(const LiveList& frc) const;
  void reloadInPlace();
  // After a new fetch: of a post that has left the list that way, no change will be told.
  void forgetUnlistedHeights();

 protected:
  void controllerWillChangeContent(LiveList&) override {}
  void controllerDidChangeSection(LiveList&, const SectionChange&) override {}
  void controllerDidChangeObject(LiveList& frc, const ListChange& change) override;
  void controllerDidChangeContent(LiveList& frc) override;

 private:
  void listRows();
  std::optional<IndexPath> heldRow(TableView& table) const;
  double heightOf(const StoredObject* item);

  QList<StoredObject*> rows_;
  QHash<const StoredObject*, double> heights_;
  int generation_ = 0;
};
