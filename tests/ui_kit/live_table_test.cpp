// Live results in a table whose rows can be dragged aside.
#include "platform/objects/entity.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_store.h"
#include "platform/objects/save_context.h"
#include "platform/views/text/label.h"
#include "support/screen_driver.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"
#include "ui_kit/lists/public_notice_delegate_object.h"
#include "ui_kit/swipe/rj_cell_scroll_view.h"
#include "ui_kit/swipe/rj_table_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>
#include <QTemporaryDir>

namespace {

class Entry : public StoredObject {
  ENTITY(Entry, StoredObject);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, team, Team);
  ATTRIBUTE(qint64, place, Place);
};

const objects::Model& model() { return objects::Model::of<Entry>(); }

// Loading it anew would hide wrong changes.
class CountingTable final : public RJTableView {
 public:
  using RJTableView::RJTableView;
  void reloadData() override {
    ++reloads;
    RJTableView::reloadData();
  }
  int reloads = 0;
};

class LiveTable : public testing::Test {
 protected:
  LiveTable() {
    EXPECT_TRUE(store.open(folder.filePath("store.sqlite")));
    for (int i = 0; i < 5; ++i) add("a", i);
    for (int i = 0; i < 5; ++i) add("b", i);
    for (int i = 0; i < 5; ++i) add("z", i);
    table = std::make_shared<CountingTable>(QRectF(0, 0, 320, 568));
    table->setRowHeight(50);
    pinned = store.live<Entry>({"team = %@", "z"}, Sort("place"));
    people = store.live<Entry>({"team != %@", "z"}, Sort("team,place"), {.sectionKey = "team"});
    source = FetchedResultsTableDataSource::withTableView(*table, {pinned, people});
    source->cellIdentifier = "entry";
    swipes.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
      pressed = cell.textLabel()->text();
    };
    source->configureCellBlock = [this](std::shared_ptr<TableViewCell> cell, StoredObject* item, IndexPath) {
      if (!cell) {
        auto fresh = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "entry", *table);
        fresh->delegate = std::shared_ptr<RJTableViewCellDelegate>(source, &swipes);
        cell = fresh;
      }
      cell->textLabel()->setText(static_cast<Entry*>(item)->name());
      return cell;
    };
    source->didSelectCellBlock = [this](IndexPath path) {
      chosen << static_cast<Entry*>(source->itemAtIndexPath(path))->name();
      EXPECT_EQ(source->selectedItem(), source->itemAtIndexPath(path));
    };
    table->setDelegate(source->tableDelegate());
    driver.show(table);
    driver.settle();
  }

  void add(const QString& team, qint64 place) {
    store.save([&](SaveContext& save) {
      auto* entry = save.create<Entry>();
      entry->setTeam(team);
      entry->setPlace(place);
      entry->setName(team + QString::number(place));
    });
  }
  void change(const QString& name, const std::function<void(SaveContext&, Entry*)>& block) {
    store.save([&](SaveContext& save) { block(save, save.first<Entry>({"name = %@", name})); });
    driver.settle();
  }

  // Every row in view shows the object that stands there, where it belongs.
  void expectTrueRows() {
    EXPECT_EQ(table->reloads, 1);
    const auto paths = table->indexPathsForVisibleRows();
    int rows = 0;
    for (int section = 0; section < table->numberOfSections(); ++section)
      rows += table->numberOfRows(section);
    EXPECT_EQ(rows, pinned->count() + people->count());
    for (const IndexPath& path : paths) {
      const auto cell = table->cellForRow(path);
      const auto* item = static_cast<Entry*>(source->itemAtIndexPath(path));
      ASSERT_TRUE(item);
      EXPECT_EQ(cell->textLabel()->text(), item->name());
      EXPECT_EQ(cell->frame(), table->rectForRow(path));
      EXPECT_EQ(cell->alpha(), 1);
    }
  }
  SwipeTableCell* row(const QString& name) {
    for (const auto& cell : table->visibleCells()) {
      if (cell->textLabel()->text() == name) return static_cast<SwipeTableCell*>(cell.get());
    }
    return nullptr;
  }
  static double uncovered(SwipeTableCell* cell) {
    return cell ? cell->cellScrollView()->contentOffset().x() : -1;
  }

  ScreenDriver driver;
  QTemporaryDir folder;
  ObjectStore store{model()};
  std::shared_ptr<CountingTable> table;
  std::shared_ptr<LiveResults<Entry>> pinned, people;
  std::shared_ptr<FetchedResultsTableDataSource> source;
  RJTableViewCellDelegate swipes;
  QString pressed;
  QStringList chosen;
};

TEST_F(LiveTable, NoticesThatChangeWhileTheirTableWaitsToBeLoadedAreCountedOnce) {
  const auto notices = store.live<Entry>({"team = %@", "n"}, Sort("place"));
  const auto list = PublicNoticeDelegateObject::withTableView(*table, notices);
  list->configureCellBlock = source->configureCellBlock;
  table->setDelegate(list->tableDelegate());
  // Up to the cut and beyond it.
  for (int count = 1; count <= PublicNoticeDelegateObject::kMostRows + 2; ++count) {
    table->reloads = 0;
    table->setNeedsReloadData();
    add("n", count);
    ASSERT_EQ(table->numberOfRows(0), std::min(count, PublicNoticeDelegateObject::kMostRows));
    ASSERT_EQ(table->reloads, 1) << count;
  }
  store.save([](SaveContext& save) { save.removeAll(save.find<Entry>({"place > %d", 98})); });
  EXPECT_EQ(table->numberOfRows(0), 98);
}

TEST_F(LiveTable, TheHundredNoticesOfALongListStayWhereTheyAreRead) {
  constexpr int kMost = PublicNoticeDelegateObject::kMostRows;
  QRandomGenerator random(7);
  qint64 newest = 0;
  const auto come = [&](SaveContext& save, qint64 place) {
    auto* entry = save.create<Entry>();
    entry->setTeam("n");
    entry->setPlace(place);
    entry->setName("n" + QString::number(++newest));
  };
  store.save([&](SaveContext& save) {
    for (int i = 0; i < kMost; ++i) come(save, 10 * i);
  });
  const auto notices = store.live<Entry>({"team = %@", "n"}, Sort::descending("place"));
  const auto list = PublicNoticeDelegateObject::withTableView(*table, notices);
  list->configureCellBlock = source->configureCellBlock;
  table->setDelegate(list->tableDelegate());
  table->setContentOffset({0, 1020});
  driver.settle();
  const int reloads = table->reloads;
  const auto placeOf = [&](const QString& name) {
    return row(name) ? row(name)->frame().top() - table->contentOffset().y() : -1;
  };
  const QString read = table->visibleCells()[3]->textLabel()->text();
  const double place = placeOf(read);
  for (int i = 0; i < 5; ++i) {
    store.save([&](SaveContext& save) { come(save, 10'000 + i); });
    driver.settle();
    EXPECT_EQ(placeOf(read), place);
  }

  // Whatever comes, goes and moves within the list, beyond its cut and across it.
  for (int step = 0; step < 200; ++step) {
    store.save([&](SaveContext& save) {
      const auto all = save.find<Entry>({"team = %@", "n"});
      for (Entry* entry : all) {
        const quint32 fate = random.bounded(all.size() > kMost + 20 ? 20 : 60);
        if (fate == 0) save.remove(entry);
        if (fate == 1) entry->setPlace(random.bounded(12'000));
      }
      for (int i = random.bounded(5); i > 0; --i) come(save, random.bounded(12'000));
    });
    driver.settle();
    ASSERT_EQ(table->reloads, reloads) << step;
    ASSERT_EQ(table->numberOfRows(0), std::min(notices->count(), kMost));
    for (const IndexPath& path : table->indexPathsForVisibleRows())
      ASSERT_EQ(table->cellForRow(path)->textLabel()->text(), notices->at(path.row)->name()) << step;
  }
  driver.advance(1);  // the last rows are still fading
}

TEST_F(LiveTable, TheLastOfASectionBecomesTheFirstOfTheNext) {
  change("a4", [](SaveContext&, Entry* entry) {
    entry->setTeam("b");
    entry->setPlace(-1);
  });
  driver.advance(1);
  EXPECT_EQ(table->numberOfRows(2), 6);
  expectTrueRows();
}

TEST_F(LiveTable, ChangesUnderAHalfSwipedRowMoveNothingElse) {
  // z0-z4, a0-a4, b0 ...: the finger holds a1 half open.
  const double y = table->rectForRow({1, 1}).center().y();
  driver.press({250, y});
  driver.move({230, y});
  driver.move({210, y});
  driver.settle();
  EXPECT_EQ(uncovered(row("a1")), 40);
  change("a1", [](SaveContext&, Entry* entry) { entry->setName("a1 geändert"); });
  EXPECT_EQ(uncovered(row("a1 geändert")), 40);
  change("a0", [](SaveContext& save, Entry* entry) { save.remove(entry); });
  change("z2", [](SaveContext& save, Entry* entry) { save.remove(entry); });
  change("a1 geändert", [](SaveContext&, Entry* entry) { entry->setPlace(9); });
  driver.advance(0.5);
  EXPECT_EQ(uncovered(row("a1 geändert")), 40);
  expectTrueRows();
  driver.move({170, y});
  driver.release();
  driver.advance(0.5);
  EXPECT_EQ(uncovered(row("a1 geändert")), 66);
  driver.keepPicture("half_swiped");

  // The open row keeps its buttons while a section above it goes.
  change("z0", [](SaveContext& save, Entry*) {
    for (auto* entry : save.find<Entry>({"team = %@", "z"})) save.remove(entry);
  });
  driver.advance(0.5);
  EXPECT_EQ(table->openIndexPath(), (IndexPath{1, 3}));
  const QRectF open = table->rectForRow({1, 3});
  driver.tap({300, open.center().y()});
  EXPECT_EQ(pressed, "a1 geändert");
  driver.tap({100, table->rectForRow({2, 0}).center().y()});
  driver.advance(0.5);
  EXPECT_EQ(uncovered(row("a1 geändert")), 0);
  EXPECT_TRUE(chosen.isEmpty()) << "the first tap only closes";
  driver.tap({100, table->rectForRow({2, 0}).center().y()});
  EXPECT_EQ(chosen, QStringList{"b0"});
  expectTrueRows();
}

TEST_F(LiveTable, AFlickToWhereARowHasNoButtonsCostsNoTap) {
  const double y = table->rectForRow({1, 1}).center().y();
  driver.drag({60, y}, {290, y}, 0.1);
  driver.advance(1);
  driver.tap({100, y});
  EXPECT_EQ(chosen, QStringList{"a1"});
}

TEST_F(LiveTable, StaysTrueThroughAThousandRandomChanges) {
  QRandomGenerator chance(7);
  const auto random = [&](int most) { return int(chance.bounded(most)); };
  for (int round = 0; round < 250; ++round) {
    store.save([&](SaveContext& save) {
      for (int i = random(5); i >= 0; --i) {
        const auto all = save.find<Entry>();
        auto* entry = all.isEmpty() || random(3) == 0 ? save.create<Entry>() : all[random(int(all.size()))];
        if (random(4) == 0) {
          save.remove(entry);
          continue;
        }
        if (random(2)) entry->setTeam(QString("abcz"[random(4)]));
        if (random(2)) entry->setPlace(random(20));
        entry->setName(QString::number(random(10000)));
      }
    });
    if (random(3) == 0) table->setContentOffset({0, double(random(200))});
    driver.advance(random(2) ? 0.05 : 0.4);
  }
  driver.advance(1);
  expectTrueRows();
}

}  // namespace
