#include "platform/device/modules.h"
#include "platform/device/pdf/module/written_texts.h"
#include "platform/device/pdf/pdf_document.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>
#include <QPdfDocument>

namespace {

constexpr double kLongestSide = 16000;

// The library leaves the fields of forms to an editor, which Qt hasn't got, and signatures with their seals
// are such fields. Notes of any other kind it draws as they look. This word takes as much room, and stands
// beside the other one anyway, so that a packed text doesn't grow.
const QByteArray kField = "/Widget", kNote = "/Annot ";

// Many producers pack their objects. What has been changed goes back into its place.
void showPackedFields(QByteArray& pdf) {
  constexpr qsizetype kLongestPack = 64 << 10;  // it may hold a thousand times as much
  qsizetype left = 4 << 20;
  for (qsizetype at = 0; left > 0 && (at = pdf.indexOf("/ObjStm", at)) >= 0;) {
    const qsizetype begin = pdf.indexOf('\n', pdf.indexOf("stream", at)) + 1;
    const qsizetype length = pdf.indexOf("endstream", begin) - begin;
    if (begin <= at || length <= 0) return;  // it was cut off there
    at = begin + length;
    if (length > kLongestPack) continue;
    left -= length;
    QByteArray objects = qUncompress(QByteArray(4, 0) + pdf.sliced(begin, length));
    if (!objects.contains(kField)) continue;
    objects.replace(kField, kNote);
    // Most were packed at the usual level, and the highest one isn't always the shortest.
    for (const int level : {6, 9}) {
      const QByteArray packed = qCompress(objects, level).sliced(4);
      if (packed.size() > length) continue;
      pdf.replace(begin, packed.size(), packed);
      break;
    }
  }
}

void showFields(QByteArray& pdf) {
  pdf.replace(kField, kNote);
  if (!pdf.contains("/Encrypt")) showPackedFields(pdf);
}

// What is too large to be held in memory shows those that aren't packed.
class LargeFile : public QIODevice {
 public:
  explicit LargeFile(const QString& path) : file_(path) {}

  bool open(OpenMode mode) override {
    return file_.open(mode | Unbuffered) && QIODevice::open(mode | Unbuffered);
  }
  qint64 size() const override { return file_.size(); }

 protected:
  // A field may lie across the border of what is read.
  qint64 readData(char* data, qint64 most) override {
    const qint64 before = std::min<qint64>(pos(), kField.size() - 1);
    if (!file_.seek(pos() - before)) return -1;
    QByteArray bytes = file_.read(before + most + kField.size() - 1);
    bytes.replace(kField, kNote);
    const QByteArray wanted = bytes.mid(before, most);
    std::ranges::copy(wanted, data);
    return wanted.size();
  }
  qint64 writeData(const char*, qint64) override { return -1; }

 private:
  QFile file_;
};

// Qt lets one thread at a time into its PDF library.
class Document : public PdfDocument {
 public:
  bool load(const QString& path) {
    constexpr qint64 kMostInMemory = 64 << 20;
    if (QFile file(path); file.size() > kMostInMemory) {
      content_ = std::make_unique<LargeFile>(path);
    } else if (file.open(QIODevice::ReadOnly)) {
      showFields(bytes_ = file.readAll());
      bytes_ += written_texts::looks(bytes_);
      content_ = std::make_unique<QBuffer>(&bytes_);
    }
    if (content_ && content_->open(QIODevice::ReadOnly)) document_.load(content_.get());
    document_.moveToThread(nullptr);  // it may end on any
    return document_.error() == QPdfDocument::Error::None && pageCount() > 0;
  }

  int pageCount() const override { return document_.pageCount(); }
  QSizeF pageSize(int page) const override {
    return page >= 0 && page < pageCount() ? document_.pagePointSize(page) : QSizeF();
  }

  QImage render(int page, int width) const override {
    const QSizeF paper = pageSize(page);
    if (paper.isEmpty() || width <= 0) return {};
    const double scale =
        std::min({width / paper.width(), std::sqrt(kMostPixels / (paper.width() * paper.height())),
                  kLongestSide / std::max(paper.width(), paper.height())});
    // With seals, signatures, remarks and what was filled in.
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const QImage ink = document_.render(page, (paper * scale).toSize().expandedTo({1, 1}), options);
    if (ink.isNull()) return {};
    QImage picture(ink.size(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).drawImage(0, 0, ink);
    return picture;
  }

 private:
  QByteArray bytes_;
  std::unique_ptr<QIODevice> content_;
  mutable QPdfDocument document_{nullptr};
};

struct Pdf : PdfModule {
  std::shared_ptr<PdfDocument> open(const QString& path) override {
    const auto document = std::make_shared<Document>();
    return document->load(path) ? document : nullptr;
  }
};

}  // namespace

YARROWEN_MODULE(PdfModule, Pdf)
