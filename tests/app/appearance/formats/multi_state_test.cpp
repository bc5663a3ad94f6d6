/*
 * Runs stepMultiState over a table of map entries, a fixed file and a start value, and checks
 * which value comes next.
 */
#include "app/appearance/formats/multi_state.h"

#include <gtest/gtest.h>

#include "app/appearance/maps/map_handler.h"
#include "support/app/chart_fixture.h"

namespace app {
namespace {

TEST(MultiState, StepsToTheNextValueThatLooksDifferent) {
  const struct {
    // Keys with their files, stepped through in this order and round the end: from "a", "b" is
    // passed over because it shows x.png too, and "c" wraps back to "a".
    std::vector<std::pair<TextView, TextView>> entries;
    // The file of a value without an entry: with off.png, "z" steps to "a", and "a" steps to the
    // empty text.
    TextView fixedFile;
    TextView from;
    TextView to;
  } cases[] = {
      {{{u"a", u"x.png"}, {u"b", u"x.png"}, {u"c", u"y.png"}}, u"", u"a", u"c"},
      {{{u"a", u"x.png"}, {u"b", u"x.png"}, {u"c", u"y.png"}}, u"", u"c", u"a"},
      {{{u"a", u"x.png"}, {u"b", u"x.png"}}, u"", u"b", u"b"},
      {{{u"a", u"x.png"}}, u"x.png", u"z", u"z"},
      {{{u"a", u"x.png"}}, u"off.png", u"z", u"a"},
      {{{u"a", u"x.png"}}, u"off.png", u"a", u""},
      {{{u"<FILTER>Late", u"late.png"}, {u"a", u"x.png"}}, u"", u"a", u"a"},
      {{{u"a", u"x.png"}, {u"<FILTER>Late", u"late.png"}, {u"b", u"y.png"}}, u"", u"a", u"b"},
      {{}, u"", u"z", u"z"},
  };
  support::ChartFixture plan;
  for (const auto& c : cases) {
    RyMapStringToString map;
    map.setKind(MapKind::graphicsFile);
    for (const auto& [key, file] : c.entries) map.addEntry(key, file);
    EXPECT_EQ(stepMultiState(plan.project().getMapHandler(), map, c.from, c.fixedFile), c.to)
        << toUtf8(c.from) << " with " << toUtf8(c.fixedFile);
  }
}

}  // namespace
}  // namespace app
