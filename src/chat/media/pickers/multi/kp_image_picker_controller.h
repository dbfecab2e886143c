#pragma once

#include "platform/device/photos/photo_asset.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"

#include <optional>

class KPImagePickerController;

enum class PhotoLibraryError { kDeniedByUser = -3311, kDeniedForAll = -3312 };

struct KPImagePickerControllerDelegate {
  std::function<int(const KPImagePickerController&)> numberOfItemsPerRow;  // else 4
  std::function<void(KPImagePickerController&, const std::vector<PhotoAsset>&)> didFinishPickingMediaWithInfo;
  std::function<void(KPImagePickerController&, std::optional<PhotoLibraryError>)> didFail;
};

// Lets the user choose several photos of one album. The caller presents it, and dismisses it in both blocks;
// after an error the user can still cancel. Main thread.
//
//   presentViewController(KPImagePickerController::withBlocks(failed, finished, 9 - count), true);
class KPImagePickerController : public NavigationController {
 public:
  using Failure = std::function<void(std::optional<PhotoLibraryError>)>;  // none: the user has cancelled
  // In the order in which they were chosen.
  using Success = std::function<void(const std::vector<PhotoAsset>& assets, bool isSendNormalImage)>;
  static std::shared_ptr<KPImagePickerController> withBlocks(Failure failure, Success success, int limit = 0);

  enum PickMode {
    kPickAndDone = 0,     // a tap chooses, the title counts
    kPreviewAndSend = 1,  // the corner chooses, elsewhere a tap previews; a bar sends
  };
  PickMode pickMode = kPickAndDone;
  int maximumNumberOfPhotosToBeSelected = 0;  // 0: any number
  bool shouldShowSavedPhotosOnTop = true;
  bool isSendNormalImage = false;
  std::weak_ptr<KPImagePickerControllerDelegate> pickerDelegate;
  void setShouldChangeStatusBarStyle(bool changes);

  // For its screens.
  void didFinishPickingAssets(const std::vector<PhotoAsset>& assets);
  void didCancelPickingAssets() { didFail(std::nullopt); }
  void didFail(std::optional<PhotoLibraryError> error);
  int numberOfItemsPerRow() const;
  QRectF itemRect() const;  // of a row's first thumbnail; its corner is the gap between them

  void viewDidDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  bool end();

  Failure didFailBlock_;
  Success didFinishBlock_;
  std::optional<StatusBar::Style> savedStyle_;  // while it has changed that
  bool hasEnded_ = false;
};
