#include "app/notices/notices_test.h"
#include "notices/team/ad_message_data_source.h"
#include "notices/team/ad_message_view_controller.h"
#include "notices/web/qxr_web_view_controller2.h"
#include "platform/objects/save_context.h"
#include "store/items/service_msg.h"
#include "store/records/items/yw_team_msg_sync.h"

namespace {

class TeamMessages : public NoticesTest {
 protected:
  // All in one second.
  void receive(quint32 first, quint32 last, const QString& summary = "摘要") {
    YWTeamMsgSync list;
    for (quint32 sid = first; sid <= last; ++sid) {
      list.ywTeamMsgLists.append({.updatetime = now,
                                  .sid = sid,
                                  .content = QString("第%1篇").arg(sid),
                                  .summary = summary,
                                  .url = "127.0.0.1:1/a"});
    }
    list.setCmd(256);
    list.countFields();
    service.im.push({own}, list);
    phone.advance(1);
  }
  QList<qint64> shown() const {
    QList<qint64> sids;
    for (const ServiceMsg* article : on<AdMessageViewController>()->dataSource().chatArray())
      sids.append(article->sid());
    return sids;
  }
  static QList<qint64> from(int first, int last) {
    QList<qint64> sids(last - first + 1);
    std::iota(sids.begin(), sids.end(), first);
    return sids;
  }
  void pull() {
    on<AdMessageViewController>()->tableView().setContentOffset({0, 0});
    phone.drag({160, 150}, {160, 300});
    phone.advance(2);
  }

  const quint32 now = ServerTime::now();
};

}  // namespace

TEST_F(TeamMessages, NoneIsLostBetweenThePagesAndNewOnesKeepComing) {
  receive(1, 25);
  EXPECT_EQ(listed(kRecentService)->unReadNum(), 25);
  go({"YW团队"});
  EXPECT_EQ(listed(kRecentService)->unReadNum(), 0);
  EXPECT_EQ(shown(), from(16, 25));
  EXPECT_TRUE(phone.shows("第25篇"));
  receive(26, 28);
  pull();
  EXPECT_EQ(shown(), from(6, 28));
  pull();
  pull();
  receive(29, 29, " ");
  EXPECT_EQ(shown(), from(1, 29));
  EXPECT_FALSE(phone.shows("第29篇")) << "it takes nobody away from older ones";
  accountStore().save(
      [](SaveContext& save) { save.removeAll(save.find<ServiceMsg>("sid > 1 and sid < 29")); });
  phone.advance(1);

  for (const auto& [card, title] : {std::pair{"第1篇", "摘要"}, {"第29篇", "127.0.0.1:1/a"}}) {
    go({card});
    ASSERT_TRUE(on<QXRWebViewController2>());
    EXPECT_EQ(top()->title(), title);
    EXPECT_EQ(on<QXRWebViewController2>()->isShowTitle, title != QString("摘要"));
    back();
  }

  std::make_shared<AdMessageViewController>()->showBottomLoadingView();  // before it has been opened
  auto& screen = *on<AdMessageViewController>();
  for (int i = 0; i < 2; ++i) screen.showBottomLoadingView();
  screen.hideBottomLoadingView();
  EXPECT_TRUE(phone.shows("信息收取中")) << "somebody still wants it";
  for (int i = 0; i < 2; ++i) screen.hideBottomLoadingView();
  EXPECT_FALSE(phone.shows("信息收取中"));
  screen.showBottomLoadingView();
  EXPECT_TRUE(phone.shows("信息收取中"));
  screen.hideBottomLoadingView();
  back();
  EXPECT_EQ(listed(kRecentService)->unReadNum(), 0);
}
