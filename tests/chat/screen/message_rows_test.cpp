// Messages as the chat shows them: layout, rows, and a table that doesn't jump.
#include "api/accountx.h"
#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "support/screen_driver.h"
#include "transfer/file_translation.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QRandomGenerator>

namespace {

constexpr qint64 kMe = 1, kOther = 2;
constexpr double kTime = 31.8;  // the room of the time above a message

class MessageRows : public testing::Test {
 protected:
  MessageRows() {
    QDir(folders::documents()).removeRecursively();
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.com");
    account->setPersonId(kMe);
    Accountx::setCurrentAccount(account);
    EXPECT_TRUE(DbManager::setupDbWithAccount());
    driver.settle();
    save([](SaveContext& save) {
      const auto person = [&](qint64 id, const QString& name, const QString& picture) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(name);
        person->setHeadPic(picture);
        return person;
      };
      person(kMe, "林悦", "1");
      save.create<SingleChat>()->setPartners({person(kOther, "陈思远", "3")});
      save.create<GroupChat>();
    });
  }
  ~MessageRows() override {
    accountStore().close();
    driver.settle();
    Accountx::setCurrentAccount(nullptr);
  }

  void save(const ObjectStore::SaveBlock& block) {
    EXPECT_FALSE(accountStore().save(block).isFailure());
    driver.settle();
  }
  // A message of the single chat, or of the group.
  template <class Detail = SingleChatDetail>
  BaseChat* message(qint64 from, const QString& text, double time = 0,
                    const std::type_identity_t<std::function<void(SaveContext&, Detail&)>>& edit = {}) {
    ObjectId id;
    save([&](SaveContext& save) {
      auto* chat = save.create<Detail>();
      chat->setContent(text);
      chat->setLogTime(time);
      chat->setSender(save.first<Person>({"personId = %lld", from}));
      if (edit) edit(save, *chat);
      id = chat->objectID();
    });
    return accountStore().main().object<BaseChat>(id);
  }
  BaseChat* file(qint64 from, const QString& type, const QString& text = {}) {
    return message(from, text, 0, [&](SaveContext& save, SingleChatDetail& chat) {
      auto* file = save.create<FileTranslation>();
      file->setFileId(7);
      file->setType(type);
      file->setName("计划.docx");
      file->setFilePath("linyue@yunshan.com/doc/计划.docx");
      file->setSize(1536);
      file->setChat(&chat);
    });
  }

  ScreenDriver driver;
};

}  // namespace

TEST_F(MessageRows, AreAsLargeAsWhatIsInThem) {
  const auto place = [](SaveContext& save, SingleChatDetail& chat) {
    chat.setMapInfo(save.create<MapInfo>());
  };
  const auto call = [](SaveContext&, SingleChatDetail& chat) { chat.setType(0); };
  const auto fromPC = [](SaveContext&, SingleChatDetail& chat) { chat.setUsbLink(7); };
  const struct {
    const char* name;
    BaseChat* chat;
    QRectF bubble;  // without the time above
    QRectF first;   // the first piece in it
    double row;
  } cases[] = {
      {"voice note", file(kOther, "amr", "[\\INSAUDIOID:7][12]"), {57, 0, 68, 45}, {27, 11.5, 26, 22}, 60},
      {"own emoticon", message(kMe, "[/:WEIXIAO]"), {197, 0, 66, 47}, {18, 11.5, 24, 24}, 62},
      {"copied row", message(kMe, "好\r\n"), {205, 0, 58, 42.2}, {18, 11.5, 16, 19.2}, 57.2},
      {"place", message(kOther, "[位置]", 0, place), {57, 0, 232, 143}, {27, 11.5, 190, 120}, 158},
      {"file", file(kMe, "file"), {31, 0, 232, 62.5}, {18, 11.5, 190, 39.5}, 77.5},
      {"picture", file(kMe, "png"), {161, 0, 102, 67}, {18, 11.5, 60, 44}, 82},
      {"received picture, with its size", file(kOther, "png"), {57, 0, 102, 67}, {27, 11.5, 60, 44}, 100},
      {"call", message(kOther, "1:20", 0, call), {57, 0, 42, 40}, {27, 11.5, 0, 0}, 55},
      {"own, from the computer",
       message(kMe, "[/:WEIXIAO]", 0, fromPC),
       {57, 0, 66, 47},
       {27, 11.5, 24, 24},
       62},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.name);
    CellAttributes below, alone;
    EXPECT_DOUBLE_EQ(ChatTableViewCell::cellHighFromChat(*expected.chat, expected.chat, below, false),
                     expected.row);
    EXPECT_EQ(below.contentFrame, expected.bubble);
    ASSERT_EQ(below.contentAttributes.size(), 1U);
    EXPECT_EQ(below.contentAttributes[0].rect, expected.first);
    ChatTableViewCell::cellHighFromChat(*expected.chat, nullptr, alone, false);
    EXPECT_DOUBLE_EQ(alone.cellHeight, expected.row + kTime);
    EXPECT_DOUBLE_EQ(alone.contentFrame.top(), kTime);
  }
}

TEST_F(MessageRows, NoLineBeginsWithTheMarkBehindAnEmoticon) {
  for (int before = 0; before < 14; ++before) {
    for (const QString after : {"，", "，好的。", "！！那就这样定了，明天下午三点在大会议室见"}) {
      CellAttributes row;
      bubble_layout::viewSizeFromChat(*message(kOther, QString(before, u'字') + "[/:WEIXIAO]" + after), row,
                                      false, false, false, {});
      const auto& runs = row.contentAttributes;
      const size_t emoticon = before > 0;
      EXPECT_GE(runs[emoticon + 1].rect.left(), runs[emoticon].rect.right()) << before;
      QString shown;
      for (size_t i = emoticon + 1; i < runs.size(); ++i) shown += runs[i].content;
      EXPECT_TRUE(shown == after) << before;
    }
  }
}

TEST_F(MessageRows, BreakTheirLinesWhereTheSenderDidBesideEmoticonsToo) {
  for (const char* text : {"新年快乐！[/:WEIXIAO]\n万事如意\n身体健康\n岁岁平安[/:CIYA][/:CIYA]\n2027见",
                           "好\n[/:WEIXIAO]\n。。。", "[/:WEIXIAO]\n[/:CIYA]\n\n谢谢[/:CIYA]，再见"}) {
    for (const char* lineBreak : {"\n", "\r\n"}) {
      CellAttributes row;
      bubble_layout::viewSizeFromChat(*message(kOther, QString(text).replace("\n", lineBreak)), row, false,
                                      false, false);
      QString shown, line;
      double bottom = row.contentAttributes.front().rect.bottom();
      for (const auto& run : row.contentAttributes) {
        if (run.rect.top() >= bottom) shown += std::exchange(line, {}) + '\n';
        EXPECT_FALSE(!line.isEmpty() && (line + run.content).contains('\n')) << "beside each other";
        line += run.content;
        bottom = run.rect.bottom();
      }
      shown += line;
      EXPECT_EQ(shown.toStdString(), text);
    }
  }
}

TEST_F(MessageRows, AreCutAtTheirEmoticons) {
  using Piece = std::pair<int, QString>;
  const auto pieces = [&](const QString& text, bool isLimit = false) {
    CellAttributes attributes;
    bubble_layout::seperateContent(*message(kOther, text), attributes, isLimit, text);
    QList<Piece> pieces;
    for (const auto& run : attributes.contentAttributes) pieces += {run.type, run.content};
    return pieces;
  };
  const Piece smile(CellContentAttributes::kEmoticon, "[/:WEIXIAO]");
  const auto text = [](const QString& text) { return Piece(CellContentAttributes::kText, text); };
  EXPECT_EQ(pieces("好[/:WEIXIAO][/:WEIXIAO]明天见[/:WEIXIAO]"),
            QList<Piece>({text("好"), smile, smile, text("明天见"), smile}));
  EXPECT_EQ(pieces("[/:NEWONE][/:[/:WEIXIAO]!"), QList<Piece>({text("[/:NEWONE][/:"), smile, text("!")}));
  EXPECT_EQ(pieces(""), QList<Piece>({text("")}));
  EXPECT_EQ(pieces(QString(65, 'a'), true), QList<Piece>({text(QString(65, 'a'))}));
  EXPECT_EQ(pieces(QString(66, 'a'), true), QList<Piece>({text(QString(65, 'a'))}));
}

TEST_F(MessageRows, FlowPiecesOverLines) {
  QRectF content(15, 11.5, 0, 23), line(15, 11.5, 0, 0);
  const auto place = [&](double width, double height) {
    return bubble_layout::locateContentInRect(content, line, {width, height});
  };
  EXPECT_EQ(place(100, 20), QRectF(18, 11.5, 100, 20));
  EXPECT_EQ(place(87, 24), QRectF(121, 11.5, 87, 24));  // 190 in all still fits
  EXPECT_EQ(place(1, 24), QRectF(15, 45.5, 1, 24));
  EXPECT_EQ(content, QRectF(15, 11.5, 193, 58));

  // A piece lower than its line stands in the middle of it.
  for (const char* text : {"好[/:WEIXIAO]", "[/:WEIXIAO]好", "[/:WEIXIAO]一二三四五六七八九十[/:WEIXIAO]"}) {
    SCOPED_TRACE(text);
    CellAttributes attributes;
    bubble_layout::viewSizeFromChat(*message(kMe, text), attributes, false, false, false);
    EXPECT_NEAR(attributes.contentAttributes[0].rect.center().y(),
                attributes.contentAttributes[1].rect.center().y(), 1e-9);
  }
}

TEST_F(MessageRows, BeginAtTheRightInHebrew) {
  for (const char* text : {"שלום[/:WEIXIAO]עולם", "[/:WEIXIAO]שלום[/:WEIXIAO]", "שלום[/:WEIXIAO]hello"}) {
    SCOPED_TRACE(text);
    CellAttributes row;
    bubble_layout::viewSizeFromChat(*message<GroupChatDetail>(kOther, text), row, false, false, false);
    const auto& runs = row.contentAttributes;  // the first one is the sender's name
    ASSERT_EQ(runs.size(), 4U);
    EXPECT_LE(runs[1].rect.right(), row.contentFrame.width() - 15);
    EXPECT_LE(runs[2].rect.right(), runs[1].rect.left());
    EXPECT_LE(runs[3].rect.right(), runs[2].rect.left());
    EXPECT_GE(runs[3].rect.left(), runs[0].rect.left());
  }
}

TEST_F(MessageRows, NameTheSenderInGroupsOnly) {
  const auto first = [&](BaseChat* chat) {
    CellAttributes attributes;
    bubble_layout::viewSizeFromChat(*chat, attributes, false, false, false);
    return attributes.contentAttributes;
  };
  const auto received = first(message<GroupChatDetail>(kOther, "收到"));
  ASSERT_EQ(received.size(), 2U);
  EXPECT_EQ(received[0].type, CellContentAttributes::kSenderName);
  EXPECT_EQ(received[0].content, "陈思远");
  EXPECT_DOUBLE_EQ(received[1].rect.top(), received[0].rect.bottom() + 6);
  EXPECT_EQ(first(message<GroupChatDetail>(kMe, "收到")).size(), 1U);
  EXPECT_EQ(first(message(kOther, "收到")).size(), 1U);
}

TEST_F(MessageRows, AreDrawnAsTheyWereMeasured) {
  const QStringList words = {"会议", "改到", "下午三点", " ",      "Meeting", "https://yunshan.com/a?b=1",
                             "😀",    "，",   "\n",       "AVATAR", "fi",      "13800138000",
                             "…"};
  QRandomGenerator random(5);
  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  driver.show(table);
  for (int i = 0; i < 60; ++i) {
    QString text = "a";
    for (int word = random.bounded(40); word >= 0; --word) text += words[random.bounded(words.size())];
    text += "z";
    table->chatArray = {message(kOther, text)};
    table->reloadData();
    driver.settle();
    const auto* label = dynamic_cast<Label*>(driver.viewShowing(text));
    ASSERT_TRUE(label) << text.toStdString();
    EXPECT_FALSE(label->isTruncated()) << text.toStdString();
    EXPECT_NEAR(label->textRect(label->bounds(), 0).height(), label->height(), 0.01) << text.toStdString();
  }
}

TEST_F(MessageRows, TellTheirTimeOncePerMinute) {
  const double now = driver.clock.since1970() - kSecondsFrom1970To2001;  // 5 March 2024, 14:07:09
  const double day = 86400;
  EXPECT_EQ(ChatTableViewCell::timeText(now), "今天 14:07");
  EXPECT_EQ(ChatTableViewCell::timeText(now - day), "昨天 14:07");
  EXPECT_EQ(ChatTableViewCell::timeText(now - 15 * 3600), "昨天 23:07");
  EXPECT_EQ(ChatTableViewCell::timeText(now - 2 * day), "2024-03-03 14:07");
  EXPECT_EQ(ChatTableViewCell::timeText(now - 366 * day), "2023-03-05 14:07");

  const auto notice = [](SaveContext&, SingleChatDetail& chat) { chat.setStyle(kNoticeMessageFlag); };
  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  table->chatArray = {message(kOther, "a", now - 4), message(kMe, "通知", now - 3, notice),
                      message(kMe, "b", now + 50), message(kMe, "c", now + 51)};
  driver.show(table);
  driver.settle();
  EXPECT_EQ(driver.texts(), QStringList({"今天 14:07", "a", "通知", "b", "今天 14:08", "c"}));
  // What came between goes, and the first of the minute shows the time.
  table->chatArray.removeFirst();
  table->reloadData();
  driver.settle();
  EXPECT_EQ(driver.texts(), QStringList({"通知", "今天 14:07", "b", "今天 14:08", "c"}));
}

TEST_F(MessageRows, StayWhereTheyAreWhileOlderOnesAreLoaded) {
  QList<BaseChat*> all;
  save([](SaveContext& save) {
    QRandomGenerator random(3);
    auto* me = save.first<Person>({"personId = %lld", kMe});
    auto* other = save.first<Person>({"personId = %lld", kOther});
    for (int i = 0; i < 2000; ++i) {
      auto* chat = save.create<SingleChatDetail>();
      chat->setContent(QString("第%1条 ").arg(i) + QString("周报").repeated(random.bounded(40)));
      chat->setLogTime(i * 20);
      chat->setSender(random.bounded(2) ? me : other);
      if (i % 37 == 0) chat->setStyle(kNoticeMessageFlag);
    }
  });
  for (auto* chat : accountStore().main().find<SingleChatDetail>({}, Sort("logTime"))) all += chat;
  ASSERT_EQ(all.size(), 2000);

  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  int loaded = 10;
  table->chatArray = all.mid(all.size() - loaded);
  driver.show(table);
  table->scrollTobuttom(false);
  driver.advance(0.3);

  // Where each message in view stands on the screen.
  const auto shown = [&] {
    std::map<QString, double> places;
    for (const IndexPath& path : table->indexPathsForVisibleRows()) {
      const BaseChat* chat = table->chatArray[path.row];
      const auto cell = table->cellForRow(path);
      const auto* message = dynamic_cast<ChatTableViewCell*>(cell.get());
      if (message) {
        EXPECT_EQ(message->chatRecord(), chat);
      } else {
        EXPECT_TRUE(ChatView::isNotice(*chat));
      }
      EXPECT_TRUE(driver.shows(chat->content())) << chat->content().toStdString();
      // The room of a time that has gone closes above the message; a notice there may follow.
      if (message) places[chat->content()] = table->rectForRow(path).bottom() - table->contentOffset().y();
    }
    return places;
  };
  while (loaded < all.size()) {
    // A page comes in the middle of a drag, as it does when the top is reached.
    driver.press({160, 100});
    for (int y = 100; y <= 460; y += 40) {
      driver.move({160, double(y)});
      driver.advance(0.016);
    }
    if (table->contentOffset().y() < 300) {
      const auto before = shown();
      QList<BaseChat*> page = all.mid(all.size() - loaded - 10, 10);
      loaded += 10;
      std::reverse(page.begin(), page.end());
      table->showOlderRecords(page);
      driver.settle();
      const auto after = shown();
      for (const auto& [text, place] : before) {
        ASSERT_TRUE(after.contains(text)) << text.toStdString() << loaded;
        ASSERT_NEAR(after.at(text), place, 0.01) << text.toStdString() << loaded;
      }
    }
    driver.release();
    driver.advance(0.1);
    if (testing::Test::HasFailure()) break;
  }
  EXPECT_EQ(table->chatArray, all);
}

TEST_F(MessageRows, FollowTheNewestOnlyForWhomReadsIt) {
  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  for (int i = 0; i < 30; ++i) table->chatArray += message(kOther, QString::number(i), i * 60);
  driver.show(table);
  table->scrollTobuttom(false);
  driver.advance(0.3);
  table->addNewRecord(*message(kOther, "新的", 9000));
  driver.advance(1);
  EXPECT_TRUE(driver.shows("新的"));
  const auto notice = [](SaveContext&, SingleChatDetail& chat) { chat.setStyle(kNoticeMessageFlag); };
  table->addNewRecord(*message(kOther, "通知", 9000, notice));
  driver.advance(1);
  table->lastChatShow();  // a notice is something to read, too
  table->addNewRecord(*message(kOther, "更新的", 9000));
  driver.advance(1);
  EXPECT_TRUE(driver.shows("更新的"));

  table->scrollTotop(false);
  table->lastChatShow();
  const QPointF offset = table->contentOffset();
  table->addNewRecord(*message(kOther, "未读", 9001));
  driver.advance(1);
  EXPECT_EQ(table->contentOffset(), offset);
  table->addNewRecord(*message(kMe, "我的", 9002));
  driver.advance(1);
  EXPECT_TRUE(driver.shows("我的"));
}

TEST_F(MessageRows, OfferWhatTheScreenAnswers) {
  QStringList heard;
  const auto screen = std::make_shared<ChatTableViewCellDelegate>();
  const auto note = [&](const QString& what) {
    return [&heard, what](ChatTableViewCell& cell) { heard += what + ' ' + cell.chatRecord()->content(); };
  };
  screen->cellTransmit = note("forward");
  screen->cellDelete = note("delete");
  screen->chatTableViewCellResend = note("resend");
  screen->chatTableViewCellAvatarPress = note("avatar");
  screen->chatTableViewCellLongPressResponseType = [](ChatTableViewCell&) {
    return ChatTableViewCell::kMenuCopy | ChatTableViewCell::kMenuTransmit;
  };
  screen->didSelectLink = [&](LinkLabel&, const LabelLink& link) { heard += link.target; };
  ChatTableViewCell::setDelegate(screen);

  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  const auto failed = [](SaveContext&, SingleChatDetail& chat) {
    chat.setState(kChatStateSend | kChatStateFail);
  };
  table->chatArray = {message(kOther, "www.yunshan.com"), message(kMe, "好", 1, failed)};
  driver.show(table);
  driver.settle();

  driver.tapText("www.yunshan.com");
  const auto cells = table->visibleCells();
  driver.tapView(*static_cast<ChatTableViewCell&>(*cells[0]).avatarView());
  const QRectF bubble = static_cast<ChatTableViewCell&>(*cells[1]).baseView()->frame();
  driver.tap(cells[1]->convert(QPointF(bubble.left() - 15, bubble.center().y()), nullptr));
  EXPECT_EQ(heard, QStringList({"http://www.yunshan.com", "avatar www.yunshan.com", "resend 好"}));

  heard.clear();
  driver.longPress(ScreenDriver::middleOf(*driver.viewShowing("好")));
  driver.advance(0.5);
  EXPECT_FALSE(driver.shows("复制"));  // nobody answers it
  EXPECT_FALSE(driver.shows("删除"));  // not for this message
  EXPECT_TRUE(static_cast<ChatTableViewCell&>(*cells[1]).baseView()->isBlink());
  table->addNewRecord(*message(kOther, "在吗", 2));  // the menu stays with its message
  driver.settle();
  driver.tapText("转发");
  driver.advance(0.5);
  EXPECT_EQ(heard, QStringList("forward 好"));
  EXPECT_FALSE(static_cast<ChatTableViewCell&>(*cells[1]).baseView()->isBlink());

  driver.longPress(ScreenDriver::middleOf(*driver.viewShowing("好")));
  driver.advance(0.5);
  EXPECT_TRUE(driver.shows("转发"));
  table->chatArray.removeFirst();  // each cell shows another message now
  table->reloadData();
  driver.advance(0.5);
  EXPECT_FALSE(driver.shows("转发"));
}

// Rows are used again and again, and each kind brings views of its own.
TEST_F(MessageRows, KeepNothingOfTheMessageThatTheyShowedBefore) {
  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  driver.show(table);
  const auto pictureOf = [&](BaseChat* chat) {
    table->chatArray = {chat};
    table->reloadData();
    driver.settle();
    return driver.picture(1);
  };
  BaseChat *const text = message(kOther, "好"), *const own = message(kMe, "好");
  const QImage fresh = pictureOf(text), ownFresh = pictureOf(own);
  BaseChat* const reply = message(kOther, "出差中");
  table->showButtonSet = {reply};
  const auto failed = [](SaveContext&, SingleChatDetail& chat) {
    chat.setState(kChatStateSend | kChatStateFail);
  };
  const auto fromPC = [](SaveContext&, SingleChatDetail& chat) { chat.setUsbLink(7); };
  for (BaseChat* before :
       {reply, file(kOther, "amr", "[\\INSAUDIOID:7][12]"), file(kOther, "png"), file(kOther, "file"),
        message(kMe, "好", 0, failed), message(kMe, "好", 0, fromPC)}) {
    SCOPED_TRACE(before->content().toStdString());
    EXPECT_TRUE(pictureOf(before) != fresh);
    EXPECT_TRUE(pictureOf(text) == fresh);
    EXPECT_TRUE(pictureOf(before) != ownFresh);
    EXPECT_TRUE(pictureOf(own) == ownFresh);
  }
  pictureOf(message(kMe, "好", 0, fromPC));
  EXPECT_LT(static_cast<ChatTableViewCell&>(*table->visibleCells()[0]).avatarView()->frame().right(), 57)
      << "beside its bubble";
}

TEST_F(MessageRows, ATapOnAPlaceHandsItOver) {
  const MapInfo* heard = nullptr;
  const auto screen = std::make_shared<ChatTableViewCellDelegate>();
  screen->chatTableViewCellMapInfo = [&](ChatTableViewCell&, MapInfo& place) { heard = &place; };
  ChatTableViewCell::setDelegate(screen);
  const auto table = std::make_shared<ChatView>(QRectF(0, 0, 320, 504));
  table->chatArray = {message(kOther, "[位置]", 0, [](SaveContext& save, SingleChatDetail& chat) {
    chat.setMapInfo(save.create<MapInfo>());
  })};
  driver.show(table);
  driver.settle();
  driver.tapView(*static_cast<ChatTableViewCell&>(*table->visibleCells()[0]).baseView());
  driver.advance(0.5);
  EXPECT_EQ(heard, table->chatArray.first()->mapInfo());
}
