#include "chat/management/chat_manage_table_cell.h"

#include "chat/conversations/message_summary.h"
#include "chat/conversations/row_texts.h"
#include "chat/conversations/titled_row.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/attributed_text.h"
#include "platform/views/text/font.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "utilities/images.h"

namespace {

QString headingOf(const BaseChat& chat) {
  if (chat.kind() == kRecentSingleChat) return row_texts::nameWithRemark(chat.partners().value(0));
  if (const auto* group = dynamic_cast<const GroupChat*>(&chat)) return row_texts::nameOfGroup(*group);
  if (const auto* group = dynamic_cast<const PublicGroupChat*>(&chat)) {
    return row_texts::nameWithCount(group->name(), chat.partnersExceptDeletedCount());
  }
  return row_texts::headingOfNotice(chat);
}

}  // namespace

ChatManageTableCell::ChatManageTableCell(TableView& table)
    : SwipeTableCell(CellStyle::kDefault, kIdentifier, table) {
  textLabel()->setFont(Font::system(18));
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);
  summaryLabel_->setFont(Font::system(14));
  timeLabel_->setFont(Font::system(12));
  for (const auto& label : {timeLabel_, std::shared_ptr<Label>(summaryLabel_)}) {
    label->setTextColor(white(0.5));
    contentView()->addSubview(label);
  }
  setAccessoryView(std::make_shared<ImageView>(images::pngImageNamed("blue122/list_triangle")));
}

void ChatManageTableCell::setChat(BaseChat& chat) {
  chat_ = &chat;
  textLabel()->setText(headingOf(chat));
  row_texts::showTime(chat, *timeLabel_);
  const Font& font = summaryLabel_->font();
  summaryLabel_->setSummary(
      ConversationMessages::of(&chat).entity
          ? MessageSummary::withConversation(chat, font)
          : MessageSummary{.text = AttributedText(row_texts::beginningOfNotice(chat), font)});
  setNeedsLayout();
}

void ChatManageTableCell::layoutSubviews() {
  SwipeTableCell::layoutSubviews();
  layOutTitledRow(*contentView(), 15, *textLabel(), *timeLabel_, *summaryLabel_);
}
