/*
 * Ties the look of one chart kind's legend to configuration keys and copes with the places where
 * these were kept before. The table has two parts, both in the record's own section; reading
 * points the second part elsewhere when that section has no legend font. Widths that are missing
 * are then filled in, and the record counts as unmodified. The title import goes further back: it
 * takes a title from the layout attributes and writes the record at once.
 */
#include "app/settings/border/legend_data.h"

#include "app/settings/keywords.h"
#include "app/settings/layout_attributes.h"

namespace app {
namespace {

constexpr Keyword<LegendArrangement> kArrangements[] = {
    {LegendArrangement::fixedToRows, u"RY_FIXED_TO_ROWS"},
    {LegendArrangement::fixedToColumns, u"RY_FIXED_TO_COLUMNS"},
    {LegendArrangement::fixedToRowsAndColumns, u"RY_FIXED_TO_ROWS_AND_COLUMNS"},
};

constexpr Keyword<ChartKind> kLegendSections[] = {
    {ChartKind::bar, u"BarLegend"},
    {ChartKind::net, u"NetLegend"},
    {ChartKind::tree, u"WbsLegend"},
};

constexpr TextView kLegendFontKey = u"LegendFont";
constexpr TextView kLegendTitleKey = u"LegendTitle";

}  // namespace

// A kind without an entry in kLegendSections gets the section "Legend".
RyLegendData::RyLegendData(KlBAGlobalDataHolder& owner, ChartKind kind)
    : SettingsRecord(&owner),
      section_(wordOf(kLegendSections, kind, u"Legend")),
      arrangement_(wordOf(kArrangements, LegendArrangement::fixedToRows)) {}

// The second part is the one that older configurations have elsewhere.
SettingsTable RyLegendData::table() {
  return {
      {section_,
       {
           SettingKey(u"Arrangement", arrangement_),
           SettingKey(u"MinFieldWidth", minFieldWidth_),
           SettingKey(u"TopMargin", topMargin_),
           SettingKey(u"BottomMargin", bottomMargin_),
           SettingKey(u"MaxRows", maxRows_),
           SettingKey(u"MaxColumns", maxColumns_),
           SettingKey(u"ShowCurves", showCurves_),
           SettingKey(u"ShowDateline", showDateLine_),
           SettingKey(u"ShowGrouping", showGrouping_),
           SettingKey(u"ShowSelection", showSelection_),
       }},
      {section_,
       {
           SettingKey(kLegendFontKey, font_.asValue()),
           SettingKey(u"LegendTitleFont", titleFont_.asValue()),
           SettingKey(kLegendTitleKey, title_).ifMissing(u""),
           SettingKey(u"LegendTitleVisible", titleVisible_),
           SettingKey(u"LayerLegendClassical", classical_),
           SettingKey(u"MinimalFieldWidth", minimalFieldWidth_).ifMissing(u"-1"),
           SettingKey(u"MaxLayerWidth", maxLayerWidth_).ifMissing(u"-1"),
       }},
  };
}

void RyLegendData::readSettings(KlBAIniFile& ini, TextView) {
  SettingsTable parts = table();
  ini.setSection(section_);
  // The font key stands for the whole second part: without it, all seven keys are read from the
  // section of the boxes. Only this local table is redirected, so section_ stays as it is.
  if (!ini.existsKey(kLegendFontKey)) parts.back().name = kTextPlotSection;
  readTable(ini, parts);

  if (minimalFieldWidth_ == -1) minimalFieldWidth_ = 16000;
  // This needs classical_, so it has to follow the reading. A missing key arrives as -1 and
  // becomes 3000 or 4000; the initial 7000 doesn't survive a reading.
  if (maxLayerWidth_ < 1) maxLayerWidth_ = classical_ ? 3000 : 4000;
  setModified(false);
}

void RyLegendData::writeSettings(KlBAIniFile& ini, TextView) { writeAll(ini); }

void RyLegendData::importLegendTitle(const RyLayoutAttributesData& layout) {
  if (layout.getBarLegendTitle().empty()) return;
  KlBAIniFile ini(*getOwner());
  for (const TextView section : {section_, kTextPlotSection}) {
    ini.setSection(section);
    // The key's presence decides, not its value: a title that was left empty on purpose also stops
    // the import.
    if (ini.existsKey(kLegendTitleKey)) return;
  }
  title_ = layout.getBarLegendTitle();
  titleVisible_ = true;
  writeAll(ini);
}

LegendArrangement RyLegendData::getArrangement() const {
  return valueOfWord(kArrangements, arrangement_, LegendArrangement::fixedToRows);
}

void RyLegendData::setArrangement(LegendArrangement arrangement) {
  change(arrangement_, wordOf(kArrangements, arrangement));
}

}  // namespace app
