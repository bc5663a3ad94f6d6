#pragma once

#include <memory>
#include <set>

#include "app/base/watched.h"
#include "app/engine_names.h"

namespace app {

class GroupEntry;
class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;
class RyNode;

// The record of a group that stands for a value. Each field tells what it does in the first record
// of the members, also after that has changed, unless it tells the subgroups apart or the group was
// given a value of its own.
class GroupRecord {
 public:
  // With the node of the group.
  GroupRecord(const RyGroupHandler& groups, int level, const GfDCUser& member);
  ~GroupRecord();

  RyLogicNode& node() const;

  // An entry anywhere below the group has come or changed, or is about to leave. True when the
  // record has to catch up.
  bool noteEntry(const GroupEntry& entry);
  bool forgetEntry(const GroupEntry& entry);
  // An empty group keeps what it has.
  void catchUp(const RyBarGroup& group);
  // The group was given other values than it had before.
  void noteOwnValues(const GfDCUser& before);

 private:
  std::unique_ptr<RyNode> record_;
  Watched<RyNode> followed_;  // of a member; none until the first one is looked for
  bool isOutdated_ = false;
  std::set<int> own_;  // fields
};

}  // namespace app
