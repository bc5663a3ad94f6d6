#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"

namespace vocabulary {

// Where a box can go. Any other value makes a free one.
enum class BoxMode : int32_t {
  free = 1,           // on a border of the chart, or in a container
  inColumn = 3,       // in a column, across rows
  inRow = 2,          // in a row, across columns: a row of a table
  rankBorder = 1190,  // on a border, with a title for each rank of a net
};

// Of a box that heads a group of rows. The last two leave the rows as they are.
enum class GroupState : int32_t {
  expanded = 1,
  collapsed = 2,
  notedCollapsed = 1599,
  notedExpanded = 1600,
};

// Handle 0 is the box that new ones start as copies of. `Chars` as a key is the name of a field.
struct BoxAttr : Names<BoxAttr, ObjectAttr> {
  static constexpr Both<DataContainerAttr> dataContainer{3, 1788};
  static constexpr Set<int> dataContainerIndex{1429};  // which one of its data that is
  static constexpr Both<FormatAttr> format{4};

  // Of its topmost highlight; the first change gives it one of its own.
  static constexpr Both<int> separatorColor{5};
  static constexpr Both<int> fillColor{8, 1125};
  static constexpr Both<int> lineColor{14};
  static constexpr Both<int> lineType{15};

  static constexpr Set<HighlightAttr> addHilite{1174};
  static constexpr Set<HighlightAttr> removeHilite{1175};
  static constexpr Set<HighlightAttr> replaceHilites{1701};
  static constexpr Get<HighlightAttr> hilite{1169};
  static constexpr Get<HighlightAttr> firstHilite{18, 1176};
  static constexpr Get<HighlightAttr> nextHilite{19, 1177};
  static constexpr Both<HighlightAttr> blinkHilite{1448};
  static constexpr Both<GraphicAttr> backgroundGraphic{1057};

  static constexpr Set<PositionAttr> placeAt{16};  // 0 takes it out
  static constexpr Set<PositionAttr> extendTo{17};
  static constexpr Get<Filled<PositionAttr>> firstPosition{16};
  static constexpr Get<Filled<PositionAttr>> lastPosition{17};
  static constexpr Get<bool> isPlaced{1902};
  static constexpr Get<FrameAttr> frame{129};
  static constexpr Get<BoxMode> mode{1154};
  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleUnpainted{1842};
  static constexpr Both<int> priority{60};  // −1000 to 1000

  static constexpr Both<MarkType> markType{11, 1182};
  static constexpr Both<BandMarking> bandMarking{1903};
  static constexpr Both<MarkType, Chars> activeField{7, 1192};  // marks this field alone
  static constexpr Both<MarkType, Chars> fieldMarkType{1447};
  static constexpr Set<bool, Chars> editField{1811};
  static constexpr Set<Pointer> editValue{1560};

  static constexpr Both<int, Chars> fieldColor{30};  // 0 takes it away
  static constexpr Get<int, Chars> firstFieldColor{31};
  static constexpr Get<int, Chars> nextFieldColor{32};
  static constexpr Get<Filled<RectAttr>, Chars> fieldRect{43};

  static constexpr Set<ContainerAttr> attachContainer{1063};
  static constexpr Set<ContainerAttr> detachContainer{1066};
  static constexpr Set<> detachContainers{1067};
  static constexpr Get<ContainerAttr> firstContainer{1064};
  static constexpr Get<ContainerAttr> nextContainer{1065};

  static constexpr Both<GroupState> groupState{1437};
  static constexpr Both<int> expandSymbolMode{1601};  // of its tree fields, 0 to 3
  static constexpr Both<bool> stored1702{1702};

  // Rank border boxes only.
  static constexpr Both<Chars> titleDateFormat{34};
  static constexpr Both<int> numbering{1191};
  static constexpr Both<int> rankBorderMode{1225};
};

}  // namespace vocabulary
