/*
 * Keeps track of what a scheduling run has still to compute, and of the results to fall back on.
 * The first mark of a node records its results in touched_. beginPass() queues what is marked for
 * one kind of dates, takeNext() hands it out by level, and nodes marked meanwhile for the same
 * dates join the queue. The run ends with keep() or takeBack(); the destructor's takeBack() finds
 * nothing left after either.
 */
#include "calendar/scheduling/worksheet.h"

#include <algorithm>
#include <utility>

namespace calendar {

Worksheet::Worksheet(GsProject& project, const GsScheduler& scheduler, bool everything)
    : project(project), scheduler(scheduler) {
  // The list is emptied here and not restored by takeBack(). schedule() makes up for that: until a
  // run is through, the project has no last scheduler, so the next run is a full one.
  for (GsNode* const node : std::exchange(project.markedNodes_, {})) {
    if (!node) continue;
    node->markTurn_ = 0;
    if (everything) continue;
    for (const Mark dates : {&GsNode::Marks::early, &GsNode::Marks::late}) mark(*node, dates);
    if (node->isPoint()) continue;
    // How late a link can reach its end depends on its work and calendar, too.
    for (const GsLink* const link : node->incoming())
      mark(*link->predecessor(), &GsNode::Marks::late);
  }
  if (!everything) return;
  markAll(&GsNode::Marks::early);
  markAll(&GsNode::Marks::late);
}

void Worksheet::takeBack() {
  if (!touched_.empty()) project.isArranged_ = false;  // a choice may have been half made
  for (const auto& [node, former] : touched_) {
    node->marks_ = {};
    node->results_ = former;
  }
  touched_.clear();
}

void Worksheet::keep() {
  for (const auto& [node, former] : touched_) {
    node->marks_ = {};
    // Results that came out as before are not reported as a change.
    if (node->results_ != former) project.nodes_.noteChange(*node);
  }
  touched_.clear();
}

void Worksheet::store(GsLink& link, const Results& results) const {
  if (std::exchange(link.results_, results) != results) project.links_.noteChange(link);
}

void Worksheet::mark(GsNode& node, Mark dates) {
  // Comes first, as it enters the node in touched_, where beginPass() looks for marks.
  markFloats(node);
  if (!std::exchange(node.marks_.*dates, true) && dates == now_) lineUp(node);
}

void Worksheet::lineUp(GsNode& node) {
  // The level outweighs the place. The queue gives out the highest rank, so early dates negate it:
  // level 1 then comes before level 2, and for late dates after it.
  const std::int64_t rank =
      (std::int64_t{node.level} << 32) + static_cast<std::int64_t>(node.place_);
  turns_.push({now_ == &GsNode::Marks::early ? -rank : rank, &node});
}

void Worksheet::beginPass(Mark dates) {
  now_ = dates;
  turns_ = {};
  for (const Touched& touched : touched_)
    if (touched.node->marks_.*dates) lineUp(*touched.node);
}

void Worksheet::markFloats(GsNode& node) {
  // The floats mark also tells that the node is in touched_, so each node is entered once.
  if (!std::exchange(node.marks_.floats, true)) touched_.push_back({&node, node.results_});
}

void Worksheet::markAll(Mark dates) {
  forEachNode([&](GsNode& node) { mark(node, dates); });
}

GsNode* Worksheet::takeNext() {
  if (turns_.empty()) return nullptr;
  GsNode* const node = turns_.top().node;
  turns_.pop();
  // Cleared before the dates are computed, so that a later change can queue the node again.
  node->marks_.*now_ = false;
  begin(node);
  return node;
}

// Where the farthest activity stays, only others that have moved can be farther.
Seconds Worksheet::findOutermost(Dates Results::*dates, Seconds Dates::*border) const {
  const bool isStart = border == &Dates::start;
  Seconds outermost = project.nodes_.size() ? project.scheduled.*border : 0;
  const GsNode* const former = std::exchange(project.farthest_, nullptr);
  const auto compare = [&](const GsNode& node) {
    if (node.isPoint()) return;
    const Dates& own = node.results_.*dates;
    if (isStart ? own.end <= outermost : own.start >= outermost) return;
    outermost = isStart ? own.end : own.start;
    project.farthest_ = &node;
  };
  // An unmarked former one has kept its dates. From a start of 100, ends of 150 and 180 give 180;
  // an end of 90 alone leaves 100.
  if (former && !former->marks_.floats) {
    compare(*former);
    for (const Touched& touched : touched_) compare(*touched.node);
  } else {
    forEachNode(compare);
  }
  return outermost;
}

void Worksheet::copyDates(Dates Results::*from, Dates Results::*to) const {
  // The others still have equal dates from the last run, which had the same mode.
  for (const Touched& touched : touched_) touched.node->results_.*to = touched.node->results_.*from;
}

}  // namespace calendar
