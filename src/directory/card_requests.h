#pragma once

#include "platform/objects/store_watch.h"

class Person;

// Asks the server who somebody is whom the directory doesn't tell of. One request at a time is on its way, so
// what the user sends never waits behind hundreds of them. What the loss of the connection or the end of the
// program has cut off goes on after the next login.
namespace card_requests {

// Once, at launch.
void prepare();

// Any thread. Between two logins each person is asked for once.
void ask(qint64 personId);
// The same when the person's card has never come: the name is still a number.
void askIfUnknown(const Person& person);
// Main thread: the server has yet to tell who this is.
bool isAwaited(qint64 personId);
// For a screen that shows the person's card: it is fetched anew whenever the directory has news of him. Main
// thread.
StoreWatch follow(const Person& person);

}  // namespace card_requests
