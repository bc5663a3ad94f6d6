/*
 * Makes random tasks and edits for a chart. The numbers come from `dice`, so the same seed and the
 * same calls give the same ones. Dates count from 1 March in hours or days, and mouse actions go
 * in through `post`.
 */
#include "support/control/random_changes.h"

#include <ostream>

namespace support {

using namespace gantt;

void PrintTo(const Variant& variant, std::ostream* out) { *out << variant.name; }

// The unit decides what `after(5)` means: 05:00 on 1 March with hours, 6 March with days.
RandomPlan::RandomPlan(const Variant& variant)
    : chart(testLookWith(variant.configuration)), unit_(variant.has("=YC_HOUR") ? 1 : 24) {}

FieldValues RandomPlan::task(int number, const std::string& code, const std::string& team) {
  const int start = upTo(30);
  const int length = upTo(9);
  return {std::to_string(100 + number),
          "Task " + std::to_string(number),
          after(start),
          after(start + length),
          length,
          upTo(100),
          code,
          team};
}

void RandomPlan::write(const YcNode& node, NodeField field, const FieldValue& value) {
  node.SetDataField(field, value);
  node.Update();
}

// Start and end are set without an update; `write` adds the duration and updates once, when all
// three agree.
void RandomPlan::changeDates(const YcNode& node) {
  const int start = upTo(40);
  const int length = upTo(6);
  node.SetDataField(kStart, after(start));
  node.SetDataField(kEnd, after(start + length));
  write(node, kDuration, length);
}

std::string RandomPlan::post(const YcRequest& fields) {
  YcRequest request;
  // The names go out with the chart's ID and a dot in front, so callers pass the bare "cmd" or
  // "x".
  for (const auto& [name, value] : fields) request[chart.ID() + '.' + name] = value;
  return chart.HandleRequest(request);
}

void RandomPlan::drag(int x, int y, int by) {
  post({{"cmd", "mouseldown"}, {"x", std::to_string(x)}, {"y", std::to_string(y)}});
  post({{"cmd", "mouselup"}, {"x", std::to_string(x + by)}, {"y", std::to_string(y)}});
}

YcGantt freshCopyOf(YcGantt& chart) {
  // The file goes with this folder on return, after `Open` has read it.
  const ScratchFolder folder;
  chart.Save(folder / "plan.csv");
  YcGantt fresh(chart.ConfigurationStorage());
  fresh.Open(folder / "plan.csv");
  return fresh;
}

}  // namespace support
