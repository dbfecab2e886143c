#include "platform/base/pictures.h"
#include "platform/base/localized.h"
#include "platform/base/property_list.h"

#include <gtest/gtest.h>

#include <QImageReader>
#include <thread>

namespace {

bool showsSomething(const QImage& image) {
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (qAlpha(image.pixel(x, y)) > 0) return true;
    }
  }
  return false;
}

}  // namespace

TEST(Pictures, EveryNameDrawsSomething) {
  const QStringList names = pictures::allNames();
  ASSERT_GT(names.size(), 100);
  std::vector<std::thread> threads;
  std::vector<QStringList> empty(4);
  for (int t = 0; t < 4; ++t) {
    threads.emplace_back([&, t] {
      for (qsizetype i = t; i < names.size(); i += 4) {
        if (!showsSomething(pictures::named(names[i], 1))) empty[size_t(t)].append(names[i]);
      }
    });
  }
  for (auto& thread : threads) thread.join();
  for (const QStringList& list : empty) EXPECT_EQ(list.join(' ').toStdString(), "");
}

TEST(Pictures, AreNamedAsScreensNameThem) {
  const QImage blue = pictures::named("blue122/choose_2");
  ASSERT_FALSE(blue.isNull());
  EXPECT_EQ(blue.devicePixelRatio(), 2);
  EXPECT_EQ(blue.deviceIndependentSize(), QSizeF(22, 22));
  for (const char* same : {"choose_2", "blue122/choose_2.png", "blue122/choose_2@2x.png", "choose_2@3x"}) {
    EXPECT_EQ(pictures::named(same), blue) << same;
  }
  EXPECT_NE(pictures::named("green122/choose_2"), blue) << "the skin's colour";
  EXPECT_EQ(pictures::named("green122/Category_icon_1"), pictures::named("Category_icon_1"))
      << "a fixed colour";
  EXPECT_EQ(pictures::named("choose_2", 3).width(), 66);
  for (const char* unknown : {"", "blue122/", "no_such_picture", "../catalogue", "glyphs/check"}) {
    EXPECT_TRUE(pictures::named(unknown).isNull()) << unknown;
  }
}

TEST(Pictures, AnimatedOnesHaveFramesInEverySkin) {
  QStringList names = {"blue122/dialogue_voice_R@2x.gif", "wait.gif", "load.gif"};
  for (const char* skin : {"blue", "green", "pink", "purple"}) {
    names.append(QString(skin) + "122/dialogue_voice_L@2x.gif");
  }
  const QVariantMap emoticons = property_list::readFile(":/animations/emoticon.plist")->toMap();
  const QVariantList panel = property_list::readFile(":/animations/emoticonKeys.plist")->toList();
  EXPECT_GE(panel.size(), 40);
  for (const QVariant& token : panel)
    names.append("emoticon122/" + emoticons.value(token.toString()).toString());
  for (const QString& name : names) {
    EXPECT_GE(QImageReader(pictures::animationPath(name)).imageCount(), 2) << name.toStdString();
  }
  EXPECT_EQ(pictures::animationPath("no_such.gif"), "");
}

TEST(Localized, GivesTheTextOfAKeyAndAChineseKeyItself) {
  EXPECT_EQ(localized("confirm"), "确定");
  EXPECT_EQ(localized("  暂无消息！"), "  暂无消息！");
}
