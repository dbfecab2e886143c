#include "chat/forward/yw_transmit_root_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "chat/conversations/row_texts.h"
#include "chat/forward/transmit_my_dept_controller.h"
#include "chat/forward/yw_transmit_group_controller.h"
#include "chat/forward/yw_transmit_session_controller.h"
#include "chat/info/chat_members.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/chat_right.h"
#include "utilities/images.h"
#include "utilities/theme.h"

namespace {

constexpr qint64 kMostPersons = 200;  // with the user

}  // namespace

std::shared_ptr<YWTransmitRootController> YWTransmitRootController::withContent(
    const ForwardedContent& content) {
  auto picker = std::make_shared<YWTransmitRootController>();
  YWTransmitRootController* const self = picker.get();
  self->content_ = content;
  self->setTitle(localized("selectTransmitChat"));
  self->picking_.willSelectObjs = YWSelectedDelegate::withinLimit("groupChatpartnerCountOverLimit");
  self->picking_.didSelectObjs = [self](YWSelectedManager&, const QList<Person*>&) {
    self->setRightEditBtn();
  };
  self->picking_.didDeselectObjs = self->picking_.didSelectObjs;
  self->picking_.takesRow = [self](StoredObject& found) {
    auto* group = dynamic_cast<PublicGroupChat*>(&found);
    if (group) self->transmitTo(*group);
    return group != nullptr;
  };
  self->picking_.didFinishSelect = [self](YWSelectedManager&, const QList<Person*>& persons) {
    self->transmitTo(persons);
    return false;
  };
  self->manager_->delegate = delegateOf(self, &YWTransmitRootController::picking_);
  self->manager_->setIgnoreObjs({Accountx::currentAccount()->person()});
  self->manager_->selectedLimit = kMostPersons;
  self->editBtn_ = std::make_shared<BugBarButtonItem>(
      localized("confirm"), [manager = self->manager_](BarButtonItem&) { manager->notifyDidFinishSelect(); });
  key_buttons::confirmWith(self->editBtn_->button());
  self->setRightEditBtn();
  self->makeTabs();
  return picker;
}

void YWTransmitRootController::makeTabs() {
  const struct {
    std::shared_ptr<ViewController> screen;
    const char* title;
    int picture;
  } tabs[] = {
      {std::make_shared<YWTransmitSessionController>(*this), "recent", 5},
      {router::pickContacts.make({.manager = manager_, .isTransMsgSelect = true}), "联系人", 2},
      {std::make_shared<TransmitMyDeptController>(manager_), "mainDepartment", 6},
      {std::make_shared<YWTransmitGroupController>(YWTransmitGroupController::kCustomGroups, *this), "联系组",
       7},
      {std::make_shared<YWTransmitGroupController>(YWTransmitGroupController::kPublicGroups, *this), "群", 8},
  };
  Controllers screens;
  for (const auto& [screen, title, picture] : tabs) {
    if (!screen) continue;
    const QString name = QString("bottombar-btn-%1").arg(picture);
    screen->setTitle(localized(title));
    screen->tabBarItem()->setImages(images::pngImageNamed("blue122/" + name), themeImage(name + 'a'));
    screens.push_back(screen);
  }
  setViewControllers(screens);
  // In the first and the last tab one tap chooses.
  tabAnswers_.didSelectViewController = [this](ViewController&) {
    const bool hasMarks = selectedIndex() > 0 && selectedIndex() + 1 < std::ssize(viewControllers());
    navigationItem()->setRightItem(hasMarks ? editBtn_ : nullptr);
  };
  delegate = delegateOf(this, &YWTransmitRootController::tabAnswers_);
}

void YWTransmitRootController::setRightEditBtn() {
  editBtn_->setTitle(QString("%1(%2)").arg(localized("confirm")).arg(manager_->selectedObjs().size()));
}

// A portrait has come. The tree of the contacts looks after its own.
void YWTransmitRootController::reloadPerson(qint64) {
  auto* list = dynamic_cast<TableViewController*>(selectedViewController().get());
  if (list && list->isViewLoaded()) list->tableView()->setNeedsReloadData();
}

QString YWTransmitRootController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("back");
}

void YWTransmitRootController::transmitTo(const RecentChat& row, const QString& name) {
  transmitMsg(name,
              [this, chat = row.chat(),
               isDataLine = row.type() == kRecentDataLine]() -> std::shared_ptr<ViewController> {
                if (!chat || chat->isGone()) return nullptr;
                if (auto open = openScreenOf(chat)) return open;
                return isDataLine ? router::openMyComputer.make() : ChatViewController::withBaseChat(chat);
              });
}

void YWTransmitRootController::transmitTo(PublicGroupChat& group) {
  transmitMsg(group.name(), [this, group = &group]() -> std::shared_ptr<ViewController> {
    if (auto open = openScreenOf(group)) return open;
    return group->isGone() ? nullptr : ChatViewController::withBaseChat(group);
  });
}

void YWTransmitRootController::transmitTo(const QList<Person*>& persons) {
  if (persons.isEmpty()) {
    AlertViewUtil::showAlertNoTitle(localized("nopersons"));
  } else if (persons.size() == 1) {
    transmitMsg(row_texts::nameWithRemark(persons.first()),
                [persons] { return ChatViewController::withPerson(persons.first()); });
  } else {
    transmitMsg(
        row_texts::nameWithCount(localized("chatGroupChat"), manager_->currentSelectedCount()), [persons] {
          return checkMayCreateMultyChat() ? ChatViewController::newGroupWithPersonGroup(persons) : nullptr;
        });
  }
}

void YWTransmitRootController::transmitMsg(const QString& title, Opener open) {
  const auto alert = AlertViewUtil::showTransmitTitle(title, content_.summary(), {});
  alert->buttonActionHandler = [picker = weak(this), open = std::move(open)](int index) {
    const auto self = picker.lock();
    if (!self || index == 0 || !self->navigationController()) return;
    if (const auto chat = std::dynamic_pointer_cast<ChatViewController>(open())) self->send(chat);
  };
}

void YWTransmitRootController::send(const std::shared_ptr<ChatViewController>& chat) {
  manager_->clearSelected();  // first: the way back from the chat stops where somebody is chosen
  setRightEditBtn();
  if (chat->navigationController()) {
    way_back::popTo(*chat);
  } else {
    navigationController()->pushViewController(chat, true);
  }
  content_.sendIn(*chat);
}

std::shared_ptr<ViewController> YWTransmitRootController::openScreenOf(const BaseChat* conversation) const {
  for (const auto& screen : navigationController()->viewControllers()) {
    const auto* chat = dynamic_cast<ChatViewController*>(screen.get());
    if (chat && chat->singleOrGroupChat() == conversation) return screen;
  }
  return nullptr;
}
