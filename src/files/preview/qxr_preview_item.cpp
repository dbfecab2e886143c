#include "files/preview/qxr_preview_item.h"

#include "files/preview/text_decoding.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/picture_reader.h"
#include "platform/device/photos/photo_asset.h"
#include "transfer/file_places.h"

#include <QDir>

QString qxrPreviewItem::previewItemTitle() const {
  const QFileInfo file(file_places::shownName(path_));
  return file.completeBaseName().isEmpty() ? file.fileName() : file.completeBaseName();
}

qxrPreviewItem::Kind qxrPreviewItem::kind() const {
  constexpr qint64 kLongestText = 128 << 20;  // it is held in memory
  // No other program is given a script, since the desktop might run it.
  static const QStringList texts{"txt",  "log", "csv", "md", "json", "xml", "ini",
                                 "conf", "js",  "lua", "pl", "py",   "rb",  "sh"};
  const QFileInfo file(path_);
  if (!file.isFile()) return Kind::kUnknown;
  const QString ending = file.suffix().toLower();
  if (texts.contains(ending)) return file.size() <= kLongestText ? Kind::kText : Kind::kUnknown;
  if (ending == "pdf") return Kind::kPages;
  // The player knows more than there is to pick from.
  static const QStringList others{"aac", "aiff", "amr", "asf",  "caf", "flac", "m2ts", "m4b", "mka", "mp2",
                                  "mts", "oga",  "ogg", "opus", "qt",  "rm",   "rmvb", "vob", "wma"};
  if (others.contains(ending)) return Kind::kSoundOrFilm;
  const MediaType type = PhotoAsset::typeOfFile(path_);
  if (type == MediaType::kUnknown) return Kind::kUnknown;
  if (type != MediaType::kPicture) return Kind::kSoundOrFilm;
  const int pages = PictureReader(path_).pageCount();
  if (pages == 0) return Kind::kUnknown;
  return pages == 1 ? Kind::kPicture : Kind::kPages;
}

QString qxrPreviewItem::previewItemURL() {
  if (!isTxt()) return path_;
  if (!tempURL_.isEmpty()) return tempURL_;
  const auto bytes = files::read(path_);
  auto text = bytes ? text_decoding::decode(*bytes) : std::nullopt;
  if (!text) return path_;
  text->prepend(QChar::ByteOrderMark);
  const QString copy = QDir(folders::temporary()).filePath(QFileInfo(path_).fileName());
  const auto units = QByteArray::fromRawData(reinterpret_cast<const char*>(text->utf16()), text->size() * 2);
  return files::writeAtomically(copy, units) ? tempURL_ = copy : path_;
}
