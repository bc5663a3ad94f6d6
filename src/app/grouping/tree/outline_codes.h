#pragma once

#include <algorithm>
#include <vector>

#include "app/data/field_reference.h"
#include "app/data/structure_code.h"

namespace app {

class GroupEntry;
class GroupTree;
class RyLogicNode;

// What the records of an outline tell of their places, above all the structure codes.
//
// A code follows from the code of the parent and the number among the siblings. So a change only
// has the siblings behind it counted again, which costs O(log n), and the records have their codes
// worked out when somebody reads them.
class OutlineCodes {
 public:
  explicit OutlineCodes(GroupTree& tree) : tree_(tree) {}
  void readSettings();  // for a new outline

  // They are left as they were loaded until an edit of the outline asks for this. When nodes have
  // only gone, they are in order as they are.
  enum class Present { inOrder, haveGaps, areWrong };
  void request(Present present) { present_ = std::max(present_, present); }
  bool areRequested() const { return present_ != Present::inOrder; }
  int timesRenewed() const { return timesRenewed_; }
  // At once, if they were asked for: they are all that remains of an outline that is dissolved.
  void renew();
  // Before others come from outside, and the outline is laid out by these.
  void makeWay();
  // After loading: codes that counting would give need not be counted by the first such edit.
  void acceptLoaded();
  // After a run of changes, for the nodes whose places have been written (WrittenPlaces). Those
  // below them follow, unless they have got codes of their own, or another node has taken the one
  // that their parent had. The outline is still the one from before. Answers the nodes that may
  // have another place now, and with them all that are new.
  std::vector<RyLogicNode*> letChildrenFollow();

  // By the last count.
  Text codeOf(const GroupEntry& entry) const;
  // Before an entry leaves its group: the records there keep the codes that they have.
  void keepBelow(GroupEntry& top);

 private:
  struct Former {
    GroupEntry* entry;
    Text code;
  };

  void follow(GroupEntry& entry);
  Text codeInRecordOf(const GroupEntry& entry) const;
  enum class Reach { entry, laterSiblings };
  std::vector<Former> allFrom(const std::vector<GroupEntry*>& firsts, Reach reach);

  GroupTree& tree_;
  Present present_ = Present::inOrder;
  int timesRenewed_ = 0;
  int field_ = kNoField;  // none in an outline by the IDs of parents
  StructurePattern pattern_{u"."};
};

}  // namespace app
