/*
 * Serves the attributes of boxes. Rows work either on the box or on its band object: prepareBox
 * keeps the box in call.context and, for a row marked kOfBody, puts the band object in the place
 * of call.object. After the row, repaintBox invalidates the box if the row asks for it. Colors and
 * line types are set in a highlight of the band object, through the rows of kHighlightAttributes.
 * Walks keep their place between calls, so the call for the first item has to come before those
 * for the next.
 */
#include "api/objects/boxes/box_attributes.h"

#include "api/commands/object_kind.h"
#include "api/objects/appearance/highlights.h"
#include "engine/core/chart/blinking.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/frame.h"
#include "engine/raster/rect.h"
#include "engine/scales/date_text.h"

namespace api {
namespace {

enum BoxNeeds {
  // Without a chart prepareBox refuses the row, so its setter may use getChart() unchecked.
  kInChart = 1,
  kOfBody = 2,  // the row is about its band object
};
enum BoxEffect { kRepaintBox = 1 };

// Highlights

// The topmost one that stays. The default highlight is never changed.
YcHilite& hiliteToChange(YcBandObj& body) {
  // The search runs from the last component back. Of default, A and the blink highlight, in that
  // order, it skips the blink one and returns A. With the default alone, a new highlight is added
  // to the body.
  const std::span<YcHilite* const> all = body.getHilite()->getComponents();
  for (auto hilite = all.rbegin(); hilite != all.rend(); ++hilite) {
    if (!(*hilite)->isDefault() && *hilite != body.getBlinkHilite()) return **hilite;
  }
  const auto own = make<YcHilite>(body.getSystem());
  body.addHilite(own.get());
  // The reference stays valid only if the body holds the highlight by now, as the local Ref ends
  // with this function.
  return *own;
}

// These attributes are those of a highlight, with their checks.
template <const auto& name>
int setOwnLook(YcBandObj& body, Call& call) {
  // Going through access() runs the hooks of the highlight as well, which convert colors, update
  // the combinations and repaint its chart. The result goes back to the caller, so a value that a
  // highlight refuses is refused for the box too.
  return kHighlightAttributes.access(hiliteToChange(body),
                                     Call::toSet(call.system, name, call.value));
}

YcHilite* nextHilite(YcBox& box) {
  const YcBandObj& body = box.bandObject();
  const std::span<YcHilite* const> all = body.getHilite()->getComponents();
  while (box.hilitesWalked < all.size()) {
    // The place moves on before the test, so a skipped highlight is not looked at again. With
    // default, A and blink, the first call returns A and leaves the place at 2; the next one skips
    // blink, leaves 3 and returns null.
    YcHilite* const hilite = all[box.hilitesWalked++];
    if (hilite != body.getBlinkHilite() && !hilite->isDefault()) return hilite;
  }
  return nullptr;
}

YcHilite* firstHilite(YcBox& box) {
  box.hilitesWalked = 0;
  return nextHilite(box);
}

void setBlinkHilite(YcBox& box, YcHilite* hilite) {
  YcChart& chart = *box.getChart();
  YcBandObj& body = box.bandObject();
  body.setBlinkHilite(hilite);
  if (!hilite) return chart.removeBlinkingObject(body);
  // If the chart is in its lit phase, the box is lit at once and so joins in step with the objects
  // already blinking.
  if (chart.blinking().isLit()) body.blinkOn();
  chart.addBlinkingObject(body);
}

// Place

int placeAt(YcBox& box, YcPosition* position) {
  // No position takes the box out of the raster and counts as success.
  if (!position) return box.removeFromRaster(), Result::ok;
  if (position->getChart() != box.getChart()) return Result::foreignObject;
  const Crossing cell = position->getRasterPosition(box.getChart()->getRaster());
  return box.placeInBands(cell.row, cell.column);
}

int extendTo(YcBox& box, YcPosition& position) {
  if (position.getChart() != box.getChart()) return Result::foreignObject;
  const Crossing cell = position.getRasterPosition(box.getChart()->getRaster());
  return box.extendToBand(cell.row, cell.column);
}

template <auto get>
int fillPosition(YcBox& box, YcPosition& position) {
  // Checked first, so that the caller's position stays as it was when the box has none to give.
  if (!box.isPlaced()) return Result::boxNotPlaced;
  (box.*get)(position);
  return Result::ok;
}

int fillFieldRect(YcBox& box, YcRect& rect, std::u16string_view field) {
  // Works on a copy, so the caller's rectangle changes only on success.
  RectWd found = rect.getRect();
  const int result = box.getFieldRect(found, field);
  if (result == Result::ok) rect.setRect(found);
  return result;
}

// Boxes lie between the other kinds of objects of the same priority.
constexpr int kRelativeBoxPriority = 5;

void setBoxPriority(YcBox& box, int priority) {
  // Priority 3 is stored as 35 and -2 as -15. 0 stays 0, and (0 - 5) / 10 reads it back as 0
  // because integer division cuts towards zero. The row limits the priority to 1000 either way, so
  // the largest stored value is 10005, which fits into 16 bits.
  box.setPriority(static_cast<int16_t>(priority == 0 ? 0 : 10 * priority + kRelativeBoxPriority));
}

int getBoxPriority(YcBox& box) {
  return (box.bandObject().getDrawingPriority() - kRelativeBoxPriority) / 10;
}

void setBoxVisible(YcBox& box, bool visible) {
  const Visibility visibility = visible ? Visibility::shown : Visibility::hidden;
  box.bandObject().setVisibility(visibility);
  // Only a frame of kind cluster is shown and hidden with its box; a frame of another kind keeps
  // its own visibility.
  YcFrame* const frame = box.getClusterFrame();
  if (frame && frame->getKind() == FrameKind::cluster) frame->setVisibility(visibility);
}

// The noted states only set the flag, while the plain ones also expand or collapse the box.
// Reading knows nothing but the flag, so notedCollapsed reads as collapsed.
void setGroupState(YcBox& box, GroupState state) {
  if (state == GroupState::expanded) box.expand();
  if (state == GroupState::collapsed) box.collapse();
  box.collapsed = state == GroupState::collapsed || state == GroupState::notedCollapsed;
}

// Fields

template <auto mark>
void markBoxField(YcBox& box, MarkType type, std::u16string_view field) {
  (box.bandObject().*mark)(type, field);
  // One mark is remembered for the box, not one for each field. When editing ends, editField sets
  // this last mark again, whichever field it was given for.
  box.fieldMarkBeforeEditing = type;
}

MarkType getBoxFieldMark(YcBandObj& body, std::u16string_view field) {
  return body.getFieldMarkType(field);
}

void editField(YcBox& box, bool editing, std::u16string_view field) {
  box.bandObject().setActiveField(editing ? MarkType::editing : box.fieldMarkBeforeEditing, field);
}

void setEditValue(YcBox& box, int64_t value) {
  box.bandObject().setEditValue(value);
  // The chart gets the value as well; for a box without a chart, only the band object has it.
  if (YcChart* const chart = box.getChart()) chart->editValue = value;
}

void setBoxFieldColor(YcBandObj& body, int32_t color, std::u16string_view field) {
  // 0 is not set as a color but removes the entry of the field.
  color != 0 ? body.setFieldColor(color, field) : body.removeFieldColor(field);
}

template <auto step>
void walkBoxFieldColors(YcBandObj& body, Call& call) {
  const YcAreaObject::NamedColor found = (body.*step)();
  // An empty field name ends the walk, and then no color is answered.
  call.answerText(found.field);
  if (!found.field.empty()) call.answer(found.color);
}

void setFormatOfBox(YcBox& box, YcFormat* format) {
  // Null stands for the default box format of the chart system.
  box.setBoxFormat(format ? format : &YcChartSystem::of(box.getSystem()).getDefaultBoxFormat());
}

void setTitleDateFormat(YcLayoutRankBorderBox& box, std::u16string_view text) {
  // The new format is held here only by a temporary Ref that lasts until the call returns, so the
  // box must take its own share of it. An empty text clears the format.
  box.setTitleDateFormat(
      text.empty() ? nullptr : make<YcDateFormat>(box.getSystem(), text, box.getChart()).get());
}

constexpr Attribute ofBody(Attribute row) { return row.on(kOfBody); }
constexpr Attribute lookOfBody(Attribute row) { return row.on(kOfBody).then(kRepaintBox); }

// The rows visible and visibleUnpainted share a setter and differ only in the repaint. The value
// of rankBorderMode belongs to the chart and is merely reached through the box, which is why the
// row needs kInChart.
constexpr AttributeRows kBoxRows = attributes({
    value(
        BoxAttr::dataContainer,
        [](YcBox& box, YcDataContainer* data) { box.setDataContainer(data, box.dcIndex); },
        [](YcBox& box) { return box.bandObject().getDCAtIndex(box.dcIndex); }),
    value<&YcBox::dcIndex>(BoxAttr::dataContainerIndex),
    sets<setFormatOfBox>(BoxAttr::format),
    gets(BoxAttr::format,
         [](YcBox& box) { return box.getFormat() ? box.getFormat()->getSharedFormat() : nullptr; }),

    lookOfBody(sets<setOwnLook<HighlightAttr::separatorColor>>(BoxAttr::separatorColor)),
    lookOfBody(sets<setOwnLook<HighlightAttr::fillColor>>(BoxAttr::fillColor)),
    lookOfBody(sets<setOwnLook<HighlightAttr::lineColor>>(BoxAttr::lineColor)),
    lookOfBody(sets<setOwnLook<HighlightAttr::lineType>>(BoxAttr::lineType)),
    ofBody(gets(
        BoxAttr::separatorColor,
        [](YcBandObj& body) { return body.getHilite()->withDefaults().separator.color.index; })),
    ofBody(gets(BoxAttr::fillColor,
                [](YcBandObj& body) { return body.getHilite()->getFillColor(0); })),
    ofBody(
        gets(BoxAttr::lineColor, [](YcBandObj& body) { return body.getHilite()->getLineColor(); })),
    ofBody(
        gets(BoxAttr::lineType, [](YcBandObj& body) { return body.getHilite()->getLineType(); })),

    lookOfBody(
        sets(BoxAttr::addHilite, [](YcBandObj& body, YcHilite& one) { body.addHilite(&one); })),
    lookOfBody(sets(BoxAttr::removeHilite,
                    [](YcBandObj& body, YcHilite& one) { body.removeHilite(&one); })),
    lookOfBody(sets<&YcBandObj::setHilite>(BoxAttr::replaceHilites)),
    ofBody(gets<&YcBandObj::getOwnHilite>(BoxAttr::hilite)),
    gets<firstHilite>(BoxAttr::firstHilite),
    gets<nextHilite>(BoxAttr::nextHilite),
    sets<setBlinkHilite>(BoxAttr::blinkHilite).on(kInChart).then(kRepaintBox),
    ofBody(gets<&YcBandObj::getBlinkHilite>(BoxAttr::blinkHilite).noneIs(Result::noHighlight)),
    lookOfBody(value<&YcBandObj::setBackgroundGraphic, &YcBandObj::getBackgroundGraphic>(
        BoxAttr::backgroundGraphic)),

    sets<placeAt>(BoxAttr::placeAt).on(kInChart),
    sets<extendTo>(BoxAttr::extendTo).on(kInChart),
    gets<fillPosition<&YcBox::getPositionFirst>>(BoxAttr::firstPosition),
    gets<fillPosition<&YcBox::getPositionLast>>(BoxAttr::lastPosition),
    gets<&YcBox::isPlaced>(BoxAttr::isPlaced),
    gets<&YcBox::getClusterFrame>(BoxAttr::frame),
    gets<&YcBox::getMode>(BoxAttr::mode),
    sets<setBoxVisible>(BoxAttr::visible).onOff().then(kRepaintBox),
    sets<setBoxVisible>(BoxAttr::visibleUnpainted).onOff(),
    ofBody(gets(BoxAttr::visible,
                [](YcBandObj& body) { return body.getVisibility() == Visibility::shown; })),
    value<setBoxPriority, getBoxPriority>(BoxAttr::priority).in<-1000, 1000>().then(kRepaintBox),

    lookOfBody(value<&YcBandObj::setMarkType, &YcBandObj::getMarkType>(BoxAttr::markType)),
    ofBody(value<&YcBandObj::setBandMarking, &YcBandObj::getBandMarking>(BoxAttr::bandMarking)),
    sets<markBoxField<&YcBandObj::setActiveField>>(BoxAttr::activeField).then(kRepaintBox),
    sets<markBoxField<&YcBandObj::setFieldMarkType>>(BoxAttr::fieldMarkType).then(kRepaintBox),
    ofBody(gets<getBoxFieldMark>(BoxAttr::activeField)),
    ofBody(gets<getBoxFieldMark>(BoxAttr::fieldMarkType)),
    sets<editField>(BoxAttr::editField).then(kRepaintBox),
    sets<setEditValue>(BoxAttr::editValue),

    lookOfBody(value<setBoxFieldColor, &YcBandObj::getFieldColor>(BoxAttr::fieldColor)),
    ofBody(gets<walkBoxFieldColors<&YcBandObj::getFirstFieldColor>>(BoxAttr::firstFieldColor)),
    ofBody(gets<walkBoxFieldColors<&YcBandObj::getNextFieldColor>>(BoxAttr::nextFieldColor)),
    gets<fillFieldRect>(BoxAttr::fieldRect),

    ofBody(sets(BoxAttr::attachContainer,
                [](YcBandObj& body, YcFreeOC& container, Call& call) {
                  // At this point call.object is the band object, so the chart comes from the box
                  // kept in call.context.
                  return attachContainer(body, objectAs<YcBox>(*call.context).getChart(),
                                         container);
                })),
    ofBody(sets(BoxAttr::detachContainer,
                [](YcBandObj& body, YcFreeOC& container) {
                  return body.detachObject(&container) ? Result::ok : Result::notDetached;
                })),
    ofBody(sets(BoxAttr::detachContainers, [](YcBandObj& body) { body.detachAllObjects(); })),
    ofBody(gets<&YcBandObj::getFirstAttachedObject>(BoxAttr::firstContainer)),
    ofBody(gets<&YcBandObj::getNextAttachedObject>(BoxAttr::nextContainer)),

    sets<setGroupState>(BoxAttr::groupState)
        .oneOf<GroupState::expanded, GroupState::collapsed, GroupState::notedCollapsed,
               GroupState::notedExpanded>(),
    gets(BoxAttr::groupState,
         [](YcBox& box) { return box.collapsed ? GroupState::collapsed : GroupState::expanded; }),
    ofBody(value(
        BoxAttr::expandSymbolMode,
        [](YcBandObj& body, int mode) {
          constexpr int modeMask = 3;
          // Only the two lowest bits are kept, so 6 becomes 2.
          body.styleBits = mode & modeMask;
        },
        [](YcBandObj& body) { return body.styleBits; })),
    value<&YcBox::stored1702>(BoxAttr::stored1702),

    sets<setTitleDateFormat>(BoxAttr::titleDateFormat),
    gets(BoxAttr::titleDateFormat,
         [](YcLayoutRankBorderBox& box) {
           return box.getTitleDateFormat() ? KlString(box.getTitleDateFormat()->getFormat())
                                           : KlString();
         }),
    value<&YcLayoutRankBorderBox::numbering>(BoxAttr::numbering).then(kRepaintBox),
    value(
        BoxAttr::rankBorderMode,
        [](YcLayoutRankBorderBox& box, int mode) { box.getChart()->setRankBorderMode(mode); },
        [](YcLayoutRankBorderBox& box) { return box.getChart()->getRankBorderMode(); })
        .on(kInChart),
});

int prepareBox(Call& call, uint32_t needs) {
  YcBox& box = objectAs<YcBox>(*call.object);
  if ((needs & kInChart) && !box.getChart()) return Result::wrongClass;
  // Kept before the object is exchanged, since repaintBox and the row for attachContainer still
  // need the box.
  call.context = &box;
  if (needs & kOfBody) call.object = &box.bandObject();
  return Result::ok;
}

void repaintBox(Call& call, uint32_t effect) {
  if (effect & kRepaintBox) objectAs<YcBox>(*call.context).invalidate();
}

}  // namespace

int attachContainer(YcGraphObject& shown, const YcChart* chart, YcFreeOC& container) {
  // Without a chart there is nothing to compare the container with, so the check is left out.
  if (chart) refuseForeign(*chart, &container);
  return shown.attachObject(&container) ? Result::ok : Result::notAttached;
}

constexpr Attributes kBoxAttributes{
    .rows = kBoxRows, .before = prepareBox, .after = repaintBox, .otherForm = Result::notAvailable};

}  // namespace api
