#include "platform/device/pdf/pdf_document.h"

#include "platform/device/modules.h"

#include <QFileInfo>

std::shared_ptr<PdfDocument> PdfDocument::open(const QString& path) {
  auto* const module = QFileInfo(path).isFile() ? modules::get<PdfModule>() : nullptr;
  return module ? module->open(path) : nullptr;
}
