#include "feed/lists/post_list_view_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/services/other_service.h"
#include "directory/person.h"
#include "feed/compose/circle_send_view_controller.h"
#include "feed/lists/cover_view.h"
#include "feed/lists/loding_view.h"
#include "feed/rows/post_cell.h"
#include "feed/rows/post_taps.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/controls/spinner.h"
#include "store/account/account_store.h"
#include "store/feed/cover_service.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "transfer/avatars/avatar_service.h"
#include "ui_kit/other_bussiness.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {
// The next page is there before the end of the list comes into view.
constexpr double kLoadAhead = 120;
}  // namespace

bool PostListViewController::isOwn() const { return personId_ == Accountx::currentAccount()->personId(); }

void PostListViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  post_taps::answer(cellAnswers_, *this, authorId_ == 0);
  cellAnswers_.didPressLongArticleLabel = [](PostCell& cell) {
    if (cell.dongTai()) post_taps::openDetail(cell.dongTai()->sId());
  };
  scrolling_.didScroll = [this](ScrollView&) { didScroll(); };
  scrolling_.willBeginDragging = [this](ScrollView&) { mayLoadMore_ = true; };
  setupTable();
  setupFrc();
  for (const QString& name : {kAccountHeaderImage, kSelfAvatarDownloadSucc}) {
    observations_.push_back(observe(name, [this](const Notification&) { reloadAvatars(); }));
  }
  observations_.push_back(observe(kDongtaiSendFailNotification, [this](const Notification&) { reload(); }));
  names_ = StoreWatch({StoreWatch::of<Person>({"name"})}, [this] { reloadAvatars(); });
}

void PostListViewController::setupTable() {
  const double width = view()->width();
  tableView_ = std::make_shared<TableView>(view()->bounds());
  tableView_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  tableView_->setBackgroundColor(Qt::white);
  tableView_->setAlwaysBounceVertical(true);
  tableView_->setTableFooterView(std::make_shared<View>());
  view()->addSubview(tableView_);

  backgroundImg_ = CoverView::withPersonId(personId_, width);
  tableView_->insertSubview(backgroundImg_, 0);
  headerView_ = std::make_shared<CircleHeaderView>(width);
  headerView_->didTap = [this](CircleHeaderView::Part part) { didTapHeader(part); };
  headerView_->didChangeHeight = [this] { tableView_->setTableHeaderView(headerView_); };
  tableView_->setTableHeaderView(headerView_);

  noCircleView_ = OtherBussiness::getNoRecordViewWithTitle(localized("暂无任何动态信息！"),
                                                           themeImage("blue122/no_img_2"), width);
  frame::setCenterY(*noCircleView_, headerView_->height() + 88);
  for (const auto& subview : noCircleView_->subviews()) {
    if (auto* label = dynamic_cast<Label*>(subview.get())) label->setFont(Font::system(14));
  }
  tableView_->addSubview(noCircleView_);

  lodingView_ = std::make_shared<LodingView>();
  lodingView_->setHidden(true);
  tableView_->addSubview(lodingView_);
}

void PostListViewController::setupFrc() {
  window_.emplace(authorId_);
  circleFrc_ =
      accountStore().live<DongTai>(window_->predicate(), Sort::descending("state:YES,updateTime,sId"));
  dataSource_ = std::make_shared<CircleDelegateObject>();
  dataSource_->cellIdentifier = cellIdentifier();
  dataSource_->heightBlock = [this](const StoredObject& item) { return heightOf(item); };
  dataSource_->configureCellBlock = [this](const std::shared_ptr<TableViewCell>& reused, StoredObject* item,
                                           IndexPath) {
    const auto cell = cellFor(*item, reused);
    cell->delegate = delegateOf(this, &PostListViewController::cellAnswers_);
    return cell;
  };
  dataSource_->didSelectCellBlock = [this](IndexPath path) {
    tableView_->deselectRow(path, true);
    if (const auto* post = dynamic_cast<DongTai*>(dataSource_->itemAtRow(path.row)))
      post_taps::openDetail(post->sId());
  };
  dataSource_->didChangeContent = [this] { noCircleView_->setHidden(!circleFrc_->isEmpty()); };
  dataSource_->forwardTarget = delegateOf(this, &PostListViewController::scrolling_);
  dataSource_->setup(*tableView_, {circleFrc_});
  tableView_->setDelegate(dataSource_->tableDelegate());
}

void PostListViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  reload();
  backgroundImg_->refreshBackgroundImg();
  CoverService::ask(personId_);
}

// Whom the user hides, and in which department he is, may have changed as well.
void PostListViewController::reload() {
  // Mostly a portrait has come, in the middle of scrolling: no reason to measure all posts again.
  Model::followNames();
  showPerson();
  // Those of a hidden author leave room for older ones, which an empty list would never show.
  do {
    if (const Predicate predicate = window_->predicate(); !(predicate == circleFrc_->predicate())) {
      circleFrc_->setPredicate(predicate);
      circleFrc_->fetch();
    }
  } while (circleFrc_->count() < PostWindow::kPage && window_->loadMore());
  dataSource_->reloadInPlace();
  dataSource_->forgetUnlistedHeights();
  noCircleView_->setHidden(!circleFrc_->isEmpty());
}

void PostListViewController::showPerson() {
  const Person* person = Model::personWithId(personId_);
  headerView_->setName(person ? person->name() : QString::number(personId_));
  headerView_->setAvatarImage(person ? person->originalAvatar() : Image());
}

// Such news come in heaps.
void PostListViewController::reloadAvatars() {
  if (isVisible() && !reloading_.isRunning()) reloading_ = Timer::once(0.2, [this] { reload(); });
}

void PostListViewController::namesDidChange() {
  Model::forgetAll();
  reloadAvatars();
}

QList<qint64> PostListViewController::shownIds() const {
  QList<qint64> ids;
  for (const DongTai* post : circleFrc_->objects()) ids.append(post->sId());
  return ids;
}

void PostListViewController::didScroll() {
  const double end = tableView_->contentSize().height();
  if (!mayLoadMore_ || loading_.isRunning() || tableView_->bounds().bottom() < end - kLoadAhead) return;
  lodingView_->setCenter({tableView_->width() / 2, end + 30});
  lodingView_->setHidden(circleFrc_->isEmpty());
  lodingView_->indicatorView()->startAnimating();
  loading_ = Timer::once(0, [this] { loadMore(); });
}

// No request leaves for what is only announced, so there is never an answer to wait for.
void PostListViewController::loadMore() {
  mayLoadMore_ = window_->loadMore();
  if (mayLoadMore_) reload();
  lodingView_->indicatorView()->stopAnimating();
  lodingView_->setHidden(true);
}

std::shared_ptr<BarButtonItem> PostListViewController::makeCommentItem() {
  return std::make_shared<BarButtonItem>(themeImage("blue122/write_icon"), themeImage("blue122/write_icon_a"),
                                         [this](BarButtonItem&) { write(); });
}

// The new post is to be seen, or its author would send it again.
void PostListViewController::write() {
  if (!CircleSendViewController::checkMayPublish()) return;
  const auto screen = std::make_shared<CircleSendViewController>();
  screen->didSend = [list = std::weak_ptr(tableView_)] {
    if (const auto table = list.lock()) table->setContentOffset({0, 0});
  };
  router::push(screen);
}
