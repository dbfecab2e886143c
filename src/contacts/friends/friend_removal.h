#pragma once

#include <functional>

class Person;

// Ending a friendship. It outlives the card from which it began: whenever the server answers, the user is
// told how it went, and a former friend leaves the contact groups. Main thread.
namespace friend_removal {

// The block runs when the server has got the request.
void begin(Person* person, std::function<void()> didSend);

}  // namespace friend_removal
