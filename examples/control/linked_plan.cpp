// Sixty tasks and the eighty links between them, of all four types; the scheduler dates them. It
// writes linked_plan.png into the folder that it is given.
#include <gantt/gantt.h>

#include <sstream>

using namespace gantt;
using namespace std::chrono;

namespace {

struct Task {
  const char* code;
  const char* name;
  int days;           // 0: a milestone
  const char* after;  // other tasks, each with the type of its link unless that is finish to start
};

// A code serves as the ID that later entries name in their links, and as the place in the outline.
// The four phases have 0 days like the milestones, but loadPlan tells them apart by their code and
// gives them no duration.
constexpr Task kTasks[] = {
    {"1", "Design", 0, ""},
    {"1.1", "Ask the readers", 6, ""},
    {"1.2", "Survey the site", 4, ""},
    {"1.3", "Test the ground", 5, "1.2 SS"},
    {"1.4", "Write the brief", 3, "1.1"},
    {"1.5", "Sketch three ideas", 6, "1.4 1.2"},
    {"1.6", "Build a model", 4, "1.5 FF"},
    {"1.7", "Choose a sketch", 1, "1.5 1.6"},
    {"1.8", "Draw the floors", 8, "1.7"},
    {"1.9", "Draw the front", 6, "1.8 SS"},
    {"1.10", "Design the frame", 7, "1.3 1.7"},
    {"1.11", "Plan heat and air", 6, "1.8 SS"},
    {"1.12", "Plan the wiring", 5, "1.11 FF"},
    {"1.13", "Count the cost", 4, "1.10 1.12"},
    {"1.14", "Ask for the permit", 5, "1.9 1.10"},
    {"1.15", "Permit", 0, "1.14 1.13"},

    {"2", "Shell", 0, ""},
    {"2.1", "Fence the site", 2, "1.15"},
    {"2.2", "Clear the ground", 4, "2.1"},
    {"2.3", "Bring water and power", 5, "2.1 SS"},
    {"2.4", "Dig the pit", 6, "2.2"},
    {"2.5", "Carry off the soil", 6, "2.3 SS 2.4 FF"},
    {"2.6", "Order the steel", 9, "1.15"},
    {"2.7", "Pour the base", 5, "2.4 2.3"},
    {"2.8", "Let the base dry", 6, "2.7"},
    {"2.9", "Set up the crane", 2, "2.8 SF"},
    {"2.10", "Raise the frame", 8, "2.6 2.8"},
    {"2.11", "Pour the floors", 7, "2.10 SS"},
    {"2.12", "Build the stairs", 5, "2.11 FF"},
    {"2.13", "Lay the roof", 6, "2.10"},
    {"2.14", "Close the walls", 8, "2.11 2.13 FF"},
    {"2.15", "Shell is dry", 0, "2.13 2.14"},

    {"3", "Interior", 0, ""},
    {"3.1", "Order the windows", 10, "2.10 SS"},
    {"3.2", "Set the windows", 5, "3.1 2.14"},
    {"3.3", "Lay the pipes", 7, "2.15"},
    {"3.4", "Pull the cables", 6, "3.3 SS"},
    {"3.5", "Install the lift", 8, "2.12 2.15"},
    {"3.6", "Fit the air ducts", 6, "3.4 FF"},
    {"3.7", "Plaster the walls", 7, "3.3 3.4"},
    {"3.8", "Heat the building", 9, "3.2 3.7 SF"},
    {"3.9", "Lay the floors", 6, "3.7"},
    {"3.10", "Paint", 7, "3.9 SS"},
    {"3.11", "Hang the doors", 3, "3.10"},
    {"3.12", "Mount the lamps", 4, "3.10 FF"},
    {"3.13", "Build the shelves", 8, "3.9"},
    {"3.14", "Clean up", 3, "3.11 3.13"},
    {"3.15", "Handover", 0, "3.14 3.5"},

    {"4", "Opening", 0, ""},
    {"4.1", "Hire librarians", 12, "2.15"},
    {"4.2", "Order new books", 10, "4.1 SS"},
    {"4.3", "Label the books", 9, "4.2"},
    {"4.4", "Set up computers", 4, "3.15"},
    {"4.5", "Move the old books", 6, "3.15 4.3"},
    {"4.6", "Keep the old house open", 8, "4.5 SF"},
    {"4.7", "Fill the shelves", 7, "4.5 SS"},
    {"4.8", "Load the catalogue", 5, "4.4"},
    {"4.9", "Train the staff", 4, "4.8 4.1"},
    {"4.10", "Print the cards", 3, "4.8 FF"},
    {"4.11", "Plant the garden", 5, "3.15"},
    {"4.12", "Invite the town", 4, "4.7 SF"},
    {"4.13", "Rehearse a day", 2, "4.9 4.7"},
    {"4.14", "Prepare the feast", 3, "4.13 SS 4.12"},
    {"4.15", "Opening day", 0, "4.13 4.14"},
};

// Works in two passes, so that both ends of a link are there when it is inserted, whatever the
// order of the table. EndLoading follows once all records are in.
void loadPlan(YcGantt& chart) {
  const FieldValue none;
  for (const Task& task : kTasks) {
    // A phase is known by its code of a single character, so phases must stay within 1 to 9. "1"
    // is a phase, "1.1" a task.
    const bool isPhase = std::string(task.code).size() == 1;
    // Start and end stay empty, because the scheduler works them out later. The code goes in
    // twice, first as the ID and last as the outline code.
    chart.InsertNodeRecord(
        {task.code, task.name, none, none, isPhase ? none : task.days, none, task.code});
  }
  for (const Task& task : kTasks) {
    std::istringstream links(task.after);
    // Reads a task code and, if there is one, the type behind it. "2.3 SS 2.4 FF" gives 2.3 with
    // SS, then 2.4 with FF. The type has to be cleared after each link, or one without a type
    // would take over that of the link before. An empty text gives no links.
    for (std::string before, type; links >> before; type.clear()) {
      // Codes begin with a digit and types with a letter, so one character ahead decides. In "3.1
      // 2.14" the 2 follows 3.1, so type stays empty and the link becomes FS. At the end of the
      // text there is no letter either, and the next read ends the loop.
      if (links >> std::ws && std::isalpha(links.peek())) links >> type;
      chart.InsertLinkRecord({before, task.code, type.empty() ? "FS" : type});
    }
  }
  chart.EndLoading();
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart;
  // In 1/100 mm, so a day is 1.68 mm wide.
  chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(168);
  // Each link gets a line of its own, which leaves a bar below or above and enters it at a side.
  const YcLinkAppearance links = chart.LinkAppearanceCollection().LinkAppearanceByName("Standard");
  links.SetRoutingType(YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
  loadPlan(chart);
  chart.GroupNodes(true);
  // Has to follow loadPlan, as the dates come from the durations and links, and precede the
  // export, as the tasks have no dates until then.
  chart.Scheduler().ScheduleProject(local_days{2027y / 3 / 1}, kNoDate);

  // A width of 0 hides the column.
  chart.TableCollection().Active().SetColumnWidth(4, 0);  // nothing is done yet

  const std::string folder = count > 1 ? arguments[1] : ".";
  chart.ExportToFile(folder + "/linked_plan.png", YcPrintOutputFormat::ycPNG);
}
