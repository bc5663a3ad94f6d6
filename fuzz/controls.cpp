// All that a control reads: its configuration with the conditions of filters, the definition of its
// tables, and a data file. The first byte says which one the input is; it is loaded and drawn.

#include <gantt/gantt.h>

#include "fuzz/fuzzer.h"
#include "support/control/plans.h"

using namespace gantt;
using namespace support;

namespace {

enum Kind : char { configuration = 'c', definition = 'i', data = 'd' };

const ScratchFolder folder;
const std::string dataFile = folder / "plan.csv";

void draw(YcGantt& chart) {
  chart.SetSize(500, 160);
  chart.RenderPng();
  chart.GroupNodes(true);
  chart.RenderPng();
  chart.ConfigurationStorage();
}

void loadAndDraw(char kind, const std::string& text) {
  YcConfigurationStorage storage;
  if (kind == configuration) storage.Configuration = text;
  if (kind == definition) storage.InterfaceDefinition = text;
  YcGantt chart = smallPlan(storage);
  chart.YcErrorOccurred([](YcErrorOccurredEventArgs&) {});
  if (kind == data) {
    writeBytes(dataFile, text);
    chart.Open(dataFile);
  }
  draw(chart);
}

}  // namespace

std::vector<std::string> fuzz::samples() {
  YcGantt chart = smallPlan();
  chart.UpdateNodeRecord({"2", "A \"name\"; quoted", march(8), march(20), 10, 40, "1.2", "Roof"});
  chart.Save(dataFile);
  const YcConfigurationStorage storage = chart.ConfigurationStorage();
  return {char{configuration} + storage.Configuration,
          char{definition} + storage.InterfaceDefinition, char{data} + readBytes(dataFile)};
}

void fuzz::use(std::string_view file) {
  if (file.empty()) return;
  try {
    loadAndDraw(file.front(), std::string(file.substr(1)));
  } catch (const std::runtime_error&) {  // refused
  }
}
