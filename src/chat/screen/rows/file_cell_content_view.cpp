#include "chat/screen/rows/file_cell_content_view.h"

#include "chat/screen/rows/bubble_layout.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/qxr_progress_view.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/file_translation.h"
#include "utilities/text.h"
#include "utilities/theme.h"

#include <QFileInfo>

namespace {

constexpr double kOneLineHeight = 39.5;
constexpr double kIconSide = 30;
constexpr double kGap = 10;
constexpr double kNameSize = 14;

QString stateText(const FileTranslation& file) {
  const int state = file.chat() ? file.chat()->state() : 0;
  const bool hasArrived = state & kChatStateFileTransmited;
  if (hasArrived && !QFileInfo::exists(file.absolutePath())) return "已删除";
  if (!hasArrived && state & kChatStateDelete) return state & kChatStateRecv ? "已过期" : "已删除";
  if (state & kChatStatePause) return "已暂停";
  if (state & kChatStateRecv && !(state & (kChatStateFileStarted | kChatStateWaiting))) return "未接收";
  return "";
}

QString typeText(const FileTranslation& file) {
  const QString extension = QFileInfo(file.name()).suffix().toUpper().left(4);
  return extension.isEmpty() ? "未知" : extension;
}

}  // namespace

FileCellContentView::FileCellContentView()
    : fileImage_(std::make_shared<ImageView>(QRectF(0, 0, kIconSide, kIconSide))),
      fileNameLabel_(makeLabel(kNameSize)),
      fileStateLabel_(makeLabel(12)),
      fileTypeAndSizeLabel_(makeLabel(12)),
      progressView_(std::make_shared<QXRProgressView>()) {
  fileNameLabel_->setTextColor(rgb(29, 54, 57));
  fileNameLabel_->setLineBreak(LineBreak::kTruncateMiddle);  // many files of a day differ at their end
  addSubview(fileImage_);
  addSubview(progressView_);
  setUserInteractionEnabled(false);  // the bubble takes the tap
}

// The names of one firm's invoices differ only in the middle.
double FileCellContentView::heightFor(const FileTranslation& file) {
  const Font font = Font::system(kNameSize);
  const double width = TextLayout::measure(message_files::titleOf(file), font).width();
  return kOneLineHeight + (width > bubble_layout::kMaximumWidth - kIconSide - kGap ? font.lineHeight() : 0);
}

std::shared_ptr<Label> FileCellContentView::makeLabel(double fontSize) {
  auto label = std::make_shared<Label>();
  label->setFont(Font::system(fontSize));
  addSubview(label);
  return label;
}

void FileCellContentView::setupWithFileTranslation(const FileTranslation& file, bool isMy) {
  fileImage_->setImage(file.fileImage());
  fileNameLabel_->setText(message_files::titleOf(file));
  fileStateLabel_->setText(localized(stateText(file)));
  fileStateLabel_->setTextColor(isMy ? white(0.6) : ThemeManager::themeChatRecordColor());
  fileTypeAndSizeLabel_->setText(localized(typeText(file)) + ' ' + text::getUnitOfSize(quint64(file.size())));
  fileTypeAndSizeLabel_->setTextColor(isMy ? white(0.4) : ThemeManager::themeChatRecordColor());

  const auto state = file.state();
  const bool isMoving =
      state & kChatStateFileStarted && !(state & (kChatStateFileTransmited | kChatStateDelete));
  progressView_->setHidden(!isMoving && !(state & kChatStateWaiting));
  const double secondLine = height() - kOneLineHeight;
  progressView_->setFrame({0, 37 + secondLine, width(), 9});
  progressView_->setProgress(QXRProgressView::percentOf(file.offset(), file.size()));

  const double left = kIconSide + kGap;
  const double nameHeight = fileNameLabel_->font().lineHeight() + secondLine;
  const double top = nameHeight + 5;
  const double lineHeight = fileStateLabel_->font().lineHeight();
  const double stateWidth = fileStateLabel_->sizeThatFits({}).width();
  fileNameLabel_->setNumberOfLines(secondLine > 0 ? 2 : 1);
  fileNameLabel_->setFrame({left, 0, width() - left, nameHeight});
  fileStateLabel_->setFrame({width() - stateWidth, top, stateWidth, lineHeight});
  fileTypeAndSizeLabel_->setFrame({left, top, width() - stateWidth - left, lineHeight});
}
