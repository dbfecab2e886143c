#pragma once

#include "chat/media/browser/vb_photo_browser.h"
#include "files/folder/file_list_screen.h"
#include "platform/device/lifetime.h"
#include "platform/views/lists/grid_view.h"

class CWCollectionViewCell;

// The pictures of the user's folder, or the user's own emoticons, as a grid with the newest first.
class ThumbnailsController : public FileListScreen {
 public:
  enum Type { kPictures = 0, kEmoticons = 1 };

  explicit ThumbnailsController(Type type);

  void viewWillAppear(bool animated) override;

 protected:
  std::shared_ptr<View> makeList(const QRectF& frame) override;
  QString folder() const override;
  void listAnew() override { initAllThumbs(); }
  int count() const override { return int(itemArray_.size()); }
  int chosenCount() const override;
  void chooseAll(bool isChosen) override;
  void editingDidChange() override {}
  std::function<bool()> deletionOfChosen() const override;
  void didDelete() override;
  void add() override;

 private:
  struct ThumbObject {
    QString filePath;
    QString thumbPath;  // goes when the file does; only emoticons own theirs
    bool selected = false;
  };

  static Look lookOf(Type type);
  std::vector<ThumbObject> getAllthumb() const;
  void initAllThumbs();
  void showItems();
  void fill(CWCollectionViewCell& cell, int index) const;
  void didTapItem(int index);
  void answerBrowser();
  // Where that picture of the browser stands by now; null when it is out of sight or gone.
  std::shared_ptr<CWCollectionViewCell> cellOfBrowsed(int index) const;
  void finishPickAnImage(const QImage& picture, const QString& path);

  const Type type_;
  std::vector<ThumbObject> itemArray_;
  QStringList browsed_;  // the files as they were when the browser opened
  std::shared_ptr<GridView> grid_;
  GridDataSource items_;
  GridDelegate itemEvents_;
  VBPhotoBrowserDelegate photos_;
  Lifetime lifetime_;
};
