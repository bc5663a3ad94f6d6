/*
 * Builds the plans, configurations, files and pictures that tests start from and compare.
 * `testLook` holds the fixed configuration, and `testLookWith` edits the text that a chart saves
 * after starting from it. The loaders add records dated by `march` and call `EndLoading` last.
 */
#include "support/control/plans.h"

#include <stdlib.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <sstream>

#include "platform/graphics/formats/image_codec.h"
#include "platform/utf8.h"

namespace support {

using namespace std::chrono;

gantt::DateTime march(int day) { return local_days{2027y / 3 / 1} + days{day - 1}; }

void loadSmallPlan(gantt::YcGantt& chart) {
  chart.SetSize(1000, 240);
  chart.InsertNodeRecord({"1", "Survey", march(1), march(6), 5, 100});
  chart.InsertNodeRecord({"2", "Foundations", march(8), march(20), 10, 40});
  chart.InsertNodeRecord({"3", "Handover", march(22), march(22)});
  chart.InsertLinkRecord({"1", "2"});
  chart.EndLoading();
}

const gantt::YcConfigurationStorage& testLook() {
  // Never destroyed: some tests draw until the process has ended.
  constexpr std::u16string_view text =
#include "support/control/look.ini.inc"
      ;
  static const auto& look = *new gantt::YcConfigurationStorage{platform::toUtf8(text), ""};
  return look;
}

gantt::YcGantt smallPlan(const gantt::YcConfigurationStorage& storage) {
  gantt::YcGantt chart(storage);
  loadSmallPlan(chart);
  return chart;
}

void addStaircase(gantt::YcGantt& chart, int count) {
  for (int i = 1; i <= count; ++i) {
    // `*` and `%` apply from left to right, so the start wraps after 120 nodes: node 120 starts on
    // day 358, node 121 on day 1 again.
    const int day = 1 + (i - 1) * 3 % 360;
    chart.InsertNodeRecord(
        {std::to_string(i), "Task " + std::to_string(i), march(day), march(day + 5), 5, 40});
  }
  chart.EndLoading();
}

gantt::YcFilterSubCondition require(const gantt::YcFilter& filter, int field, gantt::YcOperator op,
                                    const std::string& value) {
  const gantt::YcFilterSubCondition one = filter.AddSubCondition(-1);
  one.SetDataFieldIndex(field);
  one.SetOperator(op);
  one.SetComparisonValueAsString(value);
  return one;
}

gantt::YcConfigurationStorage testLookWith(const std::string& changes) {
  gantt::YcConfigurationStorage storage = gantt::YcGantt(testLook()).ConfigurationStorage();
  std::string& text = storage.Configuration;
  std::erase(text, '\r');
  // With a line break at both ends, the first and the last line can also be found as a break, the
  // line and a break.
  text = '\n' + text + '\n';
  std::istringstream lines(changes);
  std::size_t section = 0;  // the end of its heading
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with('[')) {
      if (text.find('\n' + line + '\n') == text.npos) text += line + '\n';
      // Points at the break that ends the heading. Keys are erased and inserted at or behind it,
      // so it stays valid for the keys that follow.
      section = text.find('\n' + line + '\n') + line.size() + 1;
    } else if (!line.empty()) {
      // The `=` is part of the search, so that `Time=` does not match `TimeUnit=`. A hit behind
      // the next heading belongs to another section and stays.
      const std::size_t old = text.find('\n' + line.substr(0, line.find('=') + 1), section);
      if (old < text.find("\n[", section)) text.erase(old, text.find('\n', old + 1) - old);
      text.insert(section, '\n' + line);
    }
  }
  return storage;
}

Png::Png(const std::string& bytes)
    : bitmap_(platform::decodeImage(std::as_bytes(std::span(bytes)))) {}

std::optional<gantt::YcRect> Png::boxOf(uint32_t rgb, gantt::YcRect within) const {
  std::optional<gantt::YcRect> box;
  for (int y = within.Top; y < std::min(within.Bottom, height()); ++y) {
    for (int x = within.Left; x < std::min(within.Right, width()); ++x) {
      if (rgbAt(x, y) != rgb) continue;
      if (!box) box = {x, y, x, y};
      // Right and Bottom lie one past the last pixel: a lone pixel at 3,4 gives 3,4 to 4,5. Rows
      // come in order, so Top keeps the first hit.
      box = {std::min(box->Left, x), box->Top, std::max(box->Right, x + 1), y + 1};
    }
  }
  return box;
}

bool isNear(uint32_t rgb, uint32_t other) {
  // Each of the three parts may differ by up to 8: 0x102030 is near 0x182030, but not near
  // 0x192030.
  constexpr int tolerance = 2 * 4;
  const auto partsAreNear = [&](int shift) {
    return std::abs(int(rgb >> shift & 0xFF) - int(other >> shift & 0xFF)) <= tolerance;
  };
  return partsAreNear(0) && partsAreNear(8) && partsAreNear(16);
}

ScratchFolder::ScratchFolder() {
  std::string name = (std::filesystem::temp_directory_path() / "gantt-XXXXXX").string();
  // `mkdtemp` writes the real name over the X's, so the path is taken from `name` afterwards.
  if (!::mkdtemp(name.data())) throw std::runtime_error("no folder " + name);
  path_ = name;
}

ScratchFolder::~ScratchFolder() {
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

std::string readBytes(const std::string& file) {
  std::ostringstream bytes;
  // A file that cannot be opened gives an empty string, as an empty one does.
  bytes << std::ifstream(file, std::ios::binary).rdbuf();
  return bytes.str();
}

void writeBytes(const std::string& file, const std::string& bytes) {
  std::ofstream(file, std::ios::binary) << bytes;
}

}  // namespace support

// Stands in the namespace of `YcRect`, where GoogleTest finds it by argument lookup.
void gantt::PrintTo(const YcRect& rect, std::ostream* out) {
  *out << rect.Left << ',' << rect.Top << " to " << rect.Right << ',' << rect.Bottom;
}
