#include "service/people/directory_desk.h"

#include "directory/records/organisation/domain_group_vo.h"
#include "directory/records/organisation/domains_detail_info_vo.h"
#include "directory/records/organisation/isolation_id_vo.h"
#include "directory/records/organisation/organization_conf_select.h"
#include "directory/records/organisation/organization_conf_select_result_vo.h"
#include "directory/records/people/contact_conf_select_multiple.h"
#include "directory/records/people/contact_conf_select_multiple_result.h"
#include "directory/records/people/contact_priv.h"
#include "directory/records/people/contact_search_multiple.h"
#include "directory/records/people/contact_search_multiple_result.h"
#include "directory/records/people/contact_select_multiple.h"
#include "directory/records/people/contact_select_single_result.h"
#include "directory/records/people/contact_select_single_vo.h"
#include "directory/records/people/contact_update_vo.h"
#include "directory/records/people/delete_contacts_vo.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/trans_ack2.h"
#include "transfer/records/avatar_update_vo.h"

namespace {

// What has changed in one company since then.
DomainAndPersonsVo rowsOf(const Organisation& organisation, const QString& domain, quint32 since) {
  DomainAndPersonsVo company;
  company.domain = domain;
  if (since < Organisation::kFounded) {
    for (const auto& department : organisation.departments()) {
      if (department.domain != domain) continue;
      company.personVos.append({.personId = QString::number(department.id),
                                .parentId = QString::number(department.parentId),
                                .type = "1",
                                .account = QString::number(department.id),
                                .name = department.name,
                                .avatar = "0",
                                .updateTime = QString::number(Organisation::kFounded)});
    }
  }
  for (const auto& person : organisation.persons()) {
    if (person.updateTime <= since || person.domain() != domain) continue;
    company.personVos.append({.personId = QString::number(person.id),
                              .parentId = QString::number(person.departmentId),
                              .type = "2",
                              .account = person.account,
                              .name = person.name,
                              .remark = person.remark,
                              .avatar = person.avatar,
                              .updateTime = QString::number(person.updateTime),
                              .bindMail = person.bindMail,
                              .bindPhone = person.bindPhone,
                              .bindNickName = person.account});
  }
  for (PersonVo& row : company.personVos) row.hasBindFields = organisation.serverMode == 2;
  return company;
}

}  // namespace

DirectoryDesk::DirectoryDesk(SessionServer& server, Organisation& organisation)
    : server_(server), organisation_(organisation) {
  answerOrganisation();
  answerCards();
  answerSearch();
  answerPictures();
}

void DirectoryDesk::change(const Organisation::Person& person) {
  Organisation::Person changed = person;
  changed.updateTime = changes_.ofNextChange();
  organisation_.change(changed);
  BareHeader notice;
  notice.setCmd(118);
  for (const auto& colleague : organisation_.persons()) server_.push({colleague.id}, notice);
}

void DirectoryDesk::answerOrganisation() {
  server_.answer<OrganizationConfSelect>(202, [this](const Request& from, const OrganizationConfSelect&) {
    OrganizationConfSelectResultVo switches;
    switches.setCmd(203);
    switches.updateTime = from.time;
    switches.settings = {0, organisation_.mode, 0, 0, 1};  // who counts as a contact; the feed is on
    switches.countFields();
    from.session.push(switches);
  });
  server_.answer<MessageAck>(78, [this](const Request& from, const MessageAck&) {
    if (organisation_.companies().size() == 1) return from.session.push(79, QByteArray(4, '\0'));
    DomainGroupVo group;
    group.setCmd(79);
    group.gId = 1;
    group.groupName = "合作伙伴";
    for (const auto& [domain, name] : organisation_.companies()) group.domainsVo.append({domain, name});
    group.countFields();
    from.session.push(group);
  });
  server_.answer<MessageAck>(67, [this](const Request& from, const MessageAck&) {
    DeleteContactsVo gone;
    gone.setCmd(68);
    gone.updateTime = from.time;
    gone.ids = organisation_.removed();
    from.session.push(gone);
  });
  server_.answer<BareHeader>(57, [this](const Request& from, const BareHeader&) {
    for (const quint32 type : {1, 2, 3, 4}) {
      IsolationIdVo barred;
      barred.setCmd(58);
      barred.type = type;
      if (type <= 2)
        barred.ids = type == 1 ? organisation_.isolatedPersons : organisation_.isolatedDepartments;
      if (type <= 2 && from.session.login().mayOnlyRead) barred.ids = {0};  // the user himself
      barred.countFields();
      from.session.push(barred);
    }
  });
  server_.answer<MessageAck>(124, [this](const Request& from, const MessageAck&) {
    ContactPriv seen;
    seen.setCmd(125);
    seen.updateTime = from.time;
    seen.deptAccounts = organisation_.granted;
    from.session.push(seen);
  });
  server_.answer<ContactSelectMultiple>(
      80, [this](const Request& from, const ContactSelectMultiple& request) {
        DomainsDetailInfoVo answer;
        answer.setCmd(81);
        for (const auto& [domain, name] : organisation_.companies()) {
          // 3 asks for the other companies alone.
          if (request.type != 3 || domain != Organisation::kDomain)
            answer.domains.append(rowsOf(organisation_, domain, request.updateTime));
        }
        answer.countFields();
        from.session.push(answer);
      });
}

void DirectoryDesk::answerCards() {
  server_.answer<ContactSelectSingleVo>(
      82, [this](const Request& from, const ContactSelectSingleVo& request) {
        const auto* person = organisation_.personWithId(request.mid == 0 ? from.personId() : request.mid);
        if (!person) return;
        ContactSelectSingleResult card;
        card.setCmd(83);
        card.person_id = QString::number(person->id);
        card.parent_id = QString::number(person->departmentId);
        card.type = "2";
        card.account = card.bindNickName = person->account;
        card.email = person->email;
        card.bindMail = person->bindMail;
        card.bindPhone = person->bindPhone;
        card.name = person->name;
        card.remark = person->remark;
        card.avatar = person->avatar;
        card.sex = person->sex;
        card.post = person->post;
        card.address = person->address;
        card.mobile = person->mobile;
        card.tel = person->tel;
        card.country = person->country;
        card.province = person->province;
        card.city = person->city;
        card.descrip = person->description;
        from.session.push(card);
      });
  server_.answer<ContactUpdateVo>(11, [this](const Request& from, const ContactUpdateVo& card) {
    const auto* known = organisation_.personWithId(from.personId());
    if (!known) return;
    Organisation::Person person = *known;
    person.remark = card.remark;
    person.avatar = card.avatar;
    person.sex = card.sex;
    person.email = card.email;
    person.post = card.post;
    person.address = card.address;
    person.mobile = card.mobile;
    person.tel = card.tel;
    person.country = card.country;
    person.province = card.province;
    person.city = card.city;
    person.description = card.description;
    change(person);
  });
}

void DirectoryDesk::answerSearch() {
  server_.answer<ContactSearchMultiple>(
      206, [this](const Request& from, const ContactSearchMultiple& request) {
        ContactSearchMultipleResultDomainOne company;
        company.domainName = Organisation::kDomain;
        const auto matches = [](const QString& text, const QString& wanted) {
          return !wanted.isEmpty() && text.contains(wanted, Qt::CaseInsensitive);
        };
        for (const auto& person : organisation_.persons()) {
          if (!matches(person.account, request.mailBox) && !matches(person.name, request.name)) continue;
          company.persons.append({.personId = QString::number(person.id),
                                  .parentId = QString::number(person.departmentId),
                                  .type = "2",
                                  .account = person.account,
                                  .name = person.name,
                                  .remark = person.remark,
                                  .avatar = person.avatar,
                                  .sex = person.sex,
                                  .post = person.post,
                                  .updateTime = QString::number(person.updateTime)});
        }
        ContactSearchMultipleResult answer;
        answer.setCmd(207);
        if (!company.persons.isEmpty()) answer.domains = {company};
        answer.countFields();
        from.session.push(answer);
      });
  server_.answer<ContactConfSelectMultiple>(
      204, [this](const Request& from, const ContactConfSelectMultiple& request) {
        ContactConfSelectMultipleResult answer;
        answer.setCmd(205);
        answer.type = request.type;
        for (const quint32 id : request.personIds) {
          if (const auto* person = organisation_.personWithId(id))
            answer.personConfs.append({id, person->friendCheck});
        }
        answer.countFields();
        from.session.push(answer);
      });
}

void DirectoryDesk::answerPictures() {
  server_.answer<AvatarUpdateVo>(39, [this](const Request& from, const AvatarUpdateVo& picture) {
    const auto* known = organisation_.personWithId(from.personId());
    if (!known || picture.data.isEmpty()) return;
    Organisation::Person person = *known;
    person.avatar = "10000";  // a picture of one's own
    if (didGetPicture) didGetPicture(person.id, picture.data, changes_.ofNextChange());
    change(person);
  });
}
