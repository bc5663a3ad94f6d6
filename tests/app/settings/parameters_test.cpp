/*
 * Checks how parameters get from configuration text into a record, through its setters and back
 * into text, and how field references resolve against a data definition. One helper reads itself
 * from its text on construction; a second, derived from it, also builds a small definition and
 * connects to it before a test looks at a value. Fields of the node table go by their plain index,
 * those of the relation table by 10000 plus their index. The schedule tests reuse these helpers,
 * while the tests that rename or drop fields work on a chart fixture with a whole project.
 */
#include "app/settings/parameters.h"

#include <gtest/gtest.h>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/elements/highlight.h"
#include "app/settings/configured.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/schedule_data.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

using enum ParameterFlag;

// The order of the bases matters: Configured comes first, so that its holder exists when
// RyParameterData is given the holder's address. The constructor then reads the record from the
// text, so a test sees parsed values at once. An empty text leaves the defaults.
struct Parameters : Configured, RyParameterData {
  explicit Parameters(TextView text = {}) : Configured(text), RyParameterData(&holder) {
    read<RyParameterData>(*this);
  }
  void save() {
    // The height is set to the value it already has, so only the effect of calling the setter
    // counts here. It precedes the write because most tests that save have changed nothing
    // themselves.
    setPhantomLayerHeight(getPhantomLayerHeight());
    write<RyParameterData>(*this);
  }
};

TEST(Parameters, AnEmptyConfigurationGivesTheDefaults) {
  Parameters parameters;
  EXPECT_TRUE(parameters.getFlag(allowNewNodes));
  EXPECT_TRUE(parameters.getFlag(overlapLayerEnabled));
  EXPECT_FALSE(parameters.getFlag(extendedDataTables));
  EXPECT_EQ(parameters.getRelationType(), RelationType::none);
  EXPECT_EQ(parameters.getStructureType(), StructureType::none);
  EXPECT_EQ(parameters.getDataDelimiter(), u';');
  EXPECT_EQ(parameters.getNodeEditDialogCaller(), EditDialogCaller::diagram);
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::linkType), kFieldNotConfigured);
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::layoutInfos), kNoField);
  EXPECT_EQ(parameters.getRyTrackingSpaceHighlight().getFillPattern(), 2001);
  EXPECT_FALSE(parameters.isModified());
}

TEST(Parameters, WhatIsOutOfRangeReadsAsNothingAndIsNotSet) {
  Parameters parameters;
  // One number below the valid range and one above it go through flags, pseudo fields and table
  // kinds alike. Setters must refuse them without marking the record as modified, and getters must
  // answer with false, kNoField or kNoTable instead of reaching outside their storage.
  for (const int number : {-1, 113}) {
    EXPECT_FALSE(parameters.setFlag(ParameterFlag{number}, true));
    EXPECT_FALSE(parameters.getFlag(ParameterFlag{number}));
    parameters.setEncryptedYcDCEntry(PseudoField{number}, 5);
    EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField{number}), kNoField);
    EXPECT_EQ(parameters.getDataTableYcDCIndex(TableKind{number}), kNoTable);
  }
  // This flag is on by default, so setting it to true changes nothing. The setter reports that
  // with false, and the record stays unmodified.
  EXPECT_FALSE(parameters.setFlag(allowNewNodes, true));
  EXPECT_FALSE(parameters.isModified());
}

TEST(Parameters, ValuesAreWrittenInTheirUsualForm) {
  // Each case reads one value and expects the form in which it is saved. A delimiter given as 44
  // comes back as the quoted character ',' while 9, a tab, stays a number. Flags joined by | come
  // back joined by commas and in a fixed order, and the unknown relation type "other" becomes NO.
  // The text "(none)" stands for a key that is no longer there after saving, as with
  // InvertZoomingPerMouseWheel=NO.
  const struct {
    TextView section, key, read, written;
  } cases[] = {
      {u"Parameter", u"DataDelimiter", u"9", u"9"},
      {u"Parameter", u"DataDelimiter", u"44", u"','"},
      {u"Parameter", u"DataDelimiter", u"' '", u"' '"},
      {u"Parameter", u"StructureCodeDelimiters", u"\" \"", u" "},
      {u"Parameter", u"RelationType", u"successor_list", u"SUCCESSOR_LIST"},
      {u"Parameter", u"RelationType", u"other", u"NO"},
      {u"Parameter", u"StructureType", u"2", u"PARENT-CHILD"},
      {u"Parameter", u"StructureType", u"hi", u"HIERARCHY"},
      {u"Parameter", u"FormatsMMFactor", u"10", u"100"},
      {u"Parameter", u"OLEDragMode", u"65537", u"1"},
      {u"Parameter", u"ShowGroupEditDialog", u"RY_TABLE_DBL_CLICKED|RY_NODE_DBL_CLICKED",
       u"RY_NODE_DBL_CLICKED,RY_TABLE_DBL_CLICKED"},
      {u"Parameter", u"ShowLinkEditDialog", u"never", u"RY_NO_EDITOR"},
      {u"Parameter", u"InvertZoomingPerMouseWheel", u"NO", u"(none)"},
      {u"BarParameter", u"DeleteSolvedSubBandsWhenGettingEmpty", u"YES", u"(none)"},
      {u"BarParameter", u"OptimizeTimeScaleStartEnd", u"NO", u"YES:0"},
      {u"BarParameter", u"OverlapLayerPosition", u"37", u"YC_TOP_BORDER"},
      {u"BarParameter", u"OverlapLayerPosition", u"YC_NOWHERE", u"0"},
      {u"BarParameter", u"GroupwiseCalendarGrids", u"yes", u"yes"},
  };
  for (const auto& c : cases) {
    // A new record for each case keeps one case's values from leaking into the next, since several
    // cases use the same key.
    Parameters parameters(u'[' + Text(c.section) + u"]\n" + Text(c.key) + u'=' + Text(c.read));
    parameters.save();
    EXPECT_EQ(parameters.stored(c.section, c.key), c.written) << toUtf8(c.key) << toUtf8(c.read);
  }
}

TEST(Parameters, TheUpdatePeriodHasAUnit) {
  // A number without a unit counts as minutes: 5 gives 5 * 60 * 1000 = 300,000 milliseconds,
  // whereas 5h gives 18,000,000. The last case would need 35,996,400,000 milliseconds, more than
  // an int holds, and is therefore held at the largest int instead of wrapping around.
  const std::pair<TextView, int> cases[] = {
      {u"5h", 18'000'000}, {u"5", 300'000}, {u"30s", 30'000}, {u"9999h", 2'147'483'647}};
  for (const auto& [period, milliseconds] : cases) {
    // One value carries both settings: the part before the colon is the flag, the part after it
    // the period.
    Parameters parameters(u"[BarParameter]\nUpdateProjectConfirmationAndPeriod=YES:" +
                          Text(period));
    EXPECT_TRUE(parameters.getFlag(updateProjectConfirmationAndPeriod));
    EXPECT_EQ(parameters.getUpdatePeriod(), milliseconds);
  }
}

TEST(Parameters, TheExtensionsOfEditingNeedBothSwitches) {
  // This text names single extensions but has neither of the two general switches. The cases below
  // add one or both, so a difference in the flags comes from the switches alone.
  const Text one = u"[Parameter]\nEnterEditsNextCellBelow=YES\nStandByModeForDateCells=YES\n";
  const Text both = one + u"ExtendedEditingBehaviour=YES\nBARShowInPlaceEditor=YES\n";
  EXPECT_FALSE(Parameters(one + u"ExtendedEditingBehaviour=YES").getFlag(enterEditsNextCellBelow));

  Parameters all(both);
  EXPECT_TRUE(all.getFlag(barShowInPlaceEditorOnTable));
  // With both switches on, the flags 51 to 66 are all on, although the text names no more than two
  // extensions. The numbers are those of the enumeration, so inserting a flag in that range shifts
  // what this loop checks.
  for (int number = 51; number <= 66; ++number) EXPECT_TRUE(all.getFlag(ParameterFlag{number}));

  // IndividualExtensions turns the blanket rule off. Of the flags 51 to 66 just the one named in
  // the text is then on, and it is on even without BARShowInPlaceEditor, as the first of the two
  // texts shows.
  const Text chosen = u"ExtendedEditingBehaviour=YES\nIndividualExtensions=YES";
  for (const Text& text : {one + chosen, both + chosen}) {
    Parameters some(text);
    for (int number = 51; number <= 66; ++number) {
      EXPECT_EQ(some.getFlag(ParameterFlag{number}),
                ParameterFlag{number} == enterEditsNextCellBelow);
    }
  }
}

TEST(Parameters, TheOlderSwitchForEditingInPlaceMeansTheTableWhereThatHasNone) {
  // Each text continues the older key name, so the first case reads BARShowInPlaceEditor=YES. That
  // key decides only where BARShowInPlaceEditorOnTable is missing; if both are there, the newer
  // one wins in either direction. After saving, the older key is gone in all three cases.
  const std::pair<TextView, bool> cases[] = {{u"=YES", true},
                                             {u"=YES\nBARShowInPlaceEditorOnTable=NO", false},
                                             {u"=NO\nBARShowInPlaceEditorOnTable=YES", true}};
  for (const auto& [read, isOn] : cases) {
    Parameters parameters(u"[Parameter]\nBARShowInPlaceEditor" + Text(read));
    EXPECT_EQ(parameters.getFlag(barShowInPlaceEditorOnTable), isOn) << toUtf8(read);
    parameters.save();
    EXPECT_EQ(parameters.stored(u"Parameter", u"BARShowInPlaceEditor"), u"(none)");
  }
}

TEST(Parameters, OlderKeysCountWhereTheNewOnesAreMissingAndThenGo) {
  // Here LinkSuccessorFieldID1=5 competes with IF_RL2=7, and the latter gives the successor.
  // LinkTypeFieldID has no rival and therefore counts.
  Parameters parameters(
      u"[Parameter]\nLinkTypeFieldID=4\nLinkSuccessorFieldID1=5\nStructureCodeFieldID=6\n"
      u"[BarParameter]\nVendrixLinkRouting=YES\n[EncryptedDataFieldIDs]\nIF_RL2=7");
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::successor), 7);
  // The result true proves that the flag was on before, which only the older key
  // VendrixLinkRouting=YES can have caused, as the text names no other key for it.
  EXPECT_TRUE(parameters.setFlag(specialLinkRouting, false));
  parameters.save();

  EXPECT_EQ(parameters.stored(u"Parameter", u"LinkTypeFieldID"), u"(none)");
  EXPECT_EQ(parameters.stored(u"Parameter", u"StructureCodeFieldID"), u"6");
  // Reading the saved text again shows that the values have moved and are not lost: the link type
  // is still 4 though LinkTypeFieldID is gone. The routing stays off, so the older YES has not
  // survived to override the new value.
  Parameters again(parameters.contents());
  EXPECT_EQ(again.getEncryptedYcDCEntry(PseudoField::linkType), 4);
  EXPECT_FALSE(again.getFlag(specialLinkRouting));
}

// A definition with the roles that a main table can name, and with or without a relation table.
struct Connected : Parameters {
  // Table 0 gets eight fields before the slots and qualifiers refer to them by index. Connecting
  // comes last, when the definition is complete and, if asked for, has lost its relation table.
  // The bases are built before the member data, which needs their holder.
  Connected(TextView text, RelationType type, bool withRelations) : Parameters(text) {
    GqTableInfo& nodes = *data.getOrCreateTableInfo(0);
    for (int id = 0; id < 8; ++id) nodes.createField({.name = u"F" + toText(id), .id = id});
    nodes.relationType = type;
    nodes.setSlotField(PseudoField::duration, 4);
    nodes.setSlotField(PseudoField::successor, 2);
    nodes.setSlotField(PseudoField::lag, 3);
    nodes.setQualifier(u"IF_CALENDAR_FOR_NODE", 5);
    nodes.setQualifier(u"IF_ROW", 6);
    nodes.setQualifier(u"IF_PS", 7);
    // Table 1 is the relation table. Without it, link roles have no field to point to, which the
    // tests tell apart from roles that nobody has configured.
    if (!withRelations) data.getModule().definition().deleteTable(1);
    connectToDataDefinition(&data);
    holder.setSavedInterface(&data);
  }

  RyInterface data{holder};
};

TEST(Parameters, TheDefinitionSuppliesWhatIsNotConfigured) {
  // The configured 1 is an index within the relation table, hence 10001 for the predecessor. The
  // successor is not configured and comes out as 10002: with pairs, the relation table supplies
  // it, not slot 2 of the node table. Duration and calendar come from the node table, as 4 and 5.
  Connected pairs(u"[EncryptedDataFieldIDs]\nIF_RL1=1\nIF_RL3=-1", RelationType::pairs, true);
  EXPECT_EQ(pairs.getRelationType(), RelationType::pairs);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::predecessor), 10001);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::successor), 10002);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::linkType), kNoField);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::duration), 4);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::calendar), 5);
  EXPECT_EQ(pairs.getEncryptedYcDCEntry(PseudoField::tooltipText), kNoField);
  EXPECT_EQ(pairs.getDataTableYcDCIndex(TableKind::headings), kNoTable);
  EXPECT_EQ(pairs.data.getParameterData(), &pairs);

  // With a successor list the successor is a field of the node table itself, so it reads as the
  // plain 2. The lag still comes from the relation table, as 10003, although the node table has a
  // slot for it too.
  Connected lists({}, RelationType::successorList, true);
  EXPECT_EQ(lists.getEncryptedYcDCEntry(PseudoField::successor), 2);
  EXPECT_EQ(lists.getEncryptedYcDCEntry(PseudoField::lag), 10003);

  // Here the configured calendar field 3 takes precedence over the 5 of the definition. It has
  // already moved from its older key to CalendarFieldID without a save, so reading and connecting
  // alone alter the stored text.
  Connected alone(u"[Calendar]\nCalendarForNodeFieldId=3", RelationType::pairs, false);
  EXPECT_EQ(alone.getEncryptedYcDCEntry(PseudoField::successor), kNoField);
  EXPECT_EQ(alone.getEncryptedYcDCEntry(PseudoField::calendar), 3);
  EXPECT_EQ(alone.stored(u"Calendar", u"CalendarForNodeFieldId"), u"(none)");
  EXPECT_EQ(alone.stored(u"Parameter", u"CalendarFieldID"), u"3");
}

TEST(Parameters, TheTableOfTheNodesIsNotThatOfTheLinksToo) {
  // Index 0 is the table of the nodes. Naming it for the relations as well would make one table
  // serve two roles, so the relation ends up with no table.
  Connected same(u"[Parameter]\nTableDCIndexForRelation=0", RelationType::pairs, true);
  EXPECT_EQ(same.getDataTableYcDCIndex(TableKind::relation), kNoTable);
}

TEST(Parameters, AnInterfaceWithoutTablesChangesNothing) {
  Parameters parameters;
  RyInterface data(parameters.holder);
  data.discardDefinition();
  RyLayoutAttributesData layout;
  parameters.connectToDataDefinition(&data);
  layout.connectToDataDefinition(&data);
  // The entry must stay at kFieldNotConfigured and not turn into kNoField: without tables,
  // connecting has nothing to decide with, and the question remains open for a later definition.
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::calendar), kFieldNotConfigured);
  EXPECT_EQ(layout.getBarNodeRowFieldId(), kFieldNotConfigured);
}

TEST(FieldReferences, FollowTheirFieldsByName) {
  support::ChartFixture plan(u"[LayoutAttributes]\nBARNodeRowFieldId=5\nBarSeparationGroupBy=7");
  RyLayoutAttributesData& layout = plan.project().getLayoutAttributesData();
  RyDataTableHandler& tables = plan.project().getDataTableHandler();
  RyDataTable& nodes = *tables.getDataTableByKind(TableKind::mainData);
  // Asks the layout whether it refers to the given field of the node table. The descriptor is
  // built anew for each question, because a hit left from an earlier one would falsify the answer.
  const auto isUsed = [&](TextView field) {
    KlBAElementUsageCheckAndBreakDescriptor check;
    check.elementType = ElementType::dataTableField;
    check.ownerName = nodes.getName();
    check.name = field;
    layout.handleRefElementUsage(check);
    return check.hit;
  };
  // The references are still indexes here, so this conversion finds nothing to do, and a search by
  // name must not hit.
  layout.convertFieldReferences(tables, FieldConversion::toIndexes);
  EXPECT_FALSE(isUsed(u"Done")) << "no names yet";

  // Index 5 now becomes the name Done and 7 the name Team. The renaming below then leaves no Team
  // and gives the name Done to the former Float. On the way back the first reference therefore
  // follows the name to index 8, and the second finds no field and becomes kNoField.
  layout.convertFieldReferences(tables, FieldConversion::toNames);
  EXPECT_TRUE(isUsed(u"Done"));
  EXPECT_FALSE(isUsed(u"Name"));
  nodes.getDataTableFieldByName(u"Team")->setName(u"Gone");
  nodes.getDataTableFieldByName(u"Done")->setName(u"Other");
  nodes.getDataTableFieldByName(u"Float")->setName(u"Done");
  layout.convertFieldReferences(tables, FieldConversion::toIndexes);

  EXPECT_EQ(layout.getBarSepGroupBy(), kNoField);
  // The stored text is read directly, without writing the layout first, to show that the
  // conversion has changed the configuration too. The fallback 0 differs from the expected 8, so a
  // missing key could not pass.
  KlBAIniFile ini(plan.holder);
  ini.setSection(u"LayoutAttributes");
  EXPECT_EQ(ini.readInt(u"BARNodeRowFieldId", 0), 8);
}

TEST(FieldReferences, ThoseIntoOneTableCanBeDropped) {
  support::ChartFixture plan;
  RyParameterData& parameters = plan.project().getParameterData();
  parameters.setEncryptedYcDCEntry(PseudoField::id, 5);
  // Only entries into the named table are reset. The id falls back to the table's key, field 0,
  // instead of to nothing, while the successor keeps 10001 because it points into the relation
  // table. The second reset, for that table, then drops it.
  parameters.resetEncryptedYcDCEntries(TableKind::mainData, plan.project().getDataTableHandler());
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::id), 0) << "the table's key";
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::structureCode), kNoField);
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::successor), 10001);
  parameters.resetEncryptedYcDCEntries(TableKind::relation, plan.project().getDataTableHandler());
  EXPECT_EQ(parameters.getEncryptedYcDCEntry(PseudoField::successor), kNoField);
}

TEST(ScheduleData, FieldsComeFromTheDefinitionUntilTheConfigurationNamesThem) {
  // Naming the planned end alone does not keep the definition from supplying the duration, 4, and
  // the planned start, 7.
  Connected plain(u"[Scheduler]\nPlannedEndField=1", RelationType::pairs, true);
  RyScheduleData schedule(plain.holder);
  plain.read(schedule);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry::duration), 4);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry::plannedStart), 7);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry::plannedEnd), kNoField);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry::linkDuration), 10003);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry{16}), kNoField);
  // The setter takes an index within the relation table and the getter returns it in its combined
  // form, 10002.
  schedule.setFieldIndex(ScheduleEntry::linkDuration, 2);
  EXPECT_EQ(schedule.getFieldIndex(ScheduleEntry::linkDuration), 10002);
  plain.write(schedule);
  // Writing also stores fields that came from the definition. From then on the configuration names
  // them.
  EXPECT_EQ(plain.stored(u"Scheduler", u"DurationField"), u"4");

  const TextView named =
      u"[Scheduler]\nDurationField=1\nLinkDurationField=5\nRelationTypeField=10002";
  // The planned start is no longer filled from the definition once these keys are given. Link
  // entries may be written as a plain index, 5, or already combined, 10002; both end up in
  // combined form. Without a relation table they give -1 even though they are configured.
  for (const bool withRelations : {true, false}) {
    Connected connected(named, RelationType::pairs, withRelations);
    RyScheduleData configured(connected.holder);
    connected.read(configured);
    EXPECT_EQ(configured.getFieldIndex(ScheduleEntry::plannedStart), kNoField);
    EXPECT_EQ(configured.getFieldIndex(ScheduleEntry::linkDuration), withRelations ? 10005 : -1);
    EXPECT_EQ(configured.getFieldIndex(ScheduleEntry::relationType), withRelations ? 10002 : -1);
  }
}

TEST(ScheduleData, DatesHaveTheFormatOfTheConfiguration) {
  Configured control(
      u"[Settings]\nDateIniFileFormat=YYYY-MM-DD\n[Scheduler]\nScheduleStart=2024-03-01\n"
      u"CalculationOrder=GS_BACKWARD\nNodeFixDateType=GS_NONSENSE");
  // The record gives dates out in one fixed form, whatever format the configuration uses. An
  // unknown name such as GS_NONSENSE reads as -1, and a missing flag like totalFloat is on.
  RyScheduleData schedule(control.holder);
  EXPECT_EQ(control.read(schedule).getScheduleStart(), u"01.03.2024;00:00:00;");
  EXPECT_EQ(schedule.getCalculationOrder(), 5);
  EXPECT_EQ(schedule.getNodeFixDateType(), -1);
  EXPECT_TRUE(schedule.getFlag(ScheduleFlag::totalFloat));

  // The setter takes the fixed form as well; the format of the configuration is applied only on
  // writing.
  schedule.setScheduleEnd(u"31.12.2024;00:00:00;");
  control.write(schedule);
  EXPECT_EQ(control.stored(u"Scheduler", u"ScheduleEnd"), u"2024-12-31");
  EXPECT_EQ(control.stored(u"Scheduler", u"DurationField"), u"(none)") << "no definition yet";
}

}  // namespace
}  // namespace app
