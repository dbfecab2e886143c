#pragma once

#include <memory>

class Person;
class TQAlertView;

// What pops up over a list for the person whose row was tapped. Main thread.
namespace person_popup {

// Picture and name, which lead to the card, "message" and "call". The user's own row opens the card at once;
// then there is no popup.
std::shared_ptr<TQAlertView> show(Person* person);
void dismiss();  // whoever turns to something else has done with it

// Asks whether the person's card is to go to the partner of the chat below. Yes posts the notification, with
// the person's ObjectId, and goes back.
inline constexpr char kSendBusinessCardNotification[] = "kSendBusinessCardNotification";
std::shared_ptr<TQAlertView> confirmBusinessCard(Person* person, const Person& partner);

// Says so, and answers false, when the user or the person is isolated.
bool checkIsolation(const Person& person);

}  // namespace person_popup
