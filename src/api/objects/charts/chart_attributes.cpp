/*
 * Serves the attributes of a chart from one large table, with kChartOutputAttributes as its base.
 * Simple rows read or write a setting directly, while the functions above the table handle changes
 * that need checks, a fixed order of steps or a new layout. Rows marked with kRepaintsChart lead
 * to afterChartAttribute, which invalidates the whole chart. Layout is a separate matter:
 * functions that change the room bands need call layOutBands themselves, and that does nothing
 * while layout is suspended. Two helpers at the end translate between letters and bit flags.
 */
#include "api/objects/charts/chart_attributes.h"

#include <algorithm>
#include <cmath>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/data/data_container.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/formats/format.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/areas/free_objects.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/curves/curve_data.h"
#include "engine/scales/grids/grid.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/notches.h"
#include "engine/scales/ribbons/ribbon.h"
#include "engine/scales/scale.h"
#include "foundation/core/rounding.h"
#include "vocabulary/chart.h"

namespace api {
namespace {

// ---- What it shows

enum class Counted { all, those, others };

// For "those" the comparison gives true == is, so marked items pass; for "others" it gives false
// == is, so the unmarked ones pass. The counts for those and others therefore add up to the count
// for all.
constexpr bool isCounted(Counted counted, bool is) {
  return counted == Counted::all || (counted == Counted::those) == is;
}

// Counts project nodes that have a shown counterpart in this chart; a chart without a project
// counts 0. One template gives all three node counts, with a mark type other than none deciding
// between marked and unmarked.
template <Counted marked>
int countShownNodes(const YcChart& chart) {
  if (!chart.getProject()) return 0;
  return std::ranges::count_if(chart.getProject()->getNodes(), [&](const YcProjectNode* node) {
    // Legend nodes are turned into null before any look-up, so they are left out of all three
    // counts.
    const YcStructNode* const shown = node->isLegend() ? nullptr : node->findChartNode(chart);
    return shown && shown->isShown() && isCounted(marked, shown->getMarkType() != MarkType::none);
  });
}

// Works like the node count, but a link must be drawn in this chart, and having an annotation
// takes the place of the mark.
template <Counted annotated>
int countShownLinks(const YcChart& chart) {
  if (!chart.getProject()) return 0;
  return std::ranges::count_if(chart.getProject()->getLinks(), [&](const YcProjectLink* link) {
    const YcChartLink* const shown = link->findChartLink(chart);
    return shown && shown->isDrawn() && isCounted(annotated, shown->getAnnotation());
  });
}

// A chart without extents falls back to a default CurveExtents, so the two curve value rows need
// no error case. They round differently: the lowest value goes to the nearest integer, the highest
// always up, so 2.4 and 7.1 read as 2 and 8.
CurveExtents extentsOfCurves(YcChart& chart) {
  return getChartExtents(chart).value_or(CurveExtents{});
}

// ---- Bands and links

template <Axis axis>
constexpr Attribute emptiedBands(const auto& name) {
  // Only the value 1 switches this on; any other number, such as 2, is accepted and switches it
  // off.
  return value(
      name, [](YcChart& chart, int on) { chart.getRaster().deleteEmptiedBands[axis] = on == 1; },
      [](YcChart& chart) { return chart.getRaster().deleteEmptiedBands[axis]; });
}

// While layout is suspended this returns at once, so callers store their setting first and only
// the recalculation is skipped. Otherwise the bands of both axes are recalculated before the
// raster layout that builds on them.
void layOutBands(YcChart& chart) {
  if (chart.isLayoutSuspended()) return;
  for (const Axis axis : {Axis::column, Axis::row}) chart.getRaster().recalcBands(axis);
  chart.getRaster().recalcLayout();
}

constexpr uint8_t kFullOverlap = 100;  // percent

// The chart holds the overlap as a percentage, but this switch knows just the two ends, 0 and 100.
// The matching getter compares with 100 exactly, so an overlap of 50 would read as off.
void setColumnsOverlap(YcChart& chart, bool overlap) {
  chart.setOverlap(overlap ? kFullOverlap : 0);
  layOutBands(chart);
}

// Corners that are no right angles take room.
void setLinkCorners(YcChart& chart, LinkCorners corners) {
  // The old shape has to be read before it is overwritten. A new layout follows only when the
  // change crosses between right-angled and any other shape; going from one shape with room for
  // its corners to another leaves the bands alone.
  const bool wasSquare = chart.settings.links.corners == LinkCorners::rightAngled;
  chart.settings.links.corners = corners;
  if (wasSquare != (corners == LinkCorners::rightAngled)) layOutBands(chart);
}

void setLinkBands(YcChart& chart, bool on) {
  // The exchange stores the new value in every case and returns the old one. Work is left only for
  // a change from off to on: setting on twice adds no second set of bands, and switching off just
  // stores the flag.
  if (std::exchange(chart.settings.links.hasLinkBands, on) || !on) return;
  chart.getRaster().addLinkBands();
  layOutBands(chart);
}

using SymbolAt = LinkSymbolPlace;
// Callers choose one place by a single value, while the settings hold bits, so this place needs
// two bits at once.
constexpr SymbolPlaces kPortAndMiddle = SymbolPlaces::atPort | SymbolPlaces::inMiddle;

// ---- Its look

// It lies over whatever a marked link has.
void setLinkMarking(YcChart& chart, YcHilite* hilite) {
  // The markings come off while the old hilite is still in its slot and go back on once the new
  // one is there. Swapping the hilite in between keeps marked links from being left with the old
  // one.
  chart.showLinkMarkings(false);
  // This writes to the passed hilite itself, so its former priority is lost. Null skips the step
  // and empties the slot.
  if (hilite) hilite->values.priority = INT8_MAX;
  chart.hilites().linkMarking = hilite;
  chart.showLinkMarkings(true);
}

template <HiliteSlot ChartHilites::*slot>
constexpr Attribute chartHilite(const auto& name) {
  // The slot is a template argument, so one row definition serves every hilite the chart refers
  // to, and each row ends with a repaint.
  const Attribute row = value(
      name,
      [](YcChart& chart, YcHilite* hilite) {
        // A hilite must belong to this very chart; one from another chart is refused before the
        // slot changes. Null passes the check and clears the slot.
        if (hilite && ownerOf<YcChart>(*hilite) != &chart) refuse(Result::outOfRange);
        // Only the link marking takes the longer way, because links already marked must be updated
        // too. Both branches of the conditional need the same type, hence the cast of the
        // assignment to void.
        slot == &ChartHilites::linkMarking ? setLinkMarking(chart, hilite)
                                           : void(chart.hilites().*slot = hilite);
      },
      [](YcChart& chart) { return (chart.hilites().*slot).get(); });
  return row.then(kRepaintsChart);
}

// Sets just the first fill entry of the area hilite, which must exist. The getter reads the same
// entry back through getFillColor(0).
void setAreaColor(YcChart& chart, int32_t color) {
  chart.hilites().area->values.fill[0].index = color;
}

// ---- Border boxes

BorderSide borderAt(RangeIndex index) { return allBorderSides[index.value]; }

// Returns the box it was given, so the ownership check can sit inside the expression that uses the
// box. A box of another chart, or of none, is refused with boxNotPlaced.
YcBox& ownBox(const YcChart& chart, YcBox& box) {
  if (box.getChart() != &chart) refuse(Result::boxNotPlaced);
  return box;
}

// Looks up the side by itself, so the caller need not know it. A box that is on no border is left
// alone without an error.
void takeOffBorder(YcChart& chart, YcBox& box) {
  const BorderSide side = chart.getBorderBoxPosition(ownBox(chart, box));
  if (side != BorderSide::none) chart.removeBorderBoxes(&box, side);
}

// The box leaves its present place in the raster before it joins the border. The side must be a
// valid index into allBorderSides, as borderAt uses it directly.
void addToBorder(YcChart& chart, RangeIndex side, YcBox& box) {
  ownBox(chart, box).removeFromRaster();
  chart.addBorderBox(&box, borderAt(side));
}

void replaceBorder(YcChart& chart, RangeIndex side, YcBox* box) {
  // This check looks redundant, since addToBorder repeats it, but it must come before the removal:
  // otherwise a box of another chart would be refused only after the side had been emptied.
  if (box) ownBox(chart, *box);
  // Null in place of a box addresses the whole side. Called without a new box, the function ends
  // here with the side cleared, which is how clearBorder uses it.
  chart.removeBorderBoxes(nullptr, borderAt(side));
  if (box) addToBorder(chart, side, *box);
}

YcBox* firstOfBorder(YcChart& chart, RangeIndex side) {
  return chart.borderBoxes().getFirstBorderBox(borderAt(side));
}

// ---- Other charts

constexpr std::u16string_view kSubChartLetters = u"FHC";

// Each letter's position in kSubChartLetters is its bit: "FC" sets bits 0 and 2, which makes 5.
// The flags are stored whatever the result, so with "FX" the chart gets 1 and the caller an error
// code.
int setSubChartCopy(YcChart& chart, std::u16string_view text) {
  uint8_t flags = 0;
  const int result = parseLetterFlags(kSubChartLetters, text, flags);
  chart.settings.subChartCopy = SubChartCopy{flags};
  return result;
}

// Gives null for a chart that is no parent chart, so callers must test the result before using it.
YcParentChart* asParent(YcChart& chart) { return dynamic_cast<YcParentChart*>(&chart); }

// Attributes such as areaColor and linkCorners have two rows, one for setting and one for getting.
// That way the repaint and the value limits apply to setting alone.
constexpr AttributeRows kChartRows = attributes({
    gets<&YcChart::getKind>(ChartAttr::kind),
    gets<&YcChart::getWidth>(ChartAttr::width),
    gets<&YcChart::getHeight>(ChartAttr::height),

    value(
        ChartAttr::layoutOn, [](YcChart& chart, bool on) { chart.setLayoutState(on); },
        [](YcChart& chart) { return !chart.isLayoutSuspended(); })
        .onOff(),
    updateState<Updates::drawing>(ChartAttr::drawing).elseCode(Result::unknownMode),
    updateSwitch<Updates::linkRouting>(ChartAttr::linkRoutingOn),
    updateSwitch<Updates::frames>(ChartAttr::frameUpdatesOn),
    updateSwitch<Updates::formatRelayout>(ChartAttr::formatRelayoutOn),
    sets(ChartAttr::suspendUpdates,
         [](YcChart& chart, Updates u) { chart.setUpdatesSuspended(u, true); }),
    sets(ChartAttr::resumeUpdates,
         [](YcChart& chart, Updates u) { chart.setUpdatesSuspended(u, false); }),
    gets<&YcChart::getSuspendedUpdates>(ChartAttr::suspendedUpdates),

    tableType<YcFormat>(ChartAttr::formatTableType),
    tableType<YcHilite>(ChartAttr::hiliteTableType),
    tableType<YcBox>(ChartAttr::boxTableType),
    tableType<YcScale>(ChartAttr::scaleTableType),
    tableType<YcRibbon>(ChartAttr::ribbonTableType),
    tableType<YcValueLine>(ChartAttr::valueLineTableType),
    tableType<YcGrid>(ChartAttr::gridTableType),
    tableType<YcCurve>(ChartAttr::curveTableType),
    tableType<YcFrame>(ChartAttr::frameTableType),
    tableType<YcFreeOC>(ChartAttr::containerTableType),

    gets<countShownNodes<Counted::all>>(ChartAttr::shownNodes),
    gets<countShownNodes<Counted::those>>(ChartAttr::markedNodes),
    gets<countShownNodes<Counted::others>>(ChartAttr::unmarkedNodes),
    gets<countShownLinks<Counted::all>>(ChartAttr::shownLinks),
    gets<countShownLinks<Counted::those>>(ChartAttr::annotatedLinks),
    gets<countShownLinks<Counted::others>>(ChartAttr::plainLinks),

    gets(ChartAttr::lowestCurveValue,
         [](YcChart& chart) { return truncToInt32(std::round(extentsOfCurves(chart).lowest)); }),
    gets(ChartAttr::highestCurveValue,
         [](YcChart& chart) { return truncToInt32(std::ceil(extentsOfCurves(chart).highest)); }),

    emptiedBands<Axis::row>(ChartAttr::deletesEmptyRows),
    emptiedBands<Axis::column>(ChartAttr::deletesEmptyColumns),
    value<&YcChart::setAutoExtend, &YcChart::isAutoExtend>(ChartAttr::autoExtend).onOff(),
    value(
        ChartAttr::newBandSize,
        [](YcChart& chart, int size) {
          // One size goes to both axes, but reading returns the row size only. After a row height
          // of 20 and a column width of 50 are set through the two rows below, this attribute
          // reads 20.
          chart.settings.newBandSize = {size, size};
        },
        [](YcChart& chart) { return chart.settings.newBandSize.row; }),
    member<&YcChart::settings, &ChartSettings::newBandSize, &PerAxis<int32_t>::row>(
        ChartAttr::newRowHeight),
    member<&YcChart::settings, &ChartSettings::newBandSize, &PerAxis<int32_t>::column>(
        ChartAttr::newColumnWidth),
    value(
        ChartAttr::columnsOverlap, [](YcChart& chart, bool on) { setColumnsOverlap(chart, on); },
        [](YcChart& chart) { return chart.getOverlap() == kFullOverlap; })
        .onOff(),
    value(
        ChartAttr::symmetricRows,
        [](YcChart& chart, int on) { chart.setSubRowMarginMode(on == 1); },
        [](YcChart& chart) { return chart.getSubRowMarginMode(); }),
    member<&YcChart::settings, &ChartSettings::defaultSeparator, &PerAxis<SeparatorKind>::row>(
        ChartAttr::rowSeparators),
    member<&YcChart::settings, &ChartSettings::defaultSeparator, &PerAxis<SeparatorKind>::column>(
        ChartAttr::columnSeparators),
    chartHilite<&ChartHilites::band>(ChartAttr::bandHilite),
    chartHilite<&ChartHilites::alternateRow>(ChartAttr::alternateRowHilite),
    chartHilite<&ChartHilites::pageBreak>(ChartAttr::pageBreakHilite),
    chartHilite<&ChartHilites::optionalPageBreak>(ChartAttr::optionalPageBreakHilite),

    chartSetting<&ChartSettings::frameShown>(ChartAttr::frameShown).onOff().then(kRepaintsChart),
    chartSetting<&ChartSettings::frameColor>(ChartAttr::frameColor).then(kRepaintsChart),
    chartSetting<&ChartSettings::frameLineWidth>(ChartAttr::frameLineWidth).then(kRepaintsChart),
    value<&YcChart::setAreaSize, &YcChart::getAreaSize>(ChartAttr::areaSize)
        .atLeast<0>()
        .then(kRepaintsChart),
    sets<setAreaColor>(ChartAttr::areaColor).then(kRepaintsChart),
    gets(ChartAttr::areaColor,
         [](YcChart& chart) { return chart.hilites().area->getFillColor(0); }),
    value<&YcChart::setBackgroundGraphic, &YcChart::getBackgroundGraphic>(
        ChartAttr::backgroundGraphic)
        .then(kRepaintsChart),
    sets(ChartAttr::backgroundRect,
         [](YcChart& chart, YcRect* rect) {
           // Null restores the default rectangle, taken from freshly built settings so that the
           // default is defined in one place.
           chart.settings.backgroundRect = rect ? rect->getRect() : ChartSettings().backgroundRect;
         })
        .then(kRepaintsChart),
    gets(ChartAttr::getBackgroundRect,
         [](YcChart& chart, YcRect& rect) { rect.setRect(chart.settings.backgroundRect); }),
    value(
        ChartAttr::framesCollapsedNodes,
        [](YcChart& chart, int on) { chart.settings.framesCollapsedNodes = on == 1; },
        [](YcChart& chart) { return chart.settings.framesCollapsedNodes; }),
    sets<&YcChart::setDateTexts>(ChartAttr::dateTexts),
    gets(ChartAttr::dateTexts, [](YcChart& chart) { return chart.getDateTexts(false); }),

    chartHilite<&ChartHilites::marking>(ChartAttr::markingHilite),
    chartHilite<&ChartHilites::tableMarking>(ChartAttr::tableMarkingHilite),
    chartHilite<&ChartHilites::linkMarking>(ChartAttr::linkMarkingHilite),
    chartHilite<&ChartHilites::bandMarking>(ChartAttr::bandMarkingHilite),
    linkSetting<&LinkSettings::marksPorts>(ChartAttr::marksPorts),
    chartSetting<&ChartSettings::markingWidth>(ChartAttr::markingWidth),
    chartSetting<&ChartSettings::markingColor>(ChartAttr::markingColor),

    sets<setLinkCorners>(ChartAttr::linkCorners)
        .in<LinkCorners::rightAngled, LinkCorners::rounded>()
        .then(kRepaintsChart),
    gets(ChartAttr::linkCorners, [](YcChart& chart) { return chart.settings.links.corners; }),
    linkSetting<&LinkSettings::cornerRadius>(ChartAttr::linkCornerRadius),
    linkSetting<&LinkSettings::trackWidth>(ChartAttr::linkTrackWidth),
    linkSetting<&LinkSettings::portSymbolSize>(ChartAttr::portSymbolSize),
    linkSetting<&LinkSettings::priority>(ChartAttr::linkPriority),
    linkSetting<&LinkSettings::startSymbols>(ChartAttr::startSymbolPlace)
        .map<SymbolAt::atPort, SymbolPlaces::atPort, SymbolAt::atSections,
             SymbolPlaces::atSections>(),
    linkSetting<&LinkSettings::endSymbols>(ChartAttr::endSymbolPlace)
        .map<SymbolAt::atPort, SymbolPlaces::atPort, SymbolAt::atSections, SymbolPlaces::atSections,
             SymbolAt::atPortAndMiddle, kPortAndMiddle, SymbolAt::inMiddle,
             SymbolPlaces::inMiddle>(),
    linkSetting<&LinkSettings::plainEndSymbols>(ChartAttr::plainEndSymbolPlace)
        .map<SymbolAt::unset, SymbolPlaces::unset, SymbolAt::atPortAndMiddle, kPortAndMiddle,
             SymbolAt::inMiddle, SymbolPlaces::inMiddle>(),
    sets<setLinkBands>(ChartAttr::hasLinkBands).onOff(),
    gets(ChartAttr::hasLinkBands, [](YcChart& chart) { return chart.settings.links.hasLinkBands; }),
    linkSetting<&LinkSettings::atBandEdges>(ChartAttr::linksAtBandEdges).onOff(),
    linkSetting<&LinkSettings::showsSuppressed>(ChartAttr::showsSuppressedLinks).onOff(),

    value<replaceBorder, firstOfBorder>(ChartAttr::borderBox).noneIs(Result::unknownBox),
    sets<addToBorder>(ChartAttr::addBorderBox),
    sets(ChartAttr::removeBorderBoxFrom,
         [](YcChart& chart, RangeIndex side, YcBox& box) {
           // Takes the box from the named side only, unlike removeBorderBox, which finds the side
           // itself.
           chart.removeBorderBoxes(&ownBox(chart, box), borderAt(side));
         }),
    sets(ChartAttr::clearBorder,
         [](YcChart& chart, RangeIndex side) { replaceBorder(chart, side, nullptr); }),
    gets<firstOfBorder>(ChartAttr::firstBorderBox),
    gets(ChartAttr::nextBorderBox,
         [](YcChart& chart, RangeIndex side) {
           // No previous box is passed, so the position in the walk is held by the border boxes.
           // Callers read firstBorderBox for a side before asking for the next one.
           return chart.borderBoxes().getNextBorderBox(borderAt(side));
         }),
    sets<takeOffBorder>(ChartAttr::removeBorderBox),
    sets(ChartAttr::clearBorders,
         [](YcChart& chart) {
           for (const BorderSide side : allBorderSides) chart.removeBorderBoxes(nullptr, side);
         }),

    sets(ChartAttr::addNotchSource,
         [](YcChart& chart, KlObject& source) {
           // Any kind of object may arrive here, so it is asked whether it can supply time marks
           // before the handler gets its address.
           if (!source.providesTimeMarks()) refuse(Result::wrongObject);
           chart.getTimeNotchHandler().addSource(&source);
         }),
    sets(ChartAttr::removeNotchSource,
         [](YcChart& chart, KlObject& source) {
           // Removal skips the question about time marks and leaves it to the handler to look for
           // the source.
           chart.getTimeNotchHandler().removeSource(&source);
         }),
    sets(ChartAttr::removeNotchSources,
         [](YcChart& chart) { chart.getTimeNotchHandler().removeAllSources(); }),
    gets(ChartAttr::firstNotchSource,
         [](YcChart& chart) { return chart.getTimeNotchHandler().getFirstSource(); }),
    gets(ChartAttr::nextNotchSource,
         [](YcChart& chart) { return chart.getTimeNotchHandler().getNextSource(); }),

    sets<setSubChartCopy>(ChartAttr::subChartCopy),
    gets(ChartAttr::subChartCopy,
         [](YcChart& chart) {
           // Letters come out in the order of kSubChartLetters, not as they were typed: "cf" is
           // read back as "FC".
           return spellLetterFlags(kSubChartLetters, uint8_t(chart.settings.subChartCopy));
         }),

    sets<&YcParentChart::addChild>(ChartAttr::addChild).otherClassIs(Result::ok),
    sets<&YcParentChart::childSpacing>(ChartAttr::childSpacing).otherClassIs(Result::ok),
    gets(ChartAttr::childSpacing, [](YcChart&) { return 0; }),
    gets(ChartAttr::firstChild,
         [](YcChart& chart) {
           // A chart that is no parent answers with no child instead of an error, so callers can
           // walk the children of any chart alike. As with border boxes, the next child is asked
           // for without naming the previous one.
           return asParent(chart) ? asParent(chart)->getFirstChild() : nullptr;
         }),
    gets(
        ChartAttr::nextChild,
        [](YcChart& chart) { return asParent(chart) ? asParent(chart)->getNextChild() : nullptr; }),

    sets<&YcBarChart::setLayerMarkType>(ChartAttr::layerMarkType).otherClassIs(Result::ok),
    sets<&YcBarChart::setLayerFieldMarkType>(ChartAttr::layerFieldMarkType)
        .otherClassIs(Result::ok),

    storedSetting<&ChartSettings::Stored::value13>(ChartAttr::stored13).then(kRepaintsChart),
    storedSetting<&ChartSettings::Stored::switch1603>(ChartAttr::stored1603),
    storedSetting<&ChartSettings::Stored::switch1715>(ChartAttr::stored1715),
    storedSetting<&ChartSettings::Stored::switch1716>(ChartAttr::stored1716),
    answers<Result::ok>(ChartAttr::ignored47),
    answers<Result::ok>(ChartAttr::ignored1586),
    answers<Result::ok>(ChartAttr::ignored1632),
    readsAs<0>(ChartAttr::zero56),
    readsAs<0>(ChartAttr::zero1431),
    answers<Result::notSupported>(ChartAttr::unsupported7),
    answers<Result::notSupported>(ChartAttr::unsupported16),
});

// The base table and the after hook complete the rows: the effect named by then() on a row is what
// the hook receives.
constexpr Attributes kAnyChart{
    .rows = kChartRows, .base = &kChartOutputAttributes, .after = afterChartAttribute};

}  // namespace

// Effects other than kRepaintsChart are ignored. The static cast relies on the call's object being
// a YcChart, the class for which the attribute functions at the end are declared.
void afterChartAttribute(Call& call, uint32_t effect) {
  if (effect == kRepaintsChart) static_cast<YcChart&>(*call.object).invalidateAll();
}

// Letters must be upper case and at most eight, as each takes one bit of a uint8_t. Empty text
// gives 0 and ok, and a repeated letter changes nothing because the bits are combined by OR.
int parseLetterFlags(std::u16string_view letters, std::u16string_view text, uint8_t& flags) {
  flags = 0;
  for (const char16_t letter : text) {
    // Lower case is folded by plain arithmetic: 'h' is 104, and 104 - 97 + 65 gives 72, which is
    // 'H'. Characters beyond 'z' are shifted too, so the letters must hold no character that such
    // a shift could hit.
    const std::size_t bit = letters.find(letter >= u'a' ? letter - u'a' + u'A' : letter);
    // The first unknown letter ends the reading; flags keeps the bits gathered before it, and the
    // caller decides whether to use them.
    if (bit == letters.npos) return Result::emptyText;
    flags |= 1 << bit;
  }
  return Result::ok;
}

// The reverse of parseLetterFlags for the same letters. Bits beyond the last letter are passed
// over, so they don't show in the text.
std::u16string spellLetterFlags(std::u16string_view letters, uint8_t flags) {
  std::u16string text;
  for (std::size_t bit = 0; bit < letters.size(); ++bit) {
    // The shift binds tighter than the mask, so this tests one bit at a time: with flags 5, bits 0
    // and 2 are set and "FHC" yields "FC".
    if (flags >> bit & 1) text += letters[bit];
  }
  return text;
}

}  // namespace api

YC_ATTRIBUTE_FUNCTIONS(Chart, api::only<engine::YcChart, api::kAnyChart>)
