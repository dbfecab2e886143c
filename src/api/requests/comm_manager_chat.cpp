#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/requests/person_ids.h"
#include "api/requests/ws_chat_req.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/notification_center.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/engine/failed_request.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/unconfirmed_messages.h"
#include "transfer/file_translation.h"

#include <QFileInfo>

// What CommManager sends of conversations and messages.
namespace {

quint32 ownId() { return quint32(Accountx::currentAccount()->personId()); }

// The members of a chat as its servers count them: the stored ones and the user.
QList<quint32> membersOf(const GroupChat* chat) {
  QList<quint32> ids = idsOf(chat->partners());
  if (!ids.contains(ownId())) ids.append(ownId());
  return ids;
}

QList<quint32> partnersOf(const BaseChat* chat) { return chat ? idsOf(chat->partners()) : QList<quint32>(); }

bool isDataLine(const SingleChatDetail* message) { return message->usbLink() != -1; }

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
      save([outcome = *this, mayHaveArrived = failed_request::mayHaveArrived()](SaveContext& save) {
        return unconfirmed_messages::didFail(outcome.id, outcome.sent, mayHaveArrived, save);
      });
    };
  }

 private:
  void save(std::function<quint64(SaveContext&)> note, std::function<void()> didSave = {}) const {
    if (id.opening() != accountStore().opening()) return;  // the user has signed out
    const auto other = std::make_shared<quint64>();
    catching_up::saveLater([=](SaveContext& save) { *other = note(save); },
                           [=](const SaveResult& result) {
                             if (result.saved && didSave) didSave();
                             if (*other != 0) CommManager::getMessage({*other}, {}, {});
                           });
  }
};

quint32 readKindOf(const SingleChat& chat) {
  if (chat.recentChat() && chat.recentChat()->type() == kRecentDataLine) return 14;
  auto* message = chat.context().first<SingleChatDetail>({"recvSid = %lld", chat.recvSid()});
  return message && message->style() == "kNoticeMessageFlag+kOfflineFileFeedbackFlag" ? 26 : 1;
}

}  // namespace

void CommManager::sendBaseChat(BaseChat* message) {
  if (!message) return;
  const Outcome outcome(*message);
  auto send = [&](quint32 type, quint32 createrId, quint32 chatId, const QList<quint32>& recverIds,
                  const QString& atInfos = {}) {
    WSChatReq::shareReq().sendMessageWithType(type, idOf(message->sender()), createrId, chatId, recverIds,
                                              message->content(), attachments(message), atInfos,
                                              outcome.succ(), outcome.fail());
  };
  if (auto* single = dynamic_cast<SingleChatDetail*>(message)) {
    if (isDataLine(single)) {
      send(quint32(single->usbLink()), 0, 0, {idOf(message->sender())});
    } else {
      send(1, 0, 0, partnersOf(single->singleChat()));
    }
  } else if (auto* detail = dynamic_cast<GroupChatDetail*>(message)) {
    if (auto* chat = detail->groupChat()) {
      send(2, idOf(chat->creater()), quint32(chat->chatId()), partnersOf(chat), message->atInfos());
    }
  } else if (auto* publicDetail = dynamic_cast<PublicGroupChatDetail*>(message)) {
    if (auto* group = publicDetail->chat()) {
      send(5, idOf(group->creater()), quint32(group->chatId()), {}, message->atInfos());
    }
  } else if (dynamic_cast<BroadCast*>(message)) {
    send(3, 0, 0, partnersOf(message));
  }
}

void CommManager::sendLocationChat(BaseChat* message) {
  if (!message) return;
  const Outcome outcome(*message);
  const auto* place = message->mapInfo();
  if (!place) return;
  auto send = [&](quint32 type, const QList<quint32>& flags) {
    WSChatReq::shareReq().sendLocationWithType(type, flags, place->longitude(), place->latitude(),
                                               place->scale(), place->location(), idOf(message->sender()),
                                               outcome.succ(), outcome.fail());
  };
  if (auto* single = dynamic_cast<SingleChatDetail*>(message)) {
    send(1, {partnersOf(single->singleChat()).value(0)});
  } else if (auto* detail = dynamic_cast<GroupChatDetail*>(message)) {
    if (auto* chat = detail->groupChat()) {
      const QList<quint32> members = partnersOf(chat);
      send(2,
           QList<quint32>{idOf(chat->creater()), quint32(chat->chatId()), quint32(members.size())} + members);
    }
  } else if (auto* publicDetail = dynamic_cast<PublicGroupChatDetail*>(message)) {
    if (auto* group = publicDetail->chat()) send(5, {quint32(group->chatId())});
  }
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
  if (!message) return;
  const Outcome outcome(*message);
  const quint32 fileId = quint32(file->fileId());
  const quint64 size = quint64(file->size());
  auto& req = WSChatReq::shareReq();
  if (auto* single = dynamic_cast<SingleChatDetail*>(message)) {
    req.uploadFileMsgWithSenderId(ownId(), isDataLine(single) ? QList<quint32>{ownId()} : recverIds, fileId,
                                  size, file->name(), outcome.succ(), outcome.fail());
  } else if (auto* detail = dynamic_cast<GroupChatDetail*>(message)) {
    if (auto* chat = detail->groupChat()) {
      req.uploadFileMsgWithCreaterId(idOf(chat->creater()), quint32(chat->chatId()), ownId(), recverIds,
                                     membersOf(chat), fileId, size, file->name(), outcome.succ(),
                                     outcome.fail());
    }
  } else if (auto* publicDetail = dynamic_cast<PublicGroupChatDetail*>(message)) {
    if (auto* group = publicDetail->chat()) {
      QList<quint32> others = recverIds;
      others.removeAll(ownId());
      req.uploadFileMsgWithCreaterId(0, quint32(group->chatId()), ownId(), others, {}, fileId, size,
                                     file->name(), outcome.succ(), outcome.fail());
    }
  }
}

void CommManager::fileDownloadedFeedback(FileTranslation* file) {
  auto* message = dynamic_cast<SingleChatDetail*>(file->chat());
  if (!message) return;
  WSChatReq::shareReq().fileDownloadedFeedbackWithFromId(ownId(), partnersOf(message->singleChat()).value(0),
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
    auto add = [&](quint32 kind, quint32 personId = 0, qint64 chatId = 0) {
      states.addReadStateWithType(kind, personId, quint32(chatId), quint64(chat->recvSid()));
    };
    if (row) {
      if (row->type() == kRecentCallRecord) add(12);
    } else if (auto* single = dynamic_cast<SingleChat*>(chat)) {
      if (!single->partners().isEmpty()) add(readKindOf(*single), idOf(single->partners().first()));
    } else if (auto* group = dynamic_cast<GroupChat*>(chat)) {
      add(2, idOf(group->creater()), group->chatId());
    } else if (auto* publicGroup = dynamic_cast<PublicGroupChat*>(chat)) {
      add(3, 0, publicGroup->chatId());
    } else if (dynamic_cast<BroadCast*>(chat)) {
      add(8);
    } else if (dynamic_cast<SysChat*>(chat)) {
      add(9);
    } else if (dynamic_cast<OAMsg*>(chat)) {
      add(10);
    } else if (auto* item = dynamic_cast<ValidationChatDetail*>(chat)) {
      add(item->validationType() != 0 ? 17 : 11);
    }
  }
  return states;
}

quint32 CommManager::setNoHint(quint32 type, const QList<quint32>& ids) {
  return WSChatReq::shareReq().setNoHint(type, ids, TransactionList::createTransId());
}
