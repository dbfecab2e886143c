#pragma once

#include <optional>
#include <QString>

// Why a file has not come from the web.
struct WebFileError {
  // Or the status of the answer, from 400 on.
  enum Code {
    kUnknown = -1,
    kTimedOut = -1001,
    kUnsupportedUrl = -1002,
    kCannotFindHost = -1003,
    kCannotConnect = -1004,
    kConnectionLost = -1005,
    kNoNetwork = -1009,
    kFileDoesNotExist = -1100,
    kTooLarge = -1103,
    kUntrustedServer = -1202,
  };

  int code = kUnknown;
  QString description;
};
