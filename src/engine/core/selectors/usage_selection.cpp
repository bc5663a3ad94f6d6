// Selections of the formats, highlights and data containers that objects use.

#include <functional>

#include "engine/core/chart/chart.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/selectors/selection.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/area.h"
#include "engine/raster/areas/box.h"

namespace engine {
namespace {

// The defaults belong to no chart.
void addFormat(Selection& selection, YcFormat* format) {
  // The shared format is what gets selected, so objects with formats of their own that share one
  // lead to the same entry. A null format is let through here, which spares the callers of
  // formatOf a test.
  YcFormat* const shared = format ? format->getSharedFormat() : nullptr;
  if (shared && shared->getChart()) selection.add(shared);
}

// A null highlight adds nothing. The highlight must have at least as many components as are passed
// over, since subspan does not check this. With three components and passedOver 1, the second and
// third are tested, and those that are not defaults are added.
void addHilites(Selection& selection, const YcHilite* hilite, std::size_t passedOver = 0) {
  if (!hilite) return;
  selection.addThose(hilite->getComponents().subspan(passedOver),
                     [](const YcHilite& component) { return !component.isDefault(); });
}

void addContainers(Selection& selection, const DataRecord& record) {
  for (int index = 0; index < record.size(); ++index) selection.add(record.at(index));
}

// Null means that the object is of another class or that the chart has no counterpart of the node
// or link. Boxes and layers carry their format themselves, so the chart is not asked for them.
YcFormat* formatOf(KlObject& object, const YcChart& chart) {
  if (const auto* const node = dynamic_cast<YcProjectNode*>(&object)) {
    const YcStructNode* const chartNode = node->findChartNode(chart);
    return chartNode ? chartNode->getFormat() : nullptr;
  }
  if (const auto* const link = dynamic_cast<YcProjectLink*>(&object)) {
    const YcChartLink* const chartLink = link->findChartLink(chart);
    return chartLink ? chartLink->getFormat() : nullptr;
  }
  if (const auto* const box = dynamic_cast<YcBox*>(&object)) return box->getFormat();
  if (const auto* const layer = dynamic_cast<YcLayerDef*>(&object)) return layer->getLabelFormat();
  return nullptr;
}

// The first class that matches decides. YcGraphObject is tested last, so that a box, layer or area
// that is also a graph object is still handled by its own branch.
void addHilitesOf(Selection& selection, KlObject& object, const YcChart& chart) {
  if (const auto* const node = dynamic_cast<YcProjectNode*>(&object)) {
    if (const auto* const shown = node->findChartNode(chart))
      addHilites(selection, shown->getHilite());
  } else if (const auto* const link = dynamic_cast<YcProjectLink*>(&object)) {
    if (const auto* const shown = link->findChartLink(chart))
      addHilites(selection, shown->getHilite());
  } else if (const auto* const box = dynamic_cast<YcBox*>(&object)) {
    addHilites(selection, box->bandObject().getHilite(), 1);  // callers rely on the gap
  } else if (const auto* const layer = dynamic_cast<YcLayerDef*>(&object)) {
    // A layer has two highlights, held by value or reference rather than by pointer, so neither
    // can be missing.
    addHilites(selection, &layer->getHilite());
    addHilites(selection, &layer->getNonWorkHilite());
  } else if (const auto* const area = dynamic_cast<YcArea*>(&object)) {
    addHilites(selection, area->getHilite());
  } else if (const auto* const drawn = dynamic_cast<YcGraphObject*>(&object)) {
    addHilites(selection, drawn->getHilite());
  }
}

// Those that the criterion names, else all that can have a format or a highlight in the chart.
std::vector<KlObject*> usersFor(const Selection& selection, YcChart& chart) {
  std::vector<KlObject*> users;
  // Zero stands for no named users. With another value the dispatcher alone supplies the objects,
  // and the chart is not searched.
  if (selection.rule.criterionValue != 0) {
    for (KlObject& object : YcDispatcher<>(selection.system(), selection.rule.criterionValue)) {
      users.push_back(&object);
    }
    return users;
  }
  const auto append = [&](const auto& more) {
    users.insert(users.end(), more.begin(), more.end());
  };
  // Nodes and links come from the whole project, including those that the chart does not show.
  // They do no harm, since formatOf and addHilitesOf find no counterpart for them and add nothing.
  append(chart.getProject()->getNodes());
  append(chart.getProject()->getLinks());
  for (const ObjectType type :
       {ObjectType::area, ObjectType::box, ObjectType::curve, ObjectType::container,
        ObjectType::grid, ObjectType::layer, ObjectType::valueLine}) {
    // Layers are users only in a bar chart; in other charts their table is not read.
    if (type == ObjectType::layer && !chart.isBarChart()) continue;
    append(objectsOf<KlObject>(chart.findTable(chart.getClassOfType(static_cast<int>(type)))));
  }
  return users;
}

void selectUsedByAll(Selection& selection, const YcChart& chart) {
  switch (selection.rule.criterion) {
    case Criterion::highlights:
      // Highlights are taken from the chart's own objects and asked whether they are used, so no
      // walk over their users is needed here.
      return selection.addThose(chart.objectsOf<YcHilite>(), std::mem_fn(&YcHilite::isUsed));
    case Criterion::formats:
      for (auto* node : chart.getProject()->getNodes())
        addFormat(selection, formatOf(*node, chart));
      return;
    case Criterion::dataContainers:
      for (auto* node : chart.getProject()->getNodes()) addContainers(selection, node->getData());
      for (const auto& box : chart.objectsOf<YcBox>()) addContainers(selection, box->dataRecord());
      return;
    default:
      refuse(Result::badCriterion);
  }
}

}  // namespace

// The criterion value names the users here, whereas in selectUsedAttributes it names the chart. A
// criterion other than usedFormats is taken to ask for highlights, so the caller must have sorted
// out the rest.
void selectUsedInChart(Selection& selection, YcChart& chart) {
  for (KlObject* user : usersFor(selection, chart)) {
    if (selection.rule.criterion == Criterion::usedFormats) {
      addFormat(selection, formatOf(*user, chart));
    } else {
      addHilitesOf(selection, *user, chart);
    }
  }
}

void selectUsedAttributes(Selection& selection) {
  const SelectionRule& rule = selection.rule;
  // The chart is looked up only where a case calls for it. For nodes and links the criterion is
  // therefore judged before the chart is sought, and formats of a node return without a lookup.
  const auto chart = [&]() -> YcChart& {
    return find<YcChart>(selection.system(), rule.criterionValue);
  };
  switch (rule.source) {
    case SelectorSource::chart:
      return selectUsedByAll(selection, chart());
    case SelectorSource::node:
      if (rule.criterion == Criterion::formats) return;
      if (rule.criterion != Criterion::highlightsOfNode) refuse(Result::badCriterion);
      // Without this test a node that is absent from the chart would look like one without
      // highlights, since addHilitesOf passes over it silently. An absent link does take that way
      // and adds nothing.
      if (!selection.source<YcProjectNode>().findChartNode(chart())) refuse(Result::nodeNotInChart);
      return addHilitesOf(selection, selection.source<YcProjectNode>(), chart());
    case SelectorSource::link:
      if (rule.criterion != Criterion::highlightsOfLink) refuse(Result::badCriterion);
      return addHilitesOf(selection, selection.source<YcProjectLink>(), chart());
    default:
      refuse(Result::badSelectorSource);
  }
}

}  // namespace engine
