#include "chat/forward/transmit_my_dept_controller.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/objects/predicate.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "store/account/account_store.h"
#include "ui_kit/people/yw_selected_manager.h"

#include <algorithm>

void TransmitMyDeptController::viewDidLoad() {
  TransmitSectionsController::viewDidLoad();
  const Person* user = Accountx::currentAccount()->person();
  const Predicate own("persons CONTAINS %@", user);
  if (user && user->department()) {
    show(accountStore().live<Department>(own, "name"));
  } else {
    show(accountStore().live<Domain>(own, "orderId"));
  }
}

QList<Person*> TransmitMyDeptController::choosable(const SectionView& header) const {
  QList<Person*> persons = membersOf(header.deptOrDomain());
  persons.removeIf([this](Person* person) { return !manager_->markOf(person).isSelectAble; });
  return persons;
}

void TransmitMyDeptController::dress(SectionView& header) const {
  const QList<Person*> persons = choosable(header);
  header.titleLabel()->setFont(Font::system(18));
  header.titleLabel()->setText(localized("myDepartmentmyDepartment"));
  header.setIsSelectAble(!persons.isEmpty());
  header.setIsSelect(!persons.isEmpty() && std::ranges::all_of(persons, [this](Person* each) {
    return manager_->markOf(each).isSelect;
  }));
}

void TransmitMyDeptController::markPressed(SectionView& header) {
  const QList<Person*> persons = choosable(header);
  manager_->changeSelectedWithObjs(persons, !header.isSelect(), membersOf(header.deptOrDomain()).size() < 11);
}
