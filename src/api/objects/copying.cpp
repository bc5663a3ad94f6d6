// Gives one object the attributes of another of its kind.

#include "api/commands/object_kind.h"
#include "api/objects/scales/grids_and_lines.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/data_container.h"
#include "engine/core/output/page_layout.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/layer_definition.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/areas_and_labels.h"
#include "engine/scales/scale.h"

namespace api {
namespace {

// New format attributes can change the room that things need, so bands, overlaps and layout are
// worked out again in that order before the redraw. A format that no chart owns, or whose chart
// has its layout suspended, gets the attributes and nothing more.
void copy(YcFormat& source, YcFormat& target) {
  source.copyTo(target);
  YcChart* const chart = ownerOf<YcChart>(target);
  if (!chart || chart->isLayoutSuspended()) return;
  for (const Axis axis : bothAxes) chart->getRaster().recalcBands(axis);
  chart->getRaster().overlaps.resolve();
  chart->getRaster().recalcLayout();
  chart->invalidateAll();
}

// Both casts are done before copyEntries starts, so if either container is not a stored one the
// call ends with notStored and the target keeps its entries.
void copy(YcDataContainer& source, YcDataContainer& target) {
  objectAs<YcStoredDC>(target, Result::notStored)
      .copyEntries(objectAs<YcStoredDC>(source, Result::notStored));
}

// Combinations are updated after the copy because they have to reflect the new attributes. The
// chart is redrawn only if the target is in use.
void copy(YcHilite& source, YcHilite& target) {
  source.copyResolvedTo(target);
  target.updateCombinations();
  YcChart* const chart = ownerOf<YcChart>(target);
  if (chart && target.isUsed()) chart->invalidateAll();
}

void copy(YcRibbon& source, YcRibbon& target) {
  source.copyTo(target);
  for (const Ref<YcScale>& scale : scalesShowing(target)) scale->calcNewExtent();
}

// The first repaint marks the place the grid or line has now, which can't be found any more once
// the copy has changed it.
void copy(YcGridAndLineBase& source, YcGridAndLineBase& target) {
  repaint(target);
  source.copyAttributesTo(target);
  followGridOrLine(target);
}

void copy(YcBox& source, YcBox& target) { source.copyTo(target, nullptr); }
void copy(YcLayerDef& source, YcLayerDef& target) { target.copyAttributesFrom(source, nullptr); }
void copy(YcPageLayout& source, YcPageLayout& target) { source.copyTo(target); }

// What is repainted where it was, and where it is afterwards.
void repaint(const YcProjectNode& node) {
  for (const Ref<YcStructNode>& chartNode : node.getChartNodes()) chartNode->invalidate();
}
void repaint(const YcProjectLink& link) {
  for (const Ref<YcChartLink>& chartLink : link.getChartLinks()) chartLink->invalidate();
}
void repaint(YcFrame& frame) {
  if (YcChart* const chart = frame.getChart()) chart->invalidateGraphObject(&frame);
}

template <class T>
requires std::is_base_of_v<ProjectItem, T> || std::is_base_of_v<YcFrame, T>
void copy(T& source, T& target) {
  repaint(target);
  source.copyAttributesTo(target);
  repaint(target);
}
template <class T>
bool copyIfOfClass(KlObject& source, KlObject& target) {
  // The result says whether the source is a T, not whether something was copied: copying an object
  // to itself gives true and changes nothing. Once the source is a T, a target of another class is
  // refused rather than tried with the next class.
  T* const typed = dynamic_cast<T*>(&source);
  if (typed && &source != &target) copy(*typed, objectAs<T>(target, Result::foreignObject));
  return typed;
}

template <class... Classes>
void copyAsOneOf(KlObject& source, KlObject& target) {
  // The fold stops at the first class that fits, so the order of the list decides for an object
  // that belongs to several.
  if (!(copyIfOfClass<Classes>(source, target) || ...)) refuse(Result::wrongClass);
}

void copyAttributes(KlObject& source, KlObject& target) {
  const bool areAlike =
      objectAs<KlRObj>(source).getApiType() == objectAs<KlRObj>(target).getApiType();
  // Page layouts may differ in API type, but copyIfOfClass still requires the target to be a page
  // layout.
  if (!areAlike && !is<YcPageLayout>(source)) refuse(Result::foreignObject);
  copyAsOneOf<YcFormat, YcDataContainer, YcHilite, YcBox, YcProjectNode, YcProjectLink, YcFrame,
              YcRibbon, YcGridAndLineBase, YcLayerDef, YcPageLayout>(source, target);
}

// Handle 0 is the template for the kind of the other object.
KlObject& objectOrTemplate(YcClient& client, Handle handle, Handle other) {
  // With handle 0 the other object is looked up, only to learn its kind. For source 0 and a node
  // as target, `from` becomes the default node and the target takes on its attributes. Kinds other
  // than nodes and links have no template here and end in unknownHandle.
  KlObject* const object = client.tryFind(handle != 0 ? handle : other);
  if (!object) refuse(Result::unknownHandle);
  if (handle != 0) return *object;
  YcProjectSystem& templates = YcProjectSystem::of(&client.system());
  if (is<YcProjectNode>(*object)) return templates.getDefaultNode();
  if (is<YcProjectLink>(*object)) return templates.getDefaultLink();
  refuse(Result::unknownHandle);
}

}  // namespace
}  // namespace api

using namespace api;

int ycCopyObjectAttr(YcClientId clientId, YcHandle source, YcHandle target) {
  return command(__func__, clientId, {source, target}, [&](YcClient& client) {
    KlObject& from = objectOrTemplate(client, source, target);
    KlObject& to = objectOrTemplate(client, target, source);
    copyAttributes(from, to);
    // The name goes along only between two real objects, so a template neither hands its name to
    // an object nor takes one over.
    if (source != 0 && target != 0) objectAs<KlRObj>(to).setName(objectAs<KlRObj>(from).getName());
  });
}
