#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"
#include "app/model/chart/dates/node_dates.h"

namespace app {

class RyLogicNode;

// The bars that start first, or those that end last. They tell where all bars lie, also when some
// of them go or move: others are in reserve, and all are read again only when these have gone too.
// Their labels are those that may reach beyond the ends of the time scale.
class OuterBars {
 public:
  enum class Side { first, last };
  explicit OuterBars(Side side) : side_(side) {}

  void clear();  // before all bars are added
  // New ones; those that have got other dates were removed before. True when `get` answers others
  // than before.
  bool add(std::vector<DatedNode> nodes);
  // Those that have gone leave too. True when `get` has answered one of them.
  bool removeThose(const std::function<bool(const GfNode&)>& isMeant);
  void distrust() { areTrusted_ = false; }  // all may have other dates
  std::vector<DatedNode> get() const;       // without the reserve
  // Whether they are enough to tell that no other bar lies further out.
  bool areOutermost() const;

 private:
  struct Bar {
    Watched<RyLogicNode> node;
    DateSpan dates;
  };
  static constexpr int64_t kNoLimit = std::numeric_limits<int64_t>::min();
  int64_t reachOf(DateSpan dates) const;  // the further out the larger
  std::vector<DatedNode> presentBars(std::size_t most = SIZE_MAX) const;

  const Side side_;
  std::vector<Bar> bars_;     // the outermost first
  std::size_t most_ = 0;      // of them, with the reserve
  int64_t limit_ = kNoLimit;  // none of the others reaches further
  bool areTrusted_ = true;
};

// Those on both sides.
struct OuterDates {
  OuterBars first{OuterBars::Side::first};
  OuterBars last{OuterBars::Side::last};

  bool add(const std::vector<DatedNode>& nodes);  // true when one of them lies outermost
  std::optional<DateSpan> range() const;          // of all bars; nothing without any
};

}  // namespace app
