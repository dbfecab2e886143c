#include "platform/device/photos/thumbnails.h"

#include "platform/base/main_queue.h"

namespace {

class Decoding final : public Operation, public std::enable_shared_from_this<Decoding> {
 public:
  std::function<QImage()> decode;
  std::function<void(const QImage&, bool isWanted)> done;  // on the main queue

 private:
  void run() override {
    runOnMain([self = shared_from_this(), picture = decode()] {
      std::exchange(self->done, {})(picture, !self->isCancelled());
    });
  }
};

}  // namespace

ThumbnailRequest& ThumbnailRequest::operator=(ThumbnailRequest&& other) noexcept {
  if (operation_) operation_->cancel();
  operation_ = std::move(other.operation_);
  return *this;
}

ThumbnailRequest::~ThumbnailRequest() {
  if (operation_) operation_->cancel();
}

Thumbnails& Thumbnails::shared() {
  static auto* const thumbnails = new Thumbnails();
  return *thumbnails;
}

ThumbnailRequest Thumbnails::request(const PhotoAsset& asset, const QSizeF& limit, Qt::AspectRatioMode mode,
                                     Completion completion) {
  const QString key = QString::asprintf("%f %lld %f %f %d ", asset.creationDate, asset.byteSize,
                                        limit.width(), limit.height(), mode) +
                      asset.path;
  if (const QImage* kept = kept_.object(key)) {
    completion(QImage(*kept));
    return {};
  }
  const auto decoding = std::make_shared<Decoding>();
  decoding->decode = [asset, limit, mode] { return asset.picture(limit, mode); };
  decoding->done = [this, key, completion = std::move(completion)](const QImage& picture, bool isWanted) {
    if (!picture.isNull()) kept_.insert(key, new QImage(picture), picture.sizeInBytes());
    if (isWanted) completion(picture);
  };
  workers_.add(decoding);
  ThumbnailRequest request;
  request.operation_ = decoding;
  return request;
}
