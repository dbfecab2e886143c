#pragma once

#include "platform/objects/entity.h"
#include "platform/objects/object_store.h"

// A small messenger's model: a tree in one table, each form of relationship, and every hook.

class Person;
class MessageRow;
class Conversation;
class Attachment;
class Place;
class Card;
class Team;

class Chat : public StoredObject {
  ENTITY(Chat, StoredObject);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, style, Style);
  ATTRIBUTE(objects::Time, logTime, LogTime);
  ATTRIBUTE(qint64, recvSid, RecvSid);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  TO_ONE(Person, sender, Sender);
  TO_MANY(Person, partners, Partners, "joinChats");
  TO_ONE(MessageRow, row, Row, "chat", objects::kCascade);
  TO_MANY(Attachment, files, Files, "chat", objects::kCascade);
  TO_ONE(Place, place, Place, objects::kShared);
  INDEX("recvSid");

  void awakeFromInsert() override { isFirstInsert = true; }
  void willSave() override {
    if (storedState() & 256) setState(storedState() & ~128);
  }
  void didChangeValueForKey(std::string_view key) override {
    changedKeys.append(QString::fromLatin1(key.data()));
  }

  bool isFirstInsert = false;
  QStringList changedKeys;
};

class Conversation : public Chat {
  ENTITY(Conversation, Chat);
  ATTRIBUTE(QString, draft, Draft);
};

class Message : public Chat {
  ENTITY(Message, Chat);
  ATTRIBUTE(qint16, type, Type, -1);
  TO_ONE(Conversation, conversation, Conversation);
  INDEX("conversation,logTime");
};

class Invitation : public Chat {
  ENTITY(Invitation, Chat);
  ATTRIBUTE(qint16, validationType, ValidationType);
};

class MessageRow : public StoredObject {
  ENTITY(MessageRow, StoredObject);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(qint16, level, Level);
  ATTRIBUTE(objects::Time, lastUpdateTime, LastUpdateTime);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  TO_ONE(Chat, chat, Chat, "row");
};

class Attachment : public StoredObject {
  ENTITY(Attachment, StoredObject);
  ATTRIBUTE(QString, type, Type);
  OWN_ATTRIBUTE(qint16, state, State);
  TO_ONE(Chat, chat, Chat, "files");
};

class Place : public StoredObject {
  ENTITY(Place, StoredObject);
  ATTRIBUTE(double, latitude, Latitude);
};

class Person : public StoredObject {
  ENTITY(Person, StoredObject);
  ATTRIBUTE(qint64, personId, PersonId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, indexTitle, IndexTitle);
  ATTRIBUTE(QString, domainName, DomainName);
  ATTRIBUTE(bool, isFriend, IsFriend);
  ATTRIBUTE(qint16, personState, PersonState);
  ATTRIBUTE(objects::Time1970, serverTime, ServerTime);
  TO_ONE(Card, card, Card, "person", objects::kCascade);
  TO_ONE(Team, team, Team, "persons");
  TO_MANY(Chat, joinChats, JoinChats, "partners");
  INDEX("personId");
};

class Card : public StoredObject {
  ENTITY(Card, StoredObject);
  ATTRIBUTE(QString, tel, Tel);
  TO_ONE(Person, person, Person, "card");
};

class Team : public StoredObject {
  ENTITY(Team, StoredObject);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(qint16, state, State);
  TO_MANY(Person, persons, Persons, "team");
  TO_MANY(Person, favourites, Favourites);  // no way back

  void didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) override {
    if (key == "persons") ++memberChanges;
    for (auto* object : removed) selected.removeAll(object);
  }

  int memberChanges = 0;
  QList<StoredObject*> selected;
};

inline qint16 Attachment::state() const { return chat() ? chat()->state() : storedState(); }
inline void Attachment::setState(const qint16& state) {
  chat() ? chat()->setState(state) : setStoredState(state);
}

inline const objects::Model& testModel() {
  return objects::Model::of<Chat, Conversation, Message, Invitation, MessageRow, Attachment, Place, Person,
                            Card, Team>();
}
