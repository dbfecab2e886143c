#pragma once

#include "platform/device/photos/photo_asset.h"

#include <functional>
#include <memory>

struct KPIPCGridItem;

struct KPIPCGridItemDelegate {
  std::function<void(const std::shared_ptr<KPIPCGridItem>&)> didChangeSelectionState;
  std::function<bool(const KPIPCGridItem&)> canSelect;  // one more
  std::function<void(const KPIPCGridItem&)> preview;
};

// A photo of the multi-photo picker, and whether it is chosen. Main thread.
struct KPIPCGridItem : std::enable_shared_from_this<KPIPCGridItem> {
  using Ptr = std::shared_ptr<KPIPCGridItem>;
  explicit KPIPCGridItem(PhotoAsset asset, std::weak_ptr<KPIPCGridItemDelegate> delegate = {})
      : asset(std::move(asset)), delegate(std::move(delegate)) {}

  PhotoAsset asset;
  const std::weak_ptr<KPIPCGridItemDelegate> delegate;  // none for a photo that is previewed alone
  bool selected = false;

  // Chooses it or takes it back, and tells the delegate. False when that allows no more.
  bool toggle();
  // Whether it is too large to be sent as it is; the user is then told so.
  bool isOverLimitAndNotice() const;
  static void noticeLimit(int most);
};
