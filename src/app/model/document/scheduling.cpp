/*
 * Runs the scheduler for a project and brings its results back to the nodes. Changes are gathered
 * as news; a run takes them over, reads either the whole net or just the nodes and links
 * concerned, sets the window and lets the scheduler work. Writing results can bring further news,
 * so an ordinary request repeats the run until nothing is due or a limit is reached. A tentative
 * run is done once, and its failure is told only when the schedule is kept. The news, the nodes to
 * read and the phases are shared by these steps, which therefore depend on their order.
 */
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
#include "app/model/document/phases.h"
#include "app/model/document/project.h"
#include "app/model/document/schedule_transfer.h"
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

// Answers the tasks among these that the net didn't know. Phases are no activities there.
std::vector<RyLogicNode*> introduce(GfgsProject& net, const Phases& phases,
                                    std::span<RyLogicNode* const> nodes) {
  std::vector<RyLogicNode*> newTasks;
  for (RyLogicNode* const node : nodes) {
    // A node that has stopped being a task, such as one that became a phase, loses its activity
    // here. If it becomes a task again, it counts as new.
    if (!isTask(phases, *node)) {
      node->deleteGfgsNode();
    } else if (!node->getGfgsNode()) {
      node->provideGfgsNode(net);
      newTasks.push_back(node);
    }
  }
  return newTasks;
}

// 0 without one.
uint32_t earliestStartOf(const RyMultiProject& project, const Phases& phases,
                         std::span<RyLogicNode* const> nodes) {
  const int field = project.getScheduleData().getFieldIndex(ScheduleEntry::earlyStart);
  const QuietErrors quiet(project.getGlobalDataHolder().getGfClient());
  uint32_t earliest = 0;
  for (const RyLogicNode* const node : nodes) {
    // 0 stands for a missing or unreadable date and must not win the minimum: 0, 500 and 300 give
    // 300.
    const uint32_t start = isTask(phases, *node) ? node->readSecondsEntry(field).value_or(0) : 0;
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
  // Removing repeated entries works on neighbours only. Sorting by rank brings the same node
  // together, provided that no two records share a rank.
  const auto rankOf = [](const RyLogicNode* node) { return node->getRecord()->getRank(); };
  std::ranges::sort(nodes, {}, rankOf);
  const auto repeated = std::ranges::unique(nodes);
  nodes.erase(repeated.begin(), repeated.end());
  return nodes;
}

}  // namespace

Scheduling::Scheduling(RyMultiProject& project) : project_(project) {
  // Without a scheduler client both pointers stay null, and the methods that start a run return
  // early on a null `gsProject_`.
  if (GfgsClient* const client = project.getGlobalDataHolder().getGfClient().getSchedulerClient()) {
    gsProject_ = std::make_unique<GfgsProject>(*client);
    scheduler_ = std::make_unique<GfgsScheduler>(*client);
  }
}

Scheduling::~Scheduling() = default;

void Scheduling::setAutoSchedule(bool on) {
  // The flag is stored even if there is no net; the rest is done only when it really changes.
  if (std::exchange(autoSchedule_, on) == on || !gsProject_) return;
  automaticStart_ = 0;
  news_ = {};
  if (!on) return;
  const Phases phases(project_);
  const std::vector<RyLogicNode*> nodes = project_.records().getAllNodes();
  // Tasks that the net knows from here on aren't new to the next run, so they no longer pull the
  // project start by themselves. That is why their earliest start is taken right below.
  introduce(*gsProject_, phases, nodes);
  automaticStart_ = earliestStartOf(project_, phases, nodes);
}

bool Scheduling::getScheduleSuccessorsOnly() const {
  return project_.getScheduleData().getLinkedNodeGroupFixStartFlag();
}

void Scheduling::setScheduleSuccessorsOnly(bool on) {
  project_.getScheduleData().setLinkedNodeGroupFixStartFlag(on);
}

bool Scheduling::scheduleProject(const Request& request) {
  // Applying results can lead back here. `running_` stops a nested run; what was noted meanwhile
  // makes the loop below take another turn.
  if (!gsProject_ || running_ || knows_) return false;
  if (!request.force) {
    if (!autoSchedule_ || !isAnythingDue()) return false;
    if (isUserDragging(project_)) return false;  // its end asks again
    RyBarChart* const chart = project_.getRyBarChart();
    // A caller that collects the changed nodes needs them on return, so its request isn't
    // deferred.
    if (chart && !request.changed && chart->updates().defer(Update::scheduling)) return false;
  }
  const Restore running(running_, true);

  bool changed = false;
  for (int runs = 0; runs < kMostRuns; ++runs) {
    const int result = run(request);
    reportFailure(result);
    if (result == Result::ok) changed |= takeResults(request);
    // The run has cleared the news at its beginning, so whatever is due now came up during the run
    // or while its results were applied. Phases that are out of date need another turn as well.
    if (news_.due == News::Due::no && phases_->areCurrent()) break;
  }
  return changed;
}

void Scheduling::noteChangeOfAll() {
  news_ = {};
  if (autoSchedule_) news_.due = News::Due::now;
}

void Scheduling::noteChange(RyLogicNode& node, const GfDCUser* before) {
  // With neither automatic scheduling nor a run in progress, single changes aren't gathered, and
  // the news falls back to its initial state.
  if (!autoSchedule_ && !running_) return void(news_ = {});
  if (knows_) {
    if (readsItsResults(project_, node)) news_.add(node);
  } else if (news_.due == News::Due::withNextChange || !before ||
             isScheduleConcerned(project_, node, *before) || termsOf(project_) != terms_) {
    news_.add(node);
    news_.due = News::Due::now;
    // Without a former record the node may be new to its phase or about to leave it. The phase is
    // noted separately, so it is still read if the node is gone by the time of the run.
    if (!before) news_.phases.emplace_back(Phases(project_).phaseOf(node));
  }
}

void Scheduling::News::add(RyLogicNode& node) {
  if (!areOfAll) nodes.emplace_back(&node);
}

void Scheduling::noteChange(const RyLink& link) {
  if (!autoSchedule_ && !running_) return void(news_ = {});
  const Phases phases(project_);
  for (RyLogicNode* const end : {link.getPredecessor(), link.getSuccessor()}) {
    if (!end) continue;
    noteChange(*end);
    // A link at a phase needs points in the net, and these are made and joined with all tasks only
    // when the whole net is read.
    news_.areOfAll |= phases.contains(*end);
  }
}

bool Scheduling::isAnythingDue() const {
  const auto isPlaced = [this](const Watched<RyLogicNode>& task) {
    return task.get() && phases_->isPlaced(*task.get());
  };
  // Unless nothing is noted, the news decides alone, and news that waits for the next change isn't
  // due yet. Otherwise a run is still needed if the phases are out of date or a task has found its
  // place since it was introduced.
  if (news_.due != News::Due::no) return news_.due == News::Due::now;
  return !phases_->areCurrent() || std::ranges::any_of(unplaced_, isPlaced);
}

RyDCList<RyLogicNode> Scheduling::scheduleTentatively(std::span<RyLogicNode* const> changed) {
  tentativeResult_.reset();
  if (!gsProject_ || !autoSchedule_) return {};
  // This has to be asked before the nodes are noted, as noting them can make a run due by itself.
  const bool wasDue = isAnythingDue();  // others have changed something, which stays in any case
  for (RyLogicNode* const node : changed) noteChange(*node);
  if (running_) return {};  // that takes another turn for them
  const Restore running(running_, true);
  tentativeResult_ = run({});
  RyDCList<RyLogicNode> edits;
  if (tentativeResult_ == Result::ok) edits = writeResults();
  // All of them may get their former values again.
  for (RyLogicNode* const node : changed) news_.add(*node);
  // Adding nodes doesn't make a run due. They are just read by the next one, whatever causes it,
  // so that the net doesn't keep tentative values which have been taken back.
  for (const RyDC<RyLogicNode>& edit : edits) news_.add(*edit.object.get());
  if (wasDue) news_.due = News::Due::now;
  return edits;
}

void Scheduling::keepTentativeSchedule() {
  // Taking the result out makes sure that it is reported once; a second call finds none and goes
  // straight to the ordinary request.
  const std::optional<int> result = std::exchange(tentativeResult_, std::nullopt);
  if (result) reportFailure(*result);
  if (result == Result::ok) adjustProjectDatesToSchedule();
  scheduleProject();
}

int Scheduling::run(const Request& request) {
  ScheduleTerms terms = termsOf(project_);
  // A part will do only if everything else in the net still holds. Other terms, outdated phases or
  // news of all make the run build the phases again and read every node.
  const bool anew = request.force || news_.areOfAll || terms != terms_ || !phases_->areCurrent();
  terms_ = std::move(terms);
  // The news is emptied before anything is read, so that changes noted during the run are left for
  // the next one.
  News news = std::exchange(news_, {.due = News::Due::no});
  if (anew) {
    phases_.reset();
    phases_ = std::make_unique<ScheduledPhases>(project_, *gsProject_);
  }
  const Phases& phases = *phases_;
  // This adds nodes to the news and so has to precede the search for the part to read.
  takeUpPlaced(news);
  const std::vector<RyLink*> links = findPart(anew, news);
  unreadable_ = explainUnreadableValue(project_, phases, {toRead_, links});
  if (unreadable_) return Result::wrongFieldKind;
  const std::vector<RyLogicNode*> newTasks = introduce(*gsProject_, phases, toRead_);
  const std::vector<RyLogicNode*> covered = revealOwnDates(phases, toRead_);
  {
    // The dates of others are put back when the block is left, even by an exception. Both the
    // search for the start and the transfer have to see the tasks' own dates.
    const OnExit cover([&] {
      for (RyLogicNode* const node : covered) node->ownDates().coverUnlessChanged(*node);
    });
    setWindow(request, newTasks);
    transferNet(project_, *phases_, {toRead_, links});
  }
  // Joining comes after the transfer because it needs the points that links have asked for.
  // Rebuilt phases have lost all their joins; otherwise the old ones last, and only new tasks lack
  // theirs.
  for (const RyLogicNode* const task : anew ? toRead_ : newTasks) phases_->join(*task);
  for (RyLogicNode* const task : newTasks)
    if (!phases.isPlaced(*task)) unplaced_.emplace_back(task);
  if (anew) transferTerms();
  // Must come right before scheduling: `writeResults` asks the net for changed nodes, which should
  // be those of this run.
  gsProject_->set(GsProjectAttr::forgetChanges);
  const int result = scheduler_->schedule(*gsProject_);
  // After a failure the next run reads the whole net; after a success it starts with a clean list
  // of single nodes.
  news_.areOfAll = result != Result::ok;
  return result;
}

void Scheduling::takeUpPlaced(News& news) {
  std::erase_if(unplaced_, [&](const Watched<RyLogicNode>& task) {
    if (!task.get()) return true;
    if (!phases_->isPlaced(*task.get())) return false;
    // Without its activity the task counts as new again when the run introduces it. That way it is
    // joined with the points of the phases it now belongs to, and its start is considered for the
    // project start.
    task.get()->deleteGfgsNode();
    news.add(*task.get());
    return true;
  });
}

// Fills `toRead_` and answers the links of these nodes. Of many it takes longer to ask each for its
// links than to read all.
std::vector<RyLink*> Scheduling::findPart(bool isAll, const News& news) {
  const Records& records = project_.records();
  std::unordered_set<RyLogicNode*> nodes;
  for (const Watched<RyLogicNode>& node : news.nodes) {
    if (!node.get() || nodes.contains(node.get())) continue;
    // What is said of a phase holds for its tasks.
    const std::vector<RyLogicNode*> all = phases_->allIn(*node.get());
    nodes.insert(all.begin(), all.end());
  }
  for (const Watched<RyLogicNode>& phase : news.phases)
    if (phase.get()) nodes.insert(phase.get());
  const RyDataRecordCollection* const tasks =
      records.getRecordCollectionByContext(TableKind::mainData);
  constexpr std::size_t kFew = 16;
  // `kFew` is both the least limit and the divisor. With 100 records the limit is max(16, 6) = 16,
  // so 17 nodes lead to reading all; with 1600 records it is 100.
  if (isAll || !tasks || nodes.size() > std::max(kFew, tasks->getDataRecordCount() / kFew)) {
    toRead_ = records.getAllNodes();
    return records.getAllLinks();
  }
  toRead_ = inOrderOfRecords({nodes.begin(), nodes.end()});
  std::vector<RyLink*> links;
  // A link between two nodes of the part is met at both ends but must be listed once.
  std::unordered_set<const RyLink*> known;
  for (const RyLogicNode* const node : toRead_) {
    for (RyLink* const link : records.getLinksOfNode(*node))
      if (known.insert(link).second) links.push_back(link);
  }
  return links;
}

// Needed only when the run starts anew, since a change of these terms causes just that.
void Scheduling::transferTerms() {
  transferOptions(project_.getScheduleData(), *scheduler_);
  gsProject_->set(GsProjectAttr::timeUnit, project_.getProjectData().getTimeUnit());
  gsProject_->set(GsProjectAttr::calendar,
                  project_.getCalendarHandler().getCurrCalendar().getGfCalendar());
}

void Scheduling::setWindow(const Request& request, std::span<RyLogicNode* const> newTasks) {
  RyScheduleData& settings = project_.getScheduleData();
  const auto textOf = [this](uint32_t date) {
    return date == 0 ? Text() : RyTool::dateULongToString(project_, date);
  };
  Text start = textOf(request.start);
  Text end = textOf(request.end);
  // Dates of a request fill gaps in the settings but never replace a date that is there.
  if (!start.empty() && settings.getScheduleStart().empty()) settings.setScheduleStart(start);
  if (!end.empty() && settings.getScheduleEnd().empty()) settings.setScheduleEnd(end);
  // One date in the request is enough to pass over the settings: a request with only a start
  // leaves the end open even if the settings have one.
  if (start.empty() && end.empty()) {
    start = settings.getScheduleStart();
    end = settings.getScheduleEnd();
  }
  // An automatic run may have another window.
  terms_.start = start;
  terms_.end = end;
  // The start that is found goes to the net but not into `terms_`, so when it moves, that alone
  // doesn't count as a change of terms. With only an end given, none is looked for.
  if (start.empty() && end.empty()) start = textOf(findStart(request, newTasks));
  gsProject_->set(GsProjectAttr::start, start);
  gsProject_->set(GsProjectAttr::end, end);
}

// A task that was moved ahead of all others doesn't take the project with it; a new one does.
uint32_t Scheduling::findStart(const Request& request, std::span<RyLogicNode* const> newTasks) {
  const bool startsAnew = request.force || automaticStart_ == 0;
  const uint32_t earliest =
      earliestStartOf(project_, *phases_, startsAnew ? project_.records().getAllNodes() : newTasks);
  // From 500, a new task at 300 moves the start to 300, while a known task moved to 200 leaves it
  // alone. New tasks without a date give 0, which is ignored.
  if (startsAnew || (earliest != 0 && earliest < automaticStart_)) automaticStart_ = earliest;
  return automaticStart_;
}

RyDCList<RyLogicNode> Scheduling::writeResults() {
  const Text start = gsProject_->get(GsProjectAttr::start);
  const Text end = gsProject_->get(GsProjectAttr::end);
  KlBAMessenger::writeStatusLine(formatText(u"Project start: %s - Project end %s", {start, end}), 0,
                                 project_.getView());

  const Phases& phases = *phases_;
  std::vector<RyLogicNode*> nodes;
  const auto add = [&](RyLogicNode* node) {
    // Phases have no activity that could be reported as changed, so each node brings along all
    // phases above it. Repeated ones are dropped at the end.
    for (; node; node = phases.phaseOf(*node)) nodes.push_back(node);
  };
  for (const GfgsNode* const activity : gsProject_->getChangedNodes())
    add(RyLogicNode::ofActivity(*activity));
  // A phase can have lost a task. A forced run also puts right what was changed by hand.
  const bool isForced = project_.getScheduleData().getForcedScheduleFlag();
  // This empties `toRead_`, so the results of a run can be gathered completely only once.
  for (RyLogicNode* const node : std::exchange(toRead_, {}))
    if (isForced || phases.contains(*node)) add(node);
  return writeScheduleResults(project_, phases, inOrderOfRecords(std::move(nodes)));
}

bool Scheduling::takeResults(const Request& request) {
  RyDCList<RyLogicNode> edits = writeResults();
  if (edits.isEmpty()) return false;

  using State = RyDC<RyLogicNode>::State;
  if (RyBarChart* const chart = project_.getRyBarChart()) {
    chart->updates().whileWaiting(Update::outline, [&] {
      applyEdits(*chart, edits, {.modification = Modification::bySchedule});
    });
  }
  bool changed = false;
  for (const RyDC<RyLogicNode>& edit : edits) {
    if (edit.state == State::refused) {
      // The net holds a date that the node didn't accept, so the next run reads the node again.
      // This alone makes no run due, or a steady refusal would use up all turns.
      if (edit.object.get()) news_.add(*edit.object.get());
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
  // In this case the scheduler wasn't started, and a failed node in the net could only stem from
  // an earlier run.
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
    // Joins between tasks and phase points can be part of a cycle too, but belong to no link of
    // the project. Only the ends of real links are selected.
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
  // The chart gets some room around the schedule, ten of the project's time units, for example ten
  // days if it counts in days.
  RyTool::extendByTimeUnits(project_, range.start, range.end, dates.getTimeUnit(),
                            kUnitsAroundSchedule);
  chart->timeRange().performStartEndUpdate(range);
  KlBAIniFile ini(project_.getGlobalDataHolder());
  dates.writeSettings(ini);
}

}  // namespace app
