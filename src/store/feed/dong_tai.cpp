#include "store/feed/dong_tai.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "store/feed/dong_tai_comment.h"

quint32 DongTai::createDongtaiId() { return feed::nextLocalId("kGlobleDongtaiIdKey"); }

qint64 DongTai::maxDongTaiId(ObjectContext& context) {
  return dongTaiIds({"state = %d", feed::kConfirmed}, 1, context).value(0);
}

// State by state, each from the end of the index: no more rows are read than are wanted.
QList<qint64> DongTai::dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context) {
  QList<qint64> ids;
  for (const char* states : {"state < 0", "state = 0", "state > 0"}) {
    const int wanted = fetchLimit < 1 ? 0 : fetchLimit - int(ids.size());
    if (fetchLimit >= 1 && wanted == 0) break;
    for (const DongTai* post :
         context.find<DongTai>(predicate && Predicate(states), "state,sId:NO", wanted)) {
      ids.append(post->sId());
    }
  }
  return ids;
}

Predicate DongTai::filterPredicate(const Predicate& predicate) {
  const auto account = Accountx::currentAccount();
  const Predicate forAll("authorId = %lld or recvType = 0", account->personId());
  const Department* department = account->person() ? account->person()->department() : nullptr;
  if (!department || department->deptId() < 1) return predicate && forAll;
  const QString id = QString::number(department->deptId());
  return predicate &&
         (forAll || Predicate("recvDeptIds = %@ or recvDeptIds CONTAINS %@ or recvDeptIds BEGINSWITH %@ or "
                              "recvDeptIds ENDSWITH %@",
                              id, QString(',' + id + ','), QString(id + ','), QString(',' + id)));
}

DongTai* DongTai::confirmed(qint64 sId, ObjectContext& context) {
  return context.first<DongTai>({"sId = %lld and state = %d", sId, feed::kConfirmed});
}

QString DongTai::commentCountStr() const {
  return QString::number(
      context().count<DongTaiComment>(DongTaiComment::shownOf(sId(), DongTaiComment::kComment)));
}

QString DongTai::likeCountStr() const {
  return QString::number(
      context().count<DongTaiComment>(DongTaiComment::shownOf(sId(), DongTaiComment::kLike)));
}

bool DongTai::isMyLike() const {
  return context().count<DongTaiComment>(
             DongTaiComment::shownOf(sId(), DongTaiComment::kLike) &&
             Predicate("authorId = %lld", Accountx::currentAccount()->personId())) > 0;
}
