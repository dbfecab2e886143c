#include "gallery_page.h"
#include "notices/team/ad_bottom_loading_view.h"
#include "notices/team/bubbles/ad_chat_table_view_cell.h"
#include "notices/team/bubbles/ad_text_cell.h"
#include "notices/team/cards/ad_multy_hyper_text_cell.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "notices/team/models/ad_text_message.h"
#include "ui_kit/advertising/ad_banner_view.h"
#include "utilities/theme.h"

namespace {

void addBubbles(GallerySheet& sheet, bool isRight) {
  AdTextMessage message;
  message.isRight = isRight;
  message.timeType = isRight ? AdMessage::kHidesTime : AdMessage::kShowsTime;
  message.text = isRight ? "好的，谢谢" : "新版本已经发布，详情见 www.example.com";
  const auto small = std::make_shared<AdTextCell>("text");
  small->setFrame({0, 0, 320, message.calculateHeight()});
  small->setupWithTextMessage(message);
  sheet.add("text", small);

  AdCellAttributes layout;
  const auto& emoticons = AdCellAttributes::emoticons();
  layout.seperateTextContent(message.text + "/:)", {{":)", emoticons.value("[/:WEIXIAO]")}});
  const auto row = std::make_shared<AdChatTableViewCell>(isRight);
  row->setFrame({0, 0, 320, layout.cellHighFromChat({.hasTimeLabel = !isRight, .isLimit = isRight})});
  row->updateCell(layout, message);
  sheet.add("chat", row);
}

const GalleryPage bubbles{"Team bubbles", [](GallerySheet& sheet) {
                            addBubbles(sheet, false);
                            addBubbles(sheet, true);
                          }};

const GalleryPage cards{
    "Team cards", [](GallerySheet& sheet) {
      const auto message = std::make_shared<AdHyperTextMessage>();
      message->setMessages({{.title = "新版本：更快的搜索"}, {.title = "三个让沟通更省心的小技巧"}});
      const auto card = std::make_shared<AdMultyHyperTextCell>("many");
      card->setFrame({0, 0, 320, message->cellHeight()});
      card->setupWithHyperTextMessage(message);
      sheet.add("several", card);
      sheet.add("loading", std::make_shared<AdBottomLoadingView>(QRectF(0, 0, 320, 40)));
      const auto banner = std::make_shared<AdBannerView>(QRectF(8, 0, 300, 50));
      banner->imageContent->setImage(ThemeManager::navigationBarImage());
      sheet.add("banner", banner);
    }};

}  // namespace
