/*
 * Passes a change of a node, a link or a shared setting on to the parts of the chart that depend
 * on it. A changed record goes from refreshNodeFromRecord through positionNodeAndNotify, which
 * asks the application, to nodeChanged, where names, filter, rows or groups, dates and schedule
 * follow in that order. The filter's verdict decides in showChange whether a node comes, goes or
 * is only refreshed. What concerns many nodes at once goes through the table in allChanged
 * instead. Between calls the class keeps only the last minute it has told, the node being deleted
 * and a count of changes.
 */
#include "app/model/chart/nodes/node_changes.h"

#include <algorithm>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/dates/date_time.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/filters/condition.h"
#include "app/filters/filter.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/grouping/operations/outline_records.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/rows/node_grids.h"
#include "app/grouping/tree/group_record.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/carrier.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"
#include "app/model/selection/selection.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/scale_math.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "app/settings/tools.h"
#include "wrapper/scales.h"

namespace app {
namespace {

// Holds updates back while the work runs and hands on what it returns, so that a lambda here can
// answer for its method. The methods below call each other inside such work, so suspensions nest.
template <class Work>
auto asOneChange(RyBarChart& chart, Work&& work) {
  return chart.updates().whileSuspended(work, Hold::updatesOnly);
}

// Cut down to the minute, so that two calls within the same minute compare equal; followClock
// relies on that.
auto presentMinute() {
  KlBADateTime now;
  now.setToNow();
  return std::chrono::floor<std::chrono::minutes>(*now.getLocalTime());
}

// Asks all filters of the project, not just the one that chooses the nodes.
bool haveFiltersByMinute(const RyBarChart& chart) {
  return std::ranges::any_of(chart.getProject().getFilterHandler(), [](const RyFilter& filter) {
    return filter.getValueArr().followsClock(ClockStep::minute);
  });
}

// By the label of a line that stands there.
bool isMomentTold(const RyBarChart& chart) {
  // Three things must hold: the line is visible, it stands at the present day, and its label shows
  // a date, either by its text or by a format.
  return std::ranges::any_of(chart.getDateLineHandler(), [](const RyDateLine& line) {
    return line.isVisible() && line.getString(RyDateLine::kDate) == kToday &&
           (line.getString(RyDateLine::kText) == u"YC_USE_DATE" ||
            !line.getString(RyDateLine::kFormatName).empty());
  });
}

// A preview lays out all its pages after each change. So there the line of the present moment waits
// until it has moved by a pixel, if it doesn't tell the time.
bool isSeenToPass(const RyBarChart& chart, std::chrono::minutes time) {
  // On the screen each new minute counts. Elsewhere a filter by the minute or a label with the
  // time makes it count too, however narrow the scale is.
  if (chart.state().outputMode == OutputMode::screen || haveFiltersByMinute(chart) ||
      isMomentTold(chart)) {
    return true;
  }
  // A pixel is about 26.46 in the unit of the widths below. Where a year is 1,400,000 wide, ten
  // minutes make 26.6 and are seen, nine make 24.0 and are not.
  constexpr double kPixel = 2540 / 96.0;
  constexpr auto kYear = std::chrono::days(365);
  // The width of a year times the share that the elapsed time has of it. The absolute value lets a
  // clock that was set back count as well.
  const auto isPixelWide = [&](const GfSection* section) {
    const UnitWidth scale{section->get(SectionAttr::timeUnit), section->getBasicUnitWidth()};
    const double widthOfYear = widthOfTime(std::chrono::seconds(kYear).count(), scale);
    return widthOfYear * (abs(time) / std::chrono::duration<double>(kYear)) >= kPixel;
  };
  // Sections can have units of different widths, so one in which the line has moved far enough
  // decides for all.
  return std::ranges::any_of(chart.getTimeScaleHandler().getEngineSections(), isPixelWide);
}

}  // namespace

// Starts with the present minute, so that the first followClock has nothing to tell until the
// clock has moved on.
NodeChanges::NodeChanges(RyBarChart& chart) : chart_(chart), moment_(presentMinute()) {}

// True in three cases: the chart is loading, it is being arranged, or the project's module is
// loading records. showChange then leaves nodes without a group to the layout.
bool NodeChanges::isLoading() const {
  return chart_.state().loading || chart_.state().arranging ||
         chart_.getProject().getLogicModule().isLoading();
}

// Who follows. Each remembers what it has taken of a node, and exchanges that.

void NodeChanges::datesChanged(RyLogicNode& node) {
  // Comes after the node has got its row or group, or has lost it, in each method here that does
  // both.
  chart_.links().updateLinksOfNode(node);
  chart_.histograms().updateShareOf(node);
  chart_.timeRange().followNode(&node);
}

// The node may be half destroyed by now, so its pointer serves only as the key under which its
// share was remembered. The time range gets null instead of the node.
void NodeChanges::nodeHasGone(GfNode* node) {
  ++changesSinceRelease_;
  chart_.histograms().forgetShareOf(node);
  chart_.timeRange().followNode(nullptr);
}

// Each row of the table names the changes that its follower heeds, and the rows run from top to
// bottom. For a new day these are the first five, for a new minute the first, fifth and sixth. A
// row may call allChanged again, as the filters of the clock do with Shared::filters; none of the
// rows for filters leads back to the clock, so this ends.
void NodeChanges::allChanged(Shared what) {
  struct Follower {
    Shared what;
    void (*follow)(RyBarChart&);
  };
  using enum Shared;
  static constexpr Follower kFollowers[] = {
      {today | moment, [](RyBarChart& chart) { chart.getDateLineHandler().followToday(); }},
      {today, [](RyBarChart& chart) { chart.nodes().followClock(ClockStep::day); }},
      {today, [](RyBarChart& chart) { forgetEmptyGroups(chart.getGroupHandler()); }},
      {today, [](RyBarChart& chart) { chart.timeRange().fitAgain(); }},
      {today | moment, [](RyBarChart& chart) { chart.timeRange().followClock(); }},
      {moment, [](RyBarChart& chart) { chart.nodes().followClock(ClockStep::minute); }},
      {relations,
       [](RyBarChart& chart) {
         // The connections come first, because the layout that the next call asks for applies the
         // filter and should find the records joined as they are now.
         chart.nodes().updateAllDataRecordConnections();
         chart.nodes().handleDataRecordChanged();
       }},
      {shownNodes | layers | filters,
       [](RyBarChart& chart) { chart.histograms().updateAllHistogramCurves(); }},
      {calendars | timeScale, [](RyBarChart& chart) { chart.histograms().updateTimesOfCurves(); }},
      {layers,
       [](RyBarChart& chart) {
         // Without ports that depend on layers the links look the same as before, and going
         // through all of them is spared.
         if (chart.getLinkAppearanceHandler().usesPortLayers())
           chart.links().updateAllLinkAppearances();
       }},
      {filters | relations, [](RyBarChart& chart) { chart.links().updateAllLinkAppearances(); }},
      {layers | calendars, [](RyBarChart& chart) { chart.getGroupHandler().updateAllSumBars(); }},
      // What lies outside of the time scale takes no room.
      {layers | timeScale | zoom | labels,
       [](RyBarChart& chart) { chart.getGroupHandler().updateAllOptimizedGroups(); }},
      {shownNodes | layers, [](RyBarChart& chart) { chart.timeRange().followAllNodes(); }},
      {zoom, [](RyBarChart& chart) { chart.timeRange().followScale(); }},
      {calendars | net,
       [](RyBarChart& chart) { chart.getProject().scheduling().noteChangeOfAll(); }},
  };
  // The table is static and holds no chart, so the followers get this one as an argument.
  const auto tellFollowers = [&] {
    for (const Follower& follower : kFollowers) {
      if (has(follower.what, what)) follower.follow(chart_);
    }
  };
  // A schedule and a minute may change nothing, the others only rows that bars share.
  const bool changesFew = what == net || what == moment || what == timeScale || what == labels;
  // Compared for equality, not by flag: the lighter hold is for one of these four alone. Combined
  // with anything else, as in labels and layers, the change holds the whole layout.
  chart_.updates().whileSuspended(tellFollowers, changesFew ? Hold::layoutIfMany : Hold::layout);
}

void NodeChanges::followFilter() {
  // Spares the suspension when no node waits for its verdict, since this is called often.
  if (!chart_.nodes().hasUntestedNodes()) return;
  asOneChange(chart_, [&] {
    // In the outline the groups take care of the filter, as checkActiveFilter only notes nodes
    // there and gives no verdict.
    if (chart_.isOutline()) return chart_.getGroupHandler().updateGraphicalObjects();
    if (chart_.updates().defer(Update::filteredNodes)) return;
    while (chart_.nodes().hasUntestedNodes()) {  // each may bring or take its neighbours along
      // The list is emptied as it is handed out. When showChange notes neighbours of a node whose
      // verdict has turned, they form the next round of the outer loop instead of changing the
      // list under this one.
      for (RyLogicNode* const node : chart_.nodes().takeUntestedNodes()) {
        showChange(*node, nullptr);
        datesChanged(*node);
      }
    }
  });
}

void NodeChanges::catchUpAfterDrag() {
  // While an interaction runs, checkActiveFilter only notes the changed nodes. Those are taken up
  // here, before the project is scheduled.
  followFilter();
  chart_.getProject().scheduling().scheduleProject();
}

void NodeChanges::followClock() {
  using std::chrono::days, std::chrono::floor;
  // From 23:59 to 00:00 only a minute passes, but the days differ, so everything for a new day is
  // told and the pixel isn't asked about. When the minute isn't seen to pass, moment_ stays as it
  // is. So the distance grows with each call until it makes a pixel; moving it on each time would
  // never let the line move in a preview.
  const auto now = presentMinute();
  const bool isSameDay = floor<days>(now) == floor<days>(moment_);
  if (now == moment_ || (isSameDay && !isSeenToPass(chart_, now - moment_))) return;
  moment_ = now;
  allChanged(isSameDay ? Shared::moment : Shared::today);
}

// Each look is asked whether it is in use, so that a few changes among many pictures don't pay.
void NodeChanges::releaseUnusedPictures() {
  // With 200 pictures the search begins at 25 changes, as 24 times 8 is only 192. The counter is
  // set back only once that is reached, so smaller amounts add up. The second test stops a chart
  // with neither pictures nor changes, where 0 is not less than 0.
  constexpr std::size_t kPicturesPerChange = 8;
  RyGlobalDataHolder& holder = chart_.getGlobalDataHolder();
  if (changesSinceRelease_ * kPicturesPerChange < holder.countGraphics() ||
      std::exchange(changesSinceRelease_, 0) == 0)
    return;
  // Layers and table copies go before the graphics, so that a picture which only they still used
  // can go in the same round.
  chart_.layers().releaseUnusedLayers();
  chart_.getTableHandler().releaseUnusedCopies();
  holder.releaseUnusedGraphics();
}

// Links

void NodeChanges::linkChanged(RyLink& link) {
  // While loading, with an update of all links still owed, this one would only be done twice. The
  // notes below are needed all the same.
  const bool waitsForAll = chart_.state().loading && chart_.updates().isOwed(Update::links);
  if (!waitsForAll) chart_.links().updateLink(link);
  linkLeaves(link);
  linkHasGone();
}

// Only notes what the ends, groups and scheduler have to look at again; linkHasGone then acts on
// the groups. It has to run while the link still has its ends, since both are read from it. A link
// may lack an end, and groups without a root have no widths to note.
void NodeChanges::linkLeaves(const RyLink& link) {
  chart_.nodes().noteChangedLink(link);
  if (RyGroupHandler& groups = chart_.getGroupHandler(); groups.getRoot()) {
    for (const RyLogicNode* const end : {link.getPredecessor(), link.getSuccessor()})
      if (end) groups.noteOtherWidth(*end);  // names give way to its arrow
  }
  chart_.getProject().scheduling().noteChange(link);
}

void NodeChanges::linkHasGone() {
  asOneChange(chart_, [&] { chart_.getGroupHandler().updateGraphicalObjects(); });
}

// New nodes

void NodeChanges::insertNode(RyLogicNode& node) {
  // The collections come first, since contains answers by them whether the node is shown. A hidden
  // node is handled by hide in a chart without an outline, and merely left out in the outline,
  // where it keeps a place among the others.
  asOneChange(chart_, [&] {
    chart_.nodes().addNodeToCollections(node);
    chart_.placement().adoptNode(node);
    const bool isShown = chart_.nodes().contains(node);
    if (chart_.getGroupingState() != RyBarGroupingState::hierarchy) {
      isShown ? show(node) : hide(node);
    } else if (!isShown) {
      chart_.placement().leaveOut(node);
    }
    datesChanged(node);
    chart_.getProject().scheduling().noteChange(node);
  });
}

void NodeChanges::insertDataRecords(std::span<RyNode* const> records) {
  const bool inOutline = chart_.getGroupingState() == RyBarGroupingState::hierarchy;
  // When a layout of the whole outline is due anyway, placing single nodes would be wasted. The
  // nodes then only have their written places noted for it.
  const bool wait = inOutline && waitsForLayout(chart_.getGroupHandler());
  const auto showAll = [&] {
    // Tells the second loop whether a layout of all nodes takes care of the dates. It is true from
    // the start when that layout is awaited, and becomes true when a node can't be inserted by its
    // data and the whole outline is laid out at once.
    bool isLaidOut = wait;  // or will be, with all others
    if (inOutline && !wait) settleStructureCodes(chart_.getGroupHandler());
    for (RyNode* const record : records) {
      // A record may have come without an object in the chart. If it still has none after this,
      // both loops pass over it.
      if (!record->getLogicNode()) {
        chart_.getProject().getLogicModule().insertRecordObject(*record, TableKind::mainData,
                                                                chart_, {.inChart = false});
      }
      RyLogicNode* const node = record->getLogicNode();
      if (!node) continue;
      chart_.nodes().addNodeToCollections(*node);
      if (wait) {
        chart_.getGroupHandler().tree().writtenPlaces().note(*node, {});
      } else if (!inOutline) {
        chart_.nodes().contains(*node) ? show(*node) : hide(*node);
      } else if (!insertByData(chart_.getGroupHandler(), *node)) {
        layOutWholeOutline(chart_);
        isLaidOut = true;
        break;
      }
    }
    // Sorting comes between the loops, so that dates and schedule follow only when the new nodes
    // stand in their final order.
    keepNodesSorted(chart_);
    for (RyNode* const record : records) {
      RyLogicNode* const node = record->getLogicNode();
      if (!node) continue;
      if (!isLaidOut) datesChanged(*node);
      chart_.getProject().scheduling().noteChange(*node);
    }
    chart_.rows().topUpRows();
  };
  chart_.updates().whileChanging(records.size(), showAll, Events::raise);
}

// For a node that comes new, joins by the filter, or returns because its deletion failed. Grouped
// charts find its group, others a row of its own.
void NodeChanges::show(RyLogicNode& node) {
  chart_.placement().adoptNode(node);
  if (chart_.isGrouped()) {
    updateGroupingOfNode(chart_.getGroupHandler(), node);
  } else {
    chart_.placement().placeUngroupedNode(node);
  }
}

// Also called for a node that never had a place, as a new one that the filter rejects. takeNodeOut
// then has no row to answer, and there is nothing to remove. Row 0 is a row like any other: the
// optional is tested, not its number.
void NodeChanges::hide(RyLogicNode& node) {
  chart_.selection().deselectNode(node);
  if (chart_.isGrouped()) {
    ungroupNode(chart_.getGroupHandler(), node);
  } else if (const std::optional<int> row = chart_.placement().takeNodeOut(node)) {
    chart_.rows().removeRowIfEmpty(*row);
    updateNodeSeparationLines(chart_, *row, /*newRows=*/0);
  }
  // Only after it has left its group or row, because both are found by the place that it gives up
  // here.
  chart_.placement().unplaceNode(node, false);
  chart_.rows().topUpRows();
}

// Changed nodes

bool NodeChanges::refreshNodeFromRecord(RyLogicNode& node, const GfDataContainer& data) {
  RyMultiProject& project = chart_.getProject();
  // Someone may have written the record directly, so that it no longer has the values that the
  // chart shows. The shown ones then count as the old. If a field shows 5, was written to 7 and
  // now comes as 7, that is a change from 5 to 7 and not none.
  const std::unique_ptr<RyNode> shown = node.getRecord()->takeShownValues();
  RyDCCarrier before(project, node);
  if (shown) {
    recordOf(before)->copyValuesFrom(*shown);
    restoreBeforeDirectWriting(chart_.getGroupHandler(), node, before);
  }
  const bool isChanged = !recordOf(before)->areAllEntriesEqual(&data);
  node.getRecord()->copyValuesFrom(data);
  return asOneChange(chart_, [&] {
    // With equal values the application isn't asked, and the project doesn't count as modified.
    if (!isChanged) {  // but its pictures may be others
      nodeChanged(node, &before);
      return true;
    }
    // A refusal has restored the record by now; the project stays as unmodified as it was.
    if (!positionNodeAndNotify(node, before, Modification::anything)) return false;
    project.setModified(true);
    return true;
  });
}

bool NodeChanges::updateGroupNodeWithData(RyLogicNode& node, const GfDataContainer& data) {
  // Without a group nothing is written. The old values have to be taken before the copy, since the
  // record is overwritten in place and the grouping needs both. Unlike for other nodes, the
  // application isn't asked here.
  const RyBarGroup* const group = node.getHeadedGroup();
  if (!group) return false;
  const RyDCCarrier before(chart_.getProject(), node);
  node.getRecord()->copyValuesFrom(data);
  if (group->getOwnRecord()) group->getOwnRecord()->noteOwnValues(before);
  updateGroupingOfNode(chart_.getGroupHandler(), node, &before);
  return true;
}

bool NodeChanges::positionNodeAndNotify(RyLogicNode& node, const GfDCUser& before,
                                        Modification what) {
  RyMultiProject& project = chart_.getProject();
  // The application gets control while it is asked and may delete the node. Then nothing after the
  // question touches it, and only the answer is returned.
  const Watched<RyLogicNode> watched(&node);
  EventStatus answer = EventStatus::refused;
  chart_.decisions().whileDeciding([&] {
    // Others name it by its new ID already, so that the application can save the plan.
    std::optional<RyDCCarrier> renamed;
    // Holds the values as they were after renaming. If the ID went from A to B and the application
    // refuses, the record has A again; the second followNames then leads all who already say B
    // back to A.
    if (followNames(node, before)) renamed.emplace(project, node);
    answer = confirmRecordChange(project, node, before, what);
    if (!watched.get()) return;
    if (renamed) followNames(node, *renamed);
    project.nodeCalendars().followOtherCalendar(node, before);
    // Also after a refusal: the application may have drawn the chart, or written values of its own.
    const bool isOfSchedule =
        what == Modification::bySchedule && !has(answer, EventStatus::corrected);
    // Tells the scheduler during nodeChanged that the new dates are its own, so it needn't start
    // from them again. Values that the application corrected are not, even if the schedule had
    // caused the change. The guard must live until nodeChanged is done.
    const Restore known = project.scheduling().knowsChanges(isOfSchedule);
    nodeChanged(node, &before);
  });
  return answer != EventStatus::refused;
}

void NodeChanges::nodeChanged(RyLogicNode& node, const GfDCUser* before) {
  asOneChange(chart_, [&] {
    // Names come first, as rows and groups find parents by them. Children whose parent was missing
    // may find it under the new ID. Without old values nothing can have been renamed.
    if (before && followNames(node, *before)) takeChildrenThatWait(chart_.getGroupHandler(), node);
    chart_.placement().sortedRows().noteStray(node, before);
    showChange(node, before);
    chart_.placement().keepApart(node);
    datesChanged(node);
    chart_.getProject().scheduling().noteChange(node, before);
  });
}

void NodeChanges::showRelated(std::span<const Watched<RyNode>> records) {
  // Following one record may delete another of the list, so each is asked again whether it still
  // exists. A link is redrawn, the record of a group only has its grouping renewed, and a node
  // goes the whole way through nodeChanged without old values.
  for (const Watched<RyNode>& record : records) {
    RyLink* const link = record.get() ? record.get()->getLink() : nullptr;
    RyLogicNode* const node = record.get() ? record.get()->getLogicNode() : nullptr;
    if (link) chart_.links().updateLink(*link);
    if (!node) continue;
    if (record.get()->getDRObjectType() != DRObjectType::node) {
      updateGroupingOfNode(chart_.getGroupHandler(), *node);
      continue;
    }
    if (chart_.placement().renewCalendar(*node))  // that of its crew, which has another now
      chart_.getProject().nodeCalendars().followCalendar(*node);
    nodeChanged(*node);
  }
}

void NodeChanges::relatedChanged(std::span<const Watched<RyNode>> records) {
  showRelated(records);
  // Where nodeChanged has only noted nodes for the filter, their verdicts are compared now, and
  // one that differs brings a new layout.
  if (!records.empty() && chart_.nodes().hasFilterResultChanged())
    chart_.nodes().handleDataRecordChanged();
}

// An ID that another node has is not to be had. A visitor who has dropped the node there is told so
// here; programs are before they write it.
bool NodeChanges::followNames(RyLogicNode& node, const GfDCUser& before) {
  RyMultiProject& project = chart_.getProject();
  RyNode& record = *node.getRecord();
  const Text formerID = record.getIDString();
  // When the ID is taken, the user is told only if there is a view that no program is driving. In
  // either case settleID then decides which ID the record has.
  if (!project.records().followID(record)) {
    const ChartView* const view = chart_.getView();
    if (view && !view->isInApiMode())
      record.getDataRecordCollection().checkDataRecordID(record, &record);
    project.records().settleID(record);
  }
  const bool isRenamed = project.getLogicModule().hierarchy().followParentID(node, before);
  // The comparison catches an ID that was settled otherwise than it was written, even if the
  // parent has stayed the same.
  return isRenamed || record.getIDString() != formerID;
}

void NodeChanges::showChange(RyLogicNode& node, const GfDCUser* before) {
  const FilterVerdict verdict = chart_.nodes().checkActiveFilter(node);
  if (verdict == FilterVerdict::leaves) return hide(node);
  if (verdict == FilterVerdict::joins) return show(node);
  // A node that stays hidden has nothing to refresh outside of the outline. In the outline it goes
  // on to the groups, which keep the hierarchy of hidden nodes too.
  const bool isHidden = !chart_.nodes().contains(node);
  if (isHidden && chart_.getGroupingState() != RyBarGroupingState::hierarchy) return;
  if (!isHidden) refreshNode(node);
  RyGroupHandler& groups = chart_.getGroupHandler();
  // While loading, a node that no group holds yet is left to the layout at the end.
  if (chart_.isGrouped() && (groups.holdsNode(node) || !isLoading()))
    updateGroupingOfNode(groups, node, before);
}

void NodeChanges::refreshNode(RyLogicNode& node) {
  // A node with another look may have been the last to use a picture, so this counts towards
  // releaseUnusedPictures.
  ++changesSinceRelease_;
  chart_.placement().adoptNode(node);
  node.delegateUpdate(chart_.getGfChart());
  chart_.getTableHandler().updateTableRowsForNode(node);
  // In a grouped chart the groups see to formats and lines; here nobody else would.
  if (!chart_.isGrouped()) {
    chart_.getGroupHandler().updateTableRowFormat(node);
    updateGridAndLineBases(chart_, node);
  }
}

// Nodes that go

bool NodeChanges::deleteNode(RyLogicNode& node, DeleteOptions options) {
  // Deleting may lead back here for the same node, for example through the links or the view. The
  // inner call answers false and leaves the work to the outer one.
  if (beingDeleted_ == &node) return false;
  RyMultiProject& project = chart_.getProject();
  const Watched<RyLogicNode> watched(&node);
  if (options.ask && !askDataRecordDelete(project, node)) return false;
  // The application has deleted the node itself while it was asked, so the wish is fulfilled.
  if (!watched.get()) return true;

  // Set only after the question, and put back on each way out.
  const Restore deleting(beingDeleted_, &node);
  if (ChartView* const view = chart_.getView()) {
    view->cancelInPlaceEditing();
    view->terminateInteractionsOnObject(node);
  }
  // Removing the group takes its node along, so the steps for single nodes don't apply.
  if (node.getHeadedGroup() && chart_.getGroupingState() == RyBarGroupingState::grouping) {
    removeGroup(chart_.getGroupHandler(), *node.getHeadedGroup(), !options.keepRecord);
    return true;
  }
  return asOneChange(chart_, [&] {
    const Records::Record record =
        options.keepRecord ? Records::Record::keep : Records::Record::remove;
    // Links go first, while both ends still exist. The node may vanish with them, hence the next
    // test.
    project.records().removeLinksOfNode(node, !chart_.state().resetting, record);
    if (!watched.get()) return true;
    project.scheduling().noteChange(node);
    // Read before the node is taken out, to know whether it has to be shown again if the record
    // can't be removed.
    const bool wasShown = chart_.nodes().contains(node);
    // While the node has a place, its boxes can keep theirs.
    project.getObjectContainerHandler().updateAnchoredObjectContainers(chart_, node);
    // Children move up to the parent while the node still has its place in the outline; a chart
    // that is being reset needs no such care.
    if (!chart_.state().resetting) leaveChildrenToParent(chart_.getGroupHandler(), node);
    hide(node);
    if (!project.records().removeChartObject(node, record)) {
      chart_.nodes().addNodeToCollections(node);
      if (wasShown) show(node);
      datesChanged(node);
      return false;
    }
    project.setModified(true);
    return true;
  });
}

}  // namespace app
