#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/alerts/tq_alert_view.h"

class CustomGroup;
struct ContactConfMultipleOne;
class FriendResultHandle;
class Person;
class ValidationChatDetail;
class ViewController;

// What a card does about being friends with its person: asking, answering a request, deleting; and what it
// tells when the server has answered. It belongs to the card.
class FriendActions {
 public:
  // `request` is the item that the card answers, if any.
  FriendActions(ViewController& card, Person* person, ValidationChatDetail* request);

  // Results are only told while the card is in front.
  void setIsInFront(bool isInFront);

  // Asks whether the account still exists, and goes on to the choice of contact groups, which sends the
  // request.
  void addContact();
  // A request without a text.
  void sendCheckMessage();
  void agree();
  void agreeAndAdd();
  void reject();
  void confirmDeletion();

 private:
  void reply(quint16 answer, const char* remark);
  void contactConfSelectMultiNotify(const Notification& notice);
  void addFriendButtonNotify(const QList<ContactConfMultipleOne>& confs);
  void handleAddFriendResult(const FriendResultHandle& result);
  void handleAddFriendReplayResult(const FriendResultHandle& result);
  void popToSearchView();

  ViewController& card_;
  Person* const person_;
  ValidationChatDetail* const request_;
  std::vector<Observation> results_;
  Observation settings_;
  bool isAsking_ = false;               // addContact() waits for its answer
  bool noNeedShowUserDeleted_ = false;  // the user has asked, and hears of it that way
  // The last choice, for the next time the chooser is opened.
  const std::shared_ptr<CustomGroup*> pickedGroup_ = std::make_shared<CustomGroup*>();
  const std::shared_ptr<TQAlertViewDelegate> deleteAnswers_ = std::make_shared<TQAlertViewDelegate>();
};
