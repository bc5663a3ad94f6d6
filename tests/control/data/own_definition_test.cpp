// Applications bring definitions of their own: the fields in another order, under other names, or
// fewer of them. Visitors and the scheduler write only where the roles of the fields lead them.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <random>
#include <set>

#include "support/control/plans.h"

namespace gantt {
namespace {

using namespace support;

struct Field {
  std::string name;
  const char* type;
  char role;  // blank for none
};

// Writes one line for each field, numbered by its place, and then the lines that give fields their
// roles. For ID, Task and From with the roles i, n and s these are "100;0;1" and "103;2;;". A role
// that no field has leaves its place empty.
std::string definitionOf(const std::vector<Field>& fields) {
  std::string text = "CSV;Plan;1.0;ANSI\n201;Maindata;0\n";
  std::map<char, std::string> with;
  for (std::size_t id = 0; id < fields.size(); ++id) {
    const std::string number = std::to_string(id);
    text += "1;" + fields[id].name + ";" + number + ";" + fields[id].type + ";0101\n";
    with[fields[id].role] = number;
  }
  return text + "100;" + with['i'] + ";" + with['n'] + "\n101;HIERARCHY;" + with['c'] +
         ";;;.\n103;" + with['s'] + ";;" + with['e'] + "\n104;" + with['d'] + "\n";
}

// A visitor's mouse and keys.
std::string post(YcGantt& chart, const char* command, YcPoint at, const char* key = "0") {
  // Key "0" stands for no key. Any other one is sent with Ctrl held down, so a plain key such as
  // Tab can't go this way.
  return chart.HandleRequest({{"gantt.cmd", command},
                              {"gantt.x", std::to_string(at.X)},
                              {"gantt.y", std::to_string(at.Y)},
                              {"gantt.key", key},
                              {"gantt.control", *key == '0' ? "0" : "1"}});
}
// Only the release is answered with the outcome, so its reply is the one returned.
std::string drag(YcGantt& chart, YcPoint from, YcPoint to) {
  post(chart, "mouseldown", from);
  return post(chart, "mouselup", to);
}
// Draws 60 pixels to the right and goes back to the arrow, since later drags are meant to move
// bars.
void draw(YcGantt& chart, YcPoint at) {
  chart.SetInteractionMode(YcInteractionMode::ycStamp);
  drag(chart, at, {at.X + 60, at.Y});
  chart.SetInteractionMode(YcInteractionMode::ycArrow);
}
void pasteAt(YcGantt& chart, YcPoint at) {
  // The keys act on what is marked, so the bar is clicked first.
  post(chart, "click", at);
  for (const char* key : {"67", "86"}) post(chart, "key", at, key);  // Ctrl+C, Ctrl+V
}
// The position counts from the corner of the diagram but the mouse from that of the control, so
// the diagram's corner is added. A task without a bar gives no point.
std::optional<YcPoint> barOf(YcGantt& chart, const std::string& id) {
  const auto bar = chart.NodeByID(id).GetPositionInView(YcViewReferencePoint::ycVRPTopLeft,
                                                        YcNodeReferencePoint::ycNRPCenterCenter);
  const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
  return bar ? std::optional(YcPoint{diagram.Left + bar->X, diagram.Top + bar->Y}) : std::nullopt;
}

// The definition comes from the caller, so the file is read with the fields it was written with. A
// task that is lost or merged on the way changes the count.
int countAfterOpening(YcGantt& chart, const YcConfigurationStorage& storage) {
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  YcGantt again(storage);
  again.Open(folder / "plan.csv");
  return again.NodeCollection().Count();
}

// Each seed makes a definition and a series of random steps. After each step the fields without a
// role must hold what they held before it, in every task that was there.
TEST(OwnDefinition, FieldsWithoutARoleKeepWhatIsInThem) {
  const std::vector<Field> all = {
      {"ID", "A32", 'i'},    {"Name", "A99", 'n'},  {"Start", "O4:YYYY-MM-DD hh:mm", 's'},
      {"Days", "I9", 'd'},   {"Code", "A32", 'c'},  {"End", "O4:YYYY-MM-DD hh:mm", 'e'},
      {"Team", "A32", ' '},  {"Owner", "A20", ' '}, {"Delivery", "O4:YYYY-MM-DD", ' '},
      {"Pieces", "I6", ' '},
  };
  // Stops after the first seed that fails, whose log holds the definition and the steps so far.
  for (unsigned seed = 0; seed < 40 && !HasFailure(); ++seed) {
    std::mt19937 dice(seed);
    // Gives 0 to last, both included. A last of -1 would divide by zero.
    const auto upTo = [&](int last) { return static_cast<int>(dice() % (last + 1)); };
    std::vector<Field> fields = all;
    // Takes out one of Name, Start, Days, Code and End, the places 1 to 5. This must come before
    // the shuffle, and the ID stays.
    if (seed % 2 == 0) fields.erase(fields.begin() + 1 + upTo(4));
    std::shuffle(fields.begin(), fields.end(), dice);
    // Under these names the roles can't be told from the usual titles.
    if (seed % 3 == 0)
      for (Field& field : fields) field.name = "My " + field.name;
    YcConfigurationStorage storage{"", definitionOf(fields)};
    // Half of the seeds take the definition as a control gives it out, which must lead to the same
    // roles.
    if (seed % 4 < 2) storage = YcGantt(storage).ConfigurationStorage();
    std::string log = "seed " + std::to_string(seed) + storage.InterfaceDefinition;

    YcGantt chart(storage);
    for (int task = 1; task <= 4; ++task) {
      FieldValues values;
      for (const auto& [name, type, role] : fields) {
        // Dates without the role of the end begin with the start, so Delivery looks just like a
        // start. Task 2 goes from 2 to 7 March.
        values.push_back(role == 'i' || role == 'c' ? FieldValue(std::to_string(task))
                         : role == 'd'              ? FieldValue()
                         : *type == 'O'             ? march(task + (role == 'e' ? 5 : 0))
                                                    : FieldValue("7"));
      }
      chart.InsertNodeRecord(values);
    }
    chart.EndLoading();
    chart.GroupNodes(seed % 5 > 1);

    for (int step = 0; step < 8; ++step) {
      std::map<std::string, FieldValues> before;
      // Taken anew for each step, so tasks that were drawn or pasted before are watched too.
      for (const YcNode& node : chart.NodeCollection()) before[node.ID()] = node.AllData();
      // The map is sorted by ID, so the same dice pick the same task. It has at least the four
      // tasks from above.
      const std::string id = std::next(before.begin(), upTo(before.size() - 1))->first;
      const std::optional<YcPoint> bar = barOf(chart, id);
      const int what = upTo(4);
      log += "\n" + std::to_string(what) + " with " + id;
      if (what == 0) chart.Scheduler().ScheduleProject(march(1), kNoDate);
      // Matches "My Code" too. Without that field there is nowhere to write an outline.
      if (what == 1 && storage.InterfaceDefinition.find("Code") != std::string::npos)
        chart.NodeByID(id).OutlineIndent();
      if (what == 2) draw(chart, {700 + upTo(400), 60 + upTo(100)});
      if (what == 3 && bar) drag(chart, *bar, {bar->X + upTo(80), bar->Y + upTo(60)});
      if (what == 4 && bar) pasteAt(chart, *bar);
      // A task that this step has added has no former values and is left out.
      for (const auto& [former, values] : before) {
        for (std::size_t field = 0; field < fields.size(); ++field) {
          if (fields[field].role != ' ') continue;
          EXPECT_EQ(chart.NodeByID(former).DataField(field), values[field])
              << fields[field].name << " of " << former << " after " << log;
        }
      }
    }
    // Drawn and pasted tasks must have IDs that keep them apart in a file.
    EXPECT_EQ(countAfterOpening(chart, storage), chart.NodeCollection().Count()) << log;
  }
}

// Two tasks of a week, and what a plan, an indent and a paste write into them.
std::set<std::string> writtenFields(YcGantt& chart, const std::vector<Field>& fields) {
  for (const char* id : {"1", "2"}) {
    // The ID must be the first field, as the loop below starts with the second.
    FieldValues values{id};
    // A date is its field's place in March, so From in field 2 and Until in field 3 give 2 and 3
    // March. A plan from 22 March then changes whichever dates it may write.
    for (std::size_t field = 1; field < fields.size(); ++field)
      values.push_back(*fields[field].type == 'O'   ? FieldValue(march(field))
                       : *fields[field].type == 'I' ? FieldValue(5)
                                                    : FieldValue("Ann"));
    chart.InsertNodeRecord(values);
  }
  chart.EndLoading();
  const FieldValues before = chart.NodeByID("2").AllData();
  chart.Scheduler().ScheduleProject(march(22), kNoDate);
  chart.GroupNodes(true);
  chart.NodeByID("2").OutlineIndent();
  // The keys below come without a click, so the task is marked here.
  chart.NodeByID("2").SetMarked(true);
  for (const char* key : {"67", "86"}) post(chart, "key", {}, key);
  // The pasted copy is a task of its own. Only what has changed in "2" itself counts.
  const FieldValues after = chart.NodeByID("2").AllData();
  std::set<std::string> written;
  for (std::size_t field = 0; field < fields.size(); ++field)
    if (after[field] != before[field]) written.insert(fields[field].name);
  return written;
}

// Roles come from the definition, from a bar named Task, or from dates in fields 2 and 3 when
// nothing contradicts that. Where none of these settles it, the dates stay as they are, even with
// a field called Start. An owner in field 6 is not taken for a code.
TEST(OwnDefinition, OnlyFieldsWhoseMeaningIsKnownAreWritten) {
  constexpr const char *kDate = "O4:YYYY-MM-DD", *kText = "A32", *kNumber = "I5";
  // Numbers of fields, counted with the ID as 0. -1 means that the bar has no such field.
  struct Bar {
    std::string name;
    int start, end, days = -1;
  };
  const struct {
    const char* what;
    std::vector<Field> fields;  // behind the ID
    std::vector<Bar> bars;      // from the bottom up
    // Names of the fields in which task "2" may differ afterwards.
    std::set<std::string> written;
  } cases[] = {
      {"an owner where others have codes",
       {{"Task", kText, 'n'},
        {"From", kDate, 's'},
        {"Until", kDate, 'e'},
        {"Days", kNumber, 'd'},
        {"Age limit", kNumber, ' '},
        {"Owner", kText, ' '}},
       {},
       {"From", "Until"}},
      {"dates without a role, where others have start and end",
       {{"Task", kText, 'n'}, {"From", kDate, ' '}, {"Until", kDate, ' '}},
       {},
       {"From", "Until"}},
      {"other dates there, and a start by name",
       {{"Task", kText, 'n'},
        {"Delivery", kDate, ' '},
        {"Invoice", kDate, ' '},
        {"Start", kDate, ' '},
        {"Finish", kDate, ' '}},
       {},
       {}},
      {"dates that the bars show, above a baseline",
       {{"Task", kText, 'n'},
        {"Promised", kDate, ' '},
        {"Promised until", kDate, ' '},
        {"From", kDate, ' '},
        {"Until", kDate, ' '}},
       {{"Baseline", 2, 3}, {"Task", 4, 5}},
       {"From", "Until"}},
      {"other names for both bars",
       {{"Task", kText, 'n'},
        {"Promised", kDate, ' '},
        {"Promised until", kDate, ' '},
        {"From", kDate, ' '},
        {"Until", kDate, ' '}},
       {{"Baseline", 2, 3}, {"Job", 4, 5}},
       {}},
      {"a deadline beside days of work",
       {{"Task", kText, 'n'}, {"From", kDate, 's'}, {"Days", kNumber, 'd'}, {"Due", kDate, ' '}},
       {{"Room", 2, 4}, {"Task", 2, -1, 3}},
       {"From"}},
  };
  for (const auto& [what, fieldsBehindID, bars, written] : cases) {
    std::vector<Field> fields = fieldsBehindID;
    fields.insert(fields.begin(), {"ID", kText, 'i'});
    for (const bool isExported : {false, true}) {
      YcConfigurationStorage storage{"", definitionOf(fields)};
      // The roles that were found must survive the way out of a control and into another.
      if (isExported) storage = YcGantt(storage).ConfigurationStorage();
      YcGantt chart(storage);
      const YcLayerCollection layers = chart.LayerCollection();
      // The cases with bars of their own start without the built-in ones, so only the listed bars
      // can tell what a date means.
      if (!bars.empty())
        for (const char* name : {"Task", "Done", "Milestone", "Summary"}) layers.Remove(name);
      for (const auto& [name, start, end, days] : bars) {
        const YcLayer bar = layers.Add(name);
        bar.SetStartDataFieldIndex(start);
        bar.SetEndDataFieldIndex(end);
        bar.SetDurationDataFieldIndex(days);
      }
      layers.Update();
      EXPECT_EQ(writtenFields(chart, fields), written) << what << (isExported ? ", exported" : "");
    }
  }
}

// Without roles, the built-in bars show the dates that stand where others have the start and the
// end. An application that knows better may say so to one bar, or show only its own.
TEST(OwnDefinition, DatesThatOnlyTheOtherBuiltInBarsShowStay) {
  constexpr const char* kDate = "O4:YYYY-MM-DD";
  // The values are places in the list of fields below.
  enum { kPromised = 2, kPromisedUntil, kFrom, kUntil };
  const std::vector<Field> fields = {{"ID", "A32", 'i'},       {"Task", "A99", 'n'},
                                     {"Promised", kDate, ' '}, {"Promised until", kDate, ' '},
                                     {"From", kDate, ' '},     {"Until", kDate, ' '},
                                     {"Code", "A32", 'c'}};
  // The Task bar is pointed to the other dates before or after the tasks come, or a new bar is the
  // only one to be seen.
  enum Way { taskShowsJobs, taskShowsJobsLater, ownBarAlone };
  for (const Way way : {taskShowsJobs, taskShowsJobsLater, ownBarAlone}) {
    YcGantt chart({"", definitionOf(fields)});
    chart.SetSize(1100, 400);
    const auto showJobs = [&] {
      const YcLayerCollection layers = chart.LayerCollection();
      const YcLayer bar = way == ownBarAlone ? layers.Add("Job") : layers.LayerByName("Task");
      bar.SetFilterName("");
      bar.SetStartDataFieldIndex(kFrom);
      bar.SetEndDataFieldIndex(kUntil);
      // With a bar of its own the application hides the rest. Otherwise every bar stays visible,
      // also those that show the promises.
      for (const YcLayer& layer : layers)
        layer.SetVisible(way != ownBarAlone || layer.Name() == "Job");
      layers.Update();
    };
    if (way != taskShowsJobsLater) showJobs();
    // A promise for one day looks like a milestone.
    for (const int id : {1, 2, 3}) {
      const std::string code = std::to_string(id);
      // Task 1 is promised for 21 March, task 2 for the 22nd and task 3 for the 23rd, so a promise
      // that is mixed up or overwritten can be seen.
      const DateTime promise = march(20 + id);
      chart.InsertNodeRecord({code, "Roof", promise, promise, march(8), march(10), code});
    }
    chart.EndLoading();
    chart.GroupNodes(true);
    chart.NodeByID("3").OutlineIndent();
    if (way == taskShowsJobsLater) showJobs();
    const YcPoint roof = barOf(chart, "1").value();
    // A day is 11 pixels wide here, so 22 pixels take the start from 8 to 10 March.
    drag(chart, roof, {roof.X + 22, roof.Y});
    EXPECT_EQ(chart.NodeByID("1").DataField(kFrom), FieldValue(march(10))) << way;
    chart.Scheduler().ScheduleProject(march(22), kNoDate);
    for (const YcNode& node : chart.NodeCollection()) {
      const FieldValue promise = march(20 + std::stoi(node.ID()));
      EXPECT_EQ(node.DataField(kPromised), promise) << node.ID() << way;
      EXPECT_EQ(node.DataField(kPromisedUntil), promise) << node.ID() << way;
      // The scheduler follows the Task bar but not one of another name, although the mouse moves
      // that one too.
      EXPECT_EQ(node.DataField(kFrom) == FieldValue(march(22)), way != ownBarAlone) << node.ID();
    }
  }
}

// Beside named dates, a number may be anything. Groups show by what they are made.
TEST(OwnDefinition, OtherNamesInTheBuiltInOrderGiveGroupsAndPercentages) {
  // The order of the fields is the built-in one, with completion in field 5. That place is trusted
  // only as long as the definition names no dates.
  for (const bool namesDates : {false, true}) {
    YcGantt chart({"", definitionOf({{"Nr", "A32", 'i'},
                                     {"Vorgang", "A99", 'n'},
                                     {"Anfang", "O4:YYYY-MM-DD", namesDates ? 's' : ' '},
                                     {"Ende", "O4:YYYY-MM-DD", namesDates ? 'e' : ' '},
                                     {"Dauer", "I9", ' '},
                                     {"Fertig", "I3", ' '},
                                     {"Gliederung", "A32", 'c'},
                                     {"Gruppe", "A32", ' '}})});
    // Three tasks in two teams, hence two groups.
    for (const auto& [id, team] : {std::pair("1", "Ann"), {"2", "Bob"}, {"3", "Ann"}})
      chart.InsertNodeRecord({id, "Dach", march(1), march(5), 4, 50, id, team});
    chart.EndLoading();
    chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
    EXPECT_TRUE(chart.GroupNodes(true));
    EXPECT_EQ(chart.GroupCollection().Count(), 2);
    const YcLayer done = chart.LayerCollection().LayerByName("Done");
    EXPECT_EQ(done.CompletionDataFieldIndex(), namesDates ? -1 : 5);
  }
}

// "1" from 8 to 11 March and "2" from 15 to 18 March, 3 days of work each.
YcGantt planInOwnTable(bool hasDays) {
  // These are places within the table, which need not be the numbers that bars and row formats
  // use. fieldOf translates them.
  enum Column { kNo, kWork, kFrom, kUntil, kDays };
  YcGantt chart(testLook());
  chart.SetSize(1100, 400);
  chart.SetExtendedDataTablesEnabled(true);
  const auto fields = chart.DataTableCollection().Add("Jobs").DataTableFieldCollection();
  for (const char* title : {"No", "Work", "From", "Until", "Days"}) fields.Add(title);
  fields.DataTableFieldByIndex(kNo).SetPrimaryKey(true);
  for (const Column date : {kFrom, kUntil})
    fields.DataTableFieldByIndex(date).SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
  fields.DataTableFieldByIndex(kDays).SetType(YcDataTableFieldType::ycDataTableFieldIntegerType);
  chart.SetNodesDataTableName("Jobs");

  const auto fieldOf = [&](int column) {
    return fields.DataTableFieldByIndex(column).DataFieldIndex();
  };
  const YcLayer bar = chart.LayerCollection().LayerByName("Task");
  bar.SetFilterName("");
  bar.SetStartDataFieldIndex(fieldOf(kFrom));
  bar.SetEndDataFieldIndex(fieldOf(kUntil));
  // Without this the bar has only its two dates, and the Days column stays empty.
  if (hasDays) bar.SetDurationDataFieldIndex(fieldOf(kDays));
  const YcTableFormat rows =
      chart.TableCollection().Active().TableFormatCollection().FormatByName("StandardList");
  // Work, From and Until become the columns 0, 1 and 2 of the list, which is how type counts them.
  for (const int column : {kWork, kFrom, kUntil})
    rows.FormatField(column - kWork).SetTextDataFieldIndex(fieldOf(column));

  const FieldValue days = hasDays ? FieldValue(3) : FieldValue();
  chart.InsertNodeRecord({"1", "Roof", march(8), march(11), days});
  chart.InsertNodeRecord({"2", "Roof", march(15), march(18), days});
  chart.EndLoading();
  return chart;
}

// Into a cell of the second row.
void type(YcGantt& chart, int column, const char* text) {
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  // The height of the bar finds the row, and x 60 lies in its first column.
  for (int click = 0; click < 2; ++click) post(chart, "click", {60, barOf(chart, "2")->Y});
  for (int tab = 0; tab < column; ++tab)
    chart.HandleRequest({{"gantt.cmd", "key"}, {"gantt.key", "9"}});
  chart.HandleRequest({{"gantt.cmd", "refresh"}, {"gantt.value", text}});
}

// A start moved to 22 March takes its 3 days along to the 25th. A new end changes the days
// instead: 15 to 20 March makes 5. An end before the start changes nothing.
TEST(OwnTable, TheDatesOfItsBarsAreThoseOfItsTasks) {
  const struct {
    const char* what;
    std::function<void(YcGantt&)> change;
    const char* id;
    int from, until, days;
  } cases[] = {
      {"a start past the end", [](YcGantt& chart) { type(chart, 1, "2027-03-22"); }, "2", 22, 25,
       3},
      {"a later end", [](YcGantt& chart) { type(chart, 2, "2027-03-20"); }, "2", 15, 20, 5},
      {"an end before the start", [](YcGantt& chart) { type(chart, 2, "2027-03-10"); }, "2", 15, 18,
       3},
      {"a drawn bar",
       [](YcGantt& chart) {
         const YcPoint first = barOf(chart, "1").value();
         // Begins in the middle of the first bar, on 9 March. The 60 pixels are about five and a
         // half days and run into the weekend, so the task ends with Friday, at 13 March, after 4
         // days of work.
         draw(chart, {first.X, first.Y + 100});
       },
       "3", 9, 13, 4},
      {"a stretched bar",
       [](YcGantt& chart) {
         const YcPoint bar = barOf(chart, "2").value();
         // Three days are 33 pixels, so 15 from the middle is just inside the right edge, which
         // stretches the bar instead of moving it. 22 pixels more are two days.
         drag(chart, {bar.X + 15, bar.Y}, {bar.X + 37, bar.Y});
       },
       "2", 15, 20, 5},
      {"a plan", [](YcGantt& chart) { chart.Scheduler().ScheduleProject(march(1), kNoDate); }, "2",
       1, 4, 3},
  };
  for (const bool hasDays : {false, true}) {
    for (const auto& [what, change, id, from, until, days] : cases) {
      YcGantt chart = planInOwnTable(hasDays);
      change(chart);
      FieldValues dates = chart.NodeByID(id).AllData();
      // Drops No and Work, which leaves From, Until and Days.
      dates.erase(dates.begin(), dates.begin() + 2);
      EXPECT_EQ(dates,
                (FieldValues{march(from), march(until), hasDays ? FieldValue(days) : FieldValue()}))
          << what;
    }
  }
}

// Many tables have the start and the days of each task, and no end.
TEST(OwnDefinition, StartsAndDaysAreEnoughForBarsMilestonesAndPhases) {
  // There is no field for the end, or it is there but blank, or it is filled while the bars don't
  // point to it.
  enum Ends { noField, empty, unseen };
  for (const Ends ends : {noField, empty, unseen}) {
    std::vector<Field> fields = {
        {"ID", "A32", 'i'},  {"Name", "A99", 'n'}, {"Start", "O4:YYYY-MM-DD", 's'},
        {"Days", "I9", 'd'}, {"Code", "A32", 'c'}, {"End", "O4:YYYY-MM-DD", 'e'}};
    enum { kDays = 3, kUntil = 5 };
    // The end is the last field, so the numbers of the others hold in all three runs.
    if (ends == noField) fields.pop_back();
    YcGantt chart({"", definitionOf(fields)});
    for (const char* name : {"Task", "Done"}) {
      const YcLayer layer = chart.LayerCollection().LayerByName(name);
      if (ends != noField) layer.SetDurationDataFieldIndex(kDays);
      if (ends == unseen) layer.SetEndDataFieldIndex(-1);
    }
    // An until of 0 leaves the end blank even where the others have one.
    const auto add = [&](const char* id, FieldValue start, FieldValue days, const char* code,
                         int until) {
      FieldValues values{id, id, start, days, code};
      if (ends != noField)
        values.push_back(ends == unseen && until ? FieldValue(march(until)) : FieldValue());
      chart.InsertNodeRecord(values);
    };
    // The codes make this the phase above the other three. It has no start, and its 1 day must
    // give way to what its parts add up to.
    add("House", {}, 1, "1", 0);
    add("Dig", march(1), 5, "1.1", 6);
    add("Pour", march(8), 10, "1.2", 20);
    add("Handover", march(8), 0, "1.3", 8);
    chart.EndLoading();
    chart.GroupNodes(true);
    const auto dates = [&](const char* id) {
      const FieldValues all = chart.NodeByID(id).AllData();
      // The end is read only where there is a field for it, as the record is shorter otherwise.
      return FieldValues{all[kStart], all[kDays], ends == noField ? FieldValue() : all[kUntil]};
    };
    const auto widthOf = [&](const char* layer, const char* id) {
      return chart.LayerCollection().LayerByName(layer).CalculateCurrentWidth(chart.NodeByID(id));
    };
    const auto end = [&](int day) {
      return ends == noField ? FieldValue() : FieldValue(march(day));
    };
    // Weekends don't count: 1 to 19 March are 19 days with two weekends, so 15 of work, and the
    // end is the start of the 20th.
    EXPECT_EQ(dates("House"), (FieldValues{march(1), 15, end(20)})) << ends;
    // Both places are taken before the first drag, which may redraw the chart.
    const YcPoint handover = barOf(chart, "Handover").value(), pour = barOf(chart, "Pour").value();
    drag(chart, handover, {handover.X + 11, handover.Y});
    drag(chart, pour, {pour.X + 11, pour.Y});
    // A milestone whose end was blank keeps it blank, while one that was filled moves along.
    EXPECT_EQ(dates("Handover"), (FieldValues{march(9), 0, ends == unseen ? end(9) : FieldValue()}))
        << ends;
    // 10 days of work from Tuesday 9 March last through Monday the 22nd, with two weekends
    // between, so the end is the 23rd.
    EXPECT_EQ(dates("Pour"), (FieldValues{march(9), 10, end(23)})) << ends;
    // The phase follows its parts: 22 days less three weekends are 16.
    EXPECT_EQ(dates("House"), (FieldValues{march(1), 16, end(23)})) << ends;
    for (const char* id : {"Dig", "Pour", "Handover"}) {
      const bool isMilestone = id[0] == 'H';
      EXPECT_EQ(widthOf("Milestone", id) > 0, isMilestone) << id << ends;
      EXPECT_EQ(widthOf("Task", id) > 0, !isMilestone) << id << ends;
    }
  }
}

// A text of the built-in tables has the codes in field 6.
TEST(OwnDefinition, WithoutAFieldForItNoWorkLooksDone) {
  // The number has no role, and since the dates do, its place doesn't make it a completion. So
  // Done has no width until it is given field 3, and then half of the task's for 50 percent.
  YcGantt chart({"", definitionOf({{"ID", "A32", 'i'},
                                   {"From", "O4:YYYY-MM-DD", 's'},
                                   {"Until", "O4:YYYY-MM-DD", 'e'},
                                   {"Progress", "I3", ' '}})});
  const YcNode roof = chart.InsertNodeRecord({"1", march(1), march(5), 50});
  chart.EndLoading();
  const YcLayer task = chart.LayerCollection().LayerByName("Task");
  const YcLayer done = chart.LayerCollection().LayerByName("Done");
  EXPECT_EQ(done.CalculateCurrentWidth(roof), -1);
  done.SetCompletionDataFieldIndex(3);
  EXPECT_EQ(done.CalculateCurrentWidth(roof), task.CalculateCurrentWidth(roof) / 2);
}

TEST(OwnDefinition, TheTextOfAnotherOneWritesNoCodesIntoItsFields) {
  const std::vector<Field> fields = {
      {"ID", "A32", 'i'},
      {"Name", "A99", 'n'},
      {"Start", "O4:YYYY-MM-DD", 's'},
      {"End", "O4:YYYY-MM-DD", 'e'},
      {"Customer", "A32", ' '},
      {"Days", "I9", 'd'},
      {"Owner", "A20", ' '},
  };
  // The configuration belongs to the built-in tables, where field 6 holds codes. Here the owner
  // stands there.
  YcGantt chart({YcGantt().ConfigurationStorage().Configuration, definitionOf(fields)});
  for (const char* id : {"1", "2"})
    chart.InsertNodeRecord({id, "Roof", march(1), march(6), "Miller", 5, "Ann"});
  chart.EndLoading();
  // Without codes there is nothing to group by, and the attempt must not write any over "Ann".
  EXPECT_FALSE(chart.GroupNodes(true));
  EXPECT_EQ(chart.NodeByID("2").DataField(6), FieldValue("Ann"));
}

TEST(OwnDefinition, ATaskHasAnIDOfItsOwnInTheOrderThatIsPartOfIt) {
  // The ID consists of the order and the step, joined as in "A|1". Step 1 may thus occur in both
  // orders.
  const YcConfigurationStorage storage{
      "",
      "CSV;Plan;1.0;ANSI\n201;Maindata;0\n1;Order;0;A32;0101\n1;Step;1;I5;0101\n"
      "1;Start;2;O4:YYYY-MM-DD;0101\n1;End;3;O4:YYYY-MM-DD;0101\n1;Task;4;A99;0101\n"
      "100;0;4;4;1\n103;2;;3\n401;0\n401;1\n"};
  YcGantt chart(storage);
  for (const auto& [order, step] : {std::pair("A", 1), {"A", 2}, {"B", 1}, {"B", 4}})
    chart.InsertNodeRecord({order, step, march(10), march(15), "Roof"});
  chart.EndLoading();
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  // Groups are made by the order, so dropping a task on a row of another group changes the first
  // part of its ID.
  chart.SetGroupingField(0, 0);
  chart.GroupNodes(true);

  const YcPoint roof = barOf(chart, "A|1").value();
  // "B|1" would become "A|1", which exists. The reply carries the message with escaped quotes,
  // hence the backslashes in the search.
  const std::string refusal = drag(chart, barOf(chart, "B|1").value(), roof);
  EXPECT_NE(refusal.find("The ID \\\"A|1\\\" is in use."), std::string::npos) << refusal;
  EXPECT_TRUE(chart.NodeByID("B|1"));
  drag(chart, barOf(chart, "B|4").value(), roof);
  EXPECT_TRUE(chart.NodeByID("A|4")) << "its step is free there";

  // The row is looked up again for each bar, as the first one may have changed the layout.
  for (const int x : {200, 300}) draw(chart, {roof.X + x, barOf(chart, "A|1")->Y});
  for (int copy = 0; copy < 2; ++copy) pasteAt(chart, barOf(chart, "A|1").value());
  // Four tasks from the start, two drawn and two pasted. Each needs a step that is still free in
  // its order, or the file would not give back all eight.
  EXPECT_EQ(chart.NodeCollection().Count(), 8);
  EXPECT_EQ(countAfterOpening(chart, storage), 8);
}

}  // namespace
}  // namespace gantt
