#include "chat/conversations/message_summary.h"

#include "api/accountx.h"
#include "chat/calls/call_outcome.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/tree/color.h"
#include "store/conversations/map_info.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "transfer/file_translation.h"
#include "utilities/emoticon_manager.h"
#include "utilities/images.h"
#include "utilities/text.h"

namespace {

// No line has room for more.
constexpr int kLongestMessage = 65;
constexpr int kLongestNotice = 150;
// Pictures need a little air beside the text.
constexpr double kPictureWidth = MessageSummary::kPictureSide + 3;

QString inOneLine(QString text) {
  for (QChar& character : text) {
    if (character.category() == QChar::Other_Control || character == QChar::LineSeparator ||
        character == QChar::ParagraphSeparator) {
      character = ' ';
    }
  }
  return text;
}

bool isOwn(const Person* sender) {
  return sender && sender->personId() == Accountx::currentAccount()->personId();
}

// Puts the pieces of a line together.
class Line {
 public:
  explicit Line(const Font& font) : font_(font) { summary_.text = AttributedText({}, font); }

  void add(const QString& text, const QColor& color = {}) {
    summary_.text.append(AttributedText(inOneLine(text), font_, color));
    summary_.words += inOneLine(text);
  }
  void addInBrackets(const QString& key) { add('[' + localized(key) + ']'); }

  // `key` names it in words.
  void addPicture(const QString& name, const QString& key = {}) {
    if (!key.isNull()) summary_.words += '[' + localized(key) + ']';
    addBox([picture = images::pngImageNamed("blue122/" + name)](QPainter& painter, const QRectF& box) {
      constexpr double side = MessageSummary::kPictureSide;
      picture.draw(painter, {box.left(), box.top(), side, side});
    });
  }

  void addCall(const CallOutcome& outcome) {
    addPicture(outcome.picture);
    add(outcome.text);
  }

  // Copied texts often begin with empty lines, which would be a gap here.
  void addMessage(const QString& content, int longest) {
    const EmoticonDic dic = EmoticonManager::emoticonDicWithText(content.trimmed());
    const QString text = text::beginning(dic.replaceStr, longest);
    qsizetype end = 0;
    for (qsizetype i = 0; i < dic.ranges.size() && dic.ranges[i].location < text.size(); ++i) {
      const int place = dic.ranges[i].location;
      if (place > end) add(text.mid(end, place - end));
      summary_.emoticons.append({summary_.text.length(), dic.originalStrs[i]});
      summary_.words += '[' + localized("messageExpression") + ']';
      addBox({});
      end = place + 1;
    }
    if (end < text.size()) add(text.mid(end));
  }

  const MessageSummary& summary() const { return summary_; }

 private:
  void addBox(std::function<void(QPainter&, const QRectF&)> draw) {
    auto box = InlinePicture::make({kPictureWidth, MessageSummary::kPictureSide}, font_);
    box->draw = std::move(draw);
    summary_.text.append(AttributedText(QString(QChar::ObjectReplacementCharacter),
                                        TextAttributes{.font = font_, .picture = std::move(box)}));
  }

  const Font font_;
  MessageSummary summary_;
};

// Items that stand alone show a text of theirs. Null for everything else.
QString noticeText(const BaseChat& item) {
  // Above a broadcast that was forwarded without a word there are empty lines, too.
  const auto shown = [](const QString& text) { return text.isNull() ? QString("") : text.trimmed(); };
  switch (item.kind()) {
    case kRecentBroadCast:
    case kRecentService:
      return shown(item.content());
    case kRecentSysChat:
      if (const auto* message = dynamic_cast<const SysChat*>(&item)) return shown(message->subject());
      break;
    case kRecentOaMsg:
      if (const auto* notice = dynamic_cast<const OAMsg*>(&item)) return shown(notice->subject());
      break;
    case kRecentAffiche:
      if (const auto* announcement = dynamic_cast<const Affiche*>(&item)) return shown(announcement->title());
      break;
    case kRecentMail:
      if (const auto* mail = dynamic_cast<const MailChat*>(&item)) {
        return QString("%1：%2").arg(mail->senderName(), mail->title());
      }
      break;
    case kRecentValidation:
      if (const auto* request = dynamic_cast<const ValidationChatDetail*>(&item)) {
        const QString text = request->detailTextLabelString();
        return request->validationType() == 0 ? shown(text) : text + ' ' + request->publicGroupName();
      }
      break;
    default:
      break;
  }
  return {};
}

void addContent(Line& line, const BaseChat& chat, int longest) {
  const FileTranslation* file = chat.fileTranslations().value(0);
  const auto* call = dynamic_cast<const SingleChatDetail*>(&chat);
  if (file && file->type() == "png") {
    line.addPicture("dialogue_img_s", "messagePicture");
  } else if (file && file->type() == "amr") {
    line.addPicture("dialog_vioce_s", "messageAudio");
  } else if (file && file->type() == "video") {
    line.addInBrackets("视频");
  } else if (file && file->isOfflineFile()) {
    line.addInBrackets("文件");
  } else if (call && call->type() >= 0) {
    line.addCall(CallOutcome::of(*call));
  } else {
    line.addMessage(chat.displayContentInfo().displayContent, longest);
  }
}

QString senderPrefix(const RecentChat& row) {
  const Person* sender = nullptr;
  if (row.type() == kRecentGroupChat || row.type() == kRecentPublicGroupChat) {
    sender = isOwn(row.chat()->sender()) ? nullptr : row.chat()->sender();
  } else if (const auto* call = dynamic_cast<const SingleChatDetail*>(row.chat());
             call && row.type() == kRecentCallRecord && call->singleChat()) {
    sender = call->singleChat()->partners().value(0);
  }
  return sender ? sender->name() + localized("：") : QString();
}

}  // namespace

MessageSummary MessageSummary::withRecentChat(const RecentChat& row, bool showsSender, const Font& font) {
  Line line(font);
  const BaseChat* chat = row.chat();
  if (!chat) return line.summary();
  if (const QString notice = noticeText(*chat); !notice.isNull()) {
    line.add(text::beginning(notice, kLongestNotice));
    return line.summary();
  }

  const bool hasMembers = row.type() == kRecentGroupChat || row.type() == kRecentPublicGroupChat;
  if (hasMembers && chat->hasAtMe()) line.add(localized("[有人@我]"), rgb(255, 128, 0));
  if (chat->mapInfo()) {
    line.add(localized("地理位置"));
    return line.summary();
  }
  const QString prefix = showsSender ? senderPrefix(row) : QString();
  line.add(prefix);
  addContent(line, *chat, std::max(0, kLongestMessage - int(prefix.size())));
  return line.summary();
}

MessageSummary MessageSummary::withConversation(const BaseChat& chat, const Font& font) {
  Line line(font);
  const auto* call = dynamic_cast<const SingleChatDetail*>(&chat);
  if (const QString notice = noticeText(chat); !notice.isNull()) {
    line.add(text::beginning(notice, kLongestNotice));
  } else if (const MapInfo* place = chat.mapInfo()) {
    line.add(text::beginning(place->location(), kLongestMessage));
  } else if (call && call->type() >= 0) {
    line.addCall(CallOutcome::ofStored(*call));
  } else {
    addContent(line, chat, kLongestMessage);
  }
  return line.summary();
}
