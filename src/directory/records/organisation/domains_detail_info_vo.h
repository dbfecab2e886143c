#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

class SaveContext;

// A row of the directory: type "1" is a department, "2" a person. All values are texts.
struct PersonVo {
  QString personId;
  QString parentId;
  QString type;
  QString account;
  QString name;
  QString remark;
  QString avatar;
  QString updateTime;
  QString bindMail;
  QString bindPhone;
  QString bindNickName;

  // Whether the rows tell the bound addresses, which only servers of mode 2 do.
  bool hasBindFields = isOfSecondMode();
  static bool isOfSecondMode();  // the account that is signed in

  // The one who has signed in.
  bool isUser() const;

  void fields(auto& f) {
    f(personId, parentId, type, account, name, remark, avatar, updateTime);
    if (hasBindFields) f(bindMail, bindPhone, bindNickName);
  }
};

struct DomainAndPersonsVo {
  QString domain;
  quint32 personCount = 0;
  QList<PersonVo> personVos;

  // Makes the rows the organisation's departments and persons. What was marked deleted lives again; what the
  // rows don't name stays as it is. Tells whether a person has come back to life.
  bool persistentInContext(SaveContext& save) const;

  void fields(auto& f) { f(domain, personCount, counted(personVos, personCount)); }
};

// The departments and persons of the organisations.
class DomainsDetailInfoVo : public BaseVo<DomainsDetailInfoVo> {
 public:
  quint32 count = 0;
  QList<DomainAndPersonsVo> domains;

  // The same rows for one save after the other, none with more than so many persons; at least one slice. The
  // departments all stand in the first.
  QList<QList<DomainAndPersonsVo>> slices(int mostPersons) const;

  void fields(auto& f) { f(count, counted(domains, count)); }
};

inline const Received<DomainsDetailInfoVo> receivedDomainsDetailInfoVo{81};
