#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

class Person;
class SaveContext;

// A person's card.
class ContactSelectSingleResult : public BaseVo<ContactSelectSingleResult> {
 public:
  QString person_id;
  QString parent_id;
  QString type;
  QString account;
  QString name;
  QString remark;
  QString avatar;
  QString sex;
  QString post;
  QString email;
  QString address;
  QString mobile;
  QString tel;
  QString country;
  QString province;
  QString city;
  QString descrip;
  QString bindMail;
  QString bindPhone;
  QString bindNickName;
  QString updateTime;  // not on the wire

  void fields(auto& f) {
    f(person_id, parent_id, type, account, name, remark, avatar, sex, post, email, address, mobile, tel,
      country, province, city, descrip, bindMail, bindPhone, bindNickName);
  }

  // Stores the user's own card, from which the account gets its person at the first login. Null when the card
  // names nobody.
  Person* persistentInContext(SaveContext& save) const;
};

inline const Received<ContactSelectSingleResult> receivedContactSelectSingleResult{83};
