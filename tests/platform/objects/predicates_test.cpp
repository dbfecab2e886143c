#include "platform/objects/entity.h"
#include "platform/objects/object_store.h"
#include "platform/objects/save_context.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QRandomGenerator>
#include <QTemporaryDir>

// One table of the conditions that screens and services use: each must give the same rows whether the file
// answers or the objects do.

namespace {

class Person;
class RecentChat;
class FileTranslation;

class MapInfo : public StoredObject {
  ENTITY(MapInfo, StoredObject);
  ATTRIBUTE(double, scale, Scale);
};

class BaseChat : public StoredObject {
  ENTITY(BaseChat, StoredObject);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, style, Style);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(objects::Time, logTime, LogTime);
  ATTRIBUTE(objects::Time1970, logtime, Logtime1970);
  ATTRIBUTE(qint64, sendSid, SendSid);
  ATTRIBUTE(qint64, recvSid, RecvSid);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(qint16, chatState, ChatState);
  ATTRIBUTE(bool, isAutoReplay, IsAutoReplay);
  TO_ONE(Person, sender, Sender);
  TO_ONE(Person, creater, Creater);
  TO_MANY(Person, partners, Partners, "joinChats");
  TO_ONE(RecentChat, recentChat, RecentChat, "chat", objects::kCascade);
  TO_MANY(FileTranslation, fileTranslations, FileTranslations, "chat", objects::kCascade);
  TO_ONE(MapInfo, mapInfo, MapInfo, objects::kShared);
  INDEX("recvSid");
};

class ChatDetail : public BaseChat {
  ENTITY(ChatDetail, BaseChat);
  ATTRIBUTE(qint16, type, Type, -1);
  ATTRIBUTE(qint16, usbLink, UsbLink, -1);
  TO_ONE(BaseChat, singleChat, SingleChat);
  TO_ONE(BaseChat, groupChat, GroupChat);
  TO_ONE(BaseChat, chat, Chat);
  INDEX("singleChat,logTime");
};

class ValidationChatDetail : public BaseChat {
  ENTITY(ValidationChatDetail, BaseChat);
  ATTRIBUTE(qint16, validationType, ValidationType);
  ATTRIBUTE(qint16, status, Status);
  ATTRIBUTE(qint64, reqid, Reqid);
};

class RecentChat : public StoredObject {
  ENTITY(RecentChat, StoredObject);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(qint16, level, Level);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  TO_ONE(BaseChat, chat, Chat, "recentChat");
};

class FileTranslation : public StoredObject {
  ENTITY(FileTranslation, StoredObject);
  ATTRIBUTE(QString, type, Type);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, fileId, FileId);
  ATTRIBUTE(qint16, state, State);
  TO_ONE(BaseChat, chat, Chat, "fileTranslations");
};

class ContactInfo : public StoredObject {
  ENTITY(ContactInfo, StoredObject);
  ATTRIBUTE(QString, tel, Tel);
  ATTRIBUTE(QString, mobile, Mobile);
  TO_ONE(Person, person, Person, "contactInfo");
};

class Department : public StoredObject {
  ENTITY(Department, StoredObject);
  ATTRIBUTE(qint64, deptId, DeptId);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(QString, name, Name);
  TO_MANY(Person, persons, Persons, "department");
};

class Person : public StoredObject {
  ENTITY(Person, StoredObject);
  ATTRIBUTE(qint64, personId, PersonId);
  ATTRIBUTE(QString, account, Account);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, domainName, DomainName);
  ATTRIBUTE(bool, isFriend, IsFriend);
  ATTRIBUTE(qint16, personState, PersonState);
  TO_ONE(ContactInfo, contactInfo, ContactInfo, "person", objects::kCascade);
  TO_ONE(Department, department, Department, "persons");
  TO_MANY(BaseChat, joinChats, JoinChats, "partners");
};

class MyGroup : public StoredObject {
  ENTITY(MyGroup, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(QString, name, Name);
  TO_MANY(Person, members, Members);
};

class Post : public StoredObject {
  ENTITY(Post, StoredObject);
  ATTRIBUTE(quint64, recvSid, RecvSid);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(qint64, dongTaiSId, DongTaiSId);
  ATTRIBUTE(qint64, personId, PersonId);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(qint32, type, Type);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(qint16, recvType, RecvType);
  ATTRIBUTE(bool, read, Read);
  ATTRIBUTE(bool, isRead, IsRead);
  ATTRIBUTE(QString, recvDeptIds, RecvDeptIds);
};

const objects::Model& wideModel() {
  return objects::Model::of<BaseChat, ChatDetail, ValidationChatDetail, RecentChat, FileTranslation, MapInfo,
                            ContactInfo, Department, Person, MyGroup, Post>();
}

// Fills every field of some rows with few different values, so that each condition has hits and misses.
class Predicates : public testing::Test {
 protected:
  int random(int most) { return int(generator_.bounded(most)); }

  void fill(StoredObject* object, const QHash<const objects::Entity*, QList<StoredObject*>>& rows) {
    static const QList<StoredValue> texts{{},  "",      "ab",  "ABC", "%",   "_x",  "Öl",
                                          "ö", "video", "png", ",3,", "3,4", "张三"};
    for (auto* field : object->entity().fields) {
      if (random(4) == 0) continue;
      if (field->isRelationship()) {
        QList<StoredObject*> targets;
        for (auto* entity : field->target->family) targets += rows.value(entity);
        if (targets.isEmpty()) continue;
        StoredValue::List members{targets[random(int(targets.size()))], targets[random(int(targets.size()))]};
        bool isMany = field->kind == objects::Kind::kToMany;
        object->setValueForKey(field->name, isMany ? StoredValue(members) : members.first());
      } else if (field->kind == objects::Kind::kText) {
        object->setValueForKey(field->name, texts[random(int(texts.size()))]);
      } else {
        object->setValueForKey(field->name, random(12) - 2);
      }
    }
  }

  void SetUp() override {
    ASSERT_TRUE(store_.open(folder_.filePath(QStringLiteral("store.sqlite"))));
    store_.save([&](SaveContext& save) {
      QHash<const objects::Entity*, QList<StoredObject*>> rows;
      for (auto& entity : wideModel().entities()) {
        for (int i = 0; i < 30; ++i) rows[&entity].append(save.createObject(entity));
      }
      for (auto& entity : wideModel().entities()) {
        for (auto* object : rows.value(&entity)) fill(object, rows);
      }
    });
  }

  QTemporaryDir folder_;
  ObjectStore store_{wideModel()};
  QRandomGenerator generator_{7};
};

struct Case {
  const char* entity;
  const char* format;
  std::vector<StoredValue> arguments = {};
};

TEST_F(Predicates, GiveTheSameRowsInTheFileAndInMemory) {
  auto& main = store_.main();
  auto* chat = main.find<BaseChat>({"partners.@count > 0"})[2];
  auto* single = main.first<ChatDetail>({"singleChat != nil"})->singleChat();
  auto* person = chat->partners().first();
  auto* department = main.first<Department>({"persons.@count > 0"});
  QDateTime date = QDateTime::fromSecsSinceEpoch(978307200 + 4);
  QDateTime early = QDateTime::fromSecsSinceEpoch(5);
  QList<qint64> ids{1, 2, 3};
  QStringList names{QStringLiteral("ab"), QStringLiteral("png"), QStringLiteral("video"),
                    QStringLiteral("张三")};
  QList<qint64> thousands;
  for (int i = 3; i < 5000; ++i) thousands.append(i);
  const QString text = QStringLiteral("b");

  const std::vector<Case> cases{
      {"RecentChat", "type = %d", {3}},
      {"RecentChat", "level=%d and type=%d", {1, 3}},
      {"RecentChat", "level=%d and type != %d", {1, 3}},
      {"RecentChat", "type=%d and unReadNum=1", {3}},
      {"RecentChat", "type = %d and chat.unReadNum > 0", {2}},
      {"RecentChat", "chat.validationType > %d", {0}},
      {"RecentChat", "chat.validationType>%d && unReadNum>0", {0}},
      {"BaseChat", "recvSid = %lld", {4}},
      {"BaseChat", "recvSid = %llu", {quint64(4)}},
      {"BaseChat", "recvSid in %@ or sendSid in %@", {ids, ids}},
      {"BaseChat", "recvSid in %@ and unReadNum > 0", {thousands}},
      {"BaseChat", "subquery(partners, $person, $person.personId = %lld).@count = 1", {person->personId()}},
      {"BaseChat", "subquery(partners,$person,$person.personId == %u).@count>0", {person->personId()}},
      {"BaseChat", "subquery(partners, $p, $p.personId > 3).@count = 0"},
      {"BaseChat", "subquery(partners, $p, $p.department.state > 3).@count >= 2"},
      {"BaseChat", "chatId = %@ and creater.personId = %@", {3, person->personId()}},
      {"BaseChat", "chatId=%@ and chatState = %d", {QStringLiteral("3"), 3}},
      {"BaseChat", "chatState = %d AND partners CONTAINS %@", {chat->chatState(), person}},
      {"BaseChat", "chatState = %d and partners contains %@", {chat->chatState(), person}},
      {"ChatDetail", "singleChat = %@ and logTime >= %@ and logTime < %@", {single, early, date}},
      {"ChatDetail", "logTime < %@", {date}},
      {"ChatDetail", "singleChat = %@ and recvSid > %lld and sender != %@ and type < 0", {single, 0, person}},
      {"ChatDetail", "groupChat=%@ and recvSid > %lld and sender != %@", {single, 0, person}},
      {"ChatDetail", "chat = %@ and style CONTAINS[c] %@", {single, text}},
      {"ChatDetail",
       "type != %d and singleChat = %@ and self != %@ and recentChat != nil",
       {1, single, chat}},
      {"ChatDetail", "type = %d && usbLink = -1", {-1}},
      {"ChatDetail", "singleChat = %@ and usbLink > -1 and type < 0", {single}},
      {"ChatDetail", "recvSid <= %lld and type = %d", {5, -1}},
      {"BaseChat", "logtime<%@", {early}},
      {"BaseChat", "content CONTAINS[c] %@ && fileTranslations.@count == 0 && mapInfo == nil", {text}},
      {"BaseChat", "fileTranslations.@count == 0"},
      {"BaseChat", "fileTranslations.@count >= 1"},
      {"BaseChat", "title CONTAINS[c] %@ || sender.name CONTAINS[c] %@", {text, text}},
      {"BaseChat", "content CONTAINS[cd] %@", {QStringLiteral("O")}},
      {"BaseChat", "content CONTAINS[c] %@", {QStringLiteral("Ö")}},
      {"BaseChat", "content CONTAINS %@", {QStringLiteral("%")}},
      {"BaseChat", "content CONTAINS[c] %@", {QStringLiteral("")}},
      {"BaseChat", "self.isAutoReplay = YES and self in %@", {QList<BaseChat*>{chat, single}}},
      {"ValidationChatDetail", "reqid=%u && validationType=%hu", {3, 3}},
      {"ValidationChatDetail",
       "subquery(partners,$person,$person.personId = %lld).@count>0 and status=%d",
       {3, 3}},
      {"FileTranslation",
       "(type in %@) && chat != nil && (chat.state&%d)=0 && (chat.state&%d)=0 && (((chat.state&%d)>1 || "
       "(chat.state&%d)>1) && (chat.state&%d)=0)",
       {names, 1, 16, 2, 4, 8}},
      {"FileTranslation",
       "(type in %@) && (chat.state&%d)=0 && (chat.state&%d)=0 && (chat.state&%d)=0 && ((chat.state&%d)>1 || "
       "(chat.state&%d)>1)",
       {names, 1, 16, 32, 2, 4}},
      {"FileTranslation",
       "type = %@ and chat = %@ and chat.state & %d = 0 and chat.state & %d > 0",
       {"png", chat, 1, 2}},
      {"FileTranslation", "sId = %llu && fileId = %llu && type = %@", {3, 3, "png"}},
      {"FileTranslation", "sId in %@ and type = %@", {ids, "png"}},
      {"Post", "type=8 and read=NO"},
      {"Post", "type in %@ and personId=%lld and chatId=%lld and read=NO and recvSid < %lld", {ids, 3, 3, 9}},
      {"Post", "type in %@ and personId=0 and chatId=%lld and  recvSid < %lld", {ids, 3, 9}},
      {"Post", "type = %d and chatId in %@", {3, ids}},
      {"Post", "not authorId in %@", {ids}},
      {"Post", "authorId = %lld and (state = %d or (sId >= %@ and state = %d))", {3, 3, 3, 1}},
      {"Post", "authorId = %lld and sId < %lld                      and state = %d", {3, 3, 1}},
      {"Post",
       "authorId = %lld or recvType = 0 or recvDeptIds = %@ or recvDeptIds CONTAINS %@ or recvDeptIds "
       "BEGINSWITH "
       "%@ or recvDeptIds ENDSWITH %@",
       {3, "3", ",3,", "3,", ",3"}},
      {"Post", "sId in (%@) and state=3", {ids}},
      {"Post", "sId = %u and state<2", {3}},
      {"Post", "state < %d and isRead=0 and dongTaiSId != 0", {3}},
      {"Post", "state< %d and dongTaiSId != 0", {3}},
      {"Post", "state=3 and sId<=%lld", {5}},
      {"Person", "personId in %@", {ids}},
      {"Person", "personId IN %@", {QSet<qint64>{1, 2}}},
      {"Person", "personId = -1"},
      {"Person", "(personState & %d) > 0 and personId != %lld", {1, 3}},
      {"Person", "personId!=0 && (personState & %d) = 0 && personId!=%lld", {1, 3}},
      {"Person", "joinChats contains %@ and (personState & %d) = 0", {chat, 1}},
      {"Person", "isFriend = yes and domainName in %@", {names}},
      {"Person", "domainName = %@ or domainName = NULL", {"ab"}},
      {"Person", "domainName = %@", {StoredValue()}},
      {"Person", "domainName != %@", {"ab"}},
      {"Person", "not (domainName = %@)", {"ab"}},
      {"Person", "not (self.domainName in %@)", {names}},
      {"Person", "not (department.state > 3)"},
      {"Person", "personId=%lld and account=%@", {3, "ab"}},
      {"Person",
       "name CONTAINS[c] %@ or account CONTAINS[c] %@ or self.contactInfo.tel CONTAINS[c] %@ or "
       "self.contactInfo.mobile CONTAINS[c] %@",
       {text, text, text, text}},
      {"Person",
       "self = %@ or ((isFriend = YES or (department != nil and (department.state & %d) > 0)) and "
       "(personState & %d) = 0 "
       "and domainName in %@)",
       {person, 8, 1, names}},
      {"Person",
       "((personState & %d) = 0 and subquery(joinChats,$chat,$chat = %@).@count>0) or self = %@",
       {1, chat, person}},
      {"Department", "self in %@", {QList<Department*>{department}}},
      {"Department", "((state & %d) > 0 or (state & %d) > 0) and (not (deptId in %@))", {2, 8, ids}},
      {"Department", "persons CONTAINS %@", {department->persons().first()}},
      {"MyGroup", "members CONTAINS %@", {person}},
      {"MyGroup", "subquery(members,$person,$person.personId in %@).@count>0 && sId != %lld", {ids, 3}},
      {"MyGroup", "sId = %u OR name = %@", {3, "ab"}},
  };
  int empty = 0;
  for (auto& one : cases) {
    auto& entity = *main.entityNamed(one.entity);
    Predicate predicate(one.format, one.arguments);
    auto inFile = main.findObjects(entity, predicate);
    auto inMemory = filtered(main.findObjects(entity), predicate);
    EXPECT_EQ(inFile, inMemory) << one.entity << ": " << one.format << " " << inFile.size() << " "
                                << inMemory.size();
    EXPECT_EQ(main.countObjects(entity, predicate), inFile.size()) << one.format;
    EXPECT_EQ(main.countObjects(entity, !predicate), main.countObjects(entity) - inFile.size()) << one.format;
    empty += inFile.isEmpty();
  }
  EXPECT_LT(empty, int(cases.size()) / 3) << "too many conditions that meet no row show nothing";
}

TEST_F(Predicates, AreJoinedAndComparedWithTheirArguments) {
  Predicate a("type = %d", 3), b("level = %d", 1);
  auto& main = store_.main();
  EXPECT_EQ(main.find<RecentChat>(a && b), main.find<RecentChat>({"type = 3 and level = 1"}));
  EXPECT_EQ(main.find<RecentChat>(a || b), main.find<RecentChat>({"type = 3 or level = 1"}));
  EXPECT_EQ(Predicate() && a, a);
  EXPECT_EQ(a, Predicate("type = %d", qint64(3)));
  EXPECT_FALSE(a == Predicate("type = %d", 4));
}

}  // namespace
