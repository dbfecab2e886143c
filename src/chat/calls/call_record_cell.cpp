#include "chat/calls/call_record_cell.h"

#include "chat/calls/call_outcome.h"
#include "platform/base/localized.h"
#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/single_chat_detail.h"
#include "utilities/dates.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

#include <cmath>

CallRecordCell::CallRecordCell() : TableViewCell(CellStyle::kValue1, kIdentifier) {
  setBackgroundColor(Qt::white);
  setSelectionStyle(CellSelectionStyle::kNone);
  for (Label* label : {textLabel(), detailTextLabel()}) {
    label->setFont(Font::system(18));
    label->setTextColor(white(0.5));
    label->setAlignment(TextAlignment::kLeft);
  }
}

void CallRecordCell::setSingleChat(const SingleChatDetail& call) {
  const CallOutcome outcome = CallOutcome::of(call, localized("通话"));
  textLabel()->setText(
      dates::stringWithFormat(dates::timeSinceReferenceWithTimeSince2001(call.logTime()), "HH:mm"));
  imageView()->setImage(images::pngImageNamed("blue122/" + outcome.picture));
  detailTextLabel()->setText(outcome.text);
  setNeedsLayout();
}

void CallRecordCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  textLabel()->setFrame({30, 0, std::ceil(textLabel()->sizeThatFits({}).width()), height()});
  const QSizeF icon = imageView()->image().size();
  imageView()->setFrame({{frame::maxX(*textLabel()) + 20, (height() - icon.height()) / 2}, icon});
  const double left = frame::maxX(*imageView()) + 3;
  detailTextLabel()->setFrame({left, 0, width() - left - 10, height()});
}
