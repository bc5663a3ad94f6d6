/*
 * Carries out edits of the text boxes in a bar chart: moving, resizing, fixing to a date,
 * creating, deleting and taking changes back. The edits are written into slots of the box and its
 * format first, and modifyGfObjectContainer is called after that. Several boxes may share a
 * format, so placing a box with a new size first gives it a copy of its own, which can go again
 * once it has no user. copyObjectContainer has to run before an edit that pasteObjectContainer is
 * to take back.
 */
#include <algorithm>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "wrapper/boxes.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// Snapshots hold values by position in these lists, so reading and writing back must use the same
// list in the same order.
constexpr Slot kEditedBoxSlots[] = {RyObjectContainer::kXOffset, RyObjectContainer::kYOffset,
                                    RyObjectContainer::kFormatName, RyObjectContainer::kNodeID,
                                    RyObjectContainer::kFixingDate};
constexpr Slot kEditedFormatSlots[] = {RyFormat::kMinFieldWidth, RyFormat::kFieldNoOfLines,
                                       RyFormat::kFieldMaxNoOfLines};

std::vector<Text> valuesOfSlots(const RyAttribute& element, std::span<const Slot> slots) {
  std::vector<Text> values;
  for (const Slot slot : slots) values.push_back(element.getString(slot));
  return values;
}

void setValuesOfSlots(RyAttribute& element, std::span<const Slot> slots,
                      std::span<const Text> values) {
  // The number of values sets the end, so an empty snapshot of a format writes nothing.
  for (std::size_t i = 0; i < values.size(); ++i) element.setString(slots[i], values[i]);
}

// 0 beside the time scale.
uint32_t dateOfPlace(GfChart& chart, Point place) {
  const QuietErrors quiet(*chart.getClient());
  GfPointPosition point(chart);
  point.setViaWorldCoordinates(place);
  return point.tryGet(PositionAttr::seconds).value_or(0);
}

// The margins come off the width of the area: from 100 to 300 with margins of 5 on both sides, the
// field gets 190. An area narrower than its margins gives 0. The height of the area is not used;
// it is the number of lines that counts, and both line slots get the same one.
void sizeFirstField(RyFormat& format, const BoxPlacement& placement) {
  if (placement.setsWidth) {
    const int common = format.getInt(RyFormat::kAllFieldMargins);
    const int width = placement.area.right - placement.area.left -
                      format.getIntWithDefault(RyFormat::kLeftFieldMargin, 0, common) -
                      format.getIntWithDefault(RyFormat::kRightFieldMargin, 0, common);
    format.setInt(RyFormat::kMinFieldWidth, std::clamp(width, 0, kWidestBoxField));
  }
  if (placement.lines) {
    for (const Slot slot : {RyFormat::kFieldNoOfLines, RyFormat::kFieldMaxNoOfLines}) {
      format.setInt(slot, std::min(*placement.lines, kMostBoxLines));
    }
  }
}

}  // namespace

void RyObjectContainerHandler::noteChangeByUser(RyObjectContainer& box) {
  box.setModified(true);
  noteChange();
  noteInteractiveChange();
}

int RyObjectContainerHandler::countUsers(const RyFormat& format) const {
  return static_cast<int>(std::ranges::count_if(*this, [&](RyObjectContainer& box) {
    return getRyFormatForRyObjectContainer(box) == &format;
  }));
}

// Formats that were made for a box stand at the end of the list.
void RyObjectContainerHandler::deleteFormatIfUnused(RyFormat* format) {
  // Only the last format in the list can go, and only when no box uses it. The box that gave it up
  // must be deleted or have another format name before this call, or it still counts as a user.
  RyFormatHandler& formats = project_.getFormatsHighlights().boxFormats();
  if (!format || format != formats.at(formats.size() - 1) || countUsers(*format) > 0) return;
  formats.deleteElement(*format);
}

// Places

// A fixed box that is put beside the time scale keeps its date.
bool RyObjectContainerHandler::setReferencePlace(RyBarChart& chart, RyObjectContainer& box,
                                                 Point place) {
  // The result tells whether a slot really got another value. The change is noted in either case.
  const std::vector<Text> before = valuesOfSlots(box, kEditedBoxSlots);
  const Point origin = getAreaOrigin(box);
  const Point offset{place.x - origin.x, place.y - origin.y};
  if (box.isFixed()) {
    const GfChart& context = chart.getGfChart();
    const uint32_t date = dateOfPlace(chart.getGfChart(), place);
    // A fixed box takes only the vertical offset from the place, as the date stands for the
    // horizontal one.
    box.setFixing(context, {date != 0 ? date : box.getFixing(context).date, offset.y});
  } else if (offset != box.getXYOffset()) {
    box.setXYOffset(offset);
  }
  noteChangeByUser(box);
  return valuesOfSlots(box, kEditedBoxSlots) != before;
}

void RyObjectContainerHandler::moveObjectContainer(RyBarChart& chart, RyObjectContainer& box,
                                                   Point topLeft) {
  const BoxArea present = getArea(box);
  const BoxSize size{present.right - present.left, present.bottom - present.top};
  // The caller gives the top left corner, but offsets count from the reference point. For a box of
  // 80 by 20 with that point in its middle, (100, 50) becomes (140, 60).
  Point place = addOffset(topLeft, size.offsetOf(box.getReferencePoint()));
  // A box with an anchor node is not held within the reference area.
  if (area_ && !box.getAnchorNode()) {
    place = clampToReferenceArea(*area_, place, box.getReferencePoint(), size).position;
  }
  setReferencePlace(chart, box, place);
  modifyGfObjectContainer(box, chart, BoxChange::kPosition);
}

bool RyObjectContainerHandler::placeObjectContainer(RyBarChart& chart, RyObjectContainer& box,
                                                    const BoxPlacement& placement) {
  RyFormatHandler& formats = project_.getFormatsHighlights().boxFormats();
  RyFormat* format = getRyFormatForRyObjectContainer(box);
  if (!format) return false;
  // With more than one user, the new size goes into a copy, so that the other boxes keep theirs.
  if (countUsers(*format) > 1) {
    // With a number behind it the first free one is taken, however many copies were taken back.
    const Text name = formats.getElementList().makeUniqueName(format->getName() + u"_1");
    format = &formats.add(formats.cloneElementNamed(*format, name));
    box.setString(RyObjectContainer::kFormatName, name);
  }
  sizeFirstField(*format, placement);
  formats.noteChange();
  // The values for the comparison are read inside this call, after the format name was set. The
  // result therefore tells of the place alone, not of a new size or format.
  const bool moved = setReferencePlace(chart, box, placement.area.pointAt(box.getReferencePoint()));
  modifyGfObjectContainer(box, chart, kAllSlots);
  return moved;
}

// Switches between fixed and not fixed while the box stays where it is shown. It returns false and
// changes nothing for a box that is not shown, is anchored, or has no date at its place.
bool RyObjectContainerHandler::handleFixing(RyBarChart& chart, RyObjectContainer& box) {
  const std::optional<BoxArea> shown = box.getBoxRectangle();
  if (!shown || box.detectPositioning() == RyObjectContainer::Positioning::anchored) return false;
  const Point place = shown->pointAt(box.getReferencePoint());
  const int down = box.getXYOffset().y;
  if (box.isFixed()) {
    box.setString(RyObjectContainer::kFixingDate, {});
    // The horizontal offset is worked out anew from the shown place: at 340 with an area origin of
    // 100 it becomes 240.
    box.setXYOffset({place.x - getAreaOrigin(box).x, down});
  } else {
    const uint32_t date = dateOfPlace(chart.getGfChart(), place);
    if (date == 0) return false;
    box.setXYOffset({0, down});
    box.setFixing(chart.getGfChart(), {date, down});
  }
  noteChangeByUser(box);
  modifyGfObjectContainer(box, chart, RyObjectContainer::kFixingDate);
  return true;
}

BoxLimits RyObjectContainerHandler::measureContainer(RyBarChart& chart,
                                                     RyObjectContainer* box) const {
  const RyFormatHandler& formats = project_.getFormatsHighlights().boxFormats();
  const RyFormat* const own = box ? getRyFormatForRyObjectContainer(*box) : nullptr;
  // The measuring is done on a copy, so the format of the box keeps its own width and lines.
  const std::unique_ptr<RyAttribute> copy =
      own ? formats.cloneElement(*own) : formats.newElementWithDefaults({});
  auto& format = static_cast<RyFormat&>(*copy);
  format.setInt(RyFormat::kMinFieldWidth, kWidestBoxField);
  const auto sizeWithLines = [&](int lines) {
    // Without setsWidth the empty area is not read, and the widest field set above stays in force
    // for both measurements.
    sizeFirstField(format, {.area{}, .setsWidth = false, .lines = lines});
    return measureFormat(format, chart);
  };
  const BoxSize one = sizeWithLines(1);
  return {one.height, sizeWithLines(2).height, one.width};
}

// Boxes that come and go

RyObjectContainer& RyObjectContainerHandler::createObjectContainer(RyBarChart& chart,
                                                                   const BoxPlacement& placement) {
  auto& box = static_cast<RyObjectContainer&>(createNewElement(static_cast<int>(BoxType::text)));
  const RyAttribute& format = project_.getFormatsHighlights().boxFormats().createNewElement();
  // The name has to be set before placeObjectContainer, which looks the format up through it and
  // gives up when there is none.
  box.setString(RyObjectContainer::kFormatName, format.getName());
  box.createGfObjectContainer(chart.getGfChart());
  placeObjectContainer(chart, box, placement);
  return box;
}

void RyObjectContainerHandler::deleteObjectContainer(RyBarChart& chart, RyObjectContainer& box) {
  // The format is looked up while the box still exists, and tested for other users only after the
  // box is gone.
  RyFormat* const format = getRyFormatForRyObjectContainer(box);
  chart.getGfChart().update(box.getGfObjectContainer());
  deleteElement(box);
  deleteFormatIfUnused(format);
}

// Taking changes back

BoxSnapshot RyObjectContainerHandler::copyObjectContainer(RyObjectContainer& box) const {
  const RyFormat* const format = getRyFormatForRyObjectContainer(box);
  return {valuesOfSlots(box, kEditedBoxSlots),
          format ? valuesOfSlots(*format, kEditedFormatSlots) : std::vector<Text>(), box.texts()};
}

void RyObjectContainerHandler::pasteObjectContainer(RyBarChart& chart, RyObjectContainer& box,
                                                    const BoxSnapshot& snapshot) {
  // Has to be read before the slots are set, because the format name is one of them.
  RyFormat* const present = getRyFormatForRyObjectContainer(box);
  setValuesOfSlots(box, kEditedBoxSlots, snapshot.boxValues);
  for (const RyCachingAttribute::Entry& entry : snapshot.texts.entries()) {
    box.texts().setText(entry.key, snapshot.texts.getText(entry.key));
  }
  // Another format here means that the edit had given the box a copy. The former format was left
  // as it was, so only the copy has to go. If the format is the same, the edit changed it directly
  // and its own slots are put back.
  if (getRyFormatForRyObjectContainer(box) != present) {
    deleteFormatIfUnused(present);
  } else if (present) {
    setValuesOfSlots(*present, kEditedFormatSlots, snapshot.formatValues);
  }
  modifyGfObjectContainer(box, chart, kAllSlots);
}

}  // namespace app
