#pragma once

#include <QList>

class StoredObject;

// Requests to the servers, made of what is stored.
class CommManager {
 public:
  // Tells the server, and so the user's other devices, up to which message each conversation or item has been
  // read. The row of call records stands for all of them. What never came from the server is left out.
  static void readStateSet(const QList<StoredObject*>& objects);
};
