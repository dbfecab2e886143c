#pragma once

#include "platform/objects/entity.h"
#include "platform/objects/predicate.h"

class BaseChat;
class ObjectContext;
class SaveContext;

// Some of the messages of one conversation, whatever its kind, or of all of a kind. A value that any thread
// may use with its own context.
struct ConversationMessages {
  const objects::Entity* entity = nullptr;  // null: it is no conversation, and there are none
  Predicate predicate;

  // Its history: everything but the records of calls.
  static ConversationMessages of(const BaseChat* conversation);
  // Those without a file that show this text, in either case; calls among them.
  static ConversationMessages containing(const BaseChat* conversation, const QString& text);
  ConversationMessages where(const Predicate& condition) const { return {entity, predicate && condition}; }
  // Those that show this text, in either case, as they are stored now: also in the name of somebody whom they
  // mention, but not in that of an emoticon.
  ConversationMessages showing(const QString& text, ObjectContext& context) const;

  int count(ObjectContext& context) const;
  // Messages of the same moment stand in the order in which they were stored.
  QList<BaseChat*> oldest(ObjectContext& context, int limit) const;
  QList<BaseChat*> newest(ObjectContext& context, int limit) const;  // the newest first

  // The one that the conversation repeats in the conversation list: the newest, save for what was written
  // while the phone's clock was ahead and has never been timed by the server.
  BaseChat* latest(ObjectContext& context) const;

  // Deletes one message, of any context. When it was the newest, the conversation tells of the one before, or
  // leaves the conversation list.
  static void remove(const BaseChat& message, SaveContext& save);
  // Deletes the history of a conversation and its row of the conversation list, its last text too. Nothing of
  // it is unread afterwards. The conversation, its calls and all files on the disk stay. So does what was
  // received after the message with this id: then the row stays, too.
  static void clear(BaseChat& conversation, qint64 newestRecvSid, SaveContext& save);
  // After others were deleted: no more can be unread than there are received ones, and the one that mentioned
  // the user may have gone.
  static void settleMarks(BaseChat& conversation, SaveContext& save);
};
