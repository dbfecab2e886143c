#include "platform/objects/live_results.h"
#include "platform/base/delegate.h"
#include "platform/base/operation_queue.h"
#include "platform/objects/save_context.h"
#include "store_fixture.h"

#include <QRandomGenerator>

namespace {

// Keeps a copy of a list by nothing but what the list reports.
template <class T>
struct Mirror : std::enable_shared_from_this<Mirror<T>> {
  static std::shared_ptr<Mirror> of(const std::shared_ptr<LiveResults<T>>& list) {
    auto mirror = std::make_shared<Mirror>();
    mirror->list = list;
    mirror->rows = mirror->now();
    auto* self = mirror.get();
    self->answers.willChangeContent = [self] { self->changes.clear(); };
    self->answers.didChangeObject = [self](const ListChange& change) { self->changes.push_back(change); };
    self->answers.didChangeContent = [self] { self->apply(); };
    list->delegate = delegateOf(self, &Mirror::answers);
    return mirror;
  }

  std::vector<qint64> now() const {
    std::vector<qint64> keys;
    for (int i = 0; i < list->count(); ++i) keys.push_back(list->at(i)->objectID().key());
    return keys;
  }

  void apply() {
    ++reports;
    for (auto& change : changes) {
      if (change.kind == ListChange::kDelete || change.kind == ListChange::kMove) rows[change.oldIndex] = 0;
    }
    std::erase(rows, 0);
    std::map<int, qint64> coming;
    for (auto& change : changes) {
      if (change.kind == ListChange::kInsert || change.kind == ListChange::kMove)
        coming[change.newIndex] = change.key;
    }
    for (auto& [index, key] : coming) rows.insert(rows.begin() + index, key);
  }

  std::shared_ptr<LiveResults<T>> list;
  LiveResultsDelegate answers;
  std::vector<qint64> rows;
  std::vector<ListChange> changes;
  int reports = 0;
};

class Lists : public StoreFixture {
 protected:
  int random(int most) { return int(generator.bounded(most)); }

  void changeSomething(SaveContext& save) {
    for (int i = random(6); i >= 0; --i) {
      auto rows = save.find<MessageRow>();
      auto* row =
          rows.isEmpty() || random(3) == 0 ? save.create<MessageRow>() : rows[random(int(rows.size()))];
      switch (random(8)) {
        case 0:
          save.remove(row);
          break;
        case 1:
          row->setLastUpdateTime(random(20));
          break;
        case 2:
          row->setType(random(4));
          break;
        case 3:
          if (!row->chat()) row->setChat(save.create<Message>());
          row->chat()->setUnReadNum(random(3));
          break;
        case 4:
          if (row->chat()) save.remove(row->chat());
          break;
        case 5:
          if (!row->chat()) break;
          if (row->chat()->files().isEmpty()) {
            row->chat()->addFiles(save.create<Attachment>());
          } else {
            save.remove(row->chat()->files().first());
          }
          break;
        case 6: {
          auto* person = save.first<Person>({"personId = %d", random(3)});
          if (!person) person = save.create<Person>();
          person->setPersonState(random(2));
          if (random(5) == 0) save.remove(person);
          if (row->chat()) row->chat()->setPartners(random(2) ? QList<Person*>{person} : QList<Person*>());
          break;
        }
        default:
          row->setLevel(random(3));
      }
    }
  }

  // Everything that the main context has loaded, against the file.
  void expectObjectsFollow() {
    store.read([&](ObjectContext& fresh) {
      for (auto& entity : testModel().entities()) {
        for (auto* object : store.main().findObjects(entity)) {
          auto* same = fresh.object(object->objectID());
          ASSERT_TRUE(same);
          for (auto* field : object->entity().fields) {
            ASSERT_TRUE(field->get(object) == field->get(same)) << entity.name << "." << field->name;
          }
        }
      }
    });
  }

  QRandomGenerator generator{11};
};

TEST_F(Lists, PlusTheirReportsEqualAFreshFetchWhoeverSaves) {
  struct Kind {
    Predicate predicate;
    Sort sort;
  };
  const std::vector<Kind> kinds{
      {{}, {}},
      {{}, Sort::descending("lastUpdateTime")},
      {{"level=%d and type != %d", 0, 2}, Sort::descending("lastUpdateTime")},
      {{"type = 1 and chat.unReadNum > 0"}, Sort("level,lastUpdateTime:NO")},
      {{"chat != nil"}, Sort("chat.unReadNum,type")},
  };
  std::vector<std::shared_ptr<Mirror<MessageRow>>> mirrors;
  for (auto& kind : kinds)
    mirrors.push_back(Mirror<MessageRow>::of(store.live<MessageRow>(kind.predicate, kind.sort)));
  // These are held against a fresh fetch by the store itself, in every debug build.
  QList<std::shared_ptr<LiveResults<Message>>> others;
  for (const char* condition : {"files.@count > 0", "files.@count = 0", "partners.@count > 0", "row = nil",
                                "subquery(partners, $p, $p.personState > 0).@count = 1"}) {
    others.append(store.live<Message>(condition));
  }
  SerialQueue a(QStringLiteral("a")), b(QStringLiteral("b"));
  for (int round = 0; round < 300; ++round) {
    auto save = [&] { store.save([&](SaveContext& context) { changeSomething(context); }); };
    if (random(3) == 0) a.sync(save);
    if (random(3) == 0) b.sync(save);
    if (random(3) == 0) save();
    runMain();
    ASSERT_NO_FATAL_FAILURE(expectObjectsFollow()) << "in round " << round;
    for (size_t i = 0; i < kinds.size(); ++i) {
      std::vector<qint64> fresh;
      for (auto* row : store.main().find<MessageRow>(kinds[i].predicate, kinds[i].sort))
        fresh.push_back(row->objectID().key());
      ASSERT_EQ(mirrors[i]->rows, fresh) << "list " << i << " in round " << round;
      ASSERT_EQ(mirrors[i]->now(), fresh);
    }
  }
}

TEST_F(Lists, TellWhatChangedAndOnlyThen) {
  ObjectId id = make<MessageRow>();
  auto mirror = Mirror<MessageRow>::of(store.live<MessageRow>());
  store.save([&](SaveContext& save) { save.object<MessageRow>(id)->setType(3); });
  ASSERT_EQ(mirror->changes.size(), 1u);
  EXPECT_EQ(mirror->changes[0].kind, ListChange::kUpdate);
  EXPECT_TRUE(mirror->changes[0].isChanged("type"));
  EXPECT_FALSE(mirror->changes[0].isChanged("level"));
  store.save([&](SaveContext& save) { save.object<MessageRow>(id)->setType(3); });
  store.save([&](SaveContext& save) { save.create<Person>(); });
  EXPECT_EQ(mirror->reports, 1);

  store.save([&](SaveContext& save) {
    for (int i = 0; i < 3; ++i) save.create<MessageRow>()->setLastUpdateTime(-i);
  });
  ASSERT_EQ(mirror->changes.size(), 3u);
  EXPECT_LT(mirror->changes[0].key, mirror->changes[2].key) << "the oldest insert first";
}

TEST_F(Lists, ReportASaveOfTheirDelegateAfterwards) {
  auto mirror = Mirror<MessageRow>::of(store.live<MessageRow>({"type = 0"}));
  ObjectId first;
  QStringList order;
  auto apply = mirror->answers.didChangeContent;
  mirror->answers.didChangeContent = [&, apply] {
    apply();
    order << QString::number(mirror->list->count());
    if (order.size() > 1) return;
    store.save([&](SaveContext& save) {
      save.remove(save.object(first));
      save.create<MessageRow>(), save.create<MessageRow>();
    });
    EXPECT_EQ(mirror->list->count(), 1) << "a list changes only while it reports";
    EXPECT_TRUE(mirror->list->at(0)->isGone());
    order << QStringLiteral("end");
  };
  store.save([&](SaveContext& save) { first = save.create<MessageRow>()->objectID(); });
  EXPECT_EQ(order, QStringList({"1", "end", "2"}));
  EXPECT_EQ(mirror->rows, mirror->now());
}

TEST_F(Lists, MadeWhileAnotherReportsLoseWhatGoesBeforeItsReport) {
  const auto mirror = Mirror<MessageRow>::of(store.live<MessageRow>());
  std::shared_ptr<LiveResults<MessageRow>> made;
  mirror->answers.didChangeContent = [&] {
    if (made) return;
    const ObjectId passing = make<MessageRow>();
    made = store.live<MessageRow>();
    EXPECT_EQ(made->count(), 2);
    store.save([&](SaveContext& save) { save.remove(save.object(passing)); });
  };
  make<MessageRow>();
  EXPECT_EQ(made->count(), 1);
}

TEST_F(Lists, WithALimitGrowAndTellOfTheRowsBeyond) {
  QList<ObjectId> ids;
  for (int i = 0; i < 5; ++i) ids << make<Message>([&](Message* message) { message->setLogTime(i); });
  auto mirror =
      Mirror<Message>::of(store.live<Message>({"type < 0"}, Sort::descending("logTime"), {.limit = 2}));
  EXPECT_EQ(mirror->list->count(), 2);
  store.save([&](SaveContext& save) { save.object<Message>(ids[0])->setState(1); });
  ASSERT_EQ(mirror->changes.size(), 1u);
  EXPECT_EQ(mirror->changes[0].kind, ListChange::kUpdate);
  EXPECT_EQ(mirror->changes[0].newIndex, -1);
  make<Message>([&](Message* message) { message->setLogTime(9); });
  EXPECT_EQ(mirror->list->count(), 3);
  EXPECT_EQ(mirror->changes[0].kind, ListChange::kInsert);
  EXPECT_EQ(mirror->changes[0].newIndex, 0);
  EXPECT_TRUE(mirror->changes[0].isNew);
  store.save([&](SaveContext& save) { save.object<Message>(ids[1])->setLogTime(1.5); });
  EXPECT_EQ(mirror->changes[0].kind, ListChange::kInsert) << "a new place in the order joins the list";
  EXPECT_FALSE(mirror->changes[0].isNew);
}

TEST_F(Lists, GroupTheirRowsInSections) {
  auto add = [&](const char* title, const char* name) {
    return make<Person>([&](Person* person) {
      person->setIndexTitle(QString::fromUtf8(title));
      person->setName(QString::fromUtf8(name));
    });
  };
  add("B", "Bo"), add("A", "an"), add("B", "Ba");
  auto list = store.live<Person>({}, "indexTitle,name", {.sectionKey = "indexTitle"});
  ASSERT_EQ(list->sections().size(), 2);
  EXPECT_EQ(list->sections()[1].title, QStringLiteral("B"));
  EXPECT_EQ(list->at(1, 0)->name(), QStringLiteral("Ba"));
  EXPECT_EQ(list->at(1, 2), nullptr);
  struct Answers : std::enable_shared_from_this<Answers> {
    LiveResultsDelegate delegate;
  };
  auto answers = std::make_shared<Answers>();
  QStringList sections;
  answers->delegate.didChangeSection = [&](const SectionChange& change) {
    sections << QStringLiteral("%1 %2 %3").arg(change.kind).arg(change.title).arg(change.index);
  };
  list->delegate = delegateOf(answers.get(), &Answers::delegate);
  auto rename = [&](SaveContext& save) {
    save.first<Person>({"indexTitle = 'A'"})->setIndexTitle(QStringLiteral("C"));
  };
  store.save(rename);
  EXPECT_EQ(sections, QStringList({"2 A 0", "1 C 1"}));
  EXPECT_EQ(list->indexOf(store.main().first<Person>({"name = 'an'"})), 2);
}

TEST_F(Lists, MayBeDroppedByTheirOwnDelegate) {
  auto mirror = Mirror<Person>::of(store.live<Person>());
  mirror->answers.didChangeObject = [&](const ListChange&) { mirror->list.reset(); };
  mirror->answers.didChangeContent = {};
  make<Person>();
  EXPECT_FALSE(mirror->list);
  make<Person>();
}

TEST_F(Lists, FollowTheStoreWhenItClosesAndOpens) {
  make<Person>();
  auto mirror = Mirror<Person>::of(store.live<Person>());
  store.close();
  EXPECT_TRUE(mirror->rows.empty() && mirror->list->isEmpty());
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(mirror->rows.size(), 1u);
  EXPECT_FALSE(mirror->list->at(0)->isGone());
}

}  // namespace

TEST_F(Lists, ReadByAWorkerMissNothingThatIsSavedMeanwhile) {
  struct ByHand : Queue {
    void async(Block block) override { work = std::move(block); }
    Block work;
  } worker;
  QRandomGenerator random(7);
  const auto changeSome = [&] {
    store.save([&](SaveContext& save) {
      for (auto* row : save.find<MessageRow>()) {
        if (random.bounded(4) == 0) row->setType(qint16(random.bounded(4)));
        if (random.bounded(9) == 0) save.remove(row);
      }
      for (int i = 0; i < 5; ++i) save.create<MessageRow>()->setType(qint16(random.bounded(4)));
    });
  };
  const LiveOptions byType{.sectionKey = "type"};
  for (int round = 0; round < 20; ++round) {
    const auto list = std::make_shared<LiveResults<MessageRow>>(store, "type != 1", "type", byType);
    changeSome();
    EXPECT_TRUE(list->isEmpty());
    list->fetchLater(worker);
    changeSome();
    worker.work();
    changeSome();
    // What was read under another condition is dropped.
    const bool isOvertaken = round % 5 == 0;
    if (isOvertaken) list->setPredicate("type != 2");
    runMain();
    ASSERT_EQ(list->isFetched(), !isOvertaken);
    if (isOvertaken) continue;
    const auto fresh = store.live<MessageRow>("type != 1", "type", byType);
    EXPECT_EQ(list->objects(), fresh->objects());
    EXPECT_EQ(list->sections().size(), fresh->sections().size());
  }
}

TEST_F(Lists, MayBeDroppedByTheDelegateOfAnotherWhileTheStoreClosesOrOpens) {
  make<MessageRow>();
  const auto first = store.live<MessageRow>();
  std::vector<std::shared_ptr<LiveList>> others;
  const auto answers = std::make_shared<LiveResultsDelegate>();
  answers->didChangeContent = [&] { others.clear(); };
  first->delegate = answers;
  const auto fill = [&] {
    for (int i = 0; i < 20; ++i) others.push_back(store.live<MessageRow>());
  };
  fill();
  store.close();
  fill();
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(first->count(), 1);
  EXPECT_TRUE(others.empty());
}
