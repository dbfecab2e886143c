#include "store/conversations/single_chat_detail.h"

#include "directory/person.h"
#include "store/conversations/addressee.h"

Addressee SingleChatDetail::addressee() const {
  if (usbLink() == -1) return BaseChat::addressee();
  // To the own computer the user writes as to himself.
  return {quint32(usbLink()), sender() ? sender()->personId() : 0};
}

QString SingleChatDetail::callTimeString() const {
  auto length = qint64(endTime() - logTime());
  QString seconds = QString::number(length % 60);
  if (length < 60) return seconds + "秒";
  return QString::number(length / 60) + "分" + seconds.rightJustified(2) + "秒";
}
