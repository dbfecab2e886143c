#pragma once

#include <QLatin1StringView>

// The sessions that a client keeps. A record carries the name of its session, because some layouts depend on
// it.
inline constexpr QLatin1StringView kWServerContext("kWServerContext");      // messages, the main one
inline constexpr QLatin1StringView kAppServerContext("kAppServerContext");  // feed and announcements
inline constexpr QLatin1StringView kMServerContext("kMServerContext");      // mail notices
inline constexpr QLatin1StringView kPXWServerContext("kPXWServerContext");  // a second server for messages
