#pragma once

#include "platform/views/text/text_range.h"
#include "utilities/object_cache.h"

#include <memory>
#include <QList>
#include <QStringList>

class ImageView;
struct AnimatedImage;

// A text as it is measured and drawn: one kPlaceholder for each emoticon. The text may hold the same
// character of its own, so only the ranges tell where an emoticon stands.
struct EmoticonDic {
  static constexpr QChar kPlaceholder{0x6211};

  QString replaceStr;
  QStringList originalStrs;  // the tokens, in the order of the text
  QList<TextRange> ranges;   // one for each, in replaceStr
};

// The emoticons of the program. In texts one stands as a token such as "[/:WEIXIAO]"; a token that is not in
// the table is plain text, for instance one from a newer client. Any thread, except where a view is taken.
class EmoticonManager {
 public:
  static EmoticonManager& shareManager();

  // The text with its tokens replaced; remembered for the next time it is asked for.
  static EmoticonDic emoticonDicWithText(const QString& text);
  static QString emoticonDicIdentifierWithText(const QString& text);

  // The text where no pictures can be shown: "[表情]" stands for each emoticon.
  static QString inWords(const QString& text);

  // How many units the delete key takes off the end of a text: an emoticon or an emoji goes as a whole.
  static int lengthToDeleteBackwards(const QString& text);
  // The range with the whole of an emoticon that ends where it ends.
  static TextRange withWholeEmoticon(TextRange range, const QString& text);

  // Token to file name.
  const QHash<QString, QString>& keyValueBindDictionary() const { return files_; }
  bool isToken(const QString& text) const { return files_.contains(text); }
  // The tokens that the panel offers, in its order.
  const QStringList& panelTokens() const { return panelTokens_; }
  static QString emoticonPathWithName(const QString& fileName);

  // The emoticon of a token, 24 x 24 points; its first frame is the still picture. Null when it is none.
  // Decoded once and kept while the program runs.
  std::shared_ptr<const AnimatedImage> emoticon(const QString& token);
  // All of them, so that the panel opens at once. For a worker.
  void preDecodeEmoticons() {
    for (const QString& token : files_.keys()) emoticon(token);
  }
  // Forgets the animations that are no emoticons.
  void clearNotEmoticonsCache() { gifs_.removeAllObjects(); }

  // Plays the emoticon of the token. The view stays as it is when there is none. Main thread.
  void loadEmoticon(const QString& token, ImageView& view);
  // Shows the picture of a file, and plays it when it is a GIF; those are kept while there is room. The view
  // stays as it is when the file can't be read. Main thread.
  void loadAndCacheGif(const QString& path, ImageView& view, double scale = 1);

 private:
  EmoticonManager();

  const QHash<QString, QString> files_;
  const QStringList panelTokens_;
  std::mutex mutex_;
  QHash<QString, std::shared_ptr<const AnimatedImage>> emoticons_;  // guarded by mutex_
  ObjectCache gifs_;
};
