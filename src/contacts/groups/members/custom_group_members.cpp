#include "contacts/groups/members/custom_group_members.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "directory/records/contact_groups/custom_group_update_result.h"

QList<Person*> CustomGroupMembers::members() const { return lastSent_ ? *lastSent_ : group_->members(); }

void CustomGroupMembers::add(const QList<Person*>& persons) {
  QList<Person*> all = members();
  all.removeAll(Accountx::currentAccount()->person());
  for (auto* person : persons) {
    if (!all.contains(person)) all.append(person);
  }
  send(all, PendingRequest::Progress::kPleaseWait, {});
}

void CustomGroupMembers::remove(const QList<Person*>& persons, std::function<void()> ended) {
  QList<Person*> rest = members();
  rest.removeIf([&persons](Person* person) { return persons.contains(person); });
  send(rest, PendingRequest::Progress::kNone, std::move(ended));
}

void CustomGroupMembers::send(const QList<Person*>& members, PendingRequest::Progress progress,
                              std::function<void()> ended) {
  const quint32 transid = CommManager::updateCustomGroupInfo(quint32(group_->sId()), members, 0, {}, {});
  lastSent_ = members;
  lastTransid_ = transid;
  const auto end = [this, transid, ended] {
    if (transid == lastTransid_) lastSent_.reset();
    if (ended) ended();
  };
  request_.await<CustomGroupUpdateResult>(transid, [end](const auto&) { end(); }, {progress, end});
}
