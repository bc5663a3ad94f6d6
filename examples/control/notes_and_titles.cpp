// A plan that shows only its open tasks, with a note on one of them, a title and a legend.
#include <gantt/gantt.h>

#include <fstream>

using namespace gantt;
using namespace std::chrono;

namespace {

void showOnlyOpenTasks(YcGantt& chart) {
  // Fields count from 0, so this is the sixth value of a record: 100 for Survey, 40 for
  // Foundations.
  constexpr int kDone = 5;
  const YcFilter open = chart.FilterCollection().Add("Open");
  const YcFilterSubCondition done = open.AddSubCondition(-1);
  done.SetDataFieldIndex(kDone);
  // Compares as integers, though the value is given as a text. As texts, "40" would come after
  // "100" and Foundations would drop out.
  done.SetOperator(YcOperator::ycIntLess);
  done.SetComparisonValueAsString("100");
  chart.SetDataFilter(open);

  const YcTable table = chart.TableCollection().Active();
  table.SetColumnTitle(1, "Still to do");
  table.OptimizeColumnWidth(0);
}

// Makes a box format and a box that uses it. Both names are fixed, so this serves one note in a
// chart.
void addNote(YcGantt& chart, const std::string& node, const std::string& text) {
  const YcBoxFormatField field = chart.BoxFormatCollection().Add("Note").FormatField(0);
  field.SetMinimumWidth(36);
  field.SetBackgroundColor(0xFFFFF4C2);

  const YcBox note = chart.BoxCollection().Add("Note");
  // Must be the name under which the format was added above; the box takes its field from there.
  note.SetFormatName("Note");
  note.SetFieldText(0, text);
  note.SetLineColor(0xFF8A5A00);
  note.SetNodeID(node);
  // The middle of the box's left side goes to the middle of the node's right side, and the offset
  // then moves it to the right. The anchoring line bridges that gap.
  note.SetOrigin(YcBoxOrigin::ycBOCenterRight);
  note.SetReferencePoint(YcBoxReferencePoint::ycBRPCenterLeft);
  note.SetXYOffset(1000, 0);
  note.SetAnchoringLineVisible(true);
  chart.BoxCollection().Update();
}

void addTitleAndLegend(YcGantt& chart) {
  const YcBorderArea border = chart.BorderArea();
  const YcBorderBox title = border.BorderBox(YcBorderBoxPosition::ycBBXPTopCentered);
  title.SetType(YcBorderBoxType::ycBBXTText);
  title.SetText(0, "Workshop, spring 2027");
  title.SetTextFont(0, {.Size = 16, .Bold = true});
  border.BorderBox(YcBorderBoxPosition::ycBBXPBottomBottomCentered)
      .SetType(YcBorderBoxType::ycBBXTLegend);
}

}  // namespace

int main(int argc, char** argv) {
  const std::string folder = argc > 1 ? argv[1] : ".";
  // Counts on from 1 March and may pass the end of the month: march(41) is 10 April, march(43) 12
  // April.
  const auto march = [](int day) { return local_days{2027y / 3 / 1} + days{day - 1}; };

  YcGantt chart;
  chart.SetSize(900, 220);
  chart.InsertNodeRecord({"1", "Survey", march(1), march(6), 5, 100});
  chart.InsertNodeRecord({"2", "Foundations", march(8), march(20), 10, 40});
  chart.InsertNodeRecord({"3", "Walls and roof", march(22), march(41), 15, 0});
  chart.InsertNodeRecord({"4", "Handover", march(43), march(43)});
  chart.InsertLinkRecord({"2", "3"});
  chart.EndLoading();

  showOnlyOpenTasks(chart);
  // Node 2 is 40 percent done, so the filter keeps it and the note has a bar to stand beside.
  addNote(chart, "2", "Waiting for concrete");
  addTitleAndLegend(chart);

  // The export draws the whole chart, while RenderPng below gives what the window of 900 by 220
  // shows.
  chart.ExportToFile(folder + "/notes_and_titles.png", YcPrintOutputFormat::ycPNG, 900);
  std::ofstream(folder + "/notes_window.png", std::ios::binary) << chart.RenderPng();
}
