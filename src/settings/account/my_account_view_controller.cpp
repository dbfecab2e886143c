#include "settings/account/my_account_view_controller.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "settings/account/binding_memory.h"
#include "settings/account/binding_view_controller.h"
#include "ui_kit/rows/page.h"

using Binding = BindingViewController;

void MyAccountViewController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  setTitle(localized("我的帐号"));
  bindings_ = StoreWatch({StoreWatch::of<Person>({"bindMail", "bindPhone"})}, [this] { refresh(); });
}

RowSections MyAccountViewController::sections() {
  const Person* person = Accountx::currentAccount()->person();
  if (!person) return {};
  const auto orUnbound = [](const QString& name) { return name.isEmpty() ? localized("未绑定") : name; };
  const QString phone = person->bindPhone(), mail = person->bindMail();
  RowSections all;
  if (!person->bindNickName().isEmpty()) {
    all.push_back({{{.title = localized("组织帐号"), .value = person->bindNickName()}}});
  }
  all.push_back({.rows = {{.title = localized("手机帐号"),
                           .value = orUnbound(phone),
                           .action = [=, this] { openPhone(phone); }},
                          {.title = localized("邮箱帐号"),
                           .value = orUnbound(mail),
                           .action = [=, this] { openEmail(mail); }}},
                 .note = localized("绑定后，可以用手机号或邮箱地址登录YW。")});
  return all;
}

void MyAccountViewController::openPhone(const QString& bound) {
  page::push(*this,
             std::make_shared<Binding>(bound.isEmpty() ? Binding::kEnterPhone : Binding::kBoundPhone, bound));
}

void MyAccountViewController::openEmail(const QString& bound) {
  if (!bound.isEmpty()) {
    binding_memory::setAwaitedEmail({});
    return page::push(*this, std::make_shared<Binding>(Binding::kBoundEmail, bound));
  }
  const QString awaited = binding_memory::awaitedEmail();
  page::push(*this, std::make_shared<Binding>(
                        awaited.isEmpty() ? Binding::kEnterEmail : Binding::kAwaitedEmail, awaited));
}
