#include "chat/forward/forwarded_content.h"

#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/message_files.h"
#include "platform/base/localized.h"
#include "platform/views/text/font.h"
#include "platform/views/text/text_layout.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/map_info.h"
#include "store/display/display_content_info.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/emoticon_manager.h"
#include "utilities/files.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace {

QString inBrackets(const QString& key) { return '[' + localized(key) + ']'; }

// The name in one line, and kind and size in another.
QString fileSummary(const FileTranslation& file) {
  constexpr double kWidth = 264.3;
  const QString whole = message_files::titleOf(file);
  const QString extension = QFileInfo(file.filePath()).fileName().mid(whole.size() + 1);
  QString name = whole;
  // Files of one project often differ at their end.
  for (qsizetype kept = whole.size();
       kept > 0 && TextLayout::measure(name, Font::system(14)).width() > kWidth;) {
    --kept;
    QString end = whole.last(kept / 2);
    if (!end.isEmpty() && end.front().isLowSurrogate()) end.remove(0, 1);
    name = text::beginning(whole, kept - kept / 2) + "..." + end;
  }
  // It goes out as it is now.
  const auto size =
      message_files::isEdited(file) ? files::fileSize(file.absolutePath()) : quint64(file.size());
  return QString("%1\n%2 %3")
      .arg(name, extension.isEmpty() ? localized("未知") : text::beginning(extension.toUpper(), 4),
           text::getUnitOfSize(size));
}

}  // namespace

bool ForwardedContent::isText() const {
  return !text::isNullString(transmitMessage) && !(transmitChat && transmitChat->mapInfo());
}

QString ForwardedContent::summary() const {
  if (isText()) return EmoticonManager::inWords(transmitMessage);
  if (!transmitChat) return inBrackets("messagePicture");
  const FileTranslation* file = transmitChat->fileTranslations().value(0);
  if (!file && transmitChat->mapInfo()) return inBrackets("位置");
  if (!file) return EmoticonManager::inWords(transmitChat->displayContentInfo().displayContent);
  if (file->type() == "amr") return inBrackets("messageAudio");
  if (file->type() == "png") return inBrackets("messagePicture");
  if (file->type() == "video") return inBrackets("messageVideo");
  return fileSummary(*file);
}

void ForwardedContent::sendIn(ChatViewController& chat) const {
  chat.view();
  if (isText()) {
    chat.sendText(transmitMessage, {});
  } else if (!transmitChat) {
    chat.compressAndSend(filePath, imageRotation);
  } else if (transmitChat->isGone()) {
    HPProgressHUD::showErrorWithStatus(localized("操作失败！"), 2);
  } else {
    chat.sendCopyOf(*transmitChat);
  }
}
