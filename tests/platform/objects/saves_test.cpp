#include "platform/base/operation_queue.h"
#include "platform/objects/closed_store.h"
#include "platform/objects/database.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "store_fixture.h"
#include "support/no_long_turn.h"

#include <thread>

using Saves = StoreFixture;

TEST_F(Saves, KeepEveryTypeAndLinkAcrossARestart) {
  ObjectId id;
  store.save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setName(QStringLiteral("王 \U0001F600"));
    auto* message = save.create<Message>();
    message->setSender(person);
    message->setLogTime(700000000.25);
    message->setPartners({person});
    EXPECT_EQ(message->type(), -1);
    EXPECT_EQ(person->joinChats(), QList<Chat*>{message}) << "the way back follows at once";
    id = message->objectID();
  });
  auto* message = inMain<Message>(id);
  ASSERT_TRUE(message);
  EXPECT_EQ(message->sender()->name(), QStringLiteral("王 \U0001F600"));
  EXPECT_TRUE(message->content().isNull());

  reopen();
  EXPECT_TRUE(message->isGone());
  EXPECT_EQ(message->sender(), nullptr);
  EXPECT_EQ(store.main().object(id), nullptr) << "an id of an earlier opening";
  auto* again = store.main().first<Message>();
  ASSERT_TRUE(again);
  EXPECT_EQ(again->logTime(), 700000000.25);
  EXPECT_EQ(again->type(), -1);
  EXPECT_EQ(again->partners().size(), 1);
  EXPECT_EQ(again->sender(), again->partners().first());
}

TEST_F(Saves, OfManyThreadsLoseNothingWhileTheMainThreadSavesToo) {
  ObjectId id = make<Person>();
  auto addOne = [&] {
    store.save([&](SaveContext& save) {
      auto* person = save.object<Person>(id);
      person->setPersonId(person->personId() + 1);
      save.create<Message>();
    });
  };
  constexpr int kThreads = 6, kSaves = 50;
  std::vector<std::thread> threads;
  std::atomic<int> running = kThreads, onMain = 0;
  for (int t = 0; t < kThreads; ++t) {
    threads.emplace_back([&, t] {
      for (int i = 0; i < kSaves; ++i) {
        addOne();
        if (t == 0)
          runOnMainAndWait([&] { addOne(), ++onMain; });  // main may be waiting for the writer itself
      }
      --running;
    });
  }
  int byMain = 0;
  while (running > 0) {
    addOne();
    ++byMain;
    runMain();
  }
  for (auto& thread : threads) thread.join();
  runMain();
  EXPECT_EQ(onMain, kSaves);
  EXPECT_EQ(inMain<Person>(id)->personId(), kThreads * kSaves + onMain + byMain);
  EXPECT_EQ(store.main().count<Message>(), kThreads * kSaves + onMain + byMain);
}

TEST_F(Saves, SeeTheirOwnChangesInEveryQuery) {
  ObjectId old = make<Message>([](Message* message) { message->setRecvSid(5); });
  ObjectId person = make<Person>([](Person* one) { one->setPersonId(7); });
  store.save([&](SaveContext& save) {
    auto* chat = save.create<Conversation>();
    auto* message = save.create<Message>();
    message->setRecvSid(9);
    message->setConversation(chat);
    chat->addPartners(save.object<Person>(person));
    EXPECT_EQ(save.first<Message>({"recvSid = 9"}), message);
    EXPECT_EQ(save.find<Message>({"conversation = %@", chat}), QList<Message*>{message});
    EXPECT_EQ(save.first<Conversation>({"subquery(partners, $p, $p.personId = %lld).@count = 1", 7}), chat);
    EXPECT_EQ(save.maximum<Chat>("recvSid").integer(), 9);
    save.object<Message>(old)->setRecvSid(12);
    EXPECT_EQ(save.maximum<Chat>("recvSid").integer(), 12);
    EXPECT_EQ(save.count<Chat>({"recvSid = 5"}), 0);
    save.remove(message);
    EXPECT_EQ(save.count<Message>(), 1);
    EXPECT_EQ(save.object<Message>(message->objectID()), nullptr);
    store.read([&](ObjectContext& committed) {
      EXPECT_EQ(committed.count<Chat>({"recvSid = 5"}), 1);
      EXPECT_EQ(committed.count<Conversation>(), 0);
    });
  });
}

TEST_F(Saves, InsideASaveJoinIt) {
  QStringList order;
  auto result = store.save(
      [&](SaveContext& save) {
        auto* person = save.create<Person>();
        store.save(
            [&](SaveContext& inner) {
              EXPECT_EQ(&inner, &save);
              person->setPersonId(3);
            },
            [&](const SaveResult& inner) { order << (inner.saved ? "inner" : "failed"); });
      },
      [&](const SaveResult&) { order << "outer"; });
  EXPECT_TRUE(result.saved);
  runMain();
  EXPECT_EQ(order, QStringList({"outer", "inner"}));
  EXPECT_EQ(store.main().first<Person>()->personId(), 3);
}

TEST_F(Saves, OfAWorkerReachTheMainContextBeforeTheirCompletion) {
  ObjectId id = make<Person>([](Person* person) { person->setName(QStringLiteral("a")); });
  auto* person = inMain<Person>(id);
  SerialQueue worker(QStringLiteral("worker"));
  Person* added = nullptr;
  QString seen;
  worker.sync([&] {
    store.save(
        [&](SaveContext& save) {
          save.object<Person>(id)->setName(QStringLiteral("b"));
          added = save.create<Person>();
          added->setName(QStringLiteral("c"));
        },
        [&](const SaveResult& result) {
          ASSERT_TRUE(result.saved);
          seen = person->name() + ::inMain(added)->name() + added->name();
        });
  });
  EXPECT_EQ(person->name(), QStringLiteral("a")) << "the main context moves on with the main queue only";
  runMain();
  EXPECT_EQ(seen, QStringLiteral("bcc"));
}

TEST_F(Saves, TellNothingChangedFromFailed) {
  ObjectId id = make<Person>([](Person* person) { person->setPersonId(1); });
  int completions = 0;
  auto count = [&](const SaveResult& result) { completions += !result.saved; };
  auto unchanged = store.save([&](SaveContext& save) { save.object<Person>(id)->setPersonId(1); }, count);
  EXPECT_FALSE(unchanged.saved);
  EXPECT_FALSE(unchanged.isFailure());
  store.close();
  auto failed = store.save([](SaveContext&) { FAIL(); }, count);
  EXPECT_TRUE(failed.isFailure());
  runMain();
  EXPECT_EQ(completions, 2);
}

TEST_F(Saves, ThatThrowFailAloneAndKeepNothing) {
  int failures = 0;
  const auto throwing = [](SaveContext& save) {
    save.create<Person>();
    throw std::runtime_error("no room");
  };
  const auto completion = [&](const SaveResult& result) { failures += result.isFailure(); };
  EXPECT_EQ(store.save(throwing, completion).error, "no room");
  store.save([&](SaveContext&) { store.save(throwing, completion); });
  make<Message>();
  EXPECT_FALSE(store.runClosed([](ClosedStore& closed) {
    closed.remove(closed.rows<Chat>());
    throw std::bad_alloc();
  }));
  EXPECT_EQ(store.main().count<Message>(), 1);
  std::thread([&] { make<Person>(); }).join();
  runMain();
  EXPECT_EQ(failures, 2);
  EXPECT_EQ(store.main().count<Person>(), 1);
}

TEST_F(Saves, DeleteWhatBelongsToARowAndClearTheRest) {
  ObjectId personId, teamId, placeId, conversationId;
  store.save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    person->setCard(save.create<Card>());
    auto* team = save.create<Team>();
    team->addPersons(person);
    team->addFavourites(person);
    auto* place = save.create<Place>();
    auto* conversation = save.create<Conversation>();
    for (int i = 0; i < 2; ++i) {
      auto* message = save.create<Message>();
      message->setConversation(conversation);
      message->setSender(person);
      message->setPlace(place);
      message->addPartners(person);
      message->setRow(save.create<MessageRow>());
      message->addFiles(save.create<Attachment>());
    }
    personId = person->objectID(), teamId = team->objectID();
    placeId = place->objectID(), conversationId = conversation->objectID();
  });
  auto& main = store.main();
  auto* team = inMain<Team>(teamId);
  EXPECT_EQ(team->persons().size(), 1);
  team->selected = {inMain<Person>(personId)};
  auto messages = main.find<Message>();
  auto* row = messages[0]->row();

  store.save([&](SaveContext& save) { save.remove(messages[0]); });
  EXPECT_TRUE(messages[0]->isGone() && row->isGone());
  EXPECT_EQ(row->chat(), nullptr);
  EXPECT_EQ(main.count<MessageRow>(), 1);
  EXPECT_EQ(main.count<Attachment>(), 1);
  EXPECT_TRUE(inMain<Place>(placeId)) << "the other message holds it";
  store.save([&](SaveContext& save) { save.remove(inMain<Conversation>(conversationId)); });
  EXPECT_EQ(messages[1]->conversation(), nullptr);
  EXPECT_EQ(main.count<Message>({"conversation != nil"}), 0);

  store.save([&](SaveContext& save) {
    auto* person = save.object<Person>(personId);
    auto* message = save.take(messages[1]);
    EXPECT_EQ(message->partners().size(), 1);
    save.remove(person);
    EXPECT_TRUE(message->partners().isEmpty());
    EXPECT_EQ(message->sender(), nullptr);
    message->setPlace(nullptr);
  });
  EXPECT_EQ(main.count<Card>(), 0);
  EXPECT_EQ(main.count<Place>(), 0);
  EXPECT_EQ(messages[1]->sender(), nullptr);
  EXPECT_TRUE(messages[1]->partners().isEmpty());
  EXPECT_TRUE(team->persons().isEmpty() && team->favourites().isEmpty());
  EXPECT_TRUE(team->selected.isEmpty()) << "the hook names who has left";
  ObjectId next = make<Person>();
  EXPECT_GT(next.key(), personId.key()) << "keys are not given out twice";
}

TEST_F(Saves, KeepBothEndsOfARelationshipTrue) {
  store.save([&](SaveContext& save) {
    auto* first = save.create<Message>();
    auto* second = save.create<Message>();
    auto* row = save.create<MessageRow>();
    first->setRow(row);
    EXPECT_EQ(row->chat(), first);
    row->setChat(second);
    EXPECT_EQ(first->row(), nullptr);
    EXPECT_EQ(second->row(), row);

    auto* a = save.create<Team>();
    auto* b = save.create<Team>();
    auto* person = save.create<Person>();
    auto* other = save.create<Person>();
    a->setPersons({person, other});
    EXPECT_EQ(a->persons().size(), 2);
    person->setTeam(b);
    EXPECT_EQ(a->persons(), QList<Person*>{other});
    EXPECT_EQ(b->persons(), QList<Person*>{person});
    b->setPersons({other});
    EXPECT_EQ(person->team(), nullptr);
    EXPECT_TRUE(a->persons().isEmpty());
  });
  auto* row = store.main().first<MessageRow>();
  EXPECT_EQ(row->chat()->row(), row);
}

TEST_F(Saves, RunTheHooksForMergedChangesOnBothEnds) {
  ObjectId a = make<Team>(), b = make<Team>();
  ObjectId id = make<Person>([&](Person* person) { person->setTeam(person->context().object<Team>(a)); });
  auto *from = inMain<Team>(a), *to = inMain<Team>(b);
  auto* person = inMain<Person>(id);
  from->selected = {person};
  ObjectId messageId = make<Message>();
  auto* message = inMain<Message>(messageId);
  SerialQueue worker(QStringLiteral("worker"));
  worker.sync([&] {
    store.save([&](SaveContext& save) {
      save.object<Person>(id)->setTeam(save.object<Team>(b));
      auto* one = save.object<Message>(messageId);
      one->setContent(QStringLiteral("new"));
      one->setState(256 | 128);
      one->setRecvSid(0);
    });
  });
  runMain();
  EXPECT_EQ(person->team(), to);
  EXPECT_EQ(from->memberChanges, 1);
  EXPECT_EQ(to->memberChanges, 1);
  EXPECT_TRUE(from->selected.isEmpty());
  EXPECT_EQ(message->changedKeys, QStringList({"content", "state"}));
  EXPECT_EQ(message->state(), 256) << "the row's own rule runs before the commit";
}

TEST_F(Saves, ThatTheMainThreadDoesntWaitForShowTheirOutcomeAtOnce) {
  const ObjectId id = make<Conversation>([](Conversation* chat) {
    chat->setUnReadNum(3);
    chat->setDraft("old");
  });
  const auto* chat = inMain<Conversation>(id);
  const auto list = store.live<Conversation>({"unReadNum > 0"});
  store.showAndSaveLater({{chat, "unReadNum", 0}, {chat, "draft", StoredValue()}}, [&](SaveContext& save) {
    save.object<Conversation>(id)->setUnReadNum(0);
    save.object<Conversation>(id)->setDraft({});
  });
  EXPECT_EQ(chat->unReadNum(), 0);
  EXPECT_TRUE(chat->draft().isNull());
  // What others save of the row meanwhile shows, and takes nothing back.
  store.save([&](SaveContext& save) { save.object<Conversation>(id)->setContent("hello"); });
  EXPECT_EQ(chat->content(), "hello");
  EXPECT_EQ(chat->unReadNum(), 0);
  ManualClock::settle();
  EXPECT_EQ(list->count(), 0);
  EXPECT_TRUE(chat->draft().isNull());

  bool isTold = false;
  const auto fail = [](SaveContext&) { throw std::runtime_error("the disk is full"); };
  store.showAndSaveLater({{chat, "unReadNum", 7}}, fail, [&](const SaveResult& result) {
    isTold = result.isFailure() && chat->unReadNum() == 0;
  });
  EXPECT_EQ(chat->unReadNum(), 7);
  ManualClock::settle();
  EXPECT_TRUE(isTold);
}

TEST_F(Saves, OfThousandsOfThingsShownAheadHoldNobody) {
  std::vector<ObjectId> ids;
  store.save([&](SaveContext& save) {
    for (int i = 0; i < 4000; ++i) {
      auto* chat = save.create<Conversation>();
      chat->setUnReadNum(1);
      ids.push_back(chat->objectID());
    }
  });
  std::vector<ObjectStore::Shown> shown;
  for (const ObjectId& id : ids) shown.push_back({inMain<Conversation>(id), "unReadNum", 0});
  const NoLongTurn none;
  runOnMain([&] {
    store.showAndSaveLater(shown, [&](SaveContext& save) {
      for (const ObjectId& id : ids) save.object<Conversation>(id)->setUnReadNum(0);
    });
  });
  ManualClock::settle();
  EXPECT_EQ(store.main().count<Conversation>("unReadNum > 0"), 0);
}

TEST_F(Saves, OfAFormerAccountChangeNothingInTheNextStore) {
  quint32 opening = store.opening();
  ObjectId id = make<Person>();
  int late = 0;
  store.saveLater([&](SaveContext& save) { save.create<Person>(); });
  store.close();
  ASSERT_TRUE(store.open(folder.filePath(QStringLiteral("other.sqlite"))));
  make<Person>();
  {
    ObjectStore::OpeningScope scope(opening);
    EXPECT_TRUE(store.save([&](SaveContext&) { ++late; }).isFailure());
    store.read([&](ObjectContext& context) { EXPECT_EQ(context.count<Person>(), 0); });
  }
  store.save([&](SaveContext& save) { EXPECT_EQ(save.object(id), nullptr); });
  EXPECT_EQ(late, 0);
  EXPECT_EQ(store.main().count<Person>(), 1);
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(store.main().count<Person>(), 2) << "what was asked for before the closing is kept";
}

TEST_F(Saves, WaitWhileTheStoreIsClosed) {
  ObjectId id = make<Message>([](Message* message) { message->setUnReadNum(4); });
  ObjectId other = make<Message>();
  auto* held = inMain<Message>(id);
  auto list = store.live<Message>();
  SerialQueue cleaner(QStringLiteral("cleaner")), writer(QStringLiteral("writer"));
  Signal isClosed, isDone;
  cleaner.async([&] {
    EXPECT_TRUE(store.runClosed([&](ClosedStore& closed) {
      isClosed.set();
      closed.remove(closed.rows<Message>("unReadNum = 4"));
    }));
    isDone.set();
  });
  isClosed.wait();
  EXPECT_TRUE(held->isGone());
  EXPECT_EQ(store.main().count<Message>(), 0);
  Signal isSaved;
  store.saveLater([](SaveContext& save) { save.create<Message>(); });
  store.saveLater([&](SaveContext&) { isSaved.set(); });
  store.save([](SaveContext& save) { save.create<Message>(); });
  isDone.wait();
  isSaved.wait();
  runMain();
  EXPECT_EQ(list->count(), 3);
  EXPECT_TRUE(inMain<Message>(other));
  EXPECT_FALSE(inMain<Message>(id));
}

TEST_F(Saves, ChangeManyRowsOfAClosedStoreByTheirConditions) {
  ObjectId kept;
  store.save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    auto* place = save.create<Place>();
    for (int i = 0; i < 4; ++i) {
      Chat* chats[] = {save.create<Conversation>(), save.create<Message>(), save.create<Invitation>()};
      for (Chat* chat : chats) {
        chat->setRecvSid(i);
        chat->setContent("text");
        chat->setPartners({person});
        chat->addFiles(save.create<Attachment>());
        if (i > 0) chat->setPlace(i == 1 ? place : save.create<Place>());
      }
    }
    save.create<Attachment>();
    kept = place->objectID();
  });
  EXPECT_TRUE(store.runClosed([](ClosedStore& closed) {
    const auto rows = closed.rows<Message, Invitation>("recvSid > 1");
    closed.copy<Person>(rows, {}, {{"name", "copy"}, {"personId", 7}});
    closed.copy<Attachment>(closed.rows<Invitation>("recvSid = 3"), {"state"}, {{"type", "copy"}});
    closed.remove(rows);
    closed.removeLost(closed.rows<Attachment>(), "chat");
    closed.set(closed.rows<Conversation>(), {{"content", {}}, {"unReadNum", 3}, {"place", {}}});
    closed.set(closed.rows<Message>("recvSid = 1"), {{"partners", {}}});
    closed.removeUnheld(closed.rows<Place>());
  }));
  ObjectContext& main = store.main();
  EXPECT_EQ(main.count<Chat>(), 8);
  EXPECT_EQ(main.count<Attachment>(), 8 + 2) << "of the chats, of none, and the copy";
  EXPECT_EQ(main.count<Conversation>("content = nil and unReadNum = 3 and place = nil"), 4);
  EXPECT_EQ(main.count<Message>("content = 'text' and unReadNum = 0"), 2);
  EXPECT_EQ(main.count<Person>("name = 'copy' and personId = 7"), 4);
  EXPECT_EQ(main.first<Person>()->joinChats().size(), 7);
  ASSERT_EQ(main.count<Place>(), 1);
  EXPECT_TRUE(main.object(kept));
  // New rows take none of the copies' keys.
  const ObjectId id = make<Person>();
  EXPECT_EQ(main.object<Person>(id)->name(), QString());
  EXPECT_EQ(main.count<Person>(), 6);
}

TEST_F(Saves, KeepNothingWhenTheFileGoesBackInBetween) {
  make<Message>();
  make<Person>();
  Database file;
  ASSERT_TRUE(file.open(path(), false));
  ASSERT_TRUE(
      file.run("CREATE TRIGGER full BEFORE DELETE ON ZCHAT BEGIN SELECT RAISE(ROLLBACK, 'no room'); END"));
  QString error;
  EXPECT_FALSE(store.runClosed(
      [](ClosedStore& closed) {
        closed.remove(closed.rows<Message>());
        closed.remove(closed.rows<Person>());
      },
      &error));
  EXPECT_EQ(error, "no room");
  EXPECT_EQ(store.main().count<Person>(), 1);
  const SaveResult result = store.save([](SaveContext& save) {
    save.remove(save.first<Message>());
    EXPECT_EQ(save.count<Message>(), 1) << "it was written, and taken back";
    save.create<Person>();
  });
  EXPECT_EQ(result.error, "no room");
  reopen();
  EXPECT_EQ(store.main().count<Person>(), 1);
}

TEST_F(Saves, TakeFieldsByName) {
  store.save([&](SaveContext& save) {
    auto* person = save.create<Person>();
    EXPECT_TRUE(person->setValueForKey("personId", QStringLiteral("42")));
    EXPECT_TRUE(person->setValueForKey("card", save.create<Card>()));
    EXPECT_FALSE(person->setValueForKey("unknown", 1));
    EXPECT_EQ(person->valueForKey("personId").integer(), 42);
    EXPECT_EQ(person->card()->person(), person);
  });
}

TEST_F(Saves, KeepTheStoredValueApartFromAnEffectiveOne) {
  store.save([](SaveContext& save) {
    auto* file = save.create<Attachment>();
    file->setState(1);
    file->setChat(save.create<Message>());
    file->setState(4);
  });
  EXPECT_EQ(store.main().first<Attachment>()->storedState(), 1);
  EXPECT_EQ(store.main().first<Attachment>()->state(), 4);
  EXPECT_EQ(store.main().first<Message>()->state(), 4);
}

TEST_F(Saves, GiveDistinctValuesSortedByAnotherField) {
  store.save([&](SaveContext& save) {
    auto *a = save.create<Conversation>(), *b = save.create<Conversation>();
    double time = 0;
    for (auto* chat : {a, b, a, b, b, a}) {
      auto* message = save.create<Message>();
      message->setConversation(chat);
      message->setLogTime(++time);
      message->setRecvSid(time / 2);
    }
  });
  auto& main = store.main();
  auto chats = main.find<Conversation>();
  auto values = main.distinct<Message>("conversation", {}, Sort::descending("logTime"), 100);
  ASSERT_EQ(values.size(), 2);
  EXPECT_EQ(main.object<Conversation>(values[0].id()), chats[0]);
  EXPECT_EQ(main.targets<Message>("conversation", "logTime", {}, 100),
            QList({chats[0]->objectID(), chats[1]->objectID()}));
  EXPECT_EQ(main.targets<Message>("conversation", "logTime", {"logTime < 6"}, 1),
            QList{chats[1]->objectID()});
  EXPECT_EQ(main.distinct<Message>("recvSid", {}, "recvSid").size(), 4);
  EXPECT_EQ(main.distinct<Message>({"recvSid", "conversation"}).size(), 5);
}

// All that have gone read one set of values, from which new objects begin too.
TEST_F(Saves, WhatHasGoneReadsAsEmptyAndNothingOfItShowsInOthers) {
  const auto fill = [&] {
    store.save([](SaveContext& save) {
      auto* message = save.create<Message>();
      EXPECT_TRUE(message->content().isNull() && message->partners().isEmpty() && !message->sender());
      EXPECT_EQ(message->type(), -1);
      message->setContent("机密");
      message->setType(3);
      message->setSender(save.create<Person>());
      message->addPartners(message->sender());
    });
    auto* message = store.main().first<Message>();
    EXPECT_EQ(message->partners(), QList{message->sender()});
    return message;
  };
  auto* deleted = fill();
  store.save([&](SaveContext& save) { save.remove(deleted); });
  EXPECT_TRUE(deleted->partners().isEmpty());
  auto* closed = fill();
  store.close();
  for (auto* message : {deleted, closed}) {
    EXPECT_TRUE(message->isGone() && message->content().isNull());
    EXPECT_TRUE(message->partners().isEmpty() && !message->sender());
    EXPECT_EQ(message->type(), -1);
  }
}
