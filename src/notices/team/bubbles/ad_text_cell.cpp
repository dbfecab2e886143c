#include "notices/team/bubbles/ad_text_cell.h"

#include "notices/team/ad_time_pill.h"
#include "notices/team/bubbles/ad_shar_base_view.h"
#include "notices/team/models/ad_text_message.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/phone.h"
#include "utilities/emoticon_manager.h"
#include "utilities/images.h"

AdTextCell::AdTextCell(const QString& reuseIdentifier)
    : TableViewCell(CellStyle::kDefault, reuseIdentifier),
      timeLabel(std::make_shared<AdTimePill>()),
      avatarView(std::make_shared<ImageView>(images::pngImageNamed("logo"))),
      baseView(std::make_shared<AdSharBaseView>(false)),
      messageLabel(std::make_shared<Label>()) {
  setBackgroundColor(Qt::transparent);
  setSelectionStyle(CellSelectionStyle::kNone);
  messageLabel->setFont(Font::system(14));
  messageLabel->setNumberOfLines(0);
  baseView->addSubview(messageLabel);
  addSubview(timeLabel);
  addSubview(avatarView);
  addSubview(baseView);
}

void AdTextCell::prepareForReuse() {
  while (!messageLabel->subviews().empty()) messageLabel->subviews().back()->removeFromSuperview();
}

void AdTextCell::setupWithTextMessage(const AdTextMessage& message,
                                      const AdCellAttributes::Emoticons& table) {
  prepareForReuse();
  AdCellAttributes runs;
  runs.seperateText(message.text, table);
  QString shown;
  for (const AdCellContentAttributes& run : std::as_const(runs.contentAttributes)) {
    if (run.type == AdCellContentAttributes::kText) {
      shown += run.content;
      continue;
    }
    // Blanks at the end of a text aren't measured.
    const auto widthOf = [this](const QString& text) {
      return TextLayout::measure(text, messageLabel->font()).width();
    };
    const auto emoticon = std::make_shared<ImageView>(QRectF(widthOf(shown + '|') - widthOf("|"), 0, 17, 17));
    EmoticonManager::shareManager().loadAndCacheGif(EmoticonManager::emoticonPathWithName(run.content),
                                                    *emoticon);
    messageLabel->addSubview(emoticon);
    shown += "     ";
  }
  messageLabel->setText(shown);
  messageLabel->setFrame({{message.isRight ? 10.0 : 19.0, 10}, message.size});

  const double top = timeLabel->showTimeOf(message), width = message.size.width() + 29;
  avatarView->setFrame({message.isRight ? Phone::shared().applicationFrame().width() - 50 : 10, top, 40, 40});
  baseView->setIsMy(message.isRight);
  baseView->setFrame(
      {message.isRight ? avatarView->frame().x() - 10 - width : 60, top, width, message.size.height() + 20});
}
