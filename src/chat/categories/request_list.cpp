#include "chat/categories/request_list.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "directory/group_service.h"
#include "directory/person.h"
#include "directory/records/public_groups/group_join_reply_result.h"
#include "platform/base/clock.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/objects/object_id.h"
#include "platform/views/controls/control.h"
#include "platform/views/lists/index_path.h"
#include "platform/views/text/font.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/items/validation_chat_detail.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/validation/public_group_validate_cell.h"
#include "ui_kit/validation/validate_title_view.h"
#include "ui_kit/validation/validation_accessory_buttons.h"
#include "utilities/views.h"

namespace {

bool isOwn(const ValidationChatDetail& item) {
  return item.sender() && item.sender()->personId() == Accountx::currentAccount()->personId();
}

// Null when there is nothing to tell.
QString noticeOf(const GroupJoinReplyResult& result) {
  enum State { kFull = 2, kRefusedByOther = 3, kFailed = 5, kDissolved = 6 };
  const auto* group = accountStore().main().first<PublicGroupChat>({"chatId = %u", result.sid});
  const QString name = group ? group->name() : localized("群");
  switch (result.state) {
    case kFull:
      return name + ' ' + localized("成员数已达上限。");
    case kRefusedByOther:
      return result.replyState == 0 ? localized("其他管理员已经拒绝请求！") : QString();
    case kFailed:
      return localized("操作失败！");
    case kDissolved:
      return name + ' ' + localized("已解散。");
    default:
      return {};
  }
}

// How long somebody may still press what he saw before the rows changed places.
constexpr double kGlance = 0.5;

void tellOfTimeOut() { HPProgressHUD::showErrorWithStatus(localized("连接超时！"), 2); }

}  // namespace

std::shared_ptr<RequestList> RequestList::withTableView(TableView& table, std::shared_ptr<LiveList> rows) {
  auto made = std::make_shared<RequestList>();
  RequestList* const self = made.get();
  self->rows_ = std::move(rows);
  self->order_ = self->order();
  self->source_.numberOfSections = [self](TableView&) { return self->rows_->count(); };
  self->source_.numberOfRows = [](TableView&, int) { return 1; };
  self->source_.cellForRow = [self](TableView& table, IndexPath path) {
    ValidationChatDetail* item = self->itemAt(path.section);
    if (!item) return std::make_shared<TableViewCell>();
    return item->validationType() != 0 ? self->groupCell(table, *item)
                                       : self->friendCell(table, *item, path.section);
  };
  self->source_.objectForRow = [self](TableView&, IndexPath path) { return self->itemAt(path.section); };
  self->events_.heightForHeader = [](TableView&, int) { return ValidateTitleView::kHeight; };
  self->events_.viewForHeader = [self](TableView&, int section) { return self->headerFor(section); };
  self->events_.heightForRow = [self](TableView&, IndexPath path) { return self->heightFor(path.section); };
  self->events_.didSelectRow = [self](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    self->lookUpCheckMessage(path.section);
  };
  self->friendAnswers_.lookUpCheckMessage = [self](int section) { self->lookUpCheckMessage(section); };
  self->links_.didSelectLink = [](LinkLabel&, const LabelLink& link) {
    if (auto* person = accountStore().main().object<Person>(ObjectId::fromUri(link.target)))
      router::openPersonCard(person);
  };
  table.setDataSource(delegateOf(self, &RequestList::source_));
  table.setDelegate(delegateOf(self, &RequestList::events_));
  return made;
}

ValidationChatDetail* RequestList::itemAt(int section) const {
  const auto* row = static_cast<RecentChat*>(rows_->objectAt(section));
  return row ? dynamic_cast<ValidationChatDetail*>(row->chat()) : nullptr;
}

std::shared_ptr<View> RequestList::headerFor(int section) const {
  const ValidationChatDetail* item = itemAt(section);
  if (!item) return nullptr;
  const auto header = std::make_shared<ValidateTitleView>();
  if (item->validationType() != 0) {
    header->setLeftText(localized("群系统消息"));
  } else {
    header->setLeftTextWithIsSelf(isOwn(*item));
  }
  header->setRightTextWithUpdateTime(item->logTime());
  return header;
}

double RequestList::heightFor(int section) const {
  const ValidationChatDetail* item = itemAt(section);
  if (!item) return 0;
  if (item->validationType() != 0) return PublicGroupValidateCell::heightFor(*item);
  const Font font = Font::system(14);
  const QSizeF size = TextLayout::measure(CheckMessageTableCell::detailTextOf(*item), font,
                                          {CheckMessageTableCell::detailLabelWidth(), 9999});
  return std::round(size.height() / font.lineHeight()) * 18 + 37;
}

std::shared_ptr<TableViewCell> RequestList::friendCell(TableView& table, const ValidationChatDetail& item,
                                                       int section) {
  auto cell = table.dequeue<CheckMessageTableCell>(CheckMessageTableCell::kIdentifier);
  if (!cell) cell = std::make_shared<CheckMessageTableCell>();
  cell->delegate = delegateOf(this, &RequestList::friendAnswers_);
  cell->setChat(item, section);
  return cell;
}

// Picture and buttons keep their request, whichever section it stands in when they are pressed.
std::shared_ptr<TableViewCell> RequestList::groupCell(TableView& table, ValidationChatDetail& item) {
  auto cell = table.dequeue<PublicGroupValidateCell>(PublicGroupValidateCell::kIdentifier);
  if (!cell) cell = std::make_shared<PublicGroupValidateCell>();
  cell->subLabel()->delegate = delegateOf(this, &RequestList::links_);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([item = &item](GestureRecognizer&) {
    if (PublicGroupChat* group = item->isGone() ? nullptr : item->publicGroup())
      router::openPublicGroup(group);
  });
  views::removeAllGestureRecognizer(*cell->imageView());
  cell->imageView()->addGestureRecognizer(tap);
  cell->imageView()->setUserInteractionEnabled(true);

  // Buttons of the same request stay: one of them may be pressed while a name comes.
  const int request = int(item.objectID().key());
  if (cell->accessoryView() && cell->accessoryView()->tag() != request) cell->setAccessoryView(nullptr);
  cell->setupWithPublicGroupValidation(&item);
  if (!cell->needNewAccessoryButtons()) return cell;
  const auto buttons = std::make_shared<ValidationAccessoryButtons>();
  buttons->setTag(request);
  for (const bool agrees : {true, false}) {
    (agrees ? buttons->agreeButton : buttons->refuseButton)
        ->addAction(ControlEvent::kTouchUpInside, [list = weak_from_this(), item = &item, agrees](Control&) {
          const auto alive = list.lock();
          if (alive && !item->isGone() && alive->isMeant(*item)) alive->answer(*item, agrees);
        });
  }
  cell->setAccessoryView(buttons);
  return cell;
}

void RequestList::lookUpCheckMessage(int section) const {
  ValidationChatDetail* item = itemAt(section);
  if (!item || item->validationType() != 0) return;
  Person* other = isOwn(*item) ? item->partners().value(0) : item->sender();
  if (other) router::openValidationCard(other, item);
}

QList<qint64> RequestList::order() const {
  QList<qint64> keys;
  for (int i = 0; i < rows_->count(); ++i) keys.append(rows_->objectAt(i)->objectID().key());
  return keys;
}

QHash<qint64, int> RequestList::placesOnScreen(TableView& table) const {
  QHash<qint64, int> places;
  for (int i = 0; i < order_.size(); ++i)
    places[order_[i]] = qRound(table.rectForRow({i, 0}).top() - table.contentOffset().y());
  return places;
}

void RequestList::rowsDidChange(TableView& table) {
  const auto before = placesOnScreen(table);
  const QList<qint64> former = std::exchange(order_, order());
  table.reloadAfterMoves([&](IndexPath path) -> std::optional<IndexPath> {
    const int section = int(order_.indexOf(former.value(path.section)));
    return section < 0 ? std::nullopt : std::optional(IndexPath{section, path.row});
  });
  const auto now = placesOnScreen(table);
  if (now == before) return;
  const double time = Clock::shared().uptime();
  if (time - movedAt_ > kGlance) hasMoved_.clear();
  movedAt_ = time;
  for (const auto& [row, place] : now.asKeyValueRange()) {
    if (!before.contains(row) || before[row] != place) hasMoved_.insert(row);
  }
}

// A new or answered request goes to the top: another one may stand now where somebody was about to press.
bool RequestList::isMeant(const ValidationChatDetail& item) const {
  return !item.recentChat() || Clock::shared().uptime() - movedAt_ > kGlance ||
         !hasMoved_.contains(item.recentChat()->objectID().key());
}

void RequestList::answer(const ValidationChatDetail& item, bool agrees) {
  const auto ask = agrees ? CommManager::groupJoinReplyAgree : CommManager::groupJoinReplyRefuse;
  // The next request can be answered meanwhile, so no progress display lies over the list.
  PendingRequest::Options options{PendingRequest::Progress::kNone, tellOfTimeOut};
  request_.await<GroupJoinReplyResult>(
      ask(quint32(item.reqid()), {}, {}),
      [](const GroupJoinReplyResult& result) {
        const QString notice = noticeOf(result);
        if (!notice.isNull()) HPProgressHUD::showErrorWithStatus(notice, 2);
      },
      std::move(options));
}
