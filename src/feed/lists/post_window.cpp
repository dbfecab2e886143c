#include "feed/lists/post_window.h"

#include "platform/objects/object_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"
#include "store/conversations/message_no_hint.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/un_recv_dong_tai_list.h"

PostWindow::PostWindow(qint64 personId) : personId_(personId) {
  ObjectContext& store = accountStore().main();
  const QList<qint64> ids = DongTai::dongTaiIds(shown({"state != %d", feed::kDeleting}), kPage, store);
  if (ids.size() == kPage && DongTai::confirmed(ids.last(), store)) lowestId_ = ids.last();
}

Predicate PostWindow::ofAuthors(const Predicate& predicate) const {
  return personId_ != 0 ? predicate && Predicate("authorId = %lld", personId_)
                        : MessageNoHint::noHintDongTaiPredicate(predicate);
}

Predicate PostWindow::shown(const Predicate& predicate) const {
  return personId_ != 0 ? ofAuthors(predicate) : DongTai::filterPredicate(ofAuthors(predicate));
}

Predicate PostWindow::predicate() const {
  if (lowestId_ == 0) return shown({"state != %d", feed::kDeleting});
  return shown({"state = %d or (sId >= %lld and state = %d)", feed::kSending, lowestId_, feed::kConfirmed});
}

// A page counts the posts that are only announced, too: they join the list when the server has sent them.
bool PostWindow::loadMore() {
  if (fetchedCount_ >= kMost || lowestId_ == 0) return false;
  const int limit = std::min(kMost - fetchedCount_, kPage);
  const Predicate older("sId < %lld", lowestId_);
  ObjectContext& store = accountStore().main();
  QList<qint64> announced = UnRecvDongTaiList::dongTaiIds(
      ofAuthors(older && Predicate("type = %d", UnRecvDongTaiList::kAnnounced)), limit, store);
  QList<qint64> page =
      DongTai::dongTaiIds(shown(older && Predicate("state = %d", feed::kConfirmed)), limit, store) +
      announced;
  std::ranges::sort(page, std::greater());
  page.erase(std::unique(page.begin(), page.end()), page.end());
  page = page.mid(0, limit);
  if (page.isEmpty()) return false;

  lowestId_ = page.last();
  fetchedCount_ += int(page.size());
  announced.removeIf([this](qint64 id) { return id < lowestId_; });
  DongTaiService::selectDongtais(announced, TransactionList::createTransId());
  return true;
}
