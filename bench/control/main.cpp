// The speed of the control as its users meet it, each case against its goal. Times are those that a
// user can rely on. They hold on a machine that needs about 1 ms for the first line: there, the
// platform layer draws and packs a chart of 162 bars.
//
// bench_control [NAME] runs only the cases of that name; see the end of this file.
// bench_control everyday [PART [COUNT]] runs the rows whose title has that part, at that size; so
// does bench_control boards.

#include <fcntl.h>
#include <malloc.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <memory>
#include <string_view>
#include <thread>

#include "bench/control/page.h"
#include "bench/control/plans.h"
#include "bench/control/rows.h"
#include "bench/growth.h"
#include "bench/platform/graphics/plain_bars.h"
#include "support/control/plans.h"

namespace {

using namespace bench;
using gantt::YcGantt;

constexpr int kLargest = 70'000;

// `work` gets the number of the run, so that it can vary what it does. A few slow runs hardly move
// a median.
template <class Work>
double medianOf(int runs, const Work& work) {
  Times times;
  for (int run = 0; run < runs; ++run) times.seconds.push_back(secondsOf([&] { work(run); }));
  return times.median();
}

// Each call makes a bitmap of its own, which the returned function keeps. Threads that each have
// their own painter therefore share no bitmap.
auto referencePainter() {
  const auto bitmap =
      std::make_shared<platform::Bitmap>(width, height, platform::Bitmap::Format::rgb);
  return [bitmap](int) { drawBars(*bitmap, 162), packed(*bitmap); };
}

// Here the goal is a factor: with a base of 4 ms and a goal of 1.5, anything above 6 ms is marked
// as missed.
void report(const char* title, double seconds, double base, const char* baseName, double goal) {
  std::printf("%-52s %9.2f ms %7.2f x %-16s goal %g%s\n", title, 1e3 * seconds, seconds / base,
              baseName, goal, seconds <= goal * base ? "" : "  MISSED");
}

// Without a base, the goal is a time in milliseconds.
void report(const char* title, double seconds, double milliseconds) {
  std::printf("%-52s %9.2f ms %26s goal %g ms%s\n", title, 1e3 * seconds, "", milliseconds,
              1e3 * seconds <= milliseconds ? "" : "  MISSED");
}

// The first picture is drawn here, so that its extra work does not fall into later measurements.
YcGantt loaded(int count) {
  YcGantt chart = screenOf();
  load(chart, count);
  chart.RenderPng();
  return chart;
}

// Goes through ten neighbouring positions in turn, so no picture shows the same place as the one
// before.
double scrollAndDraw(YcGantt& chart, int around) {
  return medianOf(51, [&](int run) {
    scrollTo(chart, around + run % 10);
    chart.RenderPng();
  });
}

double changeAndDraw(YcGantt& chart, int count) {
  // The changed activity is five past this place, so the change is meant to be seen in the
  // picture. Its end alternates between two days, so that each run has something to change.
  scrollTo(chart, count / 2);
  return medianOf(51, [&](int run) {
    gantt::FieldValues values = activity(count / 2 + 5, count);
    values[support::kEnd] = day(380 + run % 2);
    chart.UpdateNodeRecord(values);
    chart.RenderPng();
  });
}

// Loaded ids end at count - 1, and new ones follow: among 1,000, the first is "1000", linked from
// "999". The node goes in before the link that names it. A second call on the same chart would use
// the same ids again, so call it once for each chart.
double insertAndDraw(YcGantt& chart, int count) {
  return medianOf(51, [&](int run) {
    gantt::FieldValues values = activity(count / 2, count);
    const std::string id = std::to_string(count + run);
    values[support::kId] = id;
    chart.InsertNodeRecord(values);
    chart.InsertLinkRecord({std::to_string(count - 1), id});
    chart.RenderPng();
  });
}

void pictures() {
  // The insertions come last, since they leave 51 more activities in both charts. The time of the
  // small chart is the base for the two lines after it.
  YcGantt small = loaded(100), medium = loaded(1'000), large = loaded(kLargest);
  const double ofSmall = scrollAndDraw(small, 40);
  report("scroll and draw, 100 activities", ofSmall, 4);
  report("  in the middle of 70,000", scrollAndDraw(large, kLargest / 2), ofSmall, "that", 1.5);
  report("  at their end", scrollAndDraw(large, kLargest - 50), ofSmall, "that", 1.5);
  report("change one activity and draw, among 70,000", changeAndDraw(large, kLargest),
         changeAndDraw(medium, 1'000), "among 1,000", 1.5);
  report("insert one with a link and draw, among 70,000", insertAndDraw(large, kLargest),
         insertAndDraw(medium, 1'000), "among 1,000", 1.5);
}

// Moves its bar by a day, and back. The page shows that when it has the reply to the release.
double dragAndDraw(YcGantt& chart, int count) {
  Page page(chart);
  int moved = 0;
  chart.YcNodeModifying([&](auto&) { ++moved; });
  Times times;
  for (int run = 0; run < 50; ++run) {
    // Asked anew in each run, because the run before has moved the bar. The press stays outside
    // the measured time; 15 to either side is a day.
    const auto [x, y] = showBar(chart, count / 2 + 3);
    page.postAt("mouseldown", x, y);
    times.seconds.push_back(
        secondsOf([&] { page.postAt("mouselup", run % 2 ? x - 15 : x + 15, y); }));
  }
  // The handler refers to the local counter, so it has to go before this function returns.
  chart.YcNodeModifying(nullptr);
  // A release that moves nothing would be quick and look like a good result, so the counter tells
  // whether the drags had an effect.
  if (moved == 0) std::puts("no drag has moved a bar");
  return times.median();
}

// Makes the same change as changeAndDraw, but draws only after the suspension has ended. It does
// not scroll: in `edits`, the drag has brought the middle of the plan into view before.
double changeSuspended(YcGantt& chart, int count) {
  return medianOf(51, [&](int run) {
    chart.SuspendUpdate(true);
    gantt::FieldValues values = activity(count / 2 + 5, count);
    values[support::kEnd] = day(380 + run % 2);
    chart.UpdateNodeRecord(values);
    chart.SuspendUpdate(false);
    chart.RenderPng();
  });
}

// Half of the activities go, and come again.
void filters(YcGantt& chart) {
  const gantt::YcFilter half = chart.FilterCollection().Add("Half done");
  const gantt::YcFilterSubCondition done = half.AddSubCondition(-1);
  done.SetDataFieldIndex(support::kDone);
  done.SetOperator(gantt::YcOperator::ycIntLess);
  done.SetComparisonValueAsString("50");
  // Even runs set the filter, and odd ones replace it by an empty one, which brings the hidden
  // half back.
  const auto change = [&](int run) {
    chart.SetDataFilter(run % 2 ? gantt::YcFilter() : half);
    chart.RenderPng();
  };
  report("another filter, 60,000 activities", medianOf(5, change), 300);
  chart.GroupNodes(true);
  report("  in an outline", medianOf(5, change), 600);
}

// Each edit runs on both plans, and the one with six times the activities may take 1.5 times as
// long. The edits build on each other's plans; `filters` comes last, as it groups the larger one.
void edits() {
  constexpr int kFew = 10'000, kMany = 60'000;
  YcGantt few = loaded(kFew), many = loaded(kMany);
  const auto compare = [&](const char* title, double (*edit)(YcGantt&, int)) {
    report(title, edit(many, kMany), edit(few, kFew), "among 10,000", 1.5);
  };
  compare("drag a bar and draw, among 60,000", dragAndDraw);
  compare("insert one with a link and draw, among 60,000", insertAndDraw);
  compare("change one in a suspension and draw, among 60,000", changeSuspended);
  filters(many);
}

void worldView() {
  const auto chartOf = [](int count) {
    YcGantt chart = screenOf(support::testLookWith("[BarAdditionalView_1]\nWindowMode=1"));
    load(chart, count);
    chart.SetWorldViewVisible(true);
    chart.RenderPng();
    return chart;
  };
  // The larger plan has 70 times the activities, and the goals allow 1.5 times the time.
  YcGantt medium = chartOf(1'000), large = chartOf(kLargest);
  report("scroll and draw beside a world view of 70,000", scrollAndDraw(large, kLargest / 2),
         scrollAndDraw(medium, 500), "of 1,000", 1.5);
  report("change one activity and draw", changeAndDraw(large, kLargest),
         changeAndDraw(medium, 1'000), "of 1,000", 1.5);
}

// `prepare` makes what one thread needs, and answers the function that draws its next picture.
double picturesPerSecond(int threads, const auto& prepare) {
  constexpr int picturesEach = 400;
  std::vector<decltype(prepare())> painters;
  // All painters are ready before the clock starts. The list must not grow later, as the threads
  // hold references to its elements.
  for (int i = 0; i < threads; ++i) painters.push_back(prepare());
  const double seconds = secondsOf([&] {
    // A jthread joins when it is destroyed, so leaving this block waits for the last one, and the
    // time covers all pictures. Eight threads draw 3,200 in all.
    std::vector<std::jthread> running;
    for (auto& draw : painters) {
      running.emplace_back([&draw] {
        for (int i = 0; i < picturesEach; ++i) draw(i);
      });
    }
  });
  return threads * picturesEach / seconds;
}

// The reference tells how far the machine's cores and memory carry.
void threads() {
  const auto compare = [](const char* title, const char* goal, const auto& prepare) {
    // The same number of pictures for each thread: with perfect scaling, eight would reach 8 times
    // the rate of one. The goal is only printed here, not checked.
    const double one = picturesPerSecond(1, prepare), eight = picturesPerSecond(8, prepare);
    std::printf("%-52s %9.0f /s %7.2f x %-16s %s\n", title, eight, eight / one, "those of one",
                goal);
  };
  compare("pictures of eight controls", "goal at least 6", [] {
    // Each painter owns its control, so no control is used by two threads. The lambda is mutable
    // because scrolling changes the control it holds.
    return [chart = loaded(100)](int i) mutable { scrollTo(chart, i % 50), chart.RenderPng(); };
  });
  compare("  eight threads of the reference", "", referencePainter);
}

double megabytesInUse() {
  long pages = 0, resident = 0;
  // The second number in statm is the resident memory, counted in pages.
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return double(resident) * ::sysconf(_SC_PAGESIZE) / (1 << 20);
}

// Sessions whose visitors only look at a page. What the first ones leave serves the next.
void starting() {
  constexpr int kSessions = 1'000;
  report("make and destroy an empty control", medianOf(51, [](int) { YcGantt{}; }), 2);
  // The controls of the first round are destroyed at its end, after the memory has been read. The
  // second round can then use again what they have freed, and its growth shows how much that is.
  for (const char* title : {"memory of an idle control", "  made again after 1,000"}) {
    const double before = megabytesInUse();
    std::vector<YcGantt> sessions;
    Times times;
    // When the vector grows, it moves the controls it has, which falls into the time of that one
    // step. This happens rarely among 1,000 steps, so the median stays clear of it.
    for (int i = 0; i < kSessions; ++i)
      times.seconds.push_back(processorSecondsOf([&] { sessions.emplace_back(); }));
    std::printf("%-52s %9.2f MB %26s goal 0.5\n", title, (megabytesInUse() - before) / kSessions,
                "");
    report("  to make it", times.median(), 1.8);
  }
}

// The control ends after the time has been taken.
auto loadAndDraw(const std::string& configuration, Links links) {
  // Three stages: the storage is made once for a configuration, a chart for each size, and the
  // innermost function loads and draws. Making the control is thus not part of that work.
  return [storage = support::testLookWith(configuration), links](int count) {
    return [count, links, chart = std::make_shared<YcGantt>(screenOf(storage))] {
      load(*chart, count, links);
      chart->RenderPng();
    };
  };
}

constexpr char kOutline[] = "[Grouping]\nGroupingOn=YES\nArrangement=2";
constexpr char kTeams[] = "[Grouping]\nGroupingOn=YES\nArrangement=1";

void loading() {
  // What growth returns is reported as the time for 10,000 activities, twice the size given here.
  // In the same way, loadingMany halves kLargest.
  const double flat = growth("load and draw", 5'000, loadAndDraw("", Links::half));
  growth("  as an outline", 5'000, loadAndDraw(kOutline, Links::half));
  growth("  grouped", 5'000, loadAndDraw(kTeams, Links::half));
  report("load 10,000 activities with links, first picture", flat, 100);
}

void loadingMany() {
  growth("load and draw, all linked", kLargest / 2, loadAndDraw("", Links::all), 1);
  growth("  as an outline", kLargest / 2, loadAndDraw(kOutline, Links::all), 1);
  const support::ScratchFolder folder;
  const auto open = [&](int count) {
    // Both sizes write to the same file, so the work for one must have run before the next is
    // prepared. Another chart writes it, and the one that opens it starts empty.
    loaded(count).Save(folder / "plan.csv");
    return [&, chart = std::make_shared<YcGantt>(screenOf())] {
      chart->Open(folder / "plan.csv");
      chart->RenderPng();
    };
  };
  growth("open a file and draw", kLargest / 2, open, 1);
}

// Answers the most memory that the program has had, in MB. A fork would take some milliseconds for
// the memory of this process.
double runDrawFile(std::string input, std::string output) {
  // The argument list needs characters that may be written to, so it points into this string and
  // the two parameters, which live until the child has ended. The nullptr ends the list.
  std::string program = DRAW_FILE;
  char* const arguments[] = {program.data(), input.data(), output.data(), nullptr};
  // Sends what the child prints to /dev/null, so that it does not mix with the report.
  posix_spawn_file_actions_t quietly;
  ::posix_spawn_file_actions_init(&quietly);
  ::posix_spawn_file_actions_addopen(&quietly, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  pid_t child = 0;
  int status = ::posix_spawn(&child, DRAW_FILE, &quietly, nullptr, arguments, ::environ);
  ::posix_spawn_file_actions_destroy(&quietly);
  rusage usage{};
  // `status` first holds the error number of the start, then how the child ended; 0 means a normal
  // exit with code 0. Anything else aborts, as its time would mean nothing. wait4 gives the usage
  // of just this child.
  if (status != 0 || ::wait4(child, &status, 0, &usage) != child || status != 0) std::abort();
  // Linux counts ru_maxrss in kilobytes.
  return usage.ru_maxrss / 1024.0;
}

// It comes first, and another process makes the plan: a child's memory counts from what its parent
// had.
void wholeProcess() {
  const support::ScratchFolder folder;
  // Output still in the buffer would be copied into the child by the fork. The child leaves
  // through _exit, which runs no destructors, so only the parent ends the folder, after the last
  // drawing.
  std::fflush(stdout);
  if (::fork() == 0) {
    YcGantt chart;
    load(chart, 1'000);
    chart.Save(folder / "plan.csv");
    ::_exit(0);
  }
  ::wait(nullptr);
  double megabytes = 0;
  // Each of the five runs overwrites the memory, so the last one is reported, while the time is
  // the median.
  const auto draw = [&](int) { megabytes = runDrawFile(folder / "plan.csv", folder / "plan.png"); };
  report("draw_file, 1,000 activities as one PNG", medianOf(5, draw), 150);
  std::printf("%-52s %9.2f MB %26s goal 64\n", "  its memory", megabytes, "");
}

void printing() {
  YcGantt chart = loaded(10'000);
  chart.Printer().SetScalingMode(gantt::YcScalingMode::ycZoomFactor);
  const support::ScratchFolder folder;
  // Measured in a single run, with a goal of 5.5 seconds.
  report("10,000 activities as a PDF of 5,900 pages",
         secondsOf([&] { chart.PrintToPdf(folder / "plan.pdf"); }), 5500);
}

void memory() {
  // glibc counts large blocks that it maps one by one apart from the rest, so both numbers are
  // needed.
  const auto inUse = [] { return ::mallinfo2().uordblks + ::mallinfo2().hblkhd; };
  loaded(1);  // fonts, and what else all controls share
  const std::size_t before = inUse();
  // Must still be alive when the memory is read below, and is therefore kept in a variable.
  const YcGantt chart = loaded(kLargest);
  std::printf("%-52s %9.2f KB %26s goal 3\n", "memory for each of 70,000 activities",
              double(inUse() - before) / kLargest / 1024, "");
}

}  // namespace

int main(int argc, char** argv) {
  // The cases run in this order, and wholeProcess has to stay ahead of those that load large plans
  // into this process.
  const std::pair<std::string_view, void (*)()> cases[] = {
      {"process", wholeProcess}, {"pictures", pictures},       {"edits", edits},
      {"worldView", worldView},  {"threads", threads},         {"starting", starting},
      {"loading", loading},      {"loadingMany", loadingMany}, {"printing", printing},
      {"memory", memory}};
  const std::pair<std::string_view, std::span<const Row>> tables[] = {{"everyday", everydayRows()},
                                                                      {"boards", boardRows()}};
  std::printf("%-52s %9.2f ms\n", "the reference", 1e3 * medianOf(51, referencePainter()));
  // A name must match exactly. One that matches nothing leaves just the line of the reference.
  const auto isWanted = [&](std::string_view name) { return argc < 2 || name == argv[1]; };
  for (const auto& [name, run] : cases) {
    if (isWanted(name)) run();
  }
  for (const auto& [name, rows] : tables) {
    // A missing part is the empty text, which every title holds, and a missing count is 0, which
    // stands for the sizes in the rows. atoi also gives 0 for text that is not a number.
    if (isWanted(name)) measure(rows, argc > 2 ? argv[2] : "", argc > 3 ? std::atoi(argv[3]) : 0);
  }
}
