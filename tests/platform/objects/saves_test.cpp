#include "platform/objects/database.h"
#include "store_fixture.h"

using Saves = StoreFixture;

TEST_F(Saves, KeepEveryTypeAndLinkAcrossARestart) {
  ObjectId id;
  store.save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setName(QStringLiteral("王 \U0001F600"));
    auto* message = save.create<Message>();
    message->setSender(person);
    message->setLogTime(700000000.25);
    message->setPartners({person});
    EXPECT_EQ(message->type(), -1);
    EXPECT_EQ(person->joinChats(), QList<Chat*>{message}) << "the way back follows at once";
    id = message->objectID();
  });
  auto* message = store.main().object<Message>(id);
  ASSERT_TRUE(message);
  EXPECT_EQ(message->sender()->name(), QStringLiteral("王 \U0001F600"));
  EXPECT_TRUE(message->content().isNull());
  reopen();
  EXPECT_TRUE(message->isGone());
  EXPECT_EQ(message->sender(), nullptr);
  EXPECT_EQ(store.main().object(id), nullptr) << "an id of an earlier opening";
  auto* again = store.main().first<Message>();
  ASSERT_TRUE(again);
  EXPECT_EQ(again->logTime(), 700000000.25);
  EXPECT_EQ(again->type(), -1);
  EXPECT_EQ(again->partners().size(), 1);
  EXPECT_EQ(again->sender(), again->partners().first());
}
