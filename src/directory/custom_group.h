#pragma once

#include "platform/objects/stored_object.h"

class ChatBackground;
class Person;

// A contact group of the user.
class CustomGroup : public StoredObject {
  ENTITY(CustomGroup, StoredObject);
  ATTRIBUTE(qint64, sId, SId);  // 0: all friends
  ATTRIBUTE(qint64, orderId, OrderId);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(double, clientTime, ClientTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_MANY(Person, members, Members, "customGroups");
  TO_ONE(ChatBackground, chatBackground, ChatBackground, "customGroup");
  INDEX("sId");

  // For trees and pickers.
  bool open = false;
  bool isSelect = false;
};
