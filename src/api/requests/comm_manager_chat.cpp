#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/requests/person_ids.h"
#include "api/requests/ws_chat_req.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/engine/failed_request.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/unconfirmed_messages.h"
#include "store/records/sync/message_kind.h"
#include "transfer/file_translation.h"

#include <QFileInfo>

// What CommManager sends of conversations and messages.
namespace {

quint32 ownId() { return quint32(Accountx::currentAccount()->personId()); }

// The members of a chat as its servers count them: the stored ones and the user.
QList<quint32> membersOf(const BaseChat* chat) {
  QList<quint32> ids = idsOf(chat->partners());
  if (!ids.contains(ownId())) ids.append(ownId());
  return ids;
}

// Everybody who gets a message, as far as the server has to be told.
QList<quint32> receiversOf(const BaseChat& message, const Addressee& to) {
  switch (to.type) {
    case destination::kGroupChat:
      return idsOf(message.conversation()->partners());
    case destination::kPublicGroup:
      return {};
    case destination::kBroadcast:
      return idsOf(message.partners());
    default:
      return {quint32(to.personId)};
  }
}

QList<AttachInfoVo> attachments(const BaseChat* message) {
  QList<AttachInfoVo> infos;
  for (auto* file : message->fileTranslations()) {
    AttachInfoVo info;
    info.attachId = quint32(file->fileId());
    info.attachNameInServer = file->name();
    info.attachSize = quint32(QFileInfo(file->absolutePath()).size());
    infos.append(info);
  }
  return infos;
}

// The blocks that note in the store what became of a message. They save in the order in which the server has
// acknowledged, which decides the order within one second.
struct Outcome {
  explicit Outcome(const BaseChat& message) : id(message.objectID()), sent(SentMessage::of(message)) {}

  ObjectId id;
  SentMessage sent;

  CommManager::Succ succ() const {
    return [*this](const SendList::Record& record) {
      auto acknowledgement = std::dynamic_pointer_cast<MessageNoneSid>(record);
      if (!acknowledgement) {  // the server has the message, and keeps its id and time to itself
        acknowledgement = std::make_shared<MessageNoneSid>();
        acknowledgement->serverTime = quint32(Clock::shared().since1970());
      }
      save(
          [outcome = *this, acknowledgement](SaveContext& save) {
            return unconfirmed_messages::didArrive(outcome.id, outcome.sent, *acknowledgement, save);
          },
          [id = id] {
            auto* message = accountStore().main().object<BaseChat>(id);
            if (message) postNotification(kChatRecvServerTimeNotification, QVariant::fromValue(message));
          });
    };
  }
  CommManager::Fail fail() const {
    return [*this] {
      const bool mayHaveArrived = failed_request::mayHaveArrived();
      save(
          [outcome = *this, mayHaveArrived](SaveContext& save) {
            return unconfirmed_messages::didFail(outcome.id, outcome.sent, mayHaveArrived, save);
          },
          [mayHaveArrived] {
            // The server's list tells. A session that still stands may be days from the next login, which
            // asks for it.
            const Person* own = Accountx::currentAccount()->person();
            if (mayHaveArrived && own && own->isOnline()) CommManager::messageListSync();
          });
    };
  }

 private:
  void save(std::function<quint64(SaveContext&)> note, std::function<void()> didSave = {}) const {
    if (id.opening() != accountStore().opening()) return;  // the user has signed out
    const auto other = std::make_shared<quint64>();
    catching_up::saveLater([=](SaveContext& save) { *other = note(save); },
                           [=, uri = id.uri()](const SaveResult& result) {
                             if (result.saved && didSave) didSave();
                             SingletonObject::sendDateDic().take(uri);  // its chat may have been left
                             if (*other != 0) CommManager::getMessage({*other}, {}, {});
                           });
  }
};

// What the server calls a chat or an item whose messages have been read; 0 for what it doesn't ask about.
quint32 readKindOf(const BaseChat& chat) {
  using namespace message_kind;
  switch (chat.kind()) {
    case kRecentSingleChat: {
      if (chat.partners().isEmpty()) return 0;
      if (chat.recentChat() && chat.recentChat()->type() == kRecentDataLine) return kOwnFile;
      auto* message = chat.context().first<SingleChatDetail>({"recvSid = %lld", chat.recvSid()});
      return message && message->style() == "kNoticeMessageFlag+kOfflineFileFeedbackFlag" ? kFileFeedback
                                                                                          : kSingleChat;
    }
    case kRecentGroupChat:
      return kGroupChat;
    case kRecentPublicGroupChat:
      return kPublicGroup;
    case kRecentBroadCast:
      return kBroadcast;
    case kRecentSysChat:
      return kSystemMessage;
    case kRecentOaMsg:
      return kOfficeMessage;
    case kRecentValidation:
      return static_cast<const ValidationChatDetail&>(chat).validationType() != 0 ? kGroupRequest
                                                                                  : kFriendRequest;
    default:
      return 0;
  }
}

}  // namespace

void CommManager::sendBaseChat(BaseChat* message) {
  if (!message) return;
  const Addressee to = message->addressee();
  if (to.type == 0) return;
  const Outcome outcome(*message);
  const bool hasMentions = to.type == destination::kGroupChat || to.type == destination::kPublicGroup;
  WSChatReq::shareReq().sendMessageWithType(
      to.type, idOf(message->sender()), quint32(to.personId), quint32(to.chatId), receiversOf(*message, to),
      message->content(), attachments(message), hasMentions ? message->atInfos() : QString(), outcome.succ(),
      outcome.fail());
}

void CommManager::sendLocationChat(BaseChat* message) {
  const auto* place = message ? message->mapInfo() : nullptr;
  const auto* conversation = message ? message->conversation() : nullptr;
  if (!place || !conversation) return;
  const Outcome outcome(*message);
  const Addressee to = conversation->addressee();
  QList<quint32> flags = receiversOf(*message, to);
  if (to.type == destination::kGroupChat) {
    flags = QList<quint32>{quint32(to.personId), quint32(to.chatId), quint32(flags.size())} + flags;
  } else if (to.type == destination::kPublicGroup) {
    flags = {quint32(to.chatId)};
  }
  WSChatReq::shareReq().sendLocationWithType(to.type, flags, place->longitude(), place->latitude(),
                                             place->scale(), place->location(), idOf(message->sender()),
                                             outcome.succ(), outcome.fail());
}

void CommManager::chatAddPartner(const QList<Person*>& persons, GroupChat* chat, Succ succ, Fail fail) {
  WSChatReq::shareReq().chatAddPartner(idsOf(persons), idOf(chat->creater()), quint32(chat->chatId()),
                                       membersOf(chat), succ, fail);
}

void CommManager::chatExit(GroupChat* chat, Succ succ, Fail fail) {
  WSChatReq::shareReq().chatExitWithCreaterId(idOf(chat->creater()), quint32(chat->chatId()), membersOf(chat),
                                              succ, fail);
}

void CommManager::uploadFileWithFileTranslaton(FileTranslation* file, const QList<quint32>& recverIds) {
  auto* message = file->chat();
  if (!message || !message->conversation()) return;
  const Outcome outcome(*message);
  const Addressee to = message->addressee();
  const quint32 fileId = quint32(file->fileId());
  const quint64 size = quint64(file->size());
  auto& req = WSChatReq::shareReq();
  if (to.type == destination::kGroupChat || to.type == destination::kPublicGroup) {
    const bool isPublic = to.type == destination::kPublicGroup;
    QList<quint32> receivers = recverIds;
    if (isPublic) receivers.removeAll(ownId());
    req.uploadFileMsgWithCreaterId(quint32(to.personId), quint32(to.chatId), ownId(), receivers,
                                   isPublic ? QList<quint32>() : membersOf(message->conversation()), fileId,
                                   size, file->name(), outcome.succ(), outcome.fail());
  } else {
    const bool isToPerson = to.type == destination::kSingleChat;
    req.uploadFileMsgWithSenderId(ownId(), isToPerson ? recverIds : QList<quint32>{ownId()}, fileId, size,
                                  file->name(), outcome.succ(), outcome.fail());
  }
}

void CommManager::fileDownloadedFeedback(FileTranslation* file) {
  const auto* conversation = file->chat() ? file->chat()->conversation() : nullptr;
  if (!conversation || conversation->kind() != kRecentSingleChat) return;
  WSChatReq::shareReq().fileDownloadedFeedbackWithFromId(ownId(), quint32(conversation->addressee().personId),
                                                         quint32(file->fileId()), quint64(file->size()),
                                                         file->name());
}

void CommManager::getMessage(const QList<quint64>& recvSids, Succ succ, Fail fail) {
  WSChatReq::shareReq().getMessage(recvSids, succ, fail);
}

void CommManager::readStateSet(const QList<StoredObject*>& objects) {
  WSChatReq::shareReq().readStateSet(readStatesOf(objects));
}

ReadStateSet CommManager::readStatesOf(const QList<StoredObject*>& objects) {
  ReadStateSet states;
  for (auto* object : objects) {
    auto* row = dynamic_cast<RecentChat*>(object);
    auto* chat = row ? row->chat() : dynamic_cast<BaseChat*>(object);
    if (!chat || chat->recvSid() < 1) continue;
    // Of the rows only that of the calls has a mark of its own.
    const quint32 kind = !row                               ? readKindOf(*chat)
                         : row->type() == kRecentCallRecord ? message_kind::kCall
                                                            : 0u;
    if (kind == 0) continue;
    const Addressee of = row ? Addressee() : chat->addressee();
    states.addReadStateWithType(kind, quint32(of.personId), quint32(of.chatId), quint64(chat->recvSid()));
  }
  return states;
}

quint32 CommManager::setNoHint(quint32 type, const QList<quint32>& ids) {
  return WSChatReq::shareReq().setNoHint(type, ids, TransactionList::createTransId());
}
