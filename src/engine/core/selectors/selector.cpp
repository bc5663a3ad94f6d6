/*
 * Turns a rule into a list of objects. A selector first takes in ids through set, which accepts
 * just the sources and criteria in the repertoire of its kind and stores handles in the rule.
 * collectObjects then copies that rule into a Selection and hands it to the select function for
 * the kind or, for kinds that differ by source, to the one for the source. Those functions fill
 * the Selection, whose found_ list is the result and whose seen_ set keeps repeats out of it.
 */
#include "engine/core/selectors/selector.h"

#include <algorithm>

#include "engine/core/command_system.h"
#include "engine/core/data/collections.h"
#include "engine/core/project/project.h"
#include "engine/core/selectors/selection.h"
#include "engine/netchart/tree/tree_chart.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

using Source = SelectorSource;

// What a kind of selector can be told. A criterion without a value leaves the old value standing.
struct Repertoire {
  std::vector<Source> sources;
  std::vector<Criterion> withValue;
  std::vector<Criterion> withoutValue;
};

// clang-format off
const Repertoire& repertoireOf(SelectorKind kind) {
  using enum Criterion;
  // Each repertoire is built on the first call and deliberately left undeleted, so no destructor
  // runs for it at program end.
  static const Repertoire& ofObject = *new Repertoire{
      {Source::chart, Source::insideRect, Source::touchingRect, Source::anywhere, Source::position,
       Source::row, Source::column, Source::client, Source::project, Source::scale,
       Source::structure, Source::mainTree, Source::mainNet, Source::bundle},
      {links, linksAndNodes, linksBoxesAndNodes, incomingLinks, outgoingLinks, borderLinks,
       innerLinks, parentLink, predecessors, successors, neighbours, children, parent, subtree,
       leaves, descendants, endNodes, startNodes, roots, visibleAncestor, visibleLeaves,
       nodesOnPaths, bundleMembers, ribbons, usedFormats, usedHighlights},
      {nodes, plainNodes, plainAndLegendNodes, clusterNodes, pileNodes, bundles, allObjects, boxes,
       highlights, formats, views, frames, layers, valueLines, scales, grids, curves, containers,
       areas, phantoms, positions, rects, dataContainers, collections, selectors, charts,
       structures, layouters, axes, times, intervals, profiles, calendars, graphics, userSymbols,
       printers, projects, dictionaries}};
  static const Repertoire& ofNetwork = *new Repertoire{
      {Source::node, Source::project, Source::nodeSet, Source::chart},
      {nodes, links, incomingLinks, outgoingLinks, borderLinks, innerLinks, predecessors,
       successors, neighbours, descendants, descendantLeaves, endNodes, visibleAncestor,
       visibleLeaves, nodesOnPaths},
      {}};
  static const Repertoire& ofUsedAttributes = *new Repertoire{
      {Source::node, Source::link, Source::chart},
      {highlightsOfNode, highlightsOfLink},
      {highlights, formats, dataContainers}};
  static const Repertoire& ofTree = *new Repertoire{
      {Source::node, Source::project},
      {nodes, children, parent, subtree, leaves, parentLink},
      {}};
  static const Repertoire& ofChart = *new Repertoire{
      {Source::chart, Source::position},
      {links},
      {nodes, pileNodes, highlights, formats, views, frames, layers, scales, grids, curves,
       containers}};
  static const Repertoire& ofProject = *new Repertoire{
      {Source::project},
      {},
      {nodes, pileNodes, dataContainers, collections, selectors, charts, structures, layouters,
       times, intervals, profiles, calendars, graphics}};
  switch (kind) {
    case SelectorKind::network: return ofNetwork;
    case SelectorKind::usedAttributes: return ofUsedAttributes;
    case SelectorKind::tree: return ofTree;
    case SelectorKind::chart: return ofChart;
    case SelectorKind::project: return ofProject;
    default: return ofObject;
  }
}
// clang-format on

template <class T>
bool isAmong(const std::vector<T>& list, T member) {
  return std::ranges::find(list, member) != list.end();
}

bool isStructure(Source source) {
  return source == Source::structure || source == Source::mainTree || source == Source::mainNet;
}

// The order in which chart and structure are told doesn't matter. Chart 5 and then structure 9
// first makes 5 the source value, which moves to rule.chart when the structure arrives. Structure
// 9 and then chart 5 goes straight to rule.chart. Both end with source structure, sourceValue 9
// and chart 5.
void setSource(SelectionRule& rule, SelectorKind kind, Source source, int32_t value) {
  if (source == Source::chart) {
    // Beside a structure, the chart only tells what is collapsed.
    if (kind == SelectorKind::network || rule.source == Source::structure) {
      rule.chart = value;
      return;
    }
    // Here the chart goes into the criterion value, so sourceValue keeps what it had. A criterion
    // without a value that is told later leaves the chart in place, while one with a value
    // replaces it.
    if (kind == SelectorKind::usedAttributes) {
      rule.source = source;
      rule.criterionValue = value;
      return;
    }
  }
  if (isStructure(source) && rule.source == Source::chart) rule.chart = rule.sourceValue;
  rule.source = source;
  rule.sourceValue = value;
}

// For the kinds whose source decides what is done.
void selectBySource(Selection& selection, SelectorKind kind) {
  switch (selection.rule.source) {
    case Source::chart:
      return selectInChart(selection);
    case Source::project:
      return selectInProject(selection, kind);
    case Source::position:
      // The same source means a cell for the chart kind and an area for the others that get here.
      return kind == SelectorKind::chart ? selectInCell(selection) : selectInArea(selection);
    case Source::insideRect:
    case Source::touchingRect:
    case Source::anywhere:
      return selectInArea(selection);
    case Source::row:
    case Source::column:
      return selectInBand(selection);
    case Source::structure:
    case Source::mainTree:
    case Source::mainNet:
      return selectInStructure(selection);
    case Source::bundle:
      return selectInBundle(selection);
    case Source::client:
      return selectInClient(selection);
    case Source::scale:
      return selectInScale(selection);
    default:
      refuse(Result::badSelectorSource);
  }
}

}  // namespace

KlSystem& Selection::system() const { return *project.getSystem(); }

// The handle is tested first, so an object without one doesn't enter seen_ either. insert tells
// whether the object is new, and found_ keeps the order in which objects were first met.
void Selection::add(KlObject* object) {
  if (handleOf(object) != 0 && seen_.insert(object).second) found_.push_back(object);
}

void Selection::addTable(const KlObjectTable* table) { addAll(objectsOf<KlObject>(table)); }

YcSelector::YcSelector(KlSystem* system, SelectorKind kind) : KlRObj(system), kind_(kind) {}
YcSelector::~YcSelector() noexcept = default;

// Standard and object give the same class, whose constructor sets its own kind. A selector created
// as standard therefore reports object from getKind.
Ref<YcSelector> YcSelector::create(KlSystem* system, SelectorKind kind) {
  switch (kind) {
    case SelectorKind::standard:
    case SelectorKind::object:
      return make<YcObjectSelector>(system);
    case SelectorKind::network:
      return make<YcNetworkSelector>(system);
    case SelectorKind::usedAttributes:
      return make<YcUsedAttrSelector>(system);
    case SelectorKind::tree:
      return make<YcTreeSelector>(system);
    case SelectorKind::chart:
      return make<YcChartSelector>(system);
    case SelectorKind::project:
      return make<YcProjectSelector>(system);
  }
  return nullptr;
}

// An id is tried as a source before it is tried as a criterion. When it is neither, the rule stays
// as it was.
bool YcSelector::set(int32_t id, int32_t value) {
  const Repertoire& known = repertoireOf(kind_);
  if (Source{id} == Source::collection) {
    // A collection is accepted for every kind, hence the test before the repertoire. It is looked
    // up now and kept by reference, while other sources are stored as handles.
    sourceCollection_ = &find<YcUserCltn>(*getSystem(), value);
    rule_.source = Source::collection;
  } else if (isAmong(known.sources, Source{id})) {
    setSource(rule_, kind_, Source{id}, value);
  } else if (isAmong(known.withValue, Criterion{id})) {
    rule_.criterion = Criterion{id};
    rule_.criterionValue = value;
  } else if (isAmong(known.withoutValue, Criterion{id})) {
    // Links with value 7 followed by nodes leaves criterion nodes with criterionValue 7.
    rule_.criterion = Criterion{id};
  } else {
    return false;
  }
  return true;
}

std::vector<KlObject*> YcSelector::collectObjects() {
  YcProject* const project = YcProject::of(*this);
  // running_ is still set when a rule leads back here during its own run, which would otherwise
  // recurse without end. The test has to come before the flag is raised below.
  if (running_ || !project) refuse(Result::badSelectorSource);
  const Restore running(running_, true);
  // Trees that wait for layout are laid out before anything is collected, so that the charts are
  // asked in their new state. The criteria of the tree kind follow just the links of a structure
  // and need no layout.
  if (kind_ != SelectorKind::tree) layOutWaitingTrees(YcCmdSystem::of(getSystem()));
  Selection selection(rule_, *project);
  switch (kind_) {
    case SelectorKind::network:
      selectInNetwork(selection);
      break;
    case SelectorKind::tree:
      selectInTree(selection);
      break;
    case SelectorKind::usedAttributes:
      selectUsedAttributes(selection);
      break;
    default:
      selectBySource(selection, kind_);
  }
  return selection.take();
}

// Among the kinds, only the tree kind knows both a node as source and the subtree criterion. Its
// walk adds the start node before its descendants, which is the order that a removal has to
// reverse.
bool YcSelector::isRemovedBackwards() const {
  return rule_.source == Source::node && rule_.criterion == Criterion::subtree;
}

}  // namespace engine
