// Selections from the tables of a client, a project or a chart.

#include <algorithm>
#include <utility>

#include "engine/core/chart/chart.h"
#include "engine/core/command_system.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/selectors/selection.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/scales/scale.h"

namespace engine {
namespace {

// Criteria that ask for nodes are missing here, because selectInProject tries nodeTestOf before
// this table.
constexpr std::pair<Criterion, ProjectTable> kProjectCriteria[] = {
    {Criterion::dataContainers, ProjectTable::dataContainers},
    {Criterion::collections, ProjectTable::collections},
    {Criterion::selectors, ProjectTable::selectors},
    {Criterion::charts, ProjectTable::charts},
    {Criterion::structures, ProjectTable::structures},
    {Criterion::layouters, ProjectTable::layouters},
    {Criterion::axes, ProjectTable::axes},
    {Criterion::times, ProjectTable::times},
    {Criterion::intervals, ProjectTable::intervals},
    {Criterion::profiles, ProjectTable::profiles},
    {Criterion::calendars, ProjectTable::calendars},
    {Criterion::graphics, ProjectTable::graphics},
    {Criterion::userSymbols, ProjectTable::userSymbols},
};

// Maps to object types, not classes: the chart itself translates a type into the class whose table
// is read.
constexpr std::pair<Criterion, ObjectType> kChartCriteria[] = {
    {Criterion::boxes, ObjectType::box},
    {Criterion::highlights, ObjectType::highlight},
    {Criterion::formats, ObjectType::format},
    {Criterion::views, ObjectType::view},
    {Criterion::frames, ObjectType::frame},
    {Criterion::layers, ObjectType::layer},
    {Criterion::valueLines, ObjectType::valueLine},
    {Criterion::scales, ObjectType::scale},
    {Criterion::ribbons, ObjectType::ribbon},
    {Criterion::grids, ObjectType::grid},
    {Criterion::curves, ObjectType::curve},
    {Criterion::containers, ObjectType::container},
    {Criterion::areas, ObjectType::area},
    {Criterion::phantoms, ObjectType::phantom},
    {Criterion::positions, ObjectType::position},
    {Criterion::rects, ObjectType::rect},
};

constexpr std::pair<Criterion, ObjectType> kClientCriteria[] = {
    {Criterion::printers, ObjectType::printer},
    {Criterion::projects, ObjectType::project},
    {Criterion::dictionaries, ObjectType::dictionary},
};

// Works for tables of different length and value type, since both are deduced from the array. A
// new criterion needs just a new row, besides its place in the repertoire. One without a row is
// refused.
template <class Value, std::size_t size>
Value meaningOf(Criterion criterion, const std::pair<Criterion, Value> (&meanings)[size]) {
  const auto* const found = std::ranges::find(meanings, criterion, [](auto& m) { return m.first; });
  if (found == std::end(meanings)) refuse(Result::badCriterion);
  return found->second;
}

using NodeTest = bool (*)(const YcProjectNode&);

// Compares the class id itself, so a pile node doesn't pass as a plain node although its class
// derives from that of plain nodes.
template <class Node>
bool isExactly(const YcProjectNode& node) {
  return node.isA() == Node::classId && !node.isLegend();
}

// Wider than isExactly: pile and cluster nodes pass as well, and just bundle and legend nodes are
// kept out.
bool isActivity(const YcProjectNode& node) {
  return node.isA() != YcBundleNode::classId && !node.isLegend();
}

// Null for a criterion that asks for no nodes.
NodeTest nodeTestOf(Criterion criterion) {
  switch (criterion) {
    case Criterion::nodes:
      return isActivity;
    case Criterion::plainNodes:
      return isExactly<YcProjectNode>;
    case Criterion::plainAndLegendNodes:
      return [](const YcProjectNode& node) { return node.isA() == YcProjectNode::classId; };
    case Criterion::clusterNodes:
      return isExactly<YcClusterNode>;
    case Criterion::pileNodes:
      return isExactly<YcPileNode>;
    case Criterion::bundles:
      return isExactly<YcBundleNode>;
    default:
      return nullptr;
  }
}

// A pile is there by its top node.
bool isInChart(const YcProjectNode& node, const YcChart& chart, Criterion criterion) {
  if (criterion != Criterion::pileNodes) return node.findChartNode(chart);
  // The cast relies on the caller having run the test for pile nodes first. A pile without a top
  // node is in no chart.
  const YcStructNode* const top = static_cast<const YcPileNode&>(node).getTopNode();
  return top && top->getChart() == &chart;
}

// The id separates plain links from bundle links, which may stand in the same list. Legend links
// and those that the chart doesn't show are left out.
void addChartLinks(Selection& selection, const LinkList& links, const YcChart& chart, ClassId id) {
  selection.addThose(links, [&](const YcProjectLink& link) {
    return link.isA() == id && !link.isLegend() && link.findChartLink(chart);
  });
}

}  // namespace

void selectInProject(Selection& selection, SelectorKind kind) {
  const YcProject& project = selection.source<YcProject>();
  // Bundles are the charts' affair: asked of a project, that means its plain nodes.
  const Criterion given = selection.rule.criterion;
  const Criterion criterion = given == Criterion::bundles ? Criterion::plainNodes : given;
  // Only the object kind includes legend nodes when asked for nodes. The project kind gets the
  // same list without them.
  const bool withLegends = kind == SelectorKind::object && criterion == Criterion::nodes;
  if (const NodeTest test = nodeTestOf(criterion)) {
    selection.addNewOnes(project.getNodes(), [&](const YcProjectNode& node) {
      return test(node) || (withLegends && node.isLegend());
    });
  } else {
    // A project without such a table gives an empty result, as addTable accepts null.
    selection.addTable(project.findTable(meaningOf(criterion, kProjectCriteria)));
  }
}

void selectInChart(Selection& selection) {
  YcChart& chart = selection.source<YcChart>();
  const YcProject& project = *chart.getProject();
  const Criterion criterion = selection.rule.criterion;
  if (const NodeTest test = nodeTestOf(criterion)) {
    selection.addNewOnes(project.getNodes(), [&](const YcProjectNode& node) {
      // The order of the two tests matters, because isInChart casts to a pile node on the strength
      // of the first.
      return test(node) && isInChart(node, chart, criterion);
    });
    // Bundles are nodes and links alike, so the chart's bundle links follow its bundle nodes.
    if (criterion == Criterion::bundles) {
      addChartLinks(selection, project.getLinks(), chart, YcBundleLink::classId);
    }
  } else if (criterion == Criterion::links) {
    const YcStructure* structure = selection.criterionObject<YcStructure>();
    // With no structure named in the criterion value, the links come from the one that the project
    // holds as default for this chart.
    if (!structure) structure = &project.getDefaultStructure(chart);
    addChartLinks(selection, structure->getLinks(), chart, YcProjectLink::classId);
  } else if (criterion == Criterion::usedFormats || criterion == Criterion::usedHighlights) {
    selectUsedInChart(selection, chart);
  } else {
    const ObjectType type = meaningOf(criterion, kChartCriteria);
    selection.addTable(chart.findTable(chart.getClassOfType(static_cast<int>(type))));
  }
}

// The client can't be chosen freely: the source value has to be the id of the client that the
// selector's own project belongs to. Any other id is refused, as is a table manager that isn't a
// KlRObj and so can't be asked for its system.
void selectInClient(Selection& selection) {
  KlTableManager* const client = selection.project.getTableManager();
  const auto* const named = dynamic_cast<const KlRObj*>(client);
  if (!named || YcCmdSystem::of(named->getSystem()).clientId() != selection.rule.sourceValue) {
    refuse(Result::unknownClient);
  }
  const ObjectType type = meaningOf(selection.rule.criterion, kClientCriteria);
  selection.addTable(client->getTable(client->getClassOfType(static_cast<int>(type))).table);
}

void selectInScale(Selection& selection) {
  if (selection.rule.criterion != Criterion::ribbons) refuse(Result::badCriterion);
  // The criterion value names a section, and the scale is asked for its counterpart. A null answer
  // is refused, so a section that the scale doesn't have is told apart from one without ribbons,
  // which gives an empty list.
  const YcGraphSection* const section =
      selection.source<YcScale>().getGraphSection(selection.criterionObject<KlSection>());
  if (!section) refuse(Result::sectionNotInScale);
  selection.addAll(section->getRibbons());
}

}  // namespace engine
