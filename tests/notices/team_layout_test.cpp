#include "notices/team/ad_bottom_loading_view.h"
#include "notices/team/ad_link.h"
#include "notices/team/bubbles/ad_chat_table_view_cell.h"
#include "notices/team/bubbles/ad_sharp_angle_view.h"
#include "notices/team/bubbles/ad_text_cell.h"
#include "notices/team/cards/ad_cell_content_view.h"
#include "notices/team/cards/ad_multy_hyper_text_cell.h"
#include "notices/team/cards/ad_multy_hyper_text_cell_sub_view.h"
#include "notices/team/models/ad_hyper_text_message.h"
#include "notices/team/models/ad_text_message.h"
#include "platform/device/sound/pcm_sound.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/clipboard.h"
#include "service/web/http_server.h"
#include "support/built_program.h"
#include "support/screen_driver.h"
#include "utilities/dates.h"

#include <gtest/gtest.h>

namespace {

using Run = AdCellContentAttributes;

const AdCellAttributes::Emoticons kTable{{"a", "A"}, {"ab", "AB"}, {"xyz", "XYZ"}};

QString runsOf(const AdCellAttributes& layout) {
  QStringList runs;
  for (const Run& run : layout.contentAttributes)
    runs.append(run.type == Run::kEmoticon ? '<' + run.content + '>' : run.content);
  return runs.join('|');
}

class TeamRows : public testing::Test {
 protected:
  std::shared_ptr<AdChatTableViewCell> show(const AdCellAttributes& layout) {
    cell->setFrame({0, 100, 320, 300});
    cell->updateCell(layout, AdTextMessage());
    phone.show(cell);
    phone.settle();
    return cell;
  }

  ScreenDriver phone;
  const std::shared_ptr<AdChatTableViewCell> cell = std::make_shared<AdChatTableViewCell>(false);
  QVariantMap asked;
  const Observation links =
      observe(kPleaseReDirectToUrlNotify, [this](const Notification& link) { asked = link.object.toMap(); });
};

}  // namespace

TEST(TeamLayout, TextsAreCutIntoRunsInBothWays) {
  const struct {
    const char *text, *scanned, *cut;
  } cases[] = {{"", "", ""},
               {"q//b", "q//b", "q|/|/b"},
               {"q/", "q/", "q|/"},
               {"/abc", "<A>|bc", "|<AB>|c"},
               {"1/xyz2/xy", "1|<XYZ>|2/xy", "1|<XYZ>|2|/xy"},
               {"//a/a", "/|<A>|<A>", "|/|<A>|<A>"}};
  for (const auto& c : cases) {
    AdCellAttributes scanned, cut;
    scanned.seperateTextContent(c.text, kTable);
    cut.seperateText(c.text, kTable);
    EXPECT_EQ(runsOf(scanned), c.scanned);
    EXPECT_EQ(runsOf(cut), c.cut);
  }
}

TEST_F(TeamRows, RunsStandThreePointsApartAndWrapAt190) {
  AdCellAttributes layout;
  EXPECT_EQ(layout.cellHighFromChat({}), 61);
  EXPECT_EQ(layout.contentFrame, QRectF(57, 0, 39, 46));
  EXPECT_DOUBLE_EQ(layout.cellHighFromChat({.hasButton = true, .hasTimeLabel = true, .isLimit = true}),
                   76 + 25 + 16.8);
  EXPECT_EQ(layout.contentFrame.right(), 320 - 57);

  layout.seperateTextContent("好/a/a" + QString(30, u'长'), kTable);
  layout.cellHighFromChat({});
  const auto& runs = layout.contentAttributes;
  EXPECT_EQ(runs[0].rect.x(), 27);
  EXPECT_NEAR(runs[0].rect.center().y(), runs[1].rect.center().y(), 1e-6);
  EXPECT_EQ(runs[2].rect.x(), runs[1].rect.right() + 3);
  EXPECT_EQ(runs[3].rect.topLeft(), QPointF(24, 11.5 + 24 + 10));
  EXPECT_NEAR(layout.contentFrame.height(), runs[3].rect.bottom() + 11.5, 1e-6);
}

TEST_F(TeamRows, ATextsRowHoldsItsBubbleAndTheLoadingPillItsWordAndSpinner) {
  AdTextMessage message;
  message.timeType = AdMessage::kHidesTime;
  EXPECT_EQ(message.cellHeight(), 61);
  message.text = QString("新版本已经发布，").repeated(9);
  EXPECT_EQ(message.cellHeight(), 61) << "it is measured once";
  message.height = 0;
  EXPECT_GT(message.cellHeight(), 5 * Font::system(16).lineHeight());

  const auto loading = std::make_shared<AdBottomLoadingView>(QRectF(0, 0, 320, 40));
  phone.show(loading);
  phone.settle();
  const QRectF spinner = loading->activityView->frame(), word = loading->noticeMessageLabel->frame();
  EXPECT_TRUE(QRectF(80, 5, 160, 30).contains(spinner | word));
  EXPECT_NEAR(spinner.right(), word.left(), 0.5);
}

TEST_F(TeamRows, ATimeIsShownOnceAMinuteAndYesterdayEndsWithTheMonth) {
  const auto at = [](const char* time) {
    AdMessage message;
    message.time = dates::dateFromString(time);
    return message;
  };
  const AdMessage first = at("2031-03-31 10:00:05");
  AdMessage same = at("2031-03-31 10:00:59"), next = at("2031-03-31 10:01:00");
  same.calculateTimeLabelWithMessage(&first);
  next.calculateTimeLabelWithMessage(&same);
  EXPECT_EQ(same.timeType, AdMessage::kHidesTime);
  EXPECT_EQ(next.timeType, AdMessage::kShowsTime);
  phone.clock.advance(*first.time - phone.clock.since1970());
  EXPECT_EQ(first.timeString(), "今天 10:00");
  EXPECT_EQ(at("2031-03-30 23:59:00").timeString(), "昨天 23:59");
  phone.clock.advance(86400);
  EXPECT_EQ(first.timeString(), "2031-03-31 10:00");
}

TEST_F(TeamRows, EachArticleOfACardOpensItsOwnLink) {
  const auto message = std::make_shared<AdHyperTextMessage>();
  message->setMessages({{.title = "头条", .url = "one"}, {.title = "第二条", .url = "two"}});
  const auto card = std::make_shared<AdMultyHyperTextCell>("many");
  EXPECT_EQ(message->cellHeight(), 176 + 75 + 20);
  card->setFrame({0, 40, 320, message->cellHeight()});
  card->setupWithHyperTextMessage(message);
  phone.show(card);
  phone.settle();
  phone.tapText("第二条");
  EXPECT_EQ(asked, (QVariantMap{{"url", "two"}, {"title", "two"}, {"showtitle", true}}));
  phone.advance(1);

  // A long press means the whole card.
  const auto& articles = card->messageContentView->subviews();
  for (const auto& [state, colour] : {std::pair{GestureRecognizer::kBegan, rgb(217, 217, 217)},
                                      {GestureRecognizer::kEnded, rgb(217, 217, 217)},
                                      {GestureRecognizer::kCancelled, QColor(Qt::white)}}) {
    static_cast<AdMultyHyperTextCellSubView&>(*articles[0]).cellSubViewLongPressed(state);
    for (const auto& article : articles) EXPECT_EQ(article->backgroundColor(), colour) << state;
  }
}

TEST_F(TeamRows, ACardTurnsGreyWithItsRowUnlessItsArticlesDo) {
  for (const auto& [card, turns] : {std::pair{std::make_shared<AdCell>("card"), true},
                                    {std::make_shared<AdMultyHyperTextCell>("many"), false}}) {
    for (const bool isOn : {true, false}) {
      card->setHighlighted(isOn);
      EXPECT_EQ(card->messageContentView->backgroundColor() != QColor(Qt::white), turns && isOn);
      card->setSelected(isOn);
      EXPECT_EQ(card->messageContentView->backgroundColor() != QColor(Qt::white), turns && isOn);
    }
  }
}

TEST_F(TeamRows, ABubbleNamesItsSpeakerAndThrowsOutAButtonWithoutRoom) {
  AdCellAttributes layout;
  layout.seperateTextContent("正文");
  layout.cellHighFromChat({});
  for (const bool hasRoom : {true, false}) {
    const auto bubble = std::make_shared<AdSharpAngleView>(false, hasRoom);
    const auto button = bubble->noNoticeButton = std::make_shared<View>();
    bubble->addSubview(button);
    bubble->updateSharpAngleView(layout, false);
    EXPECT_EQ(button->superview() != nullptr, hasRoom);
    EXPECT_EQ(button->isHidden(), !hasRoom);
  }
  show(layout);
  cell->baseView->setSenderName({.content = "云杉", .rect = {10, 2, 60, 20}});
  EXPECT_TRUE(phone.shows("云杉"));
  cell->baseView->updateSharpAngleView(layout, false);
  EXPECT_FALSE(phone.shows("云杉"));
}

TEST_F(TeamRows, ASmallBubbleLeavesGapsForItsEmoticons) {
  AdTextMessage message;
  message.text = "好/a/a";
  message.isRight = true;
  EXPECT_EQ(message.calculateHeight(), 60);
  const auto row = std::make_shared<AdTextCell>("text");
  for (int use = 0; use < 2; ++use) row->setupWithTextMessage(message, kTable);
  EXPECT_EQ(row->messageLabel->text(), "好" + QString(10, ' '));
  ASSERT_EQ(row->messageLabel->subviews().size(), 2u);
  EXPECT_GT(row->messageLabel->subviews()[1]->frame().x(),
            row->messageLabel->subviews()[0]->frame().x() + 10);
}

TEST_F(TeamRows, ALinkInABubbleIsCopiedAsWrittenOrOpened) {
  AdCellAttributes layout;
  layout.seperateTextContent("www.example.com");
  layout.cellHighFromChat({});
  const size_t views = show(layout)->baseView->subviews().size();
  EXPECT_EQ(show(layout)->baseView->subviews().size(), views) << "its label is used again";
  for (const char* choice : {"复制", "直接访问"}) {
    phone.tapText("www.example.com");
    phone.advance(1);
    phone.tapText(choice);
    phone.advance(1);
  }
  EXPECT_EQ(clipboard::text(), "www.example.com");
  EXPECT_EQ(asked["url"], "http://www.example.com");
}

TEST_F(TeamRows, APictureOpensOverEverythingAndAVoiceNoteIsFetchedOrMissed) {
  HttpServer http;
  http.serve("/voice", "audio/x-caf", PcmSound{.samples = QByteArray(1600, 1)}.toCaf());
  const auto showAlone = [&](Run::Type type, const char* path) {
    AdCellAttributes layout;
    layout.isMenuMsg = true;
    layout.audioDuration = 7;
    layout.contentAttributes = {{.type = type, .content = http.url(path).toString(), .size = 4096}};
    layout.cellHighFromChat2({});
    show(layout);
  };
  showAlone(Run::kVoice, "/voice");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return cell->allowPlay; }));
  EXPECT_TRUE(phone.shows("7\""));
  QStringList heard;
  const auto screen = std::make_shared<AdChatTableViewCellDelegate>();
  screen->chatTableViewCellAudioPress = [&](AdChatTableViewCell&) { heard += "voice"; };
  screen->chatTableViewCellLongPressResponseType = [](AdChatTableViewCell&) { return 1 | 2; };
  screen->cellCopy = [&](AdChatTableViewCell&) { heard += "copy"; };
  AdChatTableViewCell::delegate = screen;
  EXPECT_FALSE(cell->audioUnreadView->isHidden());
  phone.tapView(*cell->baseView);
  EXPECT_TRUE(cell->audioUnreadView->isHidden());
  phone.longPress(ScreenDriver::middleOf(*cell->baseView));
  phone.advance(1);
  EXPECT_FALSE(phone.shows("转发")) << "the screen can't do it";
  phone.tapText("复制");
  phone.advance(1);
  EXPECT_EQ(heard, QStringList({"voice", "copy"}));
  showAlone(Run::kVoice, "/none");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return cell->baseView->width() == 40; }));
  phone.tapView(*cell->baseView);
  phone.advance(1);
  EXPECT_TRUE(phone.shows("语音不存在！"));
  phone.tapText("确定");
  phone.advance(1);

  showAlone(Run::kPicture, "/none");
  EXPECT_TRUE(phone.shows("原图大小4KB"));
  for (const QColor corner : {Qt::black, Qt::white}) {
    phone.tapView(*cell->baseView);
    phone.advance(1);
    EXPECT_EQ(phone.pixel({5, 560}), corner);
  }
}
