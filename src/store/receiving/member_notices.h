#pragma once

#include <QList>
#include <QString>

class BaseChat;
class GroupChat;
class Person;
class ReceivedMessage;
class SaveContext;

// What the notices of persons who join or leave a multi-person chat have in common.
namespace member_notices {

// The chat whose members have changed; null when it isn't stored. A contact group that was made into this
// chat is no longer bound to it.
GroupChat* changedChat(qint64 chatId, qint64 creatorId, SaveContext& save);
// Whom a message has been sent to, by its list. Its sender may not have heard yet of what has changed within
// the last minute, or since he last wrote: who has been added stays, and who has left doesn't come back by
// it.
void setMembers(QList<qint64> ids, qint64 senderId, quint32 since1970, GroupChat* chat, SaveContext& save);
// Of whom later notices tell: what was missed may come behind what is told live.
QSet<qint64> changedAfter(quint64 recvSid, const GroupChat* chat, SaveContext& save);
// Who has joined, by name as far as a line can hold them.
QString textOfAdded(const QList<Person*>& added);
// The server has told who it is: the lines about his joining could only give his number.
void nameJoiner(const Person& joiner, SaveContext& save);
// A line of the conversation that nobody wrote.
BaseChat* add(const QString& text, GroupChat* chat, ReceivedMessage& notice);

}  // namespace member_notices
