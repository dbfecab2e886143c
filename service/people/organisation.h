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

  const QList<Department>& departments() const { return departments_; }
  const QList<Person>& persons() const { return persons_; }
  const Person* personWithId(quint32 id) const;
  // By any of the login names.
  const Person* personWithAccount(const QString& account) const;
  void change(const Person& person);
  // Makes it a large one, with that many departments and people in all.
  void grow(int departments, int persons);

  // The company was founded then: everybody who has not changed since dates from this moment.
  static constexpr quint32 kFounded = 1'600'000'000;

 private:
  QList<Department> departments_;
  QList<Person> persons_;
};
