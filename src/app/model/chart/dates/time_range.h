#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/model/chart/dates/outer_bars.h"
#include "vocabulary/time_unit.h"

namespace app {

class RyBarChart;
class RyLogicNode;

// Which ends of the time range may move.
struct RangeEnds {
  bool start = true;
  bool end = true;
  bool force = false;  // also inwards
};

// The time that a chart shows.
class TimeRange {
 public:
  explicit TimeRange(RyBarChart& chart) : chart_(chart) {}

  // Fits the range to the nodes, with a margin of so many units (the project's, unless one is
  // given). False when there are no dates, or when the scale stays as it is.
  bool optimizeTimeScaleStartEnd(int margin, std::optional<TimeUnit> unit = {},
                                 RangeEnds ends = {});

  // The ends that the configuration lets follow the nodes. NodeChanges tells of a node that has
  // come or has other dates, with null of one that has gone, or of all. What a program does fits
  // the range, with the configured margin. What a visitor does only widens it, so that nothing
  // jumps under his hand. Nodes that a filter hides keep their room: so the scale stands still when
  // it changes. So do all of them when no layer shows any.
  void followNode(RyLogicNode* node);
  void followAllNodes();
  void fitAgain();  // what visitors have widened
  bool hasOnlyWidened() const { return onlyWidened_; }
  // Of what they have widened, time that all bars have left again goes before somebody looks at the
  // chart, if that is longer than what he sees, and nothing moves in his window by it.
  void letGoOfEmptyTime(DateSpan seen, bool isAtStart);
  // Without any date in the nodes, the ends are those that a new chart has now.
  void followClock();
  // Sets ends by hand: they no longer follow anything. False when the range would be empty.
  bool fixEnds(DateSpan range, RangeEnds which);
  void letFollow(RangeEnds which);  // takes that back
  void catchUp();                   // makes up for Update::timeRange
  // The margin counts units of the project, or those of a finer scale: no plan of a day has a week
  // before it. Hours and minutes count only on a scale that shows them.
  void followScale();
  // Before the chart is shown. Labels change with layers, formats, maps and data: the start follows
  // those that stand before the first bars. Where no nodes have come with a configuration that was
  // saved with some, the ends are those of a new chart.
  void followWhatIsShown();
  // Moves the ends of project and scale. A range that would be empty is refused.
  bool performStartEndUpdate(DateSpan range, RangeEnds ends = {});

  const OuterBars& lastBars() const { return shown_.last; }  // whose labels may go on behind them

 private:
  std::optional<RangeEnds> automaticEnds() const;  // nothing without one
  void request();
  void requestToFit();
  void fitAutomaticEnds(bool force);
  TimeUnit getMarginUnit() const;
  bool fit(std::optional<DateSpan> range, int margin, std::optional<TimeUnit> unit, RangeEnds ends);
  void moveScale(DateSpan from, DateSpan to);

  bool meetNodes(std::span<GfNode* const> nodes);  // true when one of them lies outermost
  void readAllBars();
  bool readChangedBars();  // true when these are others, or one of them has changed
  std::optional<DateSpan> rangeOfAll() const;  // with hidden nodes
  std::optional<DateSpan> rangeToFit() const;  // nothing when all lie beyond a fixed end
  int32_t getLeftEndOfFirstBars() const;
  uint32_t getStartOfLabels() const;
  int32_t getReachBefore(const GfNode& node, DateSpan dates, int32_t firstStart) const;

  RyBarChart& chart_;
  OuterDates shown_;
  OuterDates hidden_;                          // where the bars of hidden nodes would lie
  OuterDates barless_;                         // and those of nodes that no layer shows
  std::vector<Watched<RyLogicNode>> changed_;  // since those were read
  // From the first to the last bar for which the range has room. Others may have been there before,
  // as long as it only widens. Without any, it has nothing to do with nodes.
  std::optional<DateSpan> bars_;
  bool mayShrink_ = false;              // when it is caught up with
  bool onlyWidened_ = false;            // when it was last caught up with
  int32_t leftEnd_ = 0;                 // when labels were last followed
  uint32_t startOfLabels_ = 0;          // when the range was last fitted, as the next one
  std::optional<TimeUnit> marginUnit_;  // when it was last fitted to all that it has room for
};

}  // namespace app
