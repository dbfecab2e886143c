#pragma once

#include "files/preview/qxr_preview_item.h"
#include "platform/device/lifetime.h"
#include "platform/views/controllers/view_controller.h"

#include <functional>
#include <QSizeF>

class PdfDocument;

// A text, a PDF or a scan with several pages inside the preview. The file is read on a worker.
class DocumentScreen : public ViewController {
 public:
  // Another program may open a PDF that this one can't, such as one with a password.
  explicit DocumentScreen(qxrPreviewItem item, std::function<void()> openElsewhere = {})
      : item_(std::move(item)), openElsewhere_(std::move(openElsewhere)) {}

  void viewDidLoad() override;

 private:
  void loadText();
  void loadPdf();
  void showPdf(const std::shared_ptr<PdfDocument>& document, const std::vector<QSizeF>& pageSizes);
  void showFailure();
  void fillWith(const std::shared_ptr<View>& content);

  const qxrPreviewItem item_;
  const std::function<void()> openElsewhere_;
  Lifetime lifetime_;
};
