#include "notices/announcements/affiche_page.h"

#include "notices/announcements/affiche_files.h"
#include "platform/base/delegate.h"
#include "platform/base/files.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/desktop.h"
#include "platform/device/photos/picture_file.h"
#include "store/conversations/chat_state.h"
#include "store/items/affiche.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/web/html_body_table.h"
#include "utilities/images.h"

#include <QRegularExpression>

namespace {

const QString kPrefix =
    R"(<meta id ='viewport' name="viewport" content="width=device-width; maximum-scale=1; initial-scale=1.0; user-scalable=yes"/>)"
    R"(<style>  html,body{word-wrap:break-word;}</style>)";

QString nameOf(const FileTranslation& picture) { return "cid:" + QString::number(picture.fileId()); }

// Pages take files, and the program's own pictures are none.
QString placeholderFile() {
  const QString path = images::cacheImageDirectory() + "/shuiyin.png";
  if (!QFile::exists(path) && QDir().mkpath(images::cacheImageDirectory())) {
    images::pngImageNamed("shuiyin").toQImage(1.5).save(path);
  }
  return path;
}

// What makes others fit would leave a long poster too narrow to read, and there is no other way to see it.
QSizeF limitOf(const QString& path) {
  const QSize size = picture_file::size(path);
  return 2 * size.height() > 3 * size.width() ? QSizeF(640, 16'000) : QSizeF(960, 960);
}

// The addresses of an earlier run work only once they are offered again, and would show as broken until then.
QString withoutStalePictures(QString body) {
  static const QRegularExpression source(R"re(src="(yarrowen-picture:\w+)")re");
  for (const auto& found : source.globalMatch(QString(body))) {
    if (!WebView::isOffered(found.captured(1))) body.replace(found.captured(), R"(src="about:blank")");
  }
  return body;
}

}  // namespace

AffichePage::AffichePage(Affiche& affiche, std::shared_ptr<HtmlBodyTable> table)
    : affiche_(affiche),
      table_(std::move(table)),
      imageAtts_(affiche_files::ofType(affiche, "afficheImage")),
      waiting_(WebView::offerPicture(":/animations/wait.gif")),
      placeholder_(WebView::offerPicture(placeholderFile())) {
  download_.attachDownload = [this](FileTranslation* picture, int process) {
    if (process >= 100) fileDidDownLoadHandle(*picture);
  };
  download_.attachDownloadServerNoFile = [this](FileTranslation* picture) {
    showStandIn(*picture, placeholder_);
  };
}

std::shared_ptr<AffichePage> AffichePage::show(Affiche& affiche,
                                               const std::shared_ptr<HtmlBodyTable>& table) {
  auto page = std::make_shared<AffichePage>(affiche, table);
  const std::weak_ptr<AffichePage> held = page;
  table->loads.shouldStartLoad = [held](WebView&, const QUrl& url, WebNavigationType type) {
    const auto self = held.lock();
    return self && self->shouldStartLoad(url, type);
  };
  table->loads.didFinishLoad = [held](WebView&) {
    if (const auto self = held.lock()) self->didFinishLoad();
  };
  // A link that fails, or leads to a file or another program, leaves the text standing, and its pictures may
  // still come.
  table->loads.didFailLoad = [held](WebView& view, const WebError&) {
    view.evaluate("location.protocol == 'data:' && 'checkImage' in window", [held](const QString& isWhole) {
      if (const auto self = held.lock(); self && isWhole == "true") self->isOwnPageShown_ = true;
    });
  };
  table->heightDidChange = [held] {
    if (const auto self = held.lock()) self->storeMarkup();
  };
  const QString text = affiche.htmlContent().isEmpty() ? affiche.content() : affiche.htmlContent();
  const QString body = withoutStalePictures(HtmlBodyTable::markupOf(text));
  table->loadBody(body.startsWith("<head>") ? body : kPrefix + body);
  return page;
}

bool AffichePage::shouldStartLoad(const QUrl& url, WebNavigationType type) {
  // A form is answered in its place, as in other notices, also where its server only leads on. The
  // answer goes on there, too, and back: in the desktop's browser nobody is logged in.
  if (type != WebNavigationType::kOther) isFormSent_ = type == WebNavigationType::kFormSubmitted;
  const bool isStep = table_->isElsewhere() && type != WebNavigationType::kLinkClicked;
  if (url.scheme() == "https" || ((isFormSent_ || isStep) && url.scheme() == "http")) {
    isOwnPageShown_ = false;
    isLinkFollowed_ = isLinkFollowed_ || type != WebNavigationType::kOther;
    return true;
  }
  // No page starts another program, or a question, by itself. But what the reader has asked for may be at an
  // address that its server only leads on to.
  const bool isLedOn =
      type == WebNavigationType::kOther && url.scheme() == "http" && std::exchange(isLinkFollowed_, false);
  if (type != WebNavigationType::kLinkClicked && !isLedOn) return false;
  if (url.scheme() == "http") desktop::openUrl(url.toString(QUrl::FullyEncoded));
  if (url.scheme() == "cid") {
    const auto tapped = std::ranges::find(imageAtts_, url.path().toLongLong(), &FileTranslation::fileId);
    if (tapped != imageAtts_.end()) askFor(**tapped);
  }
  return QStringList{"mailto", "tel", "sms"}.contains(url.scheme());
}

void AffichePage::didFinishLoad() {
  isOwnPageShown_ = table_->webView().url().scheme() == "data";
  if (!isOwnPageShown_) return;
  static const QString script =
      QString::fromUtf8(files::read(":/scripts/loadImage.js").value_or(QByteArray()));
  run(script + "setNameForImages();");
  QStringList names;
  for (FileTranslation* picture : imageAtts_) {
    names.append(nameOf(*picture));
    if (affiche_files::isComplete(*picture)) {
      fileDidDownLoadHandle(*picture);  // it may have come after the screen was left
    } else if (affiche_files::follow(*picture, delegateOf(this, &AffichePage::download_))) {
      showWaiting(*picture);
    } else if (picture->size() <= kLargestUnasked) {
      downLoadMailImage(*picture);
    } else {
      showStandIn(*picture, placeholder_);
    }
  }
  run(QString("checkImage('%1')").arg(names.join('|')));
  storeMarkup();
}

void AffichePage::askFor(FileTranslation& picture) {
  if (picture.size() <= kLargestUnasked || ChatAttachRecvList::getInstance().downloadingOrWaiting(picture)) {
    return;
  }
  const auto alert = TQAlertView::withTitle(localized("提示"), localized("图片大小超过1M，确定要下载？"), {},
                                            localized("取消"), {localized("确定")});
  alert->buttonActionHandler = [held = weak_from_this(), &picture](int index) {
    const auto self = held.lock();
    if (!self || index == 0) return;
    affiche_files::isComplete(picture) ? self->fileDidDownLoadHandle(picture)
                                       : self->downLoadMailImage(picture);
  };
  alert->show();
}

void AffichePage::downLoadMailImage(FileTranslation& picture) {
  if (picture.filePath().isEmpty()) return;  // the announcement has been taken back
  ChatAttachRecvList::getInstance().push(picture, ChatAttachObject::kAfficheImage,
                                         delegateOf(this, &AffichePage::download_));
  showWaiting(picture);
}

void AffichePage::showWaiting(FileTranslation& picture) {
  constexpr double kPatience = 10;
  showStandIn(picture, waiting_);
  awaited_.insert(&picture);
  if (!watching_.isRunning()) watching_ = Timer::repeating(kPatience, [this] { resumeDownloads(); });
}

// A download gives up after a few seconds without the server, and nobody could ask for it again.
void AffichePage::resumeDownloads() {
  awaited_.removeIf([](const FileTranslation* picture) {
    return picture->filePath().isEmpty() || (picture->state() & kChatStateDelete) ||
           affiche_files::isComplete(*picture);
  });
  if (awaited_.isEmpty()) return watching_.stop();
  for (FileTranslation* picture : QSet(awaited_)) {
    if (!ChatAttachRecvList::getInstance().downloadingOrWaiting(*picture)) downLoadMailImage(*picture);
  }
}

void AffichePage::showStandIn(const FileTranslation& picture, const QString& address) {
  run(QString("hideImageSize('%1'); setImageSrcByName('%1', '%2');").arg(nameOf(picture), address));
}

void AffichePage::fileDidDownLoadHandle(const FileTranslation& picture) {
  const auto scaled = std::make_shared<QString>();
  ThreadManager::executeInBackgroundWithBlock(
      [scaled, path = picture.absolutePath()] {
        *scaled = images::cacheImagePathAndWaitWithIdentifier(path, limitOf(path));
      },
      [scaled, held = weak_from_this(), name = nameOf(picture)] {
        const auto self = held.lock();
        if (!self) return;
        if (scaled->isEmpty()) {  // it is no picture: nothing is worth waiting for
          return self->run(QString("setImageSrcByName('%1', '%2');").arg(name, self->placeholder_));
        }
        self->run(QString("setImageSrcByName('%1', '%2'); removeImageHrefByName('%1'); showImageSize('%1');")
                      .arg(name, WebView::offerPicture(*scaled)));
        self->storeMarkup();
      });
}

void AffichePage::run(const QString& script) {
  if (isOwnPageShown_) table_->webView().evaluate(script);
}

void AffichePage::storeMarkup() {
  if (!isOwnPageShown_) return;
  table_->readBody([held = weak_from_this()](const QString& markup) {
    const auto self = held.lock();
    if (self && self->isOwnPageShown_ && markup != self->affiche_.htmlContent())
      self->affiche_.updateHtmlContent(markup);
  });
}
