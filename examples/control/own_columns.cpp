// Shows a spreadsheet that has columns of its own, and writes it back with a change, in the same
// form: own_columns kitchen.csv CHANGED.csv OUTPUT.png
#include <gantt/gantt.h>

#include <iostream>

using namespace gantt;
using namespace std::chrono;

namespace {

enum Column { kNo, kRoom, kWork, kWho, kFrom, kUntil };
constexpr const char* kTitles[] = {"No", "Room", "Work", "Who", "From", "Until"};

// A table with the columns of the sheet, whose records are the activities.
YcDataTableFieldCollection addTable(YcGantt& chart) {
  chart.SetExtendedDataTablesEnabled(true);
  const auto fields = chart.DataTableCollection().Add("Jobs").DataTableFieldCollection();
  for (const char* const title : kTitles) fields.Add(title);
  fields.DataTableFieldByIndex(kNo).SetPrimaryKey(true);
  for (const Column date : {kFrom, kUntil}) {
    fields.DataTableFieldByIndex(date).SetType(YcDataTableFieldType::ycDataTableFieldDateTimeType);
    fields.DataTableFieldByIndex(date).SetDateFormat("YYYY-MM-DD");  // "DD/MM/YY" for 31/05/27
  }
  chart.SetNodesDataTableName("Jobs");
  return fields;
}

// The built-in bars and columns name the fields of the built-in table.
void showFields(const YcGantt& chart, const YcDataTableFieldCollection& fields) {
  const auto name = [&](Column column) {
    return fields.DataTableFieldByIndex(column).DataFieldIndex();
  };
  const YcLayer bar = chart.LayerCollection().LayerByName("Task");
  bar.SetFilterName("");
  bar.SetStartDataFieldIndex(name(kFrom));
  bar.SetEndDataFieldIndex(name(kUntil));

  const YcTable table = chart.TableCollection().Active();
  const YcTableFormat rows = table.TableFormatCollection().FormatByName("StandardList");
  int place = 0;
  for (const Column column : {kWork, kFrom, kUntil, kWho}) {
    rows.FormatField(place++).SetTextDataFieldIndex(name(column));
    table.SetColumnTitle(place, kTitles[column]);  // these count from 1
  }
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 4)
    throw std::invalid_argument("usage: own_columns SHEET.csv CHANGED.csv OUTPUT.png");
  YcGantt chart;
  showFields(chart, addTable(chart));
  chart.Open(arguments[1]);

  const YcNode shelves = chart.NodeByID("K4");
  shelves.SetDataField(kWho, "Ann, Joe");
  shelves.SetDataField(kUntil, local_days{2027y / 5 / 18});
  shelves.Update();
  chart.Save(arguments[2]);
  chart.ExportToFile(arguments[3], YcPrintOutputFormat::ycPNG);
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
