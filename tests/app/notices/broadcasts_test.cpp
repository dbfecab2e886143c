#include "api/router.h"
#include "app/notices/notices_test.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "notices/broadcasts/broad_cast_detail_controller.h"
#include "notices/broadcasts/broad_cast_send_controller.h"
#include "platform/device/web/web_view.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/navigation_item.h"
#include "store/items/broad_cast.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace {

class Broadcasts : public NoticesTest {
 protected:
  static QList<Person*> colleagues(int count) {
    return store().find<Person>(
        {"personId != %lld and personId < 100000", Accountx::currentAccount()->personId()}, "personId:YES",
        count);
  }
  void isolate(const QList<Person*>& persons) {
    accountStore().save([&](SaveContext& save) {
      for (Person* person : persons) save.take(person)->setPersonState(kStateNoChat);
    });
  }
  BroadCastSendController& compose() {
    router::openNewBroadcast();
    phone.advance(1);
    return *on<BroadCastSendController>();
  }
  void expectRefusal(const QString& words) {
    phone.tapText("发送");
    phone.advance(0.5);
    EXPECT_TRUE(phone.shows(words)) << phone.texts().join('|').toStdString();
    if (phone.shows("确定")) go({"确定"});
    phone.advance(3);
    EXPECT_EQ(store().count<BroadCast>(), 0);
  }
};

}  // namespace

TEST_F(Broadcasts, NothingIsStoredWhileSomethingStandsAgainstIt) {
  BroadCastSendController& screen = compose();
  expectRefusal("请添加接收人");
  phone.tap({285, 104});
  phone.advance(1);
  EXPECT_EQ(top()->title(), "选择联系人");
  back();
  screen.setPartnerArray(colleagues(25));
  phone.tap({150, 104});
  phone.advance(1);
  EXPECT_EQ(top()->title(), "接收人列表");
  back();
  phone.tap({285, 104});
  phone.advance(1);
  EXPECT_TRUE(phone.shows("确定(25)")) << "who is chosen stays so";
  back();
  expectRefusal("请输入广播内容");
  screen.contentTextView().setText(" ");
  isolate(colleagues(25));
  expectRefusal(colleagues(20).last()->name() + "...等25人,");
  isolate({Accountx::currentAccount()->person()});
  expectRefusal("您的发送消息功能被禁用");
  setNetwork(false);
  expectRefusal("当前网络不可用");
  EXPECT_EQ(screen.contentTextView().text(), " ");
}

TEST_F(Broadcasts, ItGoesToAllAndTheIsolatedAreNamedInANoticeOfItsOwn) {
  compose().setPartnerArray(colleagues(5));
  isolate(colleagues(3));
  phone.type("明早九点开会");
  phone.keepPicture("broadcast-new");
  go({"发送"});
  EXPECT_FALSE(on<BroadCastSendController>());
  ASSERT_EQ(sent(17).size(), 1);
  EXPECT_TRUE(sent(17)[0].contains("\n明早九点开会"));
  for (const Person* person : colleagues(5))
    EXPECT_TRUE(sent(17)[0].contains(QByteArray::number(person->personId())));
  BaseChat* outgoing = listed(kRecentBroadCast)->chat();
  EXPECT_EQ(outgoing->content(), "明早九点开会");
  EXPECT_EQ(outgoing->state(), 17);
  const auto* notice = store().first<RecentChat>("type = 3 and level = 1 and unReadNum = 1");
  ASSERT_TRUE(notice);
  EXPECT_TRUE(notice->chat()->content().endsWith(
      colleagues(3).last()->name() +
      ",如有疑问，请联系管理员！\n\n----- 原消息 -----\n\n明早九点开会\n----------"));
  phone.advance(4);
  open<BroadCastDetailController>(outgoing);
  EXPECT_TRUE(top()->navigationItem()->rightItems().empty());
}

TEST_F(Broadcasts, OneThatHasNeverLeftIsMarkedWhereverItIsShown) {
  lost = {17};
  compose().setPartnerArray(colleagues(2));
  phone.type("明早九点开会");
  go({"发送"});
  EXPECT_FALSE(phone.shows("发送失败"));
  phone.advance(60);
  lost.clear();
  phone.advance(60);
  const auto expectMark = [this](const char* name) {
    EXPECT_TRUE(phone.shows("发送失败")) << name << ": " << phone.texts().join('|').toStdString();
    phone.keepPicture(name);
  };
  expectMark("broadcast-failed-conversation");
  go({"广播消息"});
  expectMark("broadcast-failed-row");
  EXPECT_TRUE(phone.shows("(2人)"));
  go({"明早九点开会"});
  expectMark("broadcast-failed");
}

TEST_F(Broadcasts, FiguresOfAPastedTableStandApart) {
  const QString row = "内科\t8\t80\t800\t0.12\t1,000\t95%";
  BaseChatSendVo broadcast;
  broadcast.type = 3;
  broadcast.recverIds = {own};
  broadcast.context = QString::number(own) + '\n' + row + "\n0\t" + row;
  service.im.chat().sendText(idOf("malong"), broadcast);
  phone.advance(5);
  WebView& page = open<BroadCastDetailController>(store().first<BroadCast>()).contentTextView();
  const QString narrowest = R"((() => {
    const cells = [], range = document.createRange();
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      for (const {0: cell, index} of texts.currentNode.data.matchAll(/[^\t\n]+/g)) {
        range.setStart(texts.currentNode, index);
        range.setEnd(texts.currentNode, index + cell.length);
        cells.push(range.getBoundingClientRect());
      }
    }
    return Math.min(...cells.slice(1).map((cell, i) => cell.top == cells[i].top ? cell.left - cells[i].right : 99));
  })())";
  EXPECT_GT(valueOf(page, narrowest).toDouble(), 4);
  EXPECT_EQ(valueOf(page, "document.body.innerText"), row + "\n0\t" + row);
  keepPicture(page, "broadcast-table");
  EXPECT_TRUE(copiesAll(page, "p", row + "\n0\t" + row));
  EXPECT_FALSE(QGuiApplication::clipboard()->mimeData()->hasHtml()) << "spreadsheets would find no columns";
}

TEST_F(Broadcasts, OneIsShownAsTypedWithTheSearchedWordsMarkedAndItsAnswerQuotesIt) {
  // Other clients may end a line in two characters.
  const QString old = QString("\n旧的").repeated(30);
  const QString text = "通知\n<p>Pump & amp</p><script>x</script>\n\n----- 原消息 -----" + old;
  BaseChatSendVo broadcast;
  broadcast.type = 3;
  broadcast.recverIds = {own};
  broadcast.context = QString::number(own) + '\n' + QString(text).replace("通知\n", "通知\r\n");
  service.im.chat().sendText(idOf("malong"), broadcast);
  phone.advance(5);
  auto* received = store().first<BroadCast>();
  ASSERT_TRUE(received);
  for (const auto& [words, marked] :
       {std::pair{"p", "p,P,p,p,p,p,p"}, {"&", "&"}, {"amp", "amp"}, {"</p>", "</p>"}, {"", ""}}) {
    router::openFoundBroadcast(received, words);
    phone.advance(1);
    WebView& page = on<BroadCastDetailController>()->contentTextView();
    EXPECT_EQ(valueOf(page, "[...document.querySelectorAll('p')].map(p => p.textContent).join('\\n')"), text);
    EXPECT_EQ(valueOf(page, "[...document.querySelectorAll('b')].map(b => b.textContent).join()"), marked);
    keepPicture(page, QString("broadcast-%1").arg(strlen(marked)));
    if (*words) back();
  }
  EXPECT_EQ(received->unReadNum(), 0);
  go({"马龙"});
  EXPECT_EQ(top()->className(), "ContactInfoViewController");
  back();
  go({"回复"});
  EXPECT_EQ(on<BroadCastSendController>()->contentTextView().contentOffset().y(), 0) << "the quote is long";
  phone.type("收到");
  phone.keepPicture("broadcast-answer");
  go({"发送"});
  EXPECT_TRUE(on<BroadCastDetailController>());
  const BaseChat* answer = listed(kRecentBroadCast)->chat();
  EXPECT_EQ(answer->partners(), QList<Person*>{received->sender()});
  EXPECT_TRUE(answer->content().startsWith("收到\n\n\n\n\n----- 原消息 -----\n发件人：马龙\n发送时间：20"));
  EXPECT_TRUE(answer->content().endsWith("</script>\n\n----------\n\n----- 原消息 -----" + old));
  back();
  go({"更多", "消息管理", "广播消息"});
  EXPECT_TRUE(phone.shows("马龙(1人)")) << phone.texts().join('|').toStdString();
}
