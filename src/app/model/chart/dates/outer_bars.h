#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "app/base/watched.h"
#include "app/engine_names.h"
#include "app/model/chart/dates/node_dates.h"

namespace app {

class RyLogicNode;

// The bars that start first, or those that end last. They tell where all bars lie, also when some
// of them go or move: others are in reserve, and all are read again only when these have gone too.
// Their labels are those that may reach beyond the ends of the time scale. Of many bars that share
// the outermost date, those with the longest labels count.
class OuterBars {
 public:
  enum class Side { first, last };
  using CountLetters = std::function<int(const GfNode&)>;  // of its label
  explicit OuterBars(Side side) : side_(side) {}

  void clear();  // before all bars are added
  // New ones; those that have got other dates were removed before. True when `get` answers others
  // than before. Letters are counted only where a bar may be one of the outermost.
  bool add(std::span<const DatedNode> nodes, const CountLetters& countLetters = {});
  // Those that have gone leave too. True when `get` has answered one of them.
  template <class Predicate>
  bool removeThose(const Predicate& isMeant) {
    std::size_t place = 0;
    bool isAnyOutermost = false;
    std::erase_if(bars_, [&](const Bar& bar) {
      const bool leaves = !bar.node.get() || isMeant(*bar.node.get());
      isAnyOutermost |= place++ < kFirstOnes && leaves;
      return leaves;
    });
    return isAnyOutermost;
  }
  void distrust() { areTrusted_ = false; }  // all may have other dates
  std::vector<DatedNode> get() const;       // without the reserve
  // Whether they are enough to tell that no other bar lies further out.
  bool areOutermost() const;

 private:
  struct Reach {  // the further out the larger
    int64_t date;
    int letters;
    auto operator<=>(const Reach&) const = default;
  };
  struct Candidate {
    RyLogicNode* node;
    DateSpan dates;
    Reach reach;
  };
  struct Bar {
    Watched<RyLogicNode> node;
    DateSpan dates;
    Reach reach;
  };
  static constexpr std::size_t kFirstOnes = 32;
  static constexpr Reach kNoLimit{std::numeric_limits<int64_t>::min(), 0};
  int64_t dateOf(DateSpan dates) const;

  const Side side_;
  std::vector<Bar> bars_;   // the outermost first
  std::size_t most_ = 0;    // of them, with the reserve
  Reach limit_ = kNoLimit;  // none of the others reaches further
  bool areTrusted_ = true;
};

// Those on both sides.
struct OuterDates {
  OuterBars first{OuterBars::Side::first};
  OuterBars last{OuterBars::Side::last};

  // True when one of them lies outermost.
  bool add(std::span<const DatedNode> nodes, const OuterBars::CountLetters& countLetters = {});
  std::optional<DateSpan> range() const;  // of all bars; nothing without any
};

}  // namespace app
