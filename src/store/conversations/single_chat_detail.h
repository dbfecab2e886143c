#pragma once

#include "store/conversations/single_chat.h"

// A message of a SingleChat, or the record of a call.
class SingleChatDetail : public BaseChat {
  ENTITY(SingleChatDetail, BaseChat);
  ATTRIBUTE(qint16, type, Type, -1);        // 0 and above: a call
  ATTRIBUTE(qint16, status, Status, -1);    // of a call
  ATTRIBUTE(qint16, usbLink, UsbLink, -1);  // on the line to the own computer: 9 written here, 7 there
  ATTRIBUTE(QString, callTime, CallTime);
  ATTRIBUTE(QString, freeswitchIp, FreeswitchIp);
  ATTRIBUTE(QString, freeswitchPort, FreeswitchPort);
  ATTRIBUTE(objects::Time, endTime, EndTime);
  TO_ONE(SingleChat, singleChat, SingleChat);
  INDEX("singleChat,logTime,self,type");  // a history is counted without its calls

  BaseChat* conversation() const override { return singleChat(); }
  Addressee addressee() const override;

  // How long the call was.
  QString callTimeString() const;
};
