#include "store/account/account_model.h"

#include "directory/person.h"
#include "platform/objects/database.h"
#include "platform/objects/object_store.h"
#include "platform/objects/save_context.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat_detail.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

TEST(AccountModel, KeepsConversationsWhereRawStatementsLookForThem) {
  QTemporaryDir folder;
  ObjectStore store(accountModel());
  QString error;
  ASSERT_TRUE(store.open(folder.filePath("a.sqlite"), &error)) << error.toStdString();
  store.save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    auto* person = save.create<Person>();
    group->setPartners({person});
    group->setCreater(person);
    save.create<SingleChatDetail>();
  });
  auto* person = store.main().first<Person>();
  EXPECT_EQ(person->createdPChats().size(), 1);
  EXPECT_EQ(store.main().first<SingleChatDetail>()->usbLink(), -1);
  Database file;
  ASSERT_TRUE(file.open(store.path(), false));
  auto rows = file.query(
      "SELECT Z_NAME FROM Z_PRIMARYKEY JOIN ZBASECHAT USING (Z_ENT) JOIN Z_1PARTNERS ON Z_1JOINCHATS = Z_PK");
  ASSERT_TRUE(rows.next());
  EXPECT_EQ(rows.text(0), "PublicGroupChat");
}
