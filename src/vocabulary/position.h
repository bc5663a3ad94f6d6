#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/band.h"

namespace vocabulary {

enum class PositionKind : int32_t { point = 120, cell = 121, cluster = 145, curvePoint = 162 };

// The pairs of numbers in which a position is set and read. Rows and columns count from 1.
enum class Coordinates : int32_t {
  device = 1,  // pixels of a view
  world = 2,
  bandNumbers = 3,  // column, row
  percent = 4,      // of the chart's width and height
  stored = 5,       // two numbers of the caller's own
  // These can only be read.
  virtualBandNumbers = 6,  // they go on beyond the bands, in steps of the default size
  plainBandNumbers = 7,
};

// The bands of a position that band attributes address, and that give a cell its coordinates.
enum class BandAddressing : int32_t { row = 1, column = 2, both = 3 };

// The place in its bands that a cell stands for.
enum class CellAnchor : uint8_t { start = 1, center = 2, end = 3 };

struct PositionAttr : Names<PositionAttr, ObjectAttr> {
  static constexpr Get<PositionKind> kind{1};
  static constexpr Get<BandKind> rowKind{1172, 2};
  static constexpr Get<BandKind> columnKind{1173, 3};
  static constexpr Both<BandAddressing> addressing{4};
  static constexpr Both<CellAnchor> anchor{6};
  static constexpr Both<bool> inCenterBand{1096};      // between two ranks; set for cells only
  static constexpr Both<int> crossBoundaries{1573};    // new bands go outside of cluster borders
  static constexpr Both<bool> resolveSubView{1874};  // pixels of a parent view mean its child's

  // In a time column. Setting no time changes nothing.
  static constexpr Both<Moment> time{5};
  static constexpr Both<Chars> timeText{10};       // in the client's date format
  static constexpr Get<Chars> standardTimeText{1398};  // in the standard one
  static constexpr Both<uint32_t> seconds{11};
  static constexpr Both<uint32_t> secondsWithoutDst{20};
  static constexpr Set<> toPreviousNotch{1897};
  static constexpr Set<> toNextNotch{1898};

  // In a numeric row, or of a curve's point.
  static constexpr Both<int> value{1083, 7};
  static constexpr Both<double> exactValue{1692};

  // Net charts.
  static constexpr Both<StructureAttr> clusterStructure{16};
  static constexpr Both<NodeAttr> clusterNode{141};
  static constexpr Get<int> rankKey{1085};
  static constexpr Get<int> nearestRankKey{1594};
};

// Every other kind holds world points as well.
enum class RectKind : int32_t { world = 0, cells = 4 };

struct RectAttr : Names<RectAttr, ObjectAttr> {
  static constexpr Set<PositionAttr> setFirstCorner{1};
  static constexpr Get<Filled<PositionAttr>> firstCorner{1};
  static constexpr Set<PositionAttr> setSecondCorner{2};
  static constexpr Get<Filled<PositionAttr>> secondCorner{2};
};

}  // namespace vocabulary
