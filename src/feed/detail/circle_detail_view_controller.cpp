#include "feed/detail/circle_detail_view_controller.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "feed/comments/comment_input.h"
#include "feed/detail/circle_comment_cell.h"
#include "feed/detail/circle_comment_model.h"
#include "feed/detail/circle_detail_action_bar.h"
#include "feed/detail/circle_detail_cell.h"
#include "feed/detail/circle_detail_model.h"
#include "feed/detail/circle_zan_cell.h"
#include "feed/rows/post_taps.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/controls/button.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

template <class Cell>
std::shared_ptr<Cell> dequeued(TableView& table) {
  const auto cell = table.dequeue<Cell>(Cell::kIdentifier);
  return cell ? cell : std::make_shared<Cell>();
}

}  // namespace

CircleDetailViewController::CircleDetailViewController(qint64 dongTaiSid) : dongTaiSid_(dongTaiSid) {
  ViewController::setTitle(localized("动态详情"));
}

void CircleDetailViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  view()->setBackgroundColor(Qt::white);
  setupTable();
  setupActions();
  setupFrc();
  names_ = StoreWatch({StoreWatch::of<Person>({"name"})}, [this] { reloadAvatars(); });
  commTimer_ = Timer::repeating(5, [this] {
    if (post_ && post_->state() == feed::kConfirmed) {
      DongTaiService::selectDongtais({post_->sId()}, TransactionList::createTransId());
    }
  });
}

void CircleDetailViewController::setupTable() {
  source_.numberOfSections = [](TableView&) { return int(kSections); };
  source_.numberOfRows = [this](TableView&, int section) { return numberOfRows(section); };
  source_.cellForRow = [this](TableView&, IndexPath path) { return cellForRow(path); };
  source_.objectForRow = [this](TableView&, IndexPath path) -> const void* {
    return path.section == kComments ? comments_.value(path.row) : nullptr;
  };
  events_.heightForRow = [this](TableView&, IndexPath path) { return heightForRow(path); };
  events_.didSelectRow = [this](TableView&, IndexPath path) { didSelectRow(path); };
  tableView_ =
      std::make_shared<TableView>(view()->bounds().adjusted(0, 0, 0, -CircleDetailActionBar::kHeight));
  tableView_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  tableView_->setBackgroundColor(Qt::white);
  tableView_->setTableFooterView(std::make_shared<View>());
  tableView_->setDataSource(delegateOf(this, &CircleDetailViewController::source_));
  tableView_->setDelegate(delegateOf(this, &CircleDetailViewController::events_));
  view()->addSubview(tableView_);
}

void CircleDetailViewController::setupActions() {
  const auto bar = std::make_shared<CircleDetailActionBar>(
      QRectF(0, tableView_->height(), view()->width(), CircleDetailActionBar::kHeight));
  bar->setAutoresizing(kFlexibleTopMargin);
  bar->commentButton->addAction(ControlEvent::kTouchUpInside, [this](Control&) { openInput(false); });
  bar->forwardButton->addAction(ControlEvent::kTouchUpInside, [this](Control&) { openInput(true); });
  bar->zanButton->addAction(ControlEvent::kTouchUpInside, [this](Control& button) {
    if (post_) post_taps::setLiked(post_->sId(), !button.isSelected());
  });
  view()->addSubview(circleDetailActionBar_ = bar);

  input_ = CommentInput::withScreen(*this, tableView_);
  input_->send = [this](const QString& content, const QString& atInfos) {
    return sendComment(content, atInfos);
  };
  input_->endOfPost = [this] { return tableView_->contentSize().height(); };

  post_taps::answer(cellAnswers_, *this, true);
  cellAnswers_.didPressLike = [](PostCell& cell, bool wasSelected) {
    post_taps::setLiked(cell.dongTai()->sId(), !wasSelected);
  };
  cellAnswers_.didPressDelete = [this](PostCell&) {
    choice_sheet::showDestructive(localized("确定删除动态？"), {"确定", [screen = weak(this)] {
                                                                  if (const auto kept = screen.lock())
                                                                    kept->deletePost();
                                                                }});
  };
}

// Whatever happens to its comments and likes changes the post, too.
void CircleDetailViewController::setupFrc() {
  post_ = accountStore().main().first<DongTai>({"sId = %lld", dongTaiSid_});
  if (!post_) return;
  circleFrc_ = accountStore().live<DongTai>({"self = %@", post_});
  postAnswers_.didChangeContent = [this] {
    reload();
    if (!post_ && isVisible()) leaveDeletedPost();
  };
  circleFrc_->delegate = delegateOf(this, &CircleDetailViewController::postAnswers_);
  failures_ = observe(kDongtaiSendFailNotification, [this](const Notification&) { reload(); });
}

void CircleDetailViewController::reloadAvatars() {
  if (!isVisible() || reloading_.isRunning()) return;
  reloading_ = Timer::once(0.2, [this] {
    Model::followNames();
    reload();
  });
}

void CircleDetailViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  Model::followNames();
  reload();
  clock_ = Timer::repeating(10, [this] {
    for (const auto& cell : tableView_->visibleCells()) {
      if (auto* post = dynamic_cast<CircleDetailCell*>(cell.get())) post->refreshTime();
      if (auto* comment = dynamic_cast<CircleCommentCell*>(cell.get())) comment->refreshTime();
    }
  });
  if (post_) input_->screenWillAppear();
}

void CircleDetailViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  input_->screenDidAppear();
  if (!post_) leaveDeletedPost();
}

void CircleDetailViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  input_->screenWillDisappear();
  commTimer_.stop();
  clock_.stop();
  isLeaving_ = false;
}

void CircleDetailViewController::touchesBegan(Touch& touch) {
  input_->screenWasTouched(touch);
  ViewController::touchesBegan(touch);
}

bool CircleDetailViewController::keyPressed(const QKeyEvent& event) {
  return input_->keyPressed(event) || ViewController::keyPressed(event);
}

bool CircleDetailViewController::holdsWork() const { return input_ && input_->hasText(); }

// Rows.

// The comment that is being answered, if it is in view, or else the uppermost, once it has come to the upper
// half.
std::optional<IndexPath> CircleDetailViewController::heldComment() const {
  const QRectF seen = tableView_->bounds().marginsRemoved(tableView_->contentInset());
  const auto answered = std::find(comments_.begin(), comments_.end(), input_->answered());
  const IndexPath row{kComments, int(answered - comments_.begin())};
  if (answered != comments_.end() && tableView_->rectForRow(row).intersects(seen)) return row;
  const auto top = tableView_->indexPathForRowAtPoint(seen.topLeft());
  if (top && top->section == kComments) return top;
  const IndexPath first{kComments, 0};
  const bool isRead =
      seen.top() > 0 && !comments_.isEmpty() && tableView_->rectForRow(first).top() < seen.center().y();
  return isRead ? std::optional(first) : std::nullopt;
}

// What is read or answered stays where it is, however many likes and comments come and go above it.
void CircleDetailViewController::reload() {
  const QPointF offset = tableView_->contentOffset();
  const auto held = heldComment();
  const auto* const read = held ? comments_.value(held->row) : nullptr;
  const double place = held ? tableView_->rectForRow(*held).top() : 0;
  if (std::exchange(generation_, Model::generation()) != Model::generation()) heights_.clear();
  if (post_ && post_->isGone()) post_ = nullptr;
  comments_.clear();
  if (post_) {
    dongTaiSid_ = post_->sId();  // a new post gets that of the server
    constexpr auto kComment = DongTaiComment::kComment;
    comments_ = post_->context().find<DongTaiComment>(DongTaiComment::shownOf(post_->sId(), kComment),
                                                      DongTaiComment::orderOf(kComment));
  }
  tableView_->reloadData();
  const auto row = int(comments_.indexOf(read));
  const double moved = row < 0 ? 0 : tableView_->rectForRow({kComments, row}).top() - place;
  if (moved != 0) {
    const QPointF wanted = tableView_->restingOffset(offset + QPointF(0, moved));
    tableView_->shiftContentOffset(wanted - tableView_->contentOffset());
    input_->targetDidMove(moved);
  }
  const CircleDetailActionBar& bar = *circleDetailActionBar_;
  for (const auto& button : {bar.commentButton, bar.forwardButton, bar.zanButton}) {
    button->setEnabled(post_ && post_->state() == feed::kConfirmed);
  }
  bar.zanButton->setSelected(post_ && post_->isMyLike());
  circleDetailActionBar_->setHidden(!post_);
}

int CircleDetailViewController::numberOfRows(int section) const {
  if (!post_) return 0;
  if (section == kLikes) return CircleZanModel::modelWithDongTai(*post_)->dongTaiZans.isEmpty() ? 0 : 1;
  return section == kPost ? 1 : int(comments_.size());
}

// Those of the comments are kept here: the models of a long discussion don't all fit into their cache.
double CircleDetailViewController::heightForRow(IndexPath path) {
  if (path.section == kPost) return CircleDetailModel::modelWithDongTai(*post_)->size.height();
  if (path.section == kLikes) return CircleZanModel::modelWithDongTai(*post_)->size.height();
  const DongTaiComment* const comment = comments_[path.row];
  const auto known = heights_.constFind(comment);
  if (known != heights_.cend()) return *known;
  return *heights_.insert(comment, CircleCommentModel::modelWithDongTaiComment(*comment)->size.height());
}

std::shared_ptr<TableViewCell> CircleDetailViewController::cellForRow(IndexPath path) {
  if (path.section == kPost) {
    const auto cell = dequeued<CircleDetailCell>(*tableView_);
    cell->delegate = delegateOf(this, &CircleDetailViewController::cellAnswers_);
    cell->setDongTai(*post_);
    return cell;
  }
  if (path.section == kLikes) {
    const auto cell = dequeued<CircleZanCell>(*tableView_);
    cell->setCircleModel(*CircleZanModel::modelWithDongTai(*post_));
    return cell;
  }
  const auto cell = dequeued<CircleCommentCell>(*tableView_);
  cell->setDongTaiComment(*comments_[path.row]);
  return cell;
}

void CircleDetailViewController::didSelectRow(IndexPath path) {
  tableView_->deselectRow(path, true);
  const DongTaiComment* comment = path.section == kComments ? comments_.value(path.row) : nullptr;
  const QString placeholder = comment ? post_taps::pressComment(*comment) : QString();
  if (placeholder.isNull()) return;
  input_->sendsBlankText = isForward_ = false;
  input_->open(comment, placeholder, tableView_->rectForRow(path).bottom());
}

void CircleDetailViewController::leaveDeletedPost() {
  if (std::exchange(isLeaving_, true)) return;
  input_->close();
  HPProgressHUD::showErrorWithStatus(localized("该动态已被删除！"));
  way_back::popLater(*this, 1);
}

void CircleDetailViewController::deletePost() {
  if (!post_) return;
  isLeaving_ = true;
  circleFrc_.reset();
  DongTaiService::deleteDongtai(post_->sId());
  way_back::pop(*this);
}

// Writing.

void CircleDetailViewController::openInput(bool isForward) {
  if (!post_ || (isForward && !checkMayForward())) return;
  input_->sendsBlankText = isForward_ = isForward;
  input_->open(post_, isForward ? localized("转发") : "");
}

bool CircleDetailViewController::sendComment(const QString& content, const QString& atInfos) {
  if (!post_) return true;
  if (isForward_) return forward(content, atInfos);
  return (content.isEmpty() && atInfos.isEmpty()) || input_->sendAsComment(content, atInfos);
}

// A forward of a forward quotes the first post, which may have gone since.
bool CircleDetailViewController::checkMayForward() const {
  if (post_->sourceId() == 0 || DongTai::confirmed(post_->sourceId(), post_->context())) return true;
  HPProgressHUD::showErrorWithStatus(localized("该动态已被删除！"));
  return false;
}

bool CircleDetailViewController::forward(const QString& content, const QString& atInfos) {
  if (!checkMayForward()) return false;
  if (SingletonObject::getWNetWorkStatus() != 0)
    HPProgressHUD::showProgressWithStatus(localized("转发中..."), 17);
  const DongTai* forwardDT =
      DongTaiService::sendDongtai({.authorId = Accountx::currentAccount()->personId(),
                                   .sourceId = post_->sourceId() != 0 ? post_->sourceId() : post_->sId(),
                                   .sourceContactid = post_->authorId(),
                                   .atIds = atInfos,
                                   .content = content.isEmpty() ? localized("转发") : content});
  if (!forwardDT) return false;
  forwardFrc_ = accountStore().live<DongTai>({"self = %@ and state = %d", forwardDT, feed::kConfirmed});
  forwardAnswers_.didChangeObject = [](const ListChange& change) {
    if (change.kind == ListChange::kInsert) HPProgressHUD::dismissWithSuccess(localized("转发成功"), 1);
  };
  forwardFrc_->delegate = delegateOf(this, &CircleDetailViewController::forwardAnswers_);
  return true;
}
