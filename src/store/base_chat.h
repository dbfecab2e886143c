#pragma once

#include "platform/objects/stored_object.h"

#include <memory>

class ChatBackground;
class DisplayContentInfo;
class FileTranslation;
class MapInfo;
class Person;
class RecentChat;

// A conversation, a message in one, or an item that stands alone in the conversation list. Heirs say which;
// all of them share one table. A conversation repeats text, sender and time of its latest message.
class BaseChat : public StoredObject {
  ENTITY(BaseChat, StoredObject);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, style, Style);      // markers such as kAtMeFlag, joined
  ATTRIBUTE(QString, atInfos, AtInfos);  // who is mentioned and where
  ATTRIBUTE(objects::Time, logTime, LogTime);
  ATTRIBUTE(qint64, sendSid, SendSid);  // from the acknowledgement of a message sent
  ATTRIBUTE(qint64, recvSid, RecvSid);  // of a message received
  ATTRIBUTE(qint64, sid, Sid);          // of an item with an id of its own
  ATTRIBUTE(qint16, state, State);      // bits of ChatState
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  ATTRIBUTE(bool, isAutoReplay, IsAutoReplay);
  TO_ONE(Person, sender, Sender);
  TO_MANY(Person, partners, Partners, "joinChats");  // of conversations only
  TO_ONE(RecentChat, recentChat, RecentChat, "chat", objects::kCascade);
  TO_MANY(FileTranslation, fileTranslations, FileTranslations, "chat", objects::kCascade);
  TO_ONE(MapInfo, mapInfo, MapInfo, objects::kShared);  // a message and its conversation hold the same
  TO_ONE(ChatBackground, chatBackground, ChatBackground, "chat", objects::kCascade);
  INDEX("recvSid");
  INDEX("sendSid");

  // The text as it is shown, with the mentions written out. Made on first use.
  const DisplayContentInfo& displayContentInfo() const;

  // Made in this run, not read from the file.
  bool isFirstInsert = false;

 private:
  mutable std::shared_ptr<const DisplayContentInfo> displayContentInfo_;
};
