#include "utilities/links.h"

#include <gtest/gtest.h>

namespace {

QStringList targets(const QString& text) {
  QStringList found;
  for (const TextLink& link : text::calculateLink(text)) {
    const QString shown = text.mid(link.location, link.length);
    EXPECT_TRUE(link.target.endsWith(shown)) << qPrintable(shown);
    found += (link.kind == TextLink::Kind::kPhoneNumber ? "tel " : "") + link.target;
  }
  return found;
}

}  // namespace

TEST(Links, AreFoundInTheTextsThatPeopleWrite) {
  const std::pair<QString, QStringList> cases[] = {
      {"看http://a.cn/b?c=1，好", {"http://a.cn/b?c=1"}},
      {"见 www.baidu.com/s。", {"http://www.baidu.com/s"}},
      {"网址:Example.COM:8080/x y", {"http://Example.COM:8080/x"}},
      {"(see http://a.cn/x_(y)).", {"http://a.cn/x_(y)"}},
      {"https://a.cn/?u=http://b.cn", {"https://a.cn/?u=http://b.cn"}},
      {"xhttps://a.cn!", {"https://a.cn"}},
      {"**https://a.cn/x**", {"https://a.cn/x"}},
      {"https://a.cn/x,http://b.cn/1,2;https://c.cn", {"https://a.cn/x", "http://b.cn/1,2", "https://c.cn"}},
      {"请看https://a.cn/@li/2@张伟 ", {"https://a.cn/@li/2"}},
      {"😀写信给li.si@corp.com.cn吧", {"mailto:li.si@corp.com.cn"}},
      {"a.com@b.cn 和 b.cn", {"mailto:a.com@b.cn", "http://b.cn"}},
      {"电话13812345678或138-1234-5678、+86 138 1234 5678",
       {"tel 13812345678", "tel 138-1234-5678", "tel +86 138 1234 5678"}},
      {"010-12345678 057112345678 400-123-4567 +4930123456",
       {"tel 010-12345678", "tel 057112345678", "tel 400-123-4567", "tel +4930123456"}},
      {"总机021-5550 1003转12，传真0571-123-4567", {"tel 021-5550 1003", "tel 0571-123-4567"}},
      {"Tel: +86-21-5550 1003, +86 571 88886666", {"tel +86-21-5550 1003", "tel +86 571 88886666"}},
      {"14:05 010 65551234 王总，李工138-12345678 0571 8888 6666",
       {"tel 010 65551234", "tel 138-12345678", "tel 0571 8888 6666"}},
      {"电话(021)58886666，传真(0571) 8888-6666", {"tel (021)58886666", "tel (0571) 8888-6666"}},
      {"前台（010）6555 1234（转12）", {"tel （010）6555 1234"}},
      {"2024-03-05 14:07, 20240305140709, 12.50元, 13812345678.00, id A13812345678, 6222021381234567890", {}},
      {"6222 0212 3456 7890, 6222-0212-3456-7890", {}},
      {"3.5 a.b readme.txt file:///etc/x.cn javascript:alert(1) yw://nav.cn/x goto:1", {}},
      {"java.net.ConnectException at java.io.FileReader, order.net_price, a.com.cn.Main", {}},
      {"http:// http://。", {}},
      {"", {}},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(targets(text), expected) << qPrintable(text);
}

// A search that went back over the text for each character would not come to the end of a megabyte.
TEST(Links, DoNotHangOnHostileTexts) {
  for (const char* piece : {"a", "a.", "a-", "1", "a@", "http://", "www.", "(", "a.com", "+1", "http://a("}) {
    targets(QString(piece).repeated(1000000 / int(strlen(piece))));
  }
}
