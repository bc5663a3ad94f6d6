/*
 * Sends texts through seven ways of writing a task's field, from a direct insert to a file and a
 * typed cell, and checks what the control then holds. The table kDoors gives each way the same
 * signature, so a test can run its cases against one door after another, with a fresh chart each
 * time. A door either creates task "1" or changes one that the test inserted first. A refusal may
 * come as an exception or as an error event, so the tests listen for both and then compare the
 * task with its former state.
 */
#include <gtest/gtest.h>

#include <functional>

#include "support/control/cells.h"
#include "support/control/plans.h"

// Whatever the way by which a value comes, it is stored as it was meant, or refused with a message.
namespace support {
namespace {

using namespace gantt;

// The other values match the line that the file door writes, so a case differs from a good task in
// one field. An index past the eighth value throws.
FieldValues withValue(int field, const FieldValue& value) {
  FieldValues values{"1", "Roof", march(8), march(13), 5, 40, "", ""};
  values.at(field) = value;
  return values;
}

// With insertsNew, write creates task "1" itself. Without it, the test must have inserted that
// task before.
struct Door {
  const char* name;
  bool insertsNew;
  std::function<void(YcGantt&, int, const std::string&)> write;
};
const Door kDoors[] = {
    {"InsertNodeRecord", true,
     [](YcGantt& chart, int field, const std::string& text) {
       chart.InsertNodeRecord(withValue(field, text));
     }},
    {"Add", true,
     [](YcGantt& chart, int field, const std::string& text) {
       chart.DataTableCollection()
           .DataTableByName("Maindata")
           .DataRecordCollection()
           .Add(withValue(field, text));
     }},
    {"a file", true,
     [](YcGantt& chart, int field, const std::string& text) {
       const ScratchFolder folder;
       std::string line = "1;Roof;2027-03-08;2027-03-13;5;40;;";
       std::size_t start = 0;
       // Steps behind one semicolon for each field before the wanted one. For field 3 start goes
       // 2, 7, 18, and the ten characters of the end date are replaced.
       for (int i = 0; i < field; ++i) start = line.find(';', start) + 1;
       line.replace(start, line.find(';', start) - start, text);
       // The relation heading closes the list of tasks, so the file has no links.
       writeBytes(folder / "plan.csv", line + "\r\n**** Relation ****\r\n");
       chart.Open(folder / "plan.csv");
     }},
    {"UpdateNodeRecord", false,
     [](YcGantt& chart, int field, const std::string& text) {
       chart.UpdateNodeRecord(withValue(field, text));
     }},
    {"Update", false,
     [](YcGantt& chart, int field, const std::string& text) {
       const YcNode node = chart.NodeByID("1");
       // Only the later Update is expected to store this. With direct writing, below, the same
       // call must do without it.
       node.SetDataField(field, text);
       node.Update();
     }},
    {"direct writing", false,
     [](YcGantt& chart, int field, const std::string& text) {
       chart.SetDirectDataWritingModeEnabled(true);
       chart.NodeByID("1").SetDataField(field, text);
     }},
    {"a cell", false, typeIntoCell},
};

// Dates are taken in the field's own format or in ISO form, with two or four digits for the year.
// "2027-12-23 24:00" is the midnight that begins 24 December. 4294967297 is 2^32 + 1 and would
// become 1 if it were cut to 32 bits. The same digits that are too many for a duration are a good
// name.
TEST(Doors, StoreAValueAsItWasMeantOrRefuseIt) {
  // An empty value marks the cases that must be refused.
  const FieldValue refused;
  const FieldValue eve = march(299);  // 24 December
  const struct {
    int field;
    const char* dateFormat;
    const char* text;
    FieldValue stored;
  } cases[] = {
      {kEnd, "DD.MM.YYYY", "2027-12-24", eve},
      {kEnd, "DD.MM.YYYY", "24.12.27", eve},
      {kEnd, "DD.MM.YY", "24.12.2027", eve},
      {kEnd, "YYYY-MM-DD", "24.12.2027", eve},
      {kEnd, "DD. TM YYYY", "2027-12-24", eve},
      {kEnd, "TL", "2027-12-24", eve},
      {kEnd, "YYYY-MM-DD", "2027-12-23 24:00", eve},
      {kEnd, "YYYY-DD-MM", "2027-10-11 12:30", march(255) + std::chrono::minutes(750)},
      {kEnd, "DD.MM.YYYY", "12/24/2027", refused},
      {kEnd, "YYYY-MM-DD", "2027-02-29", refused},
      {kEnd, "YYYY-MM-DD", "13/14/27", refused},
      {kEnd, "YYYY-MM-DD", "soon", refused},
      {kDuration, "", "0012", 12},
      {kDuration, "", "99999999999", refused},
      {kDuration, "", "4294967297", refused},
      {kDuration, "", "a week", refused},
      {kName, "", "99999999999", "99999999999"},
  };
  for (const Door& door : kDoors) {
    for (const auto& c : cases) {
      SCOPED_TRACE(std::string(door.name) + ": " + c.text + " in a field " + c.dateFormat);
      YcGantt chart(support::testLook());
      int told = 0;
      // Error events and exceptions go into one count, as the doors differ in how they refuse.
      chart.YcErrorOccurred([&](auto&) { ++told; });
      if (c.field == kEnd) {
        chart.DataTableCollection()
            .DataTableByName("Maindata")
            .DataTableFieldCollection()
            .DataTableFieldByName("End")
            .SetDateFormat(c.dateFormat);
      }
      if (!door.insertsNew) chart.InsertNodeRecord(withValue(kId, "1"));
      chart.EndLoading();
      // A refused insert leaves no task, which the comparison below also treats as an empty value.
      const FieldValue before = door.insertsNew ? refused : withValue(kId, "1").at(c.field);
      try {
        door.write(chart, c.field, c.text);
      } catch (const YcOutOfRangeException&) {
        ++told;
      }
      const YcNode node = chart.NodeByID("1");
      if (c.stored != refused) {
        ASSERT_TRUE(node);
        EXPECT_EQ(node.DataField(c.field), c.stored);
        EXPECT_EQ(told, 0);

        const ScratchFolder folder;
        chart.Save(folder / "plan.csv");
        // The second chart gets the configuration of the first, and with it the date format that
        // the file was saved in.
        YcGantt again(chart.ConfigurationStorage());
        again.Open(folder / "plan.csv");
        EXPECT_EQ(again.NodeByID("1").DataField(c.field), c.stored) << "saved and opened";
      } else if (std::string(door.name) == "a file") {
        EXPECT_EQ(node.DataField(c.field), FieldValue(c.text)) << "a file's text is kept";
        EXPECT_EQ(told, 1);
      } else {
        EXPECT_EQ(node ? node.DataField(c.field) : refused, before);
        // A cell may drop the text without an event or an exception.
        EXPECT_GE(told, std::string(door.name) == "a cell" ? 0 : 1);
      }
    }
  }
}

// The example in the message follows the order and separators of the field's format but leaves out
// the time and the "/e". TL and an empty format give the ISO form.
TEST(Doors, ShowTheFormOfADateThatTheyTake) {
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"YYYY-MM-DD hh:mm:ss", "2027-03-08"},
      {"DD/MM/YY", "25/03/27"},
      {"MM/DD/YYYY/e", "03/25/2027"},
      {"DD MMM YY hh:mm", "25 Mar 27"},
      {"TL", "2027-03-08"},
      {"", "2027-03-08"},
  };
  for (const auto& [format, example] : kCases) {
    YcGantt chart(support::testLook());
    chart.DataTableCollection()
        .DataTableByName("Maindata")
        .DataTableFieldCollection()
        .DataTableFieldByName("End")
        .SetDateFormat(format);
    // The trailing x keeps the text from being a date even where month, day and year are in the
    // right order.
    const std::string message = support::messageOf<YcOutOfRangeException>(
        [&] { chart.InsertNodeRecord(withValue(kEnd, "06/25/27 x")); });
    EXPECT_EQ(message, "The field \"End\" takes a date such as " + std::string(example) +
                           ", not \"06/25/27 x\".");
  }
}

// A file may have another encoding.
TEST(Doors, RefuseTextsThatCannotBeStored) {
  // None of these is valid UTF-8 without a zero byte: a lone Latin-1 letter, a zero inside the
  // text, a surrogate and a sequence cut short. The first literal is split because the c would
  // otherwise count as another hex digit. The second is a list because a literal would end at the
  // zero.
  const std::string texts[] = {
      "D\xE4"
      "cher",
      {'a', '\0', 'b'},
      "\xED\xA0\x80",
      "cut \xC3"};
  for (const Door& door : kDoors) {
    for (const std::string& text : texts) {
      if (std::string(door.name) == "a file") continue;
      YcGantt chart(testLook());
      if (!door.insertsNew) chart.InsertNodeRecord(withValue(kId, "1"));
      chart.EndLoading();
      EXPECT_THROW(door.write(chart, kName, text), YcOutOfRangeException) << door.name;
      const YcNode node = chart.NodeByID("1");
      ASSERT_EQ(bool(node), !door.insertsNew) << door.name;
      // Where no task was created there is no name to compare, so the expected one stands in.
      EXPECT_EQ(node ? node.DataField(kName) : "Roof", FieldValue("Roof")) << door.name;
    }
  }
}

// Whether there is so much work depends on the start, which a new record may still get.
TEST(Doors, RefuseADurationThatNoTaskCanHave) {
  for (const Door& door : kDoors) {
    for (const char* const duration : {"-1", "1000000"}) {
      if (door.insertsNew && duration[0] != '-') continue;
      SCOPED_TRACE(std::string(door.name) + ": " + duration);
      YcGantt chart(support::testLook());
      // Gathers the event texts and the exception's message, so it doesn't matter which of them a
      // door uses.
      std::string told;
      chart.YcErrorOccurred([&](auto& error) { told += error.Text; });
      if (!door.insertsNew) chart.InsertNodeRecord(withValue(kId, "1"));
      chart.EndLoading();
      // The whole record is compared, because a duration that is refused must not move the start
      // or the end either.
      const FieldValues before = door.insertsNew ? FieldValues() : chart.NodeByID("1").AllData();
      told += messageOf<YcOutOfRangeException>([&] { door.write(chart, kDuration, duration); });
      const std::string message =
          "The field \"Duration\" cannot be \"" + std::string(duration) +
          "\": the work would end before its start, or beyond the calendar.";
      EXPECT_TRUE(std::string(door.name) == "a cell" || told.find(message) != told.npos) << told;
      if (std::string(door.name) == "a file") continue;  // which keeps its text
      const YcNode node = chart.NodeByID("1");
      EXPECT_EQ(node ? node.AllData() : FieldValues(), before);
    }
  }
}

}  // namespace
}  // namespace support
