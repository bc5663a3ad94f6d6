/*
 * Keeps the net consistent while nodes and links come, go and change ends. All changes of a link's
 * ends pass through connect, which updates the lists of the nodes, marks the nodes concerned and
 * notes links that still need a place in the levels. Then arrange either fits these few links in
 * or has findLevels start over. If that meets a circle, its links stay in cycleLinks_ for the
 * caller to walk through.
 */
#include "calendar/scheduling/project.h"

#include <algorithm>

#include "calendar/scheduling/levels.h"
#include "foundation/core/error.h"

namespace calendar {
namespace {

// Whoever takes many away begins with the last one.
void takeOut(std::vector<GsLink*>& links, const GsLink* link) {
  // The base of a reverse iterator lies one element further on, hence std::next to hit the one
  // that was found.
  const auto found = std::find(links.rbegin(), links.rend(), link);
  if (found != links.rend()) links.erase(std::next(found).base());
}

}  // namespace

void GsLink::mark() {
  if (!predecessor_ || !successor_) return;
  predecessor_->mark();
  successor_->mark();
}

void GsNode::mark() {
  if (!project_ || markTurn_) return;
  project_->markedNodes_.push_back(this);
  // The place in markedNodes_ plus one, as 0 stands for unmarked; removeNode uses it to find the
  // entry without a search.
  markTurn_ = project_->markedNodes_.size();
}

void GsNode::setKind(Kind kind) {
  if (std::exchange(kind_, kind) == kind) return;
  // No levels are kept across a change of kind: the next arrange computes all of them.
  project_->isArranged_ = false;
  project_->kinds_.insert(kind);
}

void GsNode::setRemainingDuration(std::int32_t duration) {
  Progress now = progress;
  now.kind = Progress::Kind::remainingDuration;
  now.remainingDuration = duration;
  set(&GsNode::progress, now);
}

void GsNode::setPercentComplete(std::int32_t hundredths) {
  Progress now = progress;
  // In hundredths of a percent: 2500 is a quarter done, 12000 is cut to 10000, and anything below
  // 1 counts as no progress.
  now.kind = hundredths >= 1 ? Progress::Kind::percentComplete : Progress::Kind::none;
  now.percentComplete = std::min(hundredths, 10000);
  set(&GsNode::progress, now);
}

GsProject::GsProject(KlSystem* system) : defaultCalendar_(make<GsCalendar>(system)) {}

void GsProject::addNode(GsNode* node) {
  if (node->project_ == this) return;
  node->project_ = this;
  nodes_.add(node);
  node->level = 0;
  node->mark();
}

void GsProject::removeNode(GsNode* node) {
  if (node->project_ != this) return;
  for (auto* const links : {&node->incoming_, &node->outgoing_, &node->halfLinks_}) {
    // The lists are emptied first because connect takes links out of them, which would upset a
    // loop over the live list.
    for (GsLink* const link : std::exchange(*links, {})) {
      connect(*link, link->predecessor_ == node ? nullptr : link->predecessor_,
              link->successor_ == node ? nullptr : link->successor_);
    }
  }
  node->project_ = nullptr;
  // Only after the loop, since connect marks this node again. The entry becomes null instead of
  // being erased, so that the turns of the other marked nodes stay right.
  if (const std::size_t turn = std::exchange(node->markTurn_, 0)) markedNodes_[turn - 1] = nullptr;
  if (failedNode_ == node) failedNode_ = nullptr;
  if (farthest_ == node) farthest_ = nullptr;
  // Last, because the roster may hold the last reference to the node.
  nodes_.remove(node);
}

void GsProject::addLink(GsNode* predecessor, GsNode* successor, GsLink* link) {
  if (link->project_ != this) {
    link->project_ = this;
    links_.add(link);
  }
  connect(*link, predecessor, successor);
}

void GsProject::removeLink(GsLink* link) {
  if (link->project_ != this) return;
  connect(*link, nullptr, nullptr);
  link->project_ = nullptr;
  links_.remove(link);
}

void GsProject::connect(GsLink& link, GsNode* predecessor, GsNode* successor) {
  if (link.predecessor_ == predecessor && link.successor_ == successor) return;
  // Marked both before and after the change, so that the old ends and the new ones are computed
  // again.
  link.mark();
  // Only links with both ends get into newLinks_. Taking a link away needs no new levels, as those
  // that are left still rise along the others.
  if (link.predecessor_ && link.successor_) takeOut(newLinks_, &link);
  for (GsNode* const end : {link.predecessor_, link.successor_}) {
    if (!end) continue;
    for (auto* const links : {&end->incoming_, &end->outgoing_, &end->halfLinks_})
      takeOut(*links, &link);
    if (end->outermost == &link) end->outermost = nullptr;
  }
  link.predecessor_ = predecessor;
  link.successor_ = successor;
  if (predecessor && successor) {
    predecessor->outgoing_.push_back(&link);
    successor->incoming_.push_back(&link);
    if (isArranged_) newLinks_.push_back(&link);
  } else if (GsNode* const end = predecessor ? predecessor : successor) {
    // Kept at the one end it has, so that removeNode finds this link too.
    end->halfLinks_.push_back(&link);
  }
  link.mark();
  // With other ends it is no longer the link that was on the circle. Null keeps the places for
  // getNextCycleLink.
  std::ranges::replace(cycleLinks_, &link, nullptr);
}

void GsProject::reset() {
  // Nodes and links can outlive the project if others hold them, so their pointers to it and to
  // each other go before the rosters let go of them.
  links_.forEach([](GsLink& link) {
    link.project_ = nullptr;
    link.predecessor_ = link.successor_ = nullptr;
  });
  nodes_.forEach([](GsNode& node) {
    node.project_ = nullptr;
    node.markTurn_ = 0;
    node.incoming_.clear();
    node.outgoing_.clear();
    node.halfLinks_.clear();
    node.outermost = nullptr;
  });
  links_.clear();
  nodes_.clear();
  markedNodes_.clear();
  isArranged_ = false;
  newLinks_.clear();
  cycleLinks_.clear();
  failedNode_ = nullptr;
  farthest_ = nullptr;
  given = scheduled = {};
  statusDate_ = 0;
  userObject = nullptr;
}

GsCalendar& GsProject::calendarOf(const GsSchedulObject& object) const {
  const Ref<GsCalendar>& own = object.calendar;
  return own ? *own : projectCalendar_ ? *projectCalendar_ : *defaultCalendar_;
}

TimeUnit GsProject::unitOf(const GsSchedulObject& object) const {
  // The default value of TimeUnit means that the object has no unit of its own.
  const TimeUnit own = object.timeUnit;
  return own == TimeUnit() ? timeUnit_ : own;
}

void GsProject::arrange() {
  constexpr std::size_t kFew = 100;
  // A link that doesn't bind is tried as well, but may stay without a rising level where it would
  // close a circle.
  const auto hasPlace = [](const GsLink* link) { return raiseLevels(*link) || !link->binds(); };
  // If a link fails after others have raised levels, nothing needs undoing, since findLevels
  // starts from 0.
  if (isArranged_ && newLinks_.size() <= kFew && std::ranges::all_of(newLinks_, hasPlace))
    return newLinks_.clear();
  nodes_.forEach([](GsNode& node) { node.outermost = nullptr; });
  markAll();
  findLevels();
}

void GsProject::findLevels() {
  isArranged_ = false;
  newLinks_.clear();
  std::vector<GsNode*> nodes;
  nodes.reserve(nodes_.size());
  nodes_.forEach([&](GsNode& node) { nodes.push_back(&node); });
  // Stored before the failure, so that the links can be asked for afterwards; isArranged_ is still
  // false then, and the next arrange tries again.
  cycleLinks_ = assignLevels(nodes);
  if (!cycleLinks_.empty()) {
    foundation::fail(Result::netHasCycle, nullptr, "GsProject::arrange: structure has cycle");
  }
  isArranged_ = true;
}

GsLink* GsProject::getFirstCycleLink() {
  nextCycleLink_ = 0;
  return getNextCycleLink();
}

GsLink* GsProject::getNextCycleLink() {
  while (nextCycleLink_ < cycleLinks_.size()) {
    if (GsLink* const link = cycleLinks_[nextCycleLink_++]) return link;
  }
  return nullptr;
}

}  // namespace calendar
