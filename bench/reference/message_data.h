#pragma once

#include <QString>

// The messages that both sides of the store's bars write and read. Message i belongs to conversation i % 10;
// its time rises with i.
struct MessageData {
  QString content;
  QString style;
  double logTime;  // seconds since 2001
  qint64 recvSid;
  qint64 sendSid;
  qint64 sender;  // a person's key, 1 to 40
  int state;
  int conversation;  // 0 to 9
};

inline constexpr int kConversations = 10;

inline MessageData messageData(int i) {
  static const QString phrases[] = {
      QStringLiteral("会议改到下午三点，地点不变，请提前十分钟到。"),
      QStringLiteral("好的，收到！"),
      QStringLiteral("The figures for last week are in the shared folder, please check the second sheet."),
      QStringLiteral("合同第七条的措辞我改了一下，你看看行不行？行的话今天就发给客户。"),
      QStringLiteral("😀 周末愉快"),
      QStringLiteral("谁知道打印机在哪儿领墨盒？"),
  };
  return {phrases[i % 6] + QString::number(i),
          QStringLiteral("A"),
          700000000.0 + i * 7,
          1000000 + i,
          0,
          1 + i % 40,
          17,
          i % kConversations};
}
