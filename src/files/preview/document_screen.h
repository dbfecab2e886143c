#pragma once

#include "files/preview/qxr_preview_item.h"
#include "platform/device/lifetime.h"
#include "platform/views/controllers/view_controller.h"

#include <QSizeF>

class PdfDocument;

// A text or a PDF inside the preview. The file is read on a worker.
class DocumentScreen : public ViewController {
 public:
  explicit DocumentScreen(qxrPreviewItem item) : item_(std::move(item)) {}

  void viewDidLoad() override;

 private:
  void loadText();
  void loadPdf();
  void showPdf(const std::shared_ptr<PdfDocument>& document, const std::vector<QSizeF>& pageSizes);
  void showFailure();
  void fillWith(const std::shared_ptr<View>& content);

  const qxrPreviewItem item_;
  Lifetime lifetime_;
};
