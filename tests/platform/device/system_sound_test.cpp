#include "platform/device/system_sound.h"

#include "platform/base/log.h"
#include "platform/base/manual_clock.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <QStringList>

// The module that plays stands beside the program and is looked for with the first sound.
TEST(SystemSound, FindsWhatPlaysIt) {
  struct Notes : LogWriter {
    void write(const LogEntry& entry) override { lines.append(entry.message); }
    QStringList lines;
  };
  const auto notes = std::make_shared<Notes>();
  setLogWriter(notes);
  ManualClock clock;
  system_sound::play("msg");
  ManualClock::settle();
  setLogWriter(nullptr);
  EXPECT_EQ(notes->lines, QStringList());
}
