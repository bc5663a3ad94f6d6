/*
 * Passes most queries and changes of a chart node on to its area object in compound_, and adds
 * repainting, remeasuring of bands and the list of ports. A node may be shown in bands or in a
 * container, and most geometry answers prefer the container when there is one. Lasting format
 * changes go through setFormat, then replaceFormat, then followFormat. Except for a few queries
 * that test it, compound_ is used without a check, so it must be set first.
 */
#include "engine/graph/chart_node.h"

#include <algorithm>

#include "canvas/painter.h"
#include "engine/core/chart/chart.h"
#include "engine/core/copy_map.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "engine/formats/format_system.h"
#include "engine/graph/stored_list.h"
#include "engine/links/port.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {

YcChartNode::YcChartNode(YcChart* chart)
    : KlFreeObject(chart ? chart->getSystem() : nullptr), chart_(chart) {}

// The chart is stored as a link because the node does not hold it. A loaded node that finds no
// chart is reported to the archive instead of being accepted silently.
void YcChartNode::fields(Fields& f) {
  KlFreeObject::fields(f);
  f.link(chart_);
  if (f.loading() && !chart_) f.archive().missingObject();
}

YcStructNode::YcStructNode(YcChart* chart) : YcChartNode(chart) {}

// Done in the destructor body, while compound_ still exists and virtual calls still reach this
// class. A port is reference counted and may outlive the node, so each one has to drop its pointer
// back.
YcStructNode::~YcStructNode() noexcept {
  leaveFormat();
  for (const Ref<YcPort>& port : ports_) port->forgetNode();
}

void YcStructNode::setCompoundObject(YcAreaObject* object) { compound_ = object; }

// Places

bool YcStructNode::isPlaced() const { return compound_ && compound_->isPlaced(); }
YcBand* YcStructNode::getRow() const { return compound_ ? compound_->getRow() : nullptr; }
YcBand* YcStructNode::getColumn() const { return compound_ ? compound_->getColumn() : nullptr; }

void YcStructNode::getPosition(YcPosition& position) const {
  // Without a container the cell decides, and either band may be null for an unplaced node. A
  // container from x 100 to 300 and y 0 to 50 gives the centre (200, 25), which a point position
  // takes directly and other positions have converted through the raster.
  if (!container_) return position.setPositionViaBands({getRow(), getColumn()});
  const RectWd box = container_->getBoundingBox();
  const PointWd center{along(box, Axis::x).middle(), along(box, Axis::y).middle()};
  if (auto* const point = dynamic_cast<YcPointPosition*>(&position)) {
    point->setWorldPoint(center);
  } else {
    position.setPositionViaWd(chart_->getRaster(), center);
  }
}

int YcStructNode::compare(const KlObject* object) const {
  const auto* const other = dynamic_cast<const YcStructNode*>(object);
  // The cast also turns a null argument into null, so that ends here too.
  if (!other) fail(Result::unknownMode, this, "YcStructNode::compare: node == KL_NIL");
  return isPlaced() && other->isPlaced() ? getColumn()->compare(other->getColumn()) : 0;
}

RectWd YcStructNode::getBoundingBox() const {
  return container_ ? container_->getBoundingBox() : compound_->getBoundingBox();
}

RectWd YcStructNode::getInnerBox() const {
  if (!container_) return compound_->getInnerRect();
  const RectWd box = container_->getBoundingBox();
  return getFormat() ? narrowed(box, getFormat()->getMargins()) : box;
}

int YcStructNode::getFieldRect(std::u16string_view fieldName, RectWd& rect) const {
  // In a container the whole box is the answer for whatever field name is asked, and the name is
  // not looked up.
  if (container_) {
    rect = container_->getBoundingBox();
    return Result::ok;
  }
  if (!isPlaced()) return Result::nodeNotPlaced;
  if (!getFormat()) return Result::ok;
  const YcFmtField* const field = getFormat()->getField(fieldName);
  if (!field) return Result::unknownField;
  // fitFormat() is virtual and runs before getRect(), so a derived node can lay out the format
  // before the field is measured from the returned origin.
  rect = field->getRect(fitFormat());
  return Result::ok;
}

// The base version does no layout of its own; the origin is simply the x1, y1 corner of the box.
PointWd YcStructNode::fitFormat() const {
  const RectWd box = getBoundingBox();
  return {box.x1, box.y1};
}

// Marking

MarkType YcStructNode::getMarkType() const { return compound_->getMarkType(); }

int YcStructNode::setMarkType(MarkType type) {
  // Compares with the own type, not the effective one, so byFormat can still be replaced by an
  // explicit type that looks the same at the moment.
  if (type == compound_->getOwnMarkType()) return Result::ok;
  const int result = compound_->setMarkType(type);
  if (container_) chart_->invalidateMarkOf(*container_);
  if (isShown()) chart_->invalidateMarkOf(*compound_);
  return result;
}

BandMarking YcStructNode::getBandMarking() const {
  return compound_ ? compound_->getBandMarking() : BandMarking::none;
}

bool YcStructNode::isSuppressed() const { return compound_->isSuppressed(); }

// Invalidated before and after, because the area taken may differ once the bands have been
// remeasured. Bar charts skip the remeasuring.
void YcStructNode::setSuppressed(bool suppressed) {
  invalidate();
  compound_->setSuppressed(suppressed);
  if (!chart_->isBarChart()) remeasureBands();
  invalidate();
}

// Both bands are remeasured first, then the layout is recalculated once. While the layout is
// suspended nothing happens here.
void YcStructNode::remeasureBands() {
  if (!isPlaced() || chart_->isLayoutSuspended()) return;
  YcRaster& raster = chart_->getRaster();
  raster.remeasureBand(getRow());
  raster.remeasureBand(getColumn());
  raster.recalcLayout(Axis::column);
}

void YcStructNode::invalidate() {
  if (container_) chart_->invalidateGraphObject(container_);
  if (isShown()) chart_->invalidateGraphObject(compound_.get());
}

// Ports

YcPort* YcStructNode::getPortByCode(PortCode code) const {
  const auto found = std::ranges::find(ports_, code, [](auto& port) { return port->getCode(); });
  return found == ports_.end() ? nullptr : found->get();
}

// An existing port is found by its code alone; kind, axis and layer of the request matter only
// when a new one is made. `created`, if given, is written on each path: with no match and create
// == false the answer is null and `created` is false.
YcPort* YcStructNode::getPort(const PortRequest& request, bool* created) {
  YcPort* const found = getPortByCode(request.code);
  const bool create = !found && request.create;
  if (created) *created = create;
  if (!create) return found;
  // addPort() appends, and the next line relies on that to answer the new port.
  addPort(*YcPort::create(*this, request));
  return ports_.back().get();
}

void YcStructNode::addPort(YcPort& port) { ports_.push_back(&port); }

bool YcStructNode::removePort(YcPort& port) {
  // This reference keeps the port alive after ports_ has let go of it; otherwise forgetNode()
  // could run on a destroyed object.
  const Ref<YcPort> leaving(&port);
  if (!ports_.remove(leaving)) return false;
  port.forgetNode();
  return true;
}

// The format gives offsets from the box corner, so a format is required. With the corner at (100,
// 200) and an offset of (40, 15) the port lies at (140, 215).
PointWd YcStructNode::getPortPoint(const YcPort& port) const {
  const RectWd box = getBoundingBox();
  const PointWd offset = getFormat()->getPortOffset(port.getCode());
  return {box.x1 + offset.x, box.y1 + offset.y};
}

// Data, format and highlights

YcDataContainer* YcStructNode::getDC(int index) const { return compound_->getDCAtIndex(index); }
const DataRecord& YcStructNode::getDCArray() const { return compound_->getDC(); }

// The record must be in place before followFormat(), since shownRecord() reads it back from the
// compound object. The old measurements belong to the old data and are dropped.
void YcStructNode::setDCArray(const DataRecord& data) {
  compound_->setDC(data);
  compound_->resetGeometry();
  followFormat();
}

YcFormat* YcStructNode::getFormat() const { return compound_->getFormat(); }
YcFormat* YcStructNode::currentFormat() const { return compound_->getOwnFormat(); }
YcGraphObject* YcStructNode::drawnObject() const { return compound_.get(); }

// Field data survive only a passing change of a placed node. takeInstance() calls replaceFormat()
// directly, so it keeps them too and does not go through followFormat().
void YcStructNode::setFormat(YcFormat* format, bool passing) {
  replaceFormat(format, passing && isPlaced());
  if (!passing) followFormat();
}

// The first invalidate() covers the area under the old format, the second the area after geometry
// and bands have been measured anew.
void YcStructNode::replaceFormat(YcFormat* format, bool keepFieldData) {
  invalidate();
  compound_->setFormat(format, keepFieldData);
  compound_->resetGeometry();
  remeasureBands();
  invalidate();
}

YcHilite* YcStructNode::getHilite() const { return compound_->getHilite(); }
void YcStructNode::addHilite(YcHilite* hilite) { compound_->addHilite(hilite); }
void YcStructNode::removeHilite(YcHilite* hilite) { compound_->removeHilite(hilite); }

void YcStructNode::copyAttributesTo(YcStructNode& target, const CopyMap* copies) const {
  if (&target == this) return;
  YcAreaObject& to = *target.compound_;
  to.setMarkType(compound_->getOwnMarkType());
  to.setVisibility(compound_->getVisibility());
  to.setSuppressed(compound_->isSuppressed());
  to.setBandMarking(compound_->getBandMarking());

  YcHilite* const hilite = compound_->getOwnHilite();
  // Within one chart the highlight and the shared format can be used by both nodes. A source
  // without a format of its own leaves the target's format as it is.
  if (target.chart_ == chart_) {
    to.setHilite(hilite);
    if (YcFormat* const format = currentFormat()) target.setFormat(format->getSharedFormat());
    return;
  }
  // Highlights of another chart cannot be shared, so the target's is rebuilt: one made of A and B
  // becomes copyOf(A) and copyOf(B), added in that order. Without `copies` the target ends up with
  // none.
  to.setHilite(nullptr);
  if (hilite && copies) {
    for (const YcHilite* part : hilite->getComponents()) to.addHilite(copies->copyOf(part));
  }
  copyFormatTo(target, copies);
}

// For another chart. Unlike the case of one chart, a source without its own format, or a missing
// map, clears the target's format.
void YcStructNode::copyFormatTo(YcStructNode& target, const CopyMap* copies) const {
  YcFormat* const own = currentFormat();
  YcFormat* const format = own && copies ? copies->copyOf(own->getSharedFormat()) : nullptr;
  target.setFormat(format);
  if (!format) return;
  // Field data come after setFormat(), which was called without `passing` and so does not keep
  // them. Marks are copied only for fields that the new format has, and the last invalidate() is
  // for these direct changes.
  target.compound_->copyActiveFieldFrom(*compound_);
  target.compound_->copyFieldColorsFrom(*compound_);
  for (const auto& [field, type] : compound_->getFieldMarks()) {
    if (format->getField(field)) target.compound_->setFieldMarkType(type, field);
  }
  target.invalidate();
}

// Identification

HotRegion YcStructNode::identifyHotRegion(PointWd point) const {
  const RectWd box = getBoundingBox();
  // The negative widening shrinks the box, so a point right on its border answers none. Within it,
  // the point is made relative to the corner before the format is asked.
  if (!getFormat() || !contains(widened(box, -1), point)) return HotRegion::none;
  const std::optional<int> code =
      getFormat()->getHotRegionCode(YcFormatSystem::of(chart_->getSystem()).defaultActivationSchema,
                                    {point.x - box.x1, point.y - box.y1});
  return static_cast<HotRegion>(code.value_or(0));
}

KlObject* YcStructNode::identifyField(KlPainter& painter, const RectWd& rect, KlString& name) {
  // Cleared first, so that an early return leaves no name from a previous call.
  name.clear();
  if (!getFormat() || !overlaps(getBoundingBox(), rect)) return nullptr;
  return compound_->identifyFieldOf(*getFormat(), fitFormat(), painter, rect, name);
}

// In a container

void YcStructNode::drawYourself(KlObject* view, KlObject*, KlPainter& painter, PointWd corner,
                                SizeWd size) {
  // A chart view gets the full rectangle; for another view just the format is drawn at the corner,
  // and `size` is not used.
  if (auto* const chartView = dynamic_cast<YcView*>(view)) {
    compound_->drawIn(*chartView,
                      {corner.x, corner.y, corner.x + size.width, corner.y + size.height});
  } else {
    compound_->drawFormat(painter, corner);
  }
}

SizeWd YcStructNode::adjustExtent(KlObject*, KlObject*, int mode, SizeWd size) {
  const YcFormat* const format = getFormat();
  if (!format) return size;
  return takeExtent(ExtentRule{mode}, size, {format->getTotalWidth(), format->getTotalHeight()});
}

KlObject* YcStructNode::getContentObject() { return getFormat(); }
KlObject* YcStructNode::getBandObject() { return compound_.get(); }

void YcStructNode::fields(Fields& f) {
  YcChartNode::fields(f);
  // The order of these calls is the order in the archive, so it must stay as it is. When loading,
  // the node registers itself for reorganize(), which joins the format in a later step.
  f.i32(structureFlag_).required(compound_);
  storedList<KlOrdCltn>(f, ports_);
  f.since(8, 8, 1997).link(container_);
  if (f.loading()) f.archive().addToReorganize(this, 1);
}

void YcStructNode::reorganize() { joinFormat(); }

}  // namespace engine
