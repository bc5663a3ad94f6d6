// Opens a document from a configuration text, hands in the 30 activities and the links of a
// building site, lets the scheduler date them, and draws the chart: gantt_from_records FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <initializer_list>
#include <stdexcept>

#include "app/model/chart/dates/time_range.h"
#include "app/model/document/scheduling.h"
#include "support/app/chart_fixture.h"

namespace {

using namespace app;

// An activity has no id of its own: its place in kActivities, counted from 1, is the id that
// handIn gives it and that the follows lists refer to.
struct Activity {
  TextView name;
  int days;
  int percentDone;
  std::initializer_list<int> follows;  // counted from 1
};

// Inserting or removing a row shifts the ids after it, so the numbers in follows must be adjusted
// too. Each list names earlier rows only: row 12, "Raise the frame", follows 6 and 11, "Order
// timber" and "Pour the slab". Milestones have 0 days.
const Activity kActivities[] = {
    {u"Survey the site", 3, 100, {}},    {u"Test the soil", 2, 100, {1}},
    {u"Draw the plans", 5, 100, {1}},    {u"Get the permit", 4, 100, {2, 3}},
    {u"Permit granted", 0, 0, {4}},      {u"Order timber", 6, 100, {3}},
    {u"Order windows", 12, 70, {3}},     {u"Fence the site", 1, 100, {5}},
    {u"Dig the pit", 3, 100, {8}},       {u"Lay the drains", 2, 100, {9}},
    {u"Pour the slab", 4, 60, {9}},      {u"Raise the frame", 6, 20, {6, 11}},
    {u"Build the chimney", 4, 0, {11}},  {u"Set the rafters", 3, 0, {12}},
    {u"Topping out", 0, 0, {14}},        {u"Lay the roof", 5, 0, {13, 15}},
    {u"Fit the windows", 3, 0, {7, 12}}, {u"Clad the walls", 7, 0, {17}},
    {u"Run the wires", 4, 0, {16}},      {u"Run the pipes", 5, 0, {10, 16}},
    {u"Insulate", 3, 0, {19, 20}},       {u"Plaster", 5, 0, {21}},
    {u"Lay the floors", 4, 0, {22}},     {u"Hang the doors", 2, 0, {23}},
    {u"Fit the kitchen", 3, 0, {23}},    {u"Paint", 4, 0, {24}},
    {u"Pave the drive", 6, 0, {18}},     {u"Plant the garden", 5, 0, {27}},
    {u"Inspect", 1, 0, {25, 26, 28}},    {u"Move in", 0, 0, {29}},
};

void handIn(support::ChartFixture& plan) {
  int id = 0;
  for (const Activity& activity : kActivities) {
    // The two fields between name and duration stay empty, because the dates are left to the
    // scheduler in main.
    plan.addNode(FieldValues{
        toText(++id), Text(activity.name), {}, {}, activity.days, activity.percentDone});
    // Links can be added in the same pass, since predecessors come earlier in the table and their
    // nodes exist already.
    for (const int predecessor : activity.follows) plan.addLink(toText(predecessor), toText(id));
  }
  plan.endLoading();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: gantt_from_records FOLDER\n");
    return 2;
  }
  try {
    support::ChartFixture plan(u"[TimeScale_1Section_1]\nBasicUnitWidth=290");
    handIn(plan);
    // Scheduling comes before the time scale is fitted, as the activities have no dates to fit it
    // to until then.
    plan.project().scheduling().scheduleProject({.force = true, .start = plan.seconds(1)});
    plan.chart().timeRange().optimizeTimeScaleStartEnd(3, TimeUnit::day, {.force = true});

    const auto file = std::filesystem::absolute(arguments[1]) / "gantt_from_records.png";
    plan.picture(1320, 730).save(file);
    // The view collects its errors instead of throwing them. The first one is turned into an
    // exception here, so that the program ends with 1, although the picture is already written.
    if (!plan.view.errors.empty()) throw std::runtime_error(plan.view.errors.front());
    std::printf("%s\n", file.c_str());
  } catch (const std::exception& error) {
    std::fprintf(stderr, "gantt_from_records: %s\n", error.what());
    return 1;
  }
}
