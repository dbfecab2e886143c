#include "store/conversations/base_chat.h"

#include "api/accountx.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/predicate.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/chat_background.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/message_time.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "store/history/conversation_messages.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"
#include "transfer/file_translation.h"
#include "utilities/data_util.h"

namespace {

QList<FileTranslation*> copyOf(const FileTranslation* file, SaveContext& save) {
  return FileTranslation::fileTranslationSet(file->filePath(), save, quint32(file->fileId()), file->type());
}

void removeAtMe(BaseChat* chat) { chat->setStyle(chat->storedStyle().remove(kAtMeFlag)); }

// The messages of a conversation that are still marked.
QList<BaseChat*> mentionsIn(const BaseChat* chat, SaveContext& save) {
  return ConversationMessages::of(chat).where({"style CONTAINS[c] %@", kAtMeFlag}).oldest(save, 0);
}

// What was written after a message and is still on its way, or has failed, stands behind it, also now that
// the server has told a later time for it than theirs. Answers the last one that had to move.
const BaseChat* keepBehind(const BaseChat& message, double writtenAt, SaveContext& save) {
  const auto others = ConversationMessages::of(message.conversation());
  const auto later = others
                         .where({"sendSid = 0 and recvSid = 0 and (state & %d) > 0 and logTime > %@ and "
                                 "logTime <= %@",
                                 kChatStateNO | kChatStateFail, writtenAt, message.logTime()})
                         .oldest(save, 0);
  double last = message.logTime();
  for (BaseChat* each : later) {
    last = message_time::rightBehind(last, others, save);
    each->setLogTime(last);
  }
  return later.isEmpty() ? nullptr : later.last();
}

// Conversations that aren't listed have nothing unread; messages and most items count without a row.
bool countsOnlyInList(RecentChatType kind) {
  switch (kind) {
    case kRecentSingleChat:
    case kRecentGroupChat:
    case kRecentPublicGroupChat:
    case kRecentMail:
    case kRecentService:
    case kRecentAffiche:
      return true;
    default:
      return false;
  }
}

void markRead(BaseChat& chat, SaveContext& save) {
  chat.setUnReadNum(0);
  if (chat.recentChat()) chat.recentChat()->setUnReadNum(0);
  UnRecvMessageList::clearUnReadNumWithChat(&chat, chat.recvSid(), save);
  ReadReport::add({&chat}, save);
}

}  // namespace

bool BaseChat::isConversation() const {
  return kind() == kRecentSingleChat || kind() == kRecentGroupChat || kind() == kRecentPublicGroupChat;
}

Addressee BaseChat::addressee() const { return conversation() ? conversation()->addressee() : Addressee(); }

bool BaseChat::hasAtMe() const { return style().contains(kAtMeFlag); }

const DisplayContentInfo& BaseChat::displayContentInfo() const {
  if (displayContentInfo_ && !displayContentInfo_->waitsForPerson) return *displayContentInfo_;
  auto info = std::make_shared<DisplayContentInfo>();
  info->parseForBaseChat(content(), atInfos(), context());
  // Whoever holds the old one goes on doing so for as long as it is right.
  if (!displayContentInfo_ || displayContentInfo_->displayContent != info->displayContent) {
    displayContentInfo_ = std::move(info);
  }
  return *displayContentInfo_;
}

QList<Person*> BaseChat::partnersExceptDeleted() const {
  return filtered(partners(), {"(personState & %d) = 0", kStateDeleted});
}

int BaseChat::partnersExceptDeletedCount() const {
  const auto partners = this->partners();
  if (partners.size() == 1) return !(partners.first()->personState() & kStateDeleted);
  return accountStore().main().count<Person>(
      {"joinChats contains %@ and (personState & %d) = 0", this, kStateDeleted});
}

void BaseChat::prepareForReuse(SaveContext& save) {
  save.removeAll(fileTranslations());
  setAtInfos({});
  // The conversation may hold the place as well: it goes with its last holder.
  setMapInfo(nullptr);
}

void BaseChat::copyFromChat(const BaseChat& source, SaveContext& save) {
  prepareForReuse(save);
  setAtInfos(source.atInfos());
  setContent(source.content());
  setLogTime(source.logTime());
  setState(source.state());
  // A message has one file.
  const auto files = source.fileTranslations();
  setFileTranslations(files.isEmpty() ? files : copyOf(files.last(), save));
  setMapInfo(source.mapInfo());
  setSender(source.sender());
}

BaseChat* BaseChat::sendText(const QString& text, bool isYWDataLineMsg, const QString& attach, quint32 fileId,
                             const QString& fileType, const QString& atInfos, bool isSendToServer,
                             SaveContext& save) {
  auto* own = Accountx::currentAccount()->personIn(save);
  prepareForReuse(save);
  setSender(own);
  setLogTime(message_time::atEnd(ConversationMessages::of(this), save));
  setContent(text);
  if (auto* group = dynamic_cast<GroupChat*>(this); group && !group->creater()) {
    group->setCreater(own);
    group->setChatId(DataUtil::getSecondsFromCurrentDate());
  }
  setFileTranslations(FileTranslation::fileTranslationSet(attach, save, fileId, fileType));
  if (isSendToServer) setUnReadNum(0);
  auto* row = RecentChat::updateOrCreateWithChat(this, save);
  if (isYWDataLineMsg) row->setType(kRecentDataLine);

  BaseChat* message = createMessage(save);
  setValueForKey("inputContent", nullptr);
  if (!message) return nullptr;

  if (isYWDataLineMsg) message->setValueForKey("usbLink", 9);
  message->setSender(own);
  message->setContent(text);
  message->setLogTime(logTime());
  if (kind() != kRecentSingleChat) {
    setAtInfos(atInfos);
    message->setAtInfos(atInfos);
  }
  if (isSendToServer) {
    const bool isOnline = own && own->isOnline();
    message->setState(kChatStateSend | (isOnline ? kChatStateNO : kChatStateFail));
  } else {
    message->setState(kChatStateSend | kChatStateSucc);
    message->setStyle(kNoticeMessageFlag);
    setStyle(kNoticeMessageFlag);
  }
  setState(message->state());
  if (fileType == "file" || fileType == "imgFile") message->setState(message->state() | kChatStateWaiting);
  message->setFileTranslations(FileTranslation::fileTranslationSet(attach, save, fileId, fileType));
  return message;
}

void BaseChat::sendSuccWithMessageNone(const MessageNoneSid& acknowledgement, SaveContext& save) {
  // A picture or voice note travels beside its message, and may have failed first.
  const bool lacksFile =
      state() & (kChatStateFileStarted | kChatStateWaiting) && !(state() & kChatStateFileTransmited);
  setState((state() & ~(kChatStateNO | (lacksFile ? 0 : kChatStateFail))) | kChatStateSucc);
  setSendSid(qint64(quint64(acknowledgement.sidHigh) << 32 | acknowledgement.sidLow));
  setServerTime(acknowledgement.serverTime, save);
}

void BaseChat::setServerTime(quint32 since1970, SaveContext& save) {
  auto* chat = conversation();
  const bool wasShown = chat && chat->logTime() == logTime();
  const double writtenAt = logTime();
  setLogTime(dbTimeWithChat(*this, since1970, save));
  if (chat) {
    const BaseChat* moved = keepBehind(*this, writtenAt, save);
    const BaseChat* latest = ConversationMessages::of(chat).latest(save);
    // The server's clock may be a moment ahead of this one, and they with it.
    if (moved && latest && latest->logTime() < moved->logTime()) latest = moved;
    if (latest == this) chat->setLogTime(logTime());
    // What came or was written meanwhile may turn out to be older than this, or newer.
    if (latest && ((latest == this) != wasShown || moved)) chat->copyFromChat(*latest, save);
  }
  auto* row = chat ? chat->recentChat() : recentChat();
  if (!row) return;
  row->setLastUpdateTime((chat ? chat : this)->logTime());
  // An item that was folded away may be the newest of its category now. The listed one stays.
  if (!chat && row->level() != 0) RecentChat::listNewest(row->type(), save);
}

void BaseChat::sendFailDealInContext(SaveContext& save) {
  const bool isNews = !(state() & kChatStateFail);
  setState((state() & ~kChatStateNO) | kChatStateFail);
  if (isNews) listFailure(save);
}

void BaseChat::listFailure(SaveContext& save) {
  auto* chat = conversation();
  if (!chat || chat->recentChat() || !(state() & kChatStateSend)) return;
  if (ConversationMessages::of(chat).latest(save) != this) return;
  auto* row = RecentChat::updateOrCreateWithChat(chat, save);
  if (const auto* single = dynamic_cast<SingleChatDetail*>(this); single && single->usbLink() != -1)
    row->setType(kRecentDataLine);
}

double BaseChat::dbTimeWithChat(const BaseChat& message, quint32 serverTime, ObjectContext& context) {
  return message_time::inSecond(serverTime, message.recvSid(), message.sendSid(),
                                ConversationMessages::of(message.conversation()), context);
}

void BaseChat::clearUnReadNumAndSaveIfNeed() { readAll(ReadReport::send); }
void BaseChat::readWhileOpen() { readAll(ReadReport::sendSoon); }

void BaseChat::readAll(void (*report)()) {
  const bool isUnread = unReadNum() >= 1 || UnRecvMessageList::unReadNumWithChat(this) >= 1;
  if (!isUnread && !hasAtMe()) return;
  accountStore().showAndSaveLater(
      {{this, "style", storedStyle().remove(kAtMeFlag)},
       {this, "unReadNum", 0},
       {recentChat(), "unReadNum", 0}},
      [id = objectID(), isUnread](SaveContext& save) {
        auto* chat = save.object<BaseChat>(id);
        if (!chat) return;
        removeAtMe(chat);
        // An answer that was written at once may have been stored before this, and counts nothing as unread.
        if (isUnread) markRead(*chat, save);
      },
      [isUnread, report](const SaveResult& result) {
        if (result.saved && isUnread) report();
      });
}

void BaseChat::readInContext(SaveContext& save) {
  removeAtMe(this);
  if (unReadNum() >= 1 || UnRecvMessageList::unReadNumWithChat(this) >= 1) markRead(*this, save);
}

void BaseChat::clearItem() {
  if (unReadNum() < 1) return;
  accountStore().showAndSaveLater(
      {{this, "unReadNum", 0}, {recentChat(), "unReadNum", 0}},
      [id = objectID()](SaveContext& save) {
        auto* item = save.object<BaseChat>(id);
        if (!item) return;
        item->setUnReadNum(0);
        if (item->recentChat()) item->recentChat()->setUnReadNum(0);
        ReadReport::add({item}, save);
      },
      [](const SaveResult& result) {
        if (result.saved) ReadReport::send();
      });
}

void BaseChat::clearSelfAndDetailsAtMeTagInContext(SaveContext& save) {
  removeAtMe(this);
  for (auto* message : mentionsIn(this, save)) removeAtMe(message);
}

void BaseChat::clearAtMeTagsUpTo(quint64 recvSid, SaveContext& save) {
  const QList<BaseChat*> mentions = mentionsIn(this, save);
  qsizetype read = 0;
  for (auto* message : mentions) {
    if (quint64(message->recvSid()) > recvSid) continue;
    removeAtMe(message);
    ++read;
  }
  if (read > 0 && read == mentions.size()) removeAtMe(this);
}

bool BaseChat::isFirstInsert() const { return ObjectContext::isNew(*this); }

QString BaseChat::description() const {
  static const QStringList names = {
      "kChatStateSucc",        "kChatStateFail",           "kChatStateNO",
      "kChatStateSend",        "kChatStateRecv",           "kChatStateWaiting",
      "kChatStateFileStarted", "kChatStatePause",          "kChatStateFileTransmited",
      "kChatStateDelete",      "kChatStateUpdateProcess",  "kChatStateThumbWaiting",
      "kChatStateThumbFail",   "kChatStateThumbTransmited"};
  return entityName() + ' ' + QString::number(objectID().key()) +
         "\nstate = " + stringFromOption(quint16(state()), names) + ';';
}

QString BaseChat::stringFromOption(quint64 option, const QStringList& names) {
  QStringList set;
  for (int i = 0; i < names.size(); ++i) {
    if (option >> i & 1) set.append(names[i]);
  }
  return set.join(" | ");
}

void BaseChat::willSave() {
  if (unReadNum() != 0 && !recentChat() && countsOnlyInList(kind())) setUnReadNum(0);
  // A finished transfer neither waits nor pauses.
  if (state() & (kChatStateFileTransmited | kChatStateDelete)) {
    setState(state() & ~(kChatStatePause | kChatStateWaiting));
  }
  StoredObject::willSave();
}

void BaseChat::didTurnGone() {
  displayContentInfo_.reset();
  StoredObject::didTurnGone();
}

void BaseChat::didChangeValueForKey(std::string_view key) {
  if (key == "content" || key == "atInfos") displayContentInfo_.reset();
  StoredObject::didChangeValueForKey(key);
}
