#include "feed/lists/circle_delegate_object.h"

#include "feed/models/model.h"
#include "feed/timeline/circle_ad_cell.h"
#include "feed/timeline/circle_cell.h"
#include "platform/objects/live_results.h"
#include "platform/views/controls/button.h"
#include "store/feed/dong_tai.h"

namespace {

// Every ninth row, from the third on.
constexpr int kFirstAdRow = 2, kAdDistance = 9;

bool showsButtons(const CircleCell& post, const TableView& table) {
  return post.likeBtn()->convert(post.likeBtn()->bounds(), &table).bottom() > table.contentOffset().y();
}

}  // namespace

CircleDelegateObject::CircleDelegateObject() {
  source_ = {};
  source_.numberOfRows = [this](TableView& table, int) {
    listRows();
    table.setSeparatorStyle(rows_.isEmpty() ? SeparatorStyle::kNone : SeparatorStyle::kSingleLine);
    return int(rows_.size());
  };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    StoredObject* const item = itemAtRow(path.row);
    const QString& identifier = dynamic_cast<DongTai*>(item) ? cellIdentifier : CircleAdCell::kIdentifier;
    return configureCellBlock(table.dequeueReusableCell(identifier), item, path);
  };
  source_.objectForRow = [this](TableView&, IndexPath path) { return itemAtRow(path.row); };
  events_.heightForRow = [this](TableView&, IndexPath path) { return heightOf(itemAtRow(path.row)); };
  events_.heightForHeader = [](TableView&, int) { return 0.0; };
}

StoredObject* CircleDelegateObject::itemAtRow(int row) const { return rows_.value(row); }

std::optional<IndexPath> CircleDelegateObject::rowOfPost(qint64 sId) const {
  for (int row = 0; row < rows_.size(); ++row) {
    const auto* post = dynamic_cast<const DongTai*>(rows_[row]);
    if (post && post->sId() == sId) return IndexPath{0, row};
  }
  return std::nullopt;
}

int CircleDelegateObject::getShouldShowAdCount(int posts) const {
  if (posts < kFirstAdRow || frcArray().size() < 2) return 0;
  return std::min((posts - kFirstAdRow) / kAdDistance + 1, frcArray()[1]->count());
}

void CircleDelegateObject::listRows() {
  if (std::exchange(generation_, Model::generation()) != Model::generation()) heights_.clear();
  const LiveList& posts = *frcArray().front();
  rows_.clear();
  for (int i = 0; i < posts.count(); ++i) rows_.append(posts.objectAt(i));
  for (int i = 0; i < getShouldShowAdCount(posts.count()); ++i) {
    rows_.insert(kFirstAdRow + i * kAdDistance, frcArray()[1]->objectAt(i));
  }
}

double CircleDelegateObject::heightOf(const StoredObject* item) {
  if (!item) return 0;
  const auto known = heights_.constFind(item);
  return known != heights_.cend() ? *known : *heights_.insert(item, heightBlock(*item));
}

// Measured as they come, seen or not: many posts come in many small saves, and would else all be measured in
// the moment in which the table is shown.
void CircleDelegateObject::controllerDidChangeObject(LiveList&, const ListChange& change) {
  heights_.remove(change.object);
  if (change.kind != ListChange::kDelete) heightOf(change.object);
}

void CircleDelegateObject::controllerDidChangeContent(LiveList&) {
  if (const auto table = tableView(); table && table->window()) reloadInPlace();
  if (didChangeContent) didChangeContent();
}

void CircleDelegateObject::forgetUnlistedHeights() {
  const QSet<const StoredObject*> listed(rows_.cbegin(), rows_.cend());
  heights_.removeIf([&](const auto& entry) { return !listed.contains(entry.key()); });
}

std::shared_ptr<LiveList> CircleDelegateObject::getOtherFrc(const LiveList& frc) const {
  const auto other =
      std::ranges::find_if(frcArray(), [&frc](const auto& each) { return each.get() != &frc; });
  return other == frcArray().end() ? nullptr : *other;
}

std::optional<IndexPath> CircleDelegateObject::heldRow(TableView& table) const {
  const qint64 held = heldPost ? heldPost() : 0;
  const auto answered = held != 0 ? rowOfPost(held) : std::nullopt;
  if (answered && table.rectForRow(*answered).intersects(table.bounds())) return answered;
  if (table.destination().y() <= 0) return std::nullopt;  // the newest is to be seen there
  const double top = table.contentOffset().y();
  const auto uppermost = table.indexPathForRowAtPoint({0, top});
  // Below what is left of the header the first one is read.
  if (!uppermost) return rows_.isEmpty() ? std::nullopt : std::optional(IndexPath{0, 0});
  // A post grows below its buttons. Once these are out of sight, the next one is what is read; until then it
  // stays itself, or its heart would leave the pointer that has pressed it.
  const auto post = std::dynamic_pointer_cast<CircleCell>(table.cellForRow(*uppermost));
  const IndexPath next{0, uppermost->row + 1};
  const bool isNextRead = !(post && showsButtons(*post, table)) && next.row < rows_.size() &&
                          table.rectForRow(next).top() < top + table.height() / 2;
  return isNextRead ? next : uppermost;
}

void CircleDelegateObject::reloadInPlace() {
  const auto table = tableView();
  if (!table) return;
  const QPointF offset = table->restingOffset(table->contentOffset());
  const QPointF pulled = table->contentOffset() - offset;
  // Should the held one be gone, the next one stays.
  std::vector<std::pair<StoredObject*, double>> places;
  std::optional<double> likes;  // above the comments that are read
  if (const auto held = heldRow(*table)) {
    const auto post = std::dynamic_pointer_cast<CircleCell>(table->cellForRow(*held));
    const bool isAnswering = heldPost && heldPost() != 0;  // no pointer reaches the heart meanwhile
    if (post && (isAnswering || !showsButtons(*post, *table))) likes = post->model().likesHeight();
    for (int row = held->row; row < rows_.size(); ++row)
      places.emplace_back(rows_[row], table->rectForRow({0, row}).top());
  }
  table->reloadData();
  const auto kept =
      std::ranges::find_if(places, [this](const auto& each) { return rows_.contains(each.first); });
  if (kept == places.end()) return;
  double moved = table->rectForRow({0, int(rows_.indexOf(kept->first))}).top() - kept->second;
  if (likes && kept == places.begin()) {
    const auto& post = static_cast<const DongTai&>(*kept->first);
    moved += CircleModel::modelWithDongTai(post)->likesHeight() - *likes;
  }
  const QPointF wanted = table->restingOffset(offset + QPointF(0, moved)) + pulled;
  if (willMove) willMove(moved);
  table->shiftContentOffset(wanted - table->contentOffset());
  table->visibleCells();  // the next change finds the cells as they stand now
}
