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
