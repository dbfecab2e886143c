#include "store/display/display_content_info.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/bubble_view.h"
#include "transfer/file_translation.h"

namespace {

class DisplayContent : public AccountTest {
 protected:
  DisplayContent() {
    Accountx::currentAccount()->setPersonId(8);
    save([](SaveContext& save) {
      for (auto& [id, name] : {std::pair(7, "A"), std::pair(8, "B")}) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(name);
      }
    });
  }
};

}  // namespace

TEST_F(DisplayContent, OfAChatTextHasNamesInPlaceOfSpaces) {
  const QString longText(100000, 'x');
  const struct {
    QString content;
    QString atInfos;
    QString shown;
    bool hasAtMe;
  } cases[] = {
      {" hi  there", "0,7|4,8", "@A hi @B there", true},
      {" hi  there", "0,7", "@A hi  there", false},
      {" hi  there", "0,9|4,8", " hi @B there", true},  // nobody knows 9
      {" hi", "0,0", "@全体成员 hi", true},
      {" hi", "", " hi", false},
      {" hi", "0,7|", " hi", false},
      {" hi", "9,7", " hi", false},
      {" hi", "-1,0", " hi", true},
      {" hi", "99999999999999999999,0|9223372036854775807,0", " hi", true},
      {"😀 x", "1,7", "😀 x", false},  // the middle of a character
      {"😀 x", "2,7", "😀@A x", false},
      {longText + "  ", "100000,7|100001,8", longText + "@A  ", false},
      {{}, "0,7", "", false},
  };
  for (auto& c : cases) {
    DisplayContentInfo info;
    info.parseForBaseChat(c.content, c.atInfos, main());
    EXPECT_EQ(info.displayContent, c.shown) << c.atInfos.toStdString();
    EXPECT_EQ(info.hasAtMe, c.hasAtMe) << c.atInfos.toStdString();
  }
}

TEST_F(DisplayContent, FollowsTheMessage) {
  save([](SaveContext& save) { save.create<SingleChatDetail>()->setContent("one"); });
  auto* message = main().first<SingleChatDetail>();
  EXPECT_EQ(message->displayContentInfo().displayContent, "one");
  save([](SaveContext& save) {
    auto* message = save.first<SingleChatDetail>();
    message->setContent(" two");
    message->setAtInfos("0,7");
  });
  EXPECT_EQ(message->displayContentInfo().displayContent, "@A two");
}

TEST_F(DisplayContent, OfAFeedTextKnowsWhereItsLinksStand) {
  DisplayContentInfo info;
  info.parse("hi [/:SE] and [/:NOSUCH]", "0,7|14,8|3,9", main());
  EXPECT_EQ(info.displayContent, "@Ahi [/:SE] and @B[/:NOSUCH]");
  EXPECT_EQ(info.emoticonDic->replaceStr, "@Ahi 我 and @B[/:NOSUCH]");
  EXPECT_EQ(info.emoticonDic->originalStrs, QStringList("[/:SE]"));
  EXPECT_EQ(info.emoticonDic->ranges, QList<TextRange>({{5, 1}}));
  EXPECT_EQ(info.atRanges, QList<TextRange>({{0, 2}, {11, 2}}));
  ASSERT_EQ(info.urls.size(), 2);
  EXPECT_EQ(info.urls[1], QUrl("yw://nav?action=PersonCircleViewController&personId=8"));

  info.parse("hi", "0,7|5,8", main());
  EXPECT_EQ(info.displayContent, "hi");
  EXPECT_TRUE(info.atRanges.isEmpty() && info.urls.isEmpty());
  info.parse({}, {}, main());
  EXPECT_TRUE(info.displayContent.isNull() && !info.emoticonDic);
}

TEST_F(DisplayContent, OfAMessageWithFilesComesApart) {
  const std::pair<QString, QStringList> cases[] = {
      {"ab[x]cd", {"ab", "[x]", "cd"}},
      {"[a][b]", {"[a]", "[b]"}},
      {"abc]def", {"abc]", "def"}},
      {"a[b[c]d]", {"a[b", "[c]", "d]"}},
      {"[a", {"[a"}},
      {{}, {}},
      {"", {""}},  // the text of a file
  };
  EXPECT_FALSE(BubbleView::validateAttach("[\\INSPICID:", "[\\INSPICID:", {}));
  for (auto& [text, pieces] : cases) EXPECT_EQ(BubbleView::getImageRange(text), pieces);

  save([](SaveContext& save) {
    QList<FileTranslation*> files;
    for (int id : {41, 42}) {
      files.append(save.create<FileTranslation>());
      files.last()->setFileId(id);
    }
    const QString flag = "[\\INSPICID:";
    EXPECT_EQ(BubbleView::validateAttach(flag + "42]", flag, files), files[1]);
    EXPECT_EQ(BubbleView::validateAttach(flag + "43]", flag, files), nullptr);
  });
}
