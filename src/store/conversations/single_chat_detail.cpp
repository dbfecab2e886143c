#include "store/conversations/single_chat_detail.h"

QString SingleChatDetail::callTimeString() const {
  auto length = qint64(endTime() - logTime());
  QString seconds = QString::number(length % 60);
  if (length < 60) return seconds + "秒";
  return QString::number(length / 60) + "分" + seconds.rightJustified(2) + "秒";
}
