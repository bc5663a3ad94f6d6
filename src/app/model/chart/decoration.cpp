/*
 * Turns settings of the document into highlights and attributes of the engine's chart, and keeps
 * legend and boxes in line with the diagram. The highlights are owned here, while the engine and
 * the document's symbols get plain pointers to them. So createHighlights has to run before the
 * colours are updated or a group symbol is asked for. Later changes go into the same objects,
 * which spares handing most of them over again. The legend comes before the area of the boxes,
 * since it takes room from the diagram.
 */
#include "app/model/chart/decoration.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/legend/border_area.h"
#include "app/appearance/tables/symbol_shapes.h"
#include "app/base/configuration/ini_file.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/selection/selection.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr int kPortSymbolSize = 150;
// The engine fills its views with this colour of the palette.
constexpr int kPaneColorIndex = Color::lightGrey;
// Older configurations count the width of the frame in steps.
constexpr int kFrameWidthSteps = 5;
constexpr int kFrameWidthOfStep = 33;

// Indexed by TreeSymbol, as symbols_ is: plus is 0 and minus is 1. A leaf has no entry in either.
constexpr TextView kSymbolHighlightSections[] = {u"PlusSymbolHighlight", u"MinusSymbolHighlight"};

}  // namespace

ChartDecoration::ChartDecoration(RyBarChart& chart) : chart_(chart) {}

// This body runs before the members are destroyed, so the document's symbols, which may outlive
// the chart, let go of the highlights while these still exist.
ChartDecoration::~ChartDecoration() { chart_.getProject().symbolShapes().removeHighlights(); }

std::unique_ptr<GfHighlight> ChartDecoration::makeHighlight() const {
  return std::make_unique<GfHighlight>(chart_.getGfChart());
}

void ChartDecoration::createHighlights() {
  // The highlight for alternate rows is missing here because updateRowColors makes it when it is
  // first needed.
  for (auto* const highlight :
       {&background_, &nodeMark_, &boxMark_, &selectedRows_, &trackingSpace_, &histogramSeparator_,
        &paneBorder_, &defaultSymbol_}) {
    *highlight = makeHighlight();
  }
  background_->set(HighlightAttr::fillColor, Color::none);
  selectedRows_->set(HighlightAttr::lineType, LineType::none);
  selectedRows_->set(HighlightAttr::fillPattern, FillPattern::noPattern);
  defaultSymbol_->set(HighlightAttr::fillColor, Color::white);
  defaultSymbol_->set(HighlightAttr::patternBackgroundColor, Color::white);
  defaultSymbol_->set(HighlightAttr::separatorColor, Color::black);
  // Writes into trackingSpace_, so it has to come after the loop that makes it.
  updateGfTrackingSpaceHighlight();

  GfChart& chart = chart_.getGfChart();
  // The chart gets pointers without ownership. Calling this method again would replace the objects
  // behind them, so the new ones have to be set here each time.
  chart.set(ChartAttr::bandHilite, background_.get());
  chart.set(ChartAttr::markingHilite, nodeMark_.get());
  chart.set(ChartAttr::tableMarkingHilite, boxMark_.get());
  chart.set(ChartAttr::bandMarkingHilite, selectedRows_.get());
  chart.set(ChartAttr::portSymbolSize, kPortSymbolSize);
}

void ChartDecoration::updateGfTrackingSpaceHighlight() {
  modifyGfHighlight(chart_.getClient(), *trackingSpace_,
                    chart_.getParameterData().getRyTrackingSpaceHighlight());
}

void ChartDecoration::updateGfHistoSeparationLineHighlight() {
  const Text& color = chart_.getParameterData().getBARHistoSeparationLineColorString();
  histogramSeparator_->set(HighlightAttr::lineColor, chart_.getClient().getColorIndex(color));
}

// Colours and options

void ChartDecoration::updateColors() {
  RyClient& client = chart_.getClient();
  const RyGraphicAttributesData& graphics = chart_.getGlobalDataHolder().getGraphicAttributesData();
  // Fill and line get the same colour, so a mark shows no outline of its own.
  const auto paint = [&](GfHighlight& mark, TextView color) {
    mark.set(HighlightAttr::fillColor, client.getColorIndex(color));
    mark.set(HighlightAttr::lineColor, client.getColorIndex(color));
  };
  paint(*nodeMark_, graphics.getNODNodeMarkColor());
  paint(*boxMark_, graphics.getBOXBoxMarkColor());
  paneBorder_->set(HighlightAttr::lineColor,
                   chart_.getGlobalDataHolder().getMasterSettingsData().getPaneBorderColorIndex());
  updateFrame();
  updateRowColors();
  updateGfHistoSeparationLineHighlight();
  updateOptions();
  // Comes last, so that the marks are refreshed with the colours set above.
  chart_.selection().refreshMarks();
}

void ChartDecoration::updateFrame() {
  const LineAppearance frame =
      chart_.getGlobalDataHolder().getMasterSettingsData().getChartBorderAppearance();
  GfChart& chart = chart_.getGfChart();
  chart.set(ChartAttr::frameShown, frame.style != LineType::none);
  chart.set(ChartAttr::frameColor, frame.color);  // also of what has a frame on paper by itself
  // Without a frame its width is left as it was; the colour above is set all the same.
  if (frame.style == LineType::none) return;
  // A width below 5 counts steps of 33, so 4 becomes 132, while 5 and more are passed on
  // unchanged.
  chart.set(ChartAttr::frameLineWidth,
            frame.width < kFrameWidthSteps ? frame.width * kFrameWidthOfStep : frame.width);
}

void ChartDecoration::updateRowColors() {
  const RyMasterSettingsData& settings = chart_.getGlobalDataHolder().getMasterSettingsData();
  RyClient& client = chart_.getClient();
  // Changes the palette entry itself, as the views take their background from that fixed index and
  // not from an attribute that could be set here.
  client.setGFCOLOR(kPaneColorIndex, client.getGFCOLOR(settings.getPaneColorIndex()));
  selectedRows_->set(HighlightAttr::patternBackgroundColor, settings.getSelectedRowColorIndex());

  const int alternate = settings.getPaneAlternateColorIndex();
  if (!alternateRows_) alternateRows_ = makeHighlight();
  alternateRows_->set(HighlightAttr::fillPattern, FillPattern::noPattern);
  alternateRows_->set(HighlightAttr::patternBackgroundColor, alternate);
  // Without a colour the chart gets null, which takes the stripes away. The highlight itself is
  // kept and is handed over again as soon as a colour is configured.
  chart_.getGfChart().set(ChartAttr::alternateRowHilite,
                          alternate == Color::none ? nullptr : alternateRows_.get());
}

void ChartDecoration::updateOptions() {
  const RyParameterData& parameters = chart_.getParameterData();
  const auto is = [&](ParameterFlag flag) { return parameters.getFlag(flag); };
  // Overlaps and packing can each measure bars with their labels or by their layers alone, so both
  // flags are translated in the same way.
  const auto extent = [&](ParameterFlag flag) {
    return is(flag) ? ExtentMode::withLabels : ExtentMode::layers;
  };
  GfChart& chart = chart_.getGfChart();
  chart.set(ChartAttr::marksInside, is(ParameterFlag::markInside));
  chart.set(ChartAttr::overlapExtent, extent(ParameterFlag::considerAnnotationForOverlaps));
  chart.set(ChartAttr::overlapCountsSymbols, is(ParameterFlag::considerSymbolLayersForOverlaps));
  chart.set(ChartAttr::packingExtent, extent(ParameterFlag::considerAnnotationForSeparation));
  chart.set(ChartAttr::packingCountsSymbols, is(ParameterFlag::considerSymbolLayersForSeparation));
  chart.set(ChartAttr::identifiesCurveAreas, is(ParameterFlag::curveFillAreaIdentifiable));
  chart.set(ChartAttr::ranksBySubRowCode,
            is(ParameterFlag::useSeparationGroupIDsAsSeparationPriorities));
  chart.set(ChartAttr::rowLayoutOn, is(ParameterFlag::deleteSolvedSubBandsWhenGettingEmpty));
  const int subRowGap = chart_.getLayoutAttributesData().getBarSepDistance();
  // A negative distance counts as not configured and leaves the chart's present gap alone; 0 is a
  // valid gap.
  if (subRowGap >= 0) chart.set(ChartAttr::subRowGap, subRowGap);

  const RyGraphicAttributesData& graphics = chart_.getGlobalDataHolder().getGraphicAttributesData();
  chart.set(ChartAttr::symmetricRows, graphics.getCHARowCenteredFlag());
  chart.set(ChartAttr::curvesInBandOrder, graphics.getBARReversedCurveOrderFlag());
  chart.set(ChartAttr::linkTrackWidth, graphics.getBarLinkWidth());
  chart.set(ChartAttr::linkCornerRadius, graphics.getBarJoinWidth());
  chart.set(ChartAttr::linkStartLayer, graphics.getCHADefPrePortRefObject());
  chart.set(ChartAttr::linkEndLayer, graphics.getCHADefSucPortRefObject());
  const int linkPriority = parameters.getLinkDrawingPriority();
  // The configuration's 0 is passed on as -1; other priorities go through unchanged.
  chart.set(ChartAttr::linkPriority, linkPriority == 0 ? -1 : linkPriority);
}

void ChartDecoration::updateDateFormat() {
  const Text format = chart_.getGlobalDataHolder().getSettingsData().getDateOutputFormat();
  chart_.getClient().set(ClientAttr::shownDateFormat, format);
  // The format belongs to the client and not to this chart, so the chart is told to update itself
  // after the change.
  chart_.getGfChart().update();
}

// The signs of groups

GfSymbol* ChartDecoration::getPlusMinusSymbol(TreeSymbol kind) {
  GfSymbol& symbol =
      chart_.getProject().symbolShapes().getSymbolShape(SymbolShape{static_cast<int>(kind)});
  // The symbol is shared through the project, so a highlight that it already has is kept. A leaf
  // is left out before symbolHighlight is reached, because its value 2 would lie beyond both
  // arrays of two.
  if (kind != TreeSymbol::leaf && !symbol.get(SymbolAttr::hilite)) {
    symbol.set(SymbolAttr::hilite, symbolHighlight(kind));
  }
  return &symbol;
}

GfHighlight* ChartDecoration::symbolHighlight(TreeSymbol kind) {
  // A configured highlight is read once and then kept in symbols_. When its section can't be read,
  // the entry stays null and defaultSymbol_ stands in, so a later call tries the configuration
  // again.
  std::unique_ptr<GfHighlight>& own = symbols_[static_cast<int>(kind)];
  if (!own) {
    KlBAIniFile ini(chart_.getGlobalDataHolder());
    RyHighlight configured;
    if (configured.readSettings(ini, kSymbolHighlightSections[static_cast<int>(kind)])) {
      own = makeGfHighlight(chart_.getClient(), chart_.getGfChart(), configured);
    }
  }
  return own ? own.get() : defaultSymbol_.get();
}

// Legend and boxes

void ChartDecoration::showTextPlotLegend(int width) {
  // The old legend is destroyed before the new one is constructed. Assigning alone would let both
  // exist for a moment.
  legend_.reset();
  legend_ = std::make_unique<RyTextPlotLegend>(chart_.getProject().getTextPlotData(), chart_);
  legend_->build(width);
}

void ChartDecoration::updateTextPlotLegend(int width) {
  showTextPlotLegend(width);
  updateObjectContainerArea();
}

void ChartDecoration::destroyTextPlotLegend() {
  if (!legend_) return;
  // While the chart is being destroyed, the legend just goes: nothing has to be suspended, and the
  // boxes need no new area.
  if (chart_.state().destroying) return legend_.reset();
  // Removing the legend is one change for the chart. The area is read after the suspension has
  // ended, when the diagram can have taken the freed room.
  chart_.updates().whileSuspended([&] { legend_.reset(); }, Hold::updatesOnly);
  updateObjectContainerArea();
}

void ChartDecoration::updateObjectContainerArea() {
  // Without an area the boxes keep the one they were last given.
  if (const std::optional<WorldArea> area = chart_.areas().getObjectContainerArea()) {
    chart_.getProject().getObjectContainerHandler().setChartArea(
        chart_, {area->topLeft.x, area->topLeft.y, area->bottomRight.x, area->bottomRight.y});
  }
}

void ChartDecoration::initializeObjectContainers() {
  // The boxes are applied within this area, so it has to be known first.
  updateObjectContainerArea();
  chart_.getProject().getObjectContainerHandler().applyAllObjectContainers(chart_);
}

}  // namespace app
