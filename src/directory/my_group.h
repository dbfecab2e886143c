#pragma once

#include "platform/objects/stored_object.h"

class Person;

// A grouping of friends.
class MyGroup : public StoredObject {
  ENTITY(MyGroup, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, orderId, OrderId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(double, clientTime, ClientTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_MANY(Person, members, Members);
  INDEX("sId");

  // For trees and pickers.
  bool open = false;
  bool isSelect = false;
};
