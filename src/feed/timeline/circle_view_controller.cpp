#include "feed/timeline/circle_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/services/advertising/ad_pictures.h"
#include "api/singleton_object.h"
#include "feed/comments/comment_input.h"
#include "feed/lists/circle_change_bg_view_controller.h"
#include "feed/notices/message_list_view_controller.h"
#include "feed/rows/post_taps.h"
#include "feed/text/circle_label_link_delegate_object.h"
#include "feed/timeline/circle_ad_cell.h"
#include "feed/timeline/circle_cell.h"
#include "feed/timeline/refresh_mark.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "protocol/codec/context_names.h"
#include "protocol/codec/records/trans_ack3.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/feed/cover_service.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/message_list.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/geometry.h"

namespace {

template <class Cell>
std::shared_ptr<Cell> reusedOrNew(const std::shared_ptr<TableViewCell>& reused) {
  return reused ? std::static_pointer_cast<Cell>(reused) : std::make_shared<Cell>();
}

}  // namespace

CircleViewController::CircleViewController()
    : PostListViewController(0, Accountx::currentAccount()->personId()) {
  ViewController::setTitle(localized("同事圈"));
}

void CircleViewController::viewDidLoad() {
  PostListViewController::viewDidLoad();
  commentItem_ = makeCommentItem();
  navigationItem()->setRightItem(tabBarController() ? nullptr : commentItem_);
  loadingImage_ = std::make_shared<RefreshMark>();
  view()->addSubview(loadingImage_);
  scrolling_.didEndDragging = [this](ScrollView&, bool) { didEndDragging(); };

  input_ = CommentInput::withScreen(*this, tableView());
  input_->send = [this](const QString& content, const QString& atInfos) {
    return sendComment(content, atInfos);
  };
  input_->didMove = [this](bool isRaised) {
    if (isRaised || !shouldHideTabBarOnScroll_) setTabBarShown(!isRaised);
  };
  input_->endOfPost = [this] {
    const auto row = dataSource().rowOfPost(input_->dongTaiSId());
    return row ? tableView()->rectForRow(*row).bottom() : 0;
  };
  dataSource().heldPost = [this] { return input_->answeredPost(); };
  dataSource().willMove = [this](double by) {
    lastOffset_ += by;
    input_->targetDidMove(by);
  };
  answerCells();
  watchNotices();
  watchAdvertisements();
  watchAnswers();
}

void CircleViewController::viewWillAppear(bool animated) {
  PostListViewController::viewWillAppear(animated);
  headerView()->showBanner();
  clock_ = Timer::repeating(10, [this] {
    for (const auto& cell : tableView()->visibleCells()) {
      if (auto* post = dynamic_cast<CircleCell*>(cell.get())) post->refreshTime();
    }
  });
  if (TabBarController* tabs = tabBarController()) {
    tabs->setTitle(title());
    tabs->navigationItem()->setTitleView(nullptr);
    tabs->navigationItem()->setLeftItems({});
    tabs->navigationItem()->setRightItem(commentItem_);
  }
  input_->screenWillAppear();
}

void CircleViewController::viewDidAppear(bool animated) {
  PostListViewController::viewDidAppear(animated);
  input_->screenDidAppear();
}

void CircleViewController::viewWillDisappear(bool animated) {
  PostListViewController::viewWillDisappear(animated);
  clock_.stop();
  input_->screenWillDisappear();
  // Other posts may be in view when the user is back, and an empty field would seem to be for one of them.
  if (!input_->hasText()) WindowStack::shared().forgetPaused(*view());
}

void CircleViewController::viewDidDisappear(bool animated) {
  PostListViewController::viewDidDisappear(animated);
  if (TabBarController* tabs = tabBarController()) tabs->setTabBarOffset(0);
}

void CircleViewController::touchesBegan(Touch& touch) {
  input_->screenWasTouched(touch);
  PostListViewController::touchesBegan(touch);
}

bool CircleViewController::keyPressed(const QKeyEvent& event) {
  return input_->keyPressed(event) || PostListViewController::keyPressed(event);
}

void CircleViewController::tabPressedAgain() { tableView()->setContentOffset({0, 0}, true); }

// Rows.

QString CircleViewController::cellIdentifier() const { return CircleCell::kIdentifier; }

double CircleViewController::heightOf(const StoredObject& item) const {
  const auto* post = dynamic_cast<const DongTai*>(&item);
  const auto model = post ? CircleModel::modelWithDongTai(*post)
                          : CircleModel::modelWithDongTaiAdMsg(static_cast<const DongTaiAdMsg&>(item));
  return model->size.height();
}

std::shared_ptr<PostCell> CircleViewController::cellFor(StoredObject& item,
                                                        const std::shared_ptr<TableViewCell>& reused) {
  if (const auto* post = dynamic_cast<DongTai*>(&item)) {
    const auto cell = reusedOrNew<CircleCell>(reused);
    cell->setDongTai(*post);
    return cell;
  }
  const auto cell = reusedOrNew<CircleAdCell>(reused);
  cell->setDongTaiAdMsg(static_cast<DongTaiAdMsg&>(item));
  return cell;
}

void CircleViewController::answerCells() {
  cellAnswers_.didPressLike = [this](PostCell& cell, bool wasSelected) {
    currentSid_ = cell.dongTai()->sId();
    post_taps::setLiked(currentSid_, !wasSelected);
  };
  cellAnswers_.didPressComment = [this](PostCell& cell) {
    input_->open(cell.dongTai(), "", frame::maxY(cell));
  };
  cellAnswers_.didPressCommentLabel = [this](PostCell&, CircleLabel& label, const DongTaiComment* comment) {
    if (!comment) return;
    currentSid_ = comment->dongTaiSId();
    const double bottom = label.convert(label.bounds(), tableView().get()).bottom();
    if (const QString placeholder = post_taps::pressComment(*comment); !placeholder.isNull()) {
      input_->open(comment, placeholder, bottom);
    }
  };
  cellAnswers_.didPressDelete = [](PostCell& cell) {
    choice_sheet::showDestructive(localized("确定删除动态？"), {"确定", [post = cell.dongTai()] {
                                                                  DongTaiService::deleteDongtai(post->sId());
                                                                }});
  };
}

bool CircleViewController::sendComment(const QString& content, const QString& atInfos) {
  if (content.isEmpty() && atInfos.isEmpty() && !input_->isReply()) return true;
  currentSid_ = input_->dongTaiSId();
  return input_->sendAsComment(content, atInfos);
}

// The service has removed such a post already; the user is told why it went.
void CircleViewController::watchAnswers() {
  sessionAnswers_.didHandleRecvData = [this](SessionContext&, const SessionContextDelegate::Record& record,
                                             quint16 cmd) {
    const auto ack = std::dynamic_pointer_cast<TransAck3>(record);
    if (!ack || (cmd != 30017 && cmd != 30019 && cmd != 30033) || ack->sid != currentSid_) return;
    currentSid_ = 0;
    if (ack->state == DongTaiService::kPostIsGone)
      HPProgressHUD::showErrorWithStatus(localized("该动态已被删除！"));
  };
  SessionContext::contextWithIdentifier(kAppServerContext)
      .addDelegate(delegateOf(this, &CircleViewController::sessionAnswers_));
}

// The header.

void CircleViewController::watchNotices() {
  unread_ = accountStore().live<MessageList>(MessageList::unread());
  unreadAnswers_.didChangeContent = [this] {
    const int count = unread_->count();
    headerView()->setBadge(count == 0 ? "" : count > 99 ? "99+" : QString::number(count));
  };
  unread_->delegate = delegateOf(this, &CircleViewController::unreadAnswers_);
  unreadAnswers_.didChangeContent();
}

void CircleViewController::watchAdvertisements() {
  adService_.handlePostData = [header = std::weak_ptr(headerView())](const QString& answer) {
    ad_pictures::downloadBanner(answer, [header] {
      if (const auto kept = header.lock()) kept->reloadBanner();
    });
  };
}

void CircleViewController::didTapHeader(CircleHeaderView::Part part) {
  switch (part) {
    case CircleHeaderView::Part::kAvatar:
      return CircleLabelLinkDelegateObject::openPersonCircle(personId());
    case CircleHeaderView::Part::kNotices:
      return router::push(std::make_shared<MessageListViewController>());
    case CircleHeaderView::Part::kCover:
      return router::push(std::make_shared<CircleChangeBGViewController>());
  }
}

// Scrolling.

void CircleViewController::setShouldHideTabBarOnScroll(bool should) {
  shouldHideTabBarOnScroll_ = movesTabBar_ = should;
  if (!should && input_ && !input_->isOnPanel()) setTabBarShown(true);
}

void CircleViewController::didScroll() {
  PostListViewController::didScroll();
  const TableView& table = *tableView();
  const double offset = table.contentOffset().y(), distance = offset - std::exchange(lastOffset_, offset);
  loadingImage_->follow(table.isDragging() ? -offset : 0);

  // Near the end the bar stays as it is: a list that grows there would move, and bring the bar back.
  const double farthest = table.contentSize().height() - Phone::shared().applicationFrame().height();
  const bool isMoved = table.isDragging() || table.isDecelerating() || offset <= 0;  // keys lead there, too
  if (!movesTabBar_ || !isMoved || input_->isRaised() || distance == 0 || offset > farthest) return;
  isReadingOn_ = distance > 0 && offset > 0;
  moveTabBar(isReadingOn_ ? distance : -std::max(-distance, 4.0));
  checkShowFull_ = Timer::once(0.1, [this] {
    if (!tableView()->isTracking() && !input_->isRaised()) setTabBarShown(!isReadingOn_);
  });
}

void CircleViewController::didEndDragging() {
  if (movesTabBar_ && !input_->isRaised()) setTabBarShown(!isReadingOn_);
  if (tableView()->contentOffset().y() <= -RefreshMark::kPull) refresh();
}

// The server sends what is new by itself, so there is no answer to wait for.
void CircleViewController::refresh() {
  if (SingletonObject::getWNetWorkStatus() == 0 || loadingImage_->isTurning()) return;
  loadingImage_->turn(0.3);
  DongTaiService::selectAndUpdateDongtais(shownIds());
  CoverService::dongtaiBackgroundReload();
}

// A list that still rolls out below another tab leaves that its bar. On the way in the screen has it already:
// a comment that goes on then would lie below it.
void CircleViewController::moveTabBar(double distance) {
  TabBarController* const tabs = hasAppeared() ? tabBarController() : nullptr;
  if (tabs) tabs->setTabBarOffset(tabs->tabBarOffset() + distance);
}

void CircleViewController::setTabBarShown(bool isShown) {
  if (isShown) isReadingOn_ = false;
  const double height = Phone::shared().tabBarHeight;
  animate({0.15}, [&] { moveTabBar(isShown ? -height : height); });
}
