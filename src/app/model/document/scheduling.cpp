#include "app/model/document/scheduling.h"

#include <algorithm>
#include <span>
#include <unordered_set>
#include <utility>

#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/chart_view.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/document/schedule_transfer.h"
#include "app/model/document/scheduled_phases.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/project_data.h"
#include "app/settings/schedule_data.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

constexpr int kCycledLinksText = 15347;
constexpr int kUnitsAroundSchedule = 10;
constexpr int kMostRuns = 10;  // handlers may go on correcting for ever

bool isUserDragging(const RyMultiProject& project) {
  return project.getView() && project.getView()->isInteractionRunning();
}

// The first start of these tasks, or of those among them that the net doesn't know yet; 0 without
// one. Then it knows them.
enum class Among { allTasks, newTasks };
uint32_t takeEarliestStart(RyMultiProject& project, GfgsProject& net, const Phases& phases,
                           std::span<RyLogicNode* const> nodes, Among which) {
  const int field = project.getScheduleData().getFieldIndex(ScheduleEntry::earlyStart);
  const QuietErrors quiet(project.getGlobalDataHolder().getGfClient());
  uint32_t earliest = 0;
  for (RyLogicNode* const node : nodes) {
    const bool isKnown = node->getGfgsNode();
    if (phases.contains(*node) || (isKnown && which == Among::newTasks)) continue;
    node->provideGfgsNode(net);
    const uint32_t start = node->readSecondsEntry(field).value_or(0);
    if (start != 0) earliest = earliest == 0 ? start : std::min(earliest, start);
  }
  return earliest;
}

// A filter can make a parent of a task, which then shows the dates of others. Answers such tasks,
// which have their own ones now.
std::vector<RyLogicNode*> revealOwnDates(const Phases& phases, std::vector<RyLogicNode*> nodes) {
  std::erase_if(nodes, [&](const RyLogicNode* node) {
    return phases.contains(*node) || !node->ownDates().areCoveredIn(*node);
  });
  for (RyLogicNode* const node : nodes) node->ownDates().reveal(*node);
  return nodes;
}

// Each of them once.
std::vector<RyLogicNode*> inOrderOfRecords(std::vector<RyLogicNode*> nodes) {
  const auto numberOf = [](const RyLogicNode* node) {
    return node->getRecord()->getSerialNumber();
  };
  std::ranges::sort(nodes, {}, numberOf);
  const auto repeated = std::ranges::unique(nodes);
  nodes.erase(repeated.begin(), repeated.end());
  return nodes;
}

}  // namespace

Scheduling::Scheduling(RyMultiProject& project) : project_(project) {
  if (GfgsClient* const client = project.getGlobalDataHolder().getGfClient().getSchedulerClient()) {
    gsProject_ = std::make_unique<GfgsProject>(*client);
    scheduler_ = std::make_unique<GfgsScheduler>(*client);
  }
}

Scheduling::~Scheduling() = default;

void Scheduling::setAutoSchedule(bool on) {
  if (std::exchange(autoSchedule_, on) == on || !gsProject_) return;
  isDue_ = true;
  isNetKnown_ = false;
  changed_.clear();
  automaticStart_ = on ? takeEarliestStart(project_, *gsProject_, Phases(project_),
                                           project_.records().getAllNodes(), Among::allTasks)
                       : 0;
}

bool Scheduling::getScheduleSuccessorsOnly() const {
  return project_.getScheduleData().getLinkedNodeGroupFixStartFlag();
}

void Scheduling::setScheduleSuccessorsOnly(bool on) {
  project_.getScheduleData().setLinkedNodeGroupFixStartFlag(on);
}

bool Scheduling::scheduleProject(const Request& request) {
  if (!gsProject_ || running_ || knows_) return false;
  if (!request.force) {
    if (!autoSchedule_ || !isAnythingDue()) return false;
    if (isUserDragging(project_)) {
      isOwedToDrag_ = true;
      return false;
    }
    RyBarChart* const chart = project_.getRyBarChart();
    if (chart && !request.changed && chart->updates().defer(Update::scheduling)) return false;
  }
  const Restore running(running_, true);
  const KlBAWaitCursor busy(project_.getGlobalDataHolder());

  bool changed = false;
  for (int runs = 0; runs < kMostRuns; ++runs) {
    isOvertaken_ = false;
    const int result = run(request);
    reportFailure(result);
    if (result == Result::ok) changed |= takeResults(request);
    if (!isOvertaken_) break;
  }
  return changed;
}

bool Scheduling::scheduleAnew() {
  isDue_ = isOvertaken_ = true;
  isNetKnown_ = false;
  return scheduleProject();
}

void Scheduling::noteChange(RyLogicNode& node, const GfDCUser* before) {
  if (!autoSchedule_ && !running_) return;
  if (knows_) {
    if (readsItsResults(project_, node)) readNextTime(node);
  } else if (!before || isScheduleConcerned(project_, node, *before)) {
    isDue_ = isOvertaken_ = true;
    readNextTime(node);
  }
}

void Scheduling::readNextTime(RyLogicNode& node) {
  if (isNetKnown_) changed_.emplace_back(&node);
}

void Scheduling::noteChange(const RyLink& link) {
  if (!autoSchedule_ && !running_) return;
  for (RyLogicNode* const end : {link.getPredecessor(), link.getSuccessor()}) {
    if (end) noteChange(*end);
  }
  // It may be one of a phase, or say which tasks of a phase are the last.
  if (phases_ && phases_->phases().isOutlineOn()) isNetKnown_ = false;
}

bool Scheduling::isAnythingDue() { return isDue_ || termsOf(project_) != terms_; }

RyDCList<RyLogicNode> Scheduling::scheduleTentatively(std::span<RyLogicNode* const> changed) {
  tentativeResult_.reset();
  if (!gsProject_ || running_ || !autoSchedule_) return {};
  for (RyLogicNode* const node : changed) noteChange(*node);
  const Restore running(running_, true);
  tentativeResult_ = run({});
  RyDCList<RyLogicNode> edits;
  if (tentativeResult_ == Result::ok) edits = writeResults();
  // All of them may get their former values again.
  for (RyLogicNode* const node : changed) readNextTime(*node);
  for (const RyDC<RyLogicNode>& edit : edits) readNextTime(*edit.object.get());
  return edits;
}

void Scheduling::keepTentativeSchedule() {
  const std::optional<int> result = std::exchange(tentativeResult_, std::nullopt);
  if (result) reportFailure(*result);
  if (result == Result::ok) adjustProjectDatesToSchedule();
  scheduleProject();
}

void Scheduling::catchUpAfterDrag() {
  if (std::exchange(isOwedToDrag_, false)) scheduleProject();
}

int Scheduling::run(const Request& request) {
  ScheduleTerms terms = termsOf(project_);
  const bool anew = request.force || !isNetKnown_ || terms != terms_ || phases_->serveOnce() ||
                    !phases_->phases().areCurrent();
  if (anew) phases_ = std::make_unique<ScheduledPhases>(project_, *gsProject_);
  terms_ = std::move(terms);
  isDue_ = request.force;  // an automatic run may have another window
  isNetKnown_ = false;
  std::vector<RyLink*> links = takeChanges(anew);
  unreadable_ = explainUnreadableValue(project_, phases_->phases(), {toRead_, links});
  if (unreadable_) return Result::wrongFieldKind;
  const std::vector<RyLogicNode*> covered = revealOwnDates(phases_->phases(), toRead_);
  {
    const OnExit cover([&] {
      for (RyLogicNode* const node : covered) node->ownDates().coverUnlessChanged(*node);
    });
    setWindow(request);
    transferNet(project_, *gsProject_, *phases_, {toRead_, links});
    phases_->settle();
  }
  const int result = compute(anew);
  isNetKnown_ = result == Result::ok && autoSchedule_;
  return result;
}

// Fills `toRead_` and answers the links of these nodes. Of many it takes longer to ask each for its
// links than to read all.
std::vector<RyLink*> Scheduling::takeChanges(bool all) {
  const Records& records = project_.records();
  std::unordered_set<RyLogicNode*> changed;
  for (const Watched<RyLogicNode>& node : std::exchange(changed_, {})) {
    if (node.get()) changed.insert(node.get());
  }
  const RyDataRecordCollection* const tasks =
      records.getRecordCollectionByContext(TableKind::mainData);
  constexpr std::size_t kFew = 16;
  if (all || !tasks || changed.size() > std::max(kFew, tasks->getDataRecordCount() / kFew)) {
    toRead_ = records.getAllNodes();
    return records.getAllLinks();
  }
  toRead_ = inOrderOfRecords({changed.begin(), changed.end()});
  std::vector<RyLink*> links;
  std::unordered_set<const RyLink*> known;
  for (const RyLogicNode* const node : toRead_) {
    for (RyLink* const link : records.getLinksOfNode(*node))
      if (known.insert(link).second) links.push_back(link);
  }
  return links;
}

int Scheduling::compute(bool anew) {
  if (anew) {
    transferOptions(project_.getScheduleData(), *scheduler_);
    gsProject_->set(GsProjectAttr::timeUnit, project_.getProjectData().getTimeUnit());
    gsProject_->set(GsProjectAttr::calendar,
                    project_.getCalendarHandler().getCurrCalendar().getGfCalendar());
  }
  gsProject_->set(GsProjectAttr::forgetChanges);
  const auto schedule = [this] { return scheduler_->schedule(*gsProject_); };
  int result = schedule();
  while (result == Result::ok && phases_->hasLaterStarts()) {
    result = phases_->areInCircle() ? Result::netHasCycle : schedule();
  }
  if (result == Result::ok && phases_->bindFirstTasks()) {
    result = schedule();
    if (result == Result::netHasCycle) {
      phases_->releaseFirstTasks();
      result = schedule();
    }
  }
  return result;
}

void Scheduling::setWindow(const Request& request) {
  RyScheduleData& settings = project_.getScheduleData();
  const auto textOf = [this](uint32_t date) {
    return date == 0 ? Text() : RyTool::dateULongToString(project_, date);
  };
  Text start = textOf(request.start);
  Text end = textOf(request.end);
  if (!start.empty() && settings.getScheduleStart().empty()) settings.setScheduleStart(start);
  if (!end.empty() && settings.getScheduleEnd().empty()) settings.setScheduleEnd(end);
  terms_.start = settings.getScheduleStart();
  terms_.end = settings.getScheduleEnd();
  if (start.empty() && end.empty()) {
    start = settings.getScheduleStart();
    end = settings.getScheduleEnd();
  }
  if (start.empty() && end.empty()) start = textOf(findStart(request));
  gsProject_->set(GsProjectAttr::start, start);
  gsProject_->set(GsProjectAttr::end, end);
}

// A task that was moved ahead of all others doesn't take the project with it; a new one does.
uint32_t Scheduling::findStart(const Request& request) {
  const bool startsAnew = request.force || automaticStart_ == 0;
  const uint32_t earliest =
      takeEarliestStart(project_, *gsProject_, phases_->phases(),
                        startsAnew ? project_.records().getAllNodes() : toRead_,
                        startsAnew ? Among::allTasks : Among::newTasks);
  if (startsAnew || (earliest != 0 && earliest < automaticStart_)) automaticStart_ = earliest;
  return automaticStart_;
}

RyDCList<RyLogicNode> Scheduling::writeResults() {
  const Text start = gsProject_->get(GsProjectAttr::start);
  const Text end = gsProject_->get(GsProjectAttr::end);
  KlBAMessenger::writeStatusLine(formatText(u"Project start: %s - Project end %s", {start, end}), 0,
                                 project_.getView());

  std::vector<RyLogicNode*> nodes;
  for (const GfgsNode* const activity : gsProject_->getChangedNodes()) {
    if (RyLogicNode* const node = RyLogicNode::ofActivity(*activity))
      phases_->phases().addWithPhases(*node, nodes);
  }
  // A forced run also puts right what was changed by hand.
  const std::vector<RyLogicNode*> read = std::exchange(toRead_, {});
  if (project_.getScheduleData().getForcedScheduleFlag())
    nodes.insert(nodes.end(), read.begin(), read.end());
  return writeScheduleResults(project_, phases_->phases(), inOrderOfRecords(std::move(nodes)));
}

bool Scheduling::takeResults(const Request& request) {
  RyDCList<RyLogicNode> edits = writeResults();
  if (edits.isEmpty()) return false;

  using State = RyDC<RyLogicNode>::State;
  if (RyBarChart* const chart = project_.getRyBarChart())
    applyEdits(*chart, edits, {.modification = Modification::bySchedule});
  bool changed = false;
  for (const RyDC<RyLogicNode>& edit : edits) {
    if (edit.state == State::refused) {
      if (edit.object.get()) readNextTime(*edit.object.get());
      continue;
    }
    changed = true;
    if (request.changed) request.changed->push_back(edit.object);
  }
  if (changed) project_.setModified(true);
  adjustProjectDatesToSchedule();
  return changed;
}

void Scheduling::reportFailure(int result) const {
  if (unreadable_) {
    KlBAMessenger::showError(*unreadable_);
    return;
  }
  if (result == Result::netHasCycle) return reportCycle();
  const GfgsNode* const failed = gsProject_->get(GsProjectAttr::failedNode);
  const RyLogicNode* const node =
      result != Result::ok && failed ? RyLogicNode::ofActivity(*failed) : nullptr;
  if (!node) return;
  const RyInterface& interface = project_.getInterface();
  const int title = interface.getEncryptedYcDCEntry(PseudoField::title);
  KlBAMessenger::showError(formatText(
      u"The activity \"%1\" (%2) cannot be scheduled. Check its duration, dates and calendar.",
      {interface.getMainDataIDString(*node), node->readEntry(title).value_or(Text())}));
}

void Scheduling::reportCycle() const {
  if (RyBarChart* const chart = project_.getRyBarChart()) {
    const std::vector<GfgsLink*> cycle =
        gsProject_->getAll(GsProjectAttr::firstCycleLink, GsProjectAttr::nextCycleLink);
    const std::unordered_set<const GfgsLink*> isInCycle(cycle.begin(), cycle.end());
    std::vector<RyLink*> links = project_.records().getAllLinks();
    std::erase_if(links,
                  [&](const RyLink* link) { return !isInCycle.contains(link->getGfgsLink()); });
    chart->links().selection().selectLinkEndNodes(links);
  }
  KlBAMessenger::showError(kCycledLinksText);
}

void Scheduling::adjustProjectDatesToSchedule() {
  RyBarChart* const chart = project_.getRyBarChart();
  if (!chart || !project_.getScheduleData().getExpandTimeScaleFlag()) return;
  RyProjectData& dates = project_.getProjectData();
  DateSpan range{RyTool::dateStringToULong(project_, gsProject_->get(GsProjectAttr::start)),
                 RyTool::dateStringToULong(project_, gsProject_->get(GsProjectAttr::end))};
  RyTool::extendByTimeUnits(project_, range.start, range.end, dates.getTimeUnit(),
                            kUnitsAroundSchedule);
  chart->timeRange().performStartEndUpdate(range);
  KlBAIniFile ini(project_.getGlobalDataHolder());
  dates.writeSettings(ini);
}

}  // namespace app
