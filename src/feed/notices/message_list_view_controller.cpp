#include "feed/notices/message_list_view_controller.h"

#include "api/shell.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "directory/person.h"
#include "feed/feed_screens.h"
#include "feed/notices/message_table_view_cell.h"
#include "feed/rows/post_taps.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "protocol/codec/context_names.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/feed_notices.h"
#include "store/feed/message_list.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/theme.h"

MessageListViewController::MessageListViewController() : IOS7StyleTableViewController(TableStyle::kPlain) {
  ViewController::setTitle(localized("消息"));
}

void MessageListViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  navigationItem()->setRightItem(
      std::make_shared<BugBarButtonItem>(localized("清空"), [this](BarButtonItem&) { cleanAll(); }));
  tableView()->setBackgroundColor(white(245 / 255.0));
  tableView()->setSeparatorColor(Qt::transparent);  // the style is set anew with every load
  tableView()->setRowHeight(SingelMessageView::kHeight);
  const Phone& phone = Phone::shared();
  noRecordView_ = OtherBussiness::getNoRecordViewWithTitle(
      localized("  暂无消息！"), themeImage("blue122/no_img_1"), phone.size.width());
  noRecordView_->setCenter(
      {phone.size.width() / 2, phone.size.height() / 2 - phone.navigationBarHeight - phone.statusBarHeight});
  tableView()->addSubview(noRecordView_);
  moreView_ = makeMoreView();

  // What is new now stays, though another device may read it meanwhile. Without any, all is shown.
  const qint64 firstNew = accountStore().main().minimum<MessageList>("sId", MessageList::unread()).integer();
  circleFrc_ = accountStore().live<MessageList>(MessageList::listed() && Predicate("sId >= %lld", firstNew),
                                                Sort::descending("updateTime,sId"));
  setupDelegate();
  showsOlderBar(hasOlder());

  // Posts and comments may come after the notices about them.
  sessionAnswers_.didHandleRecvData = [this](SessionContext&, const SessionContextDelegate::Record&,
                                             quint16 cmd) {
    if (cmd == 30015 && !visibleObservations_.empty()) reload();
  };
  SessionContext::contextWithIdentifier(kAppServerContext)
      .addDelegate(delegateOf(this, &MessageListViewController::sessionAnswers_));
  names_ = StoreWatch({StoreWatch::of<Person>({"name"})}, [this] { reloadAvatars(); });
  termination_ = observe(feed_screens::kWillTerminate,
                         [this](const Notification&) { FeedNotices::readDongtaiMessage(newestSeen_); });
}

std::shared_ptr<View> MessageListViewController::makeMoreView() {
  const auto bar = std::make_shared<View>(QRectF(0, 0, tableView()->width(), 39));
  bar->setBackgroundColor(rgb(74, 187, 69));
  const auto icon = std::make_shared<ImageView>(QRectF(90, 6, 25, 25));
  icon->setImage(themeImage("blue122/add_iocn.png").tinted(Qt::white));
  bar->addSubview(icon);
  const auto label = std::make_shared<Label>(QRectF(120, 6, 110, 25));
  label->setFont(Font::system(14));
  label->setTextColor(Qt::white);
  label->setText(localized("查看更早的消息"));
  bar->addSubview(label);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) {
    dataSource_->changePredicate(MessageList::listed(), 0);
    showsOlderBar(false);
  });
  bar->addGestureRecognizer(tap);
  return bar;
}

void MessageListViewController::setupDelegate() {
  swiping_.didTriggerRightUtilityButton = [](RJTableViewCell& cell, int) {
    cell.hideUtilityButtons(true);
    FeedNotices::deleteDongtaiMessage(static_cast<MessageTableViewCell&>(cell).messageList->sId());
  };
  dataSource_ = FetchedResultsTableDataSource::withTableView(*tableView(), {circleFrc_});
  dataSource_->cellIdentifier = MessageTableViewCell::kIdentifier;
  dataSource_->configureCellBlock = [this](const std::shared_ptr<TableViewCell>& reused, StoredObject* item,
                                           IndexPath) {
    const auto cell = reused ? std::static_pointer_cast<MessageTableViewCell>(reused)
                             : std::make_shared<MessageTableViewCell>(*tableView());
    cell->delegate = delegateOf(this, &MessageListViewController::swiping_);
    cell->messageView->showImages = [this](const QList<FileTranslation*>& files) {
      VBPhotoBrowser::showImageWithFileTranslations(*this, files, 0);
    };
    const auto& notice = *static_cast<const MessageList*>(item);
    cell->setMessageList(notice);
    noteSeen(notice);
    return cell;
  };
  dataSource_->didSelectCellBlock = [this](IndexPath path) {
    tableView()->deselectRow(path, false);
    if (const StoredObject* item = dataSource_->itemAtIndexPath(path))
      open(*static_cast<const MessageList*>(item));
  };
  // Another device may clear the older ones, too.
  dataSource_->frcDidChangeBlock = [this](TableView& table, LiveList&) {
    table.tableFooterView() == moreView_ && !hasOlder() ? showsOlderBar(false) : updatePlaceholder();
  };
  tableView()->setDelegate(dataSource_->tableDelegate());
}

bool MessageListViewController::hasOlder() const {
  return accountStore().main().count<MessageList>(MessageList::listed()) > circleFrc_->count();
}

void MessageListViewController::showsOlderBar(bool shows) {
  tableView()->setTableFooterView(shows ? moreView_ : std::make_shared<View>());
  updatePlaceholder();
}

void MessageListViewController::updatePlaceholder() {
  noRecordView_->setHidden(!circleFrc_->isEmpty() || tableView()->tableFooterView() == moreView_);
}

// The rows come and go by themselves. To load them anew would close the one whose button is open.
void MessageListViewController::reload() {
  updatePlaceholder();
  for (const auto& cell : tableView()->visibleCells()) {
    auto& row = static_cast<MessageTableViewCell&>(*cell);
    row.setMessageList(*row.messageList);
    noteSeen(*row.messageList);
  }
}

// Only rows in view have cells. But what comes below an open post, or while the user works in another window,
// is still new should the program end before he is back.
void MessageListViewController::noteSeen(const MessageList& notice) {
  if (!visibleObservations_.empty() && Shell::shared()->isActive())
    newestSeen_ = std::max(newestSeen_, notice.sId());
}

void MessageListViewController::reloadAvatars() {
  if (!visibleObservations_.empty() && !reloading_.isRunning())
    reloading_ = Timer::once(0.2, [this] { reload(); });
}

void MessageListViewController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  DongTaiService::selectDongtais(MessageList::dongTaiIds("dongTaiSId != 0", 100, accountStore().main()), 0);
  FeedNotices::selectDongtaiMessageNoSync();
  way_back::setCanDrag(*this, false);
  visibleObservations_.push_back(
      observe(kMessageListContentChangeNotify, [this](const Notification&) { reload(); }));
  for (const QString& back :
       {kApplicationDidBecomeActiveNotification, kApplicationDidComeToFrontNotification})
    visibleObservations_.push_back(observe(back, [this](const Notification&) { reload(); }));
  clock_ = Timer::repeating(10, [this] {
    for (const auto& cell : tableView()->visibleCells()) {
      const auto& row = static_cast<const MessageTableViewCell&>(*cell);
      row.messageView->refreshTime(*row.messageList);
    }
  });
  reload();
}

void MessageListViewController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
  visibleObservations_.clear();
  reloading_.stop();
  clock_.stop();
}

// The rows stay as they are while the screen slides away, and no longer follow the list.
bool MessageListViewController::sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) {
  circleFrc_->delegate.reset();
  FeedNotices::readDongtaiMessage(newestSeen_);
  return true;
}

// A notice whose comment or post has gone has been seen now, and goes, too.
void MessageListViewController::open(const MessageList& notice) {
  const qint64 postId = notice.dongTaiSId();
  if (notice.state() != MessageList::kShown) {
    ObjectContext& store = notice.context();
    const bool hasPost = DongTai::confirmed(postId, store);
    const bool hasComment =
        store.first<DongTaiComment>({"sId = %lld and state = %d", notice.commentSId(), feed::kConfirmed});
    if (!hasPost || !hasComment) FeedNotices::deleteDongtaiMessage(notice.sId());
    if (!hasPost) return HPProgressHUD::showErrorWithStatus(localized("该动态已被删除。"));
  }
  post_taps::openDetail(postId);
}

// What has not been in view stays, also when it comes while the user is asked.
void MessageListViewController::cleanAll() {
  cleaning_.clickedButton = [this, newest = newestSeen_](TQAlertView& alert, int index) {
    if (index == alert.cancelButtonIndex()) return;
    FeedNotices::deleteAllDongtaiMessages(newest);
    showsOlderBar(false);
  };
  TQAlertView::withTitle({}, localized("清空后记录将彻底删除，是否清空消息列表？"),
                         delegateOf(this, &MessageListViewController::cleaning_), localized("cancel"),
                         {localized("confirm")})
      ->show();
}
