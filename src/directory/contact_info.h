#pragma once

#include "platform/objects/stored_object.h"

class Person;

// A person's card.
class ContactInfo : public StoredObject {
  ENTITY(ContactInfo, StoredObject);
  ATTRIBUTE(QString, address, Address);
  ATTRIBUTE(QString, city, City);
  ATTRIBUTE(QString, country, Country);
  ATTRIBUTE(QString, desp, Desp);
  ATTRIBUTE(QString, email, Email);
  ATTRIBUTE(QString, mobile, Mobile);
  ATTRIBUTE(QString, post, Post);
  ATTRIBUTE(QString, province, Province);
  ATTRIBUTE(QString, tel, Tel);
  ATTRIBUTE(qint16, sex, Sex);  // 1 male, 2 female
  TO_ONE(Person, person, Person, "contactInfo");
};
