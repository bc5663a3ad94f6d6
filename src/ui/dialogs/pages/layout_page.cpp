/*
 * Connects layout settings, scroll bars, colours and the tracking space of a chart with the fields
 * of one page. Most settings are wrapped as a pair of functions that read and write them, and then
 * staged. The scroll bar modes of diagram and histogram are joined into one short text, so that a
 * single combo box can set both. The pending choice in `areas_` governs other controls, which are
 * disabled when only the histogram is shown. The fill of the tracking space travels as a list of
 * texts in the order of `kFillSlots`.
 */
#include <algorithm>

#include "app/base/texts/resource_text.h"
#include "app/elements/highlight.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/options.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/label.h"
#include "ui/controls/dialog/sides.h"
#include "ui/controls/dialog/values.h"
#include "ui/controls/samples/highlight_dialogs.h"
#include "ui/dialogs/pages/chart_pages.h"
#include "ui/dialogs/pages/property_sheet.h"

namespace ui {
namespace {

using app::RyLayoutAttributesData;
using Component = app::RyBarChartComponent;
using Mode = app::RyBarScrollBarMode;

constexpr int kLayoutCaption = 18065;
constexpr int kHorizontalBars = 18322;
constexpr int kVerticalBars = 18326;

constexpr TextView kHundredths = u"1/100 mm";
constexpr Argb kWhite = 0xFFFFFFFF;
constexpr Argb kBlack = 0xFF000000;

// The position in this table is the position in the staged fill. Reading, writing and the pattern
// dialog all go through it, so an added slot takes part in all three.
constexpr app::Slot kFillSlots[] = {app::RyHighlight::kFillPattern,
                                    app::RyHighlight::kBackgroundColor,
                                    app::RyHighlight::kPatternBackground};

// Where a list shows the scroll bars of diagram and histograms, as in "D+H-".
constexpr std::size_t kDiagramMode = 1, kHistogramMode = 3;

// One row ties a mode to its sign in the code and to its text in a list.
struct BarMode {
  Mode mode;
  char16_t sign;
  TextView text;
};
// Two modes share the sign '-'. A search by sign finds the first, so `off` has to stand before
// `none`: both are shown as "Off", and choosing that stores `off`.
constexpr BarMode kBarModes[] = {{Mode::on, u'+', u"On"},
                                 {Mode::off, u'-', u"Off"},
                                 {Mode::automatic, u'a', u"Auto"},
                                 {Mode::none, u'-', u"Off"}};

// Finds a row by any of its members. The value has to be in the table, because the result is used
// without a test for the end.
const auto& barMode(auto value, auto member) {
  return *std::ranges::find(kBarModes, value, member);
}

using GetMode = Mode (RyLayoutAttributesData::*)(Component,
                                                 RyLayoutAttributesData::ScrollBar) const;
using SetMode = void (RyLayoutAttributesData::*)(Component, Mode);

// Reads and writes two modes as one text of four characters: a diagram that is on and an automatic
// histogram give "D+Ha". The functions keep a reference to `layout`, which has to outlive them.
Value<Text> scrollBars(RyLayoutAttributesData& layout, GetMode get, SetMode set) {
  return {[=, &layout] {
            constexpr auto kAsStored = RyLayoutAttributesData::ScrollBar::asStored;
            const auto signOf = [&](Component component) {
              return barMode((layout.*get)(component, kAsStored), &BarMode::mode).sign;
            };
            return Text{u'D', signOf(Component::Diagram), u'H', signOf(Component::Histogram)};
          },
          [=, &layout](const Text& code) {
            (layout.*set)(Component::Diagram, barMode(code[kDiagramMode], &BarMode::sign).mode);
            (layout.*set)(Component::Histogram, barMode(code[kHistogramMode], &BarMode::sign).mode);
          }};
}

// With what is set at present, which the list may lack.
std::vector<Choice<Text>> scrollBarChoices(int firstTextId, const Text& present) {
  std::vector<Choice<Text>> choices = listChoices(firstTextId);
  // The chart may have a pair of modes that the resource list doesn't contain. It is added with a
  // text made from its signs, for example "DaH+" as "Gantt graph (Auto), Histogram (On)".
  if (!std::ranges::count(choices, present, &Choice<Text>::value)) {
    const auto textAt = [&](std::size_t place) {
      return barMode(present[place], &BarMode::sign).text;
    };
    choices.push_back({app::formatText(u"Gantt graph (%1), Histogram (%2)",
                                       {textAt(kDiagramMode), textAt(kHistogramMode)}),
                       present});
  }
  return choices;
}

Layout withUnit(const Layout& field, TextView unit) { return row(field, label(unit)); }

}  // namespace

KlAutoBarLayoutPPG::KlAutoBarLayoutPPG(const PageContext& context)
    : RyBasePPGDialog(kLayoutCaption, DialogId::layoutPage, context),
      areas_(builtIn(Value<Areas>{
          [this] {
            const RyLayoutAttributesData& layout = project().getLayoutAttributesData();
            // The component switch is asked first: without a histogram the flag for "histogram
            // only" has no effect here.
            if (!layout.getBarComponentSwitch(Component::Histogram)) return Areas::gantt;
            return layout.getBarHistogramOnlyFlag() ? Areas::histogram : Areas::ganttAndHistogram;
          },
          [this](Areas areas) {
            RyLayoutAttributesData& layout = project().getLayoutAttributesData();
            layout.setBarHistogramOnlyFlag(areas == Areas::histogram);
            // The histogram and its vertical scale are switched together, so that neither is shown
            // without the other.
            for (const Component part : {Component::Histogram, Component::HistogramVerScale})
              layout.setBarComponentSwitch(part, areas != Areas::gantt);
            // Comes last, when the histogram is already switched on, and isn't needed for the
            // Gantt graph alone.
            if (areas != Areas::gantt) chart().histograms().ensureVisibleOne();
          }})),
      trackingSpace_(staged(Value<std::vector<Text>>{
          [this] {
            const app::RyHighlight& look =
                project().getParameterData().getRyTrackingSpaceHighlight();
            std::vector<Text> fill;
            for (const app::Slot slot : kFillSlots) fill.push_back(look.getString(slot));
            return fill;
          },
          [this](const std::vector<Text>& fill) {
            app::RyHighlight& look = project().getParameterData().getRyTrackingSpaceHighlight();
            // Text i belongs to slot i, so `fill` must not be longer than `kFillSlots`. Other
            // slots of the highlight are left as they are.
            for (std::size_t i = 0; i < fill.size(); ++i) look.setString(kFillSlots[i], fill[i]);
          }})) {}

Layout KlAutoBarLayoutPPG::content() {
  using enum app::ChartMeasure;
  using Attributes = RyLayoutAttributesData;
  // The form works on the project's own data; the two precision switches are staged before they
  // get there.
  Attributes& layout = project().getLayoutAttributesData();
  const Layout rows =
      group(u"Node rows attributes",
            form({{u"Minimum count:", measure(initialRowCount)},
                  {u"Minimum height:", withUnit(measure(minimumRowHeight), kHundredths)},
                  {u"Margins:", withUnit(measure(rowMargins), kHundredths)},
                  {u"Sub margins:", withUnit(measure(subRowMargins), kHundredths)}}));
  const Layout ratios = group(
      u"Ratios",
      form({{sideAsSeen(u"Left table/diagram width ratio:", sheet().isMirrored()),
             withUnit(measure(leftTableDiagramWidthRatio), u"%")},
            {u"", check(u"... with higher precision",
                        staged(property(
                            layout, &Attributes::getUseHigherTableDiagramWidthRatioPrecisionFlag,
                            &Attributes::setUseHigherTableDiagramWidthRatioPrecisionFlag)))},
            {u"Diagram/histogram height ratio:",
             withUnit(measure(diagramHistogramHeightRatio), u"%")},
            {u"",
             check(u"... with higher precision",
                   staged(property(
                       layout, &Attributes::getUseHigherDiagramHistogramHeightRatioPrecisionFlag,
                       &Attributes::setUseHigherDiagramHistogramHeightRatioPrecisionFlag)))}}));
  return row(column(rows, areasGroup(), space()),
             column(ratios, scrollBarsGroup(), colorsGroup(), space()).grow());
}

Layout KlAutoBarLayoutPPG::areasGroup() {
  const Value<bool> diagramVisible = property(project().getLayoutAttributesData(),
                                              &RyLayoutAttributesData::getBarDiagramVisibleFlag,
                                              &RyLayoutAttributesData::setBarDiagramVisibleFlag);
  const auto administerHistograms = [this] {
    // Asks the chart itself, not the pending `areas_`. Selecting a histogram on this page
    // therefore isn't enough until it has been applied, as the message says.
    if (!chart().getHistogramHandler()) {
      return showMessage(
          *sheet().desktop(),
          u"Histograms not yet available. Please switch on histograms at first and apply.");
    }
    administer(app::ElementType::histogram);
  };
  return group(u"Chart areas",
               radios<Areas>(areas_, {{u"Gantt graph only", Areas::gantt},
                                      {u"Gantt graph and histogram", Areas::ganttAndHistogram},
                                      {u"Histogram only", Areas::histogram}}),
               check(u"Diagram visible", builtIn(diagramVisible)).enabledIf([this] {
                 // Reads the pending choice, so the check box follows the radio buttons before
                 // anything is applied.
                 return areas_.get() != Areas::histogram;
               }),
               button(u"Administer histograms...", administerHistograms));
}

Layout KlAutoBarLayoutPPG::scrollBarsGroup() {
  RyLayoutAttributesData& layout = project().getLayoutAttributesData();
  const auto field = [&](int firstTextId, GetMode get, SetMode set) {
    // The staged value serves twice: the combo box edits it, and its present text makes sure that
    // the list has an entry for it.
    const Value<Text> bars = staged(scrollBars(layout, get, set));
    return combo(bars, scrollBarChoices(firstTextId, bars.get()));
  };
  return group(u"Scrollbars",
               form({{u"horizontal:",
                      field(kHorizontalBars, &RyLayoutAttributesData::getHorizontalScrollBarMode,
                            &RyLayoutAttributesData::setHorizontalScrollBarMode)},
                     {u"vertical:",
                      field(kVerticalBars, &RyLayoutAttributesData::getVerticalScrollBarMode,
                            &RyLayoutAttributesData::setVerticalScrollBarMode)}}))
      .enabledIf([this] { return areas_.get() != Areas::histogram; });
}

Layout KlAutoBarLayoutPPG::colorsGroup() {
  using Id = app::SettingId;
  app::RyMasterSettingsData& settings = holder().getMasterSettingsData();
  // The two view component colours come with white and black, whereas the row colours may be left
  // unspecified and have a text for that case. Only the selected row can be translucent.
  return group(
      u"Colors",
      form(
          {{u"View components background color:", color(settings, Id::barPaneColor, kWhite)},
           {u"View components border color:", color(settings, Id::barPaneBorderColor, kBlack)},
           {u"Alternating row background color:", color(settings, Id::barPaneAlternateColor, 0,
                                                        {.defaultText = Text(notSpecifiedText())})},
           {u"Selected row background color:",
            color(settings, Id::barSelectedRowColor, 0,
                  {.translucent = true, .defaultText = Text(notSpecifiedText())})}}),
      button(u"Tracking space pattern...", [this] { editTrackingSpace(); }));
}

void KlAutoBarLayoutPPG::editTrackingSpace() {
  // Works on a copy of the project's highlight, so the project stays unchanged while the dialog is
  // open.
  app::RyHighlight look = project().getParameterData().getRyTrackingSpaceHighlight();
  const std::vector<Text> fill = trackingSpace_.get();
  // Lays the pending fill over the copy; without this a second visit to the dialog would show the
  // applied pattern instead of the one chosen before.
  for (std::size_t i = 0; i < fill.size(); ++i) look.setString(kFillSlots[i], fill[i]);
  RyPatternDialog dialog(sheet().context(), look);
  dialog.offersAllColors = true;
  // Cancelling leaves the pending fill as it was.
  if (!dialog.doModalWithFont()) return;
  std::vector<Text> chosen;
  // Takes over just the slots of `kFillSlots`, in their order, as the setter of `trackingSpace_`
  // expects them.
  for (const app::Slot slot : kFillSlots) chosen.push_back(dialog.getHighlight().getString(slot));
  trackingSpace_.set(chosen);
}

}  // namespace ui
