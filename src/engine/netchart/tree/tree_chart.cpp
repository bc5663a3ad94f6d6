/*
 * Drives the layout of a tree chart and answers what the chart's base class asks about links,
 * buttons, page groups and saved fields. A layout passes from ShownTree through layOutTrees to
 * placeTree, which brings the nodes to their cells. It runs at once, or later if requestLayout has
 * put the chart on its client's waiting list, which layOutWaitingTrees empties. `waits_` mirrors
 * the place on that list, so whatever ends the wait has to go through stopWaiting.
 */
#include "engine/netchart/tree/tree_chart.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "canvas/pictures/free_object.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/command_system.h"
#include "engine/core/project/hierarchy.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/trees/tree_link_layouter.h"
#include "engine/links/link_type.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"
#include "engine/netchart/tree/shown_tree.h"
#include "engine/netchart/tree/tree_bands.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/netchart/tree/tree_placement.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/bands/small_bands.h"
#include "engine/raster/free_places.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

constexpr int32_t kHalfButton = 100;

Ref<YcLinkType> linkTypeOf(KlSystem* system, Side start, LinkFlow flow, Side end) {
  return make<YcLinkType>(system, PortCode(start), flow, PortCode(end));
}

// The piece of a trunk that the node's link branches from; null for a node outside of a list.
const YcWBSLinkSection* trunkPieceOf(const YcStructNode& node) {
  const YcPort* const port = node.getPortByCode(PortCode(Side::left));
  if (!port) return nullptr;
  for (YcLinkSection* const section : port->getPredecessors()) {
    const YcUnqLinkSect* const head = section->asUnique();
    // The first section whose head is shown decides; hidden ones are passed over.
    if (head && head->isShown()) return dynamic_cast<YcWBSLinkSection*>(head->getFirstObj());
  }
  return nullptr;
}

YcWBSNode* nodeWithButtonIn(const YcChart& chart, const RectWd& box) {
  // Only the rows that the box touches vertically are searched, which spares a click from looking
  // at the whole tree.
  for (const YcBand* row : chart.getRaster().getBandsIn(Axis::row, along(box, Axis::y))) {
    for (YcWBSNode* const node : treeNodesIn(*row)) {
      const YcWBSLinkSection* const piece = trunkPieceOf(*node);
      if (piece && piece->identifyExpandButton(box, false) == node) return node;
    }
  }
  return nullptr;
}

int32_t countPiledNodes(const YcChart& chart) {
  if (!chart.getProject()) return 0;
  return std::ranges::count_if(chart.getProject()->getNodes(), [&](const YcProjectNode* each) {
    const YcWBSNode* const node = treeNodeOf(each, chart);
    return node && node->getPile();
  });
}

}  // namespace

// The order of the link types matters: getPredefinedLinkType finds them by position, counted from
// 1, and the trunk offset is kept in the one for Branch::listed.
YcWBSChart::YcWBSChart(KlSystem* system)
    : YcChart(system, true),
      linkTypes_{linkTypeOf(system, Side::bottom, LinkFlow::topToBottom, Side::top),
                 linkTypeOf(system, Side::bottom, LinkFlow::leftToRight, Side::left),
                 linkTypeOf(system, Side::left, LinkFlow::leftToRight, Side::right),
                 linkTypeOf(system, Side::right, LinkFlow::leftToRight, Side::left)} {
  // Not setTrunkOffset, which would ask for a layout of a chart that is still being built.
  useTrunkOffset(-PortCode::maxOffset);
}

// The waiting list holds plain pointers, so a chart that stayed on it would be left dangling
// there. After shutDown this has nothing more to do.
YcWBSChart::~YcWBSChart() noexcept { stopWaiting(); }

void YcWBSChart::shutDown() {
  stopWaiting();
  YcChart::shutDown();
}

// Layout

void YcWBSChart::showProjectTree() {
  const NodeGraph tree = getProject()->getMainTree().graph();
  for (YcProjectNode* const node : tree.nodes()) {
    // Called for its effect alone: the chart node has to exist before layOut collects the tree.
    if (!tree.isStart(*node)) node->getChartNode(*this);
  }
  layOut();
}

void YcWBSChart::layOut() {
  // Comes before the test for suspension, so a suspended chart also leaves the list. The loop in
  // layOutWaitingTrees would not end otherwise. The request is thereby used up, even if nothing is
  // laid out.
  stopWaiting();
  if (isSuspended(Updates::treeRebuild)) return;
  const ShownTree tree(*this);
  placeTree(*this, tree, layOutTrees(tree.items, treeSettings.options));
}

void YcWBSChart::requestLayout() {
  // A chart that waits already is not entered twice, so one erase is enough to take it off.
  if (waits_ || isSuspended(Updates::treeRebuild)) return;
  YcCmdSystem::of(getSystem()).waitingTrees.push_back(this);
  waits_ = true;
  invalidateAll();
}

void YcWBSChart::stopWaiting() {
  if (std::exchange(waits_, false)) std::erase(YcCmdSystem::of(getSystem()).waitingTrees, this);
}

void YcWBSChart::rebuildTree() {
  if (isSuspended(Updates::treeRebuild) || !getProject()) return;
  // The loose nodes need their place in the tree before layOut collects it. The test above
  // precedes this, so that a suspended chart leaves the project as it is.
  adoptLooseNodes(*getProject());
  layOut();
}

void YcWBSChart::layOutLike(const YcChart& source) {
  stopWaiting();
  const ShownTree tree(*this);
  // Run for the size of its result, which has a cell for each node; takeCellsFrom then overwrites
  // rows, columns and cells. Unlike layOut, this goes ahead while Updates::treeRebuild is
  // suspended.
  TreeLayout layout = layOutTrees(tree.items);
  takeCellsFrom(source, tree, layout);
  placeTree(*this, tree, layout);
}

int YcWBSChart::getLevelCount() const { return layOutTrees(ShownTree(*this).items).levelCount; }

void YcWBSChart::applyBandSettings(Margins margins) {
  {
    // Ends with the inner block, so that fitTreeBands runs when this suspension is over.
    const OverrideSuspension later(*this, Updates::layout);
    styleTreeBands(*this, margins);
  }
  fitTreeBands(*this);
  invalidateAll();
}

void YcWBSChart::setOverlap(uint8_t percent) {
  // The value has to be stored first, because the styling of the columns reads it back from the
  // chart.
  YcChart::setOverlap(percent);
  applyBandSettings();
}

// The band that a cell enters first has to sort it twice: that is to be the emptier one.
void YcWBSChart::placeNode(YcStructNode& node, YcBand& row, YcBand& column) {
  YcAreaObject& cell = *node.getCompoundObject();
  // Both bands are looked up before the cell is inserted, so a refusal leaves it where it was.
  YcBand* first = bandForNodes(getRaster(), row);
  YcBand* second = bandForNodes(getRaster(), *column.getRootBand());
  if (!first || !second) refuse(Result::noBand);
  // With 40 objects in the row and 3 in the column, the two are swapped and the cell enters the
  // column first.
  if (first->getObjectCount() > second->getObjectCount()) std::swap(first, second);
  getRaster().insertGraphObject(cell, first, second);
  if (cell.getBlinkHilite()) addBlinkingObject(cell);
}

// The columns could not slide together before the rows had their heights.
void YcWBSChart::afterRowLayout(Updates) { fitTreeBands(*this); }

void layOutWaitingTrees(YcCmdSystem& client) {
  // During a nested command the charts stay on the list, for a later call to lay out.
  if (client.isInNestedCommand()) return;
  while (!client.waitingTrees.empty()) client.waitingTrees.back()->layOut();
}

// Links

YcLinkType* YcWBSChart::getPredefinedLinkType(int number) const {
  // Numbers start at 1, so 1 to 4 give the entries 0 to 3, and 0 or 5 gives null.
  return number >= 1 && number <= std::ssize(linkTypes_) ? linkTypes_[number - 1].get() : nullptr;
}

int YcWBSChart::getTrunkOffset() const {
  // The link type is the only store of the offset, which is read from its first start code.
  return getPredefinedLinkType(int(Branch::listed))->getCodes(LinkEnd::start).front().offset();
}

void YcWBSChart::useTrunkOffset(int offset) {
  // Noted before the new code is added, since getTrunkOffset reads the codes that change here.
  // Adding before removing keeps the type from being without a start code in between.
  const PortCode old(Side::bottom, getTrunkOffset());
  YcLinkType& type = *getPredefinedLinkType(int(Branch::listed));
  type.addCode(LinkEnd::start, PortCode(Side::bottom, offset));
  type.removeCode(LinkEnd::start, old);
}

void YcWBSChart::setTrunkOffset(int offset) {
  if (offset == getTrunkOffset()) return;
  useTrunkOffset(offset);
  requestLayout();
}

YcLinkLayouter* YcWBSChart::getLinkLayouter(bool useDefault) {
  YcLinkLayouter* const own = YcChart::getLinkLayouter(false);
  // A layouter set for this chart wins. Without one the answer is the default for tree charts, or
  // null if the caller does not want defaults.
  return own || !useDefault ? own : YcProjectSystem::of(getSystem()).getLinkLayouter(classId);
}

int32_t YcWBSChart::getLinkCornerRadius(bool resolve) const {
  return resolve && treeSettings.showsButtons ? kHalfButton : YcChart::getLinkCornerRadius(resolve);
}

// Buttons

const ExpandButtons* YcWBSChart::getExpandButtons() const {
  return treeSettings.showsButtons ? this : nullptr;
}

ExpandButtons::State YcWBSChart::stateOf(const YcStructNode& node) const {
  const auto* const treeNode = dynamic_cast<const YcWBSNode*>(&node);
  if (!treeNode) return State::none;
  // Tested before the collapsed state, so a node without children is a leaf even if it is marked
  // as collapsed.
  if (!treeNode->hasChildNodes()) return State::leaf;
  return treeNode->isCollapsed() ? State::collapsed : State::expanded;
}

KlFreeObject* YcWBSChart::getSymbol(State state) const {
  // Every state but `collapsed` gets the expanded symbol, so callers have to sort out leaves
  // themselves.
  return (state == State::collapsed ? treeSettings.collapsedSymbol : treeSettings.expandedSymbol)
      .get();
}

YcChart::Click YcWBSChart::processClick(const RectWd& box) {
  YcWBSNode* const node = treeSettings.showsButtons ? nodeWithButtonIn(*this, box) : nullptr;
  if (!node) return {};
  node->isCollapsed() ? node->expand() : node->collapse();
  // Read after the toggle, so the effect tells the new state: a click on an expanded node reports
  // `collapsed`.
  return {node->isCollapsed() ? ClickEffect::collapsed : ClickEffect::expanded,
          projectNodeOf(*node)};
}

// Pages and files

YcBand& YcWBSChart::getPageGroupEnd(YcBand& column) const {
  YcBand* last = &column;
  // Link columns are passed over, and the first other column that is not vertically aligned ends
  // the group. For a plain column followed by list, link, list and plain, the end is the second
  // list.
  for (YcBand* next = last; (next = getRaster().getNextBand(Axis::column, next, ~BandType::link)) &&
                            next->isVerticalAligned();) {
    last = next;
  }
  return *last;
}

void YcWBSChart::fields(Fields& f) {
  YcChart::fields(f);
  TreeSettings& tree = treeSettings;
  // Counted only for writing. When loading, the number is read to keep the position in the file
  // and then dropped.
  int32_t piledNodes = f.loading() ? 0 : countPiledNodes(*this);
  // The sequence of the fields is the file format: reading and writing share it, so moving a line
  // would break existing files.
  f.i8(tree.listAlignment).u8(tree.listOverlap);
  f.since(23, 9, 1996).i16(tree.options.isolatedNodes);
  f.since(1, 10, 1996).i32(piledNodes);
  rowLimitFields(f.since(1, 11, 1998));
  f.since(8, 12, 1999).i32(tree.showsButtons);
  tree.buttonHilite.fields(f.since(16, 12, 1999));
  f.since(21, 12, 1999)
      .i32(tree.parentRowDistance)
      .i32(tree.verticalRowDistance)
      .i32(tree.columnDistance)
      .i32(tree.verticalIndent);

  // Loaded values may lie outside their ranges. An unknown choice becomes `amongTrees`, and an
  // overlap of 130 is cut to the default of 100.
  IsolatedNodes& isolated = tree.options.isolatedNodes;
  if (isolated < IsolatedNodes::amongTrees || isolated > IsolatedNodes::below) {
    isolated = IsolatedNodes::amongTrees;
  }
  tree.listOverlap = std::min(tree.listOverlap, TreeSettings{}.listOverlap);
}

// Every layout works the values out anew: they are written for other readers.
void YcWBSChart::rowLimitFields(Fields f) {
  struct Entry {
    YcWBSNode* node = nullptr;
    RowLimitValues values;
  };
  std::vector<Entry> entries;
  int levelCount = 0;
  // A reference into the settings, so that loading the flag below switches the option itself.
  bool& active = treeSettings.options.wrapsLists;
  if (active && !f.loading()) {
    const ShownTree tree(*this);
    const TreeLayout layout = layOutTrees(tree.items);
    levelCount = layout.levelCount;
    for (std::size_t i = 0; i < tree.nodes.size(); ++i) {
      entries.push_back({tree.nodes[i], layout.limits[i]});
    }
  }
  f.i8(active).u8(levelCount);
  // The list of entries is in the file only when the flag is set, so reading has to stop here as
  // well.
  if (!active) return;
  f.elements(entries, [&](Entry& entry) {
    f.link(entry.node).i16(entry.values.levels).i16(entry.values.rows).i16(entry.values.depth);
  });
}

// Files have no place for the trunk offset, but their trunks show it.
void YcWBSChart::reorganize() {
  YcChart::reorganize();
  for (const YcBand* column : getRaster().bands(Axis::column)) {
    for (const Ref<YcBand>& band : column->subBands()) {
      const auto* const portBand = dynamic_cast<const YcPortBand*>(band.get());
      const YcPort* const port = portBand ? portBand->getPortOwner() : nullptr;
      // The first port band whose last object is a section of a tree link settles the offset for
      // the whole chart. Without one, the offset stays as it is.
      if (port && !portBand->isEmpty() &&
          portBand->objects().last()->isA() == YcWBSLinkSection::classId) {
        return useTrunkOffset(port->getCode().offset());
      }
    }
  }
}

}  // namespace engine
