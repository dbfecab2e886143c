#pragma once

#include "api/shell_screen.h"
#include "feed/lists/circle_delegate_object.h"
#include "feed/lists/circle_header_view.h"
#include "feed/lists/post_window.h"
#include "feed/rows/circle_cell_delegate.h"
#include "platform/base/notification_center.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/view_controller.h"

class BarButtonItem;
class CoverView;
class LodingView;

// Base of the timeline and of a person's page: posts below a cover, more of them at the end of the list, and
// the ways from a row to its details and its pictures.
class PostListViewController : public ViewController, public ShellScreen {
 public:
  const std::shared_ptr<TableView>& tableView() const { return tableView_; }
  const std::shared_ptr<CircleHeaderView>& headerView() const { return headerView_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }
  void refreshDidEnd(bool) override { namesDidChange(); }

 protected:
  // The posts of `authorId`, with 0 of everybody, below the name and the cover of `personId`.
  PostListViewController(qint64 authorId, qint64 personId) : authorId_(authorId), personId_(personId) {}

  virtual QString cellIdentifier() const = 0;
  virtual double heightOf(const StoredObject& item) const = 0;
  virtual std::shared_ptr<PostCell> cellFor(StoredObject& item,
                                            const std::shared_ptr<TableViewCell>& reused) = 0;
  virtual void didTapHeader(CircleHeaderView::Part part) = 0;
  // Overrides call the inherited one.
  virtual void didScroll();

  qint64 personId() const { return personId_; }
  bool isOwn() const;
  QList<qint64> shownIds() const;
  CircleDelegateObject& dataSource() const { return *dataSource_; }
  // The button that leads to a new post.
  std::shared_ptr<BarButtonItem> makeCommentItem();

  CircleCellDelegate cellAnswers_;
  ScrollDelegate scrolling_;

 private:
  void setupTable();
  void setupFrc();
  void showPerson();
  void namesDidChange();
  void reload();
  void loadMore();
  void write();

  const qint64 authorId_, personId_;
  std::shared_ptr<TableView> tableView_;
  std::shared_ptr<CircleHeaderView> headerView_;
  std::shared_ptr<CoverView> backgroundImg_;
  std::shared_ptr<View> noCircleView_;
  std::shared_ptr<LodingView> lodingView_;
  std::optional<PostWindow> window_;
  std::shared_ptr<LiveResults<DongTai>> circleFrc_;
  std::shared_ptr<CircleDelegateObject> dataSource_;
  Timer loading_, reloading_;
  bool mayLoadMore_ = true;  // not again in a drag that has found the end
  std::vector<Observation> observations_;
  StoreWatch names_;
};
