/*
 * Builds a table of everyday work on a large plan, each row joining one piece of work with the
 * state that the plan is brought into first. Preparations such as outline and scheduled take the
 * chart and its number of activities; the work also gets the number of the run. Many pieces use
 * that number to pick a new id, another chapter or the other of two values, so that a run does not
 * just repeat what the one before has done. Activities come in chapters of kChapter, and the
 * arithmetic on ids and codes depends on that.
 */
#include <optional>

#include "bench/control/page.h"
#include "bench/control/plans.h"
#include "bench/control/rows.h"
#include "support/control/plans.h"

namespace bench {
namespace {

using namespace gantt;

constexpr int kChapter = 20;  // activities, the first of them the parent

// A new one, like that of a number.
FieldValues another(const std::string& id, int like, int count) {
  // All other fields are those of the model, its code included, unless the caller writes another.
  FieldValues values = activity(like, count);
  values[support::kId] = id;
  return values;
}

// The run is part of the name, so the text differs from the one that the run before has set.
void rename(const YcNode& node, int run) {
  node.SetDataField(support::kName, "Renamed " + std::to_string(run));
  node.Update();
}

// ---- What a plan is like before the work

void outline(YcGantt& chart, int) { chart.GroupNodes(true); }

// Automatic scheduling stays on, so the work that follows meets a plan that is scheduled already
// and a scheduler that is active. The project has a start but no end date.
void scheduled(YcGantt& chart, int) {
  const YcScheduler scheduler = chart.Scheduler();
  scheduler.SetAutomaticSchedulingEnabled(true);
  scheduler.ScheduleProject(day(0), kNoDate);
}

void scheduledOutline(YcGantt& chart, int count) {
  outline(chart, count);
  scheduled(chart, count);
}

void filteredOutline(YcGantt& chart, int count) {
  outline(chart, count);
  chart.SetDataFilter(chart.FilterCollection().FilterByName("Tasks"));
}

void sorted(YcGantt& chart, int) {
  chart.SetSortField(0, support::kDone);
  chart.SortNodes();
}

void worldView(YcGantt& chart, int) { chart.SetWorldViewVisible(true); }

// Each over a tenth of the plan.
void worldViewOfLongLinks(YcGantt& chart, int count) {
  // With 10,000 activities these are 1 to 1,001, 5 to 1,005 and so on: one link for every fourth
  // activity. The bound keeps the successor inside the plan.
  for (int i = 1; i + count / 10 < count; i += 4) {
    chart.InsertLinkRecord({idOf(i), idOf(i + count / 10)});
  }
  worldView(chart, count);
}

void afterDeletions(YcGantt& chart, int count) {
  for (int i = 0; i < 300; ++i) chart.NodeByID(idOf(count / 2 + i)).Delete();
}

// ---- The work

// Leaves of an outline.
template <int records>
void insert(YcGantt& chart, int count, int run) {
  // Ids go on from run to run: with 50 records, run 2 makes 100 to 149. The model is found by
  // rounding the middle down to the start of its chapter and adding 5, which is 15,005 for 30,000
  // activities; without the 5 it would be a parent.
  for (int i = 0; i < records; ++i) {
    const std::string id = "new " + idOf(run * records + i);
    chart.InsertNodeRecord(another(id, count / 2 / kChapter * kChapter + 5, count));
  }
  chart.EndLoading();
}

void insertWithoutCode(YcGantt& chart, int count, int run) {
  FieldValues values = another("new " + idOf(run), count / 2, count);
  values[support::kCode] = "";
  chart.InsertNodeRecord(values);
  chart.EndLoading();
}

// The parent first, so that its children become top ones.
void deletePhase(YcGantt& chart, int, int run) {
  // Run 0 deletes 200 to 219, run 1 deletes 220 to 239, since the chapter of an earlier run is
  // gone. The plan must reach to the chapter of the last run. A picture follows each single
  // deletion, so 20 are drawn.
  for (int i = 0; i < kChapter; ++i) {
    chart.NodeByID(idOf((10 + run) * kChapter + i)).Delete();
    chart.RenderPng();
  }
}

void insertPhase(YcGantt& chart, int count, int run) {
  // Activity 100 is the first of its chapter, so the new node is like a parent, not like a leaf.
  chart.InsertNodeRecord(another("new " + idOf(run), 5 * kChapter, count));
  chart.EndLoading();
}

void changeName(YcGantt& chart, int count, int run) {
  rename(chart.NodeByID(idOf(count / 2)), run);
}

// The end alternates between days 380 and 381, so each run is a real change. Five past the middle
// is a leaf when half the count is a multiple of 20, as with 30,000.
void changeEnd(YcGantt& chart, int count, int run) {
  FieldValues values = activity(count / 2 + 5, count);
  values[support::kEnd] = day(380 + run % 2);
  chart.UpdateNodeRecord(values);
}

void markAll(YcGantt& chart, int, int run) {
  for (const YcNode& node : chart.NodeCollection()) node.SetMarked(run % 2 == 0);
}

void changeAllNames(YcGantt& chart, int, int run) {
  for (const YcNode& node : chart.NodeCollection()) rename(node, run);
}

// Alternates between two fields, as a second sort by the same one would find the nodes in order.
void sortAll(YcGantt& chart, int, int run) {
  chart.SetSortField(0, run % 2 ? support::kDone : support::kTeam);
  chart.SortNodes();
}

// What another visitor has done, as his host passes it on.

void write(YcGantt& chart, FieldValues values, int chapter, const std::string& place) {
  // Chapters count from 0 here and from 1 in the code: chapter 500 and place "5" give "501.5".
  values[support::kCode] = idOf(chapter + 1) + "." + place;
  chart.UpdateNodeRecord(values);
}

// With 20,000 activities, this is chapter 500. Even runs put activity 5 below its predecessor,
// from 501.5 to 501.4.1, and each later one moves up: 6 becomes 501.5, and 19 becomes 501.18. Odd
// runs give all of them their own number again. One indentation thus changes 15 records. On the
// way back two records share a code until the next is written, so all the writes belong in one
// suspension.
void indentOfAnother(YcGantt& chart, int count, int run) {
  constexpr int moved = 5;
  const int chapter = count / 2 / kChapter;
  const bool isBelow = run % 2 == 0;
  chart.SuspendUpdate(true);
  for (int i = moved; i < kChapter; ++i) {
    const std::string place = !isBelow ? idOf(i) : i == moved ? idOf(i - 1) + ".1" : idOf(i - 1);
    write(chart, activity(chapter * kChapter + i, count), chapter, place);
  }
  chart.SuspendUpdate(false);
}

void insertionOfAnother(YcGantt& chart, int count, int run) {
  const int chapter = count / 2 / kChapter + run;
  FieldValues values = another("new " + idOf(run), chapter * kChapter + 5, count);
  // Children hold the places 1 to 19, so place 20 is free and comes last. Each run takes the next
  // chapter, or the code would be there twice.
  values[support::kCode] = idOf(chapter + 1) + "." + idOf(kChapter);
  chart.SuspendUpdate(true);
  chart.InsertNodeRecord(values);
  chart.SuspendUpdate(false);
}

// Each run draws two pictures, one folded and one open, and leaves the phases open for the next.
void foldAndUnfold(YcGantt& chart, int, int) {
  for (const bool isFolded : {true, false}) {
    chart.SuspendUpdate(true);
    for (const YcGroup& phase : chart.GroupCollection()) phase.SetCollapsed(isFolded);
    chart.SuspendUpdate(false);
    chart.RenderPng();
  }
}

void clickOnBar(YcGantt& chart, int number, bool shift) {
  // Must come before the click: it brings the bar into view and tells where it then is.
  const auto [x, y] = showBar(chart, number);
  Page(chart).post({{"gantt.cmd", "click"},
                    {"gantt.x", idOf(x)},
                    {"gantt.y", idOf(y)},
                    {"gantt.shift", shift ? "1" : "0"}});
}

// The plain click sets where the range begins, and the one with Shift extends it almost to the end
// of the plan.
void markByShift(YcGantt& chart, int count, int) {
  clickOnBar(chart, 1, /*shift=*/false);
  clickOnBar(chart, count - 3, /*shift=*/true);
}

// Opens it, looks at it and closes it.
template <bool (YcGantt::*open)()>
void lookAt(YcGantt& chart, int, int) {
  // Called when the open dialog waits for input. It draws the dialog, then answers with no input,
  // which lets the call of `open` return.
  chart.SetInputSource([&](auto) -> std::optional<YcInput> {
    chart.RenderDesktopPng();
    return {};
  });
  (chart.*open)();
  // The function holds a reference to this call's parameter, so it must not stay behind.
  chart.SetInputSource(nullptr);
}

void changeTimeScale(YcGantt& chart, int, int run) {
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  scales.SetActive(scales.TimeScaleByIndex(run % 2 ? 0 : 1));
}

void updateMaps(YcGantt& chart, int, int) { chart.MapCollection().Update(); }

// Assigning an empty control gives up the old one with its plan. There is nothing left to end
// after that, so its row is Of::once.
void end(YcGantt& chart, int, int) { chart = YcGantt(); }

// The same work often stands in several rows with different preparations, which shows what an
// outline, a sort order or scheduling adds to it. Rows without a preparation work on the plan as
// it was loaded.
constexpr Row kEverydayRows[] = {
    {"insert 50 at once", Of::one, 30'000, insert<50>},
    {"  in an outline", Of::one, 30'000, insert<50>, outline},
    {"  one without a code", Of::one, 30'000, insertWithoutCode, outline},
    {"delete a phase of 20, task by task", Of::one, 30'000, deletePhase, outline, 200},
    {"a new phase near the top", Of::one, 30'000, insertPhase, outline},
    {"change a name, scheduled automatically", Of::one, 30'000, changeName, scheduled},
    {"  a date", Of::one, 30'000, changeEnd, scheduled},
    {"  a date in an outline", Of::one, 30'000, changeEnd, scheduledOutline},
    {"change one beside the world view", Of::one, 30'000, changeEnd, worldView},
    {"insert one into a sorted plan", Of::one, 30'000, insert<1>, sorted},
    {"insert 10 into a filtered outline", Of::one, 30'000, insert<10>, filteredOutline},
    {"indent one, passed on in a suspension", Of::one, 20'000, indentOfAnother, outline, 5},
    {"insert one, passed on in a suspension", Of::one, 20'000, insertionOfAnother, outline, 5},
    {"mark all beside the world view", Of::all, 10'000, markAll, worldViewOfLongLinks},
    {"a holiday after 300 deletions", Of::all, 20'000, addHoliday, afterDeletions},
    {"change all names in one run", Of::all, 10'000, changeAllNames},
    {"schedule all", Of::all, 15'000, scheduleAll},
    {"  in an outline", Of::all, 15'000, scheduleAll, outline},
    {"sort all", Of::all, 15'000, sortAll},
    {"fold and unfold all phases", Of::all, 15'000, foldAndUnfold, outline, 480},
    {"mark all by Shift and a click", Of::all, 15'000, markByShift, nullptr, 230},
    {"page setup", Of::all, 15'000, lookAt<&YcGantt::OpenPageSetup>, nullptr, 315},
    {"print preview", Of::all, 15'000, lookAt<&YcGantt::OpenPrintPreview>, nullptr, 315},
    {"another time scale", Of::all, 15'000, changeTimeScale, nullptr, 110},
    {"update the maps", Of::all, 15'000, updateMaps},
    {"end the control", Of::once, 15'000, end},
};

}  // namespace

std::span<const Row> everydayRows() { return kEverydayRows; }

}  // namespace bench
