// What else has to follow a dragged node, and has to stay when that is refused.
#include "app/model/document/project.h"
#include "app/settings/parameters.h"
#include "control/gantt/session.h"
#include "gantt/calendar.h"
#include "gantt/data_table.h"
#include "gantt/filter.h"
#include "gantt/histogram.h"
#include "scenes.h"

namespace support {
namespace {

using namespace gantt;
using namespace std::chrono_literals;

// Each accepted drag goes seven days on, so a move takes one from the value at noon of the 9th and
// adds it on the 16th. Live updates must not change these numbers.
TEST(DraggedNodes, CountInCurvesWhereTheyAre) {
  for (const bool live : {false, true}) {
    Dragger user(kTeams);
    const YcHistogram strip = user.chart.HistogramCollection().HistogramByName("Load");
    strip.SetVisible(true);
    if (live) user.useLiveUpdates();
    const auto loads = [&] {
      const YcCurve curve = strip.CurveCollection().CurveByName("Load");
      return std::pair(curve.GetValues(march(9) + 12h)->LeftValue,
                       curve.GetValues(march(16) + 12h)->LeftValue);
    };
    const auto dragOn = [&](double row, app::KeyState keys) {
      user.drag(user.at({9.5, row}), user.at({16.5, row}), keys, 3);
    };
    dragOn(1, {});
    EXPECT_EQ(loads(), std::pair(3, 1));
    // A copy leaves its original on the 9th, so that value stays 3 while the 16th goes from 1 to
    // 2.
    dragOn(4, User::kControl);
    EXPECT_EQ(loads(), std::pair(3, 2));
    user.refuses = [](const std::string&) { return true; };
    dragOn(2, {});
    dragOn(2, User::kControl);
    EXPECT_EQ(loads(), std::pair(3, 2));
  }
}

// The handler updates the calendar while the change it is asked about is still open. If the new
// curves already held the moved node and the change were added on top, the 16th would show 2 after
// the drag instead of 1.
TEST(DraggedNodes, CountOnceThoughAHandlerHasTheCurvesMadeAnew) {
  Dragger user(kTeams);
  const YcHistogram strip = user.chart.HistogramCollection().HistogramByName("Load");
  strip.SetVisible(true);
  const auto loadOn = [&](int day) {
    return strip.CurveCollection().CurveByName("Load").GetValues(march(day) + 12h)->LeftValue;
  };
  bool accepts = false;
  user.refuses = [&](const std::string&) {
    user.chart.CalendarCollection().Active().Update();
    return !accepts;
  };
  for (const int moved : {0, 2}) {
    // The handler answers for the drag and for the record update below, so `moved` is the number
    // of nodes on the 16th once both are through: 0 when it refuses, 2 when it accepts. After the
    // drag alone it is half of that.
    accepts = moved > 0;
    user.drag(user.at({9.5, 1}), user.at({16.5, 1}));
    EXPECT_EQ(loadOn(16), moved / 2);
    user.chart.UpdateNodeRecord({"2", "Task", march(15), march(20), 5, 0, {}, "x"});
    EXPECT_EQ(loadOn(16), moved);
    EXPECT_EQ(loadOn(9), 4 - moved);
  }
}

// From the 8th to the 23rd there are 11 work days, which no longer passes "less than 11". A filter
// kept active then drops node 2 from the order at the front of the outcome, but its new dates are
// stored either way.
TEST(DraggedNodes, LeaveOnlyAFilterThatIsKeptActive) {
  for (const bool kept : {false, true}) {
    Dragger user(kPlain.with(std::string("[Parameter]\nKeepActiveNodeFilterActive=") +
                             (kept ? "YES" : "NO")));
    const YcFilter filter = user.chart.FilterCollection().Add("Short");
    const YcFilterSubCondition duration = filter.AddSubCondition(-1);
    duration.SetDataFieldIndex(kDuration);
    duration.SetOperator(YcOperator::ycIntLess);
    duration.SetComparisonValueAsString("11");
    user.chart.SetDataFilter(filter);
    // Gripped just before its end on the 20th, the bar gets longer instead of moving, so the start
    // stays on the 8th.
    user.drag(user.at({19.8, 1}), user.at({22.8, 1}));
    EXPECT_EQ(user.outcome().starts_with("12"), !kept) << user.outcome();
    EXPECT_TRUE(user.outcome().ends_with("2: 8-23 11"));
  }
}

// The groups are the records of a table of teams.
void loadRelatedTeams(YcGantt& chart) {
  chart.SetExtendedDataTablesEnabled(true);
  const YcDataTable teams = chart.DataTableCollection().Add("Teams");
  teams.DataTableFieldCollection().Add("Key").SetPrimaryKey(true);
  teams.DataTableFieldCollection().Add("Title");
  chart.DataTableCollection().Update();
  const auto field = [&](const char* table, const char* name) {
    return chart.DataTableCollection()
        .DataTableByName(table)
        .DataTableFieldCollection()
        .DataTableFieldByName(name);
  };
  field("Maindata", "Team").SetRelationshipFieldIndex(field("Teams", "Key").DataFieldIndex());
  for (const std::string key : {"x", "y", "z"}) {
    chart.DataTableCollection().DataTableByName("Teams").DataRecordCollection().Add(
        {key, "Team " + key});
  }
  kTeams.load(chart);
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  // Grouping goes by the title in the related table, while a node stores just the key, so a drop
  // into "Team x" has to write back "x".
  chart.SetGroupingField(0, field("Teams", "Title").DataFieldIndex());
  chart.GroupNodes(true);
}

TEST(DraggedNodes, JoinTheRecordOfTheirNewGroup) {
  const Scene related{kPlain.configuration, loadRelatedTeams};
  const auto takeStamp = [](YcGantt& chart) {
    chart.SetInteractionMode(YcInteractionMode::ycStamp);
  };
  // Row 3 is the heading of group y, and a node stamped there joins y. The spot 1.65 lies above
  // the middle of row 2, so node 3 lands between 1 and 2 and takes x.
  const DragCase cases[] = {
      {"moved", related, {9.5, 4}, {9.5, 1.65}, "1324, 3: 8-13 5 x", "modified 3 moved group; "},
      {"copied",
       related,
       {9.5, 4},
       {9.5, 1.65},
       "15234, 5: 8-13 5 x",
       "created 5; ",
       User::kControl},
      {"stamped", related, {15, 3}, {17, 3}, "12534, 5: 15-17 2 y", "created 5; ", {}, takeStamp},
  };
  checkDrags(cases);
}

TEST(DraggedNodes, NameTheirNewParent) {
  const auto load = [](YcGantt& chart) {
    app::RyParameterData& parameters =
        detail::DnSessionContent::of(chart)->control().project().getParameterData();
    parameters.setStructureType(app::StructureType::parentChild);
    // A node names its parent by ID in the field that holds the team in other scenes; an empty
    // text means top level.
    parameters.setEncryptedYcDCEntry(app::PseudoField::wbsChild, kId);
    parameters.setEncryptedYcDCEntry(app::PseudoField::wbsParent, kTeam);
    chart.SetSize(1000, 400);
    for (const auto& [id, parent] : {std::pair{"a", ""}, {"b", "a"}, {"c", ""}}) {
      chart.InsertNodeRecord({id, "Task", march(8), march(13), 5, 0, {}, parent});
    }
    chart.EndLoading();
  };
  const Scene byParent{kOutline.configuration, load};
  // Dropped just below a, c becomes its child and goes ahead of b. Dropped below c, b loses its
  // parent, and a, left without children, is reported with a changed start and end as well.
  const DragCase cases[] = {
      {"in",
       byParent,
       {9.5, 2},
       {9.5, 0.35},
       "acb, c: 8-13 5 a",
       "modified c moved group outline; "},
      {"out",
       byParent,
       {9.5, 1},
       {9.5, 2.35},
       "acb, b: 8-13 5",
       "modified a start end; modified b moved group outline; "},
  };
  checkDrags(cases);
}

}  // namespace
}  // namespace support
