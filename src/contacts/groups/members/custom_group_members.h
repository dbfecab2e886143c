#pragma once

#include "ui_kit/status/pending_request.h"

#include <optional>

class CustomGroup;
class Person;

// Changes who is in a contact group. Each request carries the whole list, so one that follows before the
// answer has to build on the last one sent: otherwise it would undo it. A screen keeps this as a member.
class CustomGroupMembers {
 public:
  CustomGroupMembers(CustomGroup* group, PendingRequest& request) : group_(group), request_(request) {}

  // As they are once everything under way has been accepted.
  QList<Person*> members() const;
  void add(const QList<Person*>& persons);  // behind the progress display
  // `ended` runs when the store has the outcome, whichever it is.
  void remove(const QList<Person*>& persons, std::function<void()> ended = {});

 private:
  void send(const QList<Person*>& members, PendingRequest::Progress progress, std::function<void()> ended);

  CustomGroup* const group_;
  PendingRequest& request_;
  std::optional<QList<Person*>> lastSent_;
  quint32 lastTransid_ = 0;
};
