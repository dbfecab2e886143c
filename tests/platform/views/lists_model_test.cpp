// What scroll views and tables compute without a screen: motion, places, and what a batch of changes does.
#include "platform/views/lists/table_changes.h"
#include "platform/views/lists/table_layout.h"
#include "platform/views/scrolling/scroll_motion.h"

#include <gtest/gtest.h>
#include <cmath>

namespace {

constexpr ScrollMotion::Range kPage{0, 5000};

// A motion may not jump, at its seams neither, and must end where it says.
void expectSmooth(const ScrollMotion& motion, double from, double mostSpeed) {
  EXPECT_NEAR(motion.positionAt(0), from, 0.01);
  double last = from;
  for (double t = 0.001; t < motion.duration() + 0.01; t += 0.001) {
    const double now = motion.positionAt(t);
    ASSERT_LE(std::abs(now - last), mostSpeed * 0.001 + 0.3) << "at " << t;
    last = now;
  }
  EXPECT_EQ(last, motion.target());
}

TEST(ScrollMotion, RunsOutWhereItsSpeedLeads) {
  const auto motion = ScrollMotion::fling(100, 2000, ScrollMotion::kNormalRate, kPage, true);
  EXPECT_NEAR(motion.target(), 1099, 1);
  EXPECT_NEAR(motion.velocityAt(0), 2000, 10);
  expectSmooth(motion, 100, 2000);
  const auto fast = ScrollMotion::fling(100, 2000, ScrollMotion::kFastRate, kPage, true);
  EXPECT_LT(fast.target(), 301);
  EXPECT_LT(fast.duration(), motion.duration() / 3);
}

TEST(ScrollMotion, ShootsPastAnEdgeAndSpringsBack) {
  const auto motion = ScrollMotion::fling(300, -3000, ScrollMotion::kNormalRate, kPage, true);
  double farthest = 0;
  for (double t = 0; t < motion.duration(); t += 0.005) farthest = std::min(farthest, motion.positionAt(t));
  EXPECT_LT(farthest, -40);
  EXPECT_GT(farthest, -140);
  EXPECT_EQ(motion.target(), 0);
  expectSmooth(motion, 300, 3000);

  const auto stopped = ScrollMotion::fling(300, -3000, ScrollMotion::kNormalRate, kPage, false);
  for (double t = 0; t < stopped.duration(); t += 0.005) ASSERT_GE(stopped.positionAt(t), 0);
  EXPECT_EQ(stopped.target(), 0);
}

TEST(ScrollMotion, ContentReleasedBeyondAnEdgeComesHomeInHalfASecondWithoutSwinging) {
  const auto motion = ScrollMotion::fling(-100, 0, ScrollMotion::kNormalRate, kPage, true);
  EXPECT_EQ(motion.target(), 0);
  EXPECT_GT(motion.positionAt(0.5), -4);
  for (double t = 0; t < motion.duration(); t += 0.005) ASSERT_LE(motion.positionAt(t), 0);
}

TEST(ScrollMotion, ReachesAChosenTargetWithoutAJerk) {
  for (double target : {1000.0, 1200.0, 700.0, 90.0, 4000.0, 100.0}) {
    const auto motion = ScrollMotion::flingTo(100, 2000, target, kPage);
    EXPECT_NEAR(motion.velocityAt(0), 2000, 30) << target;
    EXPECT_EQ(motion.target(), target);
    expectSmooth(motion, 100, std::max(2000.0, 8 * std::abs(target - 100)));
  }
}

TEST(RubberBand, YieldsLessAndLessAndCanBeCaughtAgain) {
  EXPECT_NEAR(rubberBand(1, 500), 0.55, 0.01);
  EXPECT_LT(rubberBand(10000, 500), 500);
  for (double pull : {-300.0, -20.0, 0.0, 5.0, 400.0})
    EXPECT_NEAR(rubberBandPull(rubberBand(pull, 500), 500), pull, 1e-6);
}

TEST(TableLayout, FindsRowsByPositionAcrossHeadersAndEmptySections) {
  TableLayout layout(10);
  layout.addSection(20, {50, 0, 30}, 5);
  layout.addSection(0, {}, 0);
  layout.addSection(25, {40}, 0);
  EXPECT_EQ(layout.bottom(), 180);
  const struct {
    double position;
    std::optional<IndexPath> path;
  } cases[] = {{9, {}},
               {29.9, {}},
               {30, IndexPath{0, 0}},
               {79.9, IndexPath{0, 0}},
               {80, IndexPath{0, 2}},
               {110, {}},
               {139, {}},
               {140, IndexPath{2, 0}},
               {180, {}}};
  for (const auto& it : cases) EXPECT_TRUE(layout.rowAt(it.position) == it.path) << it.position;
  EXPECT_EQ(layout.rowsIn({79, 141}), (std::vector<IndexPath>{{0, 0}, {0, 2}, {2, 0}}));
  EXPECT_EQ(layout.rowsIn({80, 140}), (std::vector<IndexPath>{{0, 2}}));
  EXPECT_EQ(layout.sectionsIn({0, 116}), (std::vector<int>{0, 2}));
  EXPECT_EQ(layout.header(2).top, 115);
  EXPECT_EQ(layout.footer(0).height(), 5);
}

TEST(TableLayout, RowsThatAreAllAlikeStandWhereListedOnesWould) {
  TableLayout even(10), listed(10);
  for (const auto& [count, height] : {std::pair(7, 44.5), {0, 56.0}, {3, 0.0}, {1, 20.0}, {40, 56.0}}) {
    even.addSection(25, count, height, 4);
    listed.addSection(25, std::vector(size_t(count), height), 4);
  }
  for (const bool hasNewRows : {false, true}) {
    if (hasNewRows) {
      even.replaceFirstRows(2, {10, 90, 30});
      listed.replaceFirstRows(2, {10, 90, 30});
    }
    ASSERT_EQ(even.bottom(), listed.bottom());
    for (double at = 0; at < listed.bottom() + 10; at += 0.5) {
      ASSERT_TRUE(even.rowAt(at) == listed.rowAt(at)) << at;
      ASSERT_EQ(even.rowsIn({at, at + 100}), listed.rowsIn({at, at + 100})) << at;
      if (const auto path = listed.rowAt(at)) ASSERT_EQ(even.row(*path).top, listed.row(*path).top) << at;
    }
  }
}

TEST(TableChanges, FollowsRowsThroughABatch) {
  TableChanges changes;
  changes.deleteRow({0, 1}, RowAnimation::kFade);
  changes.insertRow({0, 0}, RowAnimation::kAutomatic);
  changes.insertRow({0, 3}, RowAnimation::kFade);
  changes.moveRow({0, 4}, {1, 0});
  changes.deleteSection(1, RowAnimation::kNone);
  changes.reloadRow({0, 2}, RowAnimation::kNone);
  EXPECT_TRUE(changes.lead({5, 7, 2}, {5, 3}));
  EXPECT_FALSE(changes.lead({5, 7, 2}, {6, 3}));
  EXPECT_FALSE(changes.lead({5, 7, 2}, {5, 3, 1}));

  EXPECT_EQ(changes.newPath({0, 0}), IndexPath(0, 1));
  EXPECT_EQ(changes.newPath({0, 1}), std::nullopt);
  EXPECT_EQ(changes.newPath({0, 2}), IndexPath(0, 2));
  EXPECT_EQ(changes.newPath({0, 3}), IndexPath(0, 4));
  EXPECT_EQ(changes.newPath({0, 4}), IndexPath(1, 0));
  EXPECT_EQ(changes.newPath({1, 0}), std::nullopt);
  EXPECT_EQ(changes.newPath({2, 1}), IndexPath(1, 2));

  for (IndexPath old : {IndexPath{0, 0}, IndexPath{0, 2}, IndexPath{0, 4}, IndexPath{2, 1}}) {
    EXPECT_EQ(changes.oldPath(*changes.newPath(old)), old);
  }
  EXPECT_EQ(changes.oldPath({0, 3}), std::nullopt);

  EXPECT_EQ(changes.leaving({0, 1}), RowAnimation::kFade);
  EXPECT_EQ(changes.leaving({0, 4}), std::nullopt);
  EXPECT_EQ(changes.coming({0, 0}), RowAnimation::kAutomatic);
  EXPECT_EQ(changes.coming({0, 2}), RowAnimation::kNone) << "a reloaded row comes anew";
  EXPECT_EQ(changes.coming({1, 0}), std::nullopt) << "a moved row doesn't";
}

}  // namespace
