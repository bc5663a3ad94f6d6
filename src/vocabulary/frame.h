#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"

namespace vocabulary {

enum class FrameKind : int32_t { plain = 1, cluster = 142 };

// Whether a layout fits a cluster's frame to its members.
enum class FrameSizing : int32_t { fitted = 7, fixed = 8 };

struct FrameAttr : Names<FrameAttr, ObjectAttr> {
  static constexpr Both<FrameKind> kind{15};  // setting it changes nothing
  static constexpr Set<RectAttr> place{1};    // none takes it out of the chart
  static constexpr Get<bool> isPlaced{17};
  static constexpr Get<Filled<RectAttr>> rect{112};
  static constexpr Set<NodeAttr> addNodes{4};  // one, a collection or a selector
  static constexpr Set<NodeAttr> removeNodes{5};
  static constexpr Get<Filled<CollectionAttr>> nodes{7};
  static constexpr Both<BoxAttr> box{6, 1097};

  // 1/100 mm inwards from the edges of its bands.
  static constexpr Both<int> topMargin{10, 1184};
  static constexpr Both<int> leftMargin{11, 1185};
  static constexpr Both<int> rightMargin{12, 1186};
  static constexpr Both<int> bottomMargin{13, 1187};
  static constexpr Set<int> margins{27};

  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleUnannounced{1842};  // nothing is laid out or repainted
  static constexpr Both<int> drawingPriority{60};       // −1000 to 1000
  static constexpr Both<MarkType> markType{2, 1182};
  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Set<HighlightAttr> addHilite{1174};
  static constexpr Set<HighlightAttr> removeHilite{1175};
  static constexpr Get<HighlightAttr> firstHilite{1176};
  static constexpr Get<HighlightAttr> nextHilite{1177};
  static constexpr Both<GraphicAttr> graphic{1057};

  // Frames of clusters.
  static constexpr Both<FrameSizing> sizing{14, 1183};
  static constexpr Both<int> anchorPosition{1167};
  static constexpr Both<int> anchorOutside{1181};
  static constexpr Both<bool> stickyAnchor{1808};
  static constexpr Both<StructureAttr> structure{16};
  static constexpr Both<NodeAttr> clusterNode{141};
};

enum class AreaState : int32_t { unplaced = 1, placed = 2 };

// An area hides a run of rows or columns, and shows one band in their place.
struct AreaAttr : Names<AreaAttr, ObjectAttr> {
  static constexpr Set<RectAttr> placeOverColumns{2};
  static constexpr Set<RectAttr> placeOverRows{3};
  static constexpr Set<> remove{47};
  static constexpr Get<AreaState> state{8};
  static constexpr Both<bool> ownBand{25};
  static constexpr Both<MarkType> markType{1, 1182};
  static constexpr Both<HighlightAttr> hilite{111};
};

}  // namespace vocabulary
