#pragma once

#include <cstdint>

namespace vocabulary {

// Steps of time that have a code of their own; every other step is one of its TimeUnit.
enum class ResolutionCode : int32_t {
  quarter = 2,
  oneWeek = 1237,
  twoWeeks = 1238,
  oneMonth = 1239,
  twoMonths = 1240,
  threeMonths = 1241,
  sixMonths = 1242,
  halfYear = 1243,
  oneYear = 1244,
  twoYears = 1245,
  fiveYears = 1246,
  oneSecond = 1844,
  fifteenSeconds = 1845,
  thirtySeconds = 1846,
  oneMinute = 1847,
  fifteenMinutes = 1848,
  thirtyMinutes = 1849,
  oneHour = 1850,
  twoHours = 1851,
  threeHours = 1852,
  fourHours = 1853,
  sixHours = 1854,
  twelveHours = 1855,
};

}  // namespace vocabulary
