#pragma once

#include <QString>

// A file that is to be previewed. One thread at a time.
class qxrPreviewItem {
 public:
  enum class Kind { kUnknown, kText, kPicture, kPages, kSoundOrFilm };

  explicit qxrPreviewItem(QString path) : path_(std::move(path)) {}

  const QString& path() const { return path_; }
  QString previewItemTitle() const;
  bool isTxt() const { return path_.endsWith(".txt", Qt::CaseInsensitive); }
  Kind kind() const;

  // The file to load: of a ".txt" a copy in UTF-16, which the first call writes, so that is a worker's.
  QString previewItemURL();

 private:
  const QString path_;
  QString tempURL_;
};
