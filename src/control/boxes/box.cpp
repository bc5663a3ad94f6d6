/*
 * Implements the boxes of the chart: their properties, their field texts and their place in the
 * picture. Changes made through kOfBox and kBoxLook reach the box handler by showBoxChange, and
 * moveBox reports a new offset the same way. Calls that need the box's place have the chart laid
 * out first by viewShowing and give an empty or false result for a box that isn't in it. Picture
 * coordinates, view pixels and diagram points are separate systems: placeInPicture converts
 * towards the picture, SetXYOffsetByTopLeftPixel back from it.
 */
#include "gantt/box.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "control/appearance/formats.h"
#include "control/base/marking.h"
#include "control/base/picture.h"
#include "control/data/record_binding.h"
#include "control/gantt/session.h"
#include "wrapper/nodes.h"

namespace gantt {

using namespace detail;

namespace {

using Box = RyObjectContainer;

Box& boxOf(ElementBinding& binding) { return binding.as<Box>(); }

RyObjectContainerHandler& boxesOf(Binding& binding) {
  return binding.project().getObjectContainerHandler();
}

// A slot number means a slot of the box only if the place is the box's own. For a change in a
// highlight, BoxChange::kHighlight is passed instead, whichever slot was changed there.
void showBoxChange(ElementBinding& box, Place changed) {
  const int change = changed.highlight == Place::kOwn ? changed.slot : BoxChange::kHighlight;
  boxesOf(box).modifyGfObjectContainer(boxOf(box), box.chart(), change);
}

constexpr Slots kOfBox{showBoxChange};
constexpr Look kBoxLook{showBoxChange};

constexpr auto pointOfBox(Slot slot) { return kOfBox.symbol(slot, Symbol::asEmpty); }

// There is no flag for this: a box is marked as long as its marked field name isn't empty. Marking
// stores the name of field 0, and unmarking stores an empty text.
constexpr Property kBoxMarked{Accessors<ElementBinding, bool>{
    [](ElementBinding& box) { return !boxOf(box).getMarkedFieldName().empty(); },
    [](ElementBinding& box, bool marked) {
      markForAll(box.control(), boxOf(box).getName(),
                 [&] { boxOf(box).markFormatField(marked ? getFieldNameByIndex(0) : Text()); });
    }}};

// A date holds over a node.
constexpr Property kBoxNodeId{
    Accessors<ElementBinding, std::string>{
        [](ElementBinding& box) { return toUtf8(boxOf(box).getNodeID()); },
        [](ElementBinding& box, std::string id) {
          // For a fixed box the new id is dropped without a refusal, so reading NodeID afterwards
          // still gives the old one.
          if (!boxOf(box).isFixed()) boxOf(box).setNodeID(fromUtf8(id));
        }},
    Unchecked{}, kOfBox.shown(Box::kNodeID)};

// The number of fields is asked for at each call, as it belongs to the format and not to the box.
// With no fields the last index is -1, and every index is refused.
void checkBoxField(ElementBinding& box, int index) {
  checkIndex(index, 0, boxesOf(box).getNoOfFormatFields(boxOf(box)) - 1);
}

void moveBox(ElementBinding& box, Point offset) {
  // Setting the offset that the box already has causes no change notice.
  if (offset == boxOf(box).getXYOffset()) return;
  boxOf(box).setXYOffset(offset);
  // kXOffset stands for both coordinates, so a move in y alone is reported with it too.
  showBoxChange(box, {Box::kXOffset});
}

// Lays the chart out as its next picture will show it, which also puts the box in its place. Null
// for a box that isn't in the chart.
RyBarView* viewShowing(ElementBinding& box) {
  // Loading has to end before the layout, or the layout would be made in the middle of it.
  // getPictureSize is called for the layout that it causes; its result isn't needed.
  box.control().endLoading();
  box.control().view().getPictureSize();
  return boxOf(box).getGfObjectContainer() ? &box.control().view() : nullptr;
}

std::optional<PictureArea> placeInPicture(ElementBinding& box) {
  RyBarView* const view = viewShowing(box);
  if (!view) return {};
  const BoxArea area = boxesOf(box).getArea(boxOf(box));
  // The two corners are converted one by one. If either has no pixel, the box has no place to
  // report.
  const std::optional<Point> from = pixelOfDiagramPoint(*view, {area.left, area.top});
  const std::optional<Point> to = pixelOfDiagramPoint(*view, {area.right, area.bottom});
  if (!from || !to) return {};
  // The area is at least one pixel wide and high. If both corners fall on x = 40, the difference
  // is 0 and the width becomes 1.
  return PictureMap::of(*view).inPicture(
      PixelArea{from->x, from->y, std::max(to->x - from->x, 1), std::max(to->y - from->y, 1)});
}

}  // namespace

YcBoxCollection YcGantt::BoxCollection() const {
  return handleFor<YcBoxCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<ElementList>(control, control.project().getObjectContainerHandler());
  }));
}

GANTT_ELEMENTS(YcBoxCollection, YcBox, Box)
GANTT_ADMIN(YcBoxCollection)
GANTT_ADD_AND_COPY(YcBoxCollection, YcBox)
GANTT_ADD_BY_SPECIFICATION(YcBoxCollection, YcBox)
GANTT_REMOVE(YcBoxCollection)
GANTT_UPDATE(YcBoxCollection)

GANTT_NAME(YcBox)
GANTT_SPECIFICATION(YcBox)
GANTT_LINE(YcBox, kBoxLook)
GANTT_PROPERTY(YcBox, Visible, bool, kOfBox.yesNo(Box::kVisible))
GANTT_PROPERTY(YcBox, FormatName, std::string,
               kOfBox.reference(Box::kFormatName, ElementType::boxFormat))
GANTT_PROPERTY(YcBox, Priority, int, kOfBox.number(Box::kDrawingPriority))
GANTT_PROPERTY(YcBox, Marked, bool, kBoxMarked)
GANTT_PROPERTY(YcBox, Origin, YcBoxOrigin, pointOfBox(Box::kOrigin))
GANTT_PROPERTY(YcBox, ReferencePoint, YcBoxReferencePoint, pointOfBox(Box::kRefPoint))
GANTT_PROPERTY(YcBox, NodeID, std::string, kBoxNodeId)
GANTT_PROPERTY(YcBox, AnchoringLineVisible, bool, kOfBox.yesNo(Box::kAnchoringLineVisible))

std::string YcBox::FieldText(int index) const {
  return toUtf8(readElement(*this, Text(), [&](ElementBinding& box) {
    checkBoxField(box, index);
    return boxOf(box).texts().getText(getFieldNameByIndex(index));
  }));
}

void YcBox::SetFieldText(int index, const std::string& text) const {
  call(*this, [&](ElementBinding& box) {
    checkBoxField(box, index);
    boxesOf(box).setFieldText(boxOf(box), index, fromUtf8(text));
  });
}

std::optional<YcPoint> YcBox::GetXYOffset() const {
  return readElement(*this, std::optional<YcPoint>(), [](ElementBinding& box) {
    const Point offset = boxOf(box).getXYOffset();
    return std::optional(YcPoint{offset.x, offset.y});
  });
}

bool YcBox::SetXYOffset(int x, int y) const {
  call(*this, [&](ElementBinding& box) { moveBox(box, {x, y}); });
  // True also when the offset was the same already and moveBox did nothing.
  return true;
}

std::optional<YcBoxExtent> YcBox::GetActualExtent() const {
  return call(*this, [](ElementBinding& box) -> std::optional<YcBoxExtent> {
    // This doesn't go through viewShowing, unlike the calls that ask for a place. Whether there is
    // a size is for measureBox to say.
    const std::optional<BoxSize> size = boxesOf(box).measureBox(boxOf(box), box.chart());
    if (!size) return {};
    return YcBoxExtent{size->width, size->height};
  });
}

bool YcBox::AnchorToNode(const YcNode& node) const {
  return call(*this, [&](ElementBinding& box) {
    if (!viewShowing(box)) return false;
    // No node is a request of its own and is passed on as a null anchor. It differs from a node
    // that is given but has no record or nothing drawn in the chart, which leads to false below.
    if (isNone(node)) return boxesOf(box).handleAnchoring(box.chart(), nullptr, boxOf(box));
    const auto record = argumentOf<RecordBinding>(node, box.control());
    const GfNode* const anchor = record ? record->object().getGfNode() : nullptr;
    // The test of anchor keeps a node that isn't drawn from reaching handleAnchoring as null,
    // where it would look like the request without a node.
    return anchor && boxesOf(box).handleAnchoring(box.chart(), anchor, boxOf(box));
  });
}

std::optional<YcPoint> YcBox::GetTopLeftPixel() const {
  return call(*this, [](ElementBinding& box) -> std::optional<YcPoint> {
    const std::optional<PictureArea> place = placeInPicture(box);
    return place ? std::optional(YcPoint{place->x, place->y}) : std::nullopt;
  });
}

bool YcBox::SetXYOffsetByTopLeftPixel(int x, int y) const {
  return call(*this, [&](ElementBinding& box) {
    std::optional<PictureArea> place = placeInPicture(box);
    if (!place) return false;
    // Only the corner is replaced. The size stays, because inView converts a whole area.
    place->x = x, place->y = y;
    // The way of placeInPicture in reverse: from the picture to view pixels, then to a diagram
    // point, and by gf2Ry to the offset that the box stores.
    const auto [left, top, width, height] = pictureOf(box.control()).inView(*place);
    const std::optional<Point> topLeft = diagramPointAt(box.control().view(), {left, top});
    moveBox(box, boxesOf(box).gf2Ry(boxOf(box), *topLeft));
    return true;
  });
}

std::optional<YcBoxFieldHit> YcBox::IdentifyFormatField(int x, int y) const {
  return call(*this, [&](ElementBinding& box) -> std::optional<YcBoxFieldHit> {
    RyBarView* const view = viewShowing(box);
    // The point is given in picture coordinates and has to be converted to those of the view
    // before the field is looked up.
    const std::optional<int> field =
        view ? identifyBoxField(*view, boxOf(box),
                                pictureOf(box.control()).inView(PicturePoint{x, y}))
             : std::nullopt;
    RyFormat* const format = boxesOf(box).getRyFormatForRyObjectContainer(boxOf(box));
    // A hit names the format together with the field, so a field without a format counts as no
    // hit.
    if (!field || !format) return {};
    return YcBoxFieldHit{boxFormatHandle(box.control(), *format), *field};
  });
}

}  // namespace gantt
