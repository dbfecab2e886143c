#include "chat/screen/sending/message_sender.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/singleton_object.h"
#include "chat/input/voice/audio_controller.h"
#include "chat/screen/rows/message_files.h"
#include "directory/directory_state.h"
#include "directory/own_person.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/display/display_content_info.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/deleted_messages.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"

#include <QFileInfo>

namespace {

// Who doesn't get the message.
QString forbidNotice(const QList<Person*>& persons, bool isFile) {
  constexpr int kMostNames = 20;
  const QString head = localized(isFile ? "您被禁止发送文件给" : "chatSomePersonFirbid");
  const QString tail = localized("chatFirbidCheck");
  if (persons.size() <= kMostNames) {
    return QString("%1%2,%3").arg(head, Person::getComponentsOfArray(persons, "name", "、"), tail);
  }
  return QString("%1%2...%3%4%5,%6")
      .arg(head, Person::getComponentsOfArray(persons.first(kMostNames), "name", ","), localized("deng"),
           QString::number(persons.size()), localized("person"), tail);
}

bool alert(const char* text) {
  AlertViewUtil::showAlertNoTitle(localized(text));
  return false;
}

// Nobody is told of a file that they can never get, such as a folder. An empty one is a file, but neither
// picture nor sound.
bool checkFile(const QString& path, const QString& type) {
  const QFileInfo file(files::fullPathOfFile(path));
  if (file.isFile() && (type == "file" || file.size() > 0)) return true;
  HPProgressHUD::showErrorWithStatus(localized("文件不存在"), 0.5);
  return false;
}

// The file rows move, so that what has been sent of them counts. What the server has of the failed message
// itself stays away; when the new one can't leave either, that is its copy.
void takeOver(BaseChat& message, BaseChat& failed, BaseChat& conversation, SaveContext& save) {
  const bool staysHere = message.state() & kChatStateFail;
  if (staysHere && failed.sendSid() == 0 && failed.recvSid() == 0) {
    message.setStyle(failed.style());
  } else {
    DeletedMessages::remember({&failed}, save);
  }
  constexpr int kOfTheOldOne = kChatStateSucc | kChatStateFail | kChatStatePause | kChatStateNO;
  message.setState(message.state() | (failed.state() & ~kOfTheOldOne));
  message.setMapInfo(failed.mapInfo());
  conversation.setMapInfo(failed.mapInfo());
  for (FileTranslation* file : failed.fileTranslations()) {
    file->copy(save)->setChat(&conversation);
    file->setChat(&message);
  }
  save.remove(&failed);
}

}  // namespace

// The kinds of messages.

bool MessageSender::sendPicWithPath(const QString& path, quint32 picId) {
  if (files::fileSize(path) > kLargestPicture) return alert("图片大小超过5M，请采用文件的方式发送。");
  return checkFile(path, "png") && validateFirbid({.text = QString("[\\INSPICID:%1]").arg(picId),
                                                   .attach = path,
                                                   .fileId = picId,
                                                   .fileType = isFromYWDataLine_ ? "file" : "png"});
}

void MessageSender::sendAudio(const QString& path, int duration, quint32 audioId) {
  if (isFromYWDataLine_) return sendFileWithPath(path);
  const auto amr = std::make_shared<QString>();
  ThreadManager::executeInBackgroundWithBlock(
      [amr, path] { *amr = AudioController::getAMRFile(path); },
      [self = shared_from_this(), amr, path, duration, audioId] {
        // Of a recording that can't be encoded the user has been told.
        if (!checkFile(amr->isNull() ? path : *amr, "amr") || amr->isNull()) return;
        self->validateFirbid({.text = QString("[\\INSAUDIOID:%1][%2]").arg(audioId).arg(duration),
                              .attach = *amr,
                              .fileId = audioId,
                              .fileType = "amr"});
      });
}

void MessageSender::sendFileWithPath(const QString& path) {
  if (!checkFile(path, "file")) return;
  validateFirbid({.text = "", .attach = path, .fileId = FileTranslation::createFileId(), .fileType = "file"});
}

void MessageSender::sendLocationData(const OutgoingMessage::Place& place) {
  validateFirbid({.text = localized("[位置]"), .place = place});
}

void MessageSender::sendCopyOf(const BaseChat& message) {
  if (const FileTranslation* file = message.fileTranslations().value(0)) {
    const QString content = message.content();
    if (file->isOfflineFile()) return sendFileWithPath(message_files::bestPicture(*file));
    if (file->type() == "png") {
      return message_files::useWhenFetched(*file, [self = shared_from_this(), file] {
        self->sendPicWithPath(message_files::bestPicture(*file), FileTranslation::createFileId());
      });
    }
    if (file->type() != "amr" || !content.contains("][")) return;
    return sendAudio(message_files::bestPicture(*file), content.section("][", 1).section(']', 0, 0).toInt(),
                     FileTranslation::createFileId());
  }
  if (const MapInfo* map = message.mapInfo()) {
    return sendLocationData(
        {float(map->latitude()), float(map->longitude()), float(map->scale()), map->location()});
  }
  if (!message.isGone()) validateFirbid({.text = message.displayContentInfo().displayContent});
}

bool MessageSender::resend(const BaseChat& failed) {
  chat_.clearUnReadNumAndSaveIfNeed();
  const OutgoingMessage again{.text = failed.content(), .atInfos = failed.atInfos()};
  if (chat_.isClosed()) return mayReachMembers(again);  // which tells why not
  if (!again.atInfos.isEmpty()) return validateFirbid(again, &failed);
  const FileTranslation* file = failed.fileTranslations().value(0);
  const bool isNeeded = file && (file->isOfflineFile() || !(failed.state() & kChatStateFileTransmited));
  return (!isNeeded || checkFile(file->filePath(), file->type())) && sendBase(again, &failed);
}

// The checks.

bool MessageSender::isSelfFirbid(int bar) const {
  const Person* own = Accountx::currentAccount()->person();
  return !isFromYWDataLine_ && own && (own->personState() & bar);
}

QList<Person*> MessageSender::creatFirbidArray(int bar) const {
  if (isFromYWDataLine_) return {};
  return filtered(chat_.partners(), {"(personState & %d) > 0", bar});
}

bool MessageSender::mayReachMembers(const OutgoingMessage& message) {
  const auto refuse = [&](const QString& notice) {
    storeNotice(notice, message);
    return false;
  };
  const auto* group = dynamic_cast<GroupChat*>(&chat_);
  const auto* publicGroup = dynamic_cast<PublicGroupChat*>(&chat_);
  if (publicGroup && publicGroup->chatState() == PublicGroupChat::kRemoved)
    return refuse(localized("您已被管理员移出本群！"));
  if (publicGroup && publicGroup->chatState() == PublicGroupChat::kDissolved) {
    return refuse(QString("%1：%2%3").arg(localized("群"), publicGroup->name(), localized("已经解散！")));
  }
  if (chat_.isClosed()) return alert("您已退出本会话");
  if (message.fileType == "file") {
    if (isSelfFirbid(kStateNoFiles))
      return refuse(localized("您的发送文件功能被禁用，如有疑问，请联系管理员！"));
  } else if (isSelfFirbid(kStateNoChat)) {
    return refuse(localized("chatSelfFirbid"));
  }

  if (chat_.partnersExceptDeletedCount() > 0) return true;
  if (!group) return alert(publicGroup ? "nopersons" : "contactNotExist");
  askForMembers();
  return false;
}

bool MessageSender::validateFirbid(const OutgoingMessage& message, const BaseChat* failed) {
  if (chat_.isGone()) return false;  // the user has signed out while it was being prepared
  chat_.clearUnReadNumAndSaveIfNeed();
  if (!mayReachMembers(message)) return false;
  const bool isFile = message.fileType == "file";
  const auto forbidden = chat_.kind() == kRecentPublicGroupChat
                             ? QList<Person*>()
                             : creatFirbidArray(isFile ? kStateNoFiles : kStateNoChat);
  if (forbidden.isEmpty()) return sendBase(message, failed);
  // Who has been deleted isn't among the members that count. A place goes to all or to none.
  const auto present = filtered(forbidden, {"(personState & %d) = 0", kStateDeleted});
  const bool isSent =
      !message.place && present.size() < chat_.partnersExceptDeletedCount() && sendBase(message, failed);
  storeNotice(forbidNotice(forbidden, isFile), message, isSent ? message.atInfos : QString());
  return isSent;
}

void MessageSender::askForMembers() {
  const auto question = TQAlertView::withTitle({}, localized("noPartnersAndAdd"), {}, localized("cancel"),
                                               {localized("confirm")});
  question->buttonActionHandler = [wanted = wantsMembers](int index) {
    if (wanted && index == 1) wanted();
  };
  question->show();
}

// Storing and handing over.

void MessageSender::storeNotice(const QString& text, const OutgoingMessage& instead, const QString& atInfos) {
  store({.text = text, .atInfos = atInfos, .fileId = instead.fileId, .fileType = instead.fileType}, true,
        nullptr);
}

BaseChat* MessageSender::store(const OutgoingMessage& message, bool isNotice, const BaseChat* failed) {
  ObjectId id;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    auto* chat = save.take(&chat_);
    if (!chat) return;
    own_person::storePresence(save);
    const StoredValue draft = chat->valueForKey("inputContent");
    auto* stored = chat->sendText(message.text, isFromYWDataLine_, message.attach, message.fileId,
                                  message.fileType, message.atInfos, !isNotice, save);
    if (!message.isTyped) chat->setValueForKey("inputContent", draft);
    if (!stored) return;
    id = stored->objectID();
    if (isNotice) chat->setAtInfos({});  // its list row would write the names into the notice
    if (message.place) {
      auto* map = save.create<MapInfo>();
      map->setLatitude(message.place->latitude);
      map->setLongitude(message.place->longitude);
      map->setScale(message.place->scale);
      map->setLocation(message.place->location);
      stored->setMapInfo(map);
    }
    if (auto* old = save.take(const_cast<BaseChat*>(failed))) takeOver(*stored, *old, *chat, save);
  });
  if (result.isFailure()) HPProgressHUD::showErrorWithStatus(catching_up::refusal(), 2);
  return result.saved ? accountStore().main().object<BaseChat>(id) : nullptr;
}

bool MessageSender::sendBase(const OutgoingMessage& message, const BaseChat* failed) {
  const double sendDate = Clock::shared().since1970() - kSecondsFrom1970To2001;
  BaseChat* stored = store(message, false, failed);
  if (stored && (message_files::isUserOnline() || message.place)) handOver(*stored, sendDate);
  return stored;
}

void MessageSender::handOver(BaseChat& message, double sendDate) const {
  const FileTranslation* file = message.fileTranslations().value(0);
  if (file && (file->isOfflineFile() || isFromYWDataLine_)) {
    // The receivers are told when it is up, so the server's time for it says nothing about the clocks.
    ThreadManager::addOperation(file->createOperation(), offline_file_queues::of(*file));
    return;
  }
  SingletonObject::sendDateDic().set(message.objectID().uri(), sendDate);
  if (message.mapInfo()) return CommManager::sendLocationChat(&message);
  CommManager::sendBaseChat(&message);
  if (file) ChatAttachSendList::getInstance().push(*file);
}
