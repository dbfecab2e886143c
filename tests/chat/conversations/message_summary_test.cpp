#include "chat/conversations/message_summary.h"

#include "chat/conversations/office.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"

namespace {

class Summary : public AccountTest {
 protected:
  Summary() { Accountx::currentAccount()->setPersonId(Office::kUser); }

  // The summaries of all rows, the newest first. "#" is a picture, "*" an emoticon.
  QStringList summaries(const std::function<void(Office&)>& fill, bool showsSender = true) {
    save([&](SaveContext& save) {
      save.removeAll(save.find<RecentChat>());
      Office office(save);
      fill(office);
    });
    QStringList texts;
    for (const auto* row : main().find<RecentChat>({}, Sort::descending("lastUpdateTime"))) {
      const auto summary = MessageSummary::withRecentChat(*row, showsSender, Font::system(14));
      QString text = summary.text.string();
      for (const auto& emoticon : summary.emoticons) text[emoticon.position] = '*';
      texts << text.replace(QChar::ObjectReplacementCharacter, '#');
    }
    return texts;
  }
};

}  // namespace

TEST_F(Summary, SaysWhoWroteWhatInOneLine) {
  const QStringList texts = summaries([](Office& office) {
    auto* chen = office.person("陈思远");
    auto* li = office.person("李晓梅");
    office.single(chen, "\n  第一行\n第二行[/:KU][/:NOSUCH]");
    office.group(chen, {chen, li}, li, "到了");
    office.group(chen, {chen, li}, office.user, "马上");
    auto* mentioned = office.publicGroup("班车", {chen, li}, li, "[\\INSPICID:5]");
    mentioned->setStyle(kAtMeFlag);
    office.file(mentioned, "png");
    office.file(office.single(li, "[\\INSAUDIOID:7][12]"), "amr");
    office.file(office.group(chen, {chen}, chen, ""), "file");
    office.file(office.single(li, ""), "video");
    office.publicGroup("长", {li}, li, QString(100, u'长'));
    office.publicGroup("切", {li}, li, QString(60, u'切') + "😀😀");
  });
  EXPECT_EQ(texts, QStringList({"第一行 第二行*[/:NOSUCH]", "李晓梅：到了", "马上", "[有人@我]李晓梅：#", "#",
                                "陈思远：[文件]", "[视频]", "李晓梅：" + QString(61, u'长'),
                                "李晓梅：" + QString(60, u'切')}));
}

TEST_F(Summary, OfAPlaceNamesNobody) {
  const QStringList texts = summaries([](Office& office) {
    auto* li = office.person("李晓梅");
    office.place(office.group(li, {li}, li, "x"));
  });
  EXPECT_EQ(texts, QStringList{"地理位置"});
}

TEST_F(Summary, OfCallsTellsHowTheyEnded) {
  struct Case {
    bool isOwn;
    int type, status;
    const char* withName;
    const char* alone;
  };
  const Case cases[] = {
      {false, 0, 0, "赵磊：#未接来电", "#未接来电"},
      {false, 0, 2, "赵磊：#已拒绝", "#已拒绝"},
      {true, 1, 2, "赵磊：#[视频]对方已拒绝", "#[视频]对方已拒绝"},
      {true, 0, 3, "赵磊：#已取消", "#已取消"},
      {true, 0, 0, "赵磊：#无应答", "#无应答"},
      {false, 1, 1, "赵磊：#[视频]通话中", "#[视频]通话中"},
  };
  for (const Case& c : cases) {
    for (const bool showsSender : {true, false}) {
      const auto texts = summaries(
          [&c](Office& office) {
            auto* zhao = office.person("赵磊");
            office.call(office.single(zhao, ""), c.isOwn ? office.user : zhao, c.type, c.status);
          },
          showsSender);
      EXPECT_EQ(texts.last(), showsSender ? c.withName : c.alone) << c.status;
    }
  }
}

TEST_F(Summary, OfAStoredCallHasWordsOfItsOwn) {
  const struct {
    bool isOwn;
    int status;
    const char* text;
  } cases[] = {{false, 0, "#未接来电"}, {false, 1, "#通话中"},    {false, 2, "#已取消来电"},
               {true, 0, "#无人应答"},  {true, 3, "#已取消呼叫"}, {true, 4, "#通话时间0秒"}};
  for (const auto& c : cases) {
    summaries([&c](Office& office) {
      auto* zhao = office.person("赵磊");
      office.call(office.single(zhao, ""), c.isOwn ? office.user : zhao, 0, c.status);
    });
    const auto* call = main().first<SingleChatDetail>({}, "logTime:NO");
    QString text = MessageSummary::withConversation(*call, Font::system(14)).text.string();
    EXPECT_EQ(text.replace(QChar::ObjectReplacementCharacter, '#'), c.text);
    save([](SaveContext& save) { save.removeAll(save.find<SingleChatDetail>()); });
  }
}

TEST_F(Summary, OfNoticesIsATextOfTheirs) {
  const QStringList texts = summaries([](Office& office) {
    office.item<BroadCast>([](BroadCast& item) { item.setContent("\n\n" + QString(151, u'x')); });
    office.item<SysChat>([](SysChat& item) { item.setSubject("密码"); });
    office.item<OAMsg>([](OAMsg& item) { item.setSubject("审批"); });
    office.item<Affiche>([](Affiche& item) { item.setTitle("放假"); });
    auto* li = office.person("李晓梅");
    office.publicGroup("围棋社", {li}, li, "")->setChatId(40);
    office.item<ValidationChatDetail>([li](ValidationChatDetail& item) {
      item.setValidationType(102);
      item.setGroupsid(40);
      item.setSender(li);
    });
  });
  EXPECT_EQ(texts,
            QStringList({QString(150, u'x'), "密码", "审批", "放假", "李晓梅：", "李晓梅申请加入群 围棋社"}));
}
