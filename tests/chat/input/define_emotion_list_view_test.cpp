#include "api/accountx.h"
#include "chat/input/emoticons/define_emotion_scroll_view.h"
#include "chat/input/emoticons/total_emoticon_view.h"
#include "support/screen_driver.h"
#include "support/test_photo_library.h"
#include "utilities/files.h"

#include <gtest/gtest.h>

namespace {

class OwnEmoticons : public testing::Test {
 protected:
  OwnEmoticons() {
    const auto account = std::make_shared<Accountx>();
    account->setAccount("emoticons@yunshan.com");
    Accountx::setCurrentAccount(account);
    files::deleteFolder(account->accountPath());
    TotalEmoticonView::clear();
    panel = TotalEmoticonView::sharedView();
    panel->setFrame({0, 352, 320, 216});
    phone.show(panel);
    answers->didSendDefineEmotionPath = [this](const QString& path, quint32) { sent << path; };
    answers->defineEmotionManageButtonPressed = [this] { sent << "manage"; };
    grid().delegate = answers;
    phone.tapText("自定义表情");
  }
  ~OwnEmoticons() override {
    TotalEmoticonView::clear();
    Accountx::setCurrentAccount(nullptr);
  }
  void add(int count) {
    const QString path = library.add("笑.png", TestPhotoLibrary::plain({20, 20}, Qt::red));
    for (int i = 0; i < count; ++i) custom_emoticons::add(path);
    phone.settle();
  }
  DefineEmotionListView& grid() const { return *panel->customView(); }
  static QPointF cell(int index) { return {40.0 + 80 * (index % 4), 387.0 + 70 * (index / 4)}; }

  ScreenDriver phone;
  TestPhotoLibrary library;
  std::shared_ptr<TotalEmoticonView> panel;
  std::shared_ptr<DefineEmotionListViewDelegate> answers = std::make_shared<DefineEmotionListViewDelegate>();
  QStringList sent;
};

TEST_F(OwnEmoticons, StandOnPagesThatFollowTheirStore) {
  for (const auto& [more, pages, rows] : {std::tuple{0, 1, 0}, {7, 1, 2}, {1, 2, 2}, {32, 6, 10}}) {
    add(more);
    EXPECT_EQ(grid().listView()->getPage(), pages);
    EXPECT_EQ(grid().listView()->getRow(), rows);
  }
  for (int page = 2; page <= 3; ++page) {
    phone.drag({300, 400}, {20, 400}, 0.1);
    phone.advance(1);
  }
  EXPECT_EQ(grid().pageNumber(), 3);
  EXPECT_EQ(grid().listView()->visibleViewCount(), 24);
  phone.tap(cell(0));
  phone.advance(0.5);
  const auto all = custom_emoticons::all();
  EXPECT_EQ(sent, QStringList{all[15].path});

  for (const auto& item : all.sliced(9)) files::deleteFile(item.path);
  postNotification(custom_emoticons::kDidChange);
  phone.advance(1);
  EXPECT_EQ(grid().pageNumber(), 2);
  EXPECT_EQ(grid().listView()->contentOffset().x(), 320);
}

TEST_F(OwnEmoticons, ASlidingFingerOnlyLooks) {
  add(3);
  const auto slide = [&](const QList<QPointF>& way) {
    phone.press(way.first());
    phone.advance(0.3);
    for (const QPointF& point : way) phone.move(point);
    phone.release();
    phone.advance(0.5);
  };
  slide({cell(1), cell(2), cell(1)});
  slide({cell(5)});
  slide({cell(2), cell(2) + QPointF(12, 12)});
  slide({cell(0)});
  EXPECT_EQ(sent, (QStringList{custom_emoticons::all()[1].path, "manage"}));
}

TEST_F(OwnEmoticons, AreNotOfferedWhereOnlyTheProgramsAreAllowed) {
  panel->checkAndRelayout();
  EXPECT_FALSE(grid().isHidden());
  panel->emoticonType = TotalEmoticonView::kSystem;
  panel->checkAndRelayout();
  EXPECT_TRUE(grid().isHidden());
  EXPECT_FALSE(panel->systemView()->isHidden());
  EXPECT_FALSE(phone.shows("自定义表情"));
}

}  // namespace
