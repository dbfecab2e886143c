#include "chat/screen/rows/bubble_layout.h"

#include "api/accountx.h"
#include "chat/screen/rows/bubble_text.h"
#include "chat/screen/rows/file_cell_content_view.h"
#include "directory/person.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "transfer/file_translation.h"
#include "utilities/emoticon_manager.h"
#include "utilities/text.h"

#include <QRegularExpression>

namespace {

constexpr double kLineGap = 10;  // between lines
constexpr double kInset = 11.5;  // above and below the content
constexpr double kMinimumHeight = 40;
constexpr double kNoticeButtonHeight = 25;
constexpr double kSideways = 39;    // what a bubble is wider than its content
constexpr double kAvatarRoom = 57;  // from the screen's edge to the bubble
constexpr int kSummaryLength = 65;
const QString kVoiceFlag = "[\\INSAUDIOID:";

using Run = CellContentAttributes;

void splitText(const QString& text, std::vector<Run>& runs) {
  const EmoticonManager& emoticons = EmoticonManager::shareManager();
  const size_t before = runs.size();
  const auto addText = [&](qsizetype from, qsizetype to) {
    if (to > from) runs.push_back({.type = Run::kText, .content = text.mid(from, to - from)});
  };
  qsizetype done = 0;
  for (qsizetype start = text.indexOf("[/:"); start >= 0;) {
    const qsizetype end = text.indexOf(']', start) + 1;
    if (end == 0) break;
    const QString token = text.mid(start, end - start);
    if (emoticons.isToken(token)) {
      addText(done, start);
      runs.push_back({.type = Run::kEmoticon, .content = token});
      done = end;
      start = text.indexOf("[/:", end);
    } else {
      start = text.indexOf("[/:", start + 1);
    }
  }
  addText(done, text.size());
  if (runs.size() == before) runs.push_back({.type = Run::kText, .content = text});
}

// The seconds are written behind the file's id: "[\INSAUDIOID:7][12]".
int secondsIn(const QString& text) {
  static const QRegularExpression number(R"(\[([0-9]{1,2})\])");
  auto matches = number.globalMatch(text);
  if (!matches.hasNext()) return 0;
  const int seconds = matches.next().captured(1).toInt();
  return matches.hasNext() ? 0 : seconds;
}

QSizeF sizeOfPicture(const FileTranslation& file) {
  constexpr QSizeF kPlaceholder(60, 44);
  const QSizeF size = picture_file::size(file.absoluteThumbPath());  // it is decoded when its row is shown
  if (size.isEmpty()) return kPlaceholder;
  if (size.width() <= bubble_layout::kMaximumWidth) return size;
  return {bubble_layout::kMaximumWidth, size.height() * bubble_layout::kMaximumWidth / size.width()};
}

QSizeF measure(Run& run) {
  switch (run.type) {
    case Run::kText: {
      run.linksArray = text::calculateLink(run.content);
      // Letters are not kerned across a change of colour, so links count for the width.
      AttributedText shown(run.content, bubble_text::font());
      for (const TextLink& link : run.linksArray) {
        shown.style({link.location, link.length},
                    [](TextAttributes& look) { look.color = bubble_text::linkColor(); });
      }
      const QSizeF size = TextLayout::measure(shown, bubble_text::style(),
                                              {bubble_layout::kMaximumWidth, TextLayout::kUnlimited});
      return {std::min(size.width(), bubble_layout::kMaximumWidth), size.height()};
    }
    case Run::kVoice:
      return {26, 22};
    case Run::kPicture:
      return sizeOfPicture(*run.translation);
    case Run::kEmoticon:
      return {24, 24};
    case Run::kFile:
      return {bubble_layout::kMaximumWidth, FileCellContentView::heightFor(*run.translation)};
    case Run::kLocation:
      return {bubble_layout::kMaximumWidth, 120};
    case Run::kSenderName:
    case Run::kCall:
    case Run::kVideoCall:
      break;
  }
  return {0, 0};
}

// Beside an emoticon stands only what the sender has written on its line. The lines between stay together.
void cutAtLineBreaks(std::vector<Run>& runs, size_t first) {
  if (runs.size() < first + 2) return;
  static const QRegularExpression anyBreak("\r\n|[\r\v\f\u2028\u2029]");
  const std::vector<Run> whole(runs.begin() + ptrdiff_t(first), runs.end());
  runs.resize(first);
  bool isBehindBreak = false;
  const auto add = [&](Run run) {
    run.isBehindBreak = std::exchange(isBehindBreak, false);
    runs.push_back(std::move(run));
  };
  for (size_t i = 0; i < whole.size(); ++i) {
    if (whole[i].type != Run::kText) {
      add(whole[i]);
      continue;
    }
    QString text = QString(whole[i].content).replace(anyBreak, "\n");
    if (const auto end = text.indexOf('\n'); i > 0 && end >= 0) {
      if (end > 0) add({.type = Run::kText, .content = text.first(end)});
      text.remove(0, end + 1);
      isBehindBreak = true;
    }
    if (const auto end = text.lastIndexOf('\n'); i + 1 < whole.size() && end >= 0) {
      add({.type = Run::kText, .content = text.first(end)});
      text.remove(0, end + 1);
      isBehindBreak = true;
    }
    if (!text.isEmpty()) add({.type = Run::kText, .content = text});
  }
}

// No line begins with the marks that follow an emoticon. Called before the emoticon at `i` is placed: it
// opens the next line if they don't fit beside it, and they become a piece of their own if their text
// doesn't.
void keepMarksWithEmoticon(std::vector<Run>& runs, size_t i, QRectF& line) {
  static const QRegularExpression marks("^[，。、！？；：）》」』】”’,.!?;:)]{1,3}");
  if (runs[i].type != Run::kEmoticon || i + 1 == runs.size() || runs[i + 1].type != Run::kText) return;
  if (runs[i + 1].isBehindBreak) return;
  Run own{.type = Run::kText, .content = marks.match(runs[i + 1].content).captured()};
  if (own.content.isEmpty()) return;
  double room = bubble_layout::kMaximumWidth - measure(runs[i]).width();
  if (const double used = line.width() + bubble_layout::kGap; used + measure(own).width() <= room) {
    room -= used;
  } else {
    line.setWidth(bubble_layout::kMaximumWidth);
  }
  if (measure(runs[i + 1]).width() <= room) return;
  runs[i + 1].content.remove(0, own.content.size());
  runs.insert(runs.begin() + ptrdiff_t(i) + 1, own);
}

// The piece placed last may have made its line higher: what stands on it moves to the middle.
void centerLine(std::vector<Run>& runs, size_t last, const QRectF& line) {
  for (size_t i = last + 1; i-- > 0 && runs[i].rect.top() == line.top();) {
    QRectF& place = runs[i].rect;
    if (place.height() < line.height()) place.translate(0, (line.height() - place.height()) * 0.5);
  }
}

// Where a text is read from the right, its first piece stands there.
void turnToReader(std::vector<Run>& runs, size_t first, const QRectF& area) {
  if (runs.size() < first + 2) return;
  QString words;
  for (const Run& run : runs) {
    if (run.type == Run::kText) words += run.content;
  }
  if (!words.isRightToLeft()) return;
  for (size_t i = first; i < runs.size(); ++i) {
    QRectF& place = runs[i].rect;
    place.moveRight(area.left() + area.right() - place.left());
  }
}

}  // namespace

bool bubble_layout::isMine(const BaseChat& chat) {
  const Person* sender = chat.sender();
  return sender && sender->personId() == Accountx::currentAccount()->personId();
}

bool bubble_layout::isWrittenHere(const BaseChat& chat) {
  return isMine(chat) && !(chat.state() & kChatStateRecv);
}

bool bubble_layout::isFromPC(const BaseChat& chat) {
  const auto* single = dynamic_cast<const SingleChatDetail*>(&chat);
  return single && single->usbLink() == 7;
}

void bubble_layout::seperateContent(const BaseChat& chat, CellAttributes& attributes, bool isLimit,
                                    const QString& content) {
  std::vector<Run>& runs = attributes.contentAttributes;
  const QString text = isLimit ? content.left(kSummaryLength) : content;
  const QList<FileTranslation*> files = chat.fileTranslations();
  FileTranslation* file = files.isEmpty() ? nullptr : files.first();

  if (chat.mapInfo()) {
    runs.push_back(
        {.type = Run::kLocation, .content = "地理位置", .translation = file, .mapInfo = chat.mapInfo()});
    return;
  }
  if (file && file->isOfflineFile()) {
    runs.push_back({.type = Run::kFile, .content = "", .translation = file});
    return;
  }
  if (file && file->type() == "png") {
    runs.push_back({.type = Run::kPicture, .content = text, .translation = file});
    return;
  }
  if (file && file->type() == "amr") {
    runs.push_back({.type = Run::kVoice, .content = text, .translation = file});
    attributes.audioDuration = secondsIn(text);
    return;
  }
  const auto* single = dynamic_cast<const SingleChatDetail*>(&chat);
  if (single && (single->type() == 0 || single->type() == 1)) {
    runs.push_back({.type = single->type() == 0 ? Run::kCall : Run::kVideoCall,
                    .content = single->content(),
                    .translation = file});
    return;
  }
  if (!text.isNull()) splitText(text, runs);
}

QRectF bubble_layout::locateContentInRect(QRectF& content, QRectF& line, const QSizeF& size) {
  if (size.width() + line.width() > kMaximumWidth) {
    line = {{content.x(), line.bottom() + kLineGap}, size};
    content.setSize({std::max(content.width(), size.width()), content.height() + size.height() + kLineGap});
    return line;
  }
  const QRectF place({line.right() + kGap, line.top()}, size);
  line.setSize({line.width() + size.width() + kGap, std::max(line.height(), size.height())});
  content.setSize({std::max(content.width(), line.width()), line.bottom() - kInset});
  return place;
}

double bubble_layout::viewSizeFromChat(const BaseChat& chat, CellAttributes& attributes, bool hasTimeLabel,
                                       bool hasButton, bool isLimit, const QString& content) {
  const QString text =
      text::withoutLastBreaks(content.isNull() ? chat.displayContentInfo().displayContent : content);
  const bool isOwn = isMine(chat);
  const bool isOnRight = isOwn && !isFromPC(chat);
  const double start = startOfContent(isOnRight);
  std::vector<Run>& runs = attributes.contentAttributes;
  QRectF area(start, kInset, 0, 23);
  QRectF line(start, kInset, 0, 0);

  const auto isVoiceNote = [&] {
    if (!text.startsWith(kVoiceFlag)) return false;
    const QList<FileTranslation*> files = chat.fileTranslations();
    return files.size() == 1 && text.startsWith(kVoiceFlag + QString::number(files.first()->fileId()) + ']');
  };
  const bool isOfGroup =
      dynamic_cast<const GroupChatDetail*>(&chat) || dynamic_cast<const PublicGroupChatDetail*>(&chat);
  if (isOfGroup && !isOwn && !isVoiceNote()) {
    constexpr double kNameGap = 6;
    const Font font = Font::system(14);
    const QString name = chat.sender() ? chat.sender()->name() : QString();
    const double height = std::ceil(font.lineHeight());
    const double width =
        TextLayout::measure(name, font, {kMaximumWidth, height}, LineBreak::kTruncateTail).width();
    runs.push_back({.type = Run::kSenderName, .content = name, .rect = {start, kInset, width, height}});
    area.setSize({width, height + kNameGap});
    line.translate(0, height + kNameGap);
  }

  const size_t first = runs.size();
  seperateContent(chat, attributes, isLimit, text);
  cutAtLineBreaks(runs, first);
  for (size_t i = first; i < runs.size(); ++i) {
    if (runs[i].isBehindBreak) line.setWidth(kMaximumWidth + 1);  // nothing has room beside it
    keepMarksWithEmoticon(runs, i, line);
    runs[i].rect = locateContentInRect(area, line, measure(runs[i]));
    centerLine(runs, i, line);
  }
  turnToReader(runs, first, area);

  const double width = area.width() + kSideways;
  const double height =
      std::max(kMinimumHeight, area.bottom() + kInset) + (hasButton ? kNoticeButtonHeight : 0);
  const double x = isOnRight ? Phone::shared().size.width() - kAvatarRoom - width : kAvatarRoom;
  attributes.contentFrame = {x, hasTimeLabel ? kTimeLabelRoom : 0, width, height};
  return height;
}
