#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

class Person;
class SaveContext;

struct ContactSearchMultipleResultPersonOne {
  QString personId;
  QString parentId;
  QString type;
  QString account;
  QString name;
  QString remark;
  QString avatar;
  QString sex;
  QString post;
  QString updateTime;

  qint64 id() const { return personId.toLongLong(); }
  // The stored person; one who isn't known yet is stored as found. Null when the row names nobody.
  Person* toPerson(SaveContext& save) const;

  void fields(auto& f) { f(personId, parentId, type, account, name, remark, avatar, sex, post, updateTime); }
};

struct ContactSearchMultipleResultDomainOne {
  QString domainName;
  quint32 personCount = 0;
  QList<ContactSearchMultipleResultPersonOne> persons;

  void fields(auto& f) {
    f(domainName, personCount, counted(persons, personCount));
    if (f.decoding) {
      persons.removeIf([](const auto& person) { return person.type == "1"; });
      personCount = quint32(persons.size());
    }
  }
};

// Who was found, by organisation. Departments among the rows are left out.
class ContactSearchMultipleResult : public BaseVo<ContactSearchMultipleResult> {
 public:
  quint32 domainCount = 0;
  QList<ContactSearchMultipleResultDomainOne> domains;

  void fields(auto& f) { f(domainCount, counted(domains, domainCount)); }
};

inline const Received<ContactSearchMultipleResult> receivedContactSearchMultipleResult{207};

// One page of what was found, without organisations. No command brings it.
class ContactSearchMultipleResult2 : public BaseVo<ContactSearchMultipleResult2> {
 public:
  quint32 totoalCount = 0;
  quint32 numOfCurrentPage = 0;
  quint32 pageNum = 0;
  QList<ContactSearchMultipleResultPersonOne> persons;

  void fields(auto& f) { f(totoalCount, numOfCurrentPage, pageNum, counted(persons, totoalCount)); }
};
