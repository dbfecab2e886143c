#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/table_view_controller.h"
#include "ui_kit/people/search/search_index.h"

class SearchBar;
class YWSelectedManager;

// The hits of a search over persons, contact groups and public groups, laid over the screen that searches;
// see PersonSearch. Up and Down choose a hit, Return takes it; an only hit needn't be chosen first,
// and isn't unticked then.
//
// The texts of the sources are read by a worker when the search begins, and again when the store changes; the
// hits follow.
class SearchPersonViewController : public TableViewController {
 public:
  enum Type {
    kBrowse = 0,   // a hit opens its chat
    kPick = 1,     // hits have marks; the search stays
    kPickOne = 2,  // the search ends before the block is called
  };

  Type searchType = kBrowse;
  std::shared_ptr<YWSelectedManager> manager;                                // kPick
  std::function<void(TableView&, IndexPath, StoredObject*)> didSelectBlock;  // kPick and kPickOne
  std::weak_ptr<SearchBar> searchBar;

  // Forgets the sources.
  void initFrcArrayObject();
  // Hits come in the order of the sources. A list counts by its condition and order, and needn't be fetched.
  void addFrcArrayObject(const std::shared_ptr<LiveList>& list, const SearchRule& rule);
  // Between these two the texts are kept at hand. The first search begins by itself.
  void beginSearching();
  void endSearching();

  const QString& searchText() const { return searchText_; }
  void setSearchText(const QString& text);
  int count() const { return int(searchList_.size()); }
  StoredObject* itemAtIndexPath(IndexPath path) const;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 protected:
  std::shared_ptr<TableView> makeTableView(TableStyle style) override;

 private:
  using Indexes = std::vector<SearchIndex>;
  void readTexts();
  void showHits();
  void showNewTexts();
  void didSelectRow(IndexPath path);
  void offerNextName();
  void open(StoredObject* item);
  void endSearch();

  std::vector<std::pair<std::shared_ptr<LiveList>, SearchRule>> sources_;
  std::shared_ptr<const Indexes> indexes_;
  StoreWatch watch_, pictures_;
  bool isSearching_ = false;
  bool isReading_ = false;
  bool isOutdated_ = false;  // what is being read
  QString searchText_;
  std::vector<ObjectId> searchList_;
  std::shared_ptr<View> noHits_;
};
