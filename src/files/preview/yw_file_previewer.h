#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/lifetime.h"

class ViewController;

// Opens a file of this machine: in the preview where that can show it, else with another program. A preview
// closes when the user turns away. Main thread.
class YWFilePreviewer {
 public:
  static YWFilePreviewer& previewer();

  // The preview that was presented; null when there is none for such a file.
  std::shared_ptr<ViewController> previewFile(const QString& path, ViewController& fromController);

 private:
  YWFilePreviewer();

  void offerOtherPrograms(const QString& path);

  std::weak_ptr<ViewController> showVc_;
  Observation background_;
  Lifetime question_;
};
