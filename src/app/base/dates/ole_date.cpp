#include "app/base/dates/ole_date.h"

#include <cmath>

namespace app {
namespace {

using namespace std::chrono;

constexpr local_days kDayZero{year{1899} / December / 30};
constexpr local_days kFirstDay{year{100} / January / 1};
constexpr local_days kLastDay{year{9999} / December / 31};

}  // namespace

std::optional<local_seconds> fromOleDate(double date) {
  const double wholeDays = std::trunc(date);
  if (!(wholeDays >= (kFirstDay - kDayZero).count() &&
        wholeDays <= (kLastDay - kDayZero).count())) {
    return std::nullopt;
  }
  const seconds timeOfDay{std::llround(std::abs(date - wholeDays) * 86400)};
  return kDayZero + days{static_cast<int>(wholeDays)} + timeOfDay;
}

std::optional<double> toOleDate(local_seconds time) {
  const local_days day = floor<days>(time);
  if (day < kFirstDay || day > kLastDay) return std::nullopt;
  const double wholeDays = static_cast<double>((day - kDayZero).count());
  const double timeOfDay = static_cast<double>((time - day).count()) / 86400;
  return wholeDays < 0 ? wholeDays - timeOfDay : wholeDays + timeOfDay;
}

}  // namespace app
