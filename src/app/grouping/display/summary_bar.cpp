/*
 * Finds the date fields that summary bars are drawn by, gathers the earliest and latest dates of a
 * group's entries, and writes them into a summary node or the group's own node. findSummaryLayers
 * or findGroupDates fixes a list of layers, and each DatesByLayer that goes with it holds one
 * element per layer in the same order. setDates puts an entry's dates into ordered tallies, and
 * datesOfEntries reads the extremes from them without visiting the entries. write needs the node
 * that createSummaryNode makes; writeIntoGroup needs only the group's node. A date of 0 stands for
 * none.
 */
#include "app/grouping/display/summary_bar.h"

#include <algorithm>
#include <utility>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/filters/filter.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/records.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// With a zero on one side, a | b is the other date: 0 and 500 give 500. A plain minimum would
// answer 0.
uint32_t earlierDate(uint32_t a, uint32_t b) { return a && b ? std::min(a, b) : a | b; }

// What the fields that draw the layer tell. Without a start they are empty.
OwnDates::Values valuesOf(const NodeCalendars& calendars, const GfNode& node,
                          const SummaryLayer& layer, const SummaryDates& dates) {
  using Value = OwnDates::Value;
  const int work =
      dates.hasStart ? calendars.calculateDuration(dates.earliest, dates.latest, &node) : 0;
  OwnDates::Values values{{layer.start, dates.hasStart ? Value(dates.earliest) : Value()},
                          {layer.end, dates.hasStart ? Value(dates.latest) : Value()},
                          {layer.duration, toText(work)}};
  std::erase_if(values, [](const auto& value) { return value.first < 0; });
  return values;
}

// The field, unless a summary would be written over what records are known by, or over a text.
int unlessKeyOrText(const RyDataTableHandler& tables, int entry, bool isDate) {
  const RyDataTableField* const field = tables.getDataTableFieldByEncryptedYcDCEntry(entry);
  // Without isDate, any type but dateTime and string will do. An entry that belongs to no table
  // field fails as well, and the caller gets kNoField.
  const bool fits = field && !field->isPrimaryKey() &&
                    (field->getType() == DataFieldType::dateTime) == isDate &&
                    field->getType() != DataFieldType::string;
  return fits ? entry : kNoField;
}

// The bar that is drawn by the task's own start and days; null for none.
const GfLayer* findBarByDays(RyBarChart& chart, int start, int days) {
  RyLayerHandler& definitions = chart.getLayerHandler();
  const auto found = std::ranges::find_if(definitions, [&](const RyLayerBase& layer) {
    // `days` is tested first, as a negative one could equal the missing duration field of some
    // layer.
    return days >= 0 && layer.getLayerType() != LayerKind::symbol &&
           layer.getFirstDateDCEntry() == start && layer.getDurationDCEntry() == days;
  });
  return found == definitions.end() ? nullptr
                                    : &definitions.getLayerObject(chart.context(), *found);
}

SummaryLayer datesOfNodes(RyBarChart& chart) {
  const RyInterface& interface = chart.getProject().getInterface();
  const int start = interface.getEncryptedYcDCEntry(PseudoField::start);
  const int duration = interface.getEncryptedYcDCEntry(PseudoField::duration);
  return {
      .start = start,
      .end = interface.getEncryptedYcDCEntry(PseudoField::finish),
      .toldDuration = unlessKeyOrText(chart.getProject().getDataTableHandler(), duration, false),
      .byDays = findBarByDays(chart, start, duration)};
}

// Beside its own dates a group has its own duration, else the work between those that it shows. An
// empty one stays empty, as does what is none.
OwnDates::Value durationBeside(const RyMultiProject& project, const RyLogicNode& groupNode,
                               const SummaryLayer& layer, const SummaryDates& shown) {
  OwnDates::Value own = groupNode.ownDates().ownValue(groupNode, layer.toldDuration);
  const TaskWork work(project, project.nodeCalendars().getCalendarOfTask(groupNode));
  // Asking for Text relies on toldDuration having passed unlessKeyOrText, which lets no date field
  // through.
  const std::optional<int> duration =
      durationIn(groupNode, layer.toldDuration, work.unit(), std::get<Text>(own));
  if (!shown.hasStart || !duration) return own;
  const QuietErrors mayNotBeInCalendar(project.getGlobalDataHolder().getGfClient());
  // The group's text is kept as it stands when the shown dates are its own and isTrue accepts them
  // with the duration. Otherwise the work between the shown dates replaces it.
  const bool isOwn = shown == ownDatesOf(groupNode, layer) &&
                     work.isTrue({shown.earliest, shown.latest, duration});
  return isOwn ? own : toText(work.unitsBetween(shown.earliest, shown.latest));
}

}  // namespace

bool SummaryLayer::tellsIn(int field) const {
  // A guess tells nothing, so writeIntoGroup covers none of the group's fields for such a layer.
  return !isGuess && (field == start || field == end || field == duration || field == toldDuration);
}

SummaryLayers findSummaryLayers(RyBarChart& chart) {
  const RyDataTableHandler& tables = chart.getProject().getDataTableHandler();
  const SummaryLayer ofNodes = datesOfNodes(chart);
  SummaryLayers layers;
  RyLayerHandler& definitions = chart.getLayerHandler();
  for (RyLayerBase& layer : definitions) {
    const RyFilter* const filter =
        chart.getProject().getFilterHandler().getFilterByName(layer.getFilterName());
    if (!filter || !filter->isSummaryBarFilter()) continue;
    const int start = unlessKeyOrText(tables, layer.getFirstDateDCEntry(), true);
    // The start is the one field that a layer can't do without; an unusable end or duration just
    // becomes kNoField.
    if (layer.getLayerType() == LayerKind::symbol || start < 0) continue;
    SummaryLayer& found = layers.emplace_back(
        SummaryLayer{.start = start,
                     .end = unlessKeyOrText(tables, layer.getSecondDateDCEntry(), true),
                     .duration = unlessKeyOrText(tables, layer.getDurationDCEntry(), false),
                     .layer = &definitions.getLayerObject(chart.context(), layer)});
    found.isGuess = chart.isOutline() && definitions.showsGuess(layer);
    const bool hasDatesOfNodes = found.start == ofNodes.start && found.end == ofNodes.end;
    if (!hasDatesOfNodes) continue;
    // When the layer is drawn by that same duration field, valuesOf already supplies it, and
    // writeIntoGroup would add a second value for it.
    if (found.duration != ofNodes.toldDuration) found.toldDuration = ofNodes.toldDuration;
    found.byDays = ofNodes.byDays;
  }
  return layers;
}

SummaryLayers findGroupDates(RyBarChart& chart) {
  SummaryLayers layers = findSummaryLayers(chart);
  const SummaryLayer ofNodes = datesOfNodes(chart);
  // Without a summary layer the date fields of the nodes serve, so that groups still have dates.
  if (layers.empty() && ofNodes.start >= 0) layers.push_back(ofNodes);
  return layers;
}

void SummaryDates::add(const SummaryDates& other) {
  earliest = earlierDate(earliest, other.earliest);
  // Zero is the smallest value, so here a plain maximum passes over missing dates.
  latest = std::max(latest, other.latest);
  hasStart |= other.hasStart;
}

DatesByLayer readSummaryDates(RyBarChart& chart, const GfNode& node, const SummaryLayers& layers) {
  DatesByLayer dates;
  for (const SummaryLayer& layer : layers) {
    const uint32_t start = node.readSecondsEntry(layer.start).value_or(0);
    const uint32_t end = node.readSecondsEntry(layer.end).value_or(0);
    // A layer with a duration field is measured by its own bar, one with an empty end by the bar
    // of the nodes' days if there is one; otherwise the end field counts.
    const GfLayer* const byDays = layer.duration >= 0 ? layer.layer
                                  : end == 0          ? layer.byDays
                                                      : nullptr;
    const uint32_t last = byDays && start != 0 ? chart.dates().getNodeEnd(node, *byDays) : end;
    // An end alone still counts as both extremes: start 0 and end 500 give 500, 500 and no start.
    // The latest date never falls before the start.
    dates.push_back({earlierDate(start, end), std::max(start, last), start != 0});
  }
  return dates;
}

SummaryDates ownDatesOf(const RyLogicNode& parent, const SummaryLayer& layer) {
  const auto dateIn = [&](int field) {
    const OwnDates::Value own = parent.ownDates().ownValue(parent, field);
    const uint32_t* const date = std::get_if<uint32_t>(&own);
    return date ? *date : 0;
  };
  const uint32_t start = dateIn(layer.start);
  const uint32_t end = layer.end < 0 ? 0 : dateIn(layer.end);
  // Unlike in readSummaryDates, an end without a start gives nothing here.
  return start == 0 ? SummaryDates() : SummaryDates{start, std::max(start, end), true};
}

RyBarGroupSummaryBar::RyBarGroupSummaryBar(RyBarGroup& group) : group_(group) {}

RyBarGroupSummaryBar::~RyBarGroupSummaryBar() = default;

bool RyBarGroupSummaryBar::setDates(GroupEntry& entry, DatesByLayer dates) {
  if (entry.dates == dates) return false;
  // forget comes before the resize, as it finds the old dates by their place in tallies_. Entries
  // that still hold dates for more layers would reach past a shortened list, so forgetAll must
  // come first when the number of layers shrinks.
  forget(entry);
  tallies_.resize(dates.size());
  for (std::size_t layer = 0; layer < dates.size(); ++layer) {
    if (dates[layer].earliest == 0) continue;
    tallies_[layer].earliest.insert(dates[layer].earliest);
    tallies_[layer].latest.insert(dates[layer].latest);
    tallies_[layer].starts += dates[layer].hasStart;
  }
  entry.dates = std::move(dates);
  return true;
}

void RyBarGroupSummaryBar::forget(GroupEntry& entry) {
  for (std::size_t layer = 0; const SummaryDates& dates : std::exchange(entry.dates, {})) {
    Tally& tally = tallies_[layer++];
    if (dates.earliest == 0) continue;
    // extract takes out a single element, where erase by value would take each equal one and so
    // lose the same date of another entry.
    tally.earliest.extract(dates.earliest);
    tally.latest.extract(dates.latest);
    tally.starts -= dates.hasStart;
  }
}

void RyBarGroupSummaryBar::forgetAll() {
  // Dates and tallies go together: an entry that kept its dates would later be taken out of
  // tallies that are gone.
  for (GroupEntry& entry : group_.entries()) entry.dates.clear();
  tallies_.clear();
}

DatesByLayer RyBarGroupSummaryBar::datesOfEntries(std::size_t layers) const {
  DatesByLayer dates(layers);
  // Layers without a tally or without dates keep an empty SummaryDates, so the result has `layers`
  // elements in any case. Entries from 100 to 200 and from 150 to 400 give 100 to 400.
  for (std::size_t layer = 0; layer < std::min(layers, tallies_.size()); ++layer) {
    const Tally& tally = tallies_[layer];
    if (tally.earliest.empty()) continue;
    dates[layer] = {*tally.earliest.begin(), *tally.latest.rbegin(), tally.starts > 0};
  }
  return dates;
}

GfNode* RyBarGroupSummaryBar::getNode() const { return record_ ? record_->getGfNode() : nullptr; }

GfNode& RyBarGroupSummaryBar::createSummaryNode(RyMultiProject& project) {
  record_ = std::make_unique<RyNode>(
      *project.records().getRecordCollectionByContext(TableKind::mainData));
  provideGfDCUser(project, *record_, DRObjectType::node, Connect::later, NodeKind::cluster);
  return *getNode();
}

void RyBarGroupSummaryBar::removeSummaryNode() {
  record_.reset();
  relatedRecords_.clear();
  hasDates_ = false;
}

void RyBarGroupSummaryBar::write(RyBarChart& chart, const SummaryLayers& layers,
                                 const DatesByLayer& dates) {
  RyMultiProject& project = chart.getProject();
  // The group's values come first, so that the dates written below replace those copied over.
  copyGroupRecord(project);
  hasDates_ = false;
  for (std::size_t index = 0; const SummaryLayer& layer : layers) {
    const SummaryDates& inLayer = dates[index++];
    hasDates_ |= inLayer.hasStart;
    const OwnDates::Values values = valuesOf(project.nodeCalendars(), *getNode(), layer, inLayer);
    // The records are provided before the values are written, since a field may lie in a table
    // that the group's node has no record of.
    for (const auto& [field, value] : values) provideRecord(project, tableOfEntry(field));
    OwnDates::write(*getNode(), values);
  }
}

void RyBarGroupSummaryBar::writeIntoGroup(RyBarChart& chart, const SummaryLayers& layers,
                                          const DatesByLayer& dates) {
  RyLogicNode& groupNode = *group_.getNode();
  const RyMultiProject& project = chart.getProject();
  const int nodeTable = chart.getParameterData().getDataTableYcDCIndex(TableKind::mainData);
  if (groupNode.getContextYcDCIndex() != nodeTable) return;
  const bool isInOutline = chart.isOutline();
  OwnDates::Values all;
  for (std::size_t index = 0; const SummaryLayer& layer : layers) {
    const SummaryDates& shown = dates[index++];
    OwnDates::Values values = valuesOf(project.nodeCalendars(), groupNode, layer, shown);
    if (layer.toldDuration >= 0)
      values.emplace_back(layer.toldDuration, durationBeside(project, groupNode, layer, shown));
    for (auto& [field, value] : values) {
      // In an outline without a start, the group's own values are set again rather than emptied.
      if (isInOutline && !shown.hasStart) value = groupNode.ownDates().ownValue(groupNode, field);
      // Outside an outline, a field that the group is formed by keeps its value, as that is what
      // its members share.
      const bool isShared = !isInOutline && isGroupedBy(group_, field);
      if (tableOfEntry(field) == nodeTable && !isShared && layer.tellsIn(field))
        all.emplace_back(field, std::move(value));
    }
  }
  // One call after the loop, so that the own values above are read before any field is covered.
  groupNode.provideOwnDates().cover(groupNode, all);
}

void RyBarGroupSummaryBar::copyGroupRecord(RyMultiProject& project) {
  for (const RyDataTable& table : project.getDataTableHandler()) {
    const int index = table.getYcDCIndex();
    if (const GfDataContainer* const values = group_.getNode()->getDataContainer(index)) {
      provideRecord(project, index)->copyValuesFrom(*values);
    }
  }
}

// Null for the additional fields, and for a table that is not there.
RyNode* RyBarGroupSummaryBar::provideRecord(RyMultiProject& project, int table) {
  // The bar's own record answers for its table; one for another table is made on first request and
  // found again later.
  if (table == record_->getYcDCIndex()) return record_.get();
  const auto known = std::ranges::find(relatedRecords_, table, &RyNode::getYcDCIndex);
  RyNode* record = known == relatedRecords_.end() ? nullptr : known->get();
  if (!record) {
    const RyDataTable* const definition =
        project.getDataTableHandler().getDataTableByYcDCIndex(table);
    if (!definition || table == getNode()->getSecondYcDCIndex()) return nullptr;
    record = relatedRecords_
                 .emplace_back(std::make_unique<RyNode>(*definition->getDataRecordCollection()))
                 .get();
  }
  // What the bar's own record names has come into its place, and is not the bar's to write.
  if (getNode()->getDataContainer(table) != record) getNode()->setDataContainer(record, table);
  return record;
}

}  // namespace app
