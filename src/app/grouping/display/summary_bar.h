#pragma once

#include <memory>
#include <set>
#include <vector>

#include "app/data/field_reference.h"
#include "app/engine_names.h"
#include "app/grouping/tree/summary_dates.h"

namespace app {

class GroupEntry;
class RyBarChart;
class RyBarGroup;
class RyLogicNode;
class RyMultiProject;
class RyNode;

// The fields of a layer that draws summary bars.
struct SummaryLayer {
  int start = kNoField;
  int end = kNoField;
  int duration = kNoField;
  int toldDuration = kNoField;      // by which the layer is not drawn
  const GfLayer* layer = nullptr;   // without one, the dates only stand in the tables
  const GfLayer* byDays = nullptr;  // draws tasks by start and days, so that they may lack the end
  bool isGuess = false;             // a phase keeps what it has in these fields

  // Whether the rows of groups tell in this field what the bar shows.
  bool tellsIn(int field) const;
  bool operator==(const SummaryLayer&) const = default;
};
using SummaryLayers = std::vector<SummaryLayer>;

// Those with a start, apart from symbols, whose filter is one for summary bars.
SummaryLayers findSummaryLayers(RyBarChart& chart);
// Those, or else the start and the end of the nodes: groups tell their dates also without a bar.
SummaryLayers findGroupDates(RyBarChart& chart);

DatesByLayer readSummaryDates(RyBarChart& chart, const GfNode& node, const SummaryLayers& layers);
// Those of a parent in the outline for itself, whatever its record shows.
SummaryDates ownDatesOf(const RyLogicNode& parent, const SummaryLayer& layer);

// The dates that the entries of a group span, and the node that draws them. Each entry remembers
// what it has added, so that one entry's change costs O(log n).
class RyBarGroupSummaryBar {
 public:
  explicit RyBarGroupSummaryBar(RyBarGroup& group);
  ~RyBarGroupSummaryBar();

  // False when they are those that the entry had.
  bool setDates(GroupEntry& entry, DatesByLayer dates);
  void forget(GroupEntry& entry);
  void forgetAll();
  DatesByLayer datesOfEntries(std::size_t layers) const;

  // The node has a record of the nodes' table that is no part of the data.
  GfNode* getNode() const;
  GfNode& createSummaryNode(RyMultiProject& project);
  void removeSummaryNode();

  // Gives the node the group's record and these dates.
  void write(RyBarChart& chart, const SummaryLayers& layers, const DatesByLayer& dates);
  // The dates of the entries, for the group's row in the tables. A node that stands for a related
  // record keeps its own ones, and so does a parent in the outline where the entries have no start.
  // A value that makes the group stays.
  void writeIntoGroup(RyBarChart& chart, const SummaryLayers& layers, const DatesByLayer& dates);
  bool hasDates() const { return hasDates_; }  // that were written last

 private:
  struct Tally {
    std::multiset<uint32_t> earliest;
    std::multiset<uint32_t> latest;
    int starts = 0;
  };

  void copyGroupRecord(RyMultiProject& project);
  RyNode* provideRecord(RyMultiProject& project, int table);

  RyBarGroup& group_;
  std::vector<Tally> tallies_;
  std::vector<std::unique_ptr<RyNode>> relatedRecords_;  // copies; they outlast the node
  std::unique_ptr<RyNode> record_;
  bool hasDates_ = false;
};

}  // namespace app
