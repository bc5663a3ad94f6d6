// Draws 200 activities three times: grouped by department and team, the same partly collapsed,
// packed and overlaid, and as an outline.
#include <cstdio>
#include <filesystem>
#include <random>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/outline_moves.h"
#include "support/app/grouped_plan.h"

namespace {

using namespace app;
using support::GroupedPlan;
using support::Job;

// Both documents in main are opened with this text. Sections refer to each other by name:
// LineGrid=Weeks in the second grouping level means the date line grid whose Name is Weeks, so the
// two must be renamed together.
constexpr TextView kLevelLooks =
    uR"(
[LayoutAttributes]
BarRowHeight=400
BarRowMargins=100

[GroupingLevel_1]
SortGroupsBy=YES:9/A
ShowCollapseFields=YES
BarGroupingSeparationLine=YES
[GroupingLevel_1Highlight]
HighlightName=Top
PatternBackground=ARGB(70,120,150,200)
FillPattern=YC_NO_PATTERN
LineType=YC_SOLID
LineThickness=2
LineColor=RGB(59,69,89)

[GroupingLevel_2]
ShowCollapseFields=YES
BarGroupingSeparationLine=YES
LineGrid=Weeks
LineGridVisible=YES
[GroupingLevel_2Highlight]
HighlightName=Second
PatternBackground=ARGB(30,120,150,200)
FillPattern=YC_NO_PATTERN
LineType=YC_SOLID
LineThickness=1
LineColor=RGB(138,148,166)

[GroupingDateLineGrid_1]
Name=Weeks
Visible=YES
Unit=YC_WEEK
Period=1
DrawingPriority=-50
LineType=YC_DOTTED
LineThickness=1
LineColor=RGB(200,120,60)

[NodeLevel_1]
SortGroupsBy=YES:2/A

[Hierarchy_1]
ShowCollapseFields=YES
BarHierarchySeparationLines=YES
[Hierarchy_1Highlight]
HighlightName=Hierarchy_1
LineType=YC_SOLID
LineThickness=1
LineColor=RGB(138,148,166)
)";

// Five departments with four teams of ten activities. For the outline, the first activity of a team
// is the parent of the others, and that of a department's first team the parent of those.
std::vector<Job> makeJobs() {
  const std::string departments[] = {"Assembly", "Design", "Electrics", "Purchasing", "Testing"};
  const std::string teams[] = {"North", "East", "South", "West"};
  const std::string tasks[] = {"Frame", "Drive", "Cabin",  "Brakes", "Doors",
                               "Roof",  "Seats", "Lights", "Paint",  "Release"};
  // The fixed seed, and the plain remainder instead of a library distribution, give the same jobs
  // on every run and platform. Both calls of makeJobs therefore return equal lists.
  std::mt19937 random(7);
  std::vector<Job> jobs;
  for (int number = 0; number < 200; ++number) {
    // Number 57, for example, is department 1, team 1 and task 7, which is "Lights" of Design/East
    // with the id 58.
    const int department = number / 40, team = number / 10 % 4, task = number % 10;
    const int start = 1 + 4 * department + 6 * team + 4 * task + static_cast<int>(random() % 5);
    // The release is a milestone that ends where it starts, and it draws no second random number.
    // The other tasks take 3 to 10 days.
    const int days = task == 9 ? 0 : 3 + static_cast<int>(random() % 8);
    // The first activity of a department gets the bare number, and the first team adds no part of
    // its own. The other teams count from 10, which keeps them apart from tasks 1 to 9 of the
    // first team: number 5 is 1.5, number 10 is 1.10 and number 57 is 2.10.7.
    std::string code = std::to_string(department + 1);
    if (team > 0) code += "." + std::to_string(9 + team);
    if (task > 0) code += "." + std::to_string(task);
    // Progress depends on the start alone: a start on day 18 or earlier gives 100, day 20 gives
    // 75, and day 25 or later gives 0.
    jobs.push_back({.id = std::to_string(number + 1),
                    .department = departments[department],
                    .team = teams[team],
                    .start = start,
                    .end = start + days,
                    .code = code,
                    .name = tasks[task],
                    .done = std::clamp((25 - start) * 15, 0, 100)});
  }
  return jobs;
}

// Changes the plan in place, so main has to save the untouched grouping before it calls this.
void rearrange(GroupedPlan& plan) {
  RyGroupHandler& groups = plan.groups();
  toggleNodesBelowInOneLine(groups, plan.group("Assembly/North"));
  toggleNodesBelowInOneLine(groups, plan.group("Assembly/East"));
  arrangeNodesInGroup(groups, plan.group("Assembly/East"), false);
  collapseExpandGroup(groups, plan.group("Assembly/South"), true);
  showGroup(groups, plan.group("Design/West"), false);
  for (RyBarGroup* team : plan.group("Design").getSubgroups())
    toggleNodesBelowInOneLine(groups, *team);
  for (const char* name : {"Electrics", "Purchasing", "Testing"}) {
    collapseExpandGroup(groups, plan.group(name), true);
  }
}

// Writes the picture even when the view has reported errors; these are printed and only make the
// result false.
bool save(const GroupedPlan& plan, const std::filesystem::path& file, int height) {
  plan.picture(1340, height).save(file);
  for (const std::string& error : plan.view.errors) std::fprintf(stderr, "%s\n", error.c_str());
  return plan.view.errors.empty();
}

}  // namespace

int main(int argc, char** argv) {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";

  GroupedPlan plan(GroupedPlan::Grouping::byFields, kLevelLooks);
  plan.load(makeJobs());
  bool good = save(plan, folder / "grouped.png", 5200);
  rearrange(plan);
  // The operator &= evaluates its right side in any case, so a failed picture does not keep the
  // later ones from being drawn.
  good &= save(plan, folder / "grouped_rearranged.png", 1000);

  GroupedPlan outline(GroupedPlan::Grouping::outline, kLevelLooks);
  outline.load(makeJobs());
  outlineIndent(outline.groups(), outline.job("4"));
  // The ids are those of parents, one above the job's number: 21 and 31 are the third and fourth
  // team of Assembly, 101 and 111 those of Electrics, and 41, 121 and 161 are the whole
  // departments Design, Purchasing and Testing.
  for (const char* id : {"21", "31", "41", "101", "111", "121", "161"}) {
    collapseExpandGroup(outline.groups(), outline.group(id), true);
  }
  good &= save(outline, folder / "outline.png", 1560);
  return good ? 0 : 1;
}
