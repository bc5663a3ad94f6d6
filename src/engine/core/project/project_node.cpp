#include "engine/core/project/project_node.h"

#include <vector>

#include "calendar/api_objects.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/handles.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/project/stored_forms.h"
#include "engine/graph/legend.h"
#include "engine/layers/compound.h"
#include "engine/netchart/net/net_node.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/netchart/tree/tree_node.h"
#include "foundation/axis/notches.h"
#include "foundation/core/boxes.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// Being in a tree or a net is not kept as a kind of its own: both become standard, in the
// constructor and when loading. Other kinds pass unchanged, and the constructor refuses what is
// then neither standard nor legend.
NodeKind keptKindOf(NodeKind kind) {
  return kind == NodeKind::inTree || kind == NodeKind::inNet ? NodeKind::standard : kind;
}

// Applies a change to the node's bar in each bar chart and shows it there. Chart nodes of other
// charts fail the cast and are passed over.
template <class Change>
void changeBarsOf(const YcProjectNode& node, Change change) {
  for (const Ref<YcStructNode>& chartNode : node.getChartNodes()) {
    auto* const barNode = dynamic_cast<YcBarNode*>(chartNode.get());
    if (!barNode) continue;
    change(barNode->getBar());
    showChangedBar(*barNode);
  }
}

// The target gets an object of its own, so a later change to one node's value does not reach the
// other's. Null, or a value of another type, gives null.
Ref<KlObject> copyOfExtraValue(const KlObject* value, KlSystem* system) {
  if (const auto* text = dynamic_cast<const KlString*>(value)) return make<KlString>(*text);
  if (const auto* number = dynamic_cast<const KlInteger*>(value)) return make<KlInteger>(*number);
  const auto* const time = dynamic_cast<const calendar::KlUniqueTime*>(value);
  if (!time) return nullptr;
  const auto copy = make<calendar::KlUniqueTime>(system);
  copy->setSeconds(time->getSeconds());
  return copy;
}

}  // namespace

YcProjectNode::YcProjectNode(KlSystem* system, NodeKind kind)
    : ProjectItem(system), kind_(keptKindOf(kind)) {
  if (kind_ != NodeKind::standard && kind_ != NodeKind::legend) refuse(Result::badNodeKind);
}

YcProjectNode::~YcProjectNode() noexcept {
  standFor(nullptr);
  if (standIn_) standIn_->standFor(nullptr);
  for (const Ref<YcStructNode>& chartNode : chartNodes_) {
    // That of a damaged file may show another node too.
    YcAreaObject* const body = chartNode->getCompoundObject();
    if (body && body->getOwner() == this) body->setOwner(nullptr);
  }
}

YcProject* YcProjectNode::getProject() const { return YcProject::of(*this); }

void YcProjectNode::standFor(YcProjectNode* node) {
  if (node == standsFor_ || node == this) return;
  if (standsFor_) standsFor_->standIn_ = nullptr;
  standsFor_ = node;
  if (!node) return;
  if (node->standIn_) node->standIn_->standsFor_ = nullptr;
  node->standIn_ = this;
}

YcStructNode* YcProjectNode::findChartNodeForLinks(const YcChart& chart) const {
  return (standIn_ && !isShownIn(chart) ? *standIn_ : *this).findChartNode(chart);
}

YcStructNode* YcProjectNode::findChartNode(const YcChart& chart) const {
  for (const Ref<YcStructNode>& chartNode : chartNodes_) {
    if (chartNode->getChart() == &chart) return chartNode.get();
  }
  return nullptr;
}

YcStructNode* YcProjectNode::getChartNode(YcChart& chart) {
  if (YcStructNode* const existing = findChartNode(chart)) return existing;
  if (isForeignTo(chart)) refuse(Result::foreignObject);
  const Ref<YcStructNode> chartNode = newChartNode(chart);
  if (!chartNode) return nullptr;
  const YcStructNode* const pattern =
      YcProjectSystem::of(getSystem()).getDefaultNode().findChartNode(chart);
  // A legend node keeps the look it was made with. Others start like the default node, if that has
  // a chart node in this chart.
  if (pattern && !isLegend()) pattern->copyAttributesTo(*chartNode, nullptr);
  chartNode->setDCArray(getData());
  chartNodes_.push_back(chartNode);
  if (chart.getExpandButtons()) chart.invalidateAll();  // its parent may have got one
  return chartNode.get();
}

// The legend is asked for first, so a legend node gets the same form in each kind of chart. A
// chart that is neither a tree, a net nor a bar chart gives null, which getChartNode passes on.
Ref<YcStructNode> YcProjectNode::newChartNode(YcChart& chart) {
  if (isLegend()) return make<YcLegendNode>(chart, *this);
  if (chart.isTreeChart()) return make<YcWBSNode>(static_cast<YcWBSChart&>(chart), *this);
  if (chart.isNetChart()) return YcNetNode::create(chart, *this);
  auto* const barChart = kindCast<YcBarChart>(&chart);
  if (!barChart) return nullptr;
  const Ref<YcBarNode> barNode = make<YcBarNode>(*barChart, *this);
  YcCompoundObj& bar = barNode->getBar();
  // The bar starts with the node's calendar and unit. That equality is what setCalendar and
  // setTimeUnit later look for to tell which bars follow the node.
  bar.setCalendar(getCalendar());
  bar.setTimeUnit(getTimeUnit());
  bar.interruptSwitch = interruptible_;
  bar.setBandMarking(bandMarking_);
  return barNode;
}

void YcProjectNode::removeChartNode(const YcChart& chart) {
  // Held to the end, because its chart is still asked for after the list has let go of it.
  const Ref<YcStructNode> chartNode = findChartNode(chart);
  if (!chartNode) return;
  YcAreaObject& body = *chartNode->getCompoundObject();
  if (auto* const treeNode = dynamic_cast<YcWBSNode*>(chartNode.get())) treeNode->leavePile();
  dropPlacementContainer(*chartNode);
  if (auto* const cluster = dynamic_cast<YcClusterNetNode*>(chartNode.get())) cluster->dropFrame();
  if (body.getDrawingPriority() != 0) chartNode->getChart()->removePrioritizedObject(body);
  chartNode->getChart()->removeBlinkingObject(body);
  body.detachAllObjects();  // one of them may show this very node, and hold it
  // From here on projectNodeOf no longer leads from this chart node to the project node.
  body.setOwner(nullptr);
  chartNodes_.remove(chartNode);
  if (chart.getExpandButtons()) chartNode->getChart()->invalidateAll();  // or lost the last one
}

void YcProjectNode::removeAllChartNodes() {
  // Takes the first chart node until none is left, as each pass shortens the list.
  // removeNodeFromChart comes first, while findChartNode can still find the chart node.
  while (!chartNodes_.empty()) {
    YcStructNode& chartNode = *chartNodes_[0];
    removeNodeFromChart(chartNode);
    removeChartNode(*chartNode.getChart());
  }
}

// A legend node answers false even when its chart node is shown.
bool YcProjectNode::isShownIn(const YcChart& chart) const {
  const YcStructNode* const chartNode = findChartNode(chart);
  return !isLegend() && chartNode && chartNode->isShown();
}

bool YcProjectNode::isCollapsedIn(const YcChart& chart) const {
  const YcStructNode* const chartNode = findChartNode(chart);
  return chartNode && chartNode->hasStructureFlag();
}

void YcProjectNode::showData() {
  for (const Ref<YcStructNode>& chartNode : chartNodes_) {
    // Invalidated before and after, since new data may change the extent: once for the area filled
    // so far, once for the new one.
    chartNode->invalidate();
    chartNode->setDCArray(getData());
    chartNode->invalidate();
  }
}

void YcProjectNode::setCalendar(calendar::GsCalendar* calendar) {
  if (calendar == getCalendar()) return;
  // Only bars that still have the node's old calendar follow. If the node goes from A to B, a bar
  // with A gets B, while a bar that was given C keeps C.
  changeBarsOf(*this, [&](YcCompoundObj& bar) {
    if (bar.getCalendar() == getCalendar()) bar.setCalendar(calendar);
  });
  // Stored last, since the comparison above needs the old calendar.
  ProjectItem::setCalendar(calendar);
}

void YcProjectNode::setTimeUnit(TimeUnit unit) {
  if (unit == getTimeUnit()) return;
  // The same rule as for the calendar: a bar with a unit of its own keeps it, and the node's unit
  // is stored only after the comparison.
  changeBarsOf(*this, [&](YcCompoundObj& bar) {
    if (bar.getTimeUnit() == getTimeUnit()) bar.setTimeUnit(unit);
  });
  ProjectItem::setTimeUnit(unit);
}

void YcProjectNode::setInterruptible(bool interruptible) {
  // The new value is stored and the old one compared in one step. Unlike the calendar, it goes to
  // the bars whatever they had before.
  if (std::exchange(interruptible_, interruptible) == interruptible) return;
  changeBarsOf(*this, [&](YcCompoundObj& bar) { bar.interruptSwitch = interruptible; });
}

void YcProjectNode::setBandMarking(BandMarking marking) {
  if (std::exchange(bandMarking_, marking) == marking) return;
  changeBarsOf(*this, [&](YcCompoundObj& bar) { bar.setBandMarking(marking); });
}

void YcProjectNode::copyAttributesTo(YcProjectNode& target) const {
  if (&target == this) return;
  // The default node has no project, so copying from or to it carries over only the look in the
  // charts.
  if (getProject() && target.getProject()) copySettingsTo(target);
  for (const Ref<YcStructNode>& chartNode : chartNodes_) {
    YcChart& chart = *chartNode->getChart();
    if (target.isForeignTo(chart)) continue;
    // Makes a missing chart node, so the target ends up with one in each chart of the source that
    // is not foreign to it and can show nodes.
    YcStructNode* const other = target.getChartNode(chart);
    if (!other) continue;
    other->invalidate();
    chartNode->copyAttributesTo(*other, nullptr);
    other->invalidate();
  }
}

// Both nodes must have a project; copyAttributesTo checks this. Between two projects the target
// keeps its own data.
void YcProjectNode::copySettingsTo(YcProjectNode& target) const {
  const YcProject& from = *getProject();
  YcProject& to = *target.getProject();
  if (&from == &to) copyDataTo(target);
  // A source without a position gives 0, and setting anything below 1 removes the target's, so
  // having none is copied too.
  to.setFixedPosition(target, from.getFixedPosition(*this));
  to.setExtraValue(target, copyOfExtraValue(from.getExtraValue(*this), getSystem()).get());
  target.setCalendar(getCalendar());
  target.setTimeUnit(getTimeUnit());
  target.setInterruptible(interruptible_);
  target.setBandMarking(bandMarking_);
}

void YcProjectNode::collectTimeMarks(KlTimeNotchHandler& notches) {
  // The owner of the notches names the chart, and only the node's bar in that chart is asked.
  const auto* const chart = dynamic_cast<const YcChart*>(notches.getOwner());
  const auto* const barNode = chart ? dynamic_cast<YcBarNode*>(findChartNode(*chart)) : nullptr;
  if (!barNode || !barNode->isShown()) return;
  for (const Ref<YcLayerObj>& layer : barNode->getBar().getLayerObjs()) {
    const YcLayerDef& definition = layer->getLayerDef();
    if (!definition.leftNotched && !definition.rightNotched) continue;
    const LayerDates dates = layer->getDates({getData(), getCalendar(), getTimeUnit()});
    // A date of 0 or less gives no notch. With dates 500 and 900 and only rightNotched set, just
    // 900 is added.
    if (dates.start > 0 && definition.leftNotched) notches.addNotch(dates.start, layer.get());
    if (dates.end > 0 && definition.rightNotched) notches.addNotch(dates.end, layer.get());
  }
}

void YcProjectNode::fields(Fields& f) {
  f.i32(kind_);
  // Files may hold the tree and net kinds, which become standard here as in the constructor.
  kind_ = keptKindOf(kind_);
  dataRecord().fields(f);
  f.since(10, 3, 1999).u8(callerState);
  oneOrManyField<YcStructNode>(f, chartNodes_, [this](YcStructNode& chartNode) {
    YcAreaObject* const body = chartNode.getCompoundObject();
    if (body) body->setOwner(this);
    return chartNode.getChart() && body;
  });
  KlRObj::fields(f);
  calendarFields(f);
  f.since(8, 9, 2015).i32(interruptible_);  // came later than this date, which files still bear
}

YcProjectNode* projectNodeOf(const YcStructNode& chartNode) {
  const YcAreaObject* const body = chartNode.getCompoundObject();
  return body ? dynamic_cast<YcProjectNode*>(body->getOwner()) : nullptr;
}

// The reverse of findChartNodeForLinks. If S stands for N, the chart node of S answers N where N
// is not shown, and S itself where N is shown.
YcProjectNode* nodeWithLinksAt(const YcStructNode& chartNode) {
  YcProjectNode* const node = projectNodeOf(chartNode);
  YcProjectNode* const other = node ? node->standsFor_ : nullptr;
  return other && !other->isShownIn(*chartNode.getChart()) ? other : node;
}

}  // namespace engine
