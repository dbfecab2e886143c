#pragma once

#include <QString>

class Person;

// What tells a person from others of the same name: the account; where people sign up on their own, the first
// that they have of mail address, phone number, nickname and account.
QString accountLineOf(const Person& person);
// "Name (account line)".
QString nameWithAccountOf(const Person& person);
