#include "chat/calls/call_record_detail_view_controller.h"

#include "api/accountx.h"
#include "chat/calls/call_record_button_view.h"
#include "chat/calls/call_record_cell.h"
#include "chat/calls/call_record_detail_headview.h"
#include "chat/calls/call_record_section_header_view.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/predicate.h"
#include "platform/objects/save_context.h"
#include "platform/objects/sort.h"
#include "platform/objects/stored_value.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/view.h"
#include "store/account/account_store.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "ui_kit/lists/ios7_style_table_view.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/dates.h"

namespace {

constexpr double kDayHeight = 25;

Predicate callsOf(const StoredValue& chat) { return {"type!=%d and singleChat = %@", -1, chat}; }

QString getTimeKey(const SingleChatDetail& call) {
  const double time = dates::timeSinceReferenceWithTimeSince2001(call.logTime());
  if (dates::isToday(time)) return "今天";
  const bool isThisYear =
      dates::getYear(time) == dates::getYear(double(DataUtil::getSecondsFromCurrentDate()));
  return dates::stringWithFormat(time, isThisYear ? "MM-dd" : "yyyy-MM-dd");
}

}  // namespace

CallRecordDetailViewController::CallRecordDetailViewController(SingleChat* singleChat)
    : singleChat_(singleChat) {
  setTitle(localized("通话详情"));
}

void CallRecordDetailViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  const double width = view()->width(), barTop = view()->height() - CallRecordButtonView::kHeight;
  callTableView_ = std::make_shared<IOS7StyleTableView>(QRectF(0, 0, width, barTop), TableStyle::kPlain);
  callTableView_->setAutoresizing(kFlexibleHeight);
  callTableView_->setBackgroundColor(white(245 / 255.0));
  callTableView_->setRowHeight(31);
  callTableView_->setSectionHeaderHeight(kDayHeight);
  callTableView_->setSeparatorStyle(SeparatorStyle::kNone);
  headView_ = std::make_shared<CallRecordDetailHeadview>(width, singleChat_->partners().value(0));
  headView_->clearCallRecordBtn()->addAction(ControlEvent::kTouchUpInside, [screen = weak(this)](Control&) {
    if (const auto alive = screen.lock()) alive->clearAllCallRecord();
  });
  callTableView_->setTableHeaderView(headView_);
  const auto footer = std::make_shared<View>(QRectF(0, 0, width, 5));
  footer->setBackgroundColor(Qt::white);
  callTableView_->setTableFooterView(footer);
  events_.viewForHeader = [this](TableView& table, int section) {
    return std::make_shared<CallRecordSectionHeaderView>(QRectF(0, 0, table.width(), kDayHeight),
                                                         dataSource_->allOrderKeys().value(section));
  };
  callTableView_->setDelegate(delegateOf(this, &CallRecordDetailViewController::events_));
  view()->addSubview(callTableView_);

  const auto bar =
      std::make_shared<CallRecordButtonView>(QRectF(0, barTop, width, CallRecordButtonView::kHeight),
                                             [screen = weak(this)](CallRecordButtonView::Kind) {
                                               if (const auto alive = screen.lock()) alive->call();
                                             });
  bar->setAutoresizing(kFlexibleTopMargin);
  view()->addSubview(bar);

  frc_ = accountStore().live<SingleChatDetail>(callsOf(singleChat_), Sort::descending("logTime"));
  changes_.didChangeContent = [this] { setDicData(); };
  frc_->delegate = delegateOf(this, &CallRecordDetailViewController::changes_);
  setDicData();
}

void CallRecordDetailViewController::setDicData() {
  using Source = DictoryDataSource<SingleChatDetail*>;
  Source::Items days;
  QStringList keys;
  for (int i = 0; i < frc_->count(); ++i) {
    auto* call = static_cast<SingleChatDetail*>(frc_->objectAt(i));
    const QString key = getTimeKey(*call);
    if (!days.contains(key)) keys.append(key);
    days[key].append(call);
  }
  headView_->showRecord(!keys.isEmpty());
  dataSource_ = Source::withDic(days, keys, [](TableView& table, SingleChatDetail* call, IndexPath) {
    auto cell = table.dequeue<CallRecordCell>(CallRecordCell::kIdentifier);
    if (!cell) cell = std::make_shared<CallRecordCell>();
    cell->setSingleChat(*call);
    return cell;
  });
  dataSource_->setIndexTitleHidden(true);
  callTableView_->setDataSource(dataSource_->tableSource());
  callTableView_->reloadData();
}

// The person's row goes with its call; that of the newest call with anybody else stands for all from now on.
void CallRecordDetailViewController::clearAllCallRecord() {
  accountStore().saveLater(
      [calls = callsOf(singleChat_)](SaveContext& save) {
        save.removeAll(save.find<SingleChatDetail>(calls));
        RecentChat::listNewest(kRecentCallRecord, save);
      },
      tellOfFailure);
}

// Nothing places a call; the user only hears when none could be placed.
void CallRecordDetailViewController::call() const {
  const auto isIsolated = [](const Person* person) {
    return person && (person->personState() & kStateNoChat);
  };
  if (isIsolated(Accountx::currentAccount()->person())) {
    HPProgressHUD::showErrorWithStatus(localized("chatSelfFirbid"), 2);
  } else if (isIsolated(singleChat_->partners().value(0))) {
    HPProgressHUD::showErrorWithStatus(localized("chatSelfFirbid"));
  }
}
