// A chart that runs from right to left, with names of months and columns of its own. It writes
// hebrew_plan.png into the folder that it is given.
#include <gantt/gantt.h>

#include <fstream>

using namespace gantt;
using namespace std::chrono;

namespace {

// January comes first, and the order matters: the handler in main uses the distance from
// ycTXERibMon0 as the index.
constexpr const char* kMonths[] = {"ינואר", "פברואר", "מרץ",    "אפריל",   "מאי",    "יוני",
                                   "יולי",  "אוגוסט", "ספטמבר", "אוקטובר", "נובמבר", "דצמבר"};

// Takes the default configuration from a temporary chart and adds one entry to it, so that all
// other settings stay as they are.
YcConfigurationStorage fromRightToLeft() {
  YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
  const std::string section = "[Settings]\n";
  // The position is just behind the header and its line break, which makes the entry the first of
  // its section. The header must be present in the text.
  storage.Configuration.insert(storage.Configuration.find(section) + section.size(),
                               "RightToLeft=YES\n");
  return storage;
}

}  // namespace

int main(int count, char** arguments) {
  YcGantt chart(fromRightToLeft());
  chart.SetSize(1100, 260);
  chart.YcTextEntrySupplying([](YcTextEntrySupplyingEventArgs& event) {
    // The handler is asked for other texts too. Those outside the twelve months keep their own; an
    // offset of 2 gives the third name, March.
    const int month = int(event.ControlIndex) - int(YcTextEntryIndex::ycTXERibMon0);
    if (month >= 0 && month < 12) event.Text = kMonths[month];
  });
  const YcTable table = chart.TableCollection().Active();
  const char* const titles[] = {"משימה", "התחלה", "סיום", "בוצע"};
  // Columns count from 1, the array from 0.
  for (int column = 0; column < 4; ++column) table.SetColumnTitle(column + 1, titles[column]);

  // Adding days to 1 March lets the number run past the month: march(34) is 3 April and march(36)
  // is 5 April.
  const auto march = [](int day) { return local_days{2027y / 3 / 1} + days{day - 1}; };
  chart.InsertNodeRecord({"1", "סקר קרקע", march(1), march(6), 5, 100});
  chart.InsertNodeRecord({"2", "תכנון עם Bob, ואז יסודות.", march(8), march(20), 10, 40});
  chart.InsertNodeRecord({"3", "קירות וגג (שלב 2)", march(22), march(34), 10, 0});
  chart.InsertNodeRecord({"4", "מסירה", march(36), march(36)});
  for (const char* const next : {"2", "3", "4"}) {
    // Links each activity to the one before it: "2" gives the link from 1 to 2.
    chart.InsertLinkRecord({std::to_string(std::stoi(next) - 1), next});
  }
  chart.EndLoading();

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/hebrew_plan.png", std::ios::binary) << chart.RenderPng();
}
