#include "directory/head_counts.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"

namespace {

using Counts = QHash<ObjectId, qint64>;

Counts countAll(ObjectContext& context) {
  const auto departments = context.find<Department>();
  Counts own, all;
  for (const auto& row : context.distinct<Person>({"self", "department", "domain"},
                                                  {"(personState & %d) = 0", kStateDeleted})) {
    ++own[(row[1].isNull() ? row[2] : row[1]).id()];
  }
  const auto add = [&](const DirectoryNode* node) {
    const qint64 count = node->state() & kStateGranted ? own.value(node->objectID()) : 0;
    for (; node; node = node->fatherNode()) all[node->objectID()] += count;
  };
  for (const Domain* domain : context.find<Domain>()) add(domain);
  for (const Department* department : departments) add(department);
  return all;
}

}  // namespace

std::shared_ptr<HeadCounts> HeadCounts::make(std::function<void()> didCount) {
  auto counts = std::make_shared<HeadCounts>();
  counts->didCount_ = std::move(didCount);
  counts->watch_ = StoreWatch({StoreWatch::of<Person>({"personState", "department", "domain"}),
                               StoreWatch::of<Department>({"state", "parentDepartment", "domain"}),
                               StoreWatch::of<Domain>({"state"})},
                              [self = counts.get()] { self->recount(); });
  counts->recount();
  return counts;
}

std::optional<qint64> HeadCounts::of(const DirectoryNode& node) const {
  const auto found = counts_.find(node.objectID());
  return found == counts_.end() ? std::nullopt : std::optional(*found);
}

void HeadCounts::recount() {
  isOutdated_ = isCounting_;
  if (std::exchange(isCounting_, true)) return;
  const auto counted = std::make_shared<Counts>();
  ThreadManager::executeInBackgroundWithBlock([counted] { *counted = readStored(countAll); },
                                              [weak = weak_from_this(), counted] {
                                                const auto self = weak.lock();
                                                if (!self) return;
                                                self->counts_ = std::move(*counted);
                                                self->isCounting_ = false;
                                                if (self->isOutdated_) self->recount();
                                                self->didCount_();
                                              });
}
