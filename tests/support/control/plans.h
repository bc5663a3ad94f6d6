#pragma once

#include <gantt/gantt.h>

#include <filesystem>
#include <iosfwd>
#include <optional>
#include <string>

#include "platform/graphics/bitmap.h"

// What the tests of the public classes share.
namespace support {

// Counted from 1 March 2027, a Monday, which is day 1.
gantt::DateTime march(int day);

// The fields of the built-in table of nodes.
enum NodeField : int { kId, kName, kStart, kEnd, kDuration, kDone, kCode, kTeam };

// The configuration in which tests know where bars and borders lie, whatever the built-in one is
// like today. `testLookWith` puts these sections and keys over its own.
const gantt::YcConfigurationStorage& testLook();
gantt::YcConfigurationStorage testLookWith(const std::string& changes);
// For a plan that counts hours in place of days.
inline constexpr char kInHours[] =
    "[ProjectData]\nTimeUnit=YC_HOUR\nTimeStepUnit=YC_HOUR\n"
    "[Settings]\nDateOutputFormat=DD.MM.YY hh:mm\n";

// "1" Survey, "2" Foundations and the milestone "3" Handover, with a link from 1 to 2; loaded.
gantt::YcGantt smallPlan(const gantt::YcConfigurationStorage& storage = testLook());
void loadSmallPlan(gantt::YcGantt& chart);  // and sets the size
// Nodes "1" to "n", each three days behind the one before, over a year and again; loaded.
void addStaircase(gantt::YcGantt& chart, int count);
// One more condition of a filter.
gantt::YcFilterSubCondition require(const gantt::YcFilter& filter, int field, gantt::YcOperator op,
                                    const std::string& value);

// The pixels of a PNG file.
class Png {
 public:
  explicit Png(const std::string& bytes);

  int width() const { return bitmap_.width(); }
  int height() const { return bitmap_.height(); }
  uint32_t rgbAt(int x, int y) const { return bitmap_.pixel(x, y) & 0xFFFFFF; }
  // Around the pixels of a colour within an area; nothing without one.
  std::optional<gantt::YcRect> boxOf(uint32_t rgb, gantt::YcRect within) const;

 private:
  platform::Bitmap bitmap_;
};

// Whether colours of two pictures can stand for the same one: rarer ones may be off a little.
bool isNear(uint32_t rgb, uint32_t other);

// A new folder, which goes with all that is in it.
class ScratchFolder {
 public:
  ScratchFolder();
  ~ScratchFolder();
  ScratchFolder(const ScratchFolder&) = delete;

  std::string operator/(const std::string& name) const { return (path_ / name).string(); }

 private:
  std::filesystem::path path_;
};

std::string readBytes(const std::string& file);
void writeBytes(const std::string& file, const std::string& bytes);

// The message of the exception of that class that `work` throws; "no exception" without one.
template <class Exception, class Work>
std::string messageOf(const Work& work) {
  try {
    work();
  } catch (const Exception& exception) {
    return exception.what();
  }
  return "no exception";
}

}  // namespace support

namespace gantt {
void PrintTo(const YcRect& rect, std::ostream* out);
}
