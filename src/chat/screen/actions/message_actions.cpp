#include "chat/screen/actions/message_actions.h"

#include "api/router.h"
#include "api/singleton_object.h"
#include "chat/media/browser/photo_actions.h"
#include "chat/screen/actions/chat_photos.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/message_files.h"
#include "platform/base/localized.h"
#include "platform/base/picture_reader.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/direction_mp_movie_player_view_controller.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"
#include "utilities/images.h"

namespace {

using Cell = ChatTableViewCell;

constexpr double kAlertLevel = 10;  // the usual one

FileTranslation* fileOf(const BaseChat* message) {
  return message ? message->fileTranslations().value(0) : nullptr;
}

void tellMissing(const char* text = "文件不存在") {
  HPProgressHUD::showErrorWithStatus(localized(text), 0.5);
}

void cellTransmit(Cell& cell) {
  const FileTranslation* file = fileOf(cell.chatRecord());
  if (file && message_files::bestPicture(*file).isNull()) {
    return file->type() == "amr" ? tellMissing("语音不存在！") : tellMissing();
  }
  router::forwardMessage(cell.chatRecord());
}

void cellAddToEmoticon(Cell& cell) {
  MessageActions::usePictureOf(cell.chatRecord(), [](const QString& path) {
    photo_actions::saveToEmotion(*VBPhoto::photoWithFilePath(path), kAlertLevel);
  });
}

}  // namespace

MessageActions::MessageActions(ViewController& screen, const std::shared_ptr<ChatView>& table)
    : screen_(screen),
      table_(table),
      progress_(table),
      photos_(std::make_shared<ChatPhotos>(screen, table)) {}

std::shared_ptr<MessageActions> MessageActions::withTable(ViewController& screen,
                                                          const std::shared_ptr<ChatView>& table) {
  const std::shared_ptr<MessageActions> made(new MessageActions(screen, table));
  const auto stop = [self = made.get()] { self->stopPlay(); };
  made->playerEvents_.audioPlayerDidFinishPlaying = made->playerEvents_.audioPlayerBeginInterruption = stop;
  made->audio_->controller = delegateOf(made.get(), &MessageActions::playerEvents_);
  made->absence_ = observe(kApplicationWillResignActiveNotification, [stop](const Notification&) { stop(); });
  return made;
}

void MessageActions::answer(ChatTableViewCellDelegate& cells) {
  // This, when a tap on that cell is to count.
  const auto tapped = [self = weak_from_this()](const Cell& cell) {
    const auto kept = self.lock();
    return kept && cell.chatRecord() && (!kept->mayTap || kept->mayTap()) ? kept : nullptr;
  };
  cells.chatTableViewCellImageView = [tapped](Cell& cell, ImageView& view, FileTranslation& file) {
    const auto self = tapped(cell);
    if (!self) return;
    if (!message_files::hasThumbnail(file)) {
      view.setImage(images::pngImageNamed(message_files::isUserOnline() ? "blue122/dialogue_img"
                                                                        : "blue122/dialogue_img_no"));
    }
    self->imagePress(cell, file);
  };
  cells.chatTableViewCellAudioPress = [tapped](Cell& cell) {
    if (const auto self = tapped(cell)) self->audioPress(cell);
  };
  cells.chatTableViewCellFilePress = [tapped](Cell& cell) {
    if (const auto self = tapped(cell)) self->filePress(*cell.chatRecord());
  };
  cells.refreshLocationCell = [table = weak(table_.get())](Cell&) {
    if (const auto kept = table.lock()) kept->reloadData();  // other rows may show the same place
  };
  cells.cellCopy = [](Cell& cell) {
    clipboard::setText(cell.chatRecord()->displayContentInfo().displayContent);
  };
  cells.cellTransmit = cellTransmit;
  cells.cellAddToEmoticon = cellAddToEmoticon;
}

int MessageActions::menuFor(const ChatTableViewCell& cell) {
  const BaseChat& chat = *cell.chatRecord();
  const int ifFailed = cell.isMy() && chat.state() & kChatStateFail ? Cell::kMenuDelete : 0;
  if (const FileTranslation* file = fileOf(&chat)) {
    if (file->type().isEmpty()) return 0;
    message_files::fetchWholePicture(*file);  // it is here when one has chosen
    const int ifPicture = file->type() == "png" ? Cell::kMenuTuya | Cell::kMenuAddToEmoticon : 0;
    return Cell::kMenuTransmit | ifPicture | ifFailed;
  }
  if (chat.mapInfo()) return Cell::kMenuTransmit;
  const auto* single = dynamic_cast<const SingleChatDetail*>(&chat);
  if (single && single->type() >= 0) return 0;  // a call
  return Cell::kMenuCopy | Cell::kMenuTransmit | ifFailed;
}

// Pictures.

void MessageActions::imagePress(ChatTableViewCell& cell, FileTranslation& file) {
  if (message_files::hasThumbnail(file)) return photos_->viewImageWithFiletranslation(file);
  if (!message_files::isUserOnline()) return;
  cell.updateDown(file, 0);
  message_files::fetchThumbnail(file);
}

void MessageActions::usePictureOf(const BaseChat* message, std::function<void(const QString& path)> use) {
  const FileTranslation* file = fileOf(message);
  if (!file) return;
  message_files::useWhenFetched(*file, [file, use = std::move(use)] {
    const QString path = message_files::bestPicture(*file);
    path.isNull() ? tellMissing() : use(path);
  });
}

// Voice notes.

void MessageActions::audioPress(ChatTableViewCell& cell) {
  BaseChat& message = *cell.chatRecord();
  FileTranslation* file = fileOf(&message);
  if (!message_files::isComplete(*file)) {
    if (!message_files::isUserOnline()) {
      AlertViewUtil::showAlertNoTitle(localized("语音不存在！"));
      return;
    }
    message_files::fetchVoice(*file);
    return table_->updateWithChat(message);
  }
  const bool wasPlaying = table_->playingChat == &message;
  stopPlay();
  if (file->unRead()) {
    cell.showAudioUnread(false);
    accountStore().showAndSaveLater({{file, "unRead", false}}, [id = file->objectID()](SaveContext& save) {
      if (auto* heard = save.object<FileTranslation>(id)) heard->setUnRead(false);
    });
  }
  if (wasPlaying) return;
  table_->playingChat = &message;
  table_->continuePlayingCell();
  audio_->playAudio(file->filePath(), [this] {
    table_->stopPlayingCell();
    HPProgressHUD::showErrorWithStatus(localized("无法播放"));
  });
}

void MessageActions::stopPlay() {
  if (table_->playingChat) table_->stopPlayingCell();
  audio_->stopPlay();
}

// Files and films.

void MessageActions::filePress(BaseChat& message) {
  const FileTranslation* file = fileOf(&message);
  const int state = message.state();
  if (!file || state & kChatStateFail) return;
  const bool isOnline = message_files::isUserOnline(), hasArrived = state & kChatStateFileTransmited;
  if (hasArrived && files::fileExist(file->filePath())) {
    // Also one that was missed and is back: to move it again would send it to everybody once more.
    table_->updateFileDownUploadProgress(message);
    return open(*file);
  }
  if (hasArrived || state & kChatStateDelete) {
    table_->updateFileDownUploadProgress(message);
    // What was sent from here can only be put back.
    if (!isOnline || state & kChatStateSend) return tellMissing();
  } else if (!(state & kChatStatePause) && state & kChatStateFileStarted && file->isOnItsWay()) {
    return file->pause();  // the row follows its state
  }
  startTransfer(message, *file);
}

void MessageActions::open(const FileTranslation& file) {
  const QString folder = file.fileDir().section('/', -1);
  // Other programs may know a picture that this one doesn't, and the browser shows the first page of a
  // letter.
  if (folder == "fileImage" && PictureReader(file.absolutePath()).pageCount() == 1)
    return photos_->viewImageWithFiletranslation(file);
  if (folder == "video") return moviePlay(file.absolutePath());
  router::previewFile(file.absolutePath());
}

void MessageActions::moviePlay(const QString& path) {
  if (path.isEmpty()) return;
  stopPlay();
  screen_.presentViewController(std::make_shared<DirectionMPMoviePlayerViewController>(path), true);
}

void MessageActions::startTransfer(BaseChat& message, const FileTranslation& file) {
  // The servers no longer hand its files to the user.
  if (message.conversation() && message.conversation()->isClosed()) return;
  if (SingletonObject::getWNetWorkStatus() == 0) {
    return HPProgressHUD::showErrorWithStatus(localized("当前网络不可用，请检查您的网络设置！"), 2);
  }
  const auto operation = file.createOperation();
  accountStore().save([&](SaveContext& save) {
    if (auto* chat = save.take(&message))
      chat->setState((chat->state() | kChatStateWaiting) & ~kChatStatePause);
  });
  ThreadManager::addOperation(operation, offline_file_queues::of(file));
  table_->updateFileDownUploadProgress(message);
}
