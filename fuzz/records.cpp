// A data file, in the columns of the built-in tables.

#include "fuzz/controls.h"

using namespace gantt;
using namespace support;

namespace {

const ScratchFolder folder;
// Built from the folder, so it must stay below it. Both functions use this one file.
const std::string dataFile = folder / "plan.csv";

}  // namespace

std::vector<std::string> fuzz::samples() {
  YcGantt chart = smallPlan();
  chart.UpdateNodeRecord({"2", "A \"name\"; quoted", march(8), march(20), 10, 40, "1.2", "Roof"});
  chart.InsertNodeRecord({"4", "Parent", march(1), march(9), 7, 0, "1", "Roof"});
  chart.InsertLinkRecord({"2", "3", "SS", 2});
  chart.EndLoading();
  chart.Save(dataFile);
  return {readBytes(dataFile)};
}

void fuzz::use(std::string_view file) {
  // Each run overwrites the file. Open runs inside loadAndDraw, so a std::runtime_error from it
  // counts as a refusal.
  writeBytes(dataFile, std::string(file));
  loadAndDraw({}, [](YcGantt& chart) { chart.Open(dataFile); });
}
