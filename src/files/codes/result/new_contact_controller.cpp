#include "files/codes/result/new_contact_controller.h"

#include "api/accountx.h"
#include "files/folder/local_files.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/desktop.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/text_field.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"

NewContactController::NewContactController(ContactDraft person)
    : RowsViewController(RowLook::facts()), person_(std::move(person)) {
  setTitle(localized("新建联系人"));
  if (person_.phones.isEmpty()) person_.phones.append(QString());
}

void NewContactController::viewDidLoad() {
  RowsViewController::viewDidLoad();
  navigationItem()->setRightItem(BarButtonItem::done([this](BarButtonItem&) { save(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());
}

Row NewContactController::field(const QString& label, QString& value) {
  const auto field = std::make_shared<TextField>(QRectF(0, 0, page::width() - 110, 44));
  field->setFont(Font::system(16));
  field->setText(value);
  field->addAction(ControlEvent::kEditingChanged,
                   [&value, field = field.get()](Control&) { value = field->text(); });
  field->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) { save(); });
  return {.title = localized(label), .accessory = field};
}

RowSections NewContactController::sections() {
  RowSection name{{field("姓", person_.lastName), field("名", person_.firstName),
                   field("单位", person_.organisation), field("post", person_.jobTitle)}};
  RowSection reach;
  for (QString& phone : person_.phones) reach.rows.push_back(field("telephone", phone));
  reach.rows.push_back(field("电子邮箱", person_.mail));
  RowSection more{.note = localized("名片保存在“我的文件夹”的其他文件中。")};
  for (const auto& [label, value] : {std::pair{"网址", &person_.url},
                                     {"街道", &person_.street},
                                     {"城市", &person_.city},
                                     {"省份", &person_.state},
                                     {"邮编", &person_.postalCode},
                                     {"国家", &person_.country}}) {
    if (!value->isEmpty()) more.rows.push_back(field(label, *value));
  }
  if (person_.birthday.isValid()) {
    more.rows.push_back({.title = localized("生日"), .value = person_.birthday.toString(Qt::ISODate)});
  }
  more.rows.push_back(field("备注", person_.note));
  return {name, reach, more};
}

void NewContactController::save() {
  view()->endEditing();
  HPProgressHUD::show();
  const auto path = std::make_shared<QString>();  // none without the file
  ThreadManager::executeInBackgroundWithBlock(
      [person = person_, folder = Accountx::absoluteOtherPath(), path] {
        const QString name = person.lastName + person.firstName;
        const QString free = local_files::freePath(folder, name.isEmpty() ? person.phones.first() : name,
                                                   "vcf", localized("联系人"));
        if (files::createFolder(folder) && files::writeAtomically(free, person.vCard())) *path = free;
      },
      [path, screen = weak(this)] {
        if (path->isEmpty()) return HPProgressHUD::showErrorWithStatus(localized("保存失败"), 2);
        desktop::openFile(*path);
        HPProgressHUD::showSuccessWithStatus(localized("保存成功"), 2);
        if (const auto alive = screen.lock()) way_back::pop(*alive);
      });
}
