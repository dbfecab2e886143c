#pragma once

#include "platform/base/localized.h"
#include "platform/objects/object_store.h"
#include "ui_kit/status/hp_progress_hud.h"

// Tells the user when a save that they have asked for has failed, and answers whether it has. Any thread.
inline bool tellOfFailure(const SaveResult& result) {
  if (result.isFailure()) HPProgressHUD::showErrorWithStatus(localized("操作失败！"), 2);
  return result.isFailure();
}
