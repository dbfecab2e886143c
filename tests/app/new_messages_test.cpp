#include "app/app_test.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/text/label.h"

#include <cmath>

namespace {

class NewMessages : public AppTest {
 protected:
  void send(const QString& from, const QString& text) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf("linyue")};
    message.context = text;
    message.countFields();
    service.im.chat().sendText(idOf(from), message);
    phone.advance(1);
  }
  QStringList names() {
    QStringList names;
    const auto list = std::dynamic_pointer_cast<TableViewController>(main()->selectedViewController());
    for (const auto& cell : list->tableView()->visibleCells()) names << cell->textLabel()->text();
    return names;
  }
};

}  // namespace

TEST_F(NewMessages, BringTheirConversationToTheTopOfTheList) {
  signIn("linyue");
  ASSERT_TRUE(main());
  phone.advance(2);
  send("suqing", "早上好");
  send("chenmo", "会议改到下午了[/:KU]");
  EXPECT_EQ(names().mid(0, 2), QStringList({"陈默", "苏晴"}));
  const QString time = phone.clock.now().toString("HH:mm");
  send("suqing", "在吗");
  EXPECT_EQ(names().mid(0, 2), QStringList({"苏晴", "陈默"}));
  for (const QString& text : {QString("在吗"), QString("2"), time})
    EXPECT_TRUE(phone.shows(text)) << text.toStdString();
  phone.keepPicture("conversations-arrived");
}

// After a long absence, far away from the server.
TEST_F(NewMessages, AreThereWhileMissedOnesGoOnComing) {
  for (int i = 0; i < 400; ++i) {
    BaseChatSendVo message;
    message.type = 2;
    message.recverIds = {idOf("gaofei"), 1000 + quint32(i % 20), idOf("gaofei"), idOf("linyue")};
    message.context = QString("第 %1 条").arg(i);
    service.im.chat().sendText(idOf("gaofei"), message);
  }
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.03}; };
  signIn("linyue");
  phone.advance(12);
  ASSERT_TRUE(main());
  send("suqing", "在吗");
  phone.advance(2);
  EXPECT_EQ(names().first(), "苏晴");
  EXPECT_TRUE(phone.shows("接收中..."));
  phone.advance(30);
  EXPECT_FALSE(phone.shows("接收中..."));
  EXPECT_EQ(names().first(), "苏晴");
  network.fate = nullptr;
}

TEST_F(NewMessages, StandUnderTheNameThatTheirWriterHasByNow) {
  signIn("linyue");
  phone.advance(2);
  send("suqing", "早上好");
  // Both changes within a second: what the server tells of the user's rights is then nothing new the second
  // time, and the list has only the names to go by.
  phone.advance(1 - std::fmod(phone.clock.since1970(), 1));
  for (const auto& [account, name] : {std::pair("chenmo", "陈墨"), {"suqing", "苏清"}}) {
    Organisation::Person person = *service.organisation.personWithId(idOf(account));
    person.name = name;
    service.im.directory().change(person);
    phone.advance(0.4);
  }
  EXPECT_EQ(names().first(), "苏清");
}
