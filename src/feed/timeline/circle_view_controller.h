#pragma once

#include "api/services/advertising/ad_service.h"
#include "feed/lists/post_list_view_controller.h"
#include "platform/objects/live_results.h"
#include "protocol/session/session_context_delegate.h"

class CommentInput;
class MessageList;
class RefreshMark;

// The timeline: what the colleagues have posted, the newest first, with likes and comments. It is a tab,
// whose bar makes way while the user reads on; it can also be pushed.
class CircleViewController : public PostListViewController {
 public:
  CircleViewController();

  // What it fetches becomes the banner.
  const AdService& adService() const { return adService_; }

  // Whether the tab bar makes way while the user reads on, and then stays away when a comment is done. Until
  // this is called, it makes way and comes back.
  void setShouldHideTabBarOnScroll(bool should);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void touchesBegan(Touch& touch) override;
  bool keyPressed(const QKeyEvent& event) override;

  void tabPressedAgain() override;

 protected:
  QString cellIdentifier() const override;
  double heightOf(const StoredObject& item) const override;
  std::shared_ptr<PostCell> cellFor(StoredObject& item,
                                    const std::shared_ptr<TableViewCell>& reused) override;
  void didTapHeader(CircleHeaderView::Part part) override;
  void didScroll() override;

 private:
  void answerCells();
  void watchNotices();
  void watchAdvertisements();
  void watchAnswers();
  bool sendComment(const QString& content, const QString& atInfos);
  void didEndDragging();
  void refresh();
  void moveTabBar(double distance);
  void setTabBarShown(bool isShown);

  std::shared_ptr<BarButtonItem> commentItem_;
  std::shared_ptr<CommentInput> input_;
  std::shared_ptr<RefreshMark> loadingImage_;
  std::shared_ptr<LiveResults<MessageList>> unread_;
  LiveResultsDelegate unreadAnswers_;
  SessionContextDelegate sessionAnswers_;
  AdService adService_;
  qint64 currentSid_ = 0;  // the post about which the server has last been asked something
  double lastOffset_ = 0;
  bool shouldHideTabBarOnScroll_ = false;
  bool movesTabBar_ = true;
  bool isReadingOn_ = false;  // the list has last moved towards older posts
  Timer checkShowFull_, clock_;
};
