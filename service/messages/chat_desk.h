#pragma once

#include "service/messages/post_office.h"
#include "store/records/messages/base_chat_send_vo.h"

class GroupDesk;

// Passes messages on: texts, files, places, broadcasts, who joins and leaves a chat; and hands out those that
// somebody has missed. Keeps what has been read and muted.
class ChatDesk {
 public:
  ChatDesk(SessionServer& server, PostOffice& post, GroupDesk& groups);

  // Sends a text as if the person had a client; now, unless told otherwise.
  void sendText(quint32 senderId, BaseChatSendVo text, quint32 time = ServerTime::now());
  // The same for the notice of a file that waits at the file proxy.
  void sendFile(quint32 senderId, quint32 receiverId, quint32 fileId, quint32 size, const QString& name,
                quint32 time);
  // A notice of the office system.
  void sendOaNotice(quint32 receiverId, const QString& system, const QString& sender, const QString& title,
                    const QString& html, quint32 time = ServerTime::now());
  // A message of the system itself, for every kind of client and without an end.
  void sendSystemMessage(quint32 receiverId, const QString& subject, const QString& text,
                         quint32 time = ServerTime::now());

 private:
  void passText(quint32 senderId, BaseChatSendVo text, Post message, const ClientSession* origin);
  void answerMessages();
  void answerFiles();
  void answerMembers();
  void answerSynchronisation();
  void answerMuting();

  // A record that is kept as it was sent, or one that carries its id and time within.
  Post packed(const Request& from, quint16 cmd, const Parser& record);
  Post whole(const Request& from, quint16 cmd, Parser& record);
  // To everybody in the conversation; its sender's other sessions hear of it, too.
  void deliver(const Request& from, const QList<quint32>& persons, const Conversation& conversation,
               const Post& post);
  void deliverToPartner(const Request& from, quint32 kind, quint32 partnerId, const Post& post);

  SessionServer& server_;
  PostOffice& post_;
  GroupDesk& groups_;

  struct Mute {
    bool isOn;
    quint32 time;
  };
  // By person, then by type (0 persons, 1 groups, 4 persons' posts) and id.
  std::map<quint32, std::map<std::pair<quint32, quint32>, Mute>> mutes_;
  ServerTime muteTime_;
};
