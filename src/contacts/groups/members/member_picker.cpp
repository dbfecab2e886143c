#include "contacts/groups/members/member_picker.h"

#include "api/accountx.h"
#include "api/router.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/pending_request.h"

void MemberPicker::openForPublicGroup(const PublicGroupChat& group, const QList<Person*>& locked, Send send) {
  constexpr qint64 kLastInnerGroup = 20000;  // groups up to this id are for the own organisation only
  open({.ignoreObjs = locked, .limit = 1000, .showFriendOrg = group.chatId() > kLastInnerGroup},
       "群成员最多支持", std::move(send));
}

void MemberPicker::openForCustomGroup(const QList<Person*>& locked, const QList<Person*>& chosen, Send send) {
  open({.ignoreObjs = locked + QList{Accountx::currentAccount()->person()},
        .limit = 200,
        .selectedObjs = chosen,
        .showGroup = false},
       "联系组成员最多支持", std::move(send));
}

void MemberPicker::open(ContactPicker picker, const QString& limitKey, Send send) {
  auto* stack = opener_.navigationController();
  if (!stack || stack->topViewController().get() != &opener_) return;
  picking_ = std::make_shared<YWSelectedDelegate>();
  picking_->willSelectObjs = YWSelectedDelegate::withinLimit(limitKey);
  picking_->didFinishSelect = [this, send](YWSelectedManager&, const QList<Person*>& persons) {
    if (!persons.isEmpty()) {
      if (!PendingRequest::checkNetwork()) return false;
      send(persons);
    }
    way_back::popTo(opener_);
    return true;
  };
  picker.delegate = picking_;
  picker.title = localized("添加成员");
  stack->pushViewController(router::pickContacts.make(picker), true);
}
