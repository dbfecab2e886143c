#include "contacts/card/contact_info_more_view_controller.h"

#include "directory/contact_info.h"
#include "directory/person.h"

std::shared_ptr<ContactInfoMoreViewController> ContactInfoMoreViewController::withPerson(Person* person) {
  auto screen = std::make_shared<ContactInfoMoreViewController>();
  screen->onePerson_ = person;
  return screen;
}

void ContactInfoMoreViewController::viewDidLoad() {
  CurrentScreen::viewDidLoad();
  setTitle(localized("更多资料"));
  DetailInfoTableviewCell::answer(source_, events_, sections_);
  readCard();
}

void ContactInfoMoreViewController::reloadPerson(qint64 personId) {
  if (isViewLoaded() && onePerson_->personId() == personId) readCard();
}

void ContactInfoMoreViewController::readCard() {
  const ContactInfo* const info = onePerson_->contactInfo();
  const auto of = [info](const char* key) { return info ? info->valueForKey(key).text() : QString(); };
  sections_ = {{DetailRow{"职务", of("post")}},
               {{"手机", of("mobile"), DetailRow::kMobile},
                {"电话", of("tel"), DetailRow::kPhone},
                {"电子邮件", of("email"), DetailRow::kMail}},
               {{"国家", of("country")},
                {"省份", of("province")},
                {"城市", of("city")},
                {"联系地址", of("address")},
                {"个人说明", of("desp")}}};
  tableView()->reloadData();
}
