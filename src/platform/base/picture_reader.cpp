#include "platform/base/picture_reader.h"

#include <QBuffer>
#include <QColorSpace>
#include <QDataStream>
#include <QFile>
#include <QFileInfo>
#include <QtEndian>

namespace {

// Photos of present cameras need more than the library allows by itself. Its limit counts only what is handed
// out, not what a decoder needs on the way to a small picture: hence these.
constexpr qint64 kMostPixels = 128 << 20;
// Some phones take 200 million. A plan on the largest usual sheet has 140 million when scanned.
constexpr qint64 kMostPixelsWhenShrunk = 256'000'000;
constexpr int kMostMegabytes = 1000;  // the library counts four bytes for a black or white pixel, too
// Up to so many, a picture may be as empty as it likes. Above, even a blurred photo has this many bytes. The
// picture of two large screens or a diagram on a wide sheet may have fewer, but no PNG in full colours can
// have less than the other number tells.
constexpr qint64 kCheapPixels = 12'000'000, kMostPixelsOfAByte = 64, kMostPixelsOfAByteOfPng = 350;

constexpr qsizetype kGifHeader = 10, kPngHeader = 24;
constexpr QByteArrayView kPngStart("\x89PNG\r\n\x1a\n", 8);

QByteArray formatOf(QByteArrayView start) {
  const struct {
    QByteArrayView bytes;
    const char* format;
  } known[] = {
      {"\xff\xd8\xff", "jpeg"},
      {kPngStart, "png"},
      {"GIF87a", "gif"},
      {"GIF89a", "gif"},
      {"BM", "bmp"},
      {{"II*\0", 4}, "tiff"},
      {{"MM\0*", 4}, "tiff"},
      {{"\0\0\1\0", 4}, "ico"},
  };
  for (const auto& one : known) {
    if (start.startsWith(one.bytes)) return one.format;
  }
  return start.startsWith("RIFF") && start.sliced(4).indexOf("WEBP") == 4 ? "webp" : QByteArray();
}

qint64 pixelsOf(const QSize& size) { return qint64(size.width()) * size.height(); }

// Decoders of all other JPEGs hold the whole picture. The kind stands in the header of the frame.
bool isSequential(const QByteArray& jpeg) {
  for (qsizetype at = 2; at + 4 <= jpeg.size() && jpeg[at] == '\xff';) {
    const auto marker = uchar(jpeg[at + 1]);
    if (marker == 0xc0 || marker == 0xc1) return true;
    if (marker == 0xc2) return false;
    at += 2 + qFromBigEndian<quint16>(jpeg.constData() + at + 2);
  }
  return false;
}

// How many dots a page of a TIFF has in an inch, across and down. Empty when it doesn't tell.
QSizeF finenessOf(QIODevice& file, int page) {
  constexpr quint16 kAcross = 282, kDown = 283;
  constexpr qint64 kFactSize = 12;
  QDataStream in(&file);
  const auto read = [&](qint64 place, auto&... values) {
    if (file.seek(place)) (in >> ... >> values);
    return in.status() == QDataStream::Ok;
  };
  if (file.seek(0) && file.peek(1) == "I") in.setByteOrder(QDataStream::LittleEndian);
  quint32 place = 0;
  quint16 facts = 0;
  read(4, place);
  while (read(place, facts) && page-- > 0) read(place + 2 + facts * kFactSize, place);
  QSizeF fineness;
  for (qint64 fact = place + 2; facts > 0; --facts, fact += kFactSize) {
    quint16 name = 0;
    quint32 valueAt = 0, dots = 0, inches = 0;
    if (!read(fact, name)) break;
    if ((name != kAcross && name != kDown) || !read(fact + 8, valueAt) || !read(valueAt, dots, inches))
      continue;
    (name == kAcross ? fineness.rwidth() : fineness.rheight()) = inches > 0 ? double(dots) / inches : 0;
  }
  return fineness;
}

// The lines of most faxes are twice as far apart as the dots in them.
QSize withSquareDots(const QSize& size, const QSizeF& fineness) {
  constexpr double kVisible = 1.1, kMost = 4;
  if (fineness.isEmpty()) return size;
  const double flat = fineness.width() / fineness.height(), much = std::max(flat, 1 / flat);
  if (much < kVisible || much > kMost || pixelsOf(size) * much > kCheapPixels) return size;
  return flat > 1 ? QSize(size.width(), qRound(size.height() * flat))
                  : QSize(qRound(size.width() / flat), size.height());
}

// The library would shrink a picture with a palette to the colours of that, and put dots for those between
// them. What is half transparent would fade where a pixel has 64 bits.
bool isShrunkBadly(QImage::Format format) {
  return format == QImage::Format_Mono || format == QImage::Format_MonoLSB ||
         format == QImage::Format_Indexed8 || format == QImage::Format_RGBA64;
}

// Screens are shown in the usual colours, so the wider ones of phones and cameras would look pale there.
void takeUsualColours(QImage& picture) {
  const QColorSpace colours = picture.colorSpace();
  if (colours.isValid() && colours.primaries() != QColorSpace::Primaries::SRgb)
    picture.convertToColorSpace(QColorSpace::SRgb);
}

QImage inUsualPixels(const QImage& picture) {
  return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                           : QImage::Format_RGB32);
}

// Band after band, because the whole would need up to 32 times the memory.
QImage shrunkInUsualPixels(const QImage& picture, const QSize& size) {
  constexpr qint64 kPixelsOfBand = 4'000'000;
  const auto rowAbove = [&](int y) { return int(qint64(y) * picture.height() / size.height()); };
  const int step = int(std::max<qint64>(1, kPixelsOfBand * size.height() / pixelsOf(picture.size())));
  QImage shrunk;
  for (int top = 0; top < size.height(); top += step) {
    const int bottom = std::min(top + step, size.height());
    const int from = rowAbove(top), count = std::max(1, rowAbove(bottom) - from);
    const QImage band =
        inUsualPixels(picture.copy(0, from, picture.width(), count))
            .scaled(size.width(), bottom - top, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (top == 0) shrunk = QImage(size, band.format());
    if (band.isNull() || shrunk.isNull()) return {};  // out of memory
    for (int y = top; y < bottom; ++y)
      std::copy_n(band.constScanLine(y - top), band.bytesPerLine(), shrunk.scanLine(y));
  }
  return shrunk;
}

// Anything but a plain file, such as a pipe, could keep its reader waiting for ever.
std::unique_ptr<QIODevice> opened(const QString& path) {
  auto file = std::make_unique<QFile>(path);
  if (QFileInfo(path).isFile()) file->open(QIODevice::ReadOnly);
  return file;
}

std::unique_ptr<QIODevice> opened(const QByteArray& data) {
  auto buffer = std::make_unique<QBuffer>();
  buffer->setData(data);
  buffer->open(QIODevice::ReadOnly);
  return buffer;
}

}  // namespace

PictureReader::PictureReader(const QString& path) : PictureReader(opened(path)) {}
PictureReader::PictureReader(const QByteArray& data) : PictureReader(opened(data)) {}

PictureReader::PictureReader(std::unique_ptr<QIODevice> source) : source_(std::move(source)) {
  const QByteArray format = source_->isOpen() ? formatOf(source_->peek(12)) : QByteArray();
  if (format.isEmpty() || !isCheap(largestInside(format), format)) return;
  [[maybe_unused]] static const bool isAllowed = (QImageReader::setAllocationLimit(kMostMegabytes), true);
  reader_.setAutoDetectImageFormat(false);
  reader_.setFormat(format);
  reader_.setDevice(source_.get());
  reader_.setAutoTransform(true);
  measure(format);
}

// The library counts the pages of a TIFF from where the file stands.
int PictureReader::pageCount() const {
  if (format_ != "tiff") return format_.isEmpty() ? 0 : 1;
  source_->seek(0);
  return std::max(1, reader_.imageCount());
}

void PictureReader::turnTo(int page) {
  format_.clear();
  size_ = {};
  source_->seek(0);
  if (reader_.jumpToImage(page)) measure(reader_.format(), page);
}

void PictureReader::measure(const QByteArray& format, int page) {
  if (!reader_.canRead()) return;
  QSize size = reader_.size();
  mayRead_ = isCheap(size, format);
  if (!mayRead_ && !isCheapWhenShrunk(size, format)) return;
  format_ = format;
  const bool mayBeFax = format == "tiff" && reader_.imageFormat() == QImage::Format_Mono;
  if (mayBeFax) {
    const qint64 place = source_->pos();  // the decoder goes on from there
    size = withSquareDots(size, finenessOf(*source_, page));
    source_->seek(place);
  }
  isOnItsSide_ = reader_.transformation().testFlag(QImageIOHandler::TransformationRotate90);
  size_ = isOnItsSide_ ? size.transposed() : size;
  shrunkTo_ = size == reader_.size() ? QSize() : size_;
}

bool PictureReader::isCheap(const QSize& size, const QByteArray& format) const {
  const qint64 pixels = pixelsOf(size);
  if (pixels <= kCheapPixels) return true;
  // The bytes of a GIF may be those of any number of frames.
  const qint64 mostOfAByte = format == "png" ? kMostPixelsOfAByteOfPng : kMostPixelsOfAByte;
  return format != "gif" && pixels <= kMostPixels && pixels / mostOfAByte <= source_->size();
}

// The usual kind of JPEG is shrunk line by line, so its size costs no memory. A page scanned in black and
// white costs little, and has far fewer bytes than a photo.
bool PictureReader::isCheapWhenShrunk(const QSize& size, const QByteArray& format) const {
  if (pixelsOf(size) > kMostPixelsWhenShrunk) return false;
  if (reader_.imageFormat() == QImage::Format_Mono) return true;
  // A pixel takes a quarter of the usual memory.
  if (reader_.imageFormat() == QImage::Format_Indexed8) return isCheap(size / 2, format);
  return format == "jpeg" && isSequentialJpeg();
}

bool PictureReader::isSequentialJpeg() const {
  const qint64 place = source_->pos();  // the decoder goes on from there
  source_->seek(0);
  const bool isOne = isSequential(source_->peek(source_->size()));
  source_->seek(place);
  return isOne;
}

bool PictureReader::isShrunkQuickly() const { return format_ == "jpeg" && isSequentialJpeg(); }

// What a decoder may come upon, though the picture as a whole tells less: a GIF's canvas, when its frames are
// much smaller, and the PNGs in an icon, whose own header knows no size above 256.
QSize PictureReader::largestInside(const QByteArray& format) const {
  if (format == "gif") {
    const QByteArray header = source_->peek(kGifHeader);
    if (header.size() < kGifHeader) return {};
    return {qFromLittleEndian<quint16>(header.data() + 6), qFromLittleEndian<quint16>(header.data() + 8)};
  }
  if (format != "ico") return {};
  const QByteArray bytes = source_->peek(source_->size());
  QSize largest;
  for (qsizetype at = bytes.indexOf(kPngStart); at >= 0 && at + kPngHeader <= bytes.size();
       at = bytes.indexOf(kPngStart, at + 1)) {
    const auto side = [&](qsizetype offset) {
      return int(std::min<quint32>(qFromBigEndian<quint32>(bytes.constData() + at + offset), 1 << 30));
    };
    largest = largest.expandedTo({side(16), side(20)});
  }
  return largest;
}

void PictureReader::setScaledSize(const QSize& size) {
  const QImage::Format format = reader_.imageFormat();
  // The library would turn soft edges grey. A large picture has them so, rather than be in memory as a whole.
  const bool mayHaveSoftEdges = format == QImage::Format_ARGB32 && pixelsOf(size_) <= kCheapPixels;
  if (mayHaveSoftEdges || isShrunkBadly(format)) {
    shrunkTo_ = size;
  } else {
    reader_.setScaledSize(isOnItsSide_ ? size.transposed() : size);
  }
  mayRead_ = true;
}

QImage PictureReader::read() {
  if (format_.isEmpty() || !mayRead_) return {};
  QImage picture = reader_.read();
  if (picture.isNull()) return {};
  takeUsualColours(picture);
  if (!shrunkTo_.isEmpty()) return shrunkInUsualPixels(picture, shrunkTo_);
  return isShrunkBadly(picture.format()) ? inUsualPixels(picture) : picture;
}
