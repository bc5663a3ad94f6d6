/*
 * Points a column at the field, finds its cell by asking the table what lies under each pixel, and
 * edits it through `HandleRequest`.
 */
#include "support/control/cells.h"

namespace support {

using namespace gantt;

void typeIntoCell(YcGantt& chart, int field, const std::string& text) {
  const YcTable table = chart.TableCollection().Active();
  const auto rows = table.TableFormatCollection();
  rows.FormatByName("StandardList").FormatField(2).SetTextDataFieldIndex(field);
  chart.SetInPlaceEditingOnNodesInTableEnabled(true);
  const YcRect area = chart.ComponentRect(YcComponentType::ycListComponent);
  const int y = area.Top + 10;
  // Walks right from the edge of the list until the format field under the pixel shows `field`.
  // Without one, x ends at `area.Right`.
  int x = area.Left;
  for (; x < area.Right; ++x) {
    const auto hit = table.IdentifyFormatField(x, y);
    if (hit && hit->Format.FormatField(hit->FormatFieldIndex).TextDataFieldIndex() == field) break;
  }
  for (int click = 0; click < 2; ++click) {
    chart.HandleRequest({{"gantt.cmd", "click"},
                         {"gantt.x", std::to_string(x + 10)},
                         {"gantt.y", std::to_string(y)}});
  }
  chart.HandleRequest({{"gantt.cmd", "refresh"}, {"gantt.value", text}});
}

}  // namespace support
