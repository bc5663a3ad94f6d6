// Plans that have much of one thing: links, strips of load, snap targets or lines of their own.

#include <functional>

#include "bench/control/page.h"
#include "bench/control/plans.h"
#include "bench/control/rows.h"
#include "support/control/plans.h"

namespace bench {
namespace {

using namespace gantt;

// ---- Twenty machines, each with its jobs in one row, three days apart. The next machine goes on
// with what one has finished.

constexpr int kMachines = 20;

// Job i goes to machine i % 20, in slot i / 20 of its row. Job 45 is the third of machine 5 and
// runs from day 6 to day 8. Two days of work and a step of three leave a day between neighbours,
// so jobs in one row do not overlap.
template <bool linked>
void loadMachines(YcGantt& chart, int count) {
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupLevelLayoutCollection().FirstGroupLevelLayout().SetAllNodesInOneRow(true);
  for (int i = 0; i < count; ++i) {
    FieldValues job = activity(i, count);
    job[support::kStart] = day(i / kMachines * 3);
    job[support::kEnd] = day(i / kMachines * 3 + 2);
    job[support::kTeam] = "Machine " + idOf(i % kMachines);
    chart.InsertNodeRecord(job);
  }
  // The link leads to the next machine, one slot later: job 45 to job 66, which is on machine 6
  // from day 9. From machine 19 it wraps and skips a slot, as job 19 leads to job 40 on machine 0.
  // The bound keeps the successor within the plan, and without `linked` the loop ends before its
  // first step.
  for (int i = 0; linked && i + kMachines + 1 < count; ++i)
    chart.InsertLinkRecord({idOf(i), idOf(i + kMachines + 1)});
  chart.EndLoading();
  chart.GroupNodes(true);
}

// On one job of a machine, and then on the next.
std::function<void()> clickOnJob(Page& page, int count, int run) {
  // Adding kMachines stays on the same machine and takes its next job: of 20,000 jobs, 10,000 and
  // 10,020 in turn. The place is looked up here, so the returned function does nothing but post
  // the click.
  const Place job = showBar(page, count / 2 + run % 2 * kMachines);
  return [&page, job] { page.postAt("click", job.x, job.y); };
}

// Between that job and the next one, where a link passes.
std::function<void()> clickOnLink(Page& page, int count, int run) {
  // A day is 15 wide, as in letBarGo, so a job of two days ends 15 from its middle. 16 lands just
  // behind it, in the free day.
  constexpr int kBesideJob = 16;
  const Place job = showBar(page, count / 2 + run % 2 * kMachines);
  return [&page, job] { page.postAt("click", job.x + kBesideJob, job.y); };
}

// ---- Flat and linked, in the order of a field

void loadAllLinked(YcGantt& chart, int count) { load(chart, count, Links::all); }

// Field 0 keeps this sort key afterwards, and sortAgain relies on that.
void byTeam(YcGantt& chart, int) {
  chart.SetSortField(0, support::kTeam);
  chart.SortNodes();
}

// By the wheel, each time elsewhere.
std::function<void()> scroll(Page& page, int count, int run) {
  // The run moves the start by one activity, so that no two runs scroll from the same place.
  showBar(page, count / 2 + run);
  return [&page] {
    page.post({{"gantt.cmd", "scroll"},
               {"gantt.pane", "6"},  // the diagram
               {"gantt.vertical", "1"},
               {"gantt.lines", "3"}});
  };
}

// Sets no field of its own: byTeam must have run before, and then the nodes are in order already.
void sortAgain(YcGantt& chart, int, int) { chart.SortNodes(); }

void distinguishable(YcGantt& chart, int) {
  const YcLinkAppearanceCollection looks = chart.LinkAppearanceCollection();
  looks.FirstLinkAppearance().SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
  looks.Update();
}

// Gives byTeam the three parameters that work has. Its row runs once, because a second run would
// find the plan in order, which is the case of sortAgain.
void sortByTeam(YcGantt& chart, int count, int) { byTeam(chart, count); }

// The end is a day later in each run, so no update repeats the date of the one before.
void moveLastDate(YcGantt& chart, int count, int run) {
  FieldValues values = activity(count - 1, count);
  values[support::kEnd] = day(760 + run);
  chart.UpdateNodeRecord(values);
}

// ---- Snapping

void snapping(YcGantt& chart, int) { chart.SetUseSnapTargetsInInteractions(true); }

// It is taken by its middle, and goes a day forth or back.
std::function<void()> letBarGo(Page& page, int count, int run) {
  // The press is posted while the work is being prepared, and the returned function holds only the
  // release. Even runs let go 15 to the right, odd ones 15 to the left.
  const auto [x, y] = showBar(page, count / 2 + 3);
  page.postAt("mouseldown", x, y);
  return [&page, x = x + (run % 2 ? -15 : 15), y = y] { page.postAt("mouselup", x, y); };
}

// ---- A strip of load for each of 300 people

constexpr int kPeople = 300;

// Filter, strip and person share one name: the curve finds its filter by that name, and the filter
// lets through the activities whose team field holds it. loadPeople must therefore write the same
// "Person N" into that field.
void showLoads(YcGantt& chart) {
  const YcHistogramCollection strips = chart.HistogramCollection();
  for (int i = 0; i < kPeople; ++i) {
    const std::string person = "Person " + idOf(i);
    const YcFilter own = chart.FilterCollection().Add(person);
    // The text to compare with carries its own quotation marks, unlike the number in newFilter.
    support::require(own, support::kTeam, YcOperator::ycStringEqual, "\"" + person + "\"");
    strips.CreateHistogram(person).CurveCollection().FirstCurve().SetFilterName(person);
  }
  // The loop also meets strips that the chart had before, and hides the one called "Load".
  for (const YcHistogram& strip : strips) strip.SetVisible(strip.Name() != "Load");
}

// With 15,000 activities, each of the 300 people gets 50: activities 1, 301, 601 and so on belong
// to Person 1. It serves as measured work and, through loadStrips, as preparation; the last
// parameter is unused.
void loadPeople(YcGantt& chart, int count, int) {
  for (int i = 0; i < count; ++i) {
    FieldValues values = activity(i, count);
    values[support::kTeam] = "Person " + idOf(i % kPeople);
    chart.InsertNodeRecord(values);
  }
  chart.EndLoading();
}

// Stands in the place of a row's loading function, so that the strips exist but the plan is empty
// when loadPeople is measured.
void loadNothing(YcGantt& chart, int) { showLoads(chart); }

void loadStrips(YcGantt& chart, int count) {
  showLoads(chart);
  loadPeople(chart, count, 0);
}

// ---- Single things that concern nothing else

template <int part>  // of four
void deleteThousand(YcGantt& chart, int count, int) {
  // With 20,000 activities, part 0 takes 0 to 999 and part 2 takes 10,000 to 10,999. The ids do
  // not depend on a run, so a second run on the same plan would look for nodes that are gone; the
  // rows are therefore Of::once.
  for (int i = 0; i < 1000; ++i) chart.NodeByID(idOf(count / 4 * part + i)).Delete();
}

// The name holds the run, so each run adds a filter of its own. Nothing here sets it on the chart
// or on a curve.
std::function<void()> newFilter(Page& page, int, int run) {
  return [&page, run] {
    const YcFilter filter = page.chart().FilterCollection().Add("New " + idOf(run));
    support::require(filter, support::kDone, YcOperator::ycIntLess, "50");
    page.refresh();
  };
}

// The layout refers to the date line by name, so the two texts "Due" must stay the same. The date
// comes from the end field of each node.
void dateLines(YcGantt& chart, int) {
  const YcDateLine due = chart.DateLineCollection().Add("Due");
  due.SetDateDataFieldIndex(support::kEnd);
  due.SetVisible(true);
  chart.NodeLevelLayout().SetDateLineName("Due");
  chart.NodeLevelLayout().SetDateLinesVisible(true);
}

void updateDateLines(YcGantt& chart, int, int) { chart.DateLineCollection().Update(); }

// After the title, scope and size come the work, what is done to the plan before it, a number, and
// the function that loads the plan. Work takes either the chart and acts at once, or the page and
// returns the function that acts. A nullptr holds the place of a preparation when a later column
// is given. Titles that begin with spaces continue the row above.
constexpr Row kBoardRows[] = {
    {"click on a board of machines", Of::one, 20'000, clickOnJob, nullptr, 19, loadMachines<false>},
    {"  with links", Of::one, 20'000, clickOnJob, nullptr, 38, loadMachines<true>},
    {"  on a link", Of::one, 20'000, clickOnLink, nullptr, 50, loadMachines<true>},
    {"scroll a sorted plan", Of::one, 20'000, scroll, byTeam},
    {"  with as many links", Of::one, 20'000, scroll, byTeam, 20, loadAllLinked},
    {"sort what is in order, linked", Of::all, 20'000, sortAgain, byTeam, 300, loadAllLinked},
    {"let a bar go that snaps", Of::one, 20'000, letBarGo, snapping, 5},
    {"load 300 strips of load", Of::once, 15'000, loadPeople, nullptr, 1000, loadNothing},
    {"  a holiday", Of::all, 15'000, addHoliday, nullptr, 100, loadStrips},
    {"  another last date", Of::all, 15'000, moveLastDate, nullptr, 300, loadStrips},
    {"  schedule all", Of::all, 15'000, scheduleAll, nullptr, 1500, loadStrips},
    {"sort with distinguishable links", Of::once, 10'000, sortByTeam, distinguishable, 2000,
     loadAllLinked},
    {"  another last date", Of::all, 20'000, moveLastDate, distinguishable, 1350, loadAllLinked},
    {"delete the thousand oldest", Of::once, 20'000, deleteThousand<0>, nullptr, 35},
    {"  a thousand in the middle", Of::once, 20'000, deleteThousand<2>, nullptr, 35},
    {"a new filter that nothing uses", Of::one, 15'000, newFilter, nullptr, 2},
    {"update a date line of each task", Of::all, 20'000, updateDateLines, dateLines, 51},
};

}  // namespace

// The table is static, so the span stays valid for the whole run of the program.
std::span<const Row> boardRows() { return kBoardRows; }

}  // namespace bench
