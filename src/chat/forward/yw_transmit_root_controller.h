#pragma once

#include "api/shell_screen.h"
#include "chat/forward/forwarded_content.h"
#include "directory/person.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/controllers/view_controller.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/people/yw_selected_manager.h"

class ChatViewController;
class PublicGroupChat;
class RecentChat;

// Asks where something is to be forwarded: to a recent conversation, a public group, a person, or a new chat
// of several. After a question that names the target it opens that chat, which sends it as a new message.
class YWTransmitRootController : public TabBarController,
                                 public ShellScreen,
                                 public PickerScreen,
                                 public pSBNavigationControllerDelegate {
 public:
  static std::shared_ptr<YWTransmitRootController> withContent(const ForwardedContent& content);

  // The persons chosen in any of the tabs.
  const std::shared_ptr<YWSelectedManager>& manager() const { return manager_; }
  // Each asks first, and the question keeps its target. `name` is the one that the row shows.
  void transmitTo(const RecentChat& row, const QString& name);
  void transmitTo(PublicGroupChat& group);

  void reloadPerson(qint64 personId) override;
  bool holdsWork() const override { return manager_->holdsChoice(); }
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 private:
  using Opener = std::function<std::shared_ptr<ViewController>()>;

  void makeTabs();
  void setRightEditBtn();
  void transmitTo(const QList<Person*>& persons);
  // `open` gives the target's chat screen, or null when the forward is refused.
  void transmitMsg(const QString& title, Opener open);
  void send(const std::shared_ptr<ChatViewController>& chat);
  std::shared_ptr<ViewController> openScreenOf(const BaseChat* conversation) const;

  ForwardedContent content_;
  const std::shared_ptr<YWSelectedManager> manager_ = std::make_shared<YWSelectedManager>();
  std::shared_ptr<BarButtonItem> editBtn_;
  YWSelectedDelegate picking_;
  TabBarDelegate tabAnswers_;
};
