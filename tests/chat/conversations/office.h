#pragma once

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "transfer/file_translation.h"

// Writes what an office's day leaves in a store: people, and conversations with their last message. Each
// conversation is a minute older than the one before, from 14:00 on 5 March 2024.
class Office {
 public:
  static constexpr qint64 kUser = 1;

  explicit Office(SaveContext& save) : save_(save) { user = person("林悦"); }

  Person* person(const QString& name) {
    auto* person = save_.create<Person>();
    person->setPersonId(++people_);
    person->setName(name);
    person->setHeadPic(QString::number(people_ % 12));
    return person;
  }

  SingleChat* single(Person* partner, const QString& text, int unread = 0) {
    return with(save_.create<SingleChat>(), {partner}, partner, text, unread);
  }
  GroupChat* group(Person* creater, const QList<Person*>& partners, Person* sender, const QString& text,
                   int unread = 0) {
    auto* chat = with(save_.create<GroupChat>(), partners, sender, text, unread);
    chat->setCreater(creater);
    return chat;
  }
  PublicGroupChat* publicGroup(const QString& name, const QList<Person*>& partners, Person* sender,
                               const QString& text, int unread = 0) {
    auto* chat = with(save_.create<PublicGroupChat>(), partners, sender, text, unread);
    chat->setName(name);
    chat->setChatState(1);
    return chat;
  }
  template <class Item>
  Item* item(const std::function<void(Item&)>& fill, int unread = 0) {
    auto* made = save_.create<Item>();
    fill(*made);
    return listed(made, unread);
  }
  SingleChatDetail* message(SingleChat* chat, Person* sender, const QString& text) {
    auto* made = save_.create<SingleChatDetail>();
    made->setSingleChat(chat);
    made->setSender(sender);
    made->setContent(text);
    made->setLogTime(next());
    return made;
  }
  SingleChatDetail* call(SingleChat* chat, Person* caller, int type, int status) {
    auto* made = save_.create<SingleChatDetail>();
    made->setSingleChat(chat);
    made->setSender(caller);
    made->setType(qint16(type));
    made->setStatus(qint16(status));
    made->setLogTime(next());
    made->setRecvSid(++calls_);
    RecentChat::updateOrCreateForCallRecordWithDetailChat(made, save_);
    return made;
  }
  FileTranslation* file(BaseChat* chat, const QString& type) {
    auto* file = save_.create<FileTranslation>();
    file->setType(type);
    file->setChat(chat);
    return file;
  }
  void place(BaseChat* chat) { chat->setMapInfo(save_.create<MapInfo>()); }

  Person* user;

 private:
  template <class Chat>
  Chat* with(Chat* chat, const QList<Person*>& partners, Person* sender, const QString& text, int unread) {
    chat->setPartners(partners);
    chat->setSender(sender);
    chat->setContent(text);
    return listed(chat, unread);
  }
  template <class Chat>
  Chat* listed(Chat* chat, int unread) {
    chat->setLogTime(next());
    chat->setUnReadNum(unread);
    RecentChat::updateOrCreateWithChat(chat, save_);
    return chat;
  }
  double next() { return time_ -= 60; }

  SaveContext& save_;
  qint64 people_ = 0;
  qint64 calls_ = 0;
  double time_ = 1709647200 - 978307200.0;
};
