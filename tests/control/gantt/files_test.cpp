#include <gtest/gtest.h>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

TEST(Files, ANewControlDrawsTheSamePicture) {
  const ScratchFolder folder;
  YcGantt chart = smallPlan();
  chart.InsertNodeRecord({"4", "Łódź; \"east\"", march(2), march(9), 5, 20});
  chart.SetZoomFactor(120);
  chart.Save(folder / "plan.csv");
  chart.ExportConfiguration(folder / "plan.ini");

  YcGantt fromStorage(chart.ConfigurationStorage());
  YcGantt fromFiles;
  fromFiles.Open(folder / "plan.csv");
  const YcNode old = fromFiles.NodeByID("1");
  fromFiles.ImportConfiguration(folder / "plan.ini");
  EXPECT_FALSE(old);
  fromStorage.Open(folder / "plan.csv");
  for (YcGantt* const other : {&fromStorage, &fromFiles}) {
    other->SetSize(1000, 240);
    EXPECT_TRUE(other->RenderPng() == chart.RenderPng());
    EXPECT_EQ(other->NodeByID("4").AllData(), chart.NodeByID("4").AllData());
    EXPECT_EQ(other->ConfigurationStorage().Configuration,
              chart.ConfigurationStorage().Configuration);
  }
}

TEST(Files, AFailureThrowsAndChangesNothing) {
  const ScratchFolder folder;
  YcGantt chart = smallPlan();
  const YcNode node = chart.NodeByID("1");
  const std::string picture = chart.RenderPng();
  writeBytes(folder / "broken.ini", "[Settings]\n");
  writeBytes(folder / "broken.ifd", "no definition");

  EXPECT_THROW(chart.Open(folder / "missing.csv"), YcInternalErrorException);
  EXPECT_THROW(chart.Open(folder / "."), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "missing.ini"), YcInternalErrorException);
  EXPECT_THROW(chart.ImportConfiguration(folder / "broken.ini"), YcInternalErrorException);
  EXPECT_THROW(chart.Save(folder / "no/such/folder.csv"), YcInternalErrorException);
  EXPECT_THROW(chart.Save("/dev/full"), YcInternalErrorException);
  EXPECT_THROW(chart.ExportConfiguration(folder / "no/such/folder.ini"), YcInternalErrorException);
  EXPECT_EQ(node.ID(), "1");
  EXPECT_TRUE(chart.RenderPng() == picture);
}

TEST(Files, OpenReplacesTheRecordsAndTellsOfRefusedLines) {
  const ScratchFolder folder;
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
             "3;No end;2027-03-02;2027-13-45\r\n****\r\n1;2\r\n1;9\r\n");
  YcGantt chart;
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text; });
  chart.Open(folder / "plan.csv");
  EXPECT_EQ(chart.VisibleProjectStart(), march(-2));
  EXPECT_EQ(chart.VisibleProjectEnd(), march(12));
  EXPECT_NE(errors.find("2 loaded with unreadable values, 1 link(s) not connected"),
            std::string::npos)
      << errors;
}

TEST(Files, AFailureNamesTheFileThatCannotBeWritten) {
  const ScratchFolder folder;
  const std::string file = folder / "missing/plan";
  YcGantt chart = smallPlan();
  std::string errors;
  chart.YcErrorOccurred([&](YcErrorOccurredEventArgs& error) { errors += error.Text + '\n'; });
  EXPECT_THROW(chart.ExportToFile(file + ".png", YcPrintOutputFormat::ycPNG),
               YcExportGraphicsWriteException);
  EXPECT_NE(chart.PrintToPdf(file + ".pdf"), YcPrintResultState::ycPrintingSucceeded);
  EXPECT_EQ(errors, file + ".png: No such file or directory\nStartDoc: " + file +
                        ".pdf: No such file or directory\n");
}

TEST(Files, TheBuiltInTextsLoadWithoutAMessage) {
  testing::internal::CaptureStderr();
  smallPlan().RenderPng();
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

}  // namespace
}  // namespace support
