#pragma once

// The user may want to hear of nothing at night, or at any other time of the day. Main thread.
namespace quiet_hours {

bool areOn();

}  // namespace quiet_hours
