#pragma once

#include "platform/device/photos/photo_asset.h"

#include <functional>
#include <memory>

class MessageSender;

// Makes messages of pictures. A worker writes the picture and its thumbnail into the account's folders, and
// then the sender gets them. Main thread.
namespace outgoing_pictures {

using Sender = std::shared_ptr<MessageSender>;

// From the camera.
void compressAndSend(const Sender& sender, const QImage& image);
// From the doodle board, as large as that has made it. The block hears whether there is a message in the end.
void sendDoodle(const Sender& sender, const QImage& image, std::function<void(bool isSent)> didEnd);
// A picture file, turned clockwise by so many radians. One of a message goes as it is.
void compressAndSend(const Sender& sender, const QString& path, double rotation);
// In their order; `isNormalImage`: as the library has them, which is how a GIF always goes. One that can't be
// read is left out.
void sendAssets(const Sender& sender, const std::vector<PhotoAsset>& assets, bool isNormalImage);
// One of the user's own emoticons.
void sendEmoticon(const Sender& sender, const QString& path, quint32 fileId);

// The program ends: waits until all that is being written has its message.
void finish();

// What sendAssets() does for each. Any thread.
bool writeAsset(const PhotoAsset& asset, bool isNormalImage, const QString& path, const QString& thumbPath);

}  // namespace outgoing_pictures
