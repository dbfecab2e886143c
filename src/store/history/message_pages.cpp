#include "store/history/message_pages.h"

#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "store/account/account_store.h"

namespace {

ObjectContext& rows() { return accountStore().main(); }

int pagesFor(int count) { return (count + MessagePages::kPage - 1) / MessagePages::kPage; }

QList<BaseChat*> reversed(const QList<BaseChat*>& list) { return {list.rbegin(), list.rend()}; }

}  // namespace

MessagePages MessagePages::following(const ConversationMessages& messages) {
  MessagePages pages;
  pages.all_ = messages;
  pages.last();
  return pages;
}

MessagePages MessagePages::fixed(const ConversationMessages& messages) {
  MessagePages pages;
  pages.all_ = messages.where({"self <= %@", rows().first<BaseChat>({}, Sort::descending("self"))});
  pages.fixedCount_ = pages.all_.count(rows());
  pages.last();
  return pages;
}

void MessagePages::show(const QList<BaseChat*>& oldestFirst) {
  page_ = oldestFirst;
  if (page_.isEmpty()) {
    number_ = total_ = 0;
    return;
  }
  begin_ = PlaceInTime::of(*page_.first());
  end_ = PlaceInTime::of(*page_.last());
}

void MessagePages::first() {
  number_ = 1;
  show(all_.oldest(rows(), kPage));
}

void MessagePages::previous() {
  const ConversationMessages earlier = all_.where(begin_.before());
  const QList<BaseChat*> found = earlier.newest(rows(), kPage);
  if (found.isEmpty()) return first();
  number_ = fixedCount_ ? std::max(1, number_ - 1) : pagesFor(earlier.count(rows()));
  total_ = std::max(total_, number_ + 1);
  show(reversed(found));
}

void MessagePages::next() {
  const ConversationMessages later = all_.where(end_.after());
  const QList<BaseChat*> found = later.oldest(rows(), kPage);
  if (found.isEmpty()) return last();
  if (fixedCount_) {
    number_ = std::min(total_, number_ + 1);
  } else {
    const int passed = pagesFor(all_.where(PlaceInTime::of(*found.first()).before()).count(rows()));
    number_ = passed + 1;
    total_ = passed + pagesFor(later.count(rows()));
  }
  show(found);
}

void MessagePages::last() {
  const int count = fixedCount_ ? *fixedCount_ : all_.count(rows());
  number_ = total_ = pagesFor(count);
  show(count == 0 ? QList<BaseChat*>() : reversed(all_.newest(rows(), count - (total_ - 1) * kPage)));
}

int MessagePages::jumpTo(BaseChat& message) {
  if (message.isGone() || all_.where({"self = %@", &message}).count(rows()) == 0) return -1;
  const PlaceInTime place = PlaceInTime::of(message);
  const ConversationMessages earlier = all_.where(place.before());
  const int before = earlier.count(rows()), row = before % kPage;
  QList<BaseChat*> page;
  if (row > 0) page = reversed(earlier.newest(rows(), row));
  page.append(&message);
  if (page.size() < kPage) page += all_.where(place.after()).oldest(rows(), kPage - int(page.size()));
  number_ = before / kPage + 1;
  total_ = std::max(total_, number_);
  show(page);
  return row;
}

int MessagePages::stayAt(BaseChat& message) {
  const qsizetype row = page_.indexOf(&message);
  if (row < 0 || message.isGone()) return -1;
  const PlaceInTime place = PlaceInTime::of(message);
  const ConversationMessages earlier = all_.where(place.before()), later = all_.where(place.after());
  const int before = earlier.count(rows()), after = later.count(rows());
  const int below = std::min(after, std::max(int(page_.size() - 1 - row), kPage - 1 - before));
  const int above = std::min(before, kPage - 1 - below);
  QList<BaseChat*> page;
  if (above > 0) page = reversed(earlier.newest(rows(), above));
  page.append(&message);
  if (below > 0) page += later.oldest(rows(), below);
  number_ = pagesFor(before - above) + 1;
  total_ = number_ + pagesFor(after - below);
  show(page);
  return above;
}

void MessagePages::forgetDeleted() {
  page_.removeIf([](const BaseChat* message) { return message->isGone(); });
  if (fixedCount_) {
    fixedCount_ = all_.count(rows());
    total_ = std::max(number_, pagesFor(*fixedCount_));
  }
  if (page_.isEmpty()) next();
}
