#include "app/chat/chat_room.h"
#include "platform/device/desktop.h"
#include "platform/device/web/web_view.h"
#include "platform/objects/save_context.h"
#include "store/items/sys_chat.h"
#include "support/built_program.h"

using SystemMessage = ChatRoom;

TEST_F(SystemMessage, IsReadRunsNoScriptAndItsLinksLeadOutside) {
  accountStore().save([](SaveContext& save) {
    auto* message = save.create<SysChat>();
    message->setSubject("停机维护");
    message->setUnReadNum(1);
    message->setHtmlContent(
        "<title>安静</title><script>document.title = '脚本'</script>"
        "<a style='display:block;height:300px' href='https://yunshan.example/plan'>周六凌晨升级服务器</a>");
  });
  auto* message = accountStore().main().first<SysChat>({"subject = %@", "停机维护"});
  router::openSystemMessage(message);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("主题：") && phone.shows("停机维护") && phone.shows("2001-01-01"));
  EXPECT_EQ(message->unReadNum(), 0);
  const WebView& page = *partOf<WebView>(*stack()->topViewController()->view());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !page.isLoading(); }));
  EXPECT_EQ(page.title(), "安静");

  QString opened;
  desktop::setUrlOpener([&](const QString& url) { return !(opened = url).isEmpty(); });
  EXPECT_TRUE(BuiltProgram::waitUntil([&] {
    phone.tap({100, 250});
    phone.advance(0.5);
    return !opened.isEmpty();
  }));
  desktop::setUrlOpener({});
  EXPECT_EQ(opened, "https://yunshan.example/plan");
}
