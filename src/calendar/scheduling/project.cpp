#include "calendar/scheduling/project.h"

#include <algorithm>

#include "foundation/core/error.h"

namespace calendar {

void GsLink::mark() {
  if (!predecessor_ || !successor_) return;
  predecessor_->mark();
  successor_->mark();
  project_->structureChanged_ = true;
}

void GsNode::setKind(Kind kind) {
  if (std::exchange(kind_, kind) == kind) return;
  if (kind != Kind::activity) {  // a point has no inputs of its own
    set(&GsNode::calendar, {});
    set(&GsNode::timeUnit, {});
    set(&GsNode::actualStart, 0);
    set(&GsNode::actualEnd, 0);
  }
  mark();
  for (GsLink* const link : links_) link->mark();
  if (project_) project_->structureChanged_ = true;
}

void GsNode::setRemainingDuration(std::int32_t duration) {
  Progress now = progress;
  now.kind = Progress::Kind::remainingDuration;
  now.remainingDuration = duration;
  set(&GsNode::progress, now);
}

void GsNode::setPercentComplete(std::int32_t hundredths) {
  Progress now = progress;
  now.kind = hundredths >= 1 ? Progress::Kind::percentComplete : Progress::Kind::none;
  now.percentComplete = std::min(hundredths, 10000);
  set(&GsNode::progress, now);
}

GsProject::GsProject(KlSystem* system) : defaultCalendar_(make<GsCalendar>(system)) {}

void GsProject::addNode(GsNode* node) {
  if (node->project_ == this) return;
  node->project_ = this;
  nodes_.add(node);
  node->mark();
  structureChanged_ = true;
}

void GsProject::removeNode(GsNode* node) {
  if (node->project_ != this) return;
  for (GsLink* link : std::exchange(node->links_, {})) {
    connect(*link, link->predecessor_ == node ? nullptr : link->predecessor_,
            link->successor_ == node ? nullptr : link->successor_);
  }
  node->project_ = nullptr;
  if (failedNode_ == node) failedNode_ = nullptr;
  nodes_.remove(node);
  structureChanged_ = true;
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
  link.mark();
  for (GsNode* end : {link.predecessor_, link.successor_}) {
    if (end) std::erase(end->links_, &link);
  }
  link.predecessor_ = predecessor;
  link.successor_ = successor;
  for (GsNode* end : {predecessor, successor}) {
    if (end) end->links_.push_back(&link);
  }
  link.mark();
  std::ranges::replace(cycleLinks_, &link, nullptr);
}

void GsProject::reset() {
  links_.forEach([](GsLink& link) {
    link.project_ = nullptr;
    link.predecessor_ = link.successor_ = nullptr;
  });
  nodes_.forEach([](GsNode& node) {
    node.project_ = nullptr;
    node.links_.clear();
  });
  links_.clear();
  nodes_.clear();
  sortedNodes_ = {};
  failedNode_ = nullptr;
  cycleLinks_.clear();
  structureChanged_ = true;
  given = scheduled = {};
  statusDate_ = 0;
  userObject = nullptr;
}

GsCalendar& GsProject::calendarOf(const GsSchedulObject& object) const {
  const Ref<GsCalendar>& own = object.calendar;
  return own ? *own : projectCalendar_ ? *projectCalendar_ : *defaultCalendar_;
}

TimeUnit GsProject::unitOf(const GsSchedulObject& object) const {
  const TimeUnit own = object.timeUnit;
  return own == TimeUnit() ? timeUnit_ : own;
}

const SortedNet& GsProject::getSortedNodes() {
  if (!structureChanged_) return sortedNodes_;
  std::vector<GsNode*> nodes = nodes_.all();
  for (std::uint32_t number = 0; number < nodes.size(); ++number) nodes[number]->number_ = number;
  std::vector<SortedNet::Edge> edges;
  for (GsLink* link : links_.all()) {
    const GsNode* const predecessor = link->predecessor_;
    const GsNode* const successor = link->successor_;
    if (predecessor && successor) {
      edges.push_back({link, link->relation(), predecessor->number_, successor->number_});
    }
  }
  sortedNodes_ = SortedNet(std::move(nodes), std::move(edges));
  // Other links may say now which of its activities are the last ones.
  for (const GsNode* const node : sortedNodes_.nodes()) {
    if (node->kind() != GsNode::Kind::lastEnd) continue;
    for (GsLink* const link : node->links_) link->mark();
  }
  cycleLinks_ = sortedNodes_.findCycleLinks();
  if (!cycleLinks_.empty()) {
    foundation::fail(Result::netHasCycle, nullptr,
                     "GsProject::getSortedNodes: structure has cycle");
  }
  structureChanged_ = false;
  return sortedNodes_;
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

void GsProject::clearNodeMarks() {
  nodes_.forEach([](GsNode& node) { node.changed = false; });
}

void GsProject::clearLinkMarks() {
  links_.forEach([](GsLink& link) { link.changed = false; });
}

}  // namespace calendar
