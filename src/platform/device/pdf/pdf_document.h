#pragma once

#include <memory>
#include <QImage>
#include <QString>

// The pages of a PDF file, or of a TIFF with several, as pictures. Any thread.
class PdfDocument {
 public:
  static constexpr double kMostPixels = 16e6;  // of a page's picture

  // Null when the file is no PDF, has no pages or wants a password.
  static std::shared_ptr<PdfDocument> open(const QString& path);
  virtual ~PdfDocument() = default;

  virtual int pageCount() const = 0;
  virtual QSizeF pageSize(int page) const = 0;  // in points of print; empty when there is no such page
  // On white, that many pixels wide, or less where that would make an enormous picture. Null when it fails.
  virtual QImage render(int page, int width) const = 0;
};

// What the module for PDF does.
struct PdfModule {
  static constexpr char kName[] = "pdf";
  virtual ~PdfModule() = default;

  virtual std::shared_ptr<PdfDocument> open(const QString& path) = 0;
};
