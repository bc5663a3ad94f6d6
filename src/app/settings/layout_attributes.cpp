/*
 * Keeps the layout of a chart in plain members and ties them to keys of the configuration. table()
 * builds its entries anew on each call, with accessors that refer to the members, so reading and
 * writing share one description. readSettings() first moves an older key, then reads that table,
 * then corrects what came in. A constant table by component supplies the keys and tells which of
 * four shared scroll bar texts a component goes by. While only the histogram is shown, some
 * getters answer differently, but the stored values stay as they are.
 */
#include "app/settings/layout_attributes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/base/texts/number_text.h"
#include "app/data/interface.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/keywords.h"

namespace app {
namespace {

using Component = RyBarChartComponent;

// takeOverInfoWindowKey() looks for the older key in this section too.
constexpr TextView kLayoutSection = u"LayoutAttributes";
// As long as this section is absent, takeOverInfoWindowKey() still has an older key to move.
constexpr TextView kInfoWindowSection = u"InfoWindow";
// Zoom factors are held in thousandths, so 1000 is a factor of 1.
constexpr int kZoomUnit = 1000;

// Whose scroll bar a component goes by.
enum class Scrolls { never, withDiagram, withHistogram };

// A row is found by the component's number, in elementFor() as well as in componentSettings(). The
// rows must therefore follow the order of RyBarChartComponent; one out of place would give a
// component the keys and scroll bars of another.
struct ComponentKeys {
  // The key of the switch, and the stem of the key for the pane colour.
  TextView shown;
  // Copied into shown_ by the constructor; it holds until a configuration or a setter says
  // otherwise.
  bool initiallyShown;
  bool hasPaneColor;  // under the same key with "PaneColor" behind it
  // Components with the same entry share one stored mode: the list, the diagram and the right list
  // all go by the diagram's vertical bar, so setting it for one sets it for all three.
  Scrolls vertically;
  // Independent of the vertical entry: the time scale moves sideways with the diagram but has no
  // vertical bar.
  Scrolls horizontally;
};

// By component.
constexpr ComponentKeys kComponentKeys[kComponentCount] = {
    {u"BarTopTitle", false, false, Scrolls::never, Scrolls::never},
    {u"BarListTitle", true, true, Scrolls::never, Scrolls::never},
    {u"BarList", true, true, Scrolls::withDiagram, Scrolls::never},
    {u"BarAdditionalList", false, false, Scrolls::never, Scrolls::never},
    {u"BarBottomListTitle", true, false, Scrolls::never, Scrolls::never},
    {u"BarTimeScale", true, true, Scrolls::never, Scrolls::withDiagram},
    {u"BarDiagram", true, true, Scrolls::withDiagram, Scrolls::withDiagram},
    {u"BarAdditionalDiagram", false, false, Scrolls::never, Scrolls::withDiagram},
    {u"BarBottomTimeScale", true, false, Scrolls::never, Scrolls::withDiagram},
    {u"BarRightListTitle", false, true, Scrolls::never, Scrolls::never},
    {u"BarRightList", false, true, Scrolls::withDiagram, Scrolls::never},
    {u"BarBottomRightListTitle", false, false, Scrolls::never, Scrolls::never},
    {u"BarLegend", false, false, Scrolls::never, Scrolls::never},
    {u"BarHistogramHorScaleTitle", false, true, Scrolls::never, Scrolls::never},
    {u"BarHistogramHorScale", false, true, Scrolls::never, Scrolls::withHistogram},
    {u"BarHistogramVerScale", false, true, Scrolls::withHistogram, Scrolls::never},
    {u"BarHistogram", false, true, Scrolls::withHistogram, Scrolls::withHistogram},
};

// There is no word for `none`: a text that isn't listed reads as `none`, and `none` is stored as
// an empty text.
constexpr Keyword<RyBarScrollBarMode> kScrollBarWords[] = {
    {RyBarScrollBarMode::on, u"RY_SCROLL_BAR_ON"},
    {RyBarScrollBarMode::off, u"RY_SCROLL_BAR_OFF"},
    {RyBarScrollBarMode::automatic, u"RY_SCROLL_BAR_AUTO"},
};

// The first row also supplies the word for a value that isn't listed, so `below` has to stay in
// front.
constexpr Keyword<NodePositioning> kPositioningWords[] = {
    {NodePositioning::below, u"RY_BP_BELOW"},
    {NodePositioning::viaRowNumbers, u"RY_BP_VIA_ROWNUMBERS"},
    {NodePositioning::optimizedFromTop, u"RY_BP_OPTIMIZED_FROMTOP"},
    {NodePositioning::optimizedFromBottom, u"RY_BP_OPTIMIZED_FROMBOTTOM"},
    {NodePositioning::overlaid, u"RY_BP_OVERLAID"},
    {NodePositioning::collapsed, u"RY_BP_COLLAPSED"},
    {NodePositioning::viaHierarchy, u"RY_BP_VIA_HIERARCHY"},
};

// The element that an enum's value stands for; null when it is out of range.
template <class Array>
auto* elementFor(Array& array, auto value) {
  // A negative value wraps round to a huge index here, so the single comparison that follows
  // rejects both ends of the range.
  const auto index = static_cast<std::size_t>(value);
  return index < std::size(array) ? &array[index] : nullptr;
}

bool isAmong(Component component, std::initializer_list<Component> components) {
  return std::ranges::count(components, component) > 0;
}

// The comparison is exact, so a name in lower case gives `none` and not some default mode.
RyBarScrollBarMode scrollBarModeFromName(TextView name) {
  return valueOfWord(kScrollBarWords, name, RyBarScrollBarMode::none);
}

// The lambdas are used after this call has returned and refer to the caller's variable, so that
// must be a member and not a local copy. An unknown word reads as `below`.
SettingValue asPositioning(NodePositioning& positioning) {
  return {[&] { return Text(wordOf(kPositioningWords, positioning, kPositioningWords[0].word)); },
          [&](TextView word) {
            positioning = valueOfWord(kPositioningWords, word, NodePositioning::below);
          }};
}

// The flag is held by reference because the table is built before the flag is read, and the text
// must follow its value at the time of writing. Without precision 33.7 is written as 33. Adding
// 0.0 turns the negative zero left by truncating -0.4 into a plain zero. Reading pays no heed to
// the flag and keeps fractions.
SettingKey ratioSetting(TextView key, double& ratio, const bool& precise) {
  const SettingValue value(
      [&] { return precise ? KlBATool::convertDToA(ratio) : toText(std::trunc(ratio) + 0.0, 0); },
      [&](TextView text) { ratio = toDouble(text); });
  return SettingKey(key, value).ifMissing(u"-1");
}

// Limits the thickness on the way in only: 0 becomes 3 and 50 becomes 20, while writing puts out
// the member as it stands.
SettingKey sashSetting(TextView key, int& thickness) {
  return {key, SettingValue([&] { return toText(thickness); },
                            [&](TextView text) {
                              thickness = RyLayoutAttributesData::clampSashThickness(toInt(text));
                            })};
}

// Converts between thousandths in memory and whole factors in the text: 2500 is written as 2,
// which reads back as 2000. For -1, no factor, the text is empty.
SettingValue asWholeZoomFactor(int& thousandths) {
  return {[&] { return thousandths == -1 ? Text() : toText(thousandths / kZoomUnit); },
          [&](TextView text) {
            // With a 32-bit int this is 2147483, which times 1000 still fits; without the clamp a
            // larger factor would overflow in the multiplication.
            constexpr int kLargest = std::numeric_limits<int>::max() / kZoomUnit;
            const int factor = std::clamp(toInt(text), -kLargest, kLargest);
            // A factor of 0 is taken as none.
            thousandths = factor == 0 ? -1 : factor * kZoomUnit;
          }};
}

}  // namespace

// The owner may be null, in which case dropWhitePaneColors() does nothing. positionings_ has no
// initialiser in the class and 0 is no NodePositioning, so it has to be filled here.
RyLayoutAttributesData::RyLayoutAttributesData(RyGlobalDataHolder* owner)
    : FieldReferringRecord(owner), holder_(owner) {
  std::ranges::transform(kComponentKeys, shown_.begin(), &ComponentKeys::initiallyShown);
  positionings_.fill(NodePositioning::below);
}

// The entries refer to members of this object, so a table must not be used once the object is
// gone.
SettingsTable RyLayoutAttributesData::table() {
  // The pointer is not checked, which holds only for constants that have a slot in infoFormats_,
  // like the four used here.
  const auto format = [this](InfoWindowText which) -> Text& {
    return *elementFor(infoFormats_, which);
  };
  return {
      {kLayoutSection, layoutSettings()},
      {kLayoutSection, componentSettings()},
      {u"Settings", {SettingKey(u"ZoomFactor", asWholeZoomFactor(zoomFactor_)).omittedWhen(u"")}},
      {kInfoWindowSection,
       {
           SettingKey(u"Visible", infoWindowVisible_),
           SettingKey(u"OutputFormatForStartDate", format(InfoWindowText::startDate)),
           SettingKey(u"OutputFormatForEndDate", format(InfoWindowText::endDate)),
           SettingKey(u"OutputFormatForCenterDate", format(InfoWindowText::centerDate)),
           SettingKey(u"OutputFormatForDuration", format(InfoWindowText::duration)),
           SettingKey(u"UseReferenceDate", useReferenceDate_),
           SettingKey(u"ReferenceDate", referenceDate_),
       }},
  };
}

// The helpers don't check what elementFor() returns, so give them only kinds and sashes that have
// a slot. The "-1" for missing keys is a lasting value for the ratios, but for the row number
// offset and the separation distance it is a mark that readSettings() replaces.
std::vector<SettingKey> RyLayoutAttributesData::layoutSettings() {
  const auto positioning = [this](PositioningKind kind) {
    return asPositioning(*elementFor(positionings_, kind));
  };
  // The explicit return type keeps this a reference into the array, which sashSetting() needs to
  // store what it reads.
  const auto sash = [this](RySashType type) -> int& { return *elementFor(sashThicknesses_, type); };
  return {
      SettingKey(u"LoadChartsBy", loadChartsBy_),
      SettingKey(u"AssignCalendarToNode", assignCalendarToNode_),
      SettingKey(u"ShowLogic", showLogic_),
      SettingKey(u"ConsiderPortsOnShowLogic", considerPorts_),
      SettingKey(u"BarRowHeight", rowHeight_),
      SettingKey(u"BarRowMargins", rowMargins_),
      SettingKey(u"BarNoOfInitialRows", initialRows_),
      SettingKey(u"BarListColor", listColor_),
      SettingKey(u"BarListTitleColor", listTitleColor_),
      SettingKey(u"BarWindowBackgroundColor", backgroundColor_),
      SettingKey(u"BarUseHigherDiagramHistogramHeightRatioPrecision", preciseHeight_),
      ratioSetting(u"BarDiagramHistogramHeightRatio", heightRatio_, preciseHeight_),
      SettingKey(u"BarUseHigherTableDiagramWidthRatioPrecision", preciseWidths_),
      ratioSetting(u"BarTableDiagramWidthRatio", leftTableRatio_, preciseWidths_),
      ratioSetting(u"BarRightTableDiagramWidthRatio", rightTableRatio_, preciseWidths_),
      SettingKey(u"BarLegendTitle", legendTitle_),
      SettingKey(u"BarRowNumberOffset", rowNumberOffset_).ifMissing(u"-1"),
      SettingKey(u"BARNodeRowFieldId", rowField_),
      SettingKey(u"BarPositioning", positioning(PositioningKind::current)),
      SettingKey(u"BarInitialPositioning", positioning(PositioningKind::initial)),
      SettingKey(u"BarPositioningInHierarchy", positioning(PositioningKind::inHierarchy)),
      SettingKey(u"BarInitialPositioningInHierarchy",
                 positioning(PositioningKind::initialInHierarchy)),
      SettingKey(u"BarFitDiagramIntoWindow", fitDiagramIntoWindow_),
      SettingKey(u"BarHistogramAboveDiagram", histogramAboveDiagram_),
      SettingKey(u"BarHistogramShowMovingNode", histogramShowsMovingNode_),
      SettingKey(u"BarNodeCalendarInterruption", calendarInterruption_),
      SettingKey(u"BarShowNonWorkIntervalShapeLikeOriginal", nonWorkLikeOriginal_),
      SettingKey(u"BarAdaptViewHeightToChart", adaptViewHeight_),
      SettingKey(u"BarAdaptViewWidthToChart", adaptViewWidth_),
      SettingKey(u"BarLegendCombinedLayer", legendCombinesLayers_),
      SettingKey(u"BarLegendOnlyInPrint", legendOnlyInPrint_),
      SettingKey(u"BarSeparationGroupBy", separationField_).ifMissing(u"-1"),
      SettingKey(u"BarSeparationDistance", separationDistance_).ifMissing(u"-1"),
      SettingKey(u"BarDiagramVerticalScrollBarModus", diagramVerticalBar_),
      SettingKey(u"BarDiagramHorizontalScrollBarModus", diagramHorizontalBar_),
      SettingKey(u"BarHistogramVerticalScrollBarModus", histogramVerticalBar_),
      SettingKey(u"BarHistogramHorizontalScrollBarModus", histogramHorizontalBar_),
      SettingKey(u"BarHistogramOnly", histogramOnly_),
      SettingKey(u"BarDiagramVisible", diagramVisible_),
      sashSetting(u"BarLeftTableDiagramSashThickness", sash(RySashType::leftTable)),
      sashSetting(u"BarRightTableDiagramSashThickness", sash(RySashType::rightTable)),
      sashSetting(u"BarDiagramHistogramSashThickness", sash(RySashType::histogram)),
      sashSetting(u"BarDiagramAdditionalDiagramSashThickness", sash(RySashType::additional)),
      SettingKey(u"BarTwinLineSashPhantom", twinLineSashPhantom_),
  };
}

// Each component has a switch, but only some have a colour key; the colours of the others get no
// entry from the loop.
std::vector<SettingKey> RyLayoutAttributesData::componentSettings() {
  std::vector<SettingKey> settings;
  for (int component = 0; component < kComponentCount; ++component) {
    const ComponentKeys& keys = kComponentKeys[component];
    settings.emplace_back(keys.shown, shown_[component]);
    // "BarList" leads to the keys "BarList" and "BarListPaneColor", "BarTopTitle" to its switch
    // alone.
    if (keys.hasPaneColor)
      settings.emplace_back(Text(keys.shown) + u"PaneColor", paneColors_[component]);
  }
  // The top title has no colour of its own.
  Text& topTitleColor = *elementFor(paneColors_, Component::TopTitle);
  // The loop has already listed this key for the title of the histogram's horizontal scale. The
  // top title only borrows that colour, and being read-only its entry doesn't compete with the
  // other one when settings are written.
  settings.push_back(SettingKey(u"BarHistogramHorScaleTitlePaneColor", topTitleColor).readOnly());
  return settings;
}

// The older key must be moved before the table is read, since the table looks for it only in its
// new place. The corrections need the values just read, so they follow.
void RyLayoutAttributesData::readSettings(KlBAIniFile& ini, TextView) {
  takeOverInfoWindowKey(ini);
  readTable(ini, table());

  // Any negative offset is replaced, including the -1 of a missing key; 0 is kept.
  if (rowNumberOffset_ < 0) rowNumberOffset_ = 2;
  // Here only -1 itself is replaced.
  if (separationDistance_ == -1) separationDistance_ = 200;
  // If either of these two kinds is viaHierarchy, both fall back to `below`, even when the other
  // held something else. The two kinds for hierarchies are left alone.
  if (getPositioning(PositioningKind::current) == NodePositioning::viaHierarchy ||
      getPositioning(PositioningKind::initial) == NodePositioning::viaHierarchy) {
    setPositioning(PositioningKind::current, NodePositioning::below);
    setPositioning(PositioningKind::initial, NodePositioning::below);
  }
  dropWhitePaneColors();
  // Comes last, so that the corrections above, some of which go through change(), don't leave the
  // record marked as modified.
  setModified(false);
}

// Alters the configuration although it is part of reading. It acts once: writing "Visible" creates
// the section, and later calls return at the first line. Without an older key the present value of
// infoWindowVisible_ is written.
void RyLayoutAttributesData::takeOverInfoWindowKey(KlBAIniFile& ini) {
  if (ini.existsSection(kInfoWindowSection)) return;
  constexpr TextView kOlderKey = u"BarShowInfoWindow";
  ini.setSection(kLayoutSection);
  // Reading and deleting work on the section set last, so both must come before the switch to the
  // other section.
  const bool visible = ini.readBool(kOlderKey, infoWindowVisible_);
  ini.deleteKey(kOlderKey);
  ini.setSection(kInfoWindowSection);
  ini.writeBool(u"Visible", visible);
}

// Opaque white stands for "no colour of its own".
void RyLayoutAttributesData::dropWhitePaneColors() {
  // Colours can be resolved only through the owner's client.
  if (!holder_) return;
  for (Text& color : paneColors_) {
    if (color.empty()) continue;
    RyClient& client = holder_->getGfClient();
    // The text becomes an index and the index a colour value, so white is recognised by value and
    // not by spelling.
    if (client.getGFCOLOR(client.getColorIndex(color)) == 0xFFFFFFFF) color.clear();
  }
}

// Waits until there is a first table, and leaves alone a field that is already set. The member is
// assigned directly and not through change().
void RyLayoutAttributesData::connectToDataDefinition(const RyInterface* dataInterface) {
  if (!dataInterface || !dataInterface->getTableInfo(0) || rowField_ != kFieldNotConfigured) return;
  rowField_ = dataInterface->getMainQualifierFieldID(u"IF_ROW");
}

void RyLayoutAttributesData::resetEncryptedYcDCEntries(TableKind kind) {
  if (kind == TableKind::mainData) setBarNodeRowFieldId(kNoField);
}

// The flag counts only while the histogram's own switch is on. This reads shown_ directly, because
// getBarComponentSwitch() calls this method and the two would recurse without end.
bool RyLayoutAttributesData::showsOnlyHistogram() const {
  return histogramOnly_ && *elementFor(shown_, Component::Histogram);
}

bool RyLayoutAttributesData::getBarComponentSwitch(Component component) const {
  using enum RyBarChartComponent;
  // The stored switches are passed over but kept: a legend that is switched on answers false here,
  // and true again once the flag is cleared.
  if (showsOnlyHistogram()) {
    return isAmong(component, {ListTitle, List, TimeScale, Diagram, HistogramVerScale, Histogram});
  }
  const bool* shown = elementFor(shown_, component);
  return shown && *shown;
}

// Stores the switch even while only the histogram is shown. Switching off the histogram itself
// ends that state, and the stored switches count again.
void RyLayoutAttributesData::setBarComponentSwitch(Component component, bool shown) {
  if (bool* stored = elementFor(shown_, component)) change(*stored, shown);
}

RyBarScrollBarMode RyLayoutAttributesData::getVerticalScrollBarMode(Component component,
                                                                    ScrollBar which) const {
  const ComponentKeys* keys = elementFor(kComponentKeys, component);
  if (!keys || keys->vertically == Scrolls::never) return RyBarScrollBarMode::none;
  // Decided before the histogram-only case, so the diagram's vertical mode is the same for both
  // values of `which`.
  if (keys->vertically == Scrolls::withDiagram) return scrollBarModeFromName(diagramVerticalBar_);
  if (which == ScrollBar::effective && showsOnlyHistogram()) return RyBarScrollBarMode::on;
  return scrollBarModeFromName(histogramVerticalBar_);
}

RyBarScrollBarMode RyLayoutAttributesData::getHorizontalScrollBarMode(Component component,
                                                                      ScrollBar which) const {
  const ComponentKeys* keys = elementFor(kComponentKeys, component);
  if (!keys || keys->horizontally == Scrolls::never) return RyBarScrollBarMode::none;
  const bool ofDiagram = keys->horizontally == Scrolls::withDiagram;
  // Overrides both stored modes: the histogram's bar defaults to off, yet it is on while the
  // histogram stands alone, and the diagram's is off.
  if (which == ScrollBar::effective && showsOnlyHistogram()) {
    return ofDiagram ? RyBarScrollBarMode::off : RyBarScrollBarMode::on;
  }
  return scrollBarModeFromName(ofDiagram ? diagramHorizontalBar_ : histogramHorizontalBar_);
}

void RyLayoutAttributesData::setVerticalScrollBarMode(Component component,
                                                      RyBarScrollBarMode mode) {
  const ComponentKeys* keys = elementFor(kComponentKeys, component);
  if (!keys || keys->vertically == Scrolls::never) return;
  // The text is shared, so this changes the mode of every component that scrolls with the same
  // pane.
  change(keys->vertically == Scrolls::withDiagram ? diagramVerticalBar_ : histogramVerticalBar_,
         wordOf(kScrollBarWords, mode));
}

void RyLayoutAttributesData::setHorizontalScrollBarMode(Component component,
                                                        RyBarScrollBarMode mode) {
  const ComponentKeys* keys = elementFor(kComponentKeys, component);
  if (!keys || keys->horizontally == Scrolls::never) return;
  change(
      keys->horizontally == Scrolls::withDiagram ? diagramHorizontalBar_ : histogramHorizontalBar_,
      wordOf(kScrollBarWords, mode));
}

int RyLayoutAttributesData::getBarSashThickness(RySashType sash) const {
  const int* thickness = elementFor(sashThicknesses_, sash);
  return thickness ? *thickness : 0;
}

int RyLayoutAttributesData::clampSashThickness(int thickness) {
  return std::clamp(thickness, 3, 20);
}

Text RyLayoutAttributesData::getPaneColor(Component component) const {
  const Text* color = elementFor(paneColors_, component);
  return color ? *color : Text();
}

// Only the answer is corrected; rowHeight_ keeps a height below 1 and is written that way.
int RyLayoutAttributesData::getBarRowHeight() const { return rowHeight_ < 1 ? 400 : rowHeight_; }

NodePositioning RyLayoutAttributesData::getPositioning(PositioningKind kind) const {
  const NodePositioning* positioning = elementFor(positionings_, kind);
  return positioning ? *positioning : NodePositioning::below;
}

void RyLayoutAttributesData::setPositioning(PositioningKind kind, NodePositioning positioning) {
  if (NodePositioning* stored = elementFor(positionings_, kind)) change(*stored, positioning);
}

Text RyLayoutAttributesData::getInfoWindowOutputFormat(InfoWindowText which) const {
  const Text* format = elementFor(infoFormats_, which);
  return format ? *format : Text();
}

void RyLayoutAttributesData::setInfoWindowOutputFormat(InfoWindowText which, TextView format) {
  if (Text* stored = elementFor(infoFormats_, which)) change(*stored, format);
}

}  // namespace app
