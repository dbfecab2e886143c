#pragma once

#include "directory/directory_state.h"
#include "directory/member_section.h"
#include "platform/objects/stored_object.h"

#include <functional>

class Department;

// A node of the directory's tree: an organisation or a department, with persons and departments below it.
//
// A tree list shows nodes as rows: row 0 is the node itself, and an open node is followed by the rows of what
// is below it. Persons are no rows of this count.
//
// Pickers know two ways of choosing. isSelect is a plain mark, for choosing departments. isSelected() is kept
// in step with the chosen persons, up and down the tree: a node is selected when everything below it is.
class DirectoryNode : public StoredObject, public MemberSection {
 public:
  // As stored, and what it has from above and from the account's mode.
  virtual qint16 state() const = 0;
  virtual QList<Person*> persons() const = 0;
  virtual QList<Department*> subDepts() const = 0;
  // What it stands in; null at the top.
  virtual DirectoryNode* fatherNode() const { return nullptr; }

  // Below an organisation, departments that the user may not see are replaced by those in them that are
  // visible.
  QList<Department*> sortedSubDepartments() const;
  void dropSortedSubDepartments() { sortedSubDepartments_.reset(); }

  // Persons here and below that the user may see. Nobody is online without a network.
  qint64 numOfAllPerson() const;
  qint64 numOfOnlinePerson() const;  // only here
  qint64 numOfAllOnLinePerson() const;

  // Rows below this one.
  qint64 numOfAllSubNode() const;
  // Null beyond the last row.
  DirectoryNode* objectWithIndex(qint64 row);
  // -1 when it isn't below this node.
  qint64 indexOfObject(const DirectoryNode* node) const;
  // The same for the rows of several nodes, one after the other. A node that isn't there has the row behind
  // the last one.
  template <class Node>
  static DirectoryNode* objectWithIndex(qint64 row, const QList<Node*>& nodes) {
    for (auto* node : nodes) {
      const qint64 below = node->numOfAllSubNode();
      if (below >= row) return node->objectWithIndex(row);
      row -= below + 1;
    }
    return nullptr;
  }
  template <class Node>
  static qint64 indexOfObject(const DirectoryNode* object, const QList<Node*>& nodes) {
    qint64 rows = 0;
    for (auto* node : nodes) {
      const qint64 row = node->indexOfObject(object);
      if (row >= 0) return rows + row;
      rows += node->numOfAllSubNode() + 1;
    }
    return rows;
  }

  // Marks (isSelect)

  // The node and everything below it.
  virtual void setSelectAll(bool isSelect) = 0;
  // Departments only. The set, if any, follows the marks; so it does below.
  void setSelectAllDept(bool isSelect, QSet<DirectoryNode*>* selectDepts = nullptr);
  // The node and everything above it.
  void setSelectALLOfParen(bool isSelect, QSet<DirectoryNode*>* selectDept = nullptr);
  // Marks the node, and those above it as far as all their departments are marked.
  void setSelectALLOfParenYes(QSet<DirectoryNode*>* selectDept = nullptr);
  // Clears all marks here and below. From then on everybody may be chosen but these.
  virtual void setSelectAbleByIgnoreArray(const QList<Person*>& persons);
  // What that has found, for the node and everything above it. isSelectAble() asks the persons themselves.
  bool hasSelectAblePerson = false;
  void setSelectAbleALLOfParent(bool isSelectAble);

  // Choosing persons (isSelected)

  bool isSelectAble() const override;
  virtual bool isSelected() const { return isSelected_; }
  // Does nothing when that is so already. The rest of the tree follows at once when the node is open,
  // otherwise a moment later; then the block runs.
  void setIsSelected(bool isSelected, std::function<void()> complete = {});
  // The node and those above it.
  void setIsSelectWithoutUpdateSubNode(bool isSelected);
  // Tells the father that something in it is now selected or no longer is.
  static void updateFatherNode(DirectoryNode* father, StoredObject* selectedSubNode, bool isSelected);
  void updateSubNodeSelected(bool isSelected);
  virtual bool isALLSubNodeSelected() const = 0;
  // What the button of a section changes: the persons not chosen yet, or, when it is selected, all that is.
  static QList<StoredObject*> allSubNodesWithIsSelect(bool isSelect, const DirectoryNode* node);

  // What can be seen directly below the node: all of it, the persons, the departments.
  QList<StoredObject*> subNodes() const;
  QList<Person*> leafNodes() const;
  QList<Department*> subtreeNodes() const;
  // A few of the persons directly here, whether they can be seen or not. It is enough for most questions
  // about all of them, who may be thousands.
  QList<Person*> somePersons() const;

  void didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) override;

 protected:
  QList<Person*> sortMembers() const override;
  virtual QList<Department*> findSubDepartments() const = 0;
  bool hasState(int bits) const { return (state() & bits) == bits; }
  // With both privileges added where everybody in the organisation is a contact.
  static qint16 withMode(int state);
  bool isInMainContext() const;

 private:
  void mark(bool isSelect, QSet<DirectoryNode*>* marked);

  bool isSelected_ = false;
  mutable std::optional<QList<Department*>> sortedSubDepartments_;
  mutable int modeOfDepartments_ = 0;  // the account's, on which it depends who may see them
};
