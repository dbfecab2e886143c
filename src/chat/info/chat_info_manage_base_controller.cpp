#include "chat/info/chat_info_manage_base_controller.h"

#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "store/conversations/message_no_hint.h"
#include "store/receiving/session_service.h"
#include "store/records/sync/no_hint_result.h"
#include "utilities/images.h"

ChatInfoManageBaseController::ChatInfoManageBaseController() {
  setTitle(localized("会话信息"));
  members_ = StoreWatch({StoreWatch::of<Person>({"personState"})}, [this] { refreshSettings(); });
}

void ChatInfoManageBaseController::viewWillAppear(bool animated) {
  RowsViewController::viewWillAppear(animated);
  visibleObservations_.clear();
  visibleObservations_.push_back(
      observe(kChatInfoNoHintNotify, [this](const Notification&) { refreshSettings(); }));
}

void ChatInfoManageBaseController::viewWillDisappear(bool animated) {
  RowsViewController::viewWillDisappear(animated);
  visibleObservations_.clear();
}

bool ChatInfoManageBaseController::isNoHint() const {
  return MessageNoHint::isNoHintWithBaseChat(singleOrGroupChat);
}

RowSection ChatInfoManageBaseController::hintSection(const QString& title, const QString& note,
                                                     quint32 muteType, qint64 id) {
  const auto toggled = [this, muteType, id](bool isOn) {
    constexpr quint32 kEnd = 2;  // from the type that mutes to the one that ends it
    if (id == 0) return refreshSettings();
    // The switch slides back when the change is refused or lost.
    request_.await<NoHintResult>(CommManager::setNoHint(muteType + (isOn ? kEnd : 0), {quint32(id)}),
                                 [this](const NoHintResult&) { refreshSettings(); },
                                 {PendingRequest::Progress::kNone, [this] { refreshSettings(); }});
  };
  return {.rows = {{.title = title, .isOn = !isNoHint(), .toggled = toggled}}, .note = note};
}

Row ChatInfoManageBaseController::historyRow() {
  return {.title = localized("查看聊天记录"),
          .action = [this] { router::openChatLog(singleOrGroupChat, chatViewController.lock()); }};
}

Row ChatInfoManageBaseController::backgroundRow(CustomGroup* customGroup) {
  return {.title = localized("设置聊天背景"),
          .action = [this, customGroup] { router::openChatBackground(singleOrGroupChat, customGroup); }};
}

void ChatInfoManageBaseController::showExitButton(const QString& title, std::function<void()> action) {
  TableView& table = *tableView();
  const auto footer = std::make_shared<View>(QRectF(0, 0, table.width(), 60));
  if (!title.isNull()) {
    const auto button = std::make_shared<Button>(QRectF(10, 20, table.width() - 20, 40));
    button->setTitle(title);
    button->setTitleColor(Qt::white);
    button->setBackgroundImage(images::imageWithColor(rgb(243, 71, 59), 2, button->bounds().size()));
    button->addAction(ControlEvent::kTouchUpInside, [screen = weak(this), action](Control&) {
      if (const auto alive = screen.lock()) action();
    });
    footer->addSubview(button);
  }
  table.setTableFooterView(footer);
}
