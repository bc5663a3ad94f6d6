// A joinery plans its orders: each is sawn, milled on either of two machines and lacquered, and the
// lacquer comes late. The bars are the operations, the histograms show what the plan asks of each
// resource. It writes scheduled_workshop.png into the folder that it is given.
#include <gantt/gantt.h>

#include <fstream>
#include <iostream>

using namespace gantt;
using namespace std::chrono;

namespace {

// The operations are the built-in table of nodes; their code is the ID of their order.
enum OperationField { kName = 1, kStart, kEnd, kLoad, kOrder = 6, kMachine };
// These numbers are positions in the tables that addTables makes. They start at 1 because addTable
// puts the ID at 0, and they must keep the order of the lists there and of the values in addOrder.
enum OrderField { kRelease = 1, kDue, kQuantity, kPriority };
enum AssignmentField { kOperation = 1, kOnMachine, kOnGroup, kMaterial, kAmount, kIsResult };
constexpr int kGroupOfMachine = 1;
// Used as the index of a kind of resource in the calls of describeTables.
enum ResourceType { kMachines, kGroups, kMaterials };

DateTime march(int day) { return local_days{2027y / 3 / day}; }

// A field that gives only its name holds text, as the IDs of other records do.
struct Field {
  const char* name;
  YcDataTableFieldType type = YcDataTableFieldType::ycDataTableFieldStringType;
};

// The key always comes first, so the first field in the list gets index 1, the second 2, and so
// on.
void addTable(const YcGantt& chart, const char* name, std::initializer_list<Field> fields) {
  const YcDataTableFieldCollection all =
      chart.DataTableCollection().Add(name).DataTableFieldCollection();
  all.Add("ID").SetPrimaryKey(true);
  for (const Field& field : fields) all.Add(field.name).SetType(field.type);
}

void addTables(YcGantt& chart) {
  constexpr auto date = YcDataTableFieldType::ycDataTableFieldDateTimeType;
  constexpr auto number = YcDataTableFieldType::ycDataTableFieldIntegerType;
  chart.SetExtendedDataTablesEnabled(true);
  addTable(chart, "Orders",
           {{"Release", date}, {"Due", date}, {"Quantity", number}, {"Priority", number}});
  addTable(chart, "Assignments",
           {{"Operation"},
            {"Machine"},
            {"Group"},
            {"Material"},
            {"Amount", number},
            {"IsResult", number}});
  addTable(chart, "Machines", {{"Group"}});
  addTable(chart, "Groups", {});
  addTable(chart, "Materials", {});
}

// Tells the scheduler which table and column plays which part. It only passes on names and
// indexes, so the tables must have been made with the same layout.
void describeTables(const YcResourceScheduler2& scheduler) {
  scheduler.SetTaskDataTableName("Orders");
  scheduler.SetTaskReleaseDateFieldIndex(kRelease);
  scheduler.SetTaskDueDateFieldIndex(kDue);
  scheduler.SetTaskQuantityFieldIndex(kQuantity);
  scheduler.SetTaskPriorityFieldIndex(kPriority);

  scheduler.SetOperationDataTableName("Maindata");
  scheduler.SetOperationTaskIDFieldIndex(kOrder);
  scheduler.SetOperationLoadPerItemFieldIndex(kLoad);
  // The results go into the fields that the chart draws its bars from. addOrder leaves start and
  // end empty, and Process fills them in.
  scheduler.SetOperationResultStartDateFieldIndex(kStart);
  scheduler.SetOperationResultEndDateFieldIndex(kEnd);
  scheduler.SetOperationResultSelectedTimingResourceIDFieldIndex(kMachine);

  scheduler.SetAssignmentDataTableName("Assignments");
  scheduler.SetAssignmentOperationIDFieldIndex(kOperation);
  scheduler.SetAssignmentLoadOrConsumptionPerItemFieldIndex(kAmount);
  scheduler.SetAssignmentIsResultFieldIndex(kIsResult);

  // An assignment has a column for each kind of resource. "Groups" appears in two roles: as the
  // group that a machine belongs to, and as a resource that an operation can ask for in place of a
  // certain machine.
  scheduler.SetResourceDataTableName(kMachines, "Machines");
  scheduler.SetAssignmentResourceIDFieldIndex(kMachines, kOnMachine);
  scheduler.SetResourceGroupIDFieldIndex(kMachines, kGroupOfMachine);
  scheduler.SetResourceGroupDataTableName(kMachines, "Groups");
  scheduler.SetResourceDataTableName(kGroups, "Groups");
  scheduler.SetAssignmentResourceIDFieldIndex(kGroups, kOnGroup);
  scheduler.SetResourceDataTableName(kMaterials, "Materials");
  scheduler.SetAssignmentResourceIDFieldIndex(kMaterials, kMaterial);
  scheduler.SetResourceType(kMaterials, YcResourceSchedulingResourceType::ycResSchedMaterial);
  // Matters for milling, where the group "Mills" leaves a choice between Mill 1 and Mill 2.
  scheduler.SetResourceSelectionStrategy(
      YcResourceSchedulingResourceSelectionStrategy::ycResSchedRSLeastLoaded);
}

YcDataRecordCollection recordsOf(const YcGantt& chart, const char* table) {
  return chart.DataTableCollection().DataTableByName(table).DataRecordCollection();
}

// A histogram of the resource's name, with a curve for the result. Answers the one for the input.
YcCurve addHistogram(const YcGantt& chart, const std::string& name, const std::string& result,
                     int highest) {
  // The curves are tied to a resource by name alone: for "Saw" the input is "Saw" and the result
  // "Load_Saw". The name must therefore be the ID of the resource record.
  const YcHistogram histogram = chart.HistogramCollection().CreateHistogram(name);
  histogram.SetVisible(true);
  histogram.SetNominalScaleMaximum(highest);
  histogram.NumericScaleCollection().Active().SetUnitLabel(name);
  // The curve that a new histogram brings along makes way for the two that are added here.
  histogram.CurveCollection().Remove("Load");
  const YcCurve shown = histogram.CurveCollection().Add(result + name);
  shown.SetLineColor(0xFF2F6DB5);
  shown.SetFillReference1Name("YC_AXIS");
  shown.SetFillReference1BackgroundColor(0xFFB5D2F4);
  const YcCurve input = histogram.CurveCollection().Add(name);
  input.SetLineColor(0xFF44506A);
  input.SetFillReference1Name("");
  return input;
}

// Reads the visible time of the chart for the capacity curves, so main sets that first.
void addResources(const YcGantt& chart) {
  // The group is there before the machines that name it.
  recordsOf(chart, "Groups").Add({"Mills"});
  const struct {
    const char* name;
    const char* group;
    const char* capacity;
  } machines[] = {
      {"Saw", "", "2"}, {"Mill 1", "Mills", "1"}, {"Mill 2", "Mills", "1"}, {"Booth", "", "1"}};
  for (const auto& machine : machines) {
    recordsOf(chart, "Machines").Add({machine.name, machine.group});
    // The scale ends at 2 for each machine, the capacity of the saw, so that the histograms can be
    // compared by eye.
    const YcCurve capacity = addHistogram(chart, machine.name, "Load_", 2);
    capacity.SetValues(chart.VisibleProjectStart(), machine.capacity);
    capacity.SetValues(chart.VisibleProjectEnd(), machine.capacity);
  }
  recordsOf(chart, "Materials").Add({"Lacquer"});
  const YcCurve deliveries = addHistogram(chart, "Lacquer", "Stock_", 5);
  // The curve is 5 on the 11th and back at 0 from the 12th, a single delivery. The orders in main
  // need 2 + 1 + 2 = 5, so it just covers them, and no lacquer is there for earlier work.
  deliveries.SetValues(march(11), "5");
  deliveries.SetValues(march(12), "0");
}

// The loads are days at a capacity of 1.
void addOrder(YcGantt& chart, const std::string& order, int priority, int saw, int mill,
              int lacquer) {
  // Release and due date stay empty. The quantity is 1, so the loads and amounts per item are also
  // those of the whole order.
  recordsOf(chart, "Orders").Add({order, {}, {}, 1, priority});
  // Adds one bar without dates and answers its ID, such as "Doors: saw", for use in an assignment.
  // The ID is unique as long as order names are and each kind of work comes once in an order.
  const auto addOperation = [&](const std::string& work, int load) {
    const std::string id = order + ": " + work;
    chart.InsertNodeRecord({id, id, {}, {}, load, {}, order});
    return id;
  };
  const YcDataRecordCollection assignments = recordsOf(chart, "Assignments");
  assignments.Add({assignments.GetNewUniqueID(), addOperation("saw", saw), "Saw"});
  // The machine is left empty and the group is given, so that the scheduler picks the mill.
  assignments.Add({assignments.GetNewUniqueID(), addOperation("mill", mill), {}, "Mills"});
  // The ID is kept because two assignments need it: lacquering takes the booth and uses up
  // material.
  const std::string last = addOperation("lacquer", lacquer);
  assignments.Add({assignments.GetNewUniqueID(), last, "Booth"});
  // The same number serves as days in the booth and as the amount of lacquer.
  assignments.Add({assignments.GetNewUniqueID(), last, {}, {}, "Lacquer", lacquer});
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart;
  chart.SetSize(1040, 690);
  chart.SetDiagramHistogramHeightRatio(92);
  chart.TimeScaleCollection().Active().Section(0).SetUnitWidth(760);
  // Both ends are set before addResources, which draws the capacities between them.
  chart.SetVisibleProjectStart(march(1));
  chart.SetVisibleProjectEnd(march(22));
  // The records of the next calls need these tables, and describeTables refers to them by name.
  addTables(chart);
  addResources(chart);
  addOrder(chart, "Doors", 1, 3, 4, 2);
  addOrder(chart, "Stairs", 3, 4, 5, 1);
  addOrder(chart, "Shelves", 2, 2, 2, 2);

  // Set before Process runs, so that its warnings reach the error stream.
  chart.YcResourceSchedulingWarning([](const auto& event) { std::cerr << event.Text << '\n'; });
  describeTables(chart.ResourceScheduler2());
  // If scheduling fails, the program ends with 1 and writes no picture.
  if (!chart.ResourceScheduler2().Process()) return 1;

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/scheduled_workshop.png", std::ios::binary) << chart.RenderPng();
}
