#include "api/accountx.h"
#include "chat/conversations/office.h"
#include "directory/person.h"
#include "platform/base/manual_clock.h"
#include "platform/objects/entity.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_context.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/account_test.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/base_chat_import_util.h"
#include "store/history/chat_query_manager.h"
#include "store/history/conversation_messages.h"
#include "store/history/message_pages.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/sync/message_list_sync.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <QRandomGenerator>

namespace {

using Kind = ChatQueryManager::Kind;

class History : public AccountTest {
 protected:
  History() { Accountx::currentAccount()->setPersonId(Office::kUser); }

  void fill(const std::function<void(Office&, SaveContext&)>& block) {
    save([&](SaveContext& save) {
      Office office(save);
      block(office, save);
    });
  }
  // Seven messages share each moment.
  void arrive(int count) {
    save([&](SaveContext& save) {
      auto* chat = save.first<SingleChat>();
      if (!chat) chat = save.create<SingleChat>();
      for (int i = 0; i < count; ++i, ++arrived) {
        auto* message = save.create<SingleChatDetail>();
        message->setSingleChat(chat);
        message->setContent(QString::number(arrived));
        message->setLogTime(700000000.25 + arrived / 7);
        message->setRecvSid(arrived + 1);
      }
    });
  }
  static ObjectContext& rows() { return accountStore().main(); }
  static ConversationMessages all() { return ConversationMessages::of(rows().first<SingleChat>()); }
  static QStringList textsOf(const QList<BaseChat*>& chats) {
    QStringList texts;
    for (const BaseChat* chat : chats) texts << chat->content();
    return texts;
  }
  static QStringList numbers(int from, int to) {
    QStringList texts;
    for (int i = from; i < to; ++i) texts << QString::number(i);
    return texts;
  }

  int arrived = 0;
};

}  // namespace

TEST_F(History, PagesShowEachMessageOnceInBothDirections) {
  for (const int count : {0, 20, 21, 40, 45, 100}) {
    arrive(count - arrived);
    for (MessagePages pages : {MessagePages::following(all()), MessagePages::fixed(all())}) {
      const int total = (count + 19) / 20;
      EXPECT_EQ(std::pair(pages.number(), pages.total()), std::pair(total, total));
      QStringList back = textsOf(pages.messages());
      for (int page = total - 1; page >= 1; --page) {
        pages.previous();
        EXPECT_EQ(pages.number(), page);
        back = textsOf(pages.messages()) + back;
      }
      EXPECT_EQ(back, numbers(0, count));
      pages.first();
      QStringList forth = textsOf(pages.messages());
      for (int page = 2; page <= total; ++page) {
        pages.next();
        EXPECT_EQ(std::pair(pages.number(), pages.total()), std::pair(page, total));
        forth += textsOf(pages.messages());
      }
      EXPECT_EQ(forth, numbers(0, count));
    }
  }
}

TEST_F(History, PagesMissNothingWhileMessagesComeAndGo) {
  arrive(41);
  MessagePages pages = MessagePages::following(all()), hits = MessagePages::fixed(all());
  pages.first();
  QStringList seen = textsOf(pages.messages());
  save([&](SaveContext& save) { save.remove(pages.messages().last()); });
  while (pages.number() < pages.total()) {
    arrive(9);
    pages.next();
    seen += textsOf(pages.messages());
  }
  EXPECT_EQ(seen, numbers(0, arrived));
  hits.last();
  EXPECT_EQ(textsOf(hits.messages()).last(), "40");
}

TEST_F(History, JumpsToEveryMessageButNotToACall) {
  arrive(45);
  for (BaseChat* message : all().oldest(rows(), 0)) {
    MessagePages pages = MessagePages::following(all());
    const int place = message->content().toInt(), first = place / 20 * 20;
    EXPECT_EQ(pages.jumpTo(*message), place % 20);
    EXPECT_EQ(pages.number(), place / 20 + 1);
    EXPECT_EQ(textsOf(pages.messages()), numbers(first, std::min(first + 20, 45)));
  }
  fill([](Office& office, SaveContext& save) { office.call(save.first<SingleChat>(), office.user, 0, 4); });
  MessagePages pages = MessagePages::following(all());
  EXPECT_EQ(pages.jumpTo(*rows().first<SingleChatDetail>("type = 0")), -1);
  EXPECT_EQ(textsOf(pages.messages()), numbers(40, 45));
}

TEST_F(History, SearchFindsWhatAPlainScanFinds) {
  const QStringList pieces{"今天", "天气",   "气", "不错", "%", "_",      "'", "\"",     "\\", "*",
                           "100",  "a",      "A",  "K",    "k", "\u212A", "s", "\u017F", "É",  "é",
                           "ß",    "\u1E9E", "Ж",  "ж",    "🙏", " ",      "[", "{",      "İ"};
  QRandomGenerator chance(7);
  const auto words = [&](int most) {
    QString text;
    for (int left = 1 + chance.bounded(most); left > 0; --left)
      text += pieces[chance.bounded(int(pieces.size()))];
    return text;
  };
  QStringList texts{"今天天气不错"};
  while (texts.size() < 300) texts << words(8);
  fill([&](Office& office, SaveContext&) {
    QList<SingleChat*> chats;
    for (int i = 0; i < 30; ++i) chats << office.single(office.person("同事"), QString::number(i));
    for (int i = 0; i < texts.size(); ++i) office.message(chats[i % 30], office.user, texts[i]);
  });
  ChatQueryManager manager;
  for (int turn = 0; turn < 150; ++turn) {
    const QString wanted = turn < pieces.size() ? pieces[turn] : words(2);
    QStringList chats, inFirst;
    for (int chat = 0; chat < 30; ++chat) {
      QStringList hits;
      for (int i = chat; i < texts.size(); i += 30) {
        if (texts[i].contains(wanted, Qt::CaseInsensitive)) hits << texts[i];
      }
      if (!hits.isEmpty()) chats << QString::number(chat);
      if (chat == 0) inFirst = hits;
    }
    manager.queryWithString(wanted, Kind::kSingleChats);
    EXPECT_EQ(textsOf(manager.searchResult), chats) << wanted.toStdString();
    EXPECT_EQ(textsOf(ConversationMessages::containing(rows().first<SingleChat>(), wanted).newest(rows(), 0)),
              inFirst);
  }
}

TEST_F(History, SearchFindsWhomAMessageMentions) {
  fill([](Office& office, SaveContext& save) {
    const qint64 chen = office.person("陈默")->personId();
    auto* group = office.publicGroup("群", {office.user}, office.user, "latest");
    const auto say = [&](const QString& text, int place, qint64 whom) {
      auto* said = save.create<PublicGroupChatDetail>();
      said->setChat(group);
      said->setContent(text);
      said->setAtInfos(QString("%1,%2").arg(place).arg(whom));
      return said;
    };
    say(" 看预算", 0, chen);
    say("[/:HAIXIU] 请客", 10, chen);
    say(" 开会", 0, 0);
    office.file(say(" 的照片", 0, chen), "png");
  });
  const std::pair<const char*, QStringList> cases[] = {{"陈", {" 看预算", "[/:HAIXIU] 请客"}},
                                                       {"@陈默 看", {" 看预算"}},
                                                       {"全体成员", {" 开会"}},
                                                       {"请客", {"[/:HAIXIU] 请客"}},
                                                       {"ai", {}}};
  for (const auto& [wanted, found] : cases) {
    ChatQueryManager manager;
    manager.queryWithString(wanted, Kind::kPublicGroups);
    EXPECT_EQ(textsOf(manager.searchResult), found.isEmpty() ? QStringList() : QStringList("latest"));
    const auto hits = ConversationMessages::containing(rows().first<PublicGroupChat>(), wanted);
    EXPECT_EQ(textsOf(hits.oldest(rows(), 0)), found) << wanted;
  }
}

TEST_F(History, ListsAndSearchesLeaveOutWhatIsNoTextOfTheirKind) {
  const QString linked = "<a href='#' style='width:100%'>报销</a>", plain = "HR：<马龙> 100 元",
                parted = "<b>R&amp;D</b>&nbsp;部<span>2027</span><span>年\n假</span>";
  fill([&](Office& office, SaveContext& save) {
    Person* other = office.person("陈默");
    office.message(office.single(other, "text"), other, "天气");
    office.message(office.single(other, "smile"), other, "好[/:HAIXIU]");
    office.message(office.single(other, "words"), other, "[/:HAIXIU]用 AI 写的");
    office.file(office.message(office.single(other, "file"), other, "天气"), "png");
    office.place(office.message(office.single(other, "place"), other, "天气"));
    office.call(office.single(other, "call"), other, 0, 4)->setContent("天气");
    office.message(office.single(other, "computer"), other, "天气")->setUsbLink(9);
    for (const bool isIn : {true, false}) {
      auto* said = save.create<PublicGroupChatDetail>();
      said->setChat(office.publicGroup("群", {isIn ? office.user : other}, other, isIn ? "in" : "left"));
      said->setContent("天气");
    }
    office.item<Affiche>([&](Affiche& item) {
      item.setTitle("放假通知");
      item.setContent("notice");
      item.setSender(other);
      office.file(&item, "afficheAttach");
    });
    office.item<BroadCast>([&](BroadCast& item) {
      item.setContent("今晚维护");
      item.setSender(other);
    });
    for (const QString& notice : {linked, plain, parted})
      office.item<OAMsg>([&notice](OAMsg& item) {
        item.setContent(notice);
        item.setSubject(notice.startsWith('<') ? "审批" : "Leave 申请");
        item.setName(notice.startsWith('<') ? "赵雪梅" : "黄婷");
        item.setSysName(notice.startsWith('<') ? "费用系统" : "人事系统");
      });
    office.item<SysChat>([](SysChat& item) {
      item.setSubject("请修改密码");
      item.setContent("已使用 90 天");
    });
  });
  const struct {
    qint64 kind;
    const char* wanted;
    QStringList listed, found;
  } cases[] = {{Kind::kSingleChats, "气", {"text", "smile", "words", "file", "place"}, {"text"}},
               {Kind::kSingleChats, "ai", {"text", "smile", "words", "file", "place"}, {"words"}},
               {Kind::kPublicGroups, "气", {"in"}, {"in"}},
               {Kind::kAffiches, "陈", {"notice"}, {"notice"}},
               {Kind::kAffiches, "放假", {"notice"}, {"notice"}},
               {Kind::kAffiches, "Notice", {"notice"}, {"notice"}},
               {Kind::kBroadCasts, "陈", {"今晚维护"}, {"今晚维护"}},
               {Kind::kBroadCasts, "维护", {"今晚维护"}, {"今晚维护"}},
               {Kind::kOaMsgs, "hr", {linked, plain, parted}, {plain}},
               {Kind::kOaMsgs, "100", {linked, plain, parted}, {plain}},
               {Kind::kOaMsgs, "马龙", {linked, plain, parted}, {plain}},
               {Kind::kOaMsgs, "报销", {linked, plain, parted}, {linked}},
               {Kind::kOaMsgs, "r&d 部2027年假", {linked, plain, parted}, {parted}},
               {Kind::kOaMsgs, "年2027", {linked, plain, parted}, {}},
               {Kind::kOaMsgs, "leave 申", {linked, plain, parted}, {plain}},
               {Kind::kOaMsgs, "黄", {linked, plain, parted}, {plain}},
               {Kind::kOaMsgs, "人事", {linked, plain, parted}, {plain}},
               {Kind::kSysChats, "修改", {"已使用 90 天"}, {"已使用 90 天"}},
               {Kind::kSysChats, "90", {"已使用 90 天"}, {"已使用 90 天"}},
               {6, "气", {}, {}}};
  for (const auto& each : cases) {
    ChatQueryManager manager;
    manager.queryOrderByTimeWithType(each.kind);
    manager.queryWithString(each.wanted, each.kind);
    EXPECT_EQ(textsOf(manager.queryResult), each.listed);
    EXPECT_EQ(textsOf(manager.searchResult), each.found);
  }
  const auto* withFile = rows().first<SingleChat>({"content = %@", "file"});
  EXPECT_EQ(ConversationMessages::containing(withFile, "气").count(rows()), 0);
  const auto* withEmoticon = rows().first<SingleChat>({"content = %@", "smile"});
  EXPECT_EQ(ConversationMessages::containing(withEmoticon, "ai").count(rows()), 0);
  EXPECT_EQ(ConversationMessages::containing(withEmoticon, "好").count(rows()), 1);
}

TEST_F(History, LongListsComeWithoutARepeatOrAGap) {
  fill([](Office& office, SaveContext&) {
    for (int i = 0; i < 250; ++i)
      office.message(office.single(office.user, QString::number(i)), office.user, "早");
    for (int i = 249; i >= 0; --i)
      office.item<SysChat>([i](SysChat& item) { item.setContent(QString::number(i)); })->setLogTime(5);
  });
  for (const qint64 kind : {Kind::kSingleChats, Kind::kSysChats}) {
    ChatQueryManager manager;
    do {
      manager.queryOrderByTimeWithType(kind);
      save([](SaveContext& save) { save.first<SingleChat>("content = '200'")->setLogTime(9e8); });
    } while (manager.mayHaveMore());
    EXPECT_EQ(textsOf(manager.queryResult), numbers(0, 250));
  }
}

TEST_F(History, DeletingTakesWhatWasNamedAndWhatHangsOnIt) {
  fill([](Office& office, SaveContext& save) {
    Person* other = office.person("陈默");
    for (const char* name : {"gone", "kept"}) {
      SingleChat* chat = office.single(other, name, 3);
      office.message(chat, other, name);
      office.message(chat, other, name);
      office.file(office.message(chat, other, name), "png");
      office.place(office.message(chat, other, name));
      office.call(chat, other, 0, 4);
    }
    save.create<GroupChatDetail>()->setGroupChat(office.group(other, {other}, other, "gone"));
    office.item<Affiche>([](Affiche& item) { item.setContent("gone"); }, 1);  // stands for both in the list
    office.item<Affiche>([](Affiche& item) { item.setContent("kept"); })->setLogTime(10);
  });
  const auto shown = accountStore().live<SingleChatDetail>();
  const BaseChat* seen = shown->at(0);
  const BaseChat* cleared = rows().first<SingleChat>("content = 'gone'");
  save([](SaveContext& save) {
    ChatQueryManager::deleteChat(*save.first<SingleChat>("content = 'gone'"), 0, save);
    ChatQueryManager::deleteChat(*save.first<GroupChat>(), 0, save);
    ChatQueryManager::deleteChat(*save.first<Affiche>("content = 'gone'"), 0, save);
  });
  EXPECT_TRUE(seen->isGone());
  EXPECT_EQ(shown->count(), 6) << "four messages and both calls";
  EXPECT_EQ(rows().count<SingleChatDetail>("content = 'kept'"), 4);
  EXPECT_EQ(rows().count<FileTranslation>(), 1);
  EXPECT_EQ(rows().count<MapInfo>(), 1);
  EXPECT_EQ(rows().count<GroupChat>() + rows().count<GroupChatDetail>(), 0);
  EXPECT_EQ(std::tuple(cleared->unReadNum(), cleared->content(), cleared->recentChat()),
            std::tuple(0, "", nullptr));
  EXPECT_EQ(rows().count<RecentChat>("chat.content = 'gone' or chat == nil"), 0);
  const auto notices = rows().find<RecentChat>({"type = %d", kRecentAffiche});
  ASSERT_EQ(notices.size(), 1);
  EXPECT_EQ(std::tuple(notices[0]->level(), notices[0]->chat()->content(), notices[0]->realUnReadNum()),
            std::tuple(0, "kept", 0));
}

// On a computer that stays signed in, the server's next list names all that a busy chat has had since.
TEST_F(History, DeletedMessagesAreNotMissedHoweverManyTheyWere) {
  constexpr int kMessages = 12000;
  arrive(kMessages);
  MessageListSync list;
  list.messageListSyncType = {{.type = message_kind::kSingleChat, .chats = {{.personId = 2}}}};
  for (quint64 id = 1; id <= kMessages; ++id)
    list.messageListSyncType.first().chats.first().sids.append({.recvSid = id});
  save([](SaveContext& save) { ChatQueryManager::deleteChat(*save.first<SingleChat>(), kMessages, save); });
  save([&](SaveContext& save) { list.persistentInContext(save); });
  EXPECT_EQ(rows().count<UnRecvMessageList>({"type = %d", int(message_kind::kSingleChat)}), 0);
}

TEST_F(History, AClearedConversationTellsOnlyOfWhatStays) {
  save([](SaveContext& save) {
    auto* chat = save.create<GroupChat>();
    const auto add = [&](const QString& text, double time, qint64 recvSid, int state) {
      auto* message = save.create<GroupChatDetail>();
      message->setGroupChat(chat);
      message->setContent(text);
      message->setLogTime(time);
      message->setRecvSid(recvSid);
      message->setState(qint16(state));
      return message;
    };
    add("read", 10, 1, kChatStateRecv)->setStyle(kAtMeFlag);
    // It was on its way while the user wrote, and comes unseen.
    add("missed", 20, 2, kChatStateRecv);
    chat->copyFromChat(*add("own", 30, 0, kChatStateSend | kChatStateFail), save);
    chat->setStyle(kAtMeFlag);
    chat->setUnReadNum(2);
    ConversationMessages::clear(*chat, 1, save);
    EXPECT_EQ(chat->content(), "missed");
    EXPECT_EQ(chat->unReadNum(), 1);
    EXPECT_FALSE(chat->hasAtMe());
    EXPECT_EQ(chat->recentChat()->lastUpdateTime(), 20);
  });
}

TEST_F(History, ImportMakesMessagesThatTakeNoIdOfTheServer) {
  fill([](Office& office, SaveContext&) {
    for (int i = 0; i < 8; ++i) office.person("同事");
  });
  const QString folder = Accountx::currentAccount()->accountPath() + "/import";
  files::createFolder(folder);
  files::createFile(folder + "/a.txt", "3|1|你好\n\nx|1|a\n2|1\n4|2|开会|3|77\n2|3|b\n2|4|c\n2|5|d");
  BaseChatImportUtil::setup();
  ManualClock::settle();
  EXPECT_EQ(rows().count<SingleChatDetail>({"content = %@ and sender.personId != 1", "你好"}), 3);
  EXPECT_EQ(rows().count<GroupChatDetail>(
                {"content = %@ and groupChat.chatId = 77 and groupChat.creater.personId = 3", "开会"}),
            4);
  EXPECT_EQ(rows().count<GroupChat>(), 1);
  EXPECT_EQ(rows().count<BroadCast>() + rows().count<PublicGroupChatDetail>(), 0);
  EXPECT_EQ(rows().count<BaseChat>("recvSid > 0"), 0);
}
