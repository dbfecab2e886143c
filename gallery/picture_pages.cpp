// The screens for pictures, on the user's own photo library.
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/doodle/tuya_view_controller.h"
#include "chat/media/pickers/assets/zt_asset_picker_controller.h"
#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "gallery_page.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/controls/button.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

// Its thumbnails are the newest pictures at first, later what a picker has handed over. A tap opens them.
class Pictures final : public ViewController {
 public:
  void viewDidLoad() override {
    setTitle("Photos");
    view()->setBackgroundColor(Qt::white);
    addButton("Asset picker", [this] { pickAssets(); });
    addButton("Multi-photo picker: choose", [this] { pickMany(KPImagePickerController::kPickAndDone); });
    addButton("Multi-photo picker: send", [this] { pickMany(KPImagePickerController::kPreviewAndSend); });
    addButton("Quick send", [this] { sendNewest(); });
    addButton("Doodle", [this] { doodle(); });

    photos_.numberOfPhotosInPhotoBrowser = [this](VBPhotoBrowser&) { return int(assets_.size()); };
    photos_.photoAtIndex = [this](VBPhotoBrowser&, int index) {
      const auto photo = VBPhoto::photoWithFilePath(assets_[index].path);
      photo->isLongPressedSupported = true;
      photo->caption = assets_[index].title();
      return photo;
    };
    photos_.rectInWindowWithIndex = [this](VBPhotoBrowser&, bool, int index) {
      return thumbnails_[index]->convert(thumbnails_[index]->bounds(), nullptr);
    };
    for (const PhotoAlbum& album : PhotoLibrary::shared().albums()) {
      if (album.type == PhotoAlbum::kSavedPhotos) showAssets(album.assets);
    }
  }

 private:
  void addButton(const QString& title, const std::function<void()>& action) {
    const double y = 8 + 40 * double(view()->subviews().size());
    const auto button = std::make_shared<Button>(QRectF(0, y, 320, 40), Button::Kind::kSystem);
    button->setTitle(title);
    button->addAction(ControlEvent::kTouchUpInside, [action](Control&) { action(); });
    view()->addSubview(button);
  }

  void showAssets(const std::vector<PhotoAsset>& assets) {
    assets_.assign(assets.begin(), assets.begin() + std::min<long>(std::ssize(assets), 12));
    for (const auto& old : std::exchange(thumbnails_, {})) old->removeFromSuperview();
    for (int i = 0; i < int(assets_.size()); ++i) {
      const auto place = std::make_shared<Control>(QRect(4 + i % 4 * 79, 230 + i / 4 * 79, 75, 75));
      const auto picture = std::make_shared<AssetView>(place->bounds());
      picture->setAsset(assets_[i]);
      place->addSubview(picture);
      place->addAction(ControlEvent::kTouchUpInside, [this, i](Control&) {
        addChildViewController(VBPhotoBrowser::showWithDelegate(delegateOf(this, &Pictures::photos_), i));
      });
      view()->addSubview(thumbnails_.emplace_back(place));
    }
  }

  void pickAssets() {
    picks_.didFinishPickingAssets = [this](ZT_AssetPickerController&,
                                           const std::vector<ZT_AssetModel>& models) {
      std::vector<PhotoAsset> assets;
      for (const ZT_AssetModel& model : models) assets.push_back(model.asset);
      showAssets(assets);
    };
    presentViewController(
        NavigationController::withRoot(ZT_AssetPickerController::withOptions(
            {.maxAssetsCount = 9, .videoPickable = true}, delegateOf(this, &Pictures::picks_))),
        true);
  }

  void pickMany(KPImagePickerController::PickMode mode) {
    const auto finished = [this](const std::vector<PhotoAsset>& assets, bool) {
      showAssets(assets);
      dismissViewControllerAnimated(true);
    };
    const auto picker = KPImagePickerController::withBlocks(
        [this](auto) { dismissViewControllerAnimated(true); }, finished, 9);
    picker->pickMode = mode;
    presentViewController(picker, true);
  }

  void sendNewest() {
    const auto albums = PhotoLibrary::shared().albums();
    if (albums.empty() || albums.front().assets.empty())
      return HPProgressHUD::showErrorWithStatus("No picture");
    const PhotoAsset newest = albums.front().assets.front();
    const auto preview = KPIPCPhotoBrowser::withPhotos(
        {std::make_shared<KPIPCPhoto>(std::make_shared<KPIPCGridItem>(newest))});
    preview->broswerType = KPIPCPhotoBrowser::kQuickSend;
    preview->canSendNormalImageBlock = [](bool) { return true; };
    preview->canSendHandleBlock = [this, newest](KPIPCPhotoBrowser&) {
      showAssets({newest});
      dismissViewControllerAnimated(true);
      return true;
    };
    presentViewController(preview, true);
  }

  void doodle() {
    doodles_.sendImage = [this](TuyaViewController&, const QImage& image) {
      runAfter(0.4, [self = ref(this), image] {
        auto* stack = self->navigationController();
        if (stack)
          stack->pushViewController(VBPhotoBrowser::withPhotos({VBPhoto::photoWithImage(image)}), true);
      });
    };
    const auto board = TuyaViewController::sharedController();
    board->delegate = delegateOf(this, &Pictures::doodles_);
    navigationController()->pushViewController(board, true);
  }

  std::vector<PhotoAsset> assets_;
  std::vector<std::shared_ptr<View>> thumbnails_;
  VBPhotoBrowserDelegate photos_;
  ZT_AssetPickerControllerDelegate picks_;
  pTuyaViewControllerDelegate doodles_;
};

const GalleryPage pictures{"Photos", GalleryPage::Make([] { return std::make_shared<Pictures>(); })};

}  // namespace
