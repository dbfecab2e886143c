#pragma once

#include <QList>
#include <QString>

// The people of a small company, as its directory knows them.
class Organisation {
 public:
  struct Department {
    quint32 id;
    quint32 parentId;  // 0: the company itself
    QString name;
    QString domain = kDomain;
  };
  struct Person {
    quint32 id;
    quint32 departmentId;
    QString account;  // the login name, a mail address
    QString name;
    QString post;
    QString sex;  // "1" male, "2" female
    QString email;
    QString bindPhone, bindMail;  // further login names
    QString mobile;
    QString tel;
    QString remark;  // what the person says of himself
    QString avatar = "0";
    QString country, province, city, address, description;
    quint32 updateTime;
    quint32 friendCheck = 2;  // a friend request: 1 needs no consent, 2 is asked for it, 3 is refused

    QString domain() const { return account.section('@', 1); }
  };

  // 云杉科技: ten departments, thirty-two people.
  Organisation();

  static constexpr char kDomain[] = "yunshan.example";
  static constexpr char kName[] = "云杉科技";

  // 1: a company's own servers, with mail. 2: people sign up on their own, and the directory tells the
  // addresses that they have bound.
  quint32 serverMode = 1;
  // 1: everybody is a contact. 2: only friends are.
  quint32 mode = 1;

  // The departments whose people may be seen where only friends are contacts; 0 stands for all.
  QList<quint32> granted{0};
  // Those to whom nobody may write.
  QList<quint32> isolatedPersons, isolatedDepartments;

  // The companies by their mail domains, the own one first.
  const QList<std::pair<QString, QString>>& companies() const { return companies_; }
  const QList<Department>& departments() const { return departments_; }
  const QList<Person>& persons() const { return persons_; }
  const Person* personWithId(quint32 id) const;
  // By any of the login names.
  const Person* personWithAccount(const QString& account) const;
  void change(const Person& person);
  // The person leaves the company.
  void remove(quint32 id);
  const QList<quint32>& removed() const { return removed_; }
  // A small partner company joins the directory.
  void addPartnerCompany();
  // Makes it a large one, with that many departments and people in all.
  void grow(int departments, int persons);

  // The company was founded then: everybody who has not changed since dates from this moment.
  static constexpr quint32 kFounded = 1'600'000'000;

 private:
  QList<std::pair<QString, QString>> companies_{{kDomain, kName}};
  QList<quint32> removed_;
  QList<Department> departments_;
  QList<Person> persons_;
};
