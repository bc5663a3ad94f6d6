/*
 * Measures how start-up, name lookups, cached graphics and date conversions grow with their
 * number. Each function prepares its data for a given size and returns the work, which owns or
 * shares what it uses and can therefore run after the function has ended. The lookups and
 * conversions check each result and abort on a failure, so a failed call cannot pass for a fast
 * one.
 */
#include <cstdlib>
#include <memory>

#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "bench/growth.h"
#include "platform/graphics/bitmap.h"
#include "wrapper/project.h"

// Starting a control, and what all its parts ask of it.
namespace {

using namespace app;

auto initializing(int colors) {
  Text text;
  for (int i = 0; i < colors; ++i) {
    // A new map starts at every twentieth colour: Map_0, Map_20 and so on. Colour 300 becomes
    // RGB(1,7,44), and no two colours are equal below 65,536.
    if (i % 20 == 0) text += u"[Map_" + toText(i) + u"]\n";
    text += toText(i) + u"=RGB(" + toText(i / 256) + u",7," + toText(i % 256) + u")\n";
  }
  auto holder = std::make_shared<RyGlobalDataHolder>();
  holder->readConfigurationContentsFromMemory(u"bench.ini", text);
  return [holder] { holder->initialize(); };
}

auto readingNames(int count) {
  return [count] {
    const auto names = RyDefineMapper::allNames();
    for (int i = 0; i < count; ++i) {
      if (!RyDefineMapper::getValue(names[i % names.size()].name)) std::abort();
    }
  };
}

// The project is made from the holder's client, so the holder must be declared first; it is then
// also destroyed last.
struct Control {
  RyGlobalDataHolder holder;
  GfProject project{holder.getGfClient()};
};

auto cachingGraphics(int count) {
  auto control = std::make_shared<Control>();
  const platform::Bitmap picture(4, 4);
  for (int i = 0; i < count; ++i) control->holder.defineImageResource(toText(i), &picture);
  return [control, count] {
    // The first half asks for each graphic for the first time, the second half asks again: with
    // 10,000 graphics, i = 10,000 returns to graphic 0.
    for (int i = 0; i < 2 * count; ++i) {
      if (!control->holder.getInclGraphic(control->project, toText(i % count))) std::abort();
    }
  };
}

auto convertingDates(int count) {
  return [control = std::make_shared<Control>(), count] {
    for (int i = 0; i < count; ++i) {
      // Only 1,000 different dates occur, 45000 to 45999, in turn. A result of 0 counts as a
      // failure.
      if (control->holder.getGfClient().DATE2Seconds(45000 + i % 1000) == 0) std::abort();
    }
  };
}

}  // namespace

int main() {
  bench::growth("initialize, colours in the configuration", 5'000, initializing);
  bench::growth("symbolic names read", 1'000'000, readingNames);
  bench::growth("graphics made and found again", 10'000, cachingGraphics);
  bench::growth("dates converted", 70'000, convertingDates);
}
