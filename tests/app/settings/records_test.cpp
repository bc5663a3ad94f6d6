// The rules of single records.

#include <gtest/gtest.h>

#include "app/settings/border/text_plot_data.h"
#include "app/settings/configured.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/node_edit_data.h"
#include "app/settings/parameters.h"
#include "app/settings/project_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/text_entries.h"
#include "app/settings/tools.h"
#include "support/app/chart_fixture.h"
#include "vocabulary/drawing.h"

namespace app {
namespace {

using Component = RyBarChartComponent;

// Reads both groups, document and layout, because the tests look at values from either. The record
// belongs to the holder of the control, so the reference is valid only as long as the control
// lives.
RyMasterSettingsData& readMaster(Configured& control) {
  RyMasterSettingsData& master = control.holder.getMasterSettingsData();
  KlBAIniFile ini(control.holder);
  master.readAll(ini, MasterSettingsGroup::document);
  master.readAll(ini, MasterSettingsGroup::layout);
  return master;
}

TEST(MasterSettings, DefaultsComeFromTheListsOfChoices) {
  Configured control;
  const RyMasterSettingsData& master = readMaster(control);
  // Each kind of mark has its own default, so one shared fallback for an empty configuration would
  // fail here.
  EXPECT_EQ(master.getNodeMarkType(), MarkType::handles);
  EXPECT_EQ(master.getFieldMarkType(), MarkType::shaded);
  EXPECT_EQ(master.getBarGrouplineMarkType(), MarkType::none);
  EXPECT_EQ(master.getGenOutputLanguage(), DateLanguage::english);
  EXPECT_EQ(master.getFontThreshold(), 0);
  EXPECT_EQ(master.getZoomFactorRelative(), 125000);
  EXPECT_TRUE(master.getBarLinksVisibleFlag());
  EXPECT_FALSE(master.isSwitchOn(SettingId::standardsIntoNew));
  EXPECT_EQ(master.getPaneAlternateColorIndex(), Color::none);
  EXPECT_EQ(master.getLinkAppearance(LinkAppearanceKind::marked),
            (LineAppearance{LineType::solid, 2, control.client().getColorIndex(0xFF0000FFu)}));
}

TEST(MasterSettings, TakesOverOlderKeys) {
  Configured control(
      u"[GraphicAttributes]\nCHABorderExistence=YES\nCHABorderColor=3\nCHABorderThickness=20\n"
      u"NODNodeMarkType=YC_INVERT\n[LayoutAttributes]\nShowLogic=NO\n"
      u"[RylixSettings]\nBarBaselineMarkType=YC_INVERT\nUseIFTComponents=yes");
  const RyMasterSettingsData& master = readMaster(control);
  // Three older keys merge into one appearance: existence YES gives the solid line, thickness the
  // 20 and colour number 3 red. The group line has no key of its own here and takes its mark from
  // the baseline.
  EXPECT_EQ(master.getChartBorderAppearance(), (LineAppearance{LineType::solid, 20, Color::red}));
  EXPECT_EQ(master.getNodeMarkType(ChartKind::net), MarkType::inverted);
  EXPECT_EQ(master.getBarGrouplineMarkType(), MarkType::inverted) << "as the baseline";
  EXPECT_FALSE(master.getBarLinksVisibleFlag());
  EXPECT_TRUE(master.isSwitchOn(SettingId::componentsInUse));
}

TEST(MasterSettings, LeavesTheKeysOfOtherRecordsAlone) {
  Configured control(u"[ProjectData]\nTimeUnit=YC_DAY\nTimeStepUnit=YC_HOUR\nTimeUnitsPerStep=1");
  RyMasterSettingsData& master = readMaster(control);
  RyProjectData project(control.holder);
  // The master has already read one unit per step when the project changes it to two. It is
  // written after the project, so putting back what it once read would undo the change. The step
  // then has 2 * 3600 = 7200 seconds.
  control.read(project).setNoOfTimeUnitsPerStep(2);
  control.write(project);
  control.holder.getSettingsData().setDateOutputFormat(u"YYYY");
  control.write(master);
  EXPECT_EQ(control.read(project).getTimeStepInSeconds(), 7200);
  EXPECT_EQ(control.stored(u"Settings", u"DateOutputFormat"), u"YYYY");
}

// What belongs to documents stands in the configuration, where they read it.
TEST(MasterSettings, CanBeReadAndSetByTheirNumbers) {
  Configured control(
      u"[ProjectData]\nTimeUnit=YC_HOUR\n[BarParameter]\nMoveNodeAlways=YES\n"
      u"[RylixSettings]\nBarNormalLink=YC_DOTTED,1,RGB(1,2,3)");
  RyMasterSettingsData& master = readMaster(control);
  RyGraphicAttributesData& graphics = control.holder.getGraphicAttributesData();
  // Each case names a setting by number, the text it has at first and the place where it is
  // stored. Several settings of the master belong in sections of other records, and
  // TimeUnitsPerStep shows its default 1 because the text does not contain it.
  const struct {
    SettingsRecord& record;
    int id;
    TextView present, section, key;
  } cases[] = {
      {master, /*timeUnit*/ 14681, u"YC_HOUR", u"ProjectData", u"TimeUnit"},
      {master, /*timeUnitsPerStep*/ 14639, u"1", u"ProjectData", u"TimeUnitsPerStep"},
      {master, /*moveNodeAlways*/ 15055, u"YES", u"BarParameter", u"MoveNodeAlways"},
      {master, /*barNormalLink*/ 14619, u"YC_DOTTED,1,RGB(1,2,3)", u"RylixSettings",
       u"BarNormalLink"},
      {master, /*dateOutputFormat*/ 15013, u"DD.MM.YY", u"Settings", u"DateOutputFormat"},
      {graphics, /*nodeMarkType*/ 14122, u"YC_SURROUND", u"GraphicAttributes", u"NODNodeMarkType"},
      {graphics, /*zoomFactor*/ 14137, u"125000", u"GraphicAttributes", u"VIEZoomFactorRelative"},
  };
  control.read(graphics);
  for (const auto& [record, id, present, section, key] : cases) {
    EXPECT_EQ(record.getStringValue(id), present) << id;
    // The word "another" is no valid unit, flag or colour. It must still come back unchanged and
    // reach the stored text, so access by number does not check a value against its list of
    // choices.
    record.setStringValue(id, u"another");
    control.write(record);
    EXPECT_EQ(record.getStringValue(id), u"another") << id;
    EXPECT_EQ(control.stored(section, key), u"another") << id;
  }
}

TEST(SettingsData, KnowsCharacterSetsAndWholeDateFormats) {
  Configured control(u"[Settings]\nCharSet=SYMBOL_CHARSET\nDateOutputFormat=DD.MM.");
  RySettingsData& settings = control.holder.getSettingsData();
  EXPECT_EQ(settings.getCharSet(), 2);
  // The configured format has no year; asked for the whole date, the getter adds it.
  EXPECT_EQ(settings.getDateOutputFormat(RyGetDateOutputFormatEnum::wholeDate), u"DD.MM.YYYY");
  // Numbers that are no known character set, like 3, 256 and -1, are replaced by 1, the default
  // character set of Windows. 0 is a character set of its own and must not be treated as missing.
  for (const auto& [number, taken] : {std::pair{204, 204}, {3, 1}, {256, 1}, {0, 0}, {-1, 1}}) {
    settings.setCharSet(number);
    EXPECT_EQ(settings.getCharSet(), taken);
  }
}

TEST(ProjectData, CompletesItsRange) {
  constexpr TextView kNotStored = u"(none)";  // since they would be others tomorrow
  // A missing end lies one year after the start, and a missing start one year before the end. From
  // 29.02.2024 this leads to 28.02.2025, as that year has no 29 February. A visible end alone also
  // serves as the end of the project, and an unreadable date such as "soon" counts as missing. The
  // flags tell which ends were completed this way.
  const struct {
    TextView keys, start, end, visibleStart;
    bool automaticStart, automaticEnd;
  } cases[] = {
      {u"", kNotStored, kNotStored, kNotStored, true, true},
      {u"ProjectStart=29.02.2024", u"29.02.2024", u"28.02.2025", u"29.02.2024", false, true},
      {u"VisibleProjectEnd=01.03.2024", u"01.03.2023", u"01.03.2024", u"01.03.2023", true, false},
      {u"ProjectStart=01.01.2024\nVisibleProjectStart=05.01.2024\nProjectEnd=soon", u"01.01.2024",
       u"01.01.2025", u"05.01.2024", false, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(toUtf8(c.keys));
    Configured control(u"[Settings]\nDateIniFileFormat=DD.MM.YYYY\n[ProjectData]\n" + Text(c.keys));
    RyProjectData project(control.holder);
    // The current time is fixed before reading, since reading completes the range. Without this
    // the result for the empty section would depend on the day of the test run.
    project.setNow(std::chrono::local_days{std::chrono::year{2025} / 6 / 10});
    control.read(project);
    EXPECT_EQ(project.getAutoProjectStartFlag(), c.automaticStart);
    EXPECT_EQ(project.getAutoProjectEndFlag(), c.automaticEnd);
    EXPECT_EQ(project.getStartSectionDate(0), project.getUnifiedProjectStart());
    // There is no second section, and its date reads as 0 instead of failing.
    EXPECT_EQ(project.getStartSectionDate(1), 0u);
    EXPECT_GT(project.getUnifiedVisibleProjectEnd(), project.getUnifiedVisibleProjectStart());

    project.setTimeUnit(TimeUnit::day);
    control.write(project);
    EXPECT_EQ(control.stored(u"ProjectData", u"ProjectStart"), c.start);
    EXPECT_EQ(control.stored(u"ProjectData", u"ProjectEnd"), c.end);
    EXPECT_EQ(control.stored(u"ProjectData", u"VisibleProjectStart"), c.visibleStart);
  }
}

TEST(ProjectData, AStepHasAtLeastOneUnit) {
  // Without keys a step is one day, 86,400 seconds, and an unknown unit counts as an hour. Zero
  // units are raised to one, which gives 60 seconds for a minute. With weeks as the unit and
  // months for the step, the step falls back to hours: 3 * 3600 = 10,800. The last case would give
  // 8,639,913,600 seconds and is held at the largest int.
  const std::pair<TextView, int> cases[] = {
      {u"", 86400},
      {u"TimeUnit=YC_FORTNIGHT", 3600},
      {u"TimeUnit=YC_MINUTE\nTimeStepUnit=none\nTimeUnitsPerStep=0", 60},
      {u"TimeUnit=YC_WEEK\nTimeStepUnit=YC_MONTH\nTimeUnitsPerStep=3", 10800},
      {u"TimeUnitsPerStep=99999", 2'147'483'647},
  };
  for (const auto& [keys, seconds] : cases) {
    Configured control(u"[ProjectData]\n" + Text(keys));
    RyProjectData project(control.holder);
    EXPECT_EQ(control.read(project).getTimeStepInSeconds(), seconds) << toUtf8(keys);
  }
}

TEST(LayoutAttributes, ValuesAreBroughtIntoTheirRanges) {
  // Values outside a range go to its nearer end in the case of the sashes: 1 becomes 3, and 50
  // becomes 20. Other keys fall back to a default, such as 2 for a row offset of -5. The ratio
  // 0.35 survives only with the switch for higher precision and is otherwise written as 0. A
  // colour that cannot be read is kept as it was written.
  const struct {
    TextView key, read, written;
  } cases[] = {
      {u"BarLeftTableDiagramSashThickness", u"1", u"3"},
      {u"BarDiagramHistogramSashThickness", u"50", u"20"},
      {u"BarRowHeight", u"", u"500"},
      {u"BarRowNumberOffset", u"-5", u"2"},
      {u"BarSeparationDistance", u"-1", u"200"},
      {u"BarDiagramHistogramHeightRatio", u"", u"-1"},
      {u"BarTableDiagramWidthRatio", u"0.35", u"0"},
      {u"BarTableDiagramWidthRatio", u"0.35\nBarUseHigherTableDiagramWidthRatioPrecision=YES",
       u"0.350000"},
      {u"BarInitialPositioning", u"RY_BP_OVERLAID\nBarPositioning=RY_BP_VIA_HIERARCHY",
       u"RY_BP_BELOW"},
      {u"BarPositioning", u"rY_BP_OVERLAID", u"RY_BP_BELOW"},
      {u"BarDiagramPaneColor", u"RGB(255,255,255)", u""},
      {u"BarListPaneColor", u"no colour", u"no colour"},
  };
  for (const auto& c : cases) {
    Configured control(u"[LayoutAttributes]\n" + Text(c.key) + u'=' + Text(c.read));
    // The record is built anew for each case, so a value that was corrected in one cannot hide a
    // failure in the next.
    RyLayoutAttributesData layout(&control.holder);
    control.read(layout).setBarRowMargins(0);
    control.write(layout);
    EXPECT_EQ(control.stored(u"LayoutAttributes", c.key), c.written) << toUtf8(c.key);
  }
}

TEST(LayoutAttributes, TakesOverTheOlderInfoWindowKeyAndKeepsTheZoomWhole) {
  Configured control(
      u"[LayoutAttributes]\nBarShowInfoWindow=YES\nBarRowHeight=0\n"
      u"BarHistogramHorScaleTitlePaneColor=YC_RED\n[Settings]\nZoomFactor=2");
  RyLayoutAttributesData layout(&control.holder);
  EXPECT_TRUE(control.read(layout).getBarShowInfoWindow());
  // No write has happened yet: reading alone moves the older key into the section InfoWindow.
  EXPECT_EQ(control.stored(u"LayoutAttributes", u"BarShowInfoWindow"), u"(none)");
  EXPECT_EQ(control.stored(u"InfoWindow", u"Visible"), u"YES");
  // A height of 0 gives 400, while an empty value gives 500 in the test above, so the two are
  // different cases.
  EXPECT_EQ(layout.getBarRowHeight(), 400);
  EXPECT_EQ(layout.getPaneColor(Component::TopTitle), u"YC_RED");
  EXPECT_EQ(layout.getInitialZoomFactor(), 2000);

  // The zoom is held in thousandths but stored whole. 2 therefore reads as 2000, and 3900 is cut
  // to 3 and not rounded to 4. A negative factor removes the key.
  for (const auto& [factor, stored] : {std::pair{3900, u"3"}, {-1, u"(none)"}}) {
    layout.setInitialZoomFactor(factor);
    control.write(layout);
    EXPECT_EQ(control.stored(u"Settings", u"ZoomFactor"), stored);
  }
}

TEST(LayoutAttributes, ShowingOnlyTheHistogramOverridesSwitchesAndScrollBars) {
  RyLayoutAttributesData layout;
  const auto shown = [&layout] {
    std::vector<int> components;
    // The loop runs from one below the first component to one past the last. Both ends are invalid
    // and must read as not shown, even after the switch at kComponentCount has been set.
    for (int number = -1; number <= kComponentCount; ++number) {
      if (layout.getBarComponentSwitch(Component{number})) components.push_back(number);
    }
    return components;
  };
  // The flag for showing only the histogram has no visible effect as long as the histogram itself
  // is switched off: the first list still holds the usual components.
  layout.setBarHistogramOnlyFlag(true);
  layout.setBarComponentSwitch(Component{kComponentCount}, true);
  layout.setVerticalScrollBarMode(Component::HistogramVerScale, RyBarScrollBarMode::automatic);
  EXPECT_EQ(shown(), (std::vector{1, 2, 4, 5, 6, 8}));

  // Now the flag takes hold, and other components disappear although their own switches have not
  // been touched.
  layout.setBarComponentSwitch(Component::Histogram, true);
  EXPECT_EQ(shown(), (std::vector{1, 2, 5, 6, 15, 16}));
  EXPECT_EQ(layout.getBarNoOfInitialRows(), 0);
  // The histogram and its vertical scale share one scroll bar mode, so what was set for the scale
  // is read here through the histogram. The effective mode is forced to on, while asStored still
  // gives the automatic one, so the override does not destroy the setting.
  EXPECT_EQ(layout.getVerticalScrollBarMode(Component::Histogram), RyBarScrollBarMode::on);
  EXPECT_EQ(layout.getVerticalScrollBarMode(Component::Histogram,
                                            RyLayoutAttributesData::ScrollBar::asStored),
            RyBarScrollBarMode::automatic);
  EXPECT_EQ(layout.getHorizontalScrollBarMode(Component::Diagram), RyBarScrollBarMode::off);
  EXPECT_EQ(layout.getHorizontalScrollBarMode(Component::List), RyBarScrollBarMode::none);
  EXPECT_EQ(layout.getPaneColor(Component::None), u"");
}

TEST(GraphicAttributes, MissingKeysTakeTheDefaultsOfTheirLists) {
  Configured control(
      u"[GraphicAttributes]\nNODNodeMarkType=YC_INVERT\nCHARowCentered=YC_YES\n"
      u"BARReversedCurveOrder=YC_NO\nCHADefPrePortRefObject=YC_TOP_OBJECT\n"
      u"CHADefSucPortRefObject=1");
  RyGraphicAttributesData& graphics = control.holder.getGraphicAttributesData();
  // The value is set before reading, to show that a missing key brings back the default 10 and
  // does not leave the earlier 30 in place.
  graphics.setStringValue(SettingId::borderThickness, u"30");
  control.read(graphics);
  EXPECT_EQ(graphics.getStringValue(SettingId::borderThickness), u"10");
  EXPECT_EQ(graphics.getStringValue(SettingId::borderColor), u"-9999");
  EXPECT_EQ(graphics.getStringValue(SettingId::areaMarkType), u"YC_SURROUND");
  EXPECT_EQ(graphics.getStringValue(SettingId::nodeVerticalAlignment), u"YC_CENTERLINE");
  EXPECT_TRUE(graphics.getCHARowCenteredFlag());
  EXPECT_FALSE(graphics.getBARReversedCurveOrderFlag());
  // The layer of a port is recognised by its name. A number such as 1 is no valid choice and gives
  // the default, bottom.
  EXPECT_EQ(graphics.getCHADefPrePortRefObject(), LinkLayer::top);
  EXPECT_EQ(graphics.getCHADefSucPortRefObject(), LinkLayer::bottom) << "1 is none of them";
  EXPECT_EQ(graphics.getBarLinkWidth(), -1);
}

TEST(FontData, IsOneValue) {
  // A name with a comma has to be quoted, or its rest would be taken for the next part. Parts
  // missing at the end take their defaults, but a missing name discards the whole value. A weight
  // of 551 becomes 700 and 550 becomes 400, so the limit lies between them. ARGB is written only
  // where its first part is not 0.
  const std::pair<TextView, TextView> cases[] = {
      {u"\"A, B\",700,0,12,0,0,RGB(255,0,0)", u"\"A, B\",700,0,12,0,0,RGB(255,0,0)"},
      {u"Courier", u"Courier,400,0,10,0,0,RGB(0,0,0)"},
      {u",700,1,20", u"Arial,400,0,10,0,0,RGB(0,0,0)"},
      {u"X,551,2,8,1,1,ARGB(0,0,0,0)", u"X,700,1,8,1,1,RGB(0,0,0)"},
      {u"X,550,0,8,0,0,ARGB(9,1,2,3)", u"X,400,0,8,0,0,ARGB(9,1,2,3)"},
  };
  for (const auto& [read, written] : cases) {
    KlBAFontData font;
    font.fromValue(read);
    EXPECT_EQ(font.toValue(), written);
    // Reading the written form must give an equal font, so that repeated saving does not change it
    // step by step.
    KlBAFontData again;
    again.fromValue(written);
    EXPECT_EQ(again, font);
  }
}

TEST(NodeEditData, KeepsTheChoiceOfFields) {
  Configured control(u"[NodeEditDialog]\nVisibleInDlgFlags=1010");
  // These parameters have no configuration and just supply defaults. The editor has no key for
  // sorting in its own section and takes the answer from them. It keeps a reference to work with,
  // so they are created first.
  const RyParameterData parameters;
  RyNodeEditData editor(parameters);
  EXPECT_EQ(control.read(editor).getVisibleInDlgFlags(), (std::vector{true, false, true, false}));
  EXPECT_TRUE(editor.getSortEntries()) << "as the parameters say";
  EXPECT_FALSE(editor.isModified());
  // The new choice is shorter than the one that was read, and the stored text shrinks with it to
  // two digits.
  editor.setVisibleInDlgFlags({false, true});
  control.write(editor);
  EXPECT_EQ(control.stored(u"NodeEditDialog", u"VisibleInDlgFlags"), u"01");
}

TEST(TextEntries, HaveTheirPublicIndexes) {
  // Each case has a context, an entry in it and the public index, or -1 if there is none. Indexes
  // mostly run along with the entries: in context 1, entry 11382 gives 2700 and 11398, sixteen
  // further, gives 2716. Some break the pattern, as 11381 does with 2717, so a single offset for
  // each context would not be enough. An unknown context like 7 gives -1 as well.
  const std::tuple<int, int, int> cases[] = {
      {1, 11382, 2700},     {1, 11398, 2716},  {1, 11381, 2717},  {1, 11399, -1},
      {1, 11411, 2728},     {1, 15185, 2734},  {1, 15008, 2736},  {2002, 2, 2016},
      {2005, 15079, 2052},  {2110, 213, 2565}, {2110, 214, 2514}, {2110, 300, -1},
      {2120, 25088, 12620}, {2201, 6, 2218},   {2201, 7, -1},     {2206, 77, 2226},
      {3000, 5, 3005},      {7, 1, -1},
  };
  for (const auto& [context, id, index] : cases) {
    EXPECT_EQ(RyTextEntryHandler().getTextEntryIndex(context, id), index) << context << ' ' << id;
  }
}

TEST(TextPlot, OnlyOneBoxShowsTheLegend) {
  Configured control(
      u"[TextPlotBox2]\nContents=legend\n[TextPlotBox5]\nContents=LEGEND\n"
      u"ObjectWidth=5000\n[TextPlotBox9]\nContents=TITLE\nTextLine7=Plan");
  RyTextPlotData boxes(control.holder);
  EXPECT_EQ(control.read(boxes).getLegendBoxIndex(), 1);
  EXPECT_EQ(boxes.getTextPlotEditData(4)->getContents(), TextPlotContents::empty);

  RyTextPlotData edited(control.holder);
  edited.copy(boxes);
  // Giving the legend to box 3 takes it from box 1 within the copy. The original still answers 1,
  // so the copy shares no boxes with it.
  edited.getTextPlotEditData(3)->setContents(TextPlotContents::legend);
  EXPECT_EQ(boxes.getLegendBoxIndex(), 1);
  control.write(edited);
  EXPECT_EQ(control.stored(u"TextPlotBox2", u"Contents"), u"(none)");
  // The box that lost its claim to the legend is empty, and its other keys go with its contents on
  // writing.
  EXPECT_EQ(control.stored(u"TextPlotBox5", u"ObjectWidth"), u"(none)");
  EXPECT_EQ(control.read(boxes).getLegendBoxIndex(), 3);
  EXPECT_EQ(boxes.getTextPlotEditData(boxes.getTitleBoxIndex())->getTextLinesText(6), u"Plan");
  EXPECT_EQ(boxes.getTextPlotEditData(9), nullptr);
  EXPECT_EQ(boxes.getTextPlotEditData(0)->getFontData(7), nullptr);
}

TEST(TextPlot, TakesTheLegendOfOlderConfigurationsOver) {
  support::ChartFixture plan(
      u"[LayoutAttributes]\nBarLegend=YES\nBarLegendTitle=Key\n[BarLegend]\nMaxRows=4\n"
      u"[TextPlotBox]\nLegendFont=Courier,700\nLayerLegendClassical=YES");
  // The older switch BarLegend=YES has given the legend a box, though no section for one of the
  // numbered boxes names it.
  EXPECT_EQ(plan.project().getTextPlotData().getLegendBoxIndex(), 6);

  // The text as it stands after the takeover is read by a second record. It must find the same box
  // and the values that came from three older sections, such as the four rows, the bold font and
  // the title. BarLegend now says NO, so the older legend is not asked for once more.
  Configured control(KlBAIniFile(plan.holder).getContents());
  RyTextPlotData again(control.holder);
  EXPECT_EQ(control.read(again).getLegendBoxIndex(), 6);
  EXPECT_EQ(control.stored(u"LayoutAttributes", u"BarLegend"), u"NO");
  const RyLegendData& legend = again.getLegendData();
  EXPECT_EQ(legend.getMaxRows(), 4);
  EXPECT_EQ(legend.getLegendFont().getBody(), KlBAFontData::Bold);
  EXPECT_EQ(legend.getMaxLayerWidth(), 3000);
  EXPECT_EQ(legend.getMinimalFieldWidth(), 16000);
  EXPECT_EQ(legend.getLegendTitle(), u"Key");
  EXPECT_TRUE(legend.isLegendTitleVisible());
}

}  // namespace
}  // namespace app
