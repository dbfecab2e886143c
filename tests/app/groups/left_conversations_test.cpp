#include "api/requests/comm_manager.h"
#include "app/groups/groups_test.h"
#include "chat/history/history_view_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"

namespace {

// Those who are out of a conversation, and still find a way to it.
class LeftConversations : public GroupsTest {};

TEST_F(LeftConversations, AreReadAndNotWrittenTo) {
  service.im.groups().create("值班", {}, idOf("malong"), {idOf("dengkai")});
  signIn("dengkai");
  auto* group = accountStore().main().first<PublicGroupChat>({"name = %@", QString("值班")});
  ObjectId several;
  accountStore().save([&](SaveContext& save) {
    auto* chat = save.create<GroupChat>();
    chat->setChatId(4711);
    chat->addPartners(save.take(named("马龙")));
    chat->addPartners(save.take(named("高飞")));
    several = chat->objectID();
  });
  const std::pair<BaseChat*, std::function<void()>> cases[] = {
      {group,
       [&] {
         CommManager::deleteMemberFromPublicGroup(quint32(group->chatId()),
                                                  {Accountx::currentAccount()->person()}, {}, {});
       }},
      {accountStore().main().object<GroupChat>(several), [&] {
         accountStore().save([&](SaveContext& save) { save.object<GroupChat>(several)->setExit(true); });
       }}};
  for (const auto& [chat, leave] : cases) {
    SCOPED_TRACE(chat == group ? "public group" : "several");
    open(router::openChat.make(chat));
    ASSERT_TRUE(top<ChatViewController>());
    phone.tap({150, 540});
    phone.type("大家好");
    phone.key(Qt::Key_Return);
    phone.advance(1);
    leave();
    phone.advance(1);

    const int stored = accountStore().main().count<BaseChat>();
    phone.type("还有人吗");
    phone.key(Qt::Key_Return);
    phone.advance(1);
    EXPECT_SHOWS("您已退出本会话");
    tap("确定");
    EXPECT_EQ(accountStore().main().count<BaseChat>(), stored);
    stack()->popToRootViewControllerAnimated(false);
    router::openChat(chat);
    phone.advance(1);
    EXPECT_TRUE(top<HistoryViewController>()) << top()->className().toStdString();
    EXPECT_SHOWS("大家好");
    stack()->popToRootViewControllerAnimated(false);
    router::forwardText("明天的安排");
    phone.advance(1);
    EXPECT_SHOWS("您还没有会话");
    stack()->popToRootViewControllerAnimated(false);
  }
}

}  // namespace
