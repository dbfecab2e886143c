#pragma once

#include "chat/media/browser/vb_photo_browser.h"
#include "feed/compose/images_display_view.h"
#include "platform/device/photos/image_picker_controller.h"
#include "ui_kit/alerts/tq_alert_view.h"

// The pictures of a post that is being written: how they are chosen, looked at and taken out again. Each is
// written into the account's folder as soon as it is chosen; the files go with this object unless they have
// been handed over.
class DraftPictures : public std::enable_shared_from_this<DraftPictures> {
 public:
  // The screen owns it.
  DraftPictures(ViewController& screen, double width);
  ~DraftPictures() { discard(); }

  const std::shared_ptr<ImagesDisplayView> imagesDisplayView;
  std::function<void()> didChange;

  void addPicFromCamera();
  void addPicFromAlbum();

  // "path|width|height" for each.
  QStringList entries() const;
  // The files are the caller's from now on.
  void handOver() { pictures_.clear(); }
  void discard();

 private:
  struct Picture {
    QString path, thumbPath;
    QSize size;
    QImage thumbnail;  // null when the files could not be written
  };
  struct Source {
    std::function<QImage()> read;  // on a worker
    double quality;
  };

  static void write(const Source& source, Picture& picture);
  bool checkRoom() const;
  void add(const std::vector<Source>& sources);
  void didWrite(const std::vector<Picture>& written);
  void browse(int index);
  void deletePhoto(int index);

  ViewController& screen_;
  std::vector<Picture> pictures_;
  std::weak_ptr<VBPhotoBrowser> photoBrowser_;
  VBPhotoBrowserDelegate browsing_;
  ImagePickerDelegate taking_;
  TQAlertViewDelegate denied_;
};
