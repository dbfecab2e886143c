#include "chat/conversations/row_texts.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "ui_kit/status/badge_label.h"
#include "utilities/dates.h"
#include "utilities/text.h"

#include <algorithm>
#include <QRegularExpression>
#include <QTextDocumentFragment>

namespace {

// A conversation keeps the state in which its latest message was written: how that has fared, it tells
// itself.
bool hasFailed(const BaseChat& chat) {
  if (chat.kind() == kRecentBroadCast) return chat.state() & kChatStateFail;
  if (!chat.isConversation() || !(chat.state() & kChatStateSend)) return false;
  const BaseChat* latest = ConversationMessages::of(&chat).latest(chat.context());
  return latest && latest->state() & kChatStateSend && latest->state() & kChatStateFail;
}

}  // namespace

QString row_texts::time(double logTime) {
  const double since1970 = dates::timeSinceReferenceWithTimeSince2001(logTime);
  return dates::stringWithFormat(since1970, dates::isToday(since1970) ? "HH:mm" : "yyyy-MM-dd");
}

void row_texts::showTime(const BaseChat& chat, Label& label) {
  const bool isUnsent = hasFailed(chat);
  label.setText(isUnsent ? localized("发送失败") : time(chat.logTime()));
  label.setTextColor(isUnsent ? BadgeLabel::color() : white(0.5));
}

QString row_texts::nameWithRemark(const Person* person) {
  if (!person) return {};
  if (text::isNullString(person->remark())) return person->name();
  return QString("%1(%2)").arg(person->name(), person->remark().remove("\r\n"));
}

QString row_texts::nameWithCount(const QString& name, qint64 count) {
  return QString("%1(%2%3)").arg(name, QString::number(count), localized("person"));
}

QString row_texts::nameOfGroup(const GroupChat& group) {
  const Person* creater = group.creater();
  return nameWithCount(creater ? creater->name() : QString(), group.partnersExceptDeletedCount() + 1);
}

QString row_texts::headingOfNotice(const BaseChat& item) {
  if (item.kind() != kRecentBroadCast) {
    return item.valueForKey(item.kind() == kRecentAffiche ? "title" : "subject").text();
  }
  const Person* sender = item.sender();
  // The user doesn't stand among the receivers.
  const bool isOwn = sender && sender->personId() == Accountx::currentAccount()->personId();
  return nameWithCount(sender ? sender->name() : QString(), item.partnersExceptDeletedCount() + !isOwn);
}

QString row_texts::beginningOfNotice(const BaseChat& item) {
  constexpr int kLongest = 150;
  QString content = item.content();
  if (item.kind() == kRecentOaMsg) {
    static const QRegularExpression kUnseen(
        R"(<!--.*?(-->|$)|<(style|script|title)\b.*?(</\2\s*>|$))",
        QRegularExpression::DotMatchesEverythingOption | QRegularExpression::CaseInsensitiveOption);
    // Lines and cells would run into each other.
    static const QRegularExpression kNextLine(R"((?=<(br|div|h\d|li|p|t[dhr])\b))",
                                              QRegularExpression::CaseInsensitiveOption);
    content.remove(kUnseen).replace(kNextLine, " ");
    content = text::trim(text::filterHtmlTag(content).replace("&nbsp;", " "));
    // Editors write quotes and dashes as entities, too. What else is in such brackets is text.
    constexpr int kLongestEntity = 8;
    content = text::beginning(content, kLongest * kLongestEntity).replace('<', "&lt;");
    content = QTextDocumentFragment::fromHtml(content).toPlainText();
  }
  QString line = text::beginning(text::trim(content), kLongest);
  std::ranges::replace_if(
      line, [](QChar each) { return each.category() == QChar::Other_Control; }, QChar(' '));
  return line.isEmpty() ? " " : line;
}
