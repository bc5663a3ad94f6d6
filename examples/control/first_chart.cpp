// The first program of the README. It writes first_chart.png into the folder that it is given.
#include <gantt/gantt.h>

#include <fstream>

using namespace std::chrono;

int main(int count, char** arguments) {
  gantt::YcGantt chart;
  chart.SetSize(1000, 240);
  const auto march = [](int day) { return local_days{2027y / 3 / day}; };
  chart.InsertNodeRecord({"1", "Survey", march(1), march(6), 5, 100});
  chart.InsertNodeRecord({"2", "Foundations", march(8), march(20), 10, 40});
  chart.InsertNodeRecord({"3", "Handover", march(22), march(22)});
  chart.InsertLinkRecord({"1", "2"});
  chart.EndLoading();
  chart.LayerCollection().LayerByName("Done").SetBackgroundColor(0xFF2E8B57);

  const std::string folder = count > 1 ? arguments[1] : ".";
  std::ofstream(folder + "/first_chart.png", std::ios::binary) << chart.RenderPng();
}
