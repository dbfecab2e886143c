#include "files/preview/document_screen.h"

#include "files/preview/long_text_view.h"
#include "files/preview/pdf_pages_view.h"
#include "files/preview/text_decoding.h"
#include "platform/base/files.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/pdf/pdf_document.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/rows/page.h"
#include "utilities/images.h"

#include <QFile>

void DocumentScreen::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  item_.kind() == qxrPreviewItem::Kind::kPages ? loadPdf() : loadText();
}

void DocumentScreen::fillWith(const std::shared_ptr<View>& content) {
  content->setAutoresizing(kFlexibleHeight);
  view()->addSubview(content);
}

void DocumentScreen::loadText() {
  const auto text = std::make_shared<LongTextView>(view()->bounds());
  fillWith(text);
  const auto show = lifetime_.onMain([text = text.get()](const QString& read) { text->setText(read); });
  const auto fail = lifetime_.onMain([this] { showFailure(); });
  ThreadManager::executeInBackgroundWithBlock([item = item_, show, fail]() mutable {
    constexpr qint64 kBeginning = 64 << 10;
    // Something to read while the rest is decoded.
    if (QFile file(item.path()); file.size() > kBeginning && file.open(QIODevice::ReadOnly)) {
      show(text_decoding::readable(file.read(kBeginning), false));
    }
    const auto bytes = files::read(item.previewItemURL());
    bytes ? show(text_decoding::readable(*bytes)) : fail();
  });
}

void DocumentScreen::loadPdf() {
  const auto show = lifetime_.onMain(std::bind_front(&DocumentScreen::showPdf, this));
  ThreadManager::executeInBackgroundWithBlock([path = item_.path(), show] {
    const auto document = PdfDocument::open(path);
    std::vector<QSizeF> sizes;
    for (int page = 0; document && page < document->pageCount(); ++page) {
      sizes.push_back(document->pageSize(page));
    }
    show(document, sizes);
  });
}

void DocumentScreen::showPdf(const std::shared_ptr<PdfDocument>& document,
                             const std::vector<QSizeF>& pageSizes) {
  if (!document) {
    showFailure();
    if (openElsewhere_) openElsewhere_();
    return;
  }
  const auto pages = PdfPagesView::make(view()->bounds(), document, pageSizes);
  fillWith(pages);
  const auto counter = page::addLine(*view(), 0, {}, 12, Qt::white);
  counter->setFrame({view()->width() - 86, view()->height() - 36, 72, 22});
  counter->setAutoresizing(kFlexibleTopMargin);
  counter->setBackgroundColor(white(0, 0.5));
  counter->setCornerRadius(11);
  counter->setMinimumScale(0.7);
  pages->didTurnToPage = [counter, count = pageSizes.size()](int page) {
    counter->setText(QString("%1 / %2").arg(page).arg(count));
  };
}

void DocumentScreen::showFailure() {
  const auto notice = OtherBussiness::getNoRecordViewWithTitle(
      localized("无法预览这个文件"), images::pngImageNamed("blue122/no_img_3"), view()->width());
  notice->setCenter({view()->width() / 2, 220});
  view()->addSubview(notice);
}
