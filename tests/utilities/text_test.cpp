#include "utilities/text.h"

#include "utilities/data_util.h"
#include "utilities/dates.h"
#include "utilities/digests.h"
#include "utilities/triple_des.h"
#include "utilities/utility.h"

#include "platform/base/manual_clock.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

TEST(Text, TellsBlanksFromContent) {
  struct Case {
    QString text;
    bool isNull, isNullOrControl;
    QString trimmed;
  };
  const QString wideBlank = "\u3000";
  const Case cases[] = {
      {QString(), true, true, ""},
      {" \t\r\n\f", true, false, ""},
      {"\r\n\u2028", false, true, "\u2028"},
      {" \n a b \t", false, false, "a b"},
      {wideBlank, false, false, wideBlank},
      {" \u00a0 ", false, false, "\u00a0"},
      {"\u200b\x01", false, true, "\u200b\x01"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(text::isNullString(c.text), c.isNull) << qPrintable(c.text);
    EXPECT_EQ(text::isNullOrControlChar(c.text), c.isNullOrControl) << qPrintable(c.text);
    EXPECT_EQ(text::trim(c.text), c.trimmed) << qPrintable(c.text);
  }
}

TEST(Text, FindsAndSplits) {
  EXPECT_TRUE(text::isContainString("报表.xls", "报表"));
  EXPECT_FALSE(text::isContainString("报表.XLS", "xls"));
  EXPECT_FALSE(text::isContainString("a", ""));
  EXPECT_EQ(text::splitWithString("a||b|", "|"), (QStringList{"a", "", "b", ""}));
  EXPECT_EQ(text::splitWithString("", "|"), QStringList{""});
  EXPECT_EQ(text::splitWithCharacters("3,1001|9,0|", "|,"), (QStringList{"3", "1001", "9", "0", ""}));
}

TEST(Text, AcceptsWholeNumbersOfAnyLength) {
  for (const char* number : {"0", " -12", "+7", "13812345678", "99999999999999999999999"}) {
    EXPECT_TRUE(text::isPureInt(number)) << number;
  }
  for (const char* other : {"", " ", "-", "1.5", "12 ", "a1", "1a", "--1", "１"}) {
    EXPECT_FALSE(text::isPureInt(other)) << other;
  }
}

TEST(Text, FormatsSizesAndAddresses) {
  const std::pair<quint64, QString> sizes[] = {{0, "0B"},
                                               {1023, "1023B"},
                                               {1024, "1KB"},
                                               {1535, "1KB"},
                                               {1536, "2KB"},
                                               {1048576, "1024KB"},
                                               {1048577, "1.00MB"},
                                               {1073741824, "1024.00MB"},
                                               {1610612736, "1.50GB"}};
  for (const auto& [bytes, text] : sizes) EXPECT_EQ(text::getUnitOfSize(bytes), text);
  EXPECT_EQ(text::ipStringFromLong(3232235777), "192.168.1.1");
  EXPECT_EQ(text::ipStringFromLong(qint32(3232235777)), "192.168.1.1");
}

TEST(Text, DropsHtmlTagsOnly) {
  const std::pair<QString, QString> cases[] = {
      {"<p class=\"a\">请 <b>审批</b><br/></p>", "请 审批"},
      {"a < b, 3<4 &lt;", "a < b, 3<4 &lt;"},
      {"<!-- x --><?xml?>y", "y"},
      {"a <b", "a <b"},
      {"<", "<"},
  };
  for (const auto& [html, text] : cases) EXPECT_EQ(text::filterHtmlTag(html), text);
}

TEST(Digests, GiveTheFormsThatServersExpect) {
  EXPECT_EQ(digests::md5("abc"), "900150983CD24FB0D6963F7D28E17F72");
  EXPECT_EQ(Utility::md5("kOpenGesturesPassword"), kOpenGesturesPasswordKey);
  EXPECT_EQ(Utility::md5("kGesturesPassword"), kGesturesPasswordKey);
  EXPECT_EQ(Utility::md5(QString()), "");
  EXPECT_EQ(digests::sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(digests::dataWithInt32(-2), QByteArray("\xff\xff\xff\xfe"));

  QTemporaryDir folder;
  QFile file(folder.filePath("large"));
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  file.write(QByteArray(40000, 'x'));
  file.close();
  EXPECT_EQ(digests::getMd5withFilePath(file.fileName()), digests::md5(QString(40000, 'x')).toLower());
  EXPECT_TRUE(digests::getMd5withFilePath(folder.filePath("missing")).isNull());
  EXPECT_TRUE(digests::getMd5withFilePath(folder.path()).isNull());
}

TEST(Digests, ReadBase64Strictly) {
  const std::pair<QString, std::optional<QByteArray>> cases[] = {{"5byg5LiJ", "张三"},
                                                                 {"YQ==", "a"},
                                                                 {"YQ", "a"},
                                                                 {" Y\r\nWI= ", "ab"},
                                                                 {"", ""},
                                                                 {"Y", std::nullopt},
                                                                 {"YWJjZ", std::nullopt},
                                                                 {"Y===", std::nullopt},
                                                                 {"YQ=a", std::nullopt},
                                                                 {"YW-_", std::nullopt},
                                                                 {"张", std::nullopt}};
  for (const auto& [text, bytes] : cases)
    EXPECT_EQ(digests::decodeBase64WithString(text), bytes) << qPrintable(text);
}

TEST(Dates, WriteAndReadTheProgramsFormats) {
  const double date = *dates::dateFromString("2024-03-05 14:07:09");
  const std::pair<QString, QString> formats[] = {
      {"yyyyMMddHHmmss", "20240305140709"},
      {"MM月dd日 HH:mm", "03月05日 14:07"},
      {"yyyy'年'MM'月'dd'日' HH:mm:ss", "2024年03月05日 14:07:09"},
      {"yyyy-MM-dd HH:MM:SS", "2024-03-05 14:03:45"},
      {"hh:mm a", "02:07 PM"},
  };
  for (const auto& [pattern, text] : formats) EXPECT_EQ(dates::stringWithFormat(date + 0.456, pattern), text);
  EXPECT_EQ(dates::dateString(date), "2024-03-05 14:07:09");
  for (const char* text :
       {"", "2024-03-05", "2024-13-05 14:07:09", "2024-02-30 14:07:09", "2024-03-05 14:07:09 x"}) {
    EXPECT_FALSE(dates::dateFromString(text)) << text;
  }
  EXPECT_EQ(dates::dateFromString("05.03.2024", "dd.MM.yyyy"), dates::dateFromString("2024-03-05 00:00:00"));
}

TEST(Dates, FollowTheUserIntoAnotherTimeZone) {
  const QByteArray home = qgetenv("TZ");
  constexpr double kDate = 1'709'647'629;
  for (const auto [zone, text] : {std::pair{"Asia/Shanghai", "2024-03-05 22:07:09"},
                                  {"America/New_York", "2024-03-05 09:07:09"},
                                  {"CST-8", "2024-03-05 22:07:09"}}) {
    qputenv("TZ", zone);
    tzset();
    EXPECT_EQ(dates::dateString(kDate), text);
    EXPECT_EQ(dates::dateFromString(text), kDate);
  }
  home.isNull() ? qunsetenv("TZ") : qputenv("TZ", home);
  tzset();
}

TEST(Dates, CountDaysInTheCalendar) {
  const double noon = *dates::dateFromString("2024-03-05 12:00:00");
  ManualClock clock(noon);
  EXPECT_TRUE(dates::isToday(noon + 11 * 3600));
  EXPECT_FALSE(dates::isToday(noon + 12 * 3600));
  EXPECT_EQ(dates::dateString(dates::dateAfterDay(noon, -30)), "2024-02-04 12:00:00");
  EXPECT_EQ(dates::getFormatYearMonthDay(noon), "20240305");
  EXPECT_EQ(dates::getYear(noon) * 10000 + dates::getMonth(noon) * 100 + dates::getDay(noon), 20240305);
  EXPECT_EQ(dates::timeSinceReferenceWithTimeSince1970(978307201), 1);
  EXPECT_EQ(dates::timeSinceReferenceWithTimeSince2001(1), 978307201);
}

TEST(Pinyin, GivesTheLettersThatNamesAreSortedBy) {
  const std::pair<QString, QString> letters[] = {
      {"张San1", "zSan1"}, {"", ""}, {"单曾仇阚", "szqk"}, {"一龦", "y{"}, {"Ł", "A"}};
  for (const auto& [name, expected] : letters)
    EXPECT_EQ(DataUtil::getPinyinLetter(name), expected) << qPrintable(name);
  const std::pair<QString, QString> first[] = {{"", "{"},      {"李四", "l"}, {"bob", "b"},
                                               {"Émile", "É"}, {"7", "{"},    {"兙", "{"},
                                               {"あ", "{"},    {"😀", "{"},    {"_a", "{"}};
  for (const auto& [name, expected] : first)
    EXPECT_EQ(DataUtil::getFirstPinyinLetter(name), expected) << qPrintable(name);
}

TEST(TripleDes, IsReadWithItsKeyOnly) {
  const QByteArray key = "0123456789abcdefghijklmn", other = "0123456789abcdefghijklmX";
  // Written by another program.
  EXPECT_EQ(triple_des::decrypt("AQIDBAUGBwhn48ss/YUkeGITJod5swh0", key), "张三 signs in");
  for (const QString& text : {QString(""), QString("12345678"), QString(1000, QChar(0x5f20))}) {
    const QString cipher = triple_des::encrypt(text, key);
    EXPECT_EQ(triple_des::decrypt(cipher, key), text);
    EXPECT_NE(triple_des::encrypt(text, key), cipher) << "equal texts can't be told by their ciphers";
  }
  EXPECT_EQ(triple_des::decrypt("AQIDBAUGBwhn48ss/YUkeGITJod5swh0", other), std::nullopt);
  EXPECT_TRUE(triple_des::encrypt("a", "short").isNull());
  for (const char* broken : {"", "AQIDBAUGBwg=", "AQIDBAUGBwhn48ss", "?"}) {
    EXPECT_EQ(triple_des::decrypt(broken, key), std::nullopt) << broken;
  }
}
