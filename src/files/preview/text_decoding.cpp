#include "files/preview/text_decoding.h"

#include <unicode/ucnv.h>
#include <algorithm>

namespace {

std::optional<QString> decodeAs(const char* encoding, const QByteArray& bytes, bool isWhole,
                                UConverterToUCallback atFault = UCNV_TO_U_CALLBACK_STOP) {
  UErrorCode error = U_ZERO_ERROR;
  const icu::LocalUConverterPointer converter(ucnv_open(encoding, &error));
  ucnv_setToUCallBack(converter.getAlias(), atFault, nullptr, nullptr, nullptr, &error);
  QString text(bytes.size() + 1, Qt::Uninitialized);  // none of them has more units than bytes
  auto* const begin = reinterpret_cast<UChar*>(text.data());
  UChar* end = begin;
  const char* source = bytes.constData();
  ucnv_toUnicode(converter.getAlias(), &end, begin + text.size(), &source, source + bytes.size(), nullptr,
                 isWhole, &error);
  if (U_FAILURE(error)) return std::nullopt;
  text.truncate(end - begin);
  if (text.startsWith(QChar::ByteOrderMark)) text.remove(0, 1);
  return text;
}

// Some logs have a few zeros. They can be read as they are, which a page of UTF-16 never can.
bool hasStrayZeros(const QByteArray& beginning, int zeros) {
  constexpr int kPage = 1000;
  return 16 * zeros < beginning.size() && (decodeAs("UTF-8", beginning, false) ||
                                           (beginning.size() >= kPage && decodeAs("GBK", beginning, false)));
}

// Without its mark, UTF-16 shows by the zeros in its Latin letters and line ends.
const char* unicodeFormOf(const QByteArray& bytes) {
  if (bytes.startsWith("\xFF\xFE")) return "UTF-16LE";
  if (bytes.startsWith("\xFE\xFF")) return "UTF-16BE";
  int zeros[2] = {};
  const QByteArray beginning = bytes.first(std::min<qsizetype>(bytes.size(), 4096));
  for (qsizetype i = 0; i < beginning.size(); ++i) zeros[i % 2] += beginning[i] == 0;
  if (hasStrayZeros(beginning, zeros[0] + zeros[1])) return "UTF-8";
  if (zeros[1] > 2 * zeros[0] + 1) return "UTF-16LE";
  return zeros[0] > 2 * zeros[1] + 1 ? "UTF-16BE" : "UTF-8";
}

// One character that was cut, as in columns of so many bytes, says nothing about the others. Hardly any of
// GBK look like UTF-8.
QString decodeDamaged(const QByteArray& bytes, bool isWhole) {
  const QString text = QString::fromUtf8(bytes);
  const char* encoding = unicodeFormOf(bytes);
  if (encoding == std::string_view("UTF-8")) {
    const auto damaged = text.count(QChar::ReplacementCharacter);
    const auto notLatin = std::ranges::count_if(text, [](QChar c) { return c.unicode() >= 0x80; });
    if (2 * damaged <= notLatin) return text;
    encoding = "GB18030";
  }
  return decodeAs(encoding, bytes, isWhole, UCNV_TO_U_CALLBACK_SUBSTITUTE).value_or(text);
}

}  // namespace

std::optional<QString> text_decoding::decode(const QByteArray& bytes, bool isWhole) {
  for (const char* encoding : {unicodeFormOf(bytes), "GBK", "GB18030"}) {
    if (auto text = decodeAs(encoding, bytes, isWhole)) return text;
  }
  return std::nullopt;
}

QString text_decoding::readable(const QByteArray& bytes, bool isWhole) {
  auto decoded = decode(bytes, isWhole);
  QString text = decoded ? std::move(*decoded) : decodeDamaged(bytes, isWhole);
  auto* const units = reinterpret_cast<char16_t*>(text.data());
  qsizetype kept = 0;
  for (qsizetype i = 0, size = text.size(); i < size; ++i) {
    if (units[i] != u'\r') {
      units[kept++] = units[i];
    } else if (i + 1 == size || units[i + 1] != u'\n') {
      units[kept++] = u'\n';
    }
  }
  text.truncate(kept);
  return text;
}
