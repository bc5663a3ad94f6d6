/*
 * Measures how fast the date format of the base system writes times as text and reads them back.
 * Both measurements use the same series of times. The texts to read are made before the clock
 * starts.
 */
#include <vector>

#include "bench/foundation/cases.h"
#include "bench/growth.h"
#include "foundation/time/base_system.h"
#include "foundation/time/date_format.h"

using namespace foundation;

// An hour and a bit between all times, over decades.
static std::vector<Seconds> times(int count) {
  std::vector<Seconds> times;
  // The step of 1:06:41 changes minutes and seconds too; 200,000 of them span about 25 years and
  // stay below 2^32.
  for (int i = 0; i < count; ++i) times.push_back(3000000000u + static_cast<Seconds>(i) * 4001);
  return times;
}

void benchDates() {
  Local<KlBaseSystem> base;
  const KlDateFormat& format = *base.getDateFormat();
  std::size_t written = 0;
  bench::growth("write dates", 100'000, [&](int n) {
    return [&, all = times(n)] {
      for (const Seconds time : all) written += format.formatTime(time).length();
    };
  });
  bench::growth("read dates", 100'000, [&](int n) {
    std::vector<KlString> texts;
    for (const Seconds time : times(n)) texts.push_back(format.formatTime(time));
    return [&, texts] {
      for (const KlString& text : texts) written += format.stringToTime(text) != 0;
    };
  });
}
