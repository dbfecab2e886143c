#include "platform/views/text/text_layout.h"
#include "store/conversations/chat_context.h"
#include "support/fuzzer.h"
#include "support/print_qt.h"
#include "utilities/emoticon_manager.h"
#include "utilities/links.h"
#include "utilities/pinyin.h"
#include "utilities/text.h"

#include <gtest/gtest.h>

#include <QPainter>

#define TRACE_TEXT(text) SCOPED_TRACE(testing::PrintToString(text.toStdU16String()))

TEST(AnyText, KeepsAllItsCharactersWhenEmoticonsAreTakenOut) {
  Fuzzer fuzzer;
  for (int round = Fuzzer::rounds(2000); round > 0 && !HasFailure(); --round) {
    const QString text = fuzzer.text({"[/:ZAN]", "[/:WEIXIAO]", "[/:", "[/:NOBODY]", "[", "]", "ZAN]"});
    TRACE_TEXT(text);
    const EmoticonDic found = EmoticonManager::emoticonDicWithText(text);
    ASSERT_EQ(found.ranges.size(), found.originalStrs.size());
    QString restored = found.replaceStr;
    for (qsizetype i = found.ranges.size() - 1; i >= 0; --i) {
      EXPECT_TRUE(EmoticonManager::shareManager().isToken(found.originalStrs[i]));
      restored.replace(found.ranges[i].location, found.ranges[i].length, found.originalStrs[i]);
    }
    EXPECT_EQ(restored.toUtf8(), text.toUtf8());  // one half of a pair is as good as the other
    const int deleted = EmoticonManager::lengthToDeleteBackwards(text);
    EXPECT_TRUE(deleted <= text.size() && (deleted > 0 || text.isEmpty())) << deleted;
  }
}

TEST(AnyText, HasItsLinksInOrderAndNoneOfAnotherScheme) {
  Fuzzer fuzzer;
  const QRegularExpression allowed("^(https?://|ftp://|mailto:)", QRegularExpression::CaseInsensitiveOption);
  for (int round = Fuzzer::rounds(3000); round > 0 && !HasFailure(); --round) {
    const QString text =
        fuzzer.text({"http://", "HTTPS://", "ftp://", "file://", "javascript:", "mailto:",     "www.",
                     "a.com",   ".cn",      "@",      ":80",     "?a=",         "#",           "(",
                     ")",       "。",       "-",      "+86",     "13812345678", "021-55501030"});
    TRACE_TEXT(text);
    int end = 0;
    for (const TextLink& link : text::calculateLink(text)) {
      EXPECT_GE(link.location, end);
      EXPECT_GT(link.length, 0);
      end = link.location + link.length;
      ASSERT_LE(end, text.size());
      const QString shown = text.mid(link.location, link.length);
      EXPECT_TRUE(link.target.endsWith(shown, Qt::CaseInsensitive)) << qPrintable(link.target);
      EXPECT_TRUE(link.kind == TextLink::Kind::kPhoneNumber || link.target.contains(allowed));
    }
  }
}

TEST(AnyText, NamesOnlyFilesThatCameWithIt) {
  Fuzzer fuzzer;
  const QList<quint32> files{7, 12};
  for (int round = Fuzzer::rounds(2000); round > 0 && !HasFailure(); --round) {
    const QString text =
        fuzzer.text({"[\\INSPICID:7]", "[\\INSAUDIOID:12][5]", "[\\INSVIDEOID:12]", "[\\INS",
                     "[\\INSPICID:", "[\\INSPIC2ID:", "[\\INSAUDIOID:", "12", "[", "]", "]["});
    TRACE_TEXT(text);
    for (const auto& parts :
         {ChatContext::arrayWithContext(text, files), ChatContext::splitReceived(text, files, false),
          ChatContext::splitReceived(text, files, true)}) {
      qsizetype words = 0;
      for (const ChatContext& part : parts) {
        EXPECT_TRUE(part.fileId == 0 || files.contains(part.fileId)) << part.fileId;
        words += part.context.count(u'我');
      }
      if (!text.contains("[\\INS")) EXPECT_EQ(words, text.count(u'我'));
    }
  }
}

TEST(AnyText, IsStrippedOfTagsAndPutUnderALetter) {
  Fuzzer fuzzer;
  for (int round = Fuzzer::rounds(2000); round > 0 && !HasFailure(); --round) {
    const QString text =
        fuzzer.text({"<p>", "</p>", "<", ">", "<a href='", "<!--", "-->", "&lt;", "陈", "Z"});
    TRACE_TEXT(text);
    const QString plain = text::filterHtmlTag(text);
    EXPECT_LE(plain.size(), text.size());
    if (!text.contains('<')) EXPECT_EQ(plain, text);
    EXPECT_EQ(pinyin::lettersOf(text).size(), text.size());
    const QChar letter = pinyin::firstLetterOf(text).toUpper();
    EXPECT_TRUE((letter >= 'A' && letter <= 'Z') || letter == '{') << int(letter.unicode());
  }
}

TEST(AnyText, IsLaidOutDrawnAndTouched) {
  Fuzzer fuzzer;
  QImage canvas(100, 60, QImage::Format_ARGB32_Premultiplied);
  QPainter painter(&canvas);
  for (int round = Fuzzer::rounds(400); round > 0 && !HasFailure(); --round) {
    const QString text = fuzzer.text({"会议纪要", "。", "“", "quarterly ", "שלום ", "ก็", "\u00ad", "\u200b"});
    TRACE_TEXT(text);
    ParagraphStyle style;
    style.lineBreak = LineBreak(fuzzer.below(int(LineBreak::kTruncateMiddle) + 1));
    const QSizeF limit(fuzzer.oneOf({0, 1, 15, 60, 200}), fuzzer.oneOf({0, 17, 40, 100000}));
    const TextLayout layout(AttributedText(text, Font::system(14)), style, limit, fuzzer.below(3));
    layout.draw(painter, {}, Qt::black);
    const QPointF point(fuzzer.below(100), fuzzer.below(60));
    EXPECT_LT(layout.characterAt(point), text.size());
    EXPECT_TRUE(std::isfinite(layout.caretRect(layout.gapAt(point)).x()));
  }
}
