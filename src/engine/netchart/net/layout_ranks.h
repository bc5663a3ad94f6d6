#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "engine/raster/bands/band.h"
#include "foundation/time/time.h"

namespace engine {

class YcBox;
class YcLayoutRankBandElement;
class YcNetChart;
class YcProjectNode;

// What a node is grouped by: nothing, a number, a time or a text.
using RankKey = std::variant<std::monostate, int32_t, Seconds, std::u16string>;

// From the field that the project's `layoutRankKey` names; where that gives none, from the node's
// extra value.
RankKey getLayoutRankKey(const YcProjectNode& node);
RankKey keyOf(const YcLayoutRankBandElement& rank);

// The ranks of a net chart that hold nodes, grouped by the key of the first node in each.
class LayoutRanks {
 public:
  explicit LayoutRanks(YcNetChart& chart);
  ~LayoutRanks();

  // In the order of their first bands.
  std::span<const Ref<YcLayoutRankBandElement>> all() const { return ranks_; }
  // The one of a band. With `nearest`, a band before or behind all of them counts to that end.
  const YcLayoutRankBandElement* find(const YcBand& band, bool nearest = false) const;

  // A band keeps its layout rank for as long as one of its nodes has that key.
  void noteNodePlaced(YcBand& band, const YcProjectNode& node);
  void updateLayoutRankOfBand(YcBand& band);
  void removeBandFromLayoutRank(YcBand& band);
  void regroup();  // after the keys or the flow have changed
  void clear();

  // Not 0: lines stand before the first layout rank and behind each.
  int32_t getBorderMode() const { return borderMode_; }
  void setBorderMode(int32_t mode);

  // For a box that has come to a border of the chart, or left it.
  void makeTitles(YcBox& box);
  void dropTitles(const YcBox& box);

  void fields(Fields& fields);
  void reorganize();

 private:
  using Rank = YcLayoutRankBandElement;

  void assignBandToLayoutRank(YcBand& band, const RankKey& key);
  Rank& addRank(YcBand& band, const RankKey& key);
  void sortIn(Rank& rank);
  SeparatorKind separatorOf(const Rank& rank, const YcBand& band) const;
  void showSeparators(const Rank& changed);
  void adoptRanksOfOldBoxes();

  YcNetChart& chart_;
  std::vector<Ref<Rank>> ranks_;
  std::map<RankKey, Rank*> byKey_;
  std::unordered_map<const YcBand*, Rank*> byBand_;
  int32_t borderMode_ = 0;
};

}  // namespace engine
