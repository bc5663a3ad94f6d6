/*
 * Checks how the scheduler's settings are stored, bounded and dumped. The two schedulers of a
 * chart are views of one set of settings, which goes into the configuration text and can be read
 * back by another chart. The debug tests then run a small shop and compare the files it writes.
 * Those files land in the current directory, so the fixture moves the whole process into a scratch
 * folder for each test, and such tests must not share a process in parallel.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "support/control/plans.h"
#include "support/control/workshop.h"

namespace gantt {
namespace {

using support::Workshop;

// With "|" for the ends of its lines.
std::string sectionOf(const YcGantt& chart, const std::string& name) {
  std::string text = chart.ConfigurationStorage().Configuration;
  std::erase(text, '\r');
  // The search includes the line end, so that a name which is only the start of another section's
  // name does not match.
  const std::size_t start = text.find("[" + name + "]\n");
  if (start == text.npos) return "none";
  // Starts at the line end behind the bracket and includes the one before the next section, so
  // that each line has a "|" on both sides: "[S]", "a=1", "[T]" gives "|a=1|". For the last
  // section the search finds nothing, the length becomes huge, and substr cuts it at the end of
  // the text.
  text = text.substr(start + name.size() + 2, text.find("\n[", start) - start - name.size() - 1);
  std::ranges::replace(text, '\n', '|');
  return text;
}

TEST(SchedulingSettings, AreSharedByBothSchedulersAndSavedUnderTheirKeys) {
  YcGantt chart(support::testLook());
  const YcResourceScheduler1 nodes = chart.ResourceScheduler1();
  const YcResourceScheduler2 tables = chart.ResourceScheduler2();
  EXPECT_EQ(tables.BaseTimeUnit(), YcTimeUnit::ycDay);
  EXPECT_FALSE(tables.DataRecordEventsEnabled() || tables.BaseCalendarUsageForSupplementTimes());
  EXPECT_TRUE(nodes.LinksEnabled() && nodes.FullUsageOfPlanningUnitsEnabled());
  EXPECT_EQ(tables.ResultProcessingStepCount(), -1);

  // One setting may have a name in each scheduler and a third as its key. The 7 set as the fix
  // time field below is saved as OperationPostTimeField and read back as
  // OperationPostLoadFieldIndex.
  nodes.SetModifyEventsEnabled(true);
  nodes.SetFixTimeNodeDataField(7);
  nodes.SetResourceCalendarNameNodeDataField(3);
  nodes.SetBaseTimeUnit(YcTimeUnit::ycDay);
  nodes.SetWritingDebugFilesEnabled(true);
  // This number and 351 below end up in one line, "Param35=1,7", whichever is set first. Those for
  // 13 and 51 leave no line at all, as the check for absent keys shows.
  nodes.SetInternalParam(3520, 7);
  nodes.SetInternalParam(1370, 5);
  tables.SetInternalParam(351, 1);
  tables.SetInternalParam(513, 4);
  tables.SetOperationPostOffsetFieldIndex(2);
  tables.SetResourceGroupDataTableName(24, "Halls");
  tables.SetPlanningStartDate(support::june(3));
  tables.SetAssignmentMinimumMaximumLoadType(
      YcResourceSchedulingMinimumMaximumLoadType::ycResSchedAbsoluteValues);
  // The 300 is saved as 44, which is what remains of it in one byte: 300 - 256.
  tables.SetInternalConnection(2, 300, 5, 6, 7);
  tables.SetInternalParam2(4, "T:1,2.5");
  tables.SetResourceResultLoadCurveNamePrefix("");

  const std::string saved = sectionOf(chart, "ResourceScheduling");
  // The switches are saved the other way round: 0 for events that are on, 1 for the base calendar
  // usage that was never turned on.
  for (const std::string line :
       {"DataRecordEventsEnabled=0", "OperationPostTimeField=7", "ResourceCalendarField(0)=3",
        "BaseTimeUnit=5", "Debug=YES", "Param35=1,7", "OperationPostOffsetField=2",
        "ResourceGroupTableName(24)=Halls", "BaseCalendarUsageForSupplementTimes=1"}) {
    // With the bars around it only a whole line matches, not a part of a longer key or value.
    EXPECT_NE(saved.find("|" + line + "|"), saved.npos) << line << " in " << saved;
  }
  for (const char* const key : {"MaximumTimeSpan", "Param13", "Param51"}) {
    EXPECT_EQ(saved.find(key), saved.npos) << key;
  }
  EXPECT_TRUE(sectionOf(chart, "ResourceSchedulingConnections")
                  .starts_with("|InternalConnection_2_44=5,6,7"));
  EXPECT_TRUE(sectionOf(chart, "ResourceSchedulingUGParams").starts_with("|UGParam_4=T:1,2.5"));
  // An array of -1 removes all connections, and a section without entries is not written.
  tables.SetInternalConnection(-1, 0, 0, 0, 0);
  EXPECT_EQ(sectionOf(chart, "ResourceSchedulingConnections"), "none");

  // Built from the saved configuration alone, so what it returns has made the way through the text
  // and back.
  const YcGantt other(chart.ConfigurationStorage());
  const YcResourceScheduler2 read = other.ResourceScheduler2();
  EXPECT_TRUE(read.DataRecordEventsEnabled());
  EXPECT_EQ(read.OperationPostLoadFieldIndex(), 7);
  EXPECT_EQ(read.ResourceCalendarNameFieldIndex(0), 3);
  EXPECT_EQ(read.ResourceGroupDataTableName(24), "Halls");
  EXPECT_EQ(read.PlanningStartDate(), support::june(3));
  EXPECT_EQ(read.PlanningEndDate(), kNoDate);
  EXPECT_EQ(read.ResourceResultLoadCurveNamePrefix(), "") << "no curves";
  EXPECT_EQ(read.ResourceResultStockCurveNamePrefix(), "Stock_");
}

TEST(SchedulingSettings, RefuseWhatIsOutOfRange) {
  const YcGantt chart(support::testLook());
  const YcResourceScheduler2 tables = chart.ResourceScheduler2();
  // The highest values that are allowed; an exception here would fail the test.
  tables.SetPlanningTimeSpanLimit(100'000);
  tables.SetLinkDurationFieldIndex(4);
  EXPECT_THROW(tables.SetPlanningTimeSpanLimit(100'001), YcOutOfRangeException);
  EXPECT_THROW(tables.SetLinkDurationFieldIndex(5), YcOutOfRangeException);
  EXPECT_THROW(tables.SetToleranceTimeOnJITReleaseDates(-1), YcOutOfRangeException);
  // Getters check the index too. 24 is the last one, used for "Halls" in the test above.
  EXPECT_THROW(tables.ResourceNameFieldIndex(25), YcOutOfRangeException);
  EXPECT_THROW(tables.SetResourceDataTableName(-1, "X"), YcOutOfRangeException);
}

TEST(SchedulingSettings, FindTheEndsOfATask) {
  Workshop shop(
      "op A Task=T On=M Sequence=5; op B Task=T On=M Sequence=3; op C Task=T On=M Sequence=5; op D "
      "Task=T Sequence=9");
  // The lowest number, 3, makes B the first. For the last, A and C share 5 and the earlier record
  // wins; D has the higher 9 but no machine, and is passed over. Task names are compared with
  // their case, so "t" finds nothing.
  EXPECT_EQ(shop.scheduler.DetermineIDOfFirstOperationByTaskID("T"), "B");
  EXPECT_EQ(shop.scheduler.DetermineIDOfLastOperationByTaskID("T"), "A");
  EXPECT_EQ(shop.scheduler.DetermineIDOfLastOperationByTaskID("t"), std::nullopt);
  // Without sequence numbers the order of the records decides, again without D.
  shop.scheduler.SetOperationSequenceNumberFieldIndex(-1);
  EXPECT_EQ(shop.scheduler.DetermineIDOfFirstOperationByTaskID("T"), "A");
  EXPECT_EQ(shop.scheduler.DetermineIDOfLastOperationByTaskID("T"), "C");
}

// Lets each test run inside a folder of its own, because the debug files are written under bare
// names.
class DebugDump : public testing::Test {
 protected:
  DebugDump() { std::filesystem::current_path(folder_ / ""); }
  // Leaves the folder before the members are destroyed, so that the process does not stand in it
  // when folder_ goes.
  ~DebugDump() override { std::filesystem::current_path(before_); }

  // The file is UTF-16, of plain letters here.
  static std::string dump() {
    std::string text = support::readBytes("TRV_debug.txt");
    EXPECT_TRUE(text.starts_with("\xFF\xFE"));
    // The upper byte of each plain letter is zero, so dropping the zeros leaves one byte per
    // letter. The two bytes of the mark at the start are not zero and are cut off afterwards.
    std::erase(text, '\0');
    return text.substr(2);
  }

 private:
  // Must stay the first member: it has to note the old directory before the constructor changes
  // it.
  std::filesystem::path before_ = std::filesystem::current_path();
  support::ScratchFolder folder_;
};

TEST_F(DebugDump, TellsWhatWentInAndCameOut) {
  Workshop shop(
      "machine M Group=G; material Oil; op A On=G Load=2 Route=x Priority=7; op B On=M Load=40; "
      "needs A Oil Amount=1; needs A ?; link A B");
  const YcDataTableField priority = shop.chart.DataTableCollection()
                                        .DataTableByName("Tasks")
                                        .DataTableFieldCollection()
                                        .DataTableFieldByName("Priority");
  // Connects the field to column 10 of the first array. The dump shows it: the tenth value in the
  // row of task A is 7, its priority.
  shop.scheduler.SetInternalConnection(0, 0, priority.Index(), 10, 0);
  // The dump shows how each part is resolved: task B becomes 2, the empty part 0, 2.9 is cut to 2,
  // the material Oil becomes 1, and the unknown operation X becomes 0.
  shop.scheduler.SetInternalParam2(1, "T:B,,2.9,R2:Oil,O:X");
  shop.scheduler.SetInternalParam(11, 77);  // the count of tasks cannot be replaced
  shop.scheduler.SetWritingDebugFilesEnabled(true);
  // B needs 40 days, more than lie between the 1st of June and the 1st of July. The dump is
  // written for a failed run as well.
  EXPECT_FALSE(shop.scheduler.Process());

  const std::string text = dump();
  // Moves on with each piece found, so the pieces must come in this order.
  std::size_t position = 0;
  for (const char* const piece :
       {"-- X Globals --\r\nProject start: 01.06.2025;00:00:00;\r\nProject end: "
        "01.07.2025;00:00:00;\r\nTARVUS.DLL 7.3.47.0\r\n",
        "TaskTableName=Tasks\r\n", "Task 1 = \"A\" in table \"Tasks\"\r\n",
        "Operation 2 = \"B\" in table \"Maindata\" (belonging to task 2)\r\n",
        "Route 1 = \"x\"\r\n",
        "Calendar 2 = \"M\" in table \"Machines\" (Timing resource) (Histogram=M; InputCurve=M; "
        "LoadCurve=Load_M)\r\n",
        "Group resource 1 = \"G\" in table \"Groups\" contains:\r\n   Timing resource \"M\"",
        "Stock 1 = \"Oil\" in table \"Materials\" (Material resource)",
        "\"4\" in table \"Assignments\": Operation \"A\" in table \"Maindata\" <-> Resource "
        "NULL\r\n",
        "Link 1 = \"5\" in table \"Links\"\r\n",
        "-- params -- [51][3] of type double[][]\r\n[   1] =    3;  83\r\n",
        "-- ugparams -- [52][13] of type unknown\r\n[   1] =    2;   0;   2;   1;   0;",
        "-- tasks -- [3][83] of type double**\r\n[   1] =    1;   1;   1;  31;   1;  83;   0;   0; "
        "  2;   7;",
        "-- X Warnings --\r\n2 at \"4\" in table \"Assignments\"\r\n", "-- resulting_operations --",
        "Assignment \"1\" (Operation \"A\" <-> Resource group \"G\") resulted to: Timing resource "
        "\"M\"\r\n",
        "Time spent in adapter:"}) {
    position = text.find(piece, position);
    ASSERT_NE(position, text.npos) << piece << "\nin\n" << text.substr(0, 3000);
  }
  EXPECT_EQ(support::readBytes("TRV_debug2.txt"),
            "    2;    1;    2; 4000;   31; 2800;    1;    3;\r\n");

  shop.scheduler.SetInternalParam(5907, 0);
  // Without B the remaining work fits, and the run succeeds.
  shop.records("Maindata").Remove({"B"});
  EXPECT_TRUE(shop.scheduler.Process());
  EXPECT_EQ(dump().find("-- params"), text.npos);
  // The first run left this file behind, so the second must have removed it.
  EXPECT_FALSE(std::filesystem::exists("TRV_debug2.txt"));
}

TEST_F(DebugDump, AFileThatCannotBeWrittenFailsNoRun) {
  // A folder with something in it takes the name of the file, so it can be neither opened for
  // writing nor simply deleted.
  std::filesystem::create_directories("TRV_debug.txt/in the way");
  Workshop shop("op A On=M Load=1");
  shop.scheduler.SetWritingDebugFilesEnabled(true);
  EXPECT_TRUE(shop.scheduler.Process());
}

TEST_F(DebugDump, ListsTheGroupsThatNodesName) {
  YcGantt chart(support::testLook());
  const YcResourceScheduler1 nodes = chart.ResourceScheduler1();
  nodes.SetResourceNameNodeDataField(support::kName);
  nodes.SetResultStartDateNodeDataField(support::kStart);
  nodes.SetResultEndDateNodeDataField(support::kEnd);
  nodes.SetInternalParam(5906, 0);
  chart.InsertNodeRecord({"1", "M2,Oil"});
  chart.InsertNodeRecord({"2", "( M1, M2 )"});
  nodes.Run();
  // Each line pairs a group with one of its machines. Machines are numbered as they first appear:
  // M2 gets 1 from the first node and keeps it in the second, where M1 becomes 2. Oil is not
  // listed.
  EXPECT_EQ(support::readBytes("TRV_debug_resources_des.txt"),
            "1;M2;1;M2\r\n2;M1,M2;2;M1\r\n2;M1,M2;1;M2\r\n");
  EXPECT_FALSE(std::filesystem::exists("TRV_debug.txt"));
}

}  // namespace
}  // namespace gantt
