#pragma once

#include <QDateTime>

// The one clock of the program: date, time of day, timers, time-outs and animations all read it, so a test
// that installs a ManualClock moves all of them together. Any thread may read it.
class Clock {
 public:
  virtual ~Clock() = default;

  // The clock in force: the system's, unless a test has installed another one.
  static Clock& shared();

  // Seconds since 1970, UTC. It may jump when the user sets the time.
  virtual double since1970() const = 0;
  // Seconds since some fixed moment; never goes back. Intervals are measured with it.
  virtual double uptime() const = 0;

  QDateTime now() const;

 protected:
  // Installs a clock (null: the system's again). Only ManualClock does that, before any timer runs.
  static void install(Clock* clock);
};

// The store counts its times from 2001, the wire from 1970.
inline constexpr double kSecondsFrom1970To2001 = 978307200;
