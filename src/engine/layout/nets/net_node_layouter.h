#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/handles.h"
#include "foundation/tables/reference_object.h"
#include "vocabulary/layouter.h"

namespace engine {

class YcNetChart;
class YcProjectNode;
class YcStructure;

struct NetLayoutSettings {
  std::optional<MainFlow> flow;  // turns the chart
  bool usesFixedPositions = false;
  bool compactsFixedPositions = false;  // leaves no gaps between them
  MatrixPlace matrixPlace = MatrixPlace::none;
  BundleSide bundleSide = BundleSide::none;
  // Else frames are placed first, by the cells of their cluster nodes, and keep that size.
  bool ignoresClusterCells = true;
  // What only callers know, by the number of its attribute. A missing one is 0.
  std::map<int32_t, int32_t> stored;
};

// What is laid out, and where.
struct NetLayoutTask {
  YcNetChart& chart;
  YcStructure& net;
  YcStructure* clusters = nullptr;  // leads from each cluster node to its members
};

// Places the nodes of a net in ranks, fits the frames of its clusters and routes its links. Any net
// will do, and the same data give the same picture. O(n log n) in nodes and links.
//
// A layout that needs more bands than a raster has is Result::tooManyBands, and moves nothing. One
// that the caller's function for progress ends, or robs of a node or link, is
// Result::layoutStopped; the nodes that had no place by then stay out of the chart.
class YcNetNodeLayouter : public KlObject, public KlRObj {
  KL_CLASS(390, 390)

 public:
  explicit YcNetNodeLayouter(KlSystem* system) : KlRObj(system) {}
  ClassId getApiType() const override { return classId; }

  void layoutGraph(const NetLayoutTask& task) const;
  // All other nodes stay where they are, and each of these goes to a free cell near its neighbours.
  void layoutExpandedMembers(const NetLayoutTask& task,
                             std::span<YcProjectNode* const> nodes) const;

  NetLayoutSettings settings;

  // What a caller has given it. Handles keep nothing from being deleted, and are not saved.
  struct HandleList {
    std::vector<Handle> handles;
    std::size_t walked = 0;
  };
  struct Given {
    Handle chart = 0;
    Handle net = 0;
    Handle clusters = 0;
    std::optional<std::vector<Handle>> chosenNodes;
    HandleList nodes;
    HandleList links;
  } given;

  void fields(Fields& fields) override;
};

}  // namespace engine
