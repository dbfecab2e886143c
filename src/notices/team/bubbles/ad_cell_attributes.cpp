#include "notices/team/bubbles/ad_cell_attributes.h"

#include "chat/screen/rows/bubble_text.h"
#include "platform/views/text/link_label.h"
#include "platform/views/tree/phone.h"
#include "transfer/web_cache/web_pictures.h"
#include "utilities/emoticon_manager.h"
#include "utilities/files.h"
#include "utilities/images.h"

namespace {

using Run = AdCellContentAttributes;

constexpr double kWidest = 190, kTop = 11.5, kBeside = 57;

// The length of the first of these keys that the text begins with; 0 without one.
qsizetype keyAt(const QString& text, std::initializer_list<int> lengths,
                const AdCellAttributes::Emoticons& table) {
  for (const int length : lengths) {
    if (length <= text.size() && table.contains(text.left(length))) return length;
  }
  return 0;
}

}  // namespace

const AdCellAttributes::Emoticons& AdCellAttributes::emoticons() {
  return EmoticonManager::shareManager().keyValueBindDictionary();
}

void AdCellAttributes::seperateTextContent(const QString& text, const Emoticons& table) {
  QString pending;
  const auto flush = [&] {
    if (!pending.isEmpty()) contentAttributes.append({Run::kText, std::exchange(pending, {})});
  };
  for (qsizetype i = 0; i < text.size(); ++i) {
    const QString next = text[i] == '/' ? text.mid(i + 1, 3) : QString();
    const qsizetype length = next.startsWith('/') ? 0 : keyAt(next, {1, 2, 3}, table);
    if (length == 0) {
      pending += text[i];
      continue;
    }
    flush();
    contentAttributes.append({Run::kEmoticon, table[next.left(length)]});
    i += length;
  }
  flush();
}

void AdCellAttributes::seperateText(const QString& text, const Emoticons& table) {
  QStringList parts = text.split('/');
  contentAttributes.append({Run::kText, parts.takeFirst()});
  for (const QString& part : std::as_const(parts)) {
    const qsizetype length = keyAt(part, {2, 1, 3}, table);
    if (length > 0) contentAttributes.append({Run::kEmoticon, table[part.left(length)]});
    if (length == 0 || length < part.size())
      contentAttributes.append({Run::kText, length > 0 ? part.mid(length) : '/' + part});
  }
}

double AdCellAttributes::cellHighFromChat(const Options& options) {
  QList<QSizeF> sizes;
  for (Run& run : contentAttributes) {
    QSizeF size = run.type == Run::kEmoticon ? QSizeF(24, 24) : QSizeF(0, 0);
    if (run.type == Run::kText) {
      size = LinkLabel::sizeForText({run.content, bubble_text::font()}, bubble_text::style(),
                                    {kWidest, TextLayout::kUnlimited}, 0);
      size.setWidth(std::min(size.width(), kWidest));
      run.linksArray = text::calculateLink(run.content);
    }
    sizes.append(size);
  }
  return locate(sizes, options, options.isLimit);
}

double AdCellAttributes::cellHighFromChat2(const Options& options) {
  return locate(contentAttributes.isEmpty() ? QList<QSizeF>() : QList{sizeAlone(contentAttributes.first())},
                options, false);
}

QSizeF AdCellAttributes::sizeAlone(const Run& run) const {
  if (run.type == Run::kVoice) return {audioDuration + 20.0, 22};
  if (run.type == Run::kFile) return {kWidest, 39.5};
  if (run.type != Run::kPicture) return {0, 0};
  const QSizeF size =
      isMenuMsg
          ? web_pictures::keptSize(run.content)
          : images::cacheImageAndWaitWithIdentifier(files::fullPathOfFile(run.thumPath), {960, 960}).size();
  return size.isEmpty() ? QSizeF(100, 120) : size.scaled(size.boundedTo({150, 180}), Qt::KeepAspectRatio);
}

double AdCellAttributes::locate(const QList<QSizeF>& sizes, const Options& options, bool isOnRight) {
  QRectF content(options.isLimit ? 15 : 24, kTop, 0, 23), line(content.topLeft(), QSizeF(0, 0));
  for (qsizetype i = 0; i < sizes.size(); ++i) {
    const QSizeF size = sizes[i];
    if (size.width() + line.width() > kWidest) {
      line = contentAttributes[i].rect = {{content.x(), line.bottom() + 10}, size};
      content.setHeight(content.height() + size.height() + 10);
    } else {
      contentAttributes[i].rect = {{line.right() + 3, line.y()}, size};
      line.setSize({line.width() + size.width() + 3, std::max(line.height(), size.height())});
      content.setHeight(line.bottom() - kTop);
    }
    content.setWidth(std::max(content.width(), line.width()));
    for (qsizetype back = i; back >= 0 && contentAttributes[back].rect.y() == line.y(); --back) {
      QRectF& rect = contentAttributes[back].rect;
      rect.translate(0, (line.height() - rect.height()) / 2);
    }
  }
  const double width = content.width() + 39;
  const double band = options.hasTimeLabel ? Font::system(14).lineHeight() + 15 : 0;
  contentFrame = {isOnRight ? Phone::shared().applicationFrame().width() - kBeside - width : kBeside, band,
                  width, std::max(content.bottom() + kTop, 40.0) + (options.hasButton ? 25 : 0)};
  return cellHeight = contentFrame.height() + 15 + band;
}
