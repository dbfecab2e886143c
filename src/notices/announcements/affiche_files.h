#pragma once

#include "transfer/attach_download_operation_delegate.h"

#include <memory>
#include <QList>

class Affiche;

// What pictures and attachments of an announcement have in common.
namespace affiche_files {

// In the order in which the server has named them.
QList<FileTranslation*> ofType(const Affiche& affiche, const QString& type);
bool isComplete(const FileTranslation& file);
// Whether the file is on its way; the delegate then hears of it from now on.
bool follow(const FileTranslation& file, const std::weak_ptr<AttachDownloadOperationDelegate>& delegate);

}  // namespace affiche_files
