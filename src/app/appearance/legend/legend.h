#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "app/appearance/legend/legend_layout.h"
#include "app/engine_names.h"
#include "foundation/core/memory_reserve.h"

namespace app {

class KlBAFontData;
class RyBarChart;
class RyBox;
class RyClient;
class RyLayer;
class RyLegendData;

// The legend of the layers that a chart's bars show at the moment when it is made: a sample and a
// text for each, or for each group of them. Copies of a layer for mapped values count each.
class RyLegend {
 public:
  RyLegend(RyBarChart& chart, const RyLegendData& settings);  // O(nodes)
  ~RyLegend();  // a box that it was built into gets an empty format

  const std::vector<Text>& getItemTexts() const { return texts_; }
  bool isTitleShown() const;

  // Its piece of the box's layout; empty when there is nothing to explain.
  Text getLayoutString() const;
  // Fills those fields, before any layer is deleted. Without a width, each column takes the largest
  // one that a sample may have. The box may stand on another chart of the project.
  void buildLegend(RyBox& box, int width);

 private:
  using LayerGroup = std::vector<RyLayer*>;  // the last one gives the text
  struct Sample;

  LegendStyle getStyle() const;
  void fillTitle(GfFormat& format, int width) const;
  void fillCell(GfFormat& format, int index, int width);
  GfNode& makeSample(const LayerGroup& group, int width);

  RyBarChart& chart_;
  const RyLegendData& settings_;
  std::unordered_map<const GfLayer*, const GfLayer*> below_;  // what shines through some of them
  std::vector<LayerGroup> groups_;
  std::vector<Text> texts_;
  LegendGrid grid_;
  RyBox* box_ = nullptr;
  foundation::MemoryReserve reserve_;  // for the empty format
  std::vector<std::unique_ptr<Sample>> samples_;
};

// What titles and legend stand on: on a chart with dark rows these rows' ground, else nothing (0).
uint32_t getBorderGround(RyBarChart& chart);
// One without a face is a plain Arial of 10 points. On dark ground a dark one has the ink of the
// rows.
void setFieldFont(RyBarChart& chart, GfFormat& format, TextView field, const KlBAFontData& font);

}  // namespace app
