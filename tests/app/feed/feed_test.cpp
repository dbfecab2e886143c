#include "api/account_events.h"
#include "api/request_log.h"
#include "api/router.h"
#include "api/services/advertising/ad_service.h"
#include "api/singleton_object.h"
#include "app/app_test.h"
#include "chat/input/emoticons/emotion_list_view.h"
#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "feed/comments/circle_input_bar.h"
#include "feed/compose/circle_send_action_bar.h"
#include "feed/compose/circle_send_display_bar.h"
#include "feed/compose/images_display_view.h"
#include "feed/detail/circle_detail_action_bar.h"
#include "feed/detail/circle_detail_cell.h"
#include "feed/detail/circle_zan_cell.h"
#include "feed/lists/cover_view.h"
#include "feed/rows/post_taps.h"
#include "feed/timeline/circle_cell.h"
#include "feed/timeline/circle_view_controller.h"
#include "feed/timeline/refresh_mark.h"
#include "platform/base/reachability.h"
#include "platform/base/site_settings.h"
#include "platform/device/position/position.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/window_stack.h"
#include "service/feed/feed_history.h"
#include "service/feed/scenery.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/message_no_hint.h"
#include "store/feed/cover_service.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/dong_tai_comment.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/dongtai_cover.h"
#include "store/feed/feed_notices.h"
#include "store/feed/message_list.h"
#include "store/feed/records/dongtai_message_list_select.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "support/full_disk.h"
#include "support/print_qt.h"
#include "support/silent_drive.h"
#include "support/test_photo_library.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <gmock/gmock.h>

#include <QScopedValueRollback>
#include <random>

using testing::ElementsAre;

namespace {

// The whole program at its feed's tab. The service outlives a test, so each removes its posts.
class Feed : public AppTest {
 protected:
  ~Feed() override {
    network.fate = nullptr;
    desk.refusal.reset();
    desk.didPost = nullptr;
    service.attachments.setFaults({});
    for (const DongTai* post : accountStore().main().find<DongTai>()) desk.removePost(quint32(post->sId()));
    phone.advance(1);
  }

  void open(const QString& person) {
    signIn(person);
    phone.advance(2);
    phone.tapText("同事圈");
    phone.advance(1);
  }
  quint32 post(const QString& author, const QString& text) {
    const quint32 id = desk.post({.authorId = idOf(author), .content = text});
    phone.advance(0.1);
    return id;
  }
  // And forwarded by 苏晴. The id is that of the first.
  quint32 postForwarded(const QString& text) {
    const quint32 original = post("chenmo", text);
    desk.post({.authorId = idOf("suqing"),
               .content = "看看",
               .source_contactid = idOf("chenmo"),
               .source_sid = original});
    phone.advance(1);
    return original;
  }
  // 田园 has looked at the notice of one comment on his post, and not at that of another.
  quint32 postWithOldAndNewNotice() {
    open("tianyuan");
    const quint32 id = post("tianyuan", "我的");
    desk.comment(id, idOf("chenmo"), {.content = "旧评论"});
    phone.advance(1);
    tapAt(kNotices);
    back();
    desk.comment(id, idOf("suqing"), {.content = "新评论"});
    phone.advance(1);
    return id;
  }

  template <class Wanted>
  static void findIn(View& view, std::vector<Wanted*>& found) {
    if (view.isHidden()) return;
    if (auto* wanted = dynamic_cast<Wanted*>(&view)) found.push_back(wanted);
    for (const auto& subview : view.subviews()) findIn(*subview, found);
  }
  // The uppermost that is shown.
  template <class Wanted>
  Wanted& find() {
    std::vector<Wanted*> found;
    findIn(*AppDelegate::shareDelegate().window(), found);
    if (found.empty()) throw std::runtime_error("not among " + phone.texts().join(" | ").toStdString());
    return **std::ranges::min_element(found, {},
                                      [](const Wanted* view) { return ScreenDriver::middleOf(*view).y(); });
  }
  void tap(const QString& text) {
    phone.tapText(text);
    phone.advance(0.7);
  }
  void tap(const View& view) {
    phone.tapView(view);
    phone.advance(0.7);
  }
  void tapAt(const QPointF& point) {
    phone.tap(point);
    phone.advance(0.7);
  }
  // Of the words themselves, in a label that has more.
  QPointF placeOf(const QString& words) {
    std::vector<CircleLabel*> labels;
    findIn(*AppDelegate::shareDelegate().window(), labels);
    for (const CircleLabel* label : labels) {
      const auto start = int(label->text().indexOf(words));
      if (start < 0 || !label->model()) continue;
      const QRectF box = label->model()->layout(label->width()).rects({start, 1}).front();
      const QPointF place = label->convert(box.center() + label->linesRect().topLeft(), nullptr);
      if (place.y() > 64 && place.y() < 519) return place;
    }
    throw std::runtime_error("not among " + phone.texts().join(" | ").toStdString());
  }
  void tapWords(const QString& words) { tapAt(placeOf(words)); }
  void back() {
    main()->navigationController()->popViewControllerAnimated(true);
    phone.advance(0.7);
  }
  void send(const QString& text) {
    phone.type(text);
    phone.key(Qt::Key_Return);
    phone.advance(0.7);
  }
  // And writes on while the screen is still on its way back.
  void pickSuqing(const QString& next = {}) {
    tap("产品设计部");
    tap("苏晴");
    phone.tapText("确定(1)");
    phone.advance(0.1);
    phone.type(next);
    phone.advance(1.6);
  }
  QString topScreen() const { return main()->navigationController()->topViewController()->className(); }
  TableView& timeline() {
    return *static_cast<CircleViewController&>(*main()->selectedViewController()).tableView();
  }
  QStringList entriesOf(quint32 postId) const {
    QStringList entries;
    for (const auto& entry : desk.postWithId(postId)->dongtaiPacketComments) {
      if (entry.actionType == 0) entries << (entry.type == 1 ? "♥" : entry.content.content);
    }
    return entries;
  }
  static int filesIn(const QString& folder) {
    return int(
        QDir(Accountx::currentAccount()->absoluteFilePathWithKFolder(folder)).entryList(QDir::Files).size());
  }

  static constexpr QPointF kWrite{298, 42}, kNotices{20, 64 + 190}, kCover{160, 150};
  const SiteSettingsOverride site{{{"feedTab", "yes"}}};
  FeedDesk& desk = service.app.feed();
};

TEST_F(Feed, TheDemoShowsItsPostsPicturesPagesAndNotices) {
  tellFeedHistory(service);
  open("chenmo");
  phone.keepPicture("feed-1");
  EXPECT_TRUE(find<CustomImageView>().hasPicture());
  tap(find<CustomImageView>());
  phone.keepPicture("feed-browser");
  EXPECT_TRUE(phone.shows("1/6"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  EXPECT_EQ(timeline().numberOfRows(0), 15);
  for (int page = 2; page < 9; ++page) {
    phone.drag({25, 480}, {25, 100}, 0.1);
    phone.advance(0.3);
    phone.keepPicture(QString("feed-%1").arg(page));
  }
  EXPECT_TRUE(phone.shows("同事圈今天开通了"));
  EXPECT_EQ(main()->tabBarOffset(), 49);
  phone.drag({25, 100}, {25, 400}, 1);
  phone.advance(1);
  EXPECT_EQ(main()->tabBarOffset(), 0);
  tapAt({200, 545});  // its tab again
  phone.advance(1);

  tapWords("孙晓雨");
  phone.keepPicture("feed-person");
  EXPECT_EQ(topScreen(), "PersonCircleViewController");
  tapWords("第一次出海");
  phone.keepPicture("feed-detail");
  EXPECT_TRUE(phone.shows("孙晓雨回复欧阳若曦"));
  back();
  back();

  tapAt(kNotices);
  phone.keepPicture("feed-notices");
  EXPECT_TRUE(phone.shows("@我"));
  back();
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 0);
}

TEST_F(Feed, TheUserCommentsAnswersLikesAndTakesItAllBack) {
  open("linyue");
  const quint32 id = post("chenmo", "发布了");
  tap(*find<CircleCell>().likeBtn());
  tap(*find<CircleCell>().commentBtn());
  send("  ");
  tap(*find<CircleCell>().commentBtn());
  send(QString(257, 'x'));
  EXPECT_TRUE(phone.shows("已超过256个字符上限！"));
  phone.advance(2);
  phone.keepPicture("feed-long-comment");
  EXPECT_NEAR(find<CircleInputBar>().height(), 44 + 4 * 19.2 + 6 - 31.2, 0.1);
  phone.key(Qt::Key_A, Qt::ControlModifier);
  send("恭喜");
  desk.comment(id, idOf("suqing"), {.content = "同喜同喜"});
  phone.advance(0.1);
  tapWords("同喜同喜");
  EXPECT_TRUE(phone.shows("回复苏晴:"));
  tap(*find<CircleInputBar>().emotionButton());
  phone.keepPicture("feed-emoticons");
  EXPECT_NEAR(find<CircleCell>().convert(find<CircleCell>().bounds(), nullptr).bottom(),
              find<CircleInputBar>().convert(QPointF(), nullptr).y(), 20);
  send("谢谢");
  EXPECT_THAT(entriesOf(id), ElementsAre("♥", "恭喜", "同喜同喜", "谢谢"));
  EXPECT_TRUE(phone.shows("林悦回复苏晴:谢谢"));

  phone.rightClick(placeOf("同喜同喜"));
  phone.advance(0.5);
  tap("复制");
  EXPECT_EQ(clipboard::text(), "同喜同喜");
  tapWords("恭喜");
  tap("删除评论");
  tap(*find<CircleCell>().likeBtn());
  EXPECT_THAT(entriesOf(id), ElementsAre("同喜同喜", "谢谢"));
  EXPECT_FALSE(phone.shows("恭喜"));

  desk.refusal = 2;
  tap(*find<CircleCell>().likeBtn());
  EXPECT_TRUE(phone.shows("该动态已被删除！"));
  EXPECT_TRUE(phone.shows("暂无任何动态信息！"));
  desk.removePost(id);
}

TEST_F(Feed, TheTabBarStaysWhenItIsToldTo) {
  tellFeedHistory(service);
  open("hejing");
  auto& screen = static_cast<CircleViewController&>(*main()->selectedViewController());
  const auto readOn = [this] {
    phone.drag({25, 480}, {25, 300}, 0.3);
    phone.advance(4);
    return main()->tabBarOffset();
  };
  const auto afterComment = [this] {
    std::vector<CircleCell*> posts;
    findIn(timeline(), posts);
    tap(*(*std::ranges::find_if(posts, [](const CircleCell* post) {
           const double y = ScreenDriver::middleOf(*post->commentBtn()).y();
           return y > 64 && y < 500;
         }))->commentBtn());
    EXPECT_TRUE(phone.key(Qt::Key_Escape));
    phone.advance(1);
    return main()->tabBarOffset();
  };
  EXPECT_EQ(readOn(), 49);
  for (int i = 0; i < 2; ++i) phone.key(Qt::Key_Home);
  phone.advance(1);
  EXPECT_EQ(main()->tabBarOffset(), 0) << "at the top";
  EXPECT_EQ(readOn(), 49);
  EXPECT_EQ(afterComment(), 0);
  screen.setShouldHideTabBarOnScroll(true);
  EXPECT_EQ(readOn(), 49);
  EXPECT_EQ(afterComment(), 49);
  screen.setShouldHideTabBarOnScroll(false);
  phone.advance(1);
  EXPECT_EQ(main()->tabBarOffset(), 0);
  EXPECT_EQ(readOn(), 0);
  std::make_shared<CircleViewController>()->setShouldHideTabBarOnScroll(false);  // nobody has opened it yet
}

TEST_F(Feed, TheNextTabHasItsBarThoughTheFeedStillRolls) {
  tellFeedHistory(service);
  open("linyue");
  phone.wheel({160, 300}, {0, -300});
  phone.advance(0.1);
  phone.key(Qt::Key_Tab, Qt::ControlModifier);
  phone.advance(1);
  EXPECT_EQ(main()->tabBarOffset(), 0);
}

TEST_F(Feed, TheTabBarComesBackThoughOthersWriteMeanwhile) {
  tellFeedHistory(service);
  open("linyue");
  phone.drag({25, 480}, {25, 200}, 0.3);
  phone.advance(4);
  ASSERT_EQ(main()->tabBarOffset(), 49);
  phone.drag({25, 200}, {25, 300}, 0.2);
  post("chenmo", "来了");
  EXPECT_EQ(main()->tabBarOffset(), 0);
}

TEST_F(Feed, ACommentGoesOnInSightOnceSomebodyIsMentioned) {
  open("linyue");
  post("chenmo", "发布了");
  tap(*find<CircleCell>().commentBtn());
  tap(*find<CircleInputBar>().atButton());
  pickSuqing();
  EXPECT_EQ(main()->tabBarOffset(), 49);
  send("恭喜");
  EXPECT_EQ(main()->tabBarOffset(), 0);
}

TEST_F(Feed, ACommentKeepsToTheLengthAndTheMentionsOfItsBar) {
  open("linyue");
  post("chenmo", "发布了");
  tap(*find<CircleCell>().commentBtn());
  auto& bar = find<CircleInputBar>();
  bar.maxLen = 5;
  phone.type("一二三四五六");
  EXPECT_EQ(bar.textView().text(), "一二三四五");
  bar.maxLen = 1000;
  Person* const suqing = accountStore().main().first<Person>({"personId = %lld", idOf("suqing")});
  for (const int count : {10, 1}) {
    bar.field().addAtPersons(QList<Person*>(count, suqing), bar.field().end());
    phone.type("好");
    EXPECT_EQ(bar.atButton()->isEnabled(), count == 10);
  }
  bar.field().clear();
  bar.field().addAtPersons(QList<Person*>(9, suqing), {0, 0});
  bar.updateAtButton();
  tap(*bar.atButton());
  tapAt({300, ScreenDriver::middleOf(*phone.viewShowing("产品设计部")).y()});
  EXPECT_TRUE(phone.shows("@人数已达上限！")) << "there is room for one";
}

TEST_F(Feed, ACommentIsSentAtReturnAndGoesOnInANewLineAtShiftReturn) {
  open("linyue");
  const quint32 id = post("chenmo", "发布了");
  tap(*find<CircleCell>().commentBtn());
  phone.type("恭喜！");
  phone.key(Qt::Key_Return, Qt::ShiftModifier);
  phone.advance(1);
  EXPECT_THAT(entriesOf(id), ElementsAre()) << "half of it";
  send("辛苦了");
  EXPECT_THAT(entriesOf(id), ElementsAre("恭喜！\n辛苦了"));
}

TEST_F(Feed, AnEmoticonIsErasedAsAWholeWhileTheirPanelIsOpen) {
  open("linyue");
  post("chenmo", "发布了");
  const auto expectWhole = [this] {
    phone.type("好");
    find<EmotionListView>().delegate().lock()->didTouchEmotionListView("[/:WEIXIAO]");
    phone.type("吗");
    phone.key(Qt::Key_Left);
    phone.key(Qt::Key_Backspace);
    EXPECT_EQ(find<TextView>().text(), "好吗");
  };
  tap(*find<CircleCell>().commentBtn());
  tap(*find<CircleInputBar>().emotionButton());
  expectWhole();
  send("");
  tapAt(kWrite);
  tap(*find<CircleSendActionBar>().expressionButton);
  expectWhole();
  // A post takes an emoticon where the caret stands, and gives it back there.
  const auto panel = find<EmotionListView>().delegate().lock();
  panel->didTouchEmotionListView("[/:WEIXIAO]");
  panel->emoticonViewDeleteButtonPressed();
  EXPECT_EQ(find<TextView>().text(), "好吗");
}

TEST_F(Feed, WhatIsSaidInTheSameSecondStandsInOneOrderForEverybody) {
  open("linyue");
  const quint32 id = post("chenmo", "发布了");
  DongTaiService::sendDongtaiComment(id, idOf("linyue"), DongTaiComment::kComment, {}, "我也来", 0, 0);
  DongTaiService::sendDongtaiZan(id, idOf("linyue"));
  desk.comment(id, idOf("suqing"), {.content = "她先到"});
  desk.like(id, idOf("suqing"));
  phone.advance(0.5);
  EXPECT_THAT(entriesOf(id), ElementsAre("她先到", "♥", "我也来", "♥"));
  EXPECT_LT(placeOf("她先到").y(), placeOf("我也来").y());
  EXPECT_TRUE(phone.shows("林悦，苏晴"));
}

TEST_F(Feed, TheTimeOfAPostGoesOnWhileItIsRead) {
  open("linyue");
  const quint32 id = post("linyue", "发布了");
  EXPECT_TRUE(phone.shows("刚刚"));
  phone.advance(130);
  EXPECT_TRUE(phone.shows("2分钟前"));
  tapWords("发布了");
  desk.comment(id, idOf("suqing"), {.content = "好"});
  phone.advance(190);
  EXPECT_TRUE(phone.shows("5分钟前"));
  EXPECT_TRUE(phone.shows("3分钟前")) << "the comment";
  back();
  tapAt(kNotices);
  phone.advance(60);
  EXPECT_TRUE(phone.shows("4分钟前")) << "the notice";
}

TEST_F(Feed, WhatLeavesIsWhatTheServerExpects) {
  open("gaofei");
  const quint32 other = post("chenmo", "文");
  RequestLog log(network, CommandTable::appServer());
  const auto sent = [&] {
    phone.advance(0.1);
    return log.take();
  };
  using Request = RequestLog::Request;
  const DongTai* own = DongTaiService::sendDongtai({.authorId = idOf("gaofei"), .content = "hi"});
  const QByteArray body = wire::bytes(quint32(own->sId()), quint32(own->updateTime()), 1U,
                                      wire::Counted{"hi"}, 0U, 0U, 1U, 0U, 0U, 0U);
  EXPECT_THAT(sent(), ElementsAre(Request{30008, body}));
  const auto id = quint32(own->sId());
  EXPECT_EQ(id, desk.lastPostId());

  tap(" 删除 ");
  tap("确定");
  EXPECT_THAT(sent(), ElementsAre(Request{30010, wire::bytes(id, id)}));
  EXPECT_TRUE(own->isGone());

  tap(*find<CircleCell>().commentBtn());
  phone.type("问");
  tap(*find<CircleInputBar>().atButton());
  pickSuqing("好");
  log.take();
  phone.key(Qt::Key_Return);
  const QList<Request> comment = sent();
  ASSERT_EQ(comment.size(), 1);
  EXPECT_EQ(comment[0].body.mid(8),
            wire::bytes(other, 0U, 0U, wire::Counted{"问好"}, 1U, 1U, idOf("suqing")));
  EXPECT_TRUE(phone.shows("高飞:问@苏晴好"));
}

TEST_F(Feed, APostWithNinePicturesAMentionAndARangeReachesThoseWhoMaySeeIt) {
  const SiteSettingsOverride place(
      {{"position", "120.1302, 30.2595"}, {"positionAddress", "CN, 中国, 浙江省, 杭州市, 西湖区"}});
  TestPhotoLibrary library;
  for (quint32 i = 1; i <= 10; ++i)
    library.addData(QString("图%1号.jpg").arg(i), scenery::jpeg(scenery::Kind(i % 3), i, {160, 120}));
  open("fengyuchen");
  tapAt(kWrite);
  phone.keepPicture("feed-compose-empty");
  phone.type("请看");
  tap(*find<CircleSendActionBar>().atButton);
  pickSuqing();
  // The second time there is room for two.
  for (const auto& [first, last] : {std::pair(1, 7), {8, 10}}) {
    tap(*find<CircleSendActionBar>().albumButton);
    tap("相机胶卷");
    for (int i = first; i <= last; ++i) phone.tapText(QString("图%1号").arg(i));
    tap("完成");
    phone.advance(1);
  }
  ASSERT_EQ(find<ImagesDisplayView>().count(), 9);
  tap(*find<CircleSendActionBar>().albumButton);
  EXPECT_TRUE(phone.shows("可上传图片已达9张上限！"));
  phone.advance(2);
  tap("全部");
  tap("组织结构");
  phone.advance(1);
  phone.keepPicture("feed-departments");
  tapAt({300, ScreenDriver::middleOf(*phone.viewShowing("产品设计部")).y()});
  tap("确定");
  EXPECT_TRUE(phone.shows("组织结构")) << "no longer to all";
  tap(*find<CircleSendActionBar>().expressionButton);
  phone.keepPicture("feed-compose");
  int posts = 0;
  desk.didPost = [&posts](quint32) { ++posts; };
  tap("发送");
  phone.advance(1);
  phone.keepPicture("feed-sent");
  EXPECT_EQ(posts, 1) << "though several pictures arrive at once";

  const DongtaiPacketContent& content = *desk.postWithId(desk.lastPostId())->dongtaiPacketContent;
  EXPECT_EQ(content.content, "请看");
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos(content.atids), QString("2,%1").arg(idOf("suqing")));
  EXPECT_THAT(content.recvDepPackets.value(0).recv_dep_ids, ElementsAre(106));
  EXPECT_EQ(content.positionPacket.longitude + content.positionPacket.location,
            "120.130200浙江省，杭州市，西湖区");
  ASSERT_EQ(content.imagePackets.size(), 9);
  for (const ImagePacket& picture : content.imagePackets) {
    EXPECT_EQ(service.attachments.files.content(idOf("fengyuchen"), picture.imageId).value_or("").size(),
              picture.imageDataLen);
  }
  EXPECT_EQ(filesIn("circle/attach"), 9);

  for (const auto& [person, sees] : {std::pair("malong", false), {"suqing", true}}) {
    main()->dismissSelfAnimated(false);
    phone.advance(1);
    open(person);
    EXPECT_EQ(phone.shows("请看@苏晴"), sees) << person;
  }
  EXPECT_TRUE(find<CustomImageView>().hasPicture());
  tapAt(kNotices);
  tap("@我");
  EXPECT_EQ(topScreen(), "CircleDetailViewController");
}

TEST_F(Feed, AMentionThatIsTakenAwayAndBroughtBackStillReachesItsPerson) {
  open("fengyuchen");
  const QString suqingAt2 = QString("2,%1").arg(idOf("suqing"));
  tapAt(kWrite);
  phone.type("请看");
  tap(*find<CircleSendActionBar>().atButton);
  pickSuqing();
  phone.type("。");
  phone.key(Qt::Key_Backspace);
  phone.key(Qt::Key_Backspace);
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  tap("发送");
  phone.advance(1);
  const quint32 id = desk.lastPostId();
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos(desk.postWithId(id)->dongtaiPacketContent->atids),
            suqingAt2);

  tap(*find<CircleCell>().commentBtn());
  phone.type("还有");
  for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return}) phone.key(key);  // past the emoticons
  phone.advance(0.7);
  tap("苏晴");  // her department is still open
  tap("确定(1)");
  phone.advance(1);
  for (const Qt::Key key : {Qt::Key_A, Qt::Key_X, Qt::Key_V}) phone.key(key, Qt::ControlModifier);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  const auto& comments = desk.postWithId(id)->dongtaiPacketComments;
  ASSERT_EQ(comments.size(), 1);
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos(comments[0].content.atIds), suqingAt2);
}

TEST_F(Feed, EachMentionStandsWhereItWasWrittenAndLeadsToItsOwnPerson) {
  open("dengkai");
  tapAt(kWrite);
  phone.type("请看");
  const auto mention = [this](const QStringList& names) {
    tap(*find<CircleSendActionBar>().atButton);
    if (!phone.shows("苏晴")) tap("产品设计部");
    for (const QString& name : names) tap(name);
    tap(QString("确定(%1)").arg(names.size()));
    phone.advance(1);
  };
  mention({"苏晴", "冯宇辰"});
  phone.key(Qt::Key_Home);
  mention({"苏晴"});
  tap("发送");
  const DongtaiSinglePacket* const sent = desk.postWithId(desk.lastPostId());
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->dongtaiPacketContent->content, "请看");
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos(sent->dongtaiPacketContent->atids),
            QString("0,%1|2,%1|2,%2").arg(idOf("suqing")).arg(idOf("fengyuchen")));
  EXPECT_TRUE(phone.shows("@苏晴请看@苏晴@冯宇辰"));
  tapWords("@冯宇辰");
  EXPECT_EQ(main()->navigationController()->topViewController()->title(), "冯宇辰");
}

TEST_F(Feed, LeavingTheComposerAsksAndTakesItsFilesAlong) {
  TestPhotoLibrary library;
  library.add("湖.jpg", TestPhotoLibrary::plain({80, 60}, Qt::blue));
  library.addData("坏.jpg", "no picture");
  open("dengkai");
  tapAt(kWrite);
  const auto isCurrent = [composer = main()->navigationController()->topViewController().get()] {
    return SingletonObject::getCurrentController().get() == composer;
  };
  EXPECT_TRUE(isCurrent());
  tap(*find<CircleSendActionBar>().albumButton);
  tap("相机胶卷");
  tap("湖");
  tap("坏");
  tap("完成");
  EXPECT_TRUE(phone.shows("图片添加失败"));
  phone.advance(3);
  EXPECT_EQ(filesIn("circle/attach"), 1);
  clipboard::setText(QString(1999, u'长') + "😀😀");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("发布动态字数已达上限！"));
  EXPECT_EQ(find<TextView>().text(), QString(1999, u'长'));
  const auto showsCaret = [this] {
    const TextView& editor = find<TextView>();
    const QRectF caret = editor.convert(editor.caretRect(), nullptr);
    return caret.top() >= 64 &&
           caret.bottom() <= find<CircleSendDisplayBar>().convert(QPointF(), nullptr).y();
  };
  EXPECT_TRUE(showsCaret());
  tap(*find<CircleSendActionBar>().expressionButton);
  EXPECT_TRUE(showsCaret()) << "the panel has taken its place";
  phone.key(Qt::Key_Home, Qt::ControlModifier);
  EXPECT_TRUE(showsCaret());
  phone.advance(2);
  tap("返回");
  tap("取消");
  EXPECT_EQ(topScreen(), "CircleSendViewController");
  back();
  tap("确定");
  phone.advance(1);
  EXPECT_EQ(topScreen(), "MainController");
  EXPECT_FALSE(isCurrent());
  EXPECT_EQ(filesIn("circle/attach") + filesIn("circle/attachThumb"), 0);
}

TEST_F(Feed, AHalfWrittenPostWaitsBelowTheChatOfANotice) {
  open("linyue");
  const auto openChat = [this](const QString& with) {
    router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf(with)}));
    phone.advance(1);
  };
  openChat("malong");
  router::openPersonFeed(Accountx::currentAccount()->person());
  phone.advance(1);
  tapAt(kWrite);
  phone.type("海边");
  const auto isAskedAtEscape = [this] {
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    return phone.shows("已编辑的动态信息将被删除");
  };
  EXPECT_TRUE(isAskedAtEscape());
  openChat("chenmo");
  tap("确定");  // which lies above the chat
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("海边"));
  EXPECT_TRUE(isAskedAtEscape());
  tap("确定");
  EXPECT_FALSE(phone.shows("海边"));
}

TEST_F(Feed, APostThatCannotLeaveSaysSoAndOneThatWasDeletedStaysHere) {
  open("luoxin");
  const auto postPicture = [this] {
    const QString path = Accountx::currentAccount()->absoluteFilePathWithKFolder("circle/attach") + "/1.png";
    files::createFile(path, scenery::jpeg(scenery::Kind::kSea, 1, {80, 60}));
    return DongTaiService::sendDongtai(
        {.authorId = idOf("luoxin"), .content = "图", .data = {path + "|80|60"}});
  };
  const quint32 before = desk.lastPostId();
  DongTaiService::deleteDongtai(postPicture()->sId());
  phone.advance(2);

  service.attachments.setFaults({.largestFile = 10});
  const DongTai* failed = postPicture();
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("动态发送失败"));
  phone.advance(3);
  if (const auto alert = TQAlertView::currentAletView()) alert->dismissWithClickedButtonIndex(0);
  phone.advance(1);
  phone.keepPicture("feed-failed");
  EXPECT_TRUE(phone.shows("发送失败"));
  EXPECT_FALSE(find<CircleCell>().likeBtn()->isEnabled() || find<CircleCell>().commentBtn()->isEnabled());
  tapWords("图");
  const auto& bar = find<CircleDetailActionBar>();
  EXPECT_FALSE(bar.commentButton->isEnabled() || bar.forwardButton->isEnabled());
  back();
  tap(" 删除 ");
  tap("确定");
  EXPECT_TRUE(failed->isGone());
  EXPECT_EQ(desk.lastPostId(), before);
  EXPECT_EQ(accountStore().main().count<FileTranslation>({"sId >= %lld", feed::kLowestLocalId}), 0)
      << "a later post with such an id would show their pictures";
}

TEST_F(Feed, ACommentThatCannotLeaveSaysSoAndALikeFollowsWhenTheServerIsBack) {
  open("luoxin");
  const quint32 id = post("chenmo", "发布了");
  desk.comment(id, idOf("suqing"), {.content = "辛苦了"});
  phone.advance(1);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  tap(*find<CircleCell>().commentBtn());
  send("恭喜[/:ZAN]");
  EXPECT_GT(placeOf("恭喜").y(), placeOf("辛苦了").y());
  tap(*find<CircleCell>().likeBtn());
  for (int second = 0; second < 300 && !phone.shows("评论发送失败"); ++second) phone.advance(1);
  EXPECT_TRUE(phone.shows("评论发送失败"));
  network.fate = nullptr;
  phone.advance(120);
  phone.keepPicture("feed-failed-comment");
  EXPECT_THAT(entriesOf(id), ElementsAre("辛苦了", "♥"));
  EXPECT_TRUE(phone.shows("发送失败"));
  tapWords("恭喜");
  tap("删除评论");
  EXPECT_EQ(accountStore().main().count<DongTaiComment>({"dongTaiSId = %u and type = 0", id}), 1);
}

TEST_F(Feed, WhatIsDoneWithoutANetworkReachesTheServerAfterTheNextStart) {
  open("tianyuan");
  const quint32 user = idOf("tianyuan");
  const quint32 deleted = post("tianyuan", "删掉的"), kept = post("tianyuan", "留下的");
  for (const char* text : {"一", "二"}) desk.comment(kept, idOf("suqing"), {.content = text});
  desk.comment(kept, user, {.content = "说错了"});
  phone.advance(1);
  ObjectContext& store = accountStore().main();
  Reachability::fix(NetworkKind::kNone);
  phone.advance(0.1);
  DongTaiService::deleteDongtai(deleted);
  DongTaiService::deleteDongtaiComment(*store.first<DongTaiComment>({"content = %@", QString("说错了")}));
  DongTaiService::sendDongtaiZan(kept, user);
  FeedNotices::deleteDongtaiMessage(store.minimum<MessageList>("sId").integer());
  const QByteArray cover = scenery::jpeg(scenery::Kind::kSea, 1, {200, 200});
  EXPECT_TRUE(CoverService::dongtaiBackgroundSet(cover));
  phone.advance(1);
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  Reachability::fix(NetworkKind::kWifi);
  open("tianyuan");
  EXPECT_EQ(desk.postWithId(deleted)->state, 1);
  EXPECT_THAT(entriesOf(kept), ElementsAre("一", "二", "♥"));

  main()->dismissSelfAnimated(false);
  phone.advance(1);
  renewPhone();
  open("tianyuan");
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::listed()), 1) << "the other one is deleted";
  EXPECT_EQ(files::read(CoverService::pathOf(user)), cover);
}

TEST_F(Feed, WhatTheServerNeverGotIsMarkedWhenTheProgramOrItsSessionHasEnded) {
  const quint32 user = idOf("luoxin");
  const auto hasFailed = [](const auto* row) { return row && DongTaiService::hasFailed(*row); };
  open("luoxin");
  const quint32 id = post("chenmo", "发布了");
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  DongTaiService::sendDongtai({.authorId = user, .content = "没发出"});
  DongTaiService::sendDongtaiComment(id, user, DongTaiComment::kComment, {}, "没评上", 0, 0);
  phone.advance(1);
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  network.fate = nullptr;
  open("luoxin");
  const auto* waiting = accountStore().main().first<DongTai>("state < 0");
  EXPECT_TRUE(hasFailed(waiting));
  EXPECT_TRUE(hasFailed(accountStore().main().first<DongTaiComment>("state < 0")));
  DongTaiService::deleteDongtai(waiting->sId());

  // The server takes the next one, and has lost it when it is back.
  network.fate = [](bool, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    const bool isAnswer = header && (header->mCmd == 30009 || header->mCmd == 30015);
    return isAnswer ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  DongTaiService::sendDongtai({.authorId = user, .content = "丢了"});
  phone.advance(1);
  desk.removePost(desk.lastPostId());
  service.app.restart();
  network.fate = nullptr;
  phone.advance(150);
  EXPECT_TRUE(hasFailed(accountStore().main().first<DongTai>("state < 0")));
}

// The meeting room's network is gone for a moment just then.
TEST_F(Feed, ACommentWrittenRightBeforeItsUserSignsOutArrives) {
  open("huangting");
  const quint32 id = post("chenmo", "周六去爬山，谁参加？");
  tap(*find<CircleCell>().commentBtn());
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  send("我参加");
  main()->logout();
  phone.advance(1);
  phone.tapText("退出登录");
  phone.advance(1);
  network.fate = nullptr;
  phone.advance(6);
  EXPECT_FALSE(main());
  EXPECT_THAT(entriesOf(id), ElementsAre("我参加"));
  open("huangting");
  EXPECT_TRUE(phone.shows("我参加"));
  EXPECT_FALSE(phone.shows("发送失败"));
}

TEST_F(Feed, WhatAFullDiskDoesNotTakeStaysInItsField) {
  open("luoxin");
  const quint32 id = post("chenmo", "发布了");
  const auto sendTwice = [this](const std::function<void()>& submit, const QString& notice) {
    {
      const FullDisk full;
      submit();
    }
    EXPECT_TRUE(phone.shows(notice));
    phone.advance(3);
    if (const auto alert = TQAlertView::currentAletView()) alert->dismissWithClickedButtonIndex(0);
    phone.advance(1);
    submit();
  };
  tap(*find<CircleCell>().commentBtn());
  phone.type("恭喜");
  sendTwice([this] { send(""); }, "评论发送失败");
  EXPECT_THAT(entriesOf(id), ElementsAre("恭喜"));
  tapAt(kWrite);
  phone.type("写了很久");
  sendTwice([this] { tap("发送"); }, "动态发送失败");
  EXPECT_EQ(desk.postWithId(desk.lastPostId())->dongtaiPacketContent->content, "写了很久");
}

TEST_F(Feed, ADoubleClickOnSendPostsOnceAndOpensNothing) {
  open("pengbo");
  for (int i = 0; i < 8; ++i) post("chenmo", "又一条");
  timeline().setContentOffset({0, 300});
  phone.settle();
  phone.tap(kWrite);
  phone.type("一次");  // while the screen still slides in
  EXPECT_EQ(find<CircleSendActionBar>().convert(QPointF(), nullptr).y(), 568 - CircleSendActionBar::kHeight)
      << "its bar stands in its place already";
  phone.advance(0.7);
  phone.doubleTap(kWrite);
  phone.advance(0.7);
  EXPECT_EQ(topScreen(), "MainController");
  EXPECT_EQ(accountStore().main().count<DongTai>({"content = %@", QString("一次")}), 1);
  EXPECT_TRUE(phone.shows("一次")) << "its author would send it again";
}

TEST_F(Feed, APostThatComesUnderThePressedHeartIsNotLiked) {
  open("gaofei");
  post("chenmo", "原来的");
  phone.advance(1);
  phone.press(ScreenDriver::middleOf(*find<CircleCell>().likeBtn()));
  phone.advance(0.1);
  const quint32 next = post("suqing", "新来的");
  phone.release();
  phone.advance(1);
  EXPECT_THAT(entriesOf(next), ElementsAre());
}

TEST_F(Feed, ACommentThatComesUnderThePointerIsNotAnswered) {
  open("gaofei");
  const quint32 id = post("chenmo", "中午吃什么");
  desk.comment(id, idOf("chenmo"), {.content = "面条"});
  desk.comment(id, idOf("suqing"), {.content = "饺子"});
  phone.advance(1);
  phone.press(placeOf("饺子"));
  desk.like(id, idOf("linyue"));
  phone.advance(0.05);
  phone.release();
  phone.advance(1);
  EXPECT_FALSE(phone.shows("回复陈默:"));
}

TEST_F(Feed, ACommentIsReadAndAnsweredThoughThePostGrowsAboveIt) {
  open("gaofei");
  const quint32 id = post("chenmo", "中午吃什么");
  for (int i = 0; i < 20; ++i)
    desk.comment(id, idOf(i % 2 ? "suqing" : "chenmo"), {.content = QString("第%1条").arg(i)});
  phone.advance(1);
  tapWords("中午吃什么");
  phone.press(placeOf("第3条"));
  desk.like(id, idOf("linyue"));
  phone.advance(0.1);
  phone.release();
  phone.advance(1);
  EXPECT_TRUE(phone.shows("回复苏晴:"));
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  tapWords("第5条");
  const QPointF answered = placeOf("第5条");
  for (const char* person : {"gaofei", "malong", "dengkai", "tianyuan", "yejunjie", "shenhao"})
    desk.like(id, idOf(person));
  phone.advance(1);
  EXPECT_EQ(placeOf("第5条"), answered);
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  phone.drag({160, 450}, {160, 150}, 0.5);
  phone.advance(5);
  const QPointF place = placeOf("第11条");
  for (const char* person : {"chenmo", "suqing", "zhangwei", "luoxin", "hejing", "pengbo"})
    desk.like(id, idOf(person));
  phone.advance(1);
  EXPECT_EQ(placeOf("第11条"), place);

  TableView& table = find<TableView>();
  table.setContentOffset(table.rectForRow({1, 0}).topLeft() - QPointF(0, 10));
  phone.settle();
  const QPointF belowLikes = placeOf("第1条");
  for (const char* person :
       {"guanghao", "fengyuchen", "xiaran", "gaofei", "dingling", "jiangtao", "zhaoxuemei"})
    desk.like(id, idOf(person));
  phone.advance(1);
  EXPECT_EQ(placeOf("第1条"), belowLikes);
}

TEST_F(Feed, CommentsInTheTimelineStayWhereTheyAreReadWhileTheLikesAboveThemGrow) {
  open("gaofei");
  const quint32 id = post("chenmo", "新年快乐");
  for (int i = 0; i < 30; ++i) desk.comment(id, idOf("suqing"), {.content = QString("第%1条").arg(i)});
  phone.advance(1);
  const auto likeBy = [&](std::initializer_list<const char*> people) {
    for (const char* person : people) desk.like(id, idOf(person));
    phone.advance(1);
  };
  timeline().setContentOffset({0, timeline().rectForRow({0, 0}).top() + 200});
  phone.settle();
  const QPointF read = placeOf("第9条");
  likeBy({"chenmo", "suqing", "zhangwei", "luoxin", "hejing", "pengbo", "malong"});
  EXPECT_EQ(placeOf("第9条"), read);

  tapAt(read);
  const QPointF answered = placeOf("第9条");
  likeBy({"dengkai", "tianyuan", "yejunjie", "shenhao", "xiaran", "dingling", "jiangtao"});
  EXPECT_EQ(placeOf("第9条"), answered);
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  timeline().setContentOffset({0, timeline().rectForRow({0, 0}).top()});
  phone.settle();
  tapWords("第2条");
  const QPointF belowButtons = placeOf("第2条");
  likeBy({"linyue", "gaofei", "zhaoxuemei", "guanghao", "fengyuchen", "wangjianguo", "caimeiling"});
  EXPECT_EQ(placeOf("第2条"), belowButtons);
}

TEST_F(Feed, AWrittenCommentIsSeenAndWhatItAnswersStaysInView) {
  open("gaofei");
  const quint32 id = post("chenmo", "中午吃什么");
  for (int i = 0; i < 20; ++i) desk.comment(id, idOf("suqing"), {.content = QString("第%1条").arg(i)});
  for (int i = 0; i < 4; ++i) post("suqing", "最新");
  phone.advance(1);
  for (const int row : {1, 3}) {
    timeline().scrollToRow({0, row}, ScrollPosition::kBottom, false);
    phone.settle();
    tap(*static_cast<CircleCell&>(*timeline().cellForRow({0, row})).commentBtn());
    const QString words = QString("写在第%1行").arg(row);
    send(words);
    EXPECT_NO_THROW(placeOf(words));
  }

  timeline().setContentOffset({0, 0});
  const quint32 draw = post("chenmo", "留言抽奖");
  tap(*static_cast<CircleCell&>(*timeline().cellForRow({0, 0})).commentBtn());
  for (int i = 0; i < 20; ++i) desk.comment(draw, idOf("suqing"), {.content = "抽我"});
  phone.advance(1);
  send("还有我");
  EXPECT_NO_THROW(placeOf("还有我")) << "below all that others have written meanwhile";
  desk.removePost(draw);
  phone.advance(1);

  const auto showPost = [this] {
    timeline().setContentOffset({0, timeline().rectForRow({0, 4}).top()});
    phone.settle();
  };
  showPost();
  const QPointF lower = placeOf("第8条");
  tapAt(lower);
  EXPECT_EQ(placeOf("第8条"), lower) << "with the comments that follow it";
  tap(*find<CircleInputBar>().emotionButton());
  EXPECT_LT(placeOf("第8条").y(), find<CircleInputBar>().convert(QPointF(), nullptr).y());
  for (int i = 0; i < 2; ++i) {
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    EXPECT_EQ(placeOf("第8条"), lower);
  }
  const QPointF answered = placeOf("第2条");
  tapAt(answered);
  send("这是回答");
  EXPECT_EQ(placeOf("第2条"), answered);

  showPost();
  tapWords("中午吃什么");
  tap("评论");
  send("我带饭");
  EXPECT_NO_THROW(placeOf("我带饭"));

  // With the emoticons open the post has made way for them.
  for (const QString& last : {"第19条", "第17条"}) {
    SCOPED_TRACE(qPrintable(last));
    const QPointF before = placeOf(last);
    tapWords(last);
    for (int i = 0; i < 2; ++i) {
      tap(*find<CircleInputBar>().emotionButton());
      phone.key(Qt::Key_Escape);
      phone.advance(1);
      EXPECT_EQ(placeOf(last), before);
    }
    tap(*find<CircleInputBar>().emotionButton());
    send("带两份" + last);
    EXPECT_NO_THROW(placeOf("带两份" + last));
    EXPECT_NO_THROW(placeOf(last));
  }
}

TEST_F(Feed, TheWheelLeadsThroughTheFeedWhileACommentIsWritten) {
  open("gaofei");
  post("chenmo", "哪天聚餐");
  QList<quint32> later;
  for (int i = 0; i < 12; ++i) later << post("suqing", QString("第%1条\n一\n二\n三").arg(i));
  phone.advance(1);
  const auto turn = [this](double way) { phone.wheel({160, 300}, {0, way}); };
  turn(-600);
  phone.advance(1);
  turn(100);
  phone.advance(0.1);  // the tab bar is about to come back
  auto& answered = find<CircleCell>();
  const QString text = answered.dongTai()->content();
  answered.commentBtn()->sendActions(ControlEvent::kTouchUpInside);
  phone.advance(1);
  EXPECT_EQ(main()->tabBarOffset(), 49);

  for (const double way : {800.0, -5000.0}) {
    turn(way);
    phone.advance(1);
    phone.type(QString("周五").repeated(10));  // another line
    phone.advance(1);
    EXPECT_EQ(main()->tabBarOffset(), 49) << way;
    EXPECT_THROW(placeOf(text), std::runtime_error) << way;
  }
  const QPointF read = placeOf("哪天聚餐");
  desk.comment(later[6], idOf("chenmo"), {.content = "沙发"});  // between it and the answered one
  phone.advance(1);
  EXPECT_EQ(placeOf("哪天聚餐"), read);
  send("");
  EXPECT_NO_THROW(placeOf("周五")) << "back where it was written";
}

TEST_F(Feed, KeysLikeThePostTheyWereLedToThoughAnotherOneComes) {
  open("gaofei");
  const quint32 meant = post("chenmo", "原来的");
  phone.advance(1);
  const View* const heart = &*find<CircleCell>().likeBtn();
  const auto isThere = [&] {
    const auto ring = WindowStack::shared().keyFocus().ring();
    return ring && ring->view == heart;
  };
  for (int i = 0; i < 20 && !isThere(); ++i) phone.key(Qt::Key_Tab);
  const quint32 next = post("suqing", "新来的");
  phone.advance(1);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(entriesOf(meant).size(), 1);
  EXPECT_THAT(entriesOf(next), ElementsAre());

  for (int i = 0; i < 20; ++i) {
    phone.key(Qt::Key_Tab);
    const auto ring = WindowStack::shared().keyFocus().ring();
    EXPECT_FALSE(ring && dynamic_cast<const ReplyView*>(ring->view))
        << "a press on the line of likes does nothing";
  }

  const quint32 liked = post("suqing", "两行\n文字");
  desk.like(liked, idOf("linyue"));
  for (int i = 0; i < 3; ++i) desk.comment(liked, idOf("linyue"), {.content = "好"});
  phone.advance(1);
  phone.key(Qt::Key_Home);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(topScreen(), "CircleDetailViewController") << "the likes stand in the middle of the post";
}

TEST_F(Feed, KeysLeadBeyondTheFirstPage) {
  for (int i = 0; i < 20; ++i) desk.post({.authorId = idOf("chenmo"), .content = "早"});
  open("linyue");
  EXPECT_EQ(timeline().numberOfRows(0), 15);
  phone.key(Qt::Key_End);
  phone.advance(0.5);
  EXPECT_EQ(timeline().numberOfRows(0), 20);
}

TEST_F(Feed, ADoubleClickOnDeleteOnlyAsks) {
  open("gaofei");
  for (int count = 0; count < 8; ++count) post("gaofei", "留下");
  phone.advance(1);
  // Where the sheet has the button that deletes.
  constexpr double kAnswer = 475;
  const auto shift = ScreenDriver::middleOf(*phone.viewShowing(" 删除 ")).y() - kAnswer;
  timeline().setContentOffset(timeline().contentOffset() + QPointF(0, shift));
  phone.settle();
  std::vector<Label*> labels;
  findIn(timeline(), labels);
  const auto label = std::ranges::find_if(labels, [](const Label* each) {
    return each->text() == " 删除 " && std::abs(ScreenDriver::middleOf(*each).y() - kAnswer) < 1;
  });
  ASSERT_NE(label, labels.end());
  phone.doubleTap(ScreenDriver::middleOf(**label));
  phone.advance(1);
  EXPECT_TRUE(phone.shows("确定删除动态？"));
  EXPECT_EQ(accountStore().main().count<DongTai>({"state = 0"}), 8);
  tap("取消");
}

TEST_F(Feed, PortraitsThatComeLaterAreShownAndNothingIsMeasuredAgain) {
  service.givePortraits();
  open("tianyuan");
  const quint32 id = post("tianyuan", "我的");
  phone.advance(2);
  const auto expectPortraitOf = [&](const QString& commenter) {
    desk.comment(id, idOf(commenter), {.content = "好"});
    const int generation = Model::generation();
    phone.advance(3);
    std::vector<AvatarView*> avatars;
    findIn(*AppDelegate::shareDelegate().window(), avatars);
    ASSERT_FALSE(avatars.empty());
    for (const AvatarView* avatar : avatars) EXPECT_FALSE(avatar->image().pixels().isNull());
    EXPECT_EQ(Model::generation(), generation);
  };
  tapAt(kNotices);
  expectPortraitOf("malong");
  tap("好");
  expectPortraitOf("dengkai");
}

TEST_F(Feed, APictureGoesOnIntoAChat) {
  open("pengbo");
  const QByteArray picture = scenery::jpeg(scenery::Kind::kSea, 1, {400, 300});
  const auto size = quint32(picture.size());
  for (const quint32 file : {77, 78}) service.attachments.files.put(idOf("chenmo"), file, picture);
  desk.post({.authorId = idOf("chenmo"), .imagePackets = {{77, size, 300, 400}, {78, size, 300, 400}}});
  phone.advance(1);
  QString forwarded;
  const QScopedValueRollback route(router::forwardPicture);
  router::forwardPicture.openedBy([&, open = router::forwardPicture](const QString& path, double angle) {
    forwarded = path;
    open(path, angle);
  });
  std::vector<CustomImageView*> pictures;
  findIn(timeline(), pictures);
  ASSERT_EQ(pictures.size(), 2u);
  tap(*pictures[1]);
  phone.rightClick({160, 284});
  phone.advance(1);
  tap("转发");
  phone.advance(1);
  EXPECT_EQ(topScreen(), "YWTransmitRootController");
  EXPECT_TRUE(QFileInfo(forwarded).fileName().contains("78")) << qPrintable(forwarded);
  phone.keepPicture("feed-forward");
}

TEST_F(Feed, APostThatGrewWhileItsAuthorWasHiddenComesBackAtItsNewHeight) {
  open("hejing");
  const quint32 id = post("chenmo", "发布了");
  const auto comeAgain = [this] {
    tapAt({40, 545});
    tap("同事圈");
  };
  accountStore().save([this](SaveContext& save) {
    auto* hidden = save.create<MessageNoHint>();
    hidden->setType(4);
    hidden->setChatId(idOf("chenmo"));
  });
  comeAgain();
  EXPECT_FALSE(phone.shows("发布了"));
  desk.comment(id, idOf("suqing"), {.content = "恭喜"});
  phone.advance(1);
  accountStore().save([](SaveContext& save) { save.removeAll(save.find<MessageNoHint>()); });
  comeAgain();
  EXPECT_LT(find<ReplyView>().frame().bottom(), find<CircleCell>().height());
}

TEST_F(Feed, WhoeverIsHiddenLeavesRoomForOlderPosts) {
  post("suqing", "早先的");
  for (int i = 0; i < 16; ++i) post("chenmo", "又一条");
  open("hejing");
  EXPECT_EQ(timeline().numberOfRows(0), 15);
  accountStore().save([this](SaveContext& save) {
    auto* hidden = save.create<MessageNoHint>();
    hidden->setType(4);
    hidden->setChatId(idOf("chenmo"));
  });
  tapAt({40, 545});
  tap("同事圈");
  EXPECT_TRUE(phone.shows("早先的"));
  EXPECT_EQ(timeline().numberOfRows(0), 1);
}

TEST_F(Feed, APostIsForwardedFromItsScreenWhichGoesOnceWhenThePostDoes) {
  open("pengbo");
  const quint32 id = post("chenmo", "值得转发");
  tap(find<AvatarView>());
  tap("值得转发");
  tap("转发");
  send("");
  EXPECT_TRUE(phone.shows("转发成功"));
  phone.advance(2);
  EXPECT_EQ(desk.postWithId(desk.lastPostId())->dongtaiPacketContent->source_sid, id);
  tap("赞");
  tap("评论");
  send("好");
  EXPECT_THAT(entriesOf(id), ElementsAre("♥", "好"));
  // The row has a heart, too, for whoever shows it.
  const auto pressHeart = [this] {
    find<CircleDetailCell>().likeBtn()->sendActions(ControlEvent::kTouchUpInside);
    phone.advance(1);
  };
  pressHeart();
  EXPECT_THAT(entriesOf(id), ElementsAre("好"));
  pressHeart();
  EXPECT_THAT(entriesOf(id), ElementsAre("好", "♥"));
  desk.removePost(id);
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("该动态已被删除！"));
  phone.advance(4);
  EXPECT_EQ(topScreen(), "PersonCircleViewController");
  back();
  EXPECT_TRUE(phone.shows("陈默:值得转发"));
}

TEST_F(Feed, NoticesShowWhatIsNewFirstAndCanBeDeleted) {
  const quint32 id = postWithOldAndNewNotice();
  EXPECT_TRUE(phone.texts().contains("1"));
  tapAt(kNotices);
  phone.keepPicture("feed-notices-new");
  EXPECT_FALSE(phone.shows("旧评论"));
  tap("查看更早的消息");
  phone.drag({220, 100}, {60, 100});
  phone.advance(1);
  post("suqing", "别的");  // the button stays when anything else is written
  phone.advance(1);
  tapAt({300, 100});
  EXPECT_FALSE(phone.shows("新评论"));
  desk.removePost(id);
  phone.advance(1);
  tap("该动态已被删除！");
  EXPECT_TRUE(phone.shows("该动态已被删除。"));
  EXPECT_TRUE(phone.shows("暂无消息！"));
  EXPECT_EQ(accountStore().main().count<MessageList>(), 0);
}

TEST_F(Feed, OpenNoticesStayWhenAnotherDeviceReadsThemAndGoWhenItClearsThem) {
  postWithOldAndNewNotice();
  tapAt(kNotices);
  const auto hear = [this](DongtaiMessageListSelect fromOther) {
    fromOther.setCmd(30021);
    fromOther.countFields();
    service.app.sessionsOf(idOf("tianyuan")).at(0)->push(fromOther);
    phone.advance(1);
  };
  DongtaiMessageListSelect read, cleared;
  read.maxSid = quint32(FeedNotices::newestNotice());
  hear(read);
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 0);
  EXPECT_TRUE(phone.shows("新评论"));
  EXPECT_FALSE(phone.shows("旧评论"));
  EXPECT_TRUE(phone.shows("查看更早的消息"));
  for (const MessageList* notice : accountStore().main().find<MessageList>())
    cleared.dongtaiMessageLists.append({quint32(notice->sId()), MessageList::kDeleting});
  hear(cleared);
  EXPECT_FALSE(phone.shows("查看更早的消息"));
  EXPECT_TRUE(phone.shows("暂无消息！"));
}

TEST_F(Feed, NoticesCanBeLeftInTheMiddleOfScrollingWhileOthersWrite) {
  open("tianyuan");
  const quint32 id = post("tianyuan", "我的");
  for (int i = 0; i < 30; ++i) desk.comment(id, idOf("suqing"), {.content = "好"});
  phone.advance(1);
  tapAt(kNotices);
  phone.wheel({160, 300}, {0, -300});
  phone.key(Qt::Key_Escape);
  for (int i = 0; i < 8; ++i) {
    desk.comment(id, idOf("chenmo"), {.content = "好"});
    phone.advance(0.05);
  }
  phone.advance(0.7);
  EXPECT_EQ(topScreen(), "MainController");
  EXPECT_TRUE(phone.texts().contains("8")) << "what came since is new";
}

TEST_F(Feed, ANoticeThatCameAboveTheRowsInViewIsStillNewAfterwards) {
  open("tianyuan");
  const quint32 id = post("tianyuan", "我的");
  for (int i = 0; i < 30; ++i) desk.comment(id, idOf("suqing"), {.content = "好"});
  phone.advance(1);
  const auto comesAbove = [&](const QString& comment) {
    phone.wheel({160, 300}, {0, -300});
    phone.advance(1);
    desk.comment(id, idOf("chenmo"), {.content = comment});
    phone.advance(1);
  };
  const auto unread = [] { return accountStore().main().count<MessageList>(MessageList::unread()); };
  tapAt(kNotices);
  comesAbove("谁带蛋糕？");
  back();
  EXPECT_EQ(unread(), 1);
  tapAt(kNotices);
  EXPECT_TRUE(phone.shows("谁带蛋糕？"));
  tap("查看更早的消息");
  comesAbove("谁带盘子？");
  tap("清空");
  tap("确定");
  EXPECT_FALSE(phone.shows("谁带蛋糕？"));
  EXPECT_TRUE(phone.shows("谁带盘子？"));
  back();
  EXPECT_EQ(unread(), 0);
}

TEST_F(Feed, RowsThatWereUsedBeforeActOnWhatTheyShow) {
  for (int i = 0; i < 12; ++i) post(i < 8 ? "luoxin" : "chenmo", "又一条");
  open("tianyuan");
  const auto showEnd = [this] {
    TableView& table = find<TableView>();
    table.setContentOffset(table.restingOffset({0, table.contentSize().height()}));
    phone.settle();
  };
  showEnd();
  tap(find<AvatarView>());
  EXPECT_EQ(main()->navigationController()->topViewController()->title(), "罗欣");
  back();

  timeline().setContentOffset({0, 0});
  phone.settle();
  const quint32 id = post("tianyuan", "我的");
  for (int i = 0; i < 12; ++i) desk.comment(id, idOf("suqing"), {.content = QString("第%1条").arg(i)});
  phone.advance(1);
  tapAt(kNotices);
  showEnd();
  const QPointF place = ScreenDriver::middleOf(*phone.viewShowing("第0条"));
  phone.drag(place, place - QPointF(160, 0));
  phone.advance(1);
  tapAt({300, place.y()});
  EXPECT_FALSE(phone.shows("第0条"));
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::listed()), 11);
}

TEST_F(Feed, WhatIsBeingReadStaysInPlaceWhenPostsArriveAboveIt) {
  open("hejing");
  for (int i = 0; i < 14; ++i) post("chenmo", QString("第%1条").arg(i));
  timeline().setContentOffset({0, 500});
  phone.settle();
  const QPointF before = ScreenDriver::middleOf(*phone.viewShowing("第8条"));
  desk.comment(post("suqing", "最新"), idOf("chenmo"), {.content = "沙发"});
  phone.advance(1);
  EXPECT_EQ(ScreenDriver::middleOf(*phone.viewShowing("第8条")), before);

  timeline().setContentOffset({0, 60});
  phone.settle();
  const QPointF belowHeader = placeOf("第13条");
  post("suqing", "最新");
  phone.advance(1);
  EXPECT_EQ(placeOf("第13条"), belowHeader);
  timeline().setContentOffset({0, 500});
  timeline().setContentOffset({}, true);
  phone.advance(0.1);
  post("suqing", "最新");
  phone.advance(1);
  EXPECT_EQ(timeline().contentOffset().y(), 0) << "whoever is on his way to the newest arrives there";
}

TEST_F(Feed, WhatIsReadBelowALongDiscussionStaysWhenThatGrowsOrGoes) {
  open("hejing");
  const quint32 oldest = post("chenmo", "最早");
  for (int i = 0; i < 14; ++i) post("chenmo", QString("第%1条").arg(i));
  const auto postDiscussed = [this] {
    const quint32 id = post("suqing", "夏日聚会");
    for (int i = 0; i < 20; ++i) desk.comment(id, idOf("chenmo"), {.content = "沙发"});
    phone.advance(1);
    return id;
  };
  const quint32 party = postDiscussed();
  timeline().setContentOffset({0, timeline().rectForRow({0, 0}).bottom() - 100});
  phone.settle();
  const QPointF before = placeOf("第13条");
  desk.comment(party, idOf("luoxin"), {.content = "好玩"});
  phone.advance(1);
  EXPECT_EQ(placeOf("第13条"), before);
  desk.removePost(party);
  phone.advance(1);
  EXPECT_EQ(placeOf("第13条"), before);

  timeline().setContentOffset({0, timeline().rectForRow({0, 2}).top() + 20});
  phone.settle();
  const auto heart = [this] {
    return ScreenDriver::middleOf(*static_cast<CircleCell&>(*timeline().cellForRow({0, 2})).likeBtn());
  };
  const QPointF pressed = heart();
  tapAt(pressed);
  EXPECT_EQ(heart(), pressed) << "still under the pointer, above a new line";

  timeline().scrollToRow({0, timeline().numberOfRows(0) - 1}, ScrollPosition::kBottom, false);
  phone.settle();
  desk.removePost(oldest);
  phone.advance(1);
  EXPECT_EQ(timeline().bounds().bottom(), timeline().contentSize().height()) << "nothing is left below it";

  const quint32 last = postDiscussed();
  timeline().scrollToRow({0, 1}, ScrollPosition::kBottom, false);
  phone.settle();
  tap(*static_cast<CircleCell&>(*timeline().cellForRow({0, 1})).commentBtn());
  desk.removePost(last);
  phone.advance(1);
  EXPECT_EQ(timeline().contentOffset().y(), 0) << "pulled down to hold the one that is being answered";
}

TEST_F(Feed, ThePostThatIsBeingAnsweredStaysInViewWhenOthersArriveAboveIt) {
  open("hejing");
  for (int i = 0; i < 9; ++i) post("chenmo", QString("第%1条").arg(i));
  phone.advance(1);
  const auto rowOf = [this](const QString& words) -> CircleCell& {
    std::vector<CircleCell*> posts;
    findIn(timeline(), posts);
    for (CircleCell* cell : posts) {
      if (cell->dongTai()->content().contains(words)) return *cell;
    }
    throw std::runtime_error("not there");
  };
  const auto answer = [&](const QString& words) { tap(*rowOf(words).commentBtn()); };
  answer("第8条");  // the first, below the header
  const QPointF place = placeOf("第8条");
  for (int i = 0; i < 3; ++i) post("suqing", "最新");
  phone.advance(1);
  EXPECT_EQ(placeOf("第8条"), place);
  phone.key(Qt::Key_Escape);
  phone.advance(1);

  timeline().setContentOffset({0, 300});
  phone.settle();
  answer("第5条");
  for (int i = 0; i < 3; ++i) post("suqing", "最新");
  for (int line = 0; line < 3; ++line) {
    phone.type(QString(20, QChar(0x597d)));  // the field grows
    phone.advance(0.1);                      // and the posts are still making way
  }
  phone.advance(1);
  phone.keepPicture("feed-answering");
  const CircleCell& answered = rowOf("第5条");
  EXPECT_LE(answered.convert(answered.bounds(), nullptr).bottom(),
            find<CircleInputBar>().convert(QPointF(), nullptr).y() + 1);
}

TEST_F(Feed, ANewCoverIsFetchedOnceAndStaysAndTheUsersOwnReachesTheServer) {
  const quint32 user = idOf("guanghao");
  const auto setElsewhere = [&](quint32 fileId) {
    const QByteArray picture = scenery::jpeg(scenery::Kind::kSea, fileId, {400, 100});
    service.attachments.files.put(user, fileId, picture);
    service.covers.set(user, fileId, quint32(picture.size()));
  };
  const auto comeAgain = [this] {
    tapAt({40, 545});
    tap("同事圈");
  };
  setElsewhere(41);
  open("guanghao");
  setElsewhere(42);
  comeAgain();
  service.attachments.files.remove(user, 42);
  for (int visit = 0; visit < 3; ++visit) comeAgain();
  EXPECT_TRUE(CoverService::pathOf(user).endsWith("/42.png") && files::fileExist(CoverService::pathOf(user)));
  EXPECT_EQ(find<CoverView>().height(), 210) << "no strip stays empty above a low one";
  EXPECT_EQ(filesIn("circle/headerImage"), 1);

  TestPhotoLibrary library;
  library.add("湖.jpg", TestPhotoLibrary::plain({400, 300}, Qt::red));
  tapAt(kCover);
  phone.keepPicture("feed-change-cover");
  tap("从相册选择");
  tap("相机胶卷");
  tap("湖");
  tap("选取");
  phone.advance(2);
  comeAgain();
  EXPECT_GT(phone.pixel(kCover).red(), 240);
  EXPECT_LT(phone.pixel(kCover).blue(), 20);
  EXPECT_EQ(filesIn("circle/headerImage"), 1);
  EXPECT_TRUE(
      service.attachments.files.content(user, QFileInfo(CoverService::pathOf(user)).baseName().toUInt()));
  EXPECT_EQ(library.pictures().size(), 1u);

  const QTemporaryDir camera;
  TestPhotoLibrary::plain({120, 90}, Qt::green).save(camera.filePath("1.png"));
  const SiteSettingsOverride photos({{"cameraFolder", camera.path()}});
  tapAt(kCover);
  tap("拍一张");
  tap("拍照");
  tap("使用照片");
  phone.advance(2);
  EXPECT_EQ(library.pictures().size(), 2u) << "only a new photo is kept there";
}

TEST_F(Feed, APullSendsTheCoverThatCouldNotLeave) {
  const quint32 user = idOf("gaofei");
  open("gaofei");
  post("chenmo", "周五团建");
  service.attachments.setFaults({.largestFile = 10});
  ASSERT_TRUE(CoverService::dongtaiBackgroundSet(scenery::jpeg(scenery::Kind::kSea, 1, {200, 200})));
  const quint32 cover = QFileInfo(CoverService::pathOf(user)).baseName().toUInt();
  phone.advance(30);
  service.attachments.setFaults({});

  const auto pull = [&](double distance) {
    phone.drag({160, 120}, {160, 120 + distance}, 0.6);
    phone.advance(2);
  };
  pull(40);
  EXPECT_FALSE(service.attachments.files.content(user, cover)) << "not far enough";
  pull(300);
  EXPECT_TRUE(service.attachments.files.content(user, cover));
  EXPECT_THROW(find<RefreshMark>(), std::runtime_error) << "it has stopped turning";
}

TEST_F(Feed, AFingerThatLeavesACommentAnswersNobody) {
  open("gaofei");
  desk.comment(post("chenmo", "文"), idOf("suqing"), {.content = "收到了谢谢"});
  phone.advance(1);
  const QPointF place = placeOf("谢谢");
  const QPointF beside = place + QPointF(40, 0);
  const QColor plain = phone.pixel(beside);
  for (const QPointF way : {QPointF(0, 60), QPointF(-place.x() + 5, 0)}) {
    phone.press(place);
    phone.advance(0.3);
    EXPECT_NE(phone.pixel(beside), plain);
    for (const double part : {0.3, 0.6, 1.0}) phone.move(place + way * part);
    phone.release();
    phone.advance(1.5);
    EXPECT_EQ(phone.pixel(beside), plain);
    EXPECT_FALSE(WindowStack::shared().firstResponder());
  }
}

TEST_F(Feed, TheAnswersAboutCoversAreReadAsTheServerWritesThem) {
  using wire::bytes;
  const quint32 user = idOf("linyue"), colleague = idOf("suqing");
  open("linyue");
  const auto answer = [&](quint16 cmd, const QByteArray& body) {
    service.im.sessionsOf(user).at(0)->push(cmd, body);
    phone.advance(1);
  };
  const auto coverOf = [](qint64 person) {
    return accountStore().main().first<DongtaiCover>({"personId = %lld", person});
  };
  const QByteArray picture = scenery::jpeg(scenery::Kind::kSea, 1, {200, 200});
  const auto size = quint32(picture.size());

  // Transaction, person, file, its size, time. Without a file or a time there is no cover.
  answer(230, bytes(7u, colleague, 0u, size, 1000u));
  answer(230, bytes(7u, colleague, 51u, size, 0u));
  EXPECT_FALSE(coverOf(colleague));
  answer(230, bytes(7u, colleague, 51u, size, 3'000'000'000u));  // before it has been uploaded
  phone.advance(20);
  for (const quint32 file : {51, 52}) service.attachments.files.put(colleague, file, picture);
  answer(230, bytes(7u, colleague, 51u, size, 3'000'000'000u));
  answer(230, bytes(7u, colleague, 52u, size, 1000u));  // older
  ASSERT_TRUE(coverOf(colleague));
  EXPECT_EQ(coverOf(colleague)->updateTime(), 3e9);
  EXPECT_TRUE(CoverService::pathOf(colleague).endsWith("/51.png"));
  EXPECT_EQ(QFileInfo(CoverService::pathOf(colleague)).size(), size);

  // Transaction, state, time. The service itself doesn't get the request.
  network.fate = [](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    return isFromClient && header && header->mCmd == 227 ? LoopbackNetwork::Copies{}
                                                         : LoopbackNetwork::Copies{0};
  };
  ASSERT_TRUE(CoverService::dongtaiBackgroundSet(picture));
  answer(228, bytes(8u, 1u, 2000u));
  EXPECT_EQ(coverOf(user)->state(), 0) << "refused";
  answer(228, bytes(8u, 0u, 2001u));
  EXPECT_EQ(coverOf(user)->state(), 1);
  EXPECT_EQ(coverOf(user)->updateTime(), 2001);
}

TEST_F(Feed, AdvertisementsAreAskedForFromTheNewestThatIsStored) {
  open("linyue");
  RequestLog log(network, CommandTable::imServer());
  const auto askedFrom = [&](quint32 time) {
    AdService::getCircleAdMsg();
    phone.advance(0.1);
    return log.take().contains({258, wire::bytes(time)});
  };
  EXPECT_TRUE(askedFrom(0));
  accountStore().save([](SaveContext& save) {
    for (const double since2001 : {100, 300, 200}) save.create<DongTaiAdMsg>()->setLogTime(since2001);
  });
  EXPECT_TRUE(askedFrom(978'307'500));
  accountStore().save([](SaveContext& save) {
    for (auto* advertisement : save.find<DongTaiAdMsg>()) save.remove(advertisement);
  });
  network.fate = nullptr;
}

TEST_F(Feed, SigningOutInTheMiddleOfAPushLosesNothingAndLeavesNothingToTheNextUser) {
  constexpr int kPosts = 40;
  const quint32 department = service.organisation.personWithId(idOf("suqing"))->departmentId;
  open("suqing");
  desk.writeHistory([&] {
    for (int i = 0; i < kPosts; ++i) {
      desk.post({.authorId = idOf("chenmo"),
                 .content = "内部",
                 .recvDepPackets = {{.recv_dep_ids = {department}}}});
    }
  });
  const auto posts = accountStore().live<DongTai>();
  const auto answers = std::make_shared<LiveResultsDelegate>();
  int storedThen = 0;
  answers->didChangeContent = [&] {
    if (storedThen > 0) return;
    storedThen = posts->count();
    runOnMain([] { main()->dismissSelfAnimated(false); });
  };
  posts->delegate = answers;
  desk.signedIn(*service.app.sessionsOf(idOf("suqing")).at(0));
  phone.advance(2);
  ASSERT_TRUE(form());
  EXPECT_THAT(storedThen, testing::AllOf(testing::Gt(0), testing::Lt(kPosts)));

  open("malong");
  EXPECT_EQ(accountStore().main().count<DongTai>() + accountStore().main().count<UnRecvDongTaiList>(), 0);
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  open("suqing");
  EXPECT_EQ(accountStore().main().count<DongTai>(), kPosts);
}

TEST_F(Feed, InTheComposerPicturesAreTakenLookedAtAndDeletedAndThePlaceIsKeptBack) {
  const QTemporaryDir camera;
  TestPhotoLibrary::plain({120, 90}, Qt::green).save(camera.filePath("1.png"));
  const SiteSettingsOverride site({{"cameraFolder", camera.path()},
                                   {"position", "120.1302, 30.2595"},
                                   {"positionAddress", "DE, 德国, 柏林"}});
  open("dengkai");
  tapAt(kWrite);
  for (int shot = 0; shot < 3; ++shot) {
    tap(*find<CircleSendActionBar>().photographButton);
    tap("拍照");
    tap("使用照片");
    phone.advance(1);
  }
  ASSERT_EQ(find<ImagesDisplayView>().count(), 3);
  const auto deleteShown = [this] {
    phone.rightClick({160, 284});
    phone.advance(1);
    tap("删除");
    phone.advance(1);
  };
  const auto browse = [this](int index) {
    const ImagesDisplayView& grid = find<ImagesDisplayView>();
    tapAt(grid.convert(grid.tileFrame(index).center(), nullptr));
  };
  const QDir folder(Accountx::currentAccount()->absoluteFilePathWithKFolder("circle/attach"));
  const QStringList taken = folder.entryList(QDir::Files);
  browse(1);
  deleteShown();
  EXPECT_EQ(folder.entryList(QDir::Files), QStringList({taken[0], taken[2]}));
  deleteShown();
  EXPECT_EQ(filesIn("circle/attach") + filesIn("circle/attachThumb"), 2);
  deleteShown();
  EXPECT_EQ(filesIn("circle/attach") + filesIn("circle/attachThumb"), 0);
  const quint32 before = desk.lastPostId();
  tap("发送");
  EXPECT_EQ(desk.lastPostId(), before) << "there is nothing to send";

  tap("德国，柏林");
  EXPECT_TRUE(phone.shows("位置信息已关闭"));
  tapAt({160, 80});
  phone.type("好");
  tap(*find<CircleSendActionBar>().atButton);
  pickSuqing();
  tap(*find<CircleSendActionBar>().expressionButton);
  const auto panel = find<EmotionListView>().delegate().lock();
  panel->didTouchEmotionListView("[/:WEIXIAO]");
  panel->emoticonViewDeleteButtonPressed();
  panel->emoticonViewDeleteButtonPressed();  // into the mention, which is then none
  tap("发送");
  const DongtaiPacketContent& content = *desk.postWithId(desk.lastPostId())->dongtaiPacketContent;
  EXPECT_EQ(content.content, "好@苏");
  EXPECT_TRUE(content.atids.isEmpty());
  EXPECT_EQ(content.is_position, 1);
}

TEST_F(Feed, APhotoOnADriveThatIsOutOfReachDoesNotHoldTheComposer) {
  TestPhotoLibrary library;
  library.add("网盘.jpg", TestPhotoLibrary::plain({80, 60}, Qt::blue));
  open("dengkai");
  tapAt(kWrite);
  const CircleSendActionBar& bar = find<CircleSendActionBar>();
  tap(*bar.albumButton);
  const auto picker = std::dynamic_pointer_cast<KPImagePickerController>(
      bar.controllerAbove<ViewController>()->presentedViewController());
  ASSERT_TRUE(picker);
  withSilentDrive([&] { picker->didFinishPickingAssets(library.pictures()); });
  phone.advance(1);
  EXPECT_EQ(find<ImagesDisplayView>().count(), 1) << "it comes late";
}

TEST_F(Feed, PicturesBelowALongTextAreSeenWhenTheyHaveBeenChosen) {
  TestPhotoLibrary library;
  library.addData("图.jpg", scenery::jpeg(scenery::Kind::kSea, 1, {160, 120}));
  open("dengkai");
  tapAt(kWrite);
  phone.type(QString("很长的动态。").repeated(100));
  tap(*find<CircleSendActionBar>().albumButton);
  tap("相机胶卷");
  tap("图");
  tap("完成");
  phone.advance(1);
  const ImagesDisplayView& grid = find<ImagesDisplayView>();
  ASSERT_EQ(grid.count(), 1);
  EXPECT_LT(grid.convert(grid.tileFrame(0), nullptr).bottom(),
            ScreenDriver::middleOf(*phone.viewShowing("全部")).y());
}

TEST_F(Feed, OnItsOwnScreenAPostIsAnsweredAndDeleted) {
  open("pengbo");
  const quint32 id = post("pengbo", "我的动态正文");
  desk.comment(id, idOf("chenmo"), {.content = "真好"});
  const quint32 asked = desk.comment(id, idOf("suqing"), {.content = "在哪里拍的"});
  tap(find<AvatarView>());
  tap("我的动态正文");
  phone.rightClick(placeOf("在哪里拍的"));
  phone.advance(0.5);
  tap("复制");
  EXPECT_EQ(clipboard::text(), "在哪里拍的");
  tapWords("在哪里拍的");
  phone.type("西湖");
  phone.drag({60, 100}, {260, 100});  // to choose words of the post
  phone.advance(1);
  EXPECT_FALSE(phone.shows("西湖")) << "a touch beside the bar puts it away";
  tapWords("在哪里拍的");
  tap(*find<CircleInputBar>().atButton());
  pickSuqing("边");
  // Its author takes the comment back meanwhile.
  accountStore().save([](SaveContext& save) {
    save.removeAll(save.find<DongTaiComment>());
    for (DongTai* post : save.find<DongTai>()) post->refresh();
  });
  send("");
  const auto& answer = desk.postWithId(id)->dongtaiPacketComments.last().content;
  EXPECT_EQ(answer.content, "西湖边");
  EXPECT_EQ(std::pair(answer.replyId, answer.replyCommentId), std::pair(idOf("suqing"), asked));

  tap(" 删除 ");
  tap("确定");
  EXPECT_EQ(desk.postWithId(id)->state, 1);
  EXPECT_EQ(topScreen(), "PersonCircleViewController");
  EXPECT_FALSE(phone.shows("该动态已被删除！"));
}

TEST_F(Feed, WhatIsHalfWrittenOnTheScreenOfAPostWaitsThere) {
  open("pengbo");
  const quint32 id = post("chenmo", "几点开会"), other = post("chenmo", "在哪里开会");
  const auto comment = [this](const QString& text) {
    tapWords(text);
    tap("评论");
  };
  comment("几点开会");
  phone.type("问问");
  tap(*find<CircleInputBar>().atButton());
  pickSuqing("，我");
  back();  // to look it up
  comment("在哪里开会");
  send("三楼");
  back();
  comment("几点开会");
  send("也想知道");
  back();
  comment("几点开会");
  send("");
  EXPECT_THAT(entriesOf(other), ElementsAre("三楼"));
  ASSERT_THAT(entriesOf(id), ElementsAre("问问，我也想知道"));
  EXPECT_EQ(
      AtInfo::convertToInfoStringWithAtInfos(desk.postWithId(id)->dongtaiPacketComments[0].content.atIds),
      QString("2,%1").arg(idOf("suqing")));

  back();
  // On a post that the server didn't know yet when it was opened.
  post_taps::openDetail(
      DongTaiService::sendDongtai({.authorId = idOf("pengbo"), .content = "我订好了"})->sId());
  phone.advance(1);
  tap("评论");
  phone.type("六点见");
  back();
  comment("我订好了");
  send("");
  EXPECT_THAT(entriesOf(desk.lastPostId()), ElementsAre("六点见"));
}

TEST_F(Feed, WhatIsHalfWrittenInTheTimelineBelongsToItsPost) {
  open("pengbo");
  const quint32 meeting = post("chenmo", "几点开会"), lunch = post("chenmo", "中午吃什么");
  // The post that came last stands first.
  const auto comment = [this](int row) {
    std::vector<CircleCell*> posts;
    findIn(timeline(), posts);
    std::ranges::sort(posts, {}, [](const CircleCell* cell) { return ScreenDriver::middleOf(*cell).y(); });
    tap(*posts[size_t(row)]->commentBtn());
  };
  comment(1);
  phone.type("下午");
  tap(*find<CircleInputBar>().atButton());
  pickSuqing();
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  comment(0);
  send("面条");
  comment(1);
  phone.type("三点");
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  tapWords("几点开会");
  tap("评论");
  send("吧");
  back();
  comment(1);
  send("");
  EXPECT_THAT(entriesOf(lunch), ElementsAre("面条"));
  EXPECT_THAT(entriesOf(meeting), ElementsAre("下午三点吧"));
  EXPECT_TRUE(desk.postWithId(lunch)->dongtaiPacketComments[0].content.atIds.isEmpty());
  EXPECT_EQ(desk.postWithId(meeting)->dongtaiPacketComments[0].content.atIds.size(), 1);
}

TEST_F(Feed, OnlyACommentThatWasBegunGoesOnWhenItsAuthorIsBackFromAChat) {
  open("pengbo");
  for (const QString& begun : {"", "面"}) {
    const quint32 lunch = post("chenmo", "中午吃什么");
    phone.advance(1);
    tap(*find<CircleCell>().commentBtn());
    phone.type(begun);
    router::openChatWithPerson(accountStore().main().first<Person>({"personId = %u", idOf("suqing")}));
    phone.advance(1);
    post("linyue", "我生病了");
    back();
    send("条");
    EXPECT_EQ(entriesOf(lunch), begun.isEmpty() ? QStringList() : QStringList("面条"));
  }
}

TEST_F(Feed, WhoIsBackAtAHalfWrittenCommentSeesWhatItIsAbout) {
  open("pengbo");
  for (int i = 0; i < 7; ++i) post("suqing", "早");
  const quint32 lunch = post("chenmo", "中午吃什么");
  tap(*find<CircleCell>().commentBtn());
  phone.type("面");
  const QPointF place = placeOf("中午吃什么");
  phone.key(Qt::Key_Tab, Qt::ControlModifier);
  phone.advance(1);
  for (int i = 0; i < 7; ++i) post("linyue", "最新");
  tap("同事圈");
  EXPECT_EQ(placeOf("中午吃什么"), place);
  send("条");
  EXPECT_THAT(entriesOf(lunch), ElementsAre("面条"));
  EXPECT_NO_THROW(placeOf("面条")) << "in view, or its author would write it again";
}

TEST_F(Feed, TheHeaderOfAPageLeadsToItsPersonAndOnlyTheOwnToTheCover) {
  constexpr QPointF kAvatar{282, 64 + 172};
  open("pengbo");
  post("chenmo", "他的");
  tapAt(kAvatar);
  tapAt(kCover);
  EXPECT_EQ(topScreen(), "CircleChangeBGViewController");
  back();
  tapAt(kAvatar);
  EXPECT_EQ(topScreen(), "MyInformationController");
  back();
  back();

  tapWords("陈默");
  EXPECT_EQ(main()->navigationController()->topViewController()->title(), "陈默");
  tapAt(kCover);
  EXPECT_EQ(topScreen(), "PersonCircleViewController");
  EXPECT_EQ(KeyFocus::pointerAt(kCover), Qt::ArrowCursor);
  tapAt(kAvatar);
  const auto card = main()->navigationController()->topViewController();
  EXPECT_NE(topScreen(), "PersonCircleViewController");
  router::openPersonFeed(Model::personWithId(idOf("chenmo")));
  phone.advance(1);
  tapAt(kAvatar);
  EXPECT_EQ(main()->navigationController()->topViewController(), card);
}

TEST_F(Feed, AllNoticesAreClearedAfterAQuestionAndStayAway) {
  open("tianyuan");
  const quint32 id = post("tianyuan", "我的");
  desk.comment(id, idOf("chenmo"), {.content = "一条评论"});
  desk.like(id, idOf("suqing"));
  phone.advance(1);
  tapAt(kNotices);
  tap("清空");
  tap("取消");
  EXPECT_TRUE(phone.shows("一条评论"));
  tap("清空");
  desk.comment(id, idOf("suqing"), {.content = "刚来的"});
  phone.advance(1);
  tap("确定");
  EXPECT_FALSE(phone.shows("一条评论"));
  EXPECT_TRUE(phone.shows("刚来的"));
  tap("清空");
  tap("确定");
  EXPECT_TRUE(phone.shows("暂无消息！"));
  desk.signedIn(*service.app.sessionsOf(idOf("tianyuan")).at(0));
  phone.advance(1);
  EXPECT_EQ(accountStore().main().count<MessageList>(), 0);
}

TEST_F(Feed, WhoeverEndsTheProgramHasReadTheOpenNoticesAndLeavesNoPickedPictures) {
  TestPhotoLibrary library;
  library.add("湖.jpg", TestPhotoLibrary::plain({80, 60}, Qt::blue));
  open("tianyuan");
  const quint32 id = post("tianyuan", "我的");
  desk.like(id, idOf("suqing"));
  phone.advance(1);
  tapAt(kNotices);
  account_events::willTerminate.run(Accountx::currentAccount());
  phone.advance(1);
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 0);
  back();

  // Also from the post that one of them has led to, but not what has come since.
  desk.comment(id, idOf("chenmo"), {.content = "真好看"});
  phone.advance(1);
  tapAt(kNotices);
  tapWords("真好看");
  ASSERT_EQ(topScreen(), "CircleDetailViewController");
  desk.like(id, idOf("chenmo"));
  phone.advance(1);
  account_events::willTerminate.run(Accountx::currentAccount());
  phone.advance(1);
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 1);
  back();

  // Nor what comes while the user has turned away from the open list.
  postNotification(kApplicationWillResignActiveNotification);
  desk.comment(id, idOf("chenmo"), {.content = "几点集合？"});
  phone.advance(1);
  account_events::willTerminate.run(Accountx::currentAccount());
  phone.advance(1);
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 1);
  postNotification(kApplicationDidBecomeActiveNotification);
  account_events::willTerminate.run(Accountx::currentAccount());
  phone.advance(1);
  EXPECT_EQ(accountStore().main().count<MessageList>(MessageList::unread()), 0);
  back();

  tapAt(kWrite);
  tap(*find<CircleSendActionBar>().albumButton);
  tap("相机胶卷");
  tap("湖");
  tap("完成");
  phone.advance(1);
  EXPECT_EQ(filesIn("circle/attach"), 1);
  account_events::willTerminate.run(Accountx::currentAccount());
  EXPECT_EQ(filesIn("circle/attach") + filesIn("circle/attachThumb"), 0);
}

TEST_F(Feed, ANoticeLeadsToItsPostAndALinkInItToItsOwnPlace) {
  open("tianyuan");
  const quint32 id = post("tianyuan", "\n我的" + QString(9, '\n'));
  desk.comment(id, idOf("chenmo"), {.content = "看 http://127.0.0.1/x 吧"});
  desk.comment(post("tianyuan", "另一条"), idOf("suqing"), {.content = "好"});
  phone.advance(1);
  tapAt(kNotices);
  EXPECT_TRUE(phone.texts().contains("我的")) << "beside its notice, without the blank lines";
  tapWords("http");
  EXPECT_TRUE(phone.shows("直接访问"));
  tap("取消");
  EXPECT_EQ(topScreen(), "MessageListViewController");

  // A click on an open row only closes it.
  phone.drag(placeOf("吧"), placeOf("吧") - QPointF(120, 0), 0.3);
  phone.advance(1);
  tapWords("http");
  EXPECT_FALSE(phone.shows("直接访问"));
  tapWords("吧");
  ASSERT_EQ(topScreen(), "CircleDetailViewController");
  EXPECT_EQ(find<CircleDetailCell>().dongTai()->sId(), id);
}

TEST_F(Feed, APressOnAPartOfAPostOpensOrCopiesThatPart) {
  open("pengbo");
  const quint32 original = postForwarded(QString("一行\n").repeated(6) + "最后一行");
  EXPECT_FALSE(phone.shows(" 删除 ")) << "others have written them";
  phone.rightClick(placeOf("看看"));
  phone.advance(0.5);
  desk.like(desk.lastPostId(), idOf("chenmo"));
  phone.advance(0.5);
  tap("复制");
  EXPECT_EQ(clipboard::text(), "看看") << "though somebody has liked it meanwhile";

  std::vector<CircleCell*> posts;
  findIn(timeline(), posts);
  const auto longOne =
      std::ranges::find(posts, original, [](const CircleCell* cell) { return cell->dongTai()->sId(); });
  ASSERT_NE(longOne, posts.end());
  for (const View* pressed : std::initializer_list<const View*>{
           (*longOne)->articleView()->articleLabel().get(), &find<SourceCircleView>()}) {
    tap(*pressed);
    ASSERT_EQ(topScreen(), "CircleDetailViewController");
    EXPECT_TRUE(phone.shows("最后一行"));
    back();
  }
  desk.removePost(original);
  phone.advance(1);
  tap(find<SourceCircleView>());
  EXPECT_TRUE(phone.shows("该动态已被删除！"));
  phone.advance(3);
  EXPECT_EQ(topScreen(), "MainController");
}

TEST_F(Feed, AForwardOfAForwardQuotesTheFirstPostAndStaysOneWhileSomebodyIsMentioned) {
  open("pengbo");
  const quint32 original = postForwarded("原文");
  tapWords("看看");
  tap("转发");
  tap(*find<CircleInputBar>().atButton());
  pickSuqing();
  send("");
  const DongtaiPacketContent& content = *desk.postWithId(desk.lastPostId())->dongtaiPacketContent;
  EXPECT_EQ(std::tuple(content.authorId, content.source_sid, content.source_contactid),
            std::tuple(idOf("pengbo"), original, idOf("suqing")));
  EXPECT_EQ(content.atids.size(), 1);
}

TEST_F(Feed, OnlyWhoHasTheRightPublishesOrDeletesWhatOthersWrote) {
  open("xiaran");
  desk.like(post("chenmo", "文"), idOf("suqing"));
  phone.advance(1);
  for (const bool may : {false, true}) {
    accountStore().save([may](SaveContext& save) {
      auto* rights = save.first<MobilePrivilege>();
      rights->setPublishCircleNews(may);
      rights->setDeleteCircleNews(may);
    });
    tapWords("文");
    EXPECT_EQ(phone.shows(" 删除 "), may);
    back();
    tapAt(kWrite);
    EXPECT_EQ(phone.shows("您没有发布动态权限"), !may);
    EXPECT_EQ(topScreen() == "CircleSendViewController", may);
    may ? back() : tap("确定");
  }
  tapWords("文");
  std::vector<AvatarView*> likers;
  findIn(find<CircleZanCell>(), likers);
  ASSERT_EQ(likers.size(), 1u);
  tap(*likers[0]);
  EXPECT_EQ(topScreen(), "PersonCircleViewController");
}

TEST_F(Feed, WhoHasLeftIsNotOpenedAndTakesHisPostsAlong) {
  open("hejing");
  post("suqing", "别人的");
  post("chenmo", "他的");
  post("hejing", "自己的");
  phone.advance(1);
  const auto setState = [this](qint16 state) {
    accountStore().save([&](SaveContext& save) {
      for (const char* person : {"chenmo", "hejing"})
        save.first<Person>({"personId = %u", idOf(person)})->setPersonState(state);
    });
  };
  setState(kStateDeleted);
  tapWords("何静");
  EXPECT_EQ(main()->navigationController()->topViewController()->title(), "我的动态");
  back();
  EXPECT_TRUE(phone.shows("自己的")) << "whatever the directory tells of the user";
  tapWords("陈默");
  EXPECT_TRUE(phone.shows("无该联系人信息！"));
  EXPECT_EQ(topScreen(), "MainController");
  EXPECT_FALSE(phone.shows("他的"));
  EXPECT_TRUE(phone.shows("别人的"));
  setState(0);
}

TEST_F(Feed, WhoIsNewInTheCompanyIsNamedBesideWhatHeWrites) {
  open("chenmo");
  const QScopedValueRollback company(service.organisation);
  const auto hire = [this](const QString& name) {
    Organisation& organisation = service.organisation;
    organisation.grow(0, int(organisation.persons().size()) + 1);
    Organisation::Person person = organisation.persons().last();
    person.name = name;
    organisation.change(person);
    return person.id;
  };
  desk.post({.authorId = hire("梁新"), .content = "大家好"});
  desk.comment(post("chenmo", "欢迎"), hire("何新"), {.content = "谢谢"});
  phone.advance(1);
  EXPECT_TRUE(phone.shows("梁新"));
  EXPECT_TRUE(phone.shows("何新:谢谢"));

  const quint32 writing = hire("罗新");
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.7}; };
  desk.post({.authorId = writing, .content = "我也是新来的"});
  phone.advance(0.9);
  tapWords(QString::number(writing));
  phone.advance(5);
  EXPECT_TRUE(phone.shows("罗新"));
  EXPECT_TRUE(phone.shows("我也是新来的")) << "though he was tapped before the server had told who he is";
}

TEST_F(Feed, WhatTheDirectoryLearnsLaterIsShownInTheFeed) {
  open("chenmo");
  const QScopedValueRollback company(service.organisation);
  Organisation& organisation = service.organisation;
  const auto name = [&](Organisation::Person person, const QString& name) {
    person.name = name;
    service.im.directory().change(person);
    phone.advance(1);
  };
  const auto hire = [&] {
    organisation.grow(0, int(organisation.persons().size()) + 1);
    return organisation.persons().last();
  };
  const Organisation::Person mentioned = hire(), writing = hire();
  const quint32 id = desk.post(
      {.authorId = idOf("suqing"), .content = "欢迎加入", .atids = {{2, mentioned.id}, {4, idOf("chenmo")}}});
  phone.advance(1);
  name(mentioned, "李新");
  EXPECT_TRUE(phone.shows("欢迎@李新加入"));
  desk.comment(id, writing.id, {.content = "我也是新来的"});
  phone.advance(1);
  name(writing, "何新");
  EXPECT_TRUE(phone.shows("何新:我也是新来的"));

  post_taps::openDetail(id);
  phone.advance(1);
  name(mentioned, "李小新");
  EXPECT_TRUE(phone.shows("欢迎@李小新加入"));
  name(writing, "何小新");
  EXPECT_TRUE(phone.shows("何小新"));
  // Nothing else need come from the server with a name.
  const auto store = [&](const QString& name) {
    accountStore().save([&](SaveContext& save) {
      save.first<Person>({"personId = %u", idOf("suqing")})->setName(name);
    });
    phone.advance(0.5);
  };
  store("苏晴晴");
  EXPECT_TRUE(phone.shows("苏晴晴"));
  back();

  tapAt(kNotices);
  store("苏小小");
  EXPECT_TRUE(phone.shows("苏小小"));
  for (const QString& renamed : {"苏小晴", "苏大晴"}) {
    name(*organisation.personWithId(idOf("suqing")), renamed);
    EXPECT_TRUE(phone.shows(renamed));
    back();
  }
}

TEST_F(Feed, APostGoesToAllAgainWhenItsAuthorHasThoughtBetter) {
  open("dengkai");
  tapAt(kWrite);
  phone.type(" ");
  tap(*find<CircleSendActionBar>().atButton);
  pickSuqing();
  tap("全部");
  tap("组织结构");
  phone.advance(1);
  tapAt({300, ScreenDriver::middleOf(*phone.viewShowing("产品设计部")).y()});
  tap("确定");
  tap("组织结构");
  tap("组织结构");
  phone.advance(1);
  tap("确定");  // still chosen
  ASSERT_EQ(topScreen(), "CircleSendViewController");
  tap("组织结构");
  tap("全部联系人");
  tap("发送");
  const DongtaiSinglePacket* const sent = desk.postWithId(desk.lastPostId());
  ASSERT_TRUE(sent);
  const DongtaiPacketContent& content = *sent->dongtaiPacketContent;
  EXPECT_TRUE(content.recvDepPackets.isEmpty());
  EXPECT_EQ(content.content, "") << "blanks are no text";
  EXPECT_EQ(AtInfo::convertToInfoStringWithAtInfos(content.atids), QString("0,%1").arg(idOf("suqing")));
}

TEST_F(Feed, WhatCannotBeForwardedOrIsRefusedSaysSo) {
  open("pengbo");
  const quint32 original = postForwarded("原文");
  desk.removePost(original);
  phone.advance(1);
  const quint32 last = desk.lastPostId();
  tapWords("看看");
  tap("转发");
  EXPECT_TRUE(phone.shows("该动态已被删除！"));
  phone.key(Qt::Key_Return);
  phone.advance(3);
  EXPECT_EQ(desk.lastPostId(), last);
  desk.refusal = 1;
  tap("评论");
  send("好");
  EXPECT_TRUE(phone.shows("评论发送失败"));
  phone.advance(3);
  back();
  post("pengbo", "自己的");
  tap(" 删除 ");
  tap("确定");
  EXPECT_TRUE(phone.shows("删除失败"));
  EXPECT_TRUE(phone.shows("自己的"));
}

TEST_F(Feed, PicturesOfManyBytesAreStillWorthSeeing) {
  TestPhotoLibrary library;
  const QByteArray manyBytes(13'000'000, '\0');
  library.addData("海.jpg", scenery::jpeg(scenery::Kind::kSea, 1, {1600, 1200}) + manyBytes);
  library.addData("长图.jpg", scenery::jpeg(scenery::Kind::kSea, 1, {600, 6000}) + manyBytes);
  open("dengkai");
  tapAt(kWrite);
  tap(*find<CircleSendActionBar>().albumButton);
  tap("相机胶卷");
  tap("海");
  tap("长图");
  tap("完成");
  phone.advance(1);
  tap("发送");
  phone.advance(1);
  QList<QSize> sizes;
  for (const auto& picture : desk.postWithId(desk.lastPostId())->dongtaiPacketContent->imagePackets) {
    const auto sent = service.attachments.files.content(idOf("dengkai"), picture.imageId);
    sizes << QImage::fromData(sent.value_or("")).size();
  }
  EXPECT_THAT(sizes, ElementsAre(QSize(652, 489), QSize(489, 4890)));
}

TEST_F(Feed, PicturesGetThroughAlthoughTheirConnectionBreaks) {
  TestPhotoLibrary library;
  const QByteArray picture = scenery::jpeg(scenery::Kind::kSea, 1, {800, 600});
  library.addData("海.jpg", picture);
  open("dengkai");
  service.attachments.setFaults({.cutAt = 1000});
  tapAt(kWrite);
  tap(*find<CircleSendActionBar>().albumButton);
  tap("相机胶卷");
  tap("海");
  tap("完成");
  phone.advance(1);
  tap("发送");
  phone.advance(10);
  Reachability::fix(NetworkKind::kNone);  // which ends the session, and all transfers with it
  phone.advance(3);
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(60);  // their server takes its time to start anew
  EXPECT_EQ(desk.lastPostId(), 0);
  EXPECT_FALSE(phone.shows("发送失败"));
  service.attachments.setFaults({});
  phone.advance(40);
  const DongtaiSinglePacket* const sent = desk.postWithId(desk.lastPostId());
  ASSERT_TRUE(sent);
  EXPECT_EQ(sent->dongtaiPacketContent->imagePackets.size(), 1);

  service.attachments.setFaults({.cutAt = 1000});
  const AttachInfoVo file = service.offerAttachment(idOf("chenmo"), "海.jpg", picture);
  desk.post({.authorId = idOf("chenmo"),
             .imagePackets = {{.imageId = file.attachId, .imageDataLen = file.attachSize}}});
  phone.advance(60);
  EXPECT_FALSE(find<CustomImageView>().hasPicture());
  service.attachments.setFaults({});
  phone.advance(40);
  EXPECT_TRUE(find<CustomImageView>().hasPicture());
}

TEST_F(Feed, PicturesThatAreScrolledPastOnASlowLineDontHoldUpThoseInView) {
  constexpr int kPosts = 30, kPictures = 9;
  const QByteArray picture = scenery::jpeg(scenery::Kind::kSea, 1, {40, 30});
  const auto size = quint32(picture.size());
  for (quint32 file = 100; file < 100 + kPosts * kPictures; file += kPictures) {
    DongtaiPacketContent content{.authorId = idOf("chenmo")};
    for (quint32 i = file; i < file + kPictures; ++i) {
      service.attachments.files.put(idOf("chenmo"), i, picture);
      content.imagePackets.append({i, size, 30, 40});
    }
    desk.post(content);
  }
  const auto areSeen = [this] {
    std::vector<CustomImageView*> pictures;
    findIn(timeline(), pictures);
    return std::ranges::all_of(pictures, &CustomImageView::hasPicture);
  };
  service.attachments.setFaults({.stallAt = 0});
  open("liuyang");
  const auto scroll = [this](double way) {
    for (int i = 0; i < 40; ++i) {
      phone.wheel({150, 300}, {0, way});
      phone.advance(0.3);
    }
  };
  scroll(-300);
  EXPECT_FALSE(areSeen());
  service.attachments.setFaults({});
  phone.advance(3);
  EXPECT_TRUE(areSeen());
  EXPECT_LT(filesIn("circle/attachThumb"), kPosts * kPictures / 3);
  scroll(300);
  phone.advance(1);
  EXPECT_TRUE(areSeen()) << "when one comes back to them";
}

// Three people write, comment, like, forward and delete, while datagrams are lost, doubled and late, the
// network goes and the app server restarts. In the end each has what the server has, and nothing hangs in
// between.
TEST_F(Feed, HoweverBadTheNetworkAllSeeTheSameFeedInTheEnd) {
  const QStringList people{"linyue", "chenmo", "suqing"};
  for (quint32 seed = 1; seed <= 4; ++seed) {
    SCOPED_TRACE(seed);
    std::mt19937 dice{seed};
    const auto chance = [&](quint32 of) { return dice() % of == 0; };
    const auto stored = [&](const char* which) {
      const auto rows = accountStore().main().find<DongTai>(which);
      return rows.isEmpty() ? nullptr : rows[dice() % rows.size()];
    };
    QStringList did;
    for (const QString& person : people) {
      open(person);
      const qint64 user = idOf(person);
      const QList<quint32> others{idOf(people[0]), idOf(people[1]), idOf(people[2])};
      network.fate = LoopbackNetwork::badWeather(0.2, 0.2, 1.5, seed);
      did << "\n" + person;
      for (int step = 0; step < 12; ++step) {
        const DongTai* post = stored("state = 0");
        const auto words = [&] { return QString("第%1句").arg(dice() % 3); };
        const quint32 act = post ? dice() % 8 : 0;
        if (act == 0) {
          did << "post";
          DongTaiService::sendDongtai({.authorId = user, .content = words()});
        } else if (act == 1) {
          did << "comment";
          DongTaiService::sendDongtaiComment(post->sId(), user, 0, {}, words(), 0, 0);
        } else if (act == 2 || act == 3) {
          did << (post->isMyLike() ? "unlike" : "like");
          post->isMyLike() ? DongTaiService::cancelZan(post->sId(), user)
                           : DongTaiService::sendDongtaiZan(post->sId(), user);
        } else if (act == 4) {
          did << "forward";
          DongTaiService::sendDongtai({.authorId = user,
                                       .sourceId = post->sId(),
                                       .sourceContactid = post->authorId(),
                                       .content = "转发"});
        } else if (act == 5) {
          did << "elsewhere";
          const quint32 other = others[dice() % 3];
          chance(2) ? desk.comment(quint32(post->sId()), other, {.content = words()})
                    : desk.like(quint32(post->sId()), other);
        } else if (act == 6) {
          const auto own = accountStore().main().find<DongTaiComment>(
              {"type = 0 and authorId = %lld and state < 1", user});
          if (!own.isEmpty())
            did << "uncomment", DongTaiService::deleteDongtaiComment(*own[dice() % own.size()]);
        } else if (const auto own =
                       accountStore().main().find<DongTai>({"authorId = %lld and state < 1", user});
                   own.size() > 3) {
          did << "delete";
          DongTaiService::deleteDongtai(own[dice() % own.size()]->sId());
        }
        phone.advance(0.1 * (dice() % 20));
        if (chance(9)) did << "RESTART", service.app.restart();
        if (chance(9)) {
          did << "OFF";
          Reachability::fix(NetworkKind::kNone);
          phone.advance(0.1 * (dice() % 30));
          Reachability::fix(NetworkKind::kWifi);
        }
      }
      network.fate = nullptr;
      phone.advance(chance(2) ? 1 : 200);
      main()->dismissSelfAnimated(false);
      phone.advance(1);
    }
    for (const QString& person : people) {
      open(person);
      phone.advance(200);
      QStringList here, atServer;
      ObjectContext& store = accountStore().main();
      for (const DongTai* post : store.find<DongTai>()) {
        if (DongTaiService::hasFailed(*post)) continue;
        here << QString("%1:%2 %3").arg(post->sId()).arg(post->state()).arg(post->content());
        for (const auto* entry : store.find<DongTaiComment>({"dongTaiSId = %lld", post->sId()})) {
          if (!DongTaiService::hasFailed(*entry))
            here << QString("%1:%2:%3 %4")
                        .arg(post->sId())
                        .arg(entry->sId())
                        .arg(entry->state())
                        .arg(entry->type() ? "♥" : entry->content());
        }
      }
      for (quint32 id = 1; const DongtaiSinglePacket* post = desk.postAfter(id); id = post->sid + 1) {
        if (post->state != 0) continue;
        atServer << QString("%1:0 %2").arg(post->sid).arg(post->dongtaiPacketContent->content);
        for (const auto& entry : post->dongtaiPacketComments) {
          if (entry.actionType == 0)
            atServer << QString("%1:%2:0 %3")
                            .arg(post->sid)
                            .arg(entry.sid)
                            .arg(entry.type ? "♥" : entry.content.content);
        }
      }
      here.sort();
      atServer.sort();
      EXPECT_EQ(here, atServer) << qPrintable(person + did.join(" "));
      main()->dismissSelfAnimated(false);
      phone.advance(1);
    }
    for (quint32 id = 1; const DongtaiSinglePacket* post = desk.postAfter(id); id = post->sid + 1)
      desk.removePost(post->sid);
  }
}

}  // namespace
