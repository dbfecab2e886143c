#include "platform/base/site_settings.h"

#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/log.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

struct SiteSettings : testing::Test {
  SiteSettings() { site_settings::setFile(path); }
  ~SiteSettings() override { site_settings::setFile({}); }
  static bool isPrivate(const QString& file) {
    return !(QFile::permissions(file) & (QFile::ReadGroup | QFile::ReadOther));
  }

  QTemporaryDir folder;
  const QString path = folder.filePath("site.conf");
};

}  // namespace

TEST_F(SiteSettings, TakeValuesAsTheyStand) {
  files::writeAtomically(
      path, "# off = yes\r\nsalt = a=#;\"b,\\n%1 \r\nnonsense\n on=YES\nhosts = a , 云,\nempty =");
  EXPECT_EQ(SiteSetting{"salt"}.text(), "a=#;\"b,\\n%1");
  EXPECT_TRUE(SiteSetting{"on"}.isOn());
  EXPECT_FALSE(SiteSetting{"off"}.isOn());
  EXPECT_EQ(SiteSetting{"hosts"}.list(), (QStringList{"a", "云", ""}));
  EXPECT_EQ((SiteSetting{"empty", "x"}.list()), QStringList());
  EXPECT_EQ((SiteSetting{"missing", "x"}.text()), "x");
}

TEST_F(SiteSettings, AreClosedToOthersInTheHomeButNotWhereManyClientsReadThem) {
  const QString own = folders::conf() + "/site.conf";
  for (const QString& file : {path, own}) {
    files::writeAtomically(file, "on = yes");
    QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadOther);
  }
  EXPECT_TRUE(SiteSetting{"on"}.isOn());
  EXPECT_FALSE(isPrivate(path));
  site_settings::setFile({});
  EXPECT_TRUE(SiteSetting{"on"}.isOn());
  EXPECT_TRUE(isPrivate(own));
  QFile::remove(own);
}

// Or whoever has handed out a file that its users may not open would look for the fault in the network.
TEST_F(SiteSettings, ThatCannotBeReadAreNamedInTheLog) {
  struct Notes : LogWriter {
    void write(const LogEntry& entry) override { text += entry.message; }
    QString text;
  };
  const auto notes = std::make_shared<Notes>();
  setLogWriter(notes);
  EXPECT_EQ((SiteSetting{"on", "x"}.text()), "x");
  EXPECT_EQ(notes->text, "") << "there need be none";
  site_settings::setFile(folder.path());  // no file, which stops root, too
  EXPECT_EQ((SiteSetting{"on", "x"}.text()), "x");
  setLogWriter(nullptr);
  EXPECT_TRUE(notes->text.contains(folder.path()));
}

TEST_F(SiteSettings, AreWrittenForTheOwnerAndOverriddenForAWhile) {
  ASSERT_TRUE(site_settings::write(path, {{"salt", "盐=1"}}));
  EXPECT_TRUE(isPrivate(path));
  constexpr SiteSetting kSalt{"salt"};
  {
    const SiteSettingsOverride outer(kSalt, "outer");
    const SiteSettingsOverride inner(kSalt, "");
    EXPECT_EQ(kSalt.text(), "");
  }
  EXPECT_EQ(kSalt.text(), "盐=1");
}
