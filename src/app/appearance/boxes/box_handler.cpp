/*
 * Carries the slots of boxes over to the engine's containers in the chart, and keeps their places
 * right as the diagram and its nodes change. applyAllObjectContainers creates the containers;
 * after that, modifyGfObjectContainer runs the steps for look, anchor and position that a change
 * code asks for, and then sets the visibility. applyAnchor and applyPosition leave their findings
 * in the box's concealment flags. Offsets count from a point of the anchor node or else of the
 * diagram, so a box that changes between them is converted through world coordinates.
 * boxesByNodeID_ leads from a node's ID to the boxes that name it.
 */
#include "app/appearance/boxes/box_handler.h"

#include <algorithm>

#include "app/appearance/box.h"
#include "app/appearance/formats/format_translation.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/legend/legend_box.h"
#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

using Box = RyObjectContainer;

// kAllSlots matches whatever codes are asked for, so a first application runs through each step.
bool isAnyOf(int change, auto... codes) {
  return change == kAllSlots || ((change == codes) || ...);
}

GfChart& chartOf(const GfObjectContainer& container) {
  return static_cast<GfChart&>(*container.getParent());
}

// The way from the box's top left corner to its reference point. It depends on the present size,
// and is zero while there is no container or no world values.
Point referenceOffsetOf(const Box& box) {
  const GfObjectContainer* container = box.getGfObjectContainer();
  const auto values = container ? container->getValues(ContainerValues::world) : std::nullopt;
  return values ? BoxSize{values->width, values->height}.offsetOf(box.getReferencePoint())
                : Point();
}

// Nothing for a date that has no place on the time scale.
std::optional<int32_t> worldXOfFixing(const Box& box, GfChart& chart) {
  const QuietErrors quiet(*chart.getClient());
  GfPointPosition point(chart);
  chart.getNextRasterPosition(nullptr, BandSearch::timeColumns, Placement::atStart, point);
  const uint32_t date = box.getFixing(chart).date;
  const AspectOf<BandAttr> column = chart.band(point);
  // Both ends of the column count as inside, so a date equal to the end time still gets a place.
  if (date < column.get(BandAttr::startTime) || date > column.get(BandAttr::endTime)) return {};
  point.set(PositionAttr::seconds, date);
  return point.getWorldCoordinates().value_or(Point()).x;
}

}  // namespace

RyObjectContainerHandler::RyObjectContainerHandler(RyMultiProject& project)
    : ElementHandler({.type = ElementType::box, .baseName = u"BAR_OC", .registers = true},
                     &project.getGlobalDataHolder()),
      project_(project) {}

RyObjectContainerHandler::~RyObjectContainerHandler() { resetChartObjects(); }

Box* RyObjectContainerHandler::findBox(const GfObjectContainer& container) const {
  return static_cast<Box*>(searchElement(container));
}

// Format and texts

RyFormat* RyObjectContainerHandler::getRyFormatForRyObjectContainer(Box& box) const {
  const RyFormatHandler& formats = project_.getFormatsHighlights().boxFormats();
  const Text& stored = box.getString(Box::kFormatName);
  const TextView name = stored.empty() ? kStandardName : stored;
  // An exact match leaves the slot as it is, also an empty one that stands for the standard name.
  // The fallbacks below write the name they found into the box, so the next lookup is exact.
  if (RyFormat* named = formats.find(name)) return named;
  RyFormat* format = formats.find(name, Match::ignoreCase);
  if (!format) format = formats.at(0);
  if (format) box.setString(Box::kFormatName, format->getName());
  return format;
}

int RyObjectContainerHandler::getNoOfFormatFields(Box& box) const {
  const RyFormat* format = getRyFormatForRyObjectContainer(box);
  return format ? format->getNoOfFields() : 0;
}

bool RyObjectContainerHandler::setFieldText(Box& box, int field, TextView text) {
  if (field < 0 || field >= getNoOfFormatFields(box) ||
      !box.texts().setText(getFieldNameByIndex(field), text)) {
    return false;
  }
  if (box.getBox()) {
    // The format can't be null here: without one the number of fields is 0, and the check above
    // has refused the field.
    showFieldText(box, *getRyFormatForRyObjectContainer(box), field);
    chartOf(*box.getGfObjectContainer()).update(box.getGfObjectContainer());
  }
  return true;
}

bool RyObjectContainerHandler::setObjectContainerMapEntry(const GfObjectContainer& container,
                                                          TextView field, TextView text) {
  Box* box = findBox(container);
  if (!box || !box->texts().setText(field, text)) return false;
  noteChangeByUser(*box);
  return true;
}

void RyObjectContainerHandler::unmarkAllFormatFields() {
  for (Box& box : *this) box.markFormatField({});
}

void RyObjectContainerHandler::takeOver(const RyObjectContainerHandler& former) {
  for (const RyObjectContainer& box : former) {
    // Boxes are matched by name. A box without a marked field in the former handler leaves the
    // mark of its counterpart alone.
    RyObjectContainer* const own = find(box.getName());
    if (own && !box.getMarkedFieldName().empty()) own->markFormatField(box.getMarkedFieldName());
  }
}

std::optional<BoxSize> RyObjectContainerHandler::measureBox(Box& box, RyBarChart& chart) const {
  const RyFormat* format = getRyFormatForRyObjectContainer(box);
  return format ? std::optional(measureFormat(*format, chart)) : std::nullopt;
}

BoxSize RyObjectContainerHandler::measureFormat(const RyFormat& format, RyBarChart& chart) const {
  // Fills a temporary engine format just as applyFormatAndTexts fills that of a box, and reads the
  // totals from it. No box has to be in the chart for this.
  GfBoxFormat measured(chart.getGfChart());
  modifyGfFormatWithoutDC(*getGlobalDataHolder(), measured, format);
  return BoxSize{measured.get(FormatAttr::totalWidth), measured.get(FormatAttr::totalHeight)};
}

// Needs the engine's box: setFieldText checks for it, and applyFormatAndTexts creates it. The
// stored text stays as it is; what is shown has its placeholders replaced first and its line feeds
// put in after that, or is the absolute path of a symbol. An empty symbol stays empty rather than
// becoming a path, and other field types are left alone.
void RyObjectContainerHandler::showFieldText(Box& box, const RyFormat& format, int field) {
  const Text name = getFieldNameByIndex(field);
  const Text text = box.texts().getText(name);
  Text shown;
  switch (format.getFieldType(field)) {
    case FormatFieldType::text:
      shown = withLineFeeds(project_.getInterface().replacePlaceholders(text));
      break;
    case FormatFieldType::symbol:
      if (!text.empty()) shown = getGlobalDataHolder()->getAbsoluteFilePath(text);
      break;
    default:
      return;
  }
  box.getBox()->getFormat().field(name).set(FieldAttr::dataField, field);
  box.getBox()->setFieldText(field, shown);
}

void RyObjectContainerHandler::fitTexts(Box& box) const {
  const RyFormat* const format = getRyFormatForRyObjectContainer(box);
  const bool hasTexts = box.getType() == BoxType::text && format;
  // The box counts as modified only if fitting its texts has changed something.
  if (hasTexts && box.texts().fitToFields(format->getNoOfFields())) box.setModified(true);
}

void RyObjectContainerHandler::writeSettings(KlBAIniFile& ini) {
  for (Box& box : *this) fitTexts(box);
  ElementHandler::writeSettings(ini);
}

void RyObjectContainerHandler::applyFormatAndTexts(Box& box, const EngineContext& context,
                                                   int change) {
  GfFormat& target = box.createBox(context.chart, context.project).getFormat();
  const RyFormat* format = getRyFormatForRyObjectContainer(box);
  if (!format) return;
  fitTexts(box);

  const FormatLayoutSuspension suspension(target);
  // A mere change of texts leaves the format alone. The texts are written in either case, since a
  // new format can bring other fields.
  if (change != BoxChange::kTexts) modifyGfFormatWithoutDC(*getGlobalDataHolder(), target, *format);
  for (int field = 0; field < format->getNoOfFields(); ++field) showFieldText(box, *format, field);
}

// In the chart

void RyObjectContainerHandler::applyToChart(RyBarChart& chart) {
  chart.decoration().initializeObjectContainers();
}

void RyObjectContainerHandler::releaseChartObjects(RyAttribute& element, RyBarChart& chart) {
  // Frees the box from its node while it keeps its place. Boxes that are fixed or name no node are
  // refused there, and nothing happens to them.
  handleAnchoring(chart, nullptr, static_cast<Box&>(element));
}

void RyObjectContainerHandler::applyAllObjectContainers(RyBarChart& chart) {
  // applyAnchor fills the index again, box by box, so entries from an earlier run must not stay.
  boxesByNodeID_.clear();
  chart.updates().whileSuspended([&] {
    for (Box& box : *this) applyObjectContainer(box, chart);
  });
}

void RyObjectContainerHandler::applyObjectContainer(Box& box, RyBarChart& chart) {
  // Has to come first, because modifyGfObjectContainer returns at once for a box without a
  // container.
  box.createGfObjectContainer(chart.getGfChart());
  modifyGfObjectContainer(box, chart, kAllSlots);
}

void RyObjectContainerHandler::applyLook(Box& box, const EngineContext& context, int change) {
  // The highlight applies to every type of box, the format and the texts only to text boxes.
  if (isAnyOf(change, BoxChange::kHighlight)) {
    modifyGfHighlight(context.client, box.getHighlight()->engine(), *box.getHighlight());
  }
  if (box.getType() == BoxType::text &&
      isAnyOf(change, Box::kFormatName, BoxChange::kFormat, BoxChange::kTexts)) {
    applyFormatAndTexts(box, context, change);
    context.chart.update(box.getGfObjectContainer());
  }
}

// The order of the steps matters. The look comes before the position, which reads the size from
// the container, and the anchor comes before it too, since it decides from where the offsets
// count.
void RyObjectContainerHandler::modifyGfObjectContainer(Box& box, RyBarChart& chart, int change) {
  GfObjectContainer* container = box.getGfObjectContainer();
  if (!container) return;
  // An empty slot leaves the priority that the container has.
  if (isAnyOf(change, Box::kDrawingPriority) && !box.getString(Box::kDrawingPriority).empty()) {
    const ExplainedErrors explained(getGlobalDataHolder()->getGfClient(),
                                    [&] { return box.explainUnusable(Box::kDrawingPriority); });
    container->set(ContainerAttr::priority, box.getPriority());
  }
  if (isAnyOf(change, Box::kAnchoringLineVisible)) {
    container->set(ContainerAttr::connectToReference, box.isAnchoringLineVisible());
  }
  applyLook(box, chart.context(), change);
  if (isAnyOf(change, Box::kNodeID, Box::kFixingDate)) applyAnchor(box, chart);
  // The names cross over between box and engine. The box's origin is the point of the diagram or
  // node from which offsets count, and goes to the container's referencePoint; the box's own
  // reference point goes to the container's origin.
  if (isAnyOf(change, Box::kOrigin)) container->set(ContainerAttr::referencePoint, box.getOrigin());
  if (isAnyOf(change, Box::kRefPoint))
    container->set(ContainerAttr::origin, box.getReferencePoint());
  if (isAnyOf(change, Box::kOrigin, Box::kRefPoint, Box::kXOffset, Box::kYOffset, Box::kFormatName,
              Box::kNodeID, Box::kFixingDate, BoxChange::kPosition, BoxChange::kFormat)) {
    applyPosition(box);
  }
  // Runs for any change, after the steps that write the concealment flags. handleNodeVisibility
  // relies on this: its kVisible matches none of the steps above and gets just here.
  applyVisibility(box);
}

void RyObjectContainerHandler::renewLegend(RyBarChart& chart) {
  for (Box& box : *this) {
    if (box.getType() != BoxType::legend || !box.getGfObjectContainer()) continue;
    // Without a change in the legend there is nothing to update. After one, the container is
    // updated before the position is applied, which reads its size.
    if (!box.createLegend(chart.getGfChart(), chart.getGfProject()).renew(chart)) continue;
    chart.getGfChart().update(box.getGfObjectContainer());
    applyPosition(box);
  }
}

void RyObjectContainerHandler::updateBoxesOfFormat(const RyFormat& format, RyBarChart& chart) {
  for (Box& box : *this) {
    // Compares the format that the lookup settles on, not the stored name, so boxes that fall back
    // to the first format are updated too.
    if (getRyFormatForRyObjectContainer(box) == &format) {
      modifyGfObjectContainer(box, chart, BoxChange::kFormat);
    }
  }
}

void RyObjectContainerHandler::applyVisibility(Box& box) {
  box.getGfObjectContainer()->set(
      ContainerAttr::showing, box.isShown() ? vocabulary::Showing::on : vocabulary::Showing::off);
}

void RyObjectContainerHandler::removeObjectContainersFromChart(Box::EngineObjects objects) {
  for (Box& box : *this) box.removeFromChart(objects);
}

void RyObjectContainerHandler::resetChartObjects() {
  // The containers go before the clip rectangle, because applyPosition has given them a pointer to
  // it.
  removeObjectContainersFromChart(Box::EngineObjects::deleted);
  boxesByNodeID_.clear();
  clipRect_.reset();
  area_.reset();
}

// Places

bool RyObjectContainerHandler::setChartArea(RyBarChart& chart, const BoxArea& area) {
  // The first call gets past this for any area, even an empty one at (0, 0), as area_ holds
  // nothing until then.
  if (area_ == area) return false;
  area_ = area;
  GfPointPosition topLeft(chart.getGfChart()), bottomRight(chart.getGfChart());
  topLeft.setViaWorldCoordinates(area.pointAt(NinePoint::topLeft));
  bottomRight.setViaWorldCoordinates(area.pointAt(NinePoint::bottomRight));
  // Made once and then moved, so containers that have it already keep a valid pointer. It must
  // exist before the loop below, in which applyPosition hands it out.
  if (!clipRect_) clipRect_ = std::make_unique<GfRect>(chart.getGfChart());
  clipRect_->setPositions(topLeft, bottomRight);

  for (Box& box : *this) modifyGfObjectContainer(box, chart, BoxChange::kPosition);
  return true;
}

// With an anchor that spans (100, 50) to (200, 70) and an origin at the middle of the bottom, this
// gives (150, 70). Without an anchor the diagram takes the place of the node, and a box without a
// container gets (0, 0).
Point RyObjectContainerHandler::getAreaOrigin(const Box& box) const {
  const GfObjectContainer* container = box.getGfObjectContainer();
  if (!container) return {};
  const GfNode* anchor = box.getAnchorNode();
  if (!anchor) return area_.value_or(BoxArea()).pointAt(box.getOrigin());

  const Point from = anchor->getCoord(chartOf(*container), BoxMeasure::topLeft).value_or(Point());
  // A node without a bottom right corner shrinks to its top left one, so each origin gives the
  // same point.
  const Point to = anchor->getCoord(chartOf(*container), BoxMeasure::bottomRight).value_or(from);
  return BoxArea{from.x, from.y, to.x, to.y}.pointAt(box.getOrigin());
}

// With the origin at (0, 0), a box of 80 by 40 whose reference point is its centre, and an offset
// of (100, 60), the top left corner is at (0 - 40 + 100, 0 - 20 + 60) = (60, 40).
Point RyObjectContainerHandler::ry2Gf(const Box& box, Point offset) const {
  const Point origin = getAreaOrigin(box), reference = referenceOffsetOf(box);
  return addOffset({origin.x - reference.x, origin.y - reference.y}, offset);
}

// Undoes ry2Gf by taking away where the box would be with no offset. In the example there that is
// (-40, -20), so (60, 40) gives (100, 60) again. The result holds for the present anchor, origin
// and size, so change those first.
Point RyObjectContainerHandler::gf2Ry(const Box& box, Point topLeft) const {
  const Point withoutOffset = ry2Gf(box, {});
  return {topLeft.x - withoutOffset.x, topLeft.y - withoutOffset.y};
}

Point RyObjectContainerHandler::getTopLeft(const Box& box) const {
  const std::optional<BoxArea> shown = box.getBoxRectangle();
  // The rectangle in the chart comes first, as the box may have been shifted since its offsets
  // were set. The computed corner serves only a box that has none.
  return shown ? shown->pointAt(NinePoint::topLeft) : ry2Gf(box, box.getXYOffset());
}

BoxArea RyObjectContainerHandler::getArea(const Box& box) const {
  // Without a rectangle the size is 0, and the area is just the corner.
  const BoxArea size = box.getBoxRectangle().value_or(BoxArea());
  const auto [x, y] = getTopLeft(box);
  return {x, y, x + size.right - size.left, y + size.bottom - size.top};
}

std::optional<int32_t> RyObjectContainerHandler::getRightEnd(BoxesThatCount which) const {
  std::optional<int32_t> end;
  for (const Box& box : *this) {
    const bool isAnchored = box.getAnchorNode() != nullptr;
    // A free box counts if its place doesn't hang on the right end: it is fixed to a date, or its
    // origin is in the left column of the diagram. Others would move along with the end that is
    // computed from them.
    const bool counts = isAnchored || (which == BoxesThatCount::all &&
                                       (box.isFixed() || columnOf(box.getOrigin()) == 0));
    const std::optional<BoxArea> area =
        counts && box.isShown() ? box.getBoxRectangle() : std::nullopt;
    if (!area) continue;
    // Without room, an anchored one has moved inwards.
    const int32_t left = isAnchored ? ry2Gf(box, box.getXYOffset()).x : area->left;
    // The width comes from the rectangle. If that spans 300 to 380 but the offsets put the box at
    // 350, its end is 430.
    const int32_t right = left + area->right - area->left;
    end = std::max(end.value_or(right), right);
  }
  return end;
}

void RyObjectContainerHandler::applyPosition(Box& box) {
  GfObjectContainer& container = *box.getGfObjectContainer();
  const auto present =
      container.getValues(ContainerValues::world).value_or(GfObjectContainer::Values());
  const BoxSize size{present.width, present.height};
  // Adding to a zero point limits the offsets to the range of addOffset before they go into the
  // sums below.
  const Point offset = addOffset({}, box.getXYOffset());
  // Cleared first, so a box that has become free or anchored, or is back in the area, doesn't stay
  // concealed.
  box.concealment().outsideOfArea = false;

  if (box.detectPositioning() == Box::Positioning::anchored) {
    // The engine gets the bare offsets and places the box at its node, so there is no shift into
    // the area here.
    container.setValues(ContainerValues::offsets, {offset.x, offset.y, size.width, size.height});
  } else {
    const Point origin = getAreaOrigin(box);
    // A fixed box takes its x from the date and ignores the x offset, while its y still counts
    // from the origin. The place is that of the reference point, not of the top left corner.
    const std::optional<int32_t> x =
        box.isFixed() ? worldXOfFixing(box, chartOf(container)) : origin.x + offset.x;
    Point place{x.value_or(0), origin.y + offset.y};
    if (area_) {
      const ClampedBox clamped = clampToReferenceArea(*area_, place, box.getReferencePoint(), size);
      place = clamped.position;
      // A free box stays in sight, because it has been shifted into the area. A fixed one would
      // then stand at a wrong date, so it is concealed if its date has no place or if it lay
      // wholly beyond an edge. One that is partly inside stays.
      box.concealment().outsideOfArea = box.isFixed() && (!x || clamped.wasOutside());
    }
    container.setValues(ContainerValues::world, {place.x, place.y, size.width, size.height});
  }
  container.set(ContainerAttr::clipTo, clipRect_.get());
}

// Anchors

bool RyObjectContainerHandler::canBeAnchor(const GfNode& node) const {
  return !node.isClusterNode() &&
         node.getContextYcDCIndex() ==
             project_.getInterface().getDataTableYcDCIndex(TableKind::mainData);
}

// The summary bar of a parent stands for that, and has no record that counts.
const GfNode& RyObjectContainerHandler::getTaskOf(RyBarChart& chart, const GfNode& bar) const {
  const RyBarGroup* const group = chart.getGroupHandler().getGroupForSummaryBarNode(&bar);
  return group ? *group->getNode() : bar;
}

// The way back from getTaskOf: a node that heads a group gives way to the summary bar while that
// is shown. Null if the table, the record or its node is missing.
GfNode* RyObjectContainerHandler::findBar(RyBarChart& chart, TextView id) const {
  const RyDataTable* table = project_.getRyDataTableByContext(TableKind::mainData);
  const RyDataRecordCollection* records = table ? table->getDataRecordCollection() : nullptr;
  const RyNode* record = records ? records->getDataRecordByIDString(id) : nullptr;
  GfNode* const node = record ? record->getGfNode() : nullptr;
  const RyBarGroup* const group = node ? chart.placement().getHeadedGroup(*node) : nullptr;
  GfNode* const summary = group && group->isSummaryBarShown() ? group->getSummaryNode() : nullptr;
  return summary ? summary : node;
}

// Returns a list of its own, because applyAnchor rewrites the one in the index while
// handleNodeVisibility goes through the boxes. Entries of boxes that have gone or name another
// node by now are passed over.
std::vector<Box*> RyObjectContainerHandler::getBoxesNaming(const GfNode& node) const {
  if (boxesByNodeID_.empty() || !canBeAnchor(node)) return {};
  const auto entry = boxesByNodeID_.find(project_.getInterface().getMainDataIDString(node));
  if (entry == boxesByNodeID_.end()) return {};
  std::vector<Box*> boxes;
  for (const Watched<Box>& box : entry->second) {
    if (box.get() && box.get()->getNodeID() == entry->first) boxes.push_back(box.get());
  }
  return boxes;
}

void RyObjectContainerHandler::applyAnchor(Box& box, RyBarChart& chart) {
  GfNode* node = nullptr;
  if (!box.getNodeID().empty() && !box.isFixed()) {
    // The box is listed even if its node can't be found yet, so that handleNodeVisibility can
    // attach it when the node appears.
    std::vector<Watched<Box>>& naming = boxesByNodeID_[box.getNodeID()];
    // Drops entries of boxes that have gone, and the box itself, which would otherwise be listed
    // twice after a second call. Its entry under a former ID stays behind, and getBoxesNaming
    // filters that.
    std::erase_if(naming, [&](const Watched<Box>& one) { return !one.get() || one.get() == &box; });
    naming.push_back(&box);
    node = findBar(chart, box.getNodeID());
  }
  GfChart& gfChart = chart.getGfChart();
  const bool shown =
      node && chart.placement().isInChart(*node) && node->in(gfChart).get(ChartNodeAttr::visible);
  // Holds only for a node that exists but can't be seen. A box whose ID leads to no node isn't
  // concealed by this, and is placed like a free one.
  box.concealment().anchorHidden = node && !shown;
  // Also ends here when there was no anchor and there is none now.
  if (node == box.getAnchorNode()) return;

  gfChart.update(box.getGfObjectContainer());
  // Comes before the new attachment and also without one, so a box whose new node is hidden hangs
  // on nothing until that is shown.
  box.detachFromAnchor();
  if (shown) node->in(gfChart).set(ChartNodeAttr::attach, box.getGfObjectContainer());
}

bool RyObjectContainerHandler::handleAnchoring(RyBarChart& chart, const GfNode* node, Box& box) {
  // Without a node, the box must name one to be freed from. For a summary bar, the parent that it
  // stands for is checked and named.
  const bool isPossible = node ? canBeAnchor(getTaskOf(chart, *node)) : !box.getNodeID().empty();
  if (box.isFixed() || !box.getGfObjectContainer() || !isPossible) return false;

  // A box that hides with its node has no place to keep, only its offsets.
  std::optional<Point> place;
  // Has to be read before the anchor changes.
  if (!box.concealment().anchorHidden) place = getTopLeft(box);
  box.setNodeID(node ? project_.getInterface().getMainDataIDString(getTaskOf(chart, *node))
                     : Text());
  applyAnchor(box, chart);
  // Only after applyAnchor does getAreaOrigin answer for the new anchor. With a reference point at
  // the top left, a corner at (500, 200) and a new origin at (300, 180) give offsets of (200, 20),
  // and the box doesn't move.
  if (place) box.setXYOffset(gf2Ry(box, *place));
  modifyGfObjectContainer(box, chart, BoxChange::kPosition);
  return true;
}

void RyObjectContainerHandler::handleNodeVisibility(RyBarChart& chart, bool shown,
                                                    const GfNode& node) {
  for (Box* box : getBoxesNaming(getTaskOf(chart, node))) {
    // A task can be shown by its own bar or by a summary bar. When one of them goes out of sight,
    // boxes that hang on the other must stay.
    const bool hangsElsewhere = !shown && box->getAnchorNode() != &node;
    if (box->isFixed() || hangsElsewhere) continue;
    box->concealment().anchorHidden = !shown;
    // kNodeID makes applyAnchor look for the bar again and attach the box. For hiding, the
    // visibility alone is enough, and the anchor stays.
    modifyGfObjectContainer(*box, chart, shown ? Box::kNodeID : Box::kVisible);
  }
}

void RyObjectContainerHandler::followNodeID(TextView former, TextView present) {
  for (Box& box : *this) {
    // Boxes that name no node have an empty ID, so an empty former ID would otherwise give the new
    // one to all of them.
    if (!former.empty() && box.getNodeID() == former) box.setString(Box::kNodeID, present);
    if (box.getNodeID() != present) continue;  // some may have waited for that ID
    if (RyBarChart* const chart = project_.getRyBarChart())
      modifyGfObjectContainer(box, *chart, Box::kNodeID);
  }
  // The boxes that applyAnchor has taken on are listed under the present ID by now.
  boxesByNodeID_.erase(Text(former));
}

bool RyObjectContainerHandler::isAnyFor(TextView nodeID) const {
  // Asks the boxes and not the index, so it also finds those that are fixed to a date or were
  // never applied.
  return std::ranges::any_of(*this, [&](const Box& box) { return box.getNodeID() == nodeID; });
}

void RyObjectContainerHandler::leaveAllNodes() {
  boxesByNodeID_.clear();
  // The IDs stay in the boxes; applyAnchor needs them to find the nodes and to fill the index
  // again.
  for (Box& box : *this) box.detachFromAnchor();
}

void RyObjectContainerHandler::updateAnchoredObjectContainers(RyBarChart& chart,
                                                              const GfNode& node) {
  for (Box* box : getBoxesNaming(node)) {
    BoxModification modification = BoxModification::anchoring;
    const bool hasPlace = !box->concealment().anchorHidden;
    // Keeping the place changes the offsets, and the application is told of both. A hidden box has
    // no place to keep, so it just loses its ID and its offsets stay as they are.
    if (hasPlace && handleAnchoring(chart, nullptr, *box)) {
      modification |= BoxModification::offset;
    } else {
      box->setNodeID({});
      modifyGfObjectContainer(*box, chart, Box::kNodeID);
    }
    if (ChartView* view = chart.getView()) {
      view->getEventInfoHandler()
          .getEventInfo(EventType::boxModified)
          .addObject(*box, modification);
    }
  }
}

}  // namespace app
