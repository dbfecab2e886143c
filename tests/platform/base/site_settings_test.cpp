#include "platform/base/site_settings.h"

#include "platform/base/files.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

struct SiteSettings : testing::Test {
  SiteSettings() { site_settings::setFile(path); }
  ~SiteSettings() override { site_settings::setFile({}); }
  bool isPrivate() const { return !(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther)); }

  QTemporaryDir folder;
  const QString path = folder.filePath("site.conf");
};

}  // namespace

TEST_F(SiteSettings, TakeValuesAsTheyStandAndCloseTheFileToOthers) {
  files::writeAtomically(
      path, "# off = yes\r\nsalt = a=#;\"b,\\n%1 \r\nnonsense\n on=YES\nhosts = a , 云,\nempty =");
  QFile::setPermissions(path, QFile::ReadOwner | QFile::ReadOther);
  EXPECT_EQ(SiteSetting{"salt"}.text(), "a=#;\"b,\\n%1");
  EXPECT_TRUE(SiteSetting{"on"}.isOn());
  EXPECT_FALSE(SiteSetting{"off"}.isOn());
  EXPECT_EQ(SiteSetting{"hosts"}.list(), (QStringList{"a", "云", ""}));
  EXPECT_EQ((SiteSetting{"empty", "x"}.list()), QStringList());
  EXPECT_EQ((SiteSetting{"missing", "x"}.text()), "x");
  EXPECT_TRUE(isPrivate());
}

TEST_F(SiteSettings, AreWrittenForTheOwnerAndOverriddenForAWhile) {
  ASSERT_TRUE(site_settings::write(path, {{"salt", "盐=1"}}));
  EXPECT_TRUE(isPrivate());
  constexpr SiteSetting kSalt{"salt"};
  {
    const SiteSettingsOverride outer(kSalt, "outer");
    const SiteSettingsOverride inner(kSalt, "");
    EXPECT_EQ(kSalt.text(), "");
  }
  EXPECT_EQ(kSalt.text(), "盐=1");
}
