#pragma once

#include "platform/objects/store_watch.h"
#include "ui_kit/rows/rows_view_controller.h"
#include "ui_kit/status/pending_request.h"

class BaseChat;
class ChatViewController;
class CustomGroup;

// What the screens behind a chat's right button have in common: the conversation, its mute switch, the ways
// to its history and background, and the red button by which one leaves it.
class ChatInfoManageBaseController : public RowsViewController {
 public:
  ChatInfoManageBaseController();

  // Set by ChatInfoManageControllerFactory.
  BaseChat* singleOrGroupChat = nullptr;
  std::weak_ptr<ChatViewController> chatViewController;

  // Shows what is stored.
  void refreshSettings() { refresh(); }

  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  bool isNoHint() const;
  // The switch, with the note below it. `muteType` is that of CommManager::setNoHint(), for the id.
  RowSection hintSection(const QString& title, const QString& note, quint32 muteType, qint64 id);
  Row historyRow();
  Row backgroundRow(CustomGroup* customGroup = nullptr);
  // Below the rows; a null title takes it away.
  void showExitButton(const QString& title, std::function<void()> action);

  PendingRequest request_;
  std::vector<Observation> visibleObservations_;

 private:
  StoreWatch members_;  // whoever leaves the organisation is counted no longer
};
