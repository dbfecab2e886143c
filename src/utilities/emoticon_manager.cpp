#include "utilities/emoticon_manager.h"

#include "platform/base/files.h"
#include "platform/base/localized.h"
#include "platform/base/property_list.h"
#include "platform/views/text/character_finder.h"
#include "platform/views/tree/image_view.h"
#include "utilities/digests.h"

#include <QRegularExpression>

namespace {

constexpr double kEmoticonScale = 2;  // pixels a point, as the files are drawn
constexpr double kGifBytes = 32 * 1024 * 1024;

const QString kFolder = QStringLiteral(":/animations/");

QHash<QString, QString> readTable() {
  QHash<QString, QString> table;
  const QVariantMap entries =
      property_list::readFile(kFolder + QStringLiteral("emoticon.plist")).value_or(QVariant()).toMap();
  for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
    table.insert(entry.key(), entry.value().toString());
  }
  return table;
}

QStringList readPanelTokens() {
  return property_list::readFile(kFolder + QStringLiteral("emoticonKeys.plist"))
      .value_or(QVariant())
      .toStringList();
}

double bytesOf(const AnimatedImage& animation) {
  double bytes = 0;
  for (const auto& frame : animation.frames) bytes += static_cast<double>(frame.image.sizeInBytes());
  return bytes;
}

}  // namespace

EmoticonManager& EmoticonManager::shareManager() {
  static EmoticonManager manager;
  return manager;
}

EmoticonManager::EmoticonManager() : files_(readTable()), panelTokens_(readPanelTokens()), gifs_(kGifBytes) {}

QString EmoticonManager::emoticonDicIdentifierWithText(const QString& text) {
  return QStringLiteral("emoticonDic-") + digests::md5(text);
}

EmoticonDic EmoticonManager::emoticonDicWithText(const QString& text) {
  static const QRegularExpression candidate(QStringLiteral("\\[/:[0-9A-Z]*\\]"));
  if (!text.contains(QStringLiteral("[/:"))) return {text, {}, {}};

  const QString key = emoticonDicIdentifierWithText(text);
  if (const auto known = ObjectCache::shared().objectForKey<EmoticonDic>(key)) return *known;

  EmoticonDic dic;
  qsizetype end = 0;
  for (auto found = candidate.globalMatch(text); found.hasNext();) {
    const auto match = found.next();
    if (!shareManager().isToken(match.captured())) continue;
    dic.replaceStr += QStringView(text).mid(end, match.capturedStart() - end);
    dic.originalStrs.append(match.captured());
    dic.ranges.append({static_cast<int>(dic.replaceStr.size()), 1});
    dic.replaceStr += EmoticonDic::kPlaceholder;
    end = match.capturedEnd();
  }
  dic.replaceStr += QStringView(text).mid(end);
  ObjectCache::shared().setObject(dic, key);
  return dic;
}

QString EmoticonManager::inWords(const QString& text) {
  const EmoticonDic dic = emoticonDicWithText(text);
  const QString word = '[' + localized("messageExpression") + ']';
  QString words = dic.replaceStr;
  for (auto range = dic.ranges.crbegin(); range != dic.ranges.crend(); ++range)
    words.replace(range->location, range->length, word);
  return words;
}

int EmoticonManager::lengthToDeleteBackwards(const QString& text) {
  if (text.isEmpty()) return 0;
  if (text.endsWith(']')) {
    const qsizetype start = text.lastIndexOf(QStringLiteral("[/:"));
    if (start >= 0 && shareManager().isToken(text.mid(start))) return static_cast<int>(text.size() - start);
  }
  return static_cast<int>(text.size() - CharacterFinder(text, text.size()).toPrevious());
}

TextRange EmoticonManager::withWholeEmoticon(TextRange range, const QString& text) {
  const int length = std::max(range.length, lengthToDeleteBackwards(text.left(range.end())));
  return {range.end() - length, length};
}

QString EmoticonManager::emoticonPathWithName(const QString& fileName) {
  return kFolder + QStringLiteral("emoticon122/") + fileName;
}

std::shared_ptr<const AnimatedImage> EmoticonManager::emoticon(const QString& token) {
  const auto file = files_.find(token);
  if (file == files_.end()) return nullptr;
  {
    std::lock_guard lock(mutex_);
    if (auto known = emoticons_.value(token)) return known;
  }
  // Outside the lock: a screen may need another one meanwhile.
  const auto animation =
      AnimatedImage::decode(files::read(emoticonPathWithName(*file)).value_or(QByteArray()), kEmoticonScale);
  if (!animation) return nullptr;
  std::lock_guard lock(mutex_);
  auto& kept = emoticons_[token];
  if (!kept) kept = animation;
  return kept;
}

void EmoticonManager::loadEmoticon(const QString& token, ImageView& view) {
  if (auto animation = emoticon(token)) view.setAnimation(std::move(animation));
}

void EmoticonManager::loadAndCacheGif(const QString& path, ImageView& view, double scale) {
  if (path.isEmpty()) return;
  const QString key = QStringLiteral("%1@%2").arg(path).arg(scale);
  auto animation = gifs_.objectForKey<std::shared_ptr<const AnimatedImage>>(key).value_or(nullptr);
  if (!animation) {
    animation = AnimatedImage::decode(files::read(path).value_or(QByteArray()), scale);
    if (!animation) return;
    if (animation->frames.size() < 2) return view.setImage(animation->frames.front().image);
    gifs_.setObject(animation, key, bytesOf(*animation));
  }
  view.setAnimation(std::move(animation));
}
