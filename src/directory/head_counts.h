#pragma once

#include "platform/objects/object_id.h"
#include "platform/objects/store_watch.h"

class DirectoryNode;

// DirectoryNode::numOfAllPerson() for all nodes at once, counted on a worker and without making an object of
// every person. It follows the store. Main thread.
class HeadCounts : public std::enable_shared_from_this<HeadCounts> {
 public:
  // The block runs whenever there are new counts.
  static std::shared_ptr<HeadCounts> make(std::function<void()> didCount);

  // Nothing before the node has been counted.
  std::optional<qint64> of(const DirectoryNode& node) const;
  // For a change of the account's mode, which the store doesn't tell.
  void recount();

 private:
  std::function<void()> didCount_;
  StoreWatch watch_;
  QHash<ObjectId, qint64> counts_;
  bool isCounting_ = false;
  bool isOutdated_ = false;  // the count under way
};
