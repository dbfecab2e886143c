#include "platform/device/position/position.h"

#include "platform/base/manual_clock.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

TEST(Position, IsWhatTheSiteSaysWhenThatIsOne) {
  const SiteSettingsOverride address(kPositionAddress, "CN, 中国, , 杭州市");
  const std::pair<QString, QString> cases[] = {{"120.5, -30", "120.5 -30 杭州市"},
                                               {"", "none"},
                                               {"120", "none"},
                                               {"30, 120", "none"},
                                               {"nan, 0", "none"}};
  for (const auto& [setting, expected] : cases) {
    const SiteSettingsOverride site(kPosition, setting);
    QString got;
    position::locate([&](const std::optional<Position>& at) {
      got =
          at ? QString("%1 %2 %3").arg(at->longitude).arg(at->latitude).arg(at->placemark->locality) : "none";
    });
    ManualClock::settle();
    EXPECT_EQ(got, expected);
    EXPECT_EQ(position::isEnabled(), !setting.isEmpty());
  }
}
