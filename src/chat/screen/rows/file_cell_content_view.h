#pragma once

#include "platform/views/tree/view.h"

class FileTranslation;
class ImageView;
class Label;
class QXRProgressView;

// A file in a message: icon, name, type and size, and what became of it. Made for a width of 190.
class FileCellContentView : public View {
 public:
  FileCellContentView();

  // A long name takes two lines.
  static double heightFor(const FileTranslation& file);

  // Called again after every change of the file.
  void setupWithFileTranslation(const FileTranslation& file, bool isMy);

 private:
  std::shared_ptr<Label> makeLabel(double fontSize);

  std::shared_ptr<ImageView> fileImage_;
  std::shared_ptr<Label> fileNameLabel_;
  std::shared_ptr<Label> fileStateLabel_;
  std::shared_ptr<Label> fileTypeAndSizeLabel_;
  std::shared_ptr<QXRProgressView> progressView_;
};
