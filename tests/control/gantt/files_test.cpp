/*
 * Takes plans and configurations out to files and back, and checks that nothing is lost, that
 * failures leave the chart as it was, and that messages name the right place. Most tests write
 * into a ScratchFolder, load the result into a second chart and compare pictures, records or
 * configuration texts. A configuration is a pair: the .ini file and a definition of the data
 * fields in an .ifd file beside it, which export writes and import reads together. Problems come
 * back by three ways, which the tests keep apart: exceptions, the error event and text on stderr.
 */
#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

TEST(Files, ANewControlDrawsTheSamePicture) {
  const ScratchFolder folder;
  YcGantt chart = smallPlan();
  // The name holds letters outside ASCII, and also the separator of the file and quotation marks,
  // so it survives only if it is quoted and its quotes are escaped.
  chart.InsertNodeRecord({"4", "Łódź; \"east\"", march(2), march(9), 5, 20});
  chart.SetZoomFactor(120);
  chart.Save(folder / "plan.csv");
  chart.ExportConfiguration(folder / "plan.ini");

  // The two charts take opposite ways: one has its configuration before it opens the records, the
  // other gets it afterwards. The later import builds the nodes anew, so the handle taken before
  // it is empty, though the records are there again.
  YcGantt fromStorage(chart.ConfigurationStorage());
  YcGantt fromFiles(support::testLook());
  fromFiles.Open(folder / "plan.csv");
  const YcNode old = fromFiles.NodeByID("1");
  fromFiles.ImportConfiguration(folder / "plan.ini");
  EXPECT_FALSE(old);
  fromStorage.Open(folder / "plan.csv");
  for (YcGantt* const other : {&fromStorage, &fromFiles}) {
    other->SetSize(1000, 240);
    EXPECT_TRUE(areSame(other->RenderPng(), chart.RenderPng()));
    EXPECT_EQ(other->NodeByID("4").AllData(), chart.NodeByID("4").AllData());
    EXPECT_EQ(other->ConfigurationStorage().Configuration,
              chart.ConfigurationStorage().Configuration);
  }

  chart.ImportConfiguration(folder / "plan.ini");
  EXPECT_EQ(chart.NodeCollection().Count(), 4) << "the saved file is the one that is open";
}

TEST(Files, AConfigurationMayComeWithTheMarkOfItsFile) {
  const std::string mark = "\xEF\xBB\xBF";
  const auto& [configuration, definition] = testLook();
  // An empty definition stays empty here, as a mark alone would make it a text to be read.
  const YcGantt marked({mark + configuration, definition.empty() ? "" : mark + definition});
  EXPECT_TRUE(marked.ConfigurationStorage() == YcGantt(testLook()).ConfigurationStorage());
}

// The durations in the file are the same numbers as before.
TEST(Files, AnImportThatCountsTheOpenFileInAnotherTimeUnitSaysSo) {
  const ScratchFolder folder;
  YcGantt chart = smallPlan();
  chart.Save(folder / "plan.csv");
  int errors = 0;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs&) { ++errors; });
  // The count goes on through the loop. Hours differ from the first unit and give one message,
  // going back gives the second, and the last import changes no unit and adds none.
  for (const auto& [unit, expected] :
       {std::pair(kInHours, 1), std::pair("", 2), std::pair("", 2)}) {
    YcGantt(testLookWith(unit)).ExportConfiguration(folder / "plan.ini");
    chart.ImportConfiguration(folder / "plan.ini");
    EXPECT_EQ(errors, expected);
  }
}

TEST(Files, NewElementsHaveAllTheirKeysAtOnce) {
  const YcGantt chart;
  // Collections are handles, so a const chart can still be added to. The fold calls Add once for
  // each list.
  const auto addTo = [](const auto&... lists) { (lists.Add("New"), ...); };
  addTo(chart.BoxCollection(), chart.BoxFormatCollection(), chart.CalendarCollection(),
        chart.CalendarGridCollection(), chart.CalendarProfileCollection(),
        chart.DateLineCollection(), chart.DateLineGridCollection(), chart.FilterCollection(),
        chart.LayerCollection(), chart.LineFormatCollection(), chart.LinkAppearanceCollection(),
        chart.MapCollection());
  const YcConfigurationStorage first = chart.ConfigurationStorage();
  // If a new element got some of its keys only on being read back, the second text would differ
  // from the first.
  EXPECT_EQ(YcGantt(first).ConfigurationStorage().Configuration, first.Configuration);
}

TEST(Files, ADefinitionIsReadInEveryFormAndReplacedInItsPlace) {
  const ScratchFolder folder;
  YcGantt chart(support::testLook());
  const std::string own = chart.ConfigurationStorage().InterfaceDefinition;
  const auto fieldsOf = [](const YcGantt& chart) {
    std::string names;
    for (const YcDataTableField& field :
         chart.DataTableCollection().FirstDataTable().DataTableFieldCollection())
      names += field.Name() + " ";
    return names;
  };
  // The definition may stand alone, within a section between others, or in the numbered form of
  // the third case. There the fields of the links belong to another table, so only the two of the
  // activities are expected.
  const struct {
    std::string definition, fields;
  } cases[] = {
      {own, "ID Name Start End Duration Done Code Team "},
      {"[Before]\r\nx=1\r\n[Definition]\r\n" + own + "[Behind]\r\ny=2\r\n",
       "ID Name Start End Duration Done Code Team "},
      {"6.200 15\n  264 * * * Activities\n-6418 TID A32 1 Ident\n-6418 STA YYYY-MM-DD 33 Begin\n"
       "  267 * * * Links\n-6426 PRE A32 1 Predecessor\n-6426 SUC A32 33 Successor\n 6431 TID\n"
       " 6433 STA\n 6435 PRE\n 6436 SUC\n",
       "Ident Begin "},
  };
  for (const auto& c : cases) {
    chart.ExportConfiguration(folder / "plan.ini");
    // This has to follow the export, which writes a definition of its own to the same place.
    writeBytes(folder / "plan.ifd", c.definition);
    YcGantt other(support::testLook());
    other.ImportConfiguration(folder / "plan.ini");
    EXPECT_EQ(fieldsOf(other), c.fields);
  }

  // Now the file exists before the export, which may replace only the definition in it. The
  // sections before and behind must come through byte for byte, and the added field stands last.
  writeBytes(folder / "plan.ifd", cases[1].definition);
  chart.DataTableCollection().FirstDataTable().DataTableFieldCollection().Add("Due");
  chart.ExportConfiguration(folder / "plan.ini");
  const std::string file = readBytes(folder / "plan.ifd");
  EXPECT_TRUE(file.starts_with("[Before]\r\nx=1\r\n[Definition]\r\nCSV;")) << file;
  EXPECT_TRUE(file.ends_with("[Behind]\r\ny=2\r\n")) << file;
  YcGantt other(support::testLook());
  other.ImportConfiguration(folder / "plan.ini");
  EXPECT_EQ(fieldsOf(other), cases[0].fields + "Due ");
}

// The configuration adds names of its own for the types of links: "AX", "Start to start" and "4"
// all mean the same as "SS", while "OW" belongs to another type. Spelling in small letters counts
// too.
TEST(Files, LinksKeepTheirTypesWhateverTheConfigurationCallsThem) {
  const ScratchFolder folder;
  const YcConfigurationStorage storage = testLookWith(
      "[Relationships]\nSSString=Start to start,AX\nSSValueString=4\n00String=Own,OW\n");
  // Both charts need this configuration, or the second couldn't read the names that the first one
  // saves.
  YcGantt chart = smallPlan(storage), again(storage);
  for (const char* const type : {"SS", "AX", "4", "AA", "OW", "Start to start", "ss"}) {
    chart.UpdateLinkRecord({"1", "2", type});
    chart.Save(folder / "plan.csv");
    again.Open(folder / "plan.csv");
    for (YcGantt* const each : {&chart, &again}) {
      each->Scheduler().ScheduleProject(march(1), kNoDate);
      // The type is judged by its effect. A link from start to start lets activity 2 begin with
      // activity 1 on march(1), and only "OW" makes it begin on another day.
      const bool startsWithIt = each->NodeByID("2").DataField(kStart) == FieldValue(march(1));
      EXPECT_EQ(startsWithIt, type != std::string("OW")) << type << (each == &again);
    }
  }
  EXPECT_THROW(chart.UpdateLinkRecord({"1", "2", "XX"}), YcOutOfRangeException);
  EXPECT_THROW(chart.InsertLinkRecord({"1", "3", "XX"}), YcOutOfRangeException);
  // The refused link must not be left behind half made.
  EXPECT_FALSE(chart.LinkByID("1|3"));
}

TEST(Files, AFailureThrowsAndChangesNothing) {
  const ScratchFolder folder;
  YcGantt chart = smallPlan();
  const YcNode node = chart.NodeByID("1");
  const std::string picture = chart.RenderPng();
  // Each broken pair has one bad half only: first the definition is useless, then the
  // configuration is empty beside a good definition. So both checks are reached.
  writeBytes(folder / "broken.ini", "[Settings]\n");
  writeBytes(folder / "broken.ifd", "no definition");
  writeBytes(folder / "empty.ini", "");
  writeBytes(folder / "empty.ifd", chart.ConfigurationStorage().InterfaceDefinition);
  chart.ExportConfiguration(folder / "plan.ini");
  chart.Save(folder / "plan.csv");

  EXPECT_THROW(chart.Open(folder / "missing.csv"), YcInternalErrorException);
  EXPECT_THROW(chart.Open(folder / "."), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "missing.ini"), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "broken.ini"), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "empty.ini"), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "plan.csv"), YcInternalErrorException);
  EXPECT_THROW(YcGantt({folder / "plan.ini", ""}), YcInternalErrorException) << "no text of one";
  EXPECT_THROW(chart.Save(folder / "no/such/folder.csv"), YcInternalErrorException);
  // On Linux this device can be opened, but writing to it fails for want of space. It catches a
  // save that checks only the opening.
  EXPECT_THROW(chart.Save("/dev/full"), YcInternalErrorException);
  EXPECT_THROW(chart.ExportConfiguration(folder / "no/such/folder.ini"), YcInternalErrorException);
  // An import that succeeds empties the handles of nodes, so a handle that still answers shows
  // that the records weren't touched.
  EXPECT_EQ(node.ID(), "1");
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
}

TEST(Files, OpenReplacesTheRecordsAndTellsOfRefusedLines) {
  const ScratchFolder folder;
  // The third line repeats the ID of the first and is refused, which leaves two nodes and one
  // message with the line's number. The nodes and links of the plan before are gone.
  writeBytes(folder / "plan.csv", "a;First\r\nb;Second\r\na;Again\r\n");
  YcGantt chart = smallPlan();
  std::vector<std::string> errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors.push_back(error.Text); });
  chart.Open(folder / "plan.csv");
  EXPECT_EQ(chart.NodeCollection().Count(), 2);
  EXPECT_EQ(chart.LinkCollection().Count(), 0);
  ASSERT_EQ(errors.size(), 1u);
  EXPECT_NE(errors[0].find('3'), std::string::npos) << errors[0];
}

TEST(Files, ADateThatCannotBeReadGivesNoBarAndALinkToNowhereIsReported) {
  const ScratchFolder folder;
  writeBytes(folder / "plan.csv",
             "1;Good;2027-03-01;2027-03-09\r\n2;No start;2027-13-45;2027-03-06\r\n"
             "3;No end;2027-03-02;2027-13-45\r\n****\r\n1;2\r\n1;3;XX\r\n1;9\r\n");
  YcGantt chart(testLook());
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text; });
  chart.Open(folder / "plan.csv");
  // Only the first activity has both dates, march(1) to march(9). With three days of margin on
  // each side this gives march(-2) to march(12).
  EXPECT_EQ(chart.VisibleProjectStart(), march(-2));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(12));
  EXPECT_NE(errors.find("3 loaded with unreadable values, 1 link(s) not connected."), errors.npos);
  EXPECT_NE(errors.find("Line 7: There is no activity \"9\" to link."), errors.npos) << errors;

  for (const char* const date : {"2027-3", "2027-13-45", "soon"}) {
    writeBytes(folder / "undated.csv", std::string("1;Task;") + date + ";" + date + "\r\n");
    chart.Open(folder / "undated.csv");
    // Without any date, a chart begins now.
    const auto difference = chart.VisibleProjectStart() - YcGantt().VisibleProjectStart();
    // The two charts read the clock one after the other, so their starts are close but need not be
    // equal.
    EXPECT_LT(abs(difference), std::chrono::days(1)) << date;
  }
}

TEST(Files, AFailureNamesTheFileThatCannotBeWritten) {
  const ScratchFolder folder;
  const std::string file = folder / "missing/plan";
  YcGantt chart = smallPlan();
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text + '\n'; });
  EXPECT_EQ(messageOf<YcExportGraphicsWriteException>(
                [&] { chart.ExportToFile(file + ".png", YcPrintOutputFormat::ycPNG); }),
            file + ".png: No such file or directory");
  EXPECT_NE(chart.PrintToPdf(file + ".pdf"), YcPrintResultState::ycPrintingSucceeded);
  // The export throws and the print returns a state, and only the print raises the event. Its
  // message alone is expected here.
  EXPECT_EQ(errors, "StartDoc: " + file + ".pdf: No such file or directory\n");
}

TEST(Files, WhatCanBeUsedLoadsWithoutAMessage) {
  testing::internal::CaptureStderr();
  smallPlan().RenderPng();
  // A title that merely begins like a named constant is text and must not be complained of.
  smallPlan(testLookWith("[LayoutAttributes]\nBarPaneColor=YC_GREY\nBarLegendTitle=YC_Plan\n"));
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(Files, AValueThatCannotBeUsedIsNamedOnce) {
  const std::pair<std::string, std::string> cases[] = {
      {"[Table_1_Format_2]", "LayoutString=[[$00]and]"},
      {"[Layer_Format_1]", "LayoutString=>[[$00]]"},
      {"[Table_1_Format_2]", "FieldHorAlignments=YC_LEFT,YC_ORTHOGONAL"},
      {"[TimeScale_1Section_1Ribbon_1]", "TickPosition=YC_LEFT"},
      {"[GraphicAttributes]", "CHADefPrePortRefObject=YC_MIDDLE_OBJECT"},
      {"[Layer_Highlight_1]", "LineColor=YC_REDD"},
  };
  for (const auto& [section, setting] : cases) {
    testing::internal::CaptureStderr();
    // Drawing is part of the capture, so a message given at loading and again at drawing would
    // show up as two.
    smallPlan(testLookWith(section + '\n' + setting + '\n')).RenderPng();
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              section + ' ' + setting + " can't be used.\n");
  }
}

TEST(Files, LineBreaksComeBackFromAConfiguration) {
  const auto rows = [](const YcGantt& chart) {
    return chart.TableCollection().Active().TableFormatCollection().FormatByName("StandardList");
  };
  const auto ribbon = [](const YcGantt& chart) {
    return chart.TimeScaleCollection().Active().Section(0).Ribbon(0);
  };
  const auto layer = [](const YcGantt& chart) { return chart.LayerCollection().LayerByIndex(0); };
  // A configuration has one setting to a line, so a break within a value must be written in
  // another form and turned back on reading. The five places below are stored under settings of
  // their own.
  const std::string title = "Start\ndate", format = "MM\nYYYY";
  YcGantt chart = smallPlan();
  chart.TableCollection().Active().SetColumnTitle(1, title);
  rows(chart).FormatField(2).SetConstantText(title);
  layer(chart).SetLegendText(title);
  ribbon(chart).SetDateOutputFormat(format);
  chart.SetDateOutputFormat(format);

  const YcGantt again = smallPlan(chart.ConfigurationStorage());
  EXPECT_EQ(again.TableCollection().Active().ColumnTitle(1), title);
  EXPECT_EQ(rows(again).FormatField(2).ConstantText(), title);
  EXPECT_EQ(layer(again).LegendText(), title);
  EXPECT_EQ(ribbon(again).DateOutputFormat(), format);
  EXPECT_EQ(again.DateOutputFormat(), format);
}

TEST(Files, WhatIsLeftOutOfAConfigurationIsTold) {
  // A filter that can't be read lets nothing pass. In the second case the third format takes a
  // name that the fourth already has, so it is the fourth that is dropped and named in the
  // message.
  const std::pair<std::string, std::string> cases[] = {
      {"[Filter_1]\nCondition=Start is End",
       "[Filter_1] Condition=Start is End can't be read. Nothing passes the filter \"Tasks\".\n"},
      {"[Table_1_Format_3]\nFormatName=Parent",
       "[Table_1_Format_4] isn't read. There is another \"Parent\" before it.\n"},
  };
  for (const auto& [change, message] : cases) {
    testing::internal::CaptureStderr();
    const YcGantt chart(testLookWith(change));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), message);
  }
}

TEST(Files, ATableWhoseUsualRowsNameNothingLooksAsUsual) {
  // No format is called "Gone", so the table has to fall back to its usual rows.
  const std::string look = "[Table_1]\nStandardListHighlightName=Gone";
  EXPECT_TRUE(smallPlan(testLookWith(look)).RenderPng() == smallPlan().RenderPng());
}

}  // namespace
}  // namespace support
