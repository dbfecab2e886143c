#include "utilities/emoticon_manager.h"

#include "platform/views/tree/image_view.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

namespace {

TEST(EmoticonManagerTest, ReplacesTheTokensThatItKnowsAndNothingElse) {
  struct Case {
    const char* text;
    const char* replaced;
    QList<TextRange> ranges;
  };
  const Case cases[] = {
      {"a[/:WEIXIAO]b[/:NOSUCH]", "a我b[/:NOSUCH]", {{1, 1}}},
      {"[/:WEIXIAO][/:KU]", "我我", {{0, 1}, {1, 1}}},
      {"我[/:KU]我😀[/:KU]", "我我我😀我", {{1, 1}, {5, 1}}},
      {"[/:]", "[/:]", {}},
      {"[/:ab[/:KU]", "[/:ab我", {{5, 1}}},
      {"", "", {}},
  };
  for (const Case& c : cases) {
    for (int time = 0; time < 2; ++time) {  // the second answer is a remembered one
      const EmoticonDic dic = EmoticonManager::emoticonDicWithText(c.text);
      EXPECT_EQ(dic.replaceStr, c.replaced) << c.text;
      EXPECT_TRUE(dic.ranges == c.ranges) << c.text;
      EXPECT_EQ(dic.originalStrs.size(), dic.ranges.size()) << c.text;
    }
  }
}

TEST(EmoticonManagerTest, TheDeleteKeyTakesWholeCharacters) {
  const std::pair<const char*, int> cases[] = {
      {"", 0},           {"ab", 1},       {"a😀", 2},
      {"a[/:KU]", 6},    {"[/:KU]", 6},   {"a]", 1},
      {"[/:NOSUCH]", 1}, {"[/:KU]b]", 1}, {"👨‍👩‍👧", 8},
  };
  for (const auto& [text, length] : cases) {
    EXPECT_EQ(EmoticonManager::lengthToDeleteBackwards(text), length) << std::string(text);
  }
}

TEST(EmoticonManagerTest, EveryEmoticonMovesAndThePanelOffersOnlyKnownOnes) {
  EmoticonManager& manager = EmoticonManager::shareManager();
  ASSERT_GE(manager.panelTokens().size(), 40);
  for (const QString& token : manager.panelTokens())
    EXPECT_TRUE(manager.isToken(token)) << token.toStdString();
  for (const QString& token : manager.keyValueBindDictionary().keys()) {
    const auto animation = manager.emoticon(token);
    ASSERT_TRUE(animation) << token.toStdString();
    EXPECT_GE(animation->frames.size(), 2U) << token.toStdString();
    EXPECT_EQ(animation->frames.front().image.deviceIndependentSize(), QSizeF(24, 24)) << token.toStdString();
  }
}

}  // namespace
