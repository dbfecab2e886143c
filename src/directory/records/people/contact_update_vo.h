#pragma once

#include "protocol/codec/base_vo.h"

// The user's own card, changed.
class ContactUpdateVo : public BaseVo<ContactUpdateVo> {
 public:
  QString personId;
  QString parentId;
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
  QString description;

  void fields(auto& f) {
    f(personId, parentId, type, account, name, remark, avatar, sex, post, email, address, mobile, tel,
      country, province, city, description);
  }
};
