#pragma once

#include <gantt/gantt.h>

#include <string>

namespace bench {

inline gantt::DateTime day(int number) {
  using namespace std::chrono;
  return local_days{2027y / 1 / 4} + days{number};
}

// The one of that number among `count`: 3 to 25 days long, and all of them within two years. Twenty
// make a chapter of the outline; there are fifty teams.
inline gantt::FieldValues activity(int number, int count) {
  const int start = static_cast<int>(700LL * number / count);
  const int length = 3 + number * 7 % 23;
  const std::string chapter = std::to_string(number / 20 + 1);
  return {std::to_string(number),
          "Activity " + std::to_string(number),
          day(start),
          day(start + length),
          length,
          number * 13 % 101,
          number % 20 == 0 ? chapter : chapter + "." + std::to_string(number % 20),
          "Team " + std::to_string(number % 50)};
}

enum class Links { half, all };  // of the activities are linked to the next

inline void load(gantt::YcGantt& chart, int count, Links links = Links::half) {
  for (int i = 0; i < count; ++i) chart.InsertNodeRecord(activity(i, count));
  for (int i = 0; i + 1 < count; i += links == Links::half ? 2 : 1) {
    chart.InsertLinkRecord({std::to_string(i), std::to_string(i + 1)});
  }
  chart.EndLoading();
}

inline gantt::YcGantt screenOf(const gantt::YcConfigurationStorage& storage = {}) {
  gantt::YcGantt chart(storage);
  chart.SetSize(1920, 1080);
  return chart;
}

inline void scrollTo(gantt::YcGantt& chart, int number) {
  chart.NodeByID(std::to_string(number))
      .SetPositionInView(gantt::YcViewReferencePoint::ycVRPTopLeft,
                         gantt::YcNodeReferencePoint::ycNRPTopLeft, 100, 0);
}

}  // namespace bench
