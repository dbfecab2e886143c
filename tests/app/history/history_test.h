#pragma once

#include "app/groups/groups_test.h"
#include "chat/conversations/row_texts.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/objects/object_context.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "transfer/records/attach_info_vo.h"

#include <QScopedValueRollback>

// The whole program with 张伟 signed in, and what he has in his store.
class HistoryTest : public GroupsTest {
 protected:
  void enter(const QString& user = "zhangwei") {
    signIn(user);
    phone.advance(3);
  }
  // The user writes from the conversation list, and comes back to it.
  void answer(const QString& conversation, const QString& text) {
    tap(conversation);
    top<ChatViewController>()->sendText(text, {});
    phone.advance(1);
    goHome();
  }
  // Somebody without a client writes to a person.
  void sendFrom(const QString& from, const QString& text, const QString& to = "zhangwei",
                const QList<AttachInfoVo>& files = {}) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf(to)};
    message.context = text;
    message.files = files;
    service.im.chat().sendText(idOf(from), message);
  }
  void say(const QString& from, const QString& text, const QString& to = "zhangwei",
           const QList<AttachInfoVo>& files = {}) {
    sendFrom(from, text, to, files);
    phone.advance(0.35);  // until its row stands
  }
  static ObjectContext& rows() { return accountStore().main(); }
  static SingleChat* chatWith(const QString& name) {
    return rows().first<SingleChat>({"partners contains %@", named(name)});
  }
  static int messagesWith(const QString& name) {
    return rows().count<SingleChatDetail>({"singleChat = %@", chatWith(name)});
  }
  // As the lists of stored conversations call the person.
  static QString withRemark(const QString& name) { return row_texts::nameWithRemark(named(name)); }
  void goHome() {
    stack()->popToRootViewControllerAnimated(false);
    phone.advance(0.7);
  }
  void swipeAndDelete(const QString& text) {
    ASSERT_TRUE(phone.viewShowing(text)) << shown();
    const double y = ScreenDriver::middleOf(*phone.viewShowing(text)).y();
    phone.drag({260, y}, {140, y});
    phone.advance(0.5);
    phone.tap({290, y});
    phone.advance(1);
  }
  void chooseFromMenu(const QString& text, const QString& command) {
    ASSERT_TRUE(phone.viewShowing(text)) << shown();
    phone.longPress(ScreenDriver::middleOf(*phone.viewShowing(text)));
    phone.advance(0.4);
    tap(command);
  }

 private:
  const QScopedValueRollback<double> silence_{service.colleague.thinkingTime, 1e9};
};
