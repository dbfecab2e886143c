#pragma once

#include <optional>
#include <QList>
#include <QSet>

class Person;
class StoredObject;

// What has people under it in lists and pickers: an organisation, a department, a group. None of this is
// stored; screens use it on the objects of the main context.
class MemberSection {
 public:
  virtual ~MemberSection() = default;

  // Expanded in a list; checked in a picker.
  bool open = false;
  bool isSelect = false;
  // Its chosen members and departments. Whoever leaves the section leaves this too.
  QSet<StoredObject*> selectedNodes;

  // In the order of lists. Sorted once, and again after members came or went, or anybody has changed.
  QList<Person*> sortedPersons() const;
  void dropSortedPersons() { sortedPersons_.reset(); }
  // Somebody's place in lists may be another. Main thread.
  static void dropAllSortedPersons();

  // Whether somebody here may be chosen.
  virtual bool isSelectAble() const;
  // Whether all members that may be chosen are; never when there are none.
  bool isSelectedInManager(const QSet<Person*>& selectedObjs, const QSet<Person*>& ignoreObjs) const;

 protected:
  virtual QList<Person*> sortMembers() const = 0;
  // Members came or went.
  void didChangeMembership(const QList<StoredObject*>& removed);
  static QList<Person*> withoutDeleted(const QList<Person*>& persons);
  // None at all while there is no network.
  static qint64 numOfOnline(const QList<Person*>& persons);

 private:
  mutable std::optional<QList<Person*>> sortedPersons_;
  mutable quint64 sortedAt_ = 0;  // by the count of such changes
};
