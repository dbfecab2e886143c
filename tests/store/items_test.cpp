#include "platform/objects/save_context.h"
#include "protocol/codec/messagex.h"
#include "store/items/oa_msg.h"
#include "store/received_test.h"
#include "support/wire.h"

namespace {

using namespace wire;

class OfficeNotice : public ReceivedTest {
 protected:
  static bool store(const QByteArray& body) {
    const auto record = std::dynamic_pointer_cast<StoredRecord>(DataHandleFactory::dataHandleWithPacket(
        Messagex::messageWithCMD(126).toData() + body, kWServerContext));
    bool isStored = false;
    if (record) accountStore().save([&](SaveContext& save) { isStored = record->persistentInContext(save); });
    return isStored;
  }
};

TEST_F(OfficeNotice, IsStoredOnceAsAnUnreadItemWithItsRow) {
  // The lengths decide nothing.
  const QByteArray body = bytes(LL{77}, kTime, 5u, 1u, Ended{"报销系统"}, 10u, Ended{"a@b"}, 0u,
                                Ended{"赵雪梅"}, 99u, Ended{"请审批"}, 3u, Ended{"<b>差旅费</b>"});
  ASSERT_TRUE(store(body));
  EXPECT_FALSE(store(body));
  const OAMsg* notice = main().first<OAMsg>();
  EXPECT_EQ((QStringList{notice->sysName(), notice->name(), notice->subject(), notice->content()}),
            (QStringList{"报销系统", "赵雪梅", "请审批", "<b>差旅费</b>"}));
  EXPECT_EQ(notice->logTime(), kLogTime);
  EXPECT_EQ(notice->state(), 17);
  EXPECT_EQ(notice->recentChat()->type(), 11);
  EXPECT_EQ(notice->recentChat()->unReadNum(), 1);
}

TEST_F(OfficeNotice, MakesDoWithABrokenSubjectAnEarlyTimeAndNoLastZero) {
  ASSERT_TRUE(store(bytes(LL{78}, 1000u, 0u, 0u, Ended{""}, 0u, Ended{""}, 0u, Ended{""}, 2u) +
                    QByteArray("\xff\xfe", 3) + bytes(4u) + "body"));
  const OAMsg* notice = main().first<OAMsg>();
  EXPECT_EQ(notice->subject(), "无标题");
  EXPECT_EQ(notice->content(), "body");
  EXPECT_EQ(notice->logTime(), 0);
}

}  // namespace
