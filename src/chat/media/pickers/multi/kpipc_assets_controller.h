#pragma once

#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "platform/views/lists/table_view.h"

class KPImagePickerController;

// The photos of one album, oldest first, as they were when it was opened; it begins at the newest.
class KPIPCAssetsController : public ViewController {
 public:
  KPIPCAssetsController(std::weak_ptr<KPImagePickerController> picker,
                        std::shared_ptr<const PhotoAlbum> album);

  const std::vector<KPIPCGridItem::Ptr>& selectedItems() const { return selectedItems_; }  // as chosen
  const std::shared_ptr<TableView>& tableView() const { return tableView_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  int count() const { return int(assetsGroup_->assets.size()); }
  const PhotoAsset& assetAt(int position) const { return assetsGroup_->assets[count() - 1 - position]; }
  KPIPCGridItem::Ptr itemAt(int position);
  void makeTable(const KPImagePickerController& picker, const QRectF& frame);
  void makeBottomBar();
  void changeSelectionInformation();
  // Without items, the whole album.
  void showPreviewBroswerAtIndex(int position, std::vector<KPIPCGridItem::Ptr> items = {});
  bool sendFromPreview(KPIPCPhotoBrowser& browser);
  bool setSendsNormalImage(bool wanted);
  void doneAction();
  void didChangeLibrary();

  const std::weak_ptr<KPImagePickerController> picker_;
  std::shared_ptr<const PhotoAlbum> assetsGroup_;
  std::map<int, KPIPCGridItem::Ptr> items_;  // by position; made when first shown
  std::vector<KPIPCGridItem::Ptr> selectedItems_;
  std::vector<KPIPCGridItem::Ptr> previewed_;

  TableDataSource rows_;
  KPIPCGridItemDelegate itemEvents_;
  KPIPCPhotoBrowserDelegate preview_;
  std::shared_ptr<TableView> tableView_;
  std::shared_ptr<Button> previewButton_;
  std::shared_ptr<KPIPCSendView> sendView_;
  Observation changes_, background_;
};
