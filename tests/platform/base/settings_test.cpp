#include "platform/base/files.h"
#include "platform/base/keychain.h"
#include "platform/base/main_queue.h"
#include "platform/base/manual_clock.h"
#include "platform/base/property_list.h"
#include "platform/base/user_defaults.h"

#include <gtest/gtest.h>

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>
#include <QDateTime>
#include <QTemporaryDir>

TEST(PropertyList, GivesBackWhatWasWritten) {
  const QVariantMap written{
      {"名字", "张三 😀"},
      {"", "no key"},
      {"empty", ""},
      {"yes", true},
      {"no", false},
      {"negative", qlonglong(-7)},
      {"large", qlonglong(9007199254740993)},
      {"time", 1709647629.456789},
      {"date", QDateTime::fromMSecsSinceEpoch(1709647629456)},
      {"early", QDateTime::fromMSecsSinceEpoch(-1500)},
      {"bytes", QByteArray("\0\x01\xff", 3)},
      {"none", QByteArray("")},
      {"list", QVariantList{"a", QVariantMap{{"b", 0.5}}, QVariantList()}},
  };
  const std::optional<QVariant> read = property_list::decode(property_list::encode(written));
  ASSERT_TRUE(read);
  const QVariantMap map = read->toMap();
  EXPECT_EQ(map.keys(), written.keys());
  for (const QString& key : written.keys()) EXPECT_EQ(map[key], written[key]) << qPrintable(key);
  EXPECT_EQ(property_list::decode(property_list::encode(~0ull))->toULongLong(), ~0ull);
}

TEST(PropertyList, AnswersNothingForDamagedBytes) {
  const QByteArray whole = property_list::encode(QVariantMap{{"a", QVariantList{1, 2, "three"}}});
  EXPECT_FALSE(property_list::decode({}));
  EXPECT_FALSE(property_list::decode("no property list at all"));
  EXPECT_FALSE(property_list::decode(whole.left(whole.size() / 2)));
}

TEST(UserDefaults, TellAbsentFromNo) {
  QTemporaryDir folder;
  const QString path = folder.filePath("defaults.plist");
  {
    UserDefaults defaults(path);
    EXPECT_FALSE(defaults.flag("sound"));
    EXPECT_TRUE(defaults.flag("sound", true));
    defaults.set("sound", false);
    defaults.set("name", "");
    defaults.set("gone", 1);
    defaults.remove("gone");
    EXPECT_TRUE(defaults.synchronize());
  }
  const UserDefaults defaults(path);
  EXPECT_FALSE(defaults.flag("sound", true));
  EXPECT_FALSE(defaults.text("name").isNull());
  EXPECT_TRUE(defaults.text("other").isNull());
  EXPECT_FALSE(defaults.has("gone"));
}

TEST(UserDefaults, ReachTheDiskWithoutBeingAsked) {
  QTemporaryDir folder;
  const QString path = folder.filePath("defaults.plist");
  UserDefaults defaults(path);
  for (int i = 0; i < 100; ++i) defaults.set("number", i);
  ManualClock::settle();
  EXPECT_EQ(UserDefaults(path).value("number").toInt(), 99);
}

// A process that does nothing but write is killed again and again: the file is whole each time, and nothing
// that synchronize() had answered for is lost.
TEST(UserDefaults, StayWholeWhenTheProcessIsKilledWhileWriting) {
  QTemporaryDir folder;
  const QString path = folder.filePath("defaults.plist");
  int last = 0;
  for (int round = 0; round < 25; ++round) {
    int pipes[2];
    ASSERT_EQ(::pipe(pipes), 0);
    const pid_t child = ::fork();
    if (child == 0) {
      for (int i = last + 1;; ++i) {
        const QVariantMap values{{"number", i}, {"filling", QString::number(i).repeated(20000)}};
        if (!property_list::writeFile(path, values) || ::write(pipes[1], &i, sizeof i) < 0) ::_exit(1);
      }
    }
    ::close(pipes[1]);
    int written = 0;
    ASSERT_EQ(::read(pipes[0], &written, sizeof written), ssize_t(sizeof written));
    ::usleep(useconds_t(round * 137));
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    while (::read(pipes[0], &written, sizeof written) > 0) continue;
    ::close(pipes[0]);

    const UserDefaults defaults(path);
    last = defaults.value("number").toInt();
    ASSERT_GE(last, written);
    ASSERT_LE(last, written + 1);
    ASSERT_EQ(defaults.text("filling"), QString::number(last).repeated(20000));
  }
}

namespace {

// A secret service whose answers wait for the test.
struct Vault {
  SecretStore::Result result = SecretStore::Result::kEmpty;
  QByteArray data;
  int writes = 0;
  std::function<void()> answerRead;
};

class VaultStore final : public SecretStore {
 public:
  explicit VaultStore(Vault& vault) : vault_(vault) {}
  void read(std::function<void(Result, const QByteArray&)> answer) override {
    vault_.answerRead = [this, answer] { answer(vault_.result, vault_.data); };
  }
  void write(const QByteArray& data, std::function<void(bool)> answer) override {
    ++vault_.writes;
    vault_.data = data;
    vault_.result = Result::kFound;
    runOnMain([answer] { answer(true); });
  }

 private:
  Vault& vault_;
};

}  // namespace

TEST(Keychain, AnswersFromMemoryAndKeepsWhatWasSetBeforeTheStoredEntriesCame) {
  Vault vault;
  {
    Keychain keychain(std::make_unique<VaultStore>(vault));
    keychain.load();
    vault.answerRead();
    keychain.setText("service", "old", "1");
    keychain.setText("service", "removed", "2");
    keychain.setText("service", "changed", "3");
    MainQueue::shared().runPending();
  }
  Keychain keychain(std::make_unique<VaultStore>(vault));
  const int writes = vault.writes;
  keychain.load();
  bool isLoaded = false;
  keychain.whenLoaded([&] { isLoaded = true; });
  EXPECT_TRUE(keychain.text("service", "old").isNull());
  keychain.remove("service", "removed");
  keychain.setText("service", "changed", "4");
  MainQueue::shared().runPending();
  EXPECT_FALSE(isLoaded);
  EXPECT_FALSE(keychain.knowsAll());
  EXPECT_EQ(vault.writes, writes) << "nothing is written before the stored entries are known";
  vault.answerRead();
  MainQueue::shared().runPending();
  EXPECT_TRUE(isLoaded);
  EXPECT_TRUE(keychain.knowsAll());
  EXPECT_EQ(keychain.text("service", "old"), "1");
  EXPECT_TRUE(keychain.text("service", "removed").isNull());
  EXPECT_EQ(keychain.text("service", "changed"), "4");

  Keychain later(std::make_unique<VaultStore>(vault));
  later.load();
  vault.answerRead();
  EXPECT_EQ(later.text("service", "changed"), "4");
  EXPECT_TRUE(later.text("service", "removed").isNull());
}

TEST(Keychain, WritesOnlyWhatChangesTheStoredEntries) {
  Vault vault;
  for (const char* run : {"first", "second"}) {
    SCOPED_TRACE(run);
    const int before = vault.writes;
    Keychain keychain(std::make_unique<VaultStore>(vault));
    keychain.load();
    keychain.remove("service", "pattern");
    vault.answerRead();
    MainQueue::shared().runPending();
    keychain.remove("service", "pattern");
    MainQueue::shared().runPending();
    EXPECT_EQ(vault.writes, before);
    for (int signIn = 0; signIn < 2; ++signIn) {
      keychain.setText("service", "password", "1");
      MainQueue::shared().runPending();
    }
    EXPECT_EQ(vault.writes, 1);
  }
}

TEST(Keychain, NeverWritesOverEntriesThatItCouldNotRead) {
  Vault vault{SecretStore::Result::kFailed, "locked"};
  Keychain keychain(std::make_unique<VaultStore>(vault));
  keychain.load();
  vault.answerRead();
  EXPECT_FALSE(keychain.knowsAll());
  keychain.setText("service", "key", "text");
  MainQueue::shared().runPending();
  EXPECT_EQ(keychain.text("service", "key"), "text");
  EXPECT_EQ(vault.data, "locked");
}
