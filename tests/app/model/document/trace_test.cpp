/*
 * Draws the same plan with and without a trace and expects equal pictures, then reads the trace to
 * see whose calls it holds. The fixture is destroyed when pictureOf returns, before the file is
 * read.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "app/model/document/project.h"
#include "app/settings/client.h"
#include "scratch_folder.h"
#include "support/app/chart_fixture.h"
#include "vocabulary/system.h"

namespace support {
namespace {

using namespace app;

// A plan that is loaded in groups, and changed.
Picture pictureOf(const Text& trace) {
  ChartFixture plan(
      u"[Grouping]\nGroupingOn=YES\nArrangement=1\n[GroupingLevel_1]\nBarGroupBy=YES:7\n");
  // The trace is opened before loading, so that it covers the loading, the change and the
  // deletion. An empty name means no trace.
  if (!trace.empty()) {
    GfSystem(plan.holder.getGfClient()).set(SystemAttr::openTrace, TraceFormat::text, trace);
  }
  plan.load({{.id = u"A", .start = 1, .end = 4, .team = u"x"},
             {.id = u"B", .start = 4, .end = 6, .team = u"y"},
             {.id = u"C", .start = 5, .end = 9, .team = u"x"}},
            {{u"A", u"B"}, {u"B", u"C"}, {u"A", u"C"}});
  plan.updateNode(Task{.id = u"A", .start = 2, .end = 9, .team = u"y"});
  plan.deleteNode(u"B");
  return plan.picture();
}

TEST(Trace, ShowsCallsOfTheInterfaceAloneAndChangesNothing) {
  const ScratchFolder folder;
  EXPECT_EQ(pictureOf((folder / "trace").u16string()), pictureOf({}));

  std::istringstream trace(folder.read("trace"));
  int calls = 0;
  for (std::string line; std::getline(trace, line);) {
    // A line without an opening bracket is not taken for a call and may begin in another way.
    if (line.find('(') == line.npos) continue;
    ++calls;
    EXPECT_TRUE(line.starts_with("yc") || line.starts_with("Yc")) << line;
  }
  // Keeps the test from passing on a trace that is empty or nearly so.
  EXPECT_GT(calls, 1000);
}

}  // namespace
}  // namespace support
