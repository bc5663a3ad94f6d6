#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"
#include "vocabulary/routing.h"
#include "vocabulary/time_unit.h"

namespace vocabulary {

enum class LinkKind : int32_t {
  standard = 1,
  legend = 100,  // drawn on request only
  inTree = 118,  // in old files: a standard link of the project's tree
  inNet = 119,   // a standard link of the project's net
};

enum class LinkSense : int32_t { forward = 1, reversed = 2 };

// What a link has in all charts. Link 0 is the template of new links.
struct LinkAttr : Names<LinkAttr, ObjectAttr> {
  static constexpr Get<LinkKind> kind{1080};
  static constexpr Both<NodeAttr> successor{1};
  static constexpr Both<NodeAttr> predecessor{2};
  static constexpr Set<NodeAttr> outerEnd{
      1300};  // of a bundle link: the one that is no bundle node
  static constexpr Both<DataContainerAttr> dataContainer{1788, 3};
  static constexpr Set<int> dataContainerIndex{1429};  // which of them that one means
  static constexpr Both<TimeUnit> timeUnit{41};
  static constexpr Both<CalendarAttr> calendar{139};
  static constexpr Both<int> relationType{1866};  // kept for the caller

  // For the layout of nets. The link with the highest level comes from the main predecessor.
  static constexpr Both<int> level{14};
  static constexpr Both<int> layoutCode{15};  // 1 to 6
  static constexpr Both<LinkSense> sense{16};
};

// What a link has in one chart. The text of a call names a field where one is meant.
struct ChartLinkAttr : Names<ChartLinkAttr, LinkAttr> {
  static constexpr Get<bool> isInChart{17};
  static constexpr Set<> removeFromChart{1540};
  static constexpr Both<bool> visible{25};
  static constexpr Set<bool> visibleWithoutRepaint{1842};
  static constexpr Both<bool> suppressed{42};

  static constexpr Both<RoutingKind> routingKind{21};
  static constexpr Both<LinkTypeAttr> linkType{13};
  // 10 × the offset in percent, with the side (clockwise from the top, 1 to 4) as the last digit.
  static constexpr Both<int> startPort{7};
  static constexpr Both<int> endPort{8};
  static constexpr Both<bool> startPortFixed{12};  // else the link type may choose
  static constexpr Both<bool> endPortFixed{11};
  static constexpr Both<int> startSymbol{9};
  static constexpr Both<int> endSymbol{10};
  static constexpr Both<LayerAttr> startLayer{50};
  static constexpr Both<LayerAttr> endLayer{51};
  static constexpr Both<PathPoints> pathPoints{31};  // of ycGetLinkCoord

  static constexpr Both<FormatAttr> format{4};
  static constexpr Set<HighlightAttr> addHilite{1174};
  static constexpr Set<HighlightAttr> removeHilite{1175};
  static constexpr Get<HighlightAttr> firstHilite{1176, 18};
  static constexpr Get<HighlightAttr> nextHilite{1177, 19};

  static constexpr Both<MarkType> markType{1182, 5};
  static constexpr Set<MarkType> markBundle{1305};  // of a bundle link: all of its bundle
  // One field alone; reading it answers the name too.
  static constexpr Both<MarkType> markedField{1192};
  static constexpr Both<MarkType> fieldMarkType{1447};
  static constexpr Get<Filled<RectAttr>> fieldRect{43};

  // Net charts. The first two, and `routeAtOffsets`, mean the pair of numbers that a position
  // stores.
  static constexpr Both<PositionAttr> labelPoint{48};
  static constexpr Both<PositionAttr> annotationOffsets{49};  // 0: none; −1: as they are now
  static constexpr Set<PositionAttr> routeAtOffsets{1233};
  static constexpr Get<Filled<PositionAttr>> presentOffsets{1233};
  static constexpr Set<PositionAttr> routeThrough{1232};  // 0: takes its path away
  static constexpr Get<Filled<PositionAttr>> annotationCell{1232};
  static constexpr Get<int> stored6{6};                  // answers its input
  static constexpr Get<LinkAttr> firstBundleLink{1301};  // of those that stand for it
  static constexpr Get<LinkAttr> nextBundleLink{1302};
};

}  // namespace vocabulary
