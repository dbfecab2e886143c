#pragma once

#include "platform/base/operation_queue.h"
#include "platform/device/photos/photo_asset.h"

#include <QCache>

// A picture that is on its way. It is called off when this object ends or gets another one, so a cell that
// keeps it as a member never shows the picture of its former row.
class ThumbnailRequest {
 public:
  ThumbnailRequest() = default;
  ThumbnailRequest(ThumbnailRequest&&) noexcept = default;
  ThumbnailRequest& operator=(ThumbnailRequest&& other) noexcept;
  ~ThumbnailRequest();

  // Lets it run to its end without this object.
  void detach() { operation_.reset(); }

 private:
  friend class Thumbnails;
  std::shared_ptr<Operation> operation_;
};

// Pictures of assets at the size in which they are shown, made by workers; the last used are kept. Main
// thread.
class Thumbnails {
 public:
  using Completion = std::function<void(const QImage&)>;
  static constexpr qsizetype kMostBytes = 48 << 20;

  static Thumbnails& shared();

  // As PhotoAsset::picture() gives it, null included; the limit is in pixels. The completion runs once:
  // inside this call when the picture was kept, else later on the main queue.
  [[nodiscard]] ThumbnailRequest request(const PhotoAsset& asset, const QSizeF& limit,
                                         Qt::AspectRatioMode mode, Completion completion);
  qsizetype keptBytes() const { return kept_.totalCost(); }

 private:
  Thumbnails() = default;

  OperationQueue workers_{"thumbnails", 3};
  QCache<QString, QImage> kept_{kMostBytes};
};
