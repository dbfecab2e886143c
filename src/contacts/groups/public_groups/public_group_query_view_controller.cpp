#include "contacts/groups/public_groups/public_group_query_view_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/public_groups/public_group_apply_view_controller.h"
#include "contacts/groups/public_groups/public_group_query_results_view_controller.h"
#include "directory/group_service.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/tree/color.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "utilities/text.h"

namespace {

constexpr int kLongestQuery = 20;

QSet<qint64> addedPublicGroupIds() {
  QSet<qint64> ids;
  const Predicate joined{"chatState = %d && partners contains %@", PublicGroupChat::kMember,
                         Accountx::currentAccount()->person()};
  for (const auto& id : accountStore().main().distinct<PublicGroupChat>("chatId", joined))
    ids.insert(id.integer());
  return ids;
}

}  // namespace

PublicGroupQueryViewController::PublicGroupQueryViewController() { setTitle(localized("加入群")); }

void PublicGroupQueryViewController::viewDidLoad() {
  ViewController::viewDidLoad();
  view()->setBackgroundColor(white(245 / 255.0));
  fieldAnswers_.shouldChangeCharacters = [](TextField& field, TextRange, const QString& replacement) {
    return !field.text().isEmpty() || !text::isNullString(replacement);
  };
  fieldAnswers_.shouldReturn = [this](TextField& field) {
    if (text::isNullString(field.text())) return false;
    searchPublicGroup();
    return true;
  };
  searchView_ = std::make_shared<QXSearchView>();
  searchView_->textField->delegate = delegateOf(this, &PublicGroupQueryViewController::fieldAnswers_);
  searchView_->textField->setPlaceholder(localized("请输入群完整名称/群ID"));
  searchView_->textField->addAction(ControlEvent::kEditingChanged,
                                    [this](Control&) { textFieldDidChangeText(); });
  searchView_->searchButton->addAction(ControlEvent::kTouchUpInside,
                                       [this](Control&) { searchPublicGroup(); });
  view()->addSubview(searchView_);

  noRecordView_ = group_list_look::placeholder("   没有找到符合条件的群！", "blue122/no_img_9");
  view()->addSubview(noRecordView_);
}

void PublicGroupQueryViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (searchView_->textField->text().isEmpty()) searchView_->textField->becomeFirstResponder();
}

void PublicGroupQueryViewController::textFieldDidChangeText() {
  TextField& field = *searchView_->textField;
  noRecordView_->setHidden(true);
  searchView_->searchButton->setEnabled(!field.text().isEmpty());
  if (!field.isComposing()) field.shorten(kLongestQuery);
}

void PublicGroupQueryViewController::searchPublicGroup() {
  const auto resultOf = [](const QVariant& object) {
    return object.value<std::shared_ptr<GroupQueryResult>>();
  };
  const quint32 transid = CommManager::groupQuery(text::trim(searchView_->textField->text()), {}, {});
  request_.awaitNotice(
      kGroupQueryResultNotification, transid,
      [=, this](const QVariant& object) { searchGroupResultNotify(*resultOf(object)); },
      [=](const QVariant& object) { return resultOf(object) && resultOf(object)->transId == transid; });
}

void PublicGroupQueryViewController::searchGroupResultNotify(const GroupQueryResult& result) {
  auto groups = result.groups;
  groups.removeIf([joined = addedPublicGroupIds()](const auto& group) { return joined.contains(group.sid); });
  noRecordView_->setHidden(!groups.isEmpty());
  // A late answer doesn't open a screen over another one.
  if (!isVisible()) return;
  if (groups.isEmpty()) {
    // What one types next takes the place of this text, unless one is typing already.
    TextField& field = *searchView_->textField;
    if (!field.isEditing() && field.becomeFirstResponder()) field.selectAll();
    return;
  }
  if (groups.size() == 1)
    return router::push(PublicGroupApplyViewController::withQueryResultOne(groups.first()));
  router::push(std::make_shared<PublicGroupQueryResultsViewController>(groups));
}
