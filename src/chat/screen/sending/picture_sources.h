#pragma once

#include "chat/media/doodle/tuya_view_controller.h"
#include "chat/media/pickers/assets/zt_asset_picker_controller.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "platform/base/timer.h"

class LatestPhotoTipView;

// Where the pictures come from that a chat sends: album, camera, doodle board, and the tip with the photo
// that was just taken. The screen owns this. Main thread.
class PictureSources : public std::enable_shared_from_this<PictureSources> {
 public:
  PictureSources(ViewController& screen, outgoing_pictures::Sender sender);

  void pickAnImageFromLibrary();
  void takeAnImage();
  // On that picture; without one as the board was left.
  void openDoodleBoard(const QImage& picture = {});
  void doodleOn(const QString& path);
  // Offers the library's newest photo when it is a few seconds old, each one once, above this bar.
  void checkLatestAssetAndShow(const std::shared_ptr<View>& bar);
  void removeTipView();

 private:
  void showAssetPickerController();
  void showTipView(const QImage& thumbnail, double bottom);
  void previewLatestAsset();

  ViewController& screen_;
  const outgoing_pictures::Sender sender_;
  ZT_AssetPickerControllerDelegate picked_;
  pTuyaViewControllerDelegate doodled_;
  PhotoAsset latestAsset_;
  std::shared_ptr<LatestPhotoTipView> tipView_;
  Timer tipTime_;
};
