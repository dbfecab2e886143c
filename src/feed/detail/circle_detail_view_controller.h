#pragma once

#include "api/shell_screen.h"
#include "feed/rows/circle_cell_delegate.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"

#include <QHash>

class CircleDetailActionBar;
class CommentInput;
class DongTai;

// One post with all of its text, those who like it, and its comments. It follows the post, also when that
// gets the server's id, and goes when the post does.
class CircleDetailViewController : public ViewController, public ShellScreen {
 public:
  explicit CircleDetailViewController(qint64 dongTaiSid);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }
  void touchesBegan(Touch& touch) override;
  bool keyPressed(const QKeyEvent& event) override;
  bool holdsWork() const override;

 private:
  enum Section { kPost, kLikes, kComments, kSections };

  void setupTable();
  void setupActions();
  void setupFrc();
  std::optional<IndexPath> heldComment() const;
  void reload();
  int numberOfRows(int section) const;
  double heightForRow(IndexPath path);
  std::shared_ptr<TableViewCell> cellForRow(IndexPath path);
  void didSelectRow(IndexPath path);
  void leaveDeletedPost();
  void deletePost();

  void openInput(bool isForward);
  bool sendComment(const QString& content, const QString& atInfos);
  // Says so when not.
  bool checkMayForward() const;
  bool forward(const QString& content, const QString& atInfos);

  qint64 dongTaiSid_;
  const DongTai* post_ = nullptr;  // null once it has gone
  QList<DongTaiComment*> comments_;
  QHash<const DongTaiComment*, double> heights_;  // as long as names stay
  int generation_ = 0;
  std::shared_ptr<LiveList> circleFrc_, forwardFrc_;
  LiveResultsDelegate postAnswers_, forwardAnswers_;
  std::shared_ptr<TableView> tableView_;
  TableDataSource source_;
  TableDelegate events_;
  CircleCellDelegate cellAnswers_;
  std::shared_ptr<CircleDetailActionBar> circleDetailActionBar_;
  std::shared_ptr<CommentInput> input_;
  bool isForward_ = false;  // what the input is for
  bool isLeaving_ = false;
  Timer commTimer_, clock_, reloading_;
  Observation failures_;
  StoreWatch names_;
};
