#include "chat/conversations/message_top_overlay.h"

#include "api/router.h"
#include "api/shell_screen.h"
#include "api/singleton_object.h"
#include "chat/conversations/office.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/view_controller.h"
#include "store/account_test.h"
#include "support/screen_driver.h"

namespace {

struct OpenChat : ViewController, ShellScreen {
  BaseChat* openConversation() const override { return chat; }
  BaseChat* chat = nullptr;
};

class NewMessageBanner : public AccountTest {
 protected:
  NewMessageBanner() {
    Accountx::currentAccount()->setPersonId(Office::kUser);
    save([](SaveContext& save) {
      Office office(save);
      auto* chen = office.person("陈思远");
      office.message(office.single(chen, "早"), chen, "到了吗");
      auto* li = office.person("李晓梅");
      auto* chat = office.single(li, "好");
      office.message(chat, li, "开会[/:KU]");
      office.message(chat, office.user, "来了");
      office.file(office.message(chat, li, "[\\INSAUDIOID:7][12]"), "amr")->setFileId(7);
      office.message(chat, li, "[\\INSPICID:8]");
      office.place(office.message(chat, li, "x"));
    });
    screen->chat = main().first<SingleChat>({"content = %@", "早"});
    SingletonObject::setCurrentController(screen);
    router::openChat.with([this](BaseChat* chat) {
      opened = chat;
      return nullptr;
    });
  }
  ~NewMessageBanner() override {
    MessageTopOverlay::clear();
    driver.advance(1);
    router::openChat.with({});
    SingletonObject::setCurrentController(nullptr);
  }
  BaseChat& message(const QString& content) {
    return *main().first<SingleChatDetail>({"content = %@", content});
  }
  void post(const QString& content) {
    MessageTopOverlay::postMessageOfBaseChat(message(content), 3);
    driver.advance(1);
  }

  ScreenDriver driver;
  std::shared_ptr<OpenChat> screen = std::make_shared<OpenChat>();
  BaseChat* opened = nullptr;
};

}  // namespace

TEST_F(NewMessageBanner, LeadsToTheConversationOfTheMessageThatShows) {
  post("到了吗");  // of the open conversation
  post("来了");    // the user's own, from another device
  EXPECT_FALSE(driver.shows("："));

  post("开会[/:KU]");
  driver.keepPicture("banner");
  driver.tapText("李晓梅：开会[表情]");
  EXPECT_EQ(opened, main().first<SingleChat>({"content = %@", "好"}));

  driver.advance(4);
  EXPECT_FALSE(driver.shows("："));
  SingletonObject::setCurrentController(std::make_shared<ViewController>());
  post("开会[/:KU]");
  EXPECT_FALSE(driver.shows("："));
}

TEST_F(NewMessageBanner, ForgetsMessagesThatNeverShowed) {
  const auto* other = screen->chat;
  post("开会[/:KU]");
  post("开会[/:KU]");  // shows already, so it is skipped
  screen->chat = main().first<SingleChat>({"content = %@", "好"});
  post("到了吗");
  driver.tapText("陈思远：到了吗");
  EXPECT_EQ(opened, other);
}

TEST_F(NewMessageBanner, SaysInShortWhatAMessageHolds) {
  const std::pair<const char*, const char*> cases[] = {
      {"[\\INSAUDIOID:7][12]", "李晓梅：[语音]"},
      {"[\\INSPICID:8]", "李晓梅：[\\INSPICID:8]"},  // without its file
      {"x", "李晓梅：[位置]"},
  };
  for (const auto& [content, text] : cases) {
    EXPECT_EQ(MessageTopOverlay::getMessageFromBase(message(content)), text);
  }
}
