/*
 * Writes plan files in many forms to a scratch folder, lets a chart read them, and checks what has
 * come in and what was told about it. Most tests read through open(), which gathers error events
 * and exceptions in one text and, even after a failure, turns the nodes and links of the chart
 * into another, so that both can be compared with plain strings. Several save the plan and read it
 * again, to see that nothing is lost on the way. RandomFile writes records of awkward texts and
 * remembers them unquoted, as the measure for what was read.
 */
#include <gtest/gtest.h>

#include <random>

#include "support/control/outlines.h"
#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;
using namespace std::string_literals;

std::string utf16(const std::string& ascii, bool highByteFirst) {
  std::string bytes;
  // A zero byte goes before or after each letter, which is right for ASCII only. The s after the
  // literal keeps the zero; without it "\0" would be an empty text.
  for (const char letter : ascii) bytes += highByteFirst ? "\0"s + letter : letter + "\0"s;
  return bytes;
}

// What a file has given: its nodes with their fields, its links, and what was told.
struct Opened {
  std::string contents;
  std::string messages;
};

std::string shown(const FieldValue& value) {
  if (const auto* const text = std::get_if<std::string>(&value)) return *text;
  if (const auto* const number = std::get_if<int>(&value)) return std::to_string(*number);
  // Dates become day numbers counted from 1 March, so 6 March is "day 6". The division drops a
  // time of day, and an empty value gives an empty text.
  const auto* const date = std::get_if<DateTime>(&value);
  return date ? "day " + std::to_string((*date - march(1)) / std::chrono::days(1) + 1) : "";
}

Opened open(YcGantt& chart, const std::string& file) {
  Opened opened;
  chart.YcErrorOccurred([&](auto& error) { opened.messages += error.Text + '\n'; });
  try {
    chart.Open(file);
  } catch (const YcInternalErrorException& error) {
    opened.messages += error.what();
  }
  // Also reached after an exception, so that a refused file can be shown to have left the old plan
  // alone.
  for (const YcNode& node : chart.NodeCollection()) {
    for (const FieldValue& value : node.AllData()) opened.contents += shown(value) + '|';
    opened.contents += '\n';
  }
  for (const YcLink& link : chart.LinkCollection()) opened.contents += link.ID() + '\n';
  return opened;
}

TEST(DataFiles, AreReadAsWhatTheyAreOrRefused) {
  // What open() has to return for the file in rows and for the accepted forms of it: two nodes,
  // then the ID of their link.
  const std::string plan =
      "1|Survey|day 1|day 6||50|||\n2|Roof; \"east\"|day 8|||||Roofers|\n1|2\n";
  const std::string rows =
      "1;Survey;2027-03-01;2027-03-06;;50\r\n2;\"Roof; \"\"east\"\"\";2027-03-08;;;;;Roofers\r\n"
      "****\r\n1;2\r\n";
  // Exchanges all semicolons and then restores the one after "Roof", which belongs to the name and
  // is no separator.
  const auto separatedBy = [](char separator, std::string text) {
    std::ranges::replace(text, ';', separator);
    return std::string(text).replace(text.find("Roof") + 4, 1, ";");
  };
  const std::string sections =
      "**** Maindata ****\r\n" +
      std::string(rows).replace(rows.find("****"), 4, "**** Relation ****");
  const auto filledUp = [](std::string text) {
    // Adds seven empty fields behind each line that ends in stars. The line then no longer matches
    // "****\r\n", so the search can go on from the same place without finding it twice.
    for (std::size_t at = 0; (at = text.find("****\r\n", at)) != text.npos; ++at)
      text.insert(at + 4, ";;;;;;;");
    return text;
  };
  const std::string old = "1|Survey|day 1|day 4|3|60|||\n";
  constexpr const char* kNothing = "";

  // In the last case, 14 is the length of "**** Relation ", so the heading of the links is cut off
  // together with them.
  const struct {
    const char* what;
    std::string bytes;
    std::string told = kNothing;  // a part of the message
    bool isRefused = false;
  } cases[] = {
      {"semicolons", rows},
      {"commas", separatedBy(',', rows)},
      {"tabs", separatedBy('\t', rows)},
      {"a header", "CSV,Planner,1.0,ANSI\r\n" + separatedBy(',', rows)},
      {"sections", sections},
      {"sections with commas", separatedBy(',', sections)},
      {"names as titles", "ID;Name;start;End\r\n" + rows},
      {"other titles", "Nr,Vorgang,Beginn,Ende\r\n" + separatedBy(',', rows)},
      {"other titles with semicolons", "Nr;Vorgang;Beginn;Ende\r\n" + rows},
      {"from a spreadsheet", "sep=;\r\nID;Name;Start;End;;;;Team\r\n" + rows},
      {"sections that a spreadsheet has filled up", filledUp(sections)},
      {"titles in another order", "ID,Name,End,Start\r\n" + separatedBy(',', rows), "\"End\"",
       true},
      {"columns of another plan",
       "No;Item;Crew lead;Begin;End\r\n1;Survey;Kim;2027-03-01;2027-03-06\r\n",
       "\"Crew lead\" is in the place of the field \"Start\", which takes a date such as "
       "2027-03-08, not \"Kim\". The columns are: ID, Name, Start,",
       true},
      {"UTF-8 with a mark", "\xEF\xBB\xBF" + rows},
      {"UTF-16", "\xFF\xFE" + utf16(rows, false)},
      {"UTF-16, high byte first", "\xFE\xFF" + utf16(rows, true)},
      {"UTF-16 without a mark", utf16(rows, true)},
      {"a web page", "<!DOCTYPE html>\n<p>1;2;3</p>\n", "web page", true},
      {"objects", "{\"id\":1,\"name\":\"Survey\"}", "like JSON", true},
      {"prose", "Dear all,\nthe plan comes later.\n", "\";\"", true},
      {"a zero byte", "1;Sur\0ey;2027-03-01\r\n"s, "Line 1 holds a zero byte", true},
      {"a packed file", "\x1F\x8B\x08\x08\xB1\xD6\x97\x67\x00\x03plan\x00\x4B;\x04\x00"s,
       "plan.csv", true},
      {"nothing", " \r\n", "empty", true},
      {"sections of another program", "**** Tasks ****\r\n" + rows, "**** Maindata ****", true},
      {"more columns than fields",
       "1;Survey;2027-03-01;2027-03-06;;50;;;late\r\n2;\"Roof; "
       "\"\"east\"\"\";2027-03-08;;;;;Roofers",
       "\"late\""},
      {"no links", sections.substr(0, sections.rfind("****") - 14), "**** Relation ****"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", c.bytes);
    YcGantt chart(support::testLook());
    chart.InsertNodeRecord({"1", "Survey", march(1), march(4), 3, 60});
    const Opened opened = open(chart, folder / "plan.csv");
    // An empty told is found in every text; the next line then asks that there be no message at
    // all.
    EXPECT_NE(opened.messages.find(c.told), std::string::npos) << opened.messages;
    EXPECT_EQ(opened.messages.empty(), c.told == kNothing) << opened.messages;
    // The files that are read with a message are the two that hold no links, so the last line of
    // plan, "1|2", isn't expected of them.
    EXPECT_EQ(opened.contents, c.isRefused          ? old
                               : c.told == kNothing ? plan
                                                    : plan.substr(0, plan.rfind("1|2")));
    if (c.isRefused) continue;

    // What is saved has the same form.
    chart.Save(folder / "again.csv");
    YcGantt again(support::testLook());
    EXPECT_EQ(open(again, folder / "again.csv").contents, opened.contents);
    // Saving what was saved and read before must give the same bytes, so a plan doesn't change its
    // form from one saving to the next.
    again.Save(folder / "third.csv");
    EXPECT_EQ(readBytes(folder / "third.csv"), readBytes(folder / "again.csv"));
  }
}

// Records as any program might write them, each with its number for an ID.
class RandomFile {
 public:
  // The separator is drawn from random_, which therefore has to be declared before it.
  explicit RandomFile(unsigned seed) : random_(seed), separator_(";\t,"[below(3)]) {
    for (int id = 0; id < kRecords; ++id) {
      // Kept as they were before quoting, at the index that is also the ID, so name(id) and
      // code(id) need no search.
      names_.push_back(text());
      codes_.push_back(text());
      const std::string typed[] = {date(), date(), number(), number()};
      bytes_ += std::to_string(id) + separator_ + quoted(names_.back());
      for (const std::string& value : typed) bytes_ += separator_ + quoted(value);
      bytes_ += separator_ + quoted(codes_.back()) + (below(2) ? "\r\n" : "\n");
    }
  }

  static constexpr int kRecords = 500;
  const std::string& bytes() const { return bytes_; }
  const std::string& name(int id) const { return names_[id]; }
  const std::string& code(int id) const { return codes_[id]; }

 private:
  int below(int limit) { return static_cast<int>(random_() % limit); }
  template <std::size_t count>
  std::string oneOf(const char* const (&texts)[count]) {
    return texts[below(count)];
  }
  std::string text() {
    constexpr const char* kPieces[] = {"a",  "Z",  " ",      ";", "\t", ",",    "\"",       "'",
                                       "\\", "\r", "\n",     "*", "=",  "\x01", "ä",        "Ł",
                                       "漢", "😀",  "\uFEFF", "0", "-",  "****", "CSV;a;b;", "%"};
    std::string text;
    // Up to seven pieces, among them all separators, quotes, line breaks and beginnings of a
    // heading, so a reader that splits without regard to quotes would lose count.
    for (int length = below(8); length > 0; --length) text += oneOf(kPieces);
    return text;
  }
  std::string date() {
    // Some are no dates, such as "soon" or 30 February, and lead to the message about unreadable
    // values that the test expects.
    return oneOf({"", "2027-03-01", "2027-12-24 08:30:00", "1999-01-01", "2027-02-30", "soon", "1",
                  "24.12.2027", "2105-12-31", "2300-01-01"});
  }
  std::string number() {
    return oneOf({"", "0", "7", "-3", "+4", "007", "12.5", "99999999999", "many", " 8 "});
  }
  std::string quoted(const std::string& value) {
    // Quotes are put for all three separators, whichever the file uses, and for a beginning that
    // could pass for a heading. About one in five of the rest gets them without need. Inside, a"b
    // becomes "a""b".
    const bool needsQuotes = value.find_first_of(";\t,\"\r\n") != value.npos || below(5) == 0 ||
                             value.starts_with("****") || value.starts_with("CSV");
    if (!needsQuotes) return value;
    std::string quoted = "\"";
    for (const char letter : value) quoted += letter == '"' ? "\"\"" : std::string(1, letter);
    return quoted + '"';
  }

  std::mt19937 random_;
  char separator_;
  std::string bytes_;
  std::vector<std::string> names_, codes_;
};

std::string textOf(const FieldValue& value) {
  // Gives "" for an empty field as well as for an empty text, which the names and codes of
  // RandomFile may be.
  const auto* const text = std::get_if<std::string>(&value);
  return text ? *text : "";
}

TEST(DataFiles, TellWhatIsWrongWithALine) {
  std::string rows;
  // Twelve good lines come first, so the line under test is the 13th, and "100" in one of the
  // cases repeats an ID.
  for (int id = 100; id < 112; ++id) rows += std::to_string(id) + ";Task;2027-03-01;2027-03-06\r\n";
  constexpr std::pair<const char*, const char*> kCases[] = {
      {"1;Roof;1970-01-01",
       "Line 13: The field \"Start\" takes dates from 2 January 1970 to 2105, "
       "not \"1970-01-01\"."},
      {"1;Roof;2027-02-30", "takes a date such as 2027-03-08, not \"2027-02-30\"."},
      {"1;Roof;2027-03-01T08:00Z", "such as 2027-03-01T08:00, not \"2027-03-01T08:00Z\"."},
      {"1;Roof;2027-03-01 08:00:00 +01", "such as 2027-03-01 08:00:00, not"},
      {"1,Roof,2027-03-01", "Line 13: The line has one value only, \"1,Roof,2027-03-01\"."},
      {"1;Roof;;;;;;;\"Slates\nor tiles\"", "Line 13: There is no field for the value \"Slates…"},
      {"Smith, John", ""},
      {"1;Roof;2027-03-08;2027-03-01", "Line 13: The \"End\" lies before the \"Start\"."},
      {"1;Phase;2027-03-08;2027-03-01;;;1\r\n2;Task;2027-03-01;2027-03-06;;;1.1", ""},
      {"100;Twin;2027-03-08;2027-03-01", "Line 13: Primary key (100) not unique!"},
      {"1;Handover;2027-03-08;2027-03-08", ""},
      {"1;Open end;2027-03-08", ""},
  };
  for (const auto& [line, told] : kCases) {
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", rows + line + "\r\n");
    YcGantt chart(testLook());
    const std::string messages = open(chart, folder / "plan.csv").messages;
    EXPECT_NE(messages.find(told), std::string::npos) << messages;
    EXPECT_EQ(messages.empty(), *told == 0) << messages;
  }
}

// It shows those of its tasks.
TEST(DataFiles, SayNothingOfThePhaseWhoseOwnDatesAreReversed) {
  // The last fields of both lines, one pair for each entry of kOutlines and in its order, as kind
  // picks from both.
  const char* const places[][2] = {{"1", "1.1"}, {"", "1"}, {"1", "2"}};
  for (int kind = 0; kind < 3; ++kind) {
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", std::string("1;Phase;2027-03-20;2027-03-05;4;0;") +
                                        places[kind][0] + "\n2;Task;2027-03-05;2027-03-09;4;0;" +
                                        places[kind][1] + "\n");
    YcGantt chart(testLookWith(kOutlines[kind].configuration));
    EXPECT_EQ(open(chart, folder / "plan.csv").messages, "") << kOutlines[kind].name;
  }
}

TEST(DataFiles, StayAsTheyWereWhenNothingHasChanged) {
  // Saved over the file it came from, each has to keep its own form: titles and commas, empty
  // fields at the end and a section of links, or times of day and bare line feeds.
  for (const std::string bytes :
       {"ID,Name,Start,End\r\n1,Survey,2027-03-01,2027-03-06\r\n2,Roof,,\r\n",
        "1;Survey;2027-03-01;2027-03-06;;;;;\r\n2;Roof;;;;;;;\r\n****\r\n1;2;;;\r\n",
        "1;Survey;2027-03-01 00:00:00;2027-03-06 08:30:00;;;;;\n"}) {
    const ScratchFolder folder;
    writeBytes(folder / "plan.csv", bytes);
    YcGantt chart(testLook());
    chart.Open(folder / "plan.csv");
    chart.Save(folder / "plan.csv");
    EXPECT_EQ(readBytes(folder / "plan.csv"), bytes);
  }
}

// For other files: --gtest_shuffle --gtest_repeat=100.
TEST(DataFiles, RandomRecordsComeBackAfterSaving) {
  constexpr int kFiles = 20;
  // Seeds 0 to 19, or with a random seed of 7 from the shuffling, 140 to 159.
  const int first = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
  const ScratchFolder folder;
  for (int seed = first * kFiles; seed < (first + 1) * kFiles; ++seed) {
    SCOPED_TRACE(seed);
    const RandomFile file(seed);
    writeBytes(folder / "plan.csv", file.bytes());
    YcGantt chart, again;
    const Opened opened = open(chart, folder / "plan.csv");
    // A misread quote or line break would split or join records and change the count. Without this
    // check, the loop below could pass with records missing.
    ASSERT_EQ(chart.NodeCollection().Count(), RandomFile::kRecords) << opened.messages;
    EXPECT_NE(opened.messages.find("unreadable values"), std::string::npos) << opened.messages;
    for (const YcNode& node : chart.NodeCollection()) {
      const int id = std::stoi(node.ID());
      ASSERT_EQ(textOf(node.DataField(kName)), file.name(id)) << id;
      ASSERT_EQ(textOf(node.DataField(kCode)), file.code(id)) << id;
    }
    chart.Save(folder / "saved.csv");
    open(again, folder / "saved.csv");
    for (const YcNode& node : chart.NodeCollection()) {
      const YcNode other = again.NodeByID(node.ID());
      ASSERT_TRUE(other && other.AllData() == node.AllData()) << node.ID();
    }
  }
}

}  // namespace
}  // namespace support
