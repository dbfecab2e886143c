#pragma once

#include "platform/base/timer.h"
#include "platform/device/web/web_types.h"
#include "transfer/attach_download_operation_delegate.h"

#include <memory>
#include <QList>
#include <QSet>

class Affiche;
class HtmlBodyTable;
class QUrl;

// The text of an announcement in its web view: fetches and shows the pictures, answers taps on links, and
// stores the markup, so that a text once shown keeps its pictures. Main thread.
class AffichePage : public std::enable_shared_from_this<AffichePage> {
 public:
  static constexpr qint64 kLargestUnasked = 1'048'576;

  // Begins to load. The table holds it only weakly.
  static std::shared_ptr<AffichePage> show(Affiche& affiche, const std::shared_ptr<HtmlBodyTable>& table);
  AffichePage(Affiche& affiche, std::shared_ptr<HtmlBodyTable> table);

 private:
  bool shouldStartLoad(const QUrl& url, WebNavigationType type);
  void didFinishLoad();
  void askFor(FileTranslation& picture);
  void downLoadMailImage(FileTranslation& picture);
  void showWaiting(FileTranslation& picture);
  void resumeDownloads();
  void showStandIn(const FileTranslation& picture, const QString& address);
  void fileDidDownLoadHandle(const FileTranslation& picture);
  void run(const QString& script);
  void storeMarkup();

  Affiche& affiche_;
  const std::shared_ptr<HtmlBodyTable> table_;
  const QList<FileTranslation*> imageAtts_;
  const QString waiting_, placeholder_;
  AttachDownloadOperationDelegate download_;
  QSet<FileTranslation*> awaited_;
  Timer watching_;
  bool isOwnPageShown_ = false;  // and whole; a link may have led to another
  bool isLinkFollowed_ = false;  // by the reader, and has not led to another program yet
  bool isFormSent_ = false;
};
