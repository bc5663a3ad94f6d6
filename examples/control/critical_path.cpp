// Reads a plan from JSON, works out its dates and draws its critical path in red: the tasks whose
// delay would delay the end. critical_path PLAN.json OUTPUT.png
#include <gantt/gantt.h>

#include <fstream>
#include <iostream>
#include <map>
#include <nlohmann/json.hpp>
#include <sstream>

using namespace gantt;
using nlohmann::json;

namespace {

constexpr int kOwner = 7;  // the field "Team" of the built-in table

DateTime dateOf(const std::string& text) {  // "2027-03-01"
  int year, month, day;
  char dash;
  std::istringstream(text) >> year >> dash >> month >> dash >> day;
  return std::chrono::local_days{std::chrono::year{year} / month / day};
}

// A field for what the scheduler finds out. Tables change only while they have no records.
int addFloatField(const YcGantt& chart) {
  const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
  const YcDataTableField slack = tasks.DataTableFieldCollection().Add("Float");
  slack.SetType(YcDataTableFieldType::ycDataTableFieldIntegerType);
  chart.Scheduler().SetTotalFloatDataFieldIndex(slack.DataFieldIndex());
  return slack.DataFieldIndex();
}

// The outline goes by codes such as "1.2", which follow from the IDs of the parents. Those come
// before their children.
void loadTasks(YcGantt& chart, const json& tasks) {
  std::map<std::string, std::string> codes;
  std::map<std::string, int> children;
  for (const json& task : tasks) {
    const std::string id = task.at("id"), parent = task.value("parent", "");
    codes[id] = (parent.empty() ? "" : codes.at(parent) + '.') + std::to_string(++children[parent]);
    const bool isPhase = !task.contains("days");
    const FieldValue none;
    chart.InsertNodeRecord({id, task.at("name").get<std::string>(), none, none,
                            isPhase ? none : task["days"].get<int>(),
                            isPhase ? none : task.value("done", 0), codes[id],
                            task.value("owner", "")});
  }
  for (const json& task : tasks) {
    for (const std::string before : task.value("after", json::array())) {
      const YcLink link = chart.InsertLinkRecord({before, task["id"].get<std::string>()});
      if (!link) throw std::runtime_error("There is no task \"" + before + '"');
    }
  }
  chart.EndLoading();
}

// Gives the colour to tasks without a float, and leaves the others as they are.
std::string addMap(const YcGantt& chart, const std::string& name, Argb colour) {
  const YcMap map = chart.MapCollection().Add(name);
  const YcMapEntry noFloat = map.CreateEntry();
  noFloat.SetDataFieldValue("0");
  noFloat.SetColor(colour);
  return name;
}

void paintCriticalTasks(const YcGantt& chart, int floatField) {
  const std::string strong = addMap(chart, "Critical", 0xFFC8372D);
  const std::string pale = addMap(chart, "Critical, to do", 0xFFF6C3BC);
  for (const auto& [layer, fill] :
       {std::pair("Task", pale), {"Done", strong}, {"Milestone", strong}}) {
    const YcLayer bars = chart.LayerCollection().LayerByName(layer);
    bars.SetBackgroundColorDataFieldIndex(floatField);
    bars.SetBackgroundColorMapName(fill);
    bars.SetLineColorDataFieldIndex(floatField);
    bars.SetLineColorMapName(strong);
  }
}

void writeOwnersBesideBars(const YcGantt& chart) {
  const YcLayerFormat label = chart.LayerCollection().LayerByName("Task").Format();
  const YcLayerFormatField owner =
      label.CopyFormatField(YcFormatFieldPosition::ycOutsideRightOf, 0);
  owner.SetTextDataFieldIndex(kOwner);
  owner.SetTextFont({.Size = 8});
  owner.SetLeftMargin(1);
  // Links that leave a bar below leave room for its label.
  chart.LinkAppearanceCollection().LinkAppearanceByName("Standard").SetRoutingType(
      YcLinkRoutingType::ycLRTOrthogonalDistinguishable);
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) throw std::invalid_argument("usage: critical_path PLAN.json OUTPUT.png");
  std::ifstream file(arguments[1]);
  const json plan = json::parse(file);

  YcGantt chart;
  const int floatField = addFloatField(chart);
  loadTasks(chart, plan.at("tasks"));
  chart.GroupNodes(true);
  chart.Scheduler().ScheduleProject(dateOf(plan.at("start")), kNoDate);
  paintCriticalTasks(chart, floatField);
  writeOwnersBesideBars(chart);
  // Without this, the line stands at the present day.
  chart.DateLineCollection().DateLineByName("Today").SetDate(dateOf(plan.at("today")));
  chart.ExportToFile(arguments[2], YcPrintOutputFormat::ycPNG);
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
