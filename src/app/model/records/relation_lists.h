#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyLink;
class RyLogicNode;
class RyMultiProject;
class RyNode;
enum class LinkEnd;
struct ListedLink;

// Keeps links and the fields that tell of them in step. With pairs, a link's record names its two
// nodes. With lists, each node has its successors or predecessors in one field, such as
// "3;;;5;SS;+2" or "3;5SS+2", and the links' records are made from those.
//
// An item of a list stays as it is written until its link changes. One that names no node is about
// another plan, and stays too, unless its node has gone from this one.
class RelationLists {
 public:
  explicit RelationLists(RyMultiProject& project) : project_(project) {}

  // Makes the links that the lists name and that are not there yet. Nothing with pairs.
  void parseRelationLists(RyBarChart& chart);
  // The application may have written lists that leave out links which are still there: only these
  // are written again.
  void completeLists();
  // The list that counts, as a record tells it; empty with pairs.
  Text listIn(const GfDCUser& node) const;
  // After a visitor has written another one: links come, change and go with it. The application is
  // asked about each, and then the list tells what there is.
  void followTypedList(RyBarChart& chart, RyLogicNode& lister);
  // The link's type as its short text, and none for finish-to-start; no lag for one of 0. Both
  // answer the text in the place of a type that is none.
  std::optional<Text> normalizeRelationType(RyNode& linkRecord) const;
  std::optional<Text> findUnknownType(const RyNode& linkRecord) const;

  // The link's record names the nodes that it is connected to.
  void writeLinkEndIDs(RyLink& link) const;
  // Both write list fields from the links as they are: those of a node, and those of the end that
  // lists a link. During a loading phase they only note the node, for writePendingLists.
  void writeNodeRelationLists(RyLogicNode& node);
  void updateRelationListsOfLink(RyLink& link);
  // Whoever deletes nodes asks for their neighbours before, and has these written after.
  std::vector<Watched<RyLogicNode>> getNeighboursOf(const std::vector<RyLogicNode*>& nodes);
  void writeRelationListsOf(const std::vector<Watched<RyLogicNode>>& nodes);
  void writePendingLists();
  // The link is being deleted: a list that is not yet written again must not bring it back.
  void noteDeletedLink(const RyLink& link);
  void noteRenamedNode(TextView former, TextView present);
  // Before the records of another plan come.
  void forget();

 private:
  std::vector<ListedLink> readList(const RyLogicNode& node) const;
  std::vector<ListedLink> readList(const RyLogicNode& node, LinkEnd listedEnd) const;
  RyLogicNode* nodeOf(const RyLogicNode& lister, const ListedLink& item) const;
  // Of a node that has gone from this plan or been renamed: its present ID, or an empty one.
  const Text* presentIDOf(const RyLogicNode& lister, TextView id, TextView inProject) const;
  std::vector<Watched<RyLink>> linksLeftOutOf(const RyLogicNode& node) const;
  // Null when there is one already, or can be none.
  RyLink* makeListedLink(RyBarChart& chart, RyLogicNode& lister, const ListedLink& listed);
  void followTypedItem(RyBarChart& chart, RyLogicNode& lister, const ListedLink& item);
  void noteUnclear(const RyLogicNode& lister, const ListedLink& item);
  Text tellUnclear();  // answers the message
  bool saysTheSame(const ListedLink& item, const RyLink& link) const;
  Text itemOf(const RyLink& link, const RyLogicNode& other, const ListedLink& former) const;
  Text listOf(const RyLogicNode& node, LinkEnd listedEnd) const;
  void writeLists(RyLogicNode& node) const;

  RyMultiProject& project_;
  bool parsing_ = false;
  const RyLogicNode* typedInto_ = nullptr;  // its list is written when all links have followed
  std::unordered_map<RyLogicNode*, Watched<RyLogicNode>> pending_;
  std::unordered_set<Text> deletedLinks_;      // by their IDs
  std::unordered_map<Text, Text> presentIDs_;  // by former ones
  std::vector<Text> unclear_;                  // what has still to be told
  std::unordered_set<Text> told_;
};

}  // namespace app
