/*
 * Writes small tables as text into a scratch folder, opens them in a chart, changes tasks there,
 * saves and compares the result byte for byte, so a change to an untouched cell, quote or line end
 * fails too. Nodes take a value with SetDataField and pass it on with Update, and each step builds
 * on the dates that the last one left. Much turns on a column of numbers: the chart either reads
 * it as days of work, plans with it and rewrites it, or leaves it as it stands. The expected days
 * rest on March 1, 2027 being a Monday.
 */
#include <gtest/gtest.h>

#include <array>

#include "support/control/cells.h"
#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

TEST(SavedSheets, DifferFromWhatWasOpenedOnlyWhereSomethingHasChanged) {
  // Somebody types a name for "1"; then "2" starts a day later, "3" goes, and "7" comes.
  const struct {
    const char* what;
    // Where "3" comes twice, both of its lines go, while the second line of "2" stays. The new
    // line follows the last record, ahead of blank lines or the next table, and in the first sheet
    // it is filled up with commas to nine columns.
    std::string opened, saved;
  } cases[] = {
      {"columns without a field",
       "ID,Name,Start,,,,,,Cost\n1,Roof,2027-03-01,,,,,,950\n2,Door,2027-03-08,,,,,,\"1,200\"\n"
       "3,Wall,,,,,,,7\n4,Yard,,,,,,,\"Ask \"\"Joe\"\"\"\n",
       "ID,Name,Start,,,,,,Cost\n1,Typed,2027-03-01,,,,,,950\n2,Door,2027-03-09,,,,,,\"1,200\"\n"
       "4,Yard,,,,,,,\"Ask \"\"Joe\"\"\"\n7,New,2027-03-10,,,,,,\n"},
      {"blank and broken lines, and IDs that come twice",
       "\n1;Roof;2027-03-01\n;;;\n;Total\n2;Door;2027-03-08\n2;Twice\n3;Wall;\n3;Twice\n4\n\n",
       "\n1;Typed;2027-03-01\n;;;\n;Total\n2;Door;2027-03-09\n2;Twice\n4\n7;New;2027-03-10\n\n"},
      {"a table that the configuration lacks",
       "**** Maindata ****\n1;Roof;2027-03-01;\n2;Door;2027-03-08;\n3;Wall;;\n"
       "**** Machines ****\nM1;Crane\n\n**** Relation ****\n1;2\n",
       "**** Maindata ****\n1;Typed;2027-03-01;\n2;Door;2027-03-09;\n7;New;2027-03-10;\n"
       "**** Machines ****\nM1;Crane\n\n**** Relation ****\n1;2\n"},
      {"links, whose types and lags have several spellings",
       "1;Roof;2027-03-01\r\n2;Door;2027-03-08\r\n3;Wall;\r\n4;Yard;\r\n****\r\n1;2;FS;0\r\n"
       "1;4;SS;+2\r\n4;9;;\r\n",
       "1;Typed;2027-03-01\r\n2;Door;2027-03-09\r\n4;Yard;\r\n7;New;2027-03-10\r\n****\r\n"
       "1;2;FS;0\r\n1;4;SS;+2\r\n4;9;;\r\n"},
      {"all values in quotes",
       "\"ID\",\"Name\",\"Start\",\"End\"\n\"1\",\"Roof\",\"2027-03-01\",\"\"\n"
       "\"2\",\"Door\",\"2027-03-08\",\"\"\n\"3\",\"Wall\",\"\",\"\"\n",
       "\"ID\",\"Name\",\"Start\",\"End\"\n\"1\",\"Typed\",\"2027-03-01\",\"\"\n"
       "\"2\",\"Door\",\"2027-03-09\",\"\"\n\"7\",\"New\",\"2027-03-10\",\"\"\n"},
      {"short dates, in Windows-1252",
       "1;Dach;1.3.2027\r\n2;T\xFCr;8.3.2027\r\n3;Wand;\r\n4;Hof;bald\r\n",
       "1;Typed;1.3.2027\r\n2;T\xFCr;9.3.2027\r\n4;Hof;bald\r\n7;New;10.3.2027\r\n"},
      {"one date with an hour among days", "1;Roof;2027-03-01 08:30\n2;Door;2027-03-08\n3;Wall;\n",
       "1;Typed;2027-03-01 08:30\n2;Door;2027-03-09\n7;New;2027-03-10\n"},
      {"dates with a \"T\", below a mark for UTF-8",
       "\xEF\xBB\xBF"
       "1\tRoof\t2027-03-01T12:01\n2\tDoor\t2027-03-08T08:00\n3\tWall\t\n",
       "\xEF\xBB\xBF"
       "1\tTyped\t2027-03-01T12:01\n2\tDoor\t2027-03-09T00:00\n"
       "7\tNew\t2027-03-10T00:00\n"},
      {"months in words, and no end of the last line",
       "1;Roof;1 Mar 2027\n2;Door;8 Mar 2027\n3;Wall;\n4;Yard;11 Mar 2027",
       "1;Typed;1 Mar 2027\n2;Door;9 Mar 2027\n4;Yard;11 Mar 2027\n7;New;10 Mar 2027\n"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", c.opened);
    YcGantt chart(testLook());
    chart.SetSize(900, 400);
    chart.YcErrorOccurred([](auto&) {});
    chart.Open(folder / "plan.csv");
    // Saved before any change and under another name, so that the opened text itself is the
    // expectation and plan.csv is left alone until the changes are made.
    chart.Save(folder / "same.csv");
    EXPECT_EQ(readBytes(folder / "same.csv"), c.opened);

    typeIntoCell(chart, kName, "Typed");
    const YcNode door = chart.NodeByID("2");
    // A day without an hour, which takes on the spelling of its column: 8.3.2027 becomes 9.3.2027,
    // and 2027-03-08T08:00 becomes 2027-03-09T00:00.
    door.SetDataField(kStart, march(9));
    door.Update();
    chart.DeleteNodeRecord({"3"});
    chart.InsertNodeRecord({"7", "New", march(10)});
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), c.saved);
  }
}

// Behind the dates, where the chart has days of work. The task lasts from a Monday to a Friday,
// then begins two days later, and then ends on the 20th.
TEST(SavedSheets, EachNumberOfDaysFollowsANewEndAndWhatIsNoneStays) {
  // movedEnd is the end after the start alone has moved. Five days of work from Wednesday the 3rd
  // are 3, 4, 5, 8 and 9, which ends the task as the 10th begins. A cell of 3 wins over the dates
  // and gives the 6th, but 40 and 9800 don't stretch the task. From the 3rd to the 20th there are
  // 3 + 5 + 5 = 13 days of work.
  const struct {
    std::string cell;
    int movedEnd;
    std::string saved;
  } cases[] = {
      {"5", 10, "13"},        {"5.0", 10, "13.0"}, {"3", 6, "13"},     {"5 days", 10, "13"},
      {"", 10, ""},           {"40", 10, "13"},    {"9800", 10, "13"}, {"open", 10, "open"},
      {"2 wks", 10, "2 wks"}, {"80h", 10, "80h"},  {"9,5", 10, "9,5"}, {"-3", 10, "13"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.cell);
    const ScratchFolder folder;
    // No titles here, so only its place and its values tell what the last column is.
    writeBytes(folder / "plan.csv", "1;Roof;2027-03-01;2027-03-06;" + c.cell + "\n");
    YcGantt chart(testLook());
    chart.YcErrorOccurred([](auto&) {});
    chart.Open(folder / "plan.csv");
    const YcNode roof = chart.NodeByID("1");
    const auto change = [&](int field, int day) {
      roof.SetDataField(field, march(day));
      roof.Update();
    };
    change(kStart, 3);
    EXPECT_EQ(roof.DataField(kEnd), FieldValue(march(c.movedEnd)));
    change(kEnd, 20);
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), "1;Roof;2027-03-03;2027-03-20;" + c.saved + "\n");
  }
}

// The first task becomes shorter, the second starts a day later, and the third gets its first date.
TEST(SavedSheets, AColumnIsWorkOnlyWhereItsTitleOrTheDatesSaySo) {
  // A title of durations or days, or none at all, makes the column work even though its 4
  // disagrees with the 5 days from March 1 to 6. Under Effort the numbers have to fit, and they
  // do: 5, and 7 for March 8 to 17. The remaining columns fit neither way, and "Day" is not enough
  // of a title.
  const struct {
    std::string title;
    std::array<std::string, 3> cells;
    bool isWork;
  } cases[] = {
      {"Duration", {"4", "7", "3"}, true},
      {"Days", {"4", "7", "3"}, true},
      {"Task_Durations [d]", {"4", "7", "3"}, true},
      {"", {"4", "7", "3"}, true},
      {"Effort", {"5", "7", "3"}, true},
      {"People", {"3", "2", "3"}, false},
      {"Percentage", {"3", "0", "3"}, false},
      {"Hours", {"40", "56", "16"}, false},
      {"Cost", {"850", "0", "9800"}, false},
      {"Who", {"Ann", "Joe", "3"}, false},
      {"Day", {"1", "3", "8"}, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.title);
    const auto sheet = [&](const std::array<const char*, 3>& dates, const std::string& firstCell) {
      return "ID;Name;Start;End;" + c.title + "\n1;Dig;2027-03-01;" + dates[0] + ";" + firstCell +
             "\n2;Pour;" + dates[1] + ";" + c.cells[1] + "\n3;Roof;" + dates[2] + ";" + c.cells[2] +
             "\n";
    };
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv",
               sheet({"2027-03-06", "2027-03-08;2027-03-17", ";"}, c.cells[0]));
    YcGantt chart(testLook());
    bool isTold = false;
    // Set before Open, because the message has to be there when Open returns. The |= keeps a hit
    // when other messages follow.
    chart.YcErrorOccurred(
        [&](auto& event) { isTold |= event.Text.find("no bar follows it") != std::string::npos; });
    chart.Open(folder / "plan.csv");
    EXPECT_EQ(isTold, !c.isWork);
    const auto change = [&](const char* id, int field, int day) {
      const YcNode task = chart.NodeByID(id);
      task.SetDataField(field, march(day));
      task.Update();
    };
    change("1", kEnd, 3);
    change("2", kStart, 9);
    change("3", kStart, 15);
    chart.Save(folder / "plan.csv");
    // The first task is down to March 1 and 2, so work becomes 2. The second keeps its 7 days in
    // either case, 9 to 12 and 15 to 17, and ends on the 18th. The third has only its number to go
    // by: 3 days from the 15th, or no end if the column is no work.
    EXPECT_EQ(readBytes(folder / "plan.csv"),
              sheet({"2027-03-03", "2027-03-09;2027-03-18",
                     c.isWork ? "2027-03-15;2027-03-18" : "2027-03-15;"},
                    c.isWork ? "2" : c.cells[0]));
    // Planning has to use the 7 days of the second task too, and not a 56 from its cell: 1 to 5, 8
    // and 9, hence the 10th.
    chart.Scheduler().ScheduleProject(march(1), kNoDate);
    EXPECT_EQ(chart.NodeByID("2").DataField(kEnd), FieldValue(march(10)));
  }
}

// A task of one day says nothing about the number beside it, but also nothing for it.
TEST(SavedSheets, OneLongTaskAmongShortOnesTellsThatAColumnIsNoWork) {
  const ScratchFolder folder;
  // Cut off within the last date, so that the opened and the saved sheet share everything before
  // it. From the 3rd to the 17th there are 10 days of work beside a 3, and this one contradiction
  // keeps the cell at 3 when the end moves.
  const std::string sheet =
      "ID;Name;Start;End;People\n1;Mow;2027-03-01;2027-03-02;3\n"
      "2;Wash;2027-03-02;2027-03-03;4\n3;Paint;2027-03-03;2027-03-";
  writeBytes(folder / "plan.csv", sheet + "17;3\n");
  YcGantt chart(testLook());
  chart.YcErrorOccurred([](auto&) {});
  chart.Open(folder / "plan.csv");
  const YcNode paint = chart.NodeByID("3");
  paint.SetDataField(kEnd, march(20));
  paint.Update();
  chart.Save(folder / "plan.csv");
  EXPECT_EQ(readBytes(folder / "plan.csv"), sheet + "20;3\n");
}

// All tasks have the same dates, but for their phase. What can't be read is corrected before they
// are planned.
TEST(SavedSheets, EstimatesArePlannedWhateverStandsAmongThem) {
  // The length of task "1" after planning is days; corrected, if set, first replaces a cell that
  // is no number. The dates in the last two sheets span 73 weekdays, yet the 6 has to win.
  const struct {
    std::string title, dates, cell;
    std::optional<int> corrected;
    int days;
  } cases[] = {
      {"Effort", ";", "160", {}, 160},
      {"Effort", ";", "tbd", 30, 30},
      {"Duration", ";", "4 days", {}, 4},
      {"Work days", "2027-03-01;2027-06-10", "6", {}, 6},
      {"Arbeitstage", "2027-03-01;2027-06-10", "6", {}, 6},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.title + " " + c.cell);
    const ScratchFolder folder;
    const std::string cells[] = {"20", c.cell, "12", "3"};
    std::string sheet = "ID;Name;Start;End;" + c.title + "\n9;House;2027-03-01;2027-06-10;12\n";
    for (int i = 0; i < 4; ++i)
      sheet += std::to_string(i) + ";Task;" + c.dates + ";" + cells[i] + "\n";
    writeBytes(folder / "plan.csv", sheet);
    YcGantt chart(testLook());
    chart.YcErrorOccurred([](auto&) {});
    chart.Open(folder / "plan.csv");
    if (c.corrected) {
      const YcNode task = chart.NodeByID("1");
      task.SetDataField(kDuration, *c.corrected);
      task.Update();
    }
    EXPECT_TRUE(chart.Scheduler().ScheduleProject(march(1), kNoDate));
    const YcCalendar calendar = chart.CalendarCollection().Active();
    // The first pair names the type that the braces after it take over. The other three tasks show
    // that the odd cell of "1" doesn't spoil its neighbours.
    for (const auto& [id, days] : {std::pair("0", 20), {"1", c.days}, {"2", 12}, {"3", 3}}) {
      const YcNode task = chart.NodeByID(id);
      EXPECT_EQ(calendar.CalcDuration(std::get<DateTime>(task.DataField(kStart)),
                                      std::get<DateTime>(task.DataField(kEnd))),
                days);
    }
  }
}

// As End minus Start does. The fence takes 22 days of work, wherever it begins.
TEST(SavedSheets, ACountOfAllDaysGoesOnCountingThemWhenATaskMoves) {
  const ScratchFolder folder;
  const std::string titles = "ID;Name;Start;End;Days\n1;Fence;";
  writeBytes(folder / "plan.csv", titles + "2027-03-01;2027-03-31;30\n");
  YcGantt chart(testLook());
  chart.Open(folder / "plan.csv");
  const YcNode fence = chart.NodeByID("1");
  // Both moves happen in the same chart. From Friday the 5th, 22 days of work last through April
  // 5, so the end is April 6 and the calendar counts 32 days. From Monday the 8th they last
  // through April 6, which makes 30.
  for (const auto& [start, saved] :
       {std::pair(5, "2027-03-05;2027-04-06;32\n"), {8, "2027-03-08;2027-04-07;30\n"}}) {
    fence.SetDataField(kStart, march(start));
    fence.Update();
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), titles + saved);
  }
}

TEST(SavedSheets, WhatIsNoWorkStaysWhereATaskGetsItsDates) {
  // The first task has no dates and the second no number, so nothing in the sheet can be compared.
  // A 4 still passes for work and becomes 3 for March 1 to 4, while the far larger numbers, the
  // negative one and the text stay as they are.
  const struct {
    std::string title, cell, saved;
  } cases[] = {
      {"Needs", "4", "3"},    {"Needs", "9800", "9800"},  {"Needs", "4 men", "4 men"},
      {"", "64000", "64000"}, {"", "2147483", "2147483"}, {"", "-300", "-300"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.cell);
    const auto sheet = [&](const std::string& dig) {
      return "ID;Name;Start;End;" + c.title + "\n1;Dig;" + dig +
             "\n2;Site;2027-03-01;2027-03-06;\n";
    };
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", sheet(";;" + c.cell));
    YcGantt chart(testLook());
    chart.YcErrorOccurred([](auto&) {});
    chart.Open(folder / "plan.csv");
    const YcNode dig = chart.NodeByID("1");
    for (const auto& [field, day] : {std::pair(kStart, 1), std::pair(kEnd, 4)}) {
      dig.SetDataField(field, march(day));
      dig.Update();
    }
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), sheet("2027-03-01;2027-03-04;" + c.saved));

    // The next records have durations again.
    chart.Reset(YcResetAction::ycEmptyAllDataTables);
    // 400 days without dates. They must count as work even if the column of the emptied sheet did
    // not, so what was found out about that sheet may not outlive the reset.
    chart.InsertNodeRecord({"1", "Pour", {}, {}, 400});
    chart.EndLoading();
    const YcNode pour = chart.NodeByID("1");
    pour.SetDataField(kStart, march(1));
    pour.Update();
    EXPECT_EQ(chart.CalendarCollection().Active().CalcDuration(
                  march(1), std::get<DateTime>(pour.DataField(kEnd))),
              400);
  }
}

TEST(SavedSheets, APhaseTellsTheDaysBetweenTheDatesOfItsTasks) {
  // The phase is opened with its own start, end and number, and saved holds the number expected
  // after grouping. Its only task lasts from March 1 to 6, so it gets these dates and 5 days of
  // work, whatever it said before. Blank cells, "2 wks" and costs are kept.
  const struct {
    std::string title, own, saved;
  } cases[] = {
      {"Duration", ";;20", "5"},
      {"Duration", "2027-03-01;2027-03-05;5", "5"},
      {"Duration", "2027-03-02;2027-03-02;9", "5"},
      {"Duration", "2027-03-01;;29", "5"},
      {"Duration", ";2027-04-10;29", "5"},
      {"Duration", "2027-03-01;2027-04-10;2 wks", "2 wks"},
      {"Duration", "2027-03-01;2027-04-10;", ""},
      {"Cost", "2027-03-01;2027-04-10;9800", "9800"},
      {"Cost", ";;9800", "9800"},
  };
  for (const auto& c : cases) {
    const ScratchFolder folder;
    // The 800 of the task stays in both sheets, though its dates span 5 days: grouping may rewrite
    // the phase alone.
    const auto sheet = [&](const std::string& house) {
      return "ID;Name;Start;End;" + c.title + ";Done;Code\n1;House;" + house +
             ";;1\n2;Roof;2027-03-01;2027-03-06;800;;1.1\n";
    };
    writeBytes(folder / "plan.csv", sheet(c.own));
    YcGantt chart(testLook());
    chart.YcErrorOccurred([](auto&) {});
    chart.Open(folder / "plan.csv");
    chart.GroupNodes(true);
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), sheet("2027-03-01;2027-03-06;" + c.saved)) << c.own;
  }
}

}  // namespace
}  // namespace support
