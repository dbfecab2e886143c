#pragma once

#include "protocol/codec/base_vo.h"

// No command brings any of these.

// Everything that the directory knows of a person or a department.
struct ContactVo {
  QString contactId, parentId, idOld, parentIdOld;
  QString type, account, name, remark, avatar, sex, post;
  QString email, address, mobile, tel;
  QString country, province, city;
  QString description, updateTime;

  void fields(auto& f) {
    f(contactId, parentId, idOld, parentIdOld, type, account, name, remark, avatar, sex, post, email, address,
      mobile, tel, country, province, city, description, updateTime);
  }
};

class ContactsVo : public BaseVo<ContactsVo> {
 public:
  quint32 count = 0;
  QList<ContactVo> contacts;

  void fields(auto& f) { f(count, counted(contacts, count)); }
};

// An organisation, with the address of its server or without.
class DomainSVo : public BaseVo<DomainSVo> {
 public:
  QString domain, ip;

  void fields(auto& f) { f(domain, ip); }
};

class DomainGVo : public BaseVo<DomainGVo> {
 public:
  QString domain;

  void fields(auto& f) { f(domain); }
};
