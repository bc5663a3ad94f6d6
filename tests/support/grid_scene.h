#pragma once

#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/graph/chart_node.h"
#include "engine/raster/bands/band.h"
#include "support/picture.h"
#include "vocabulary/format.h"

namespace support {

// Five rows and five columns of 1000, for cells and for links that are laid by hand. They count
// from 0, so that band i has its centre at 1000 i + 500.
class GridScene {
 public:
  // It shows what a test gives it, as nets and trees do.
  struct Chart : engine::YcChart {
    explicit Chart(foundation::KlSystem* system);
    ~Chart() noexcept override;
    const engine::ExpandButtons* getExpandButtons() const override { return buttons; }
    std::span<const foundation::Ref<engine::YcLayoutRankBandElement>> getLayoutRanks()
        const override {
      return ranks;
    }

    const engine::ExpandButtons* buttons = nullptr;
    std::vector<foundation::Ref<engine::YcLayoutRankBandElement>> ranks;
  };

  GridScene();

  static constexpr int32_t pixel = 22;
  // One text field "00" of that total size, without margins.
  engine::YcFormat& format(FormatKind kind, int32_t width, int32_t height) const;
  // Its cell is 400 × 200.
  engine::YcStructNode& addNode(int row, int column);
  Picture paint() const { return {client, view_, 300, 300}; }

  const Client client;
  const Object<ProjectAttr> project;
  Chart& chart;
  const Object<ChartAttr> handle;
  std::vector<engine::YcBand*> rows;
  std::vector<engine::YcBand*> columns;

 private:
  Chart& makeChart() const;

  const Object<ViewAttr> view_;
  std::vector<foundation::Ref<engine::YcStructNode>> nodes_;
};

}  // namespace support
