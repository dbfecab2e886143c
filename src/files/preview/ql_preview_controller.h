#pragma once

#include "files/preview/qxr_preview_item.h"
#include "platform/views/controllers/navigation_controller.h"

// Shows one file over the screen that presents it, until "完成" or Esc.
class QLPreviewController : public NavigationController {
 public:
  static bool canPreviewItem(const qxrPreviewItem& item) {
    return item.kind() != qxrPreviewItem::Kind::kUnknown;
  }
  // `openElsewhere` is what its right button does, and what follows a PDF that can't be shown.
  static std::shared_ptr<QLPreviewController> withItem(const qxrPreviewItem& item,
                                                       const std::function<void()>& openElsewhere);

  bool keyPressed(const QKeyEvent& event) override;
};
