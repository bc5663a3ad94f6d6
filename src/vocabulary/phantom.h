#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/band.h"
#include "vocabulary/client.h"
#include "vocabulary/flags.h"
#include "vocabulary/identify.h"

// Phantoms: the outlines that follow the pointer during a drag.
namespace vocabulary {

enum class PhantomKind : int32_t {
  rubberRect = 2,
  rubberLine = 3,
  node = 101,
  linkSection = 104,  // the middle section of a link, with its annotation
  linkAnnotation = 105,
  frame = 129,
  curve = 153,
};

// What follows the pointer. Phantoms other than those of nodes only tell the directions apart.
enum class DragMode : uint8_t {
  horizontal = 1,  // a bar gets new dates
  vertical = 2,    // a bar gets a new row
  free = 3,
  end = 4,  // the right edge
  bottom = 5,
  endAndBottom = 6,
  start = 7,  // the left edge
  top = 8,
  // Free moves in whole steps of the time raster, counted at that edge.
  byEnd = 9,
  byStart = 10,
};

enum class PhantomPositioning : uint8_t { exact = 1, inCells = 2 };

// Is read as `hidden` or `visible`.
enum class PhantomVisibility : int32_t {
  hidden = 0,
  visible = 1,  // from the next draw on
  frozen = 2,   // what is drawn stays as it is
  thawed = 3,   // the same as visible
};

// Whether a phantom keeps its place on the device when a view scrolls.
enum class PhantomScrolling : uint8_t { automatic = 0, withChart = 1, staysOnDevice = 2 };

enum class LineDirection : int32_t { free = 1, horizontal = 1128, vertical = 1129 };

enum class PhantomLines : uint8_t { single = 1, doubled = 2 };

// Which date of a bar snaps to the borders of a calendar's intervals.
enum class IntervalSnapping : int32_t { none = 0, start = 1115, end = 1116 };

// When the duration of a dragged bar is taken from its layers.
enum class DurationSource : int32_t { once = 1268, atEachStart = 1279 };

// What has changed since a node phantom was last placed.
enum class PhantomChange : int32_t { none = 0, row = 1, dates = 2, subRow = 4 };
VOCABULARY_FLAGS(PhantomChange);

// `changes` is a PhantomChange. An answer other than 0 has the phantom placed once more.
using PhantomCallback = int32_t (*)(int32_t client, int32_t phantom, int32_t changes, void* data);

// What a phantom answers for a time that it does not know.
inline constexpr uint32_t kNoPhantomTime = 0xFFFFFFFF;

// While a phantom is shown, only the attributes marked "any time" can be set; the others answer
// Result::phantomIsShown.
struct PhantomAttr : Names<PhantomAttr, ObjectAttr> {
  static constexpr Get<PhantomKind> kind{1203};

  // Where the drag starts; also the current point. Any time.
  static constexpr Set<PositionAttr> startAt{1};
  static constexpr Get<Filled<PositionAttr>> startPosition{1};
  static constexpr Get<Filled<PositionAttr>> currentPosition{2};
  // Where it is now. The corners of a node phantom's have its start and its end as their times. The
  // second leaves the dates as they were last worked out.
  static constexpr Get<Filled<RectAttr>> boundingRect{112};
  static constexpr Get<Filled<RectAttr>> queriedRect{1857};

  static constexpr Both<DragMode> mode{18};  // any time
  static constexpr Both<PhantomPositioning> positioning{3};

  // Showing and hiding; all at any time. Once views are added, it is drawn in all of them.
  static constexpr Set<> erase{2};
  static constexpr Both<PhantomVisibility> visibility{25};
  static constexpr Set<ViewAttr> addView{1784};
  static constexpr Set<ViewAttr> removeView{1785};
  static constexpr Both<int> drawingOrder{60};  // lower ones first; beyond ±1000 is ignored

  static constexpr Both<int> lineColor{14};
  static constexpr Both<int> lineType{15};  // a LineType
  static constexpr Both<PhantomDrawing> drawing{1876};
  static constexpr Both<PhantomScrolling> scrolling{1909};

  // The dates of a node phantom, or kNoPhantomTime. The anchor is the dragged date as it was.
  static constexpr Get<uint32_t> anchorTime{1136};
  static constexpr Get<uint32_t> startTime{1869};
  static constexpr Get<uint32_t> startTimeWithoutDst{1870};
  static constexpr Get<uint32_t> endTime{1871};
  static constexpr Get<uint32_t> endTimeWithoutDst{1872};

  static constexpr Set<bool> stored1199{1199};
};

// Rubber rectangles and lines.
struct RubberAttr : Names<RubberAttr, PhantomAttr> {
  static constexpr Set<PositionAttr> moveTo{17};  // any time
  static constexpr Get<Filled<PositionAttr>> movingEnd{17};
};

struct RubberLineAttr : Names<RubberLineAttr, RubberAttr> {
  static constexpr Both<LineDirection> direction{19};
  // Where a horizontal or vertical line ends; 0: at the edge of the view. Any time.
  static constexpr Set<PositionAttr> setLineStart{20};
  static constexpr Get<Filled<PositionAttr>> lineStart{20};
  static constexpr Set<PositionAttr> setLineEnd{21};
  static constexpr Get<Filled<PositionAttr>> lineEnd{21};
  static constexpr Set<RectAttr> clipRect{22};  // its corners in pixels
};

struct CurvePhantomAttr : Names<CurvePhantomAttr, PhantomAttr> {
  static constexpr Both<CurveAttr> curve{7};
  static constexpr Both<int> point{6};  // its id; negative: the one at the start position
  static constexpr Both<bool> showsMarker{1118};
  static constexpr Both<bool> snapsToGrid{1706};
};

struct FramePhantomAttr : Names<FramePhantomAttr, PhantomAttr> {
  static constexpr Both<FrameAttr> frame{7};
};

// What is dropped into the cells of a net chart, or onto the tracks between them.
struct DropPhantomAttr : Names<DropPhantomAttr, PhantomAttr> {
  static constexpr Both<bool> snapsBetweenRows{1409};
  static constexpr Both<bool> snapsBetweenColumns{1410};
  static constexpr Get<bool> isBetweenRows{1411};
  static constexpr Get<bool> isBetweenColumns{1412};
  static constexpr Both<bool> stopsAtClusterBorders{1587};
  static constexpr Get<Placement> sideOfClusterBorder{1588};  // before or after
  static constexpr Both<PhantomLines> lines{1430};
};

struct LinkPhantomAttr : Names<LinkPhantomAttr, DropPhantomAttr> {
  static constexpr Both<LinkAttr> link{7};
  static constexpr Both<LinkRegion> region{1421};  // the part that is dragged
  static constexpr Both<bool> showsRoute{10};
  static constexpr Both<bool> orthogonalRoute{1428};
  static constexpr Both<bool> staysOnSection{1536};
  static constexpr Both<bool> showsBox{1538};
};

struct NodePhantomAttr : Names<NodePhantomAttr, DropPhantomAttr> {
  // A node, a box, a rectangle, an object container, or a collection of such.
  static constexpr Both<ObjectAttr> node{7};
  static constexpr Both<bool> showsEachOfList{16};  // else one outline around them all
  // The node or box that is drawn at the phantom's place, instead of an outline. Both at any time.
  static constexpr Both<ObjectAttr> subject{1884};
  static constexpr Both<bool> showsSubject{1934};
  static constexpr Both<LayerAttr> phantomLayer{1885};  // one that is being made
  static constexpr Both<PhantomAttr> master{1843};      // whose shift in time it follows

  // The layers that are dragged; without any, all.
  static constexpr Both<LayerAttr> onlyLayer{135};
  static constexpr Set<LayerAttr> addLayer{31};
  static constexpr Set<LayerAttr> removeLayer{32};
  static constexpr Set<> clearLayers{50};
  static constexpr Get<LayerAttr> firstLayer{33};
  static constexpr Get<LayerAttr> nextLayer{34};

  // Links.
  static constexpr Both<bool> showsLinks{10};
  static constexpr Both<StructureAttr> showsLinksOf{10};
  static constexpr Both<bool> linksAtPorts{1880};  // else from centre to centre

  // How dates are found.
  static constexpr Set<CalendarAttr> calendar{139};  // in place of the bar's own; any time
  static constexpr Both<int> timeUnitCount{23};      // the step, in the time units of the bar
  static constexpr Set<CalendarAttr> intervalCalendar{1113};
  static constexpr Set<IntervalSnapping> intervalSnapping{1114};
  static constexpr Both<bool> snapsToNotches{1907};  // any time
  static constexpr Both<int> notchDistance{1908};    // pixels
  static constexpr Set<DurationSource> durationSource{1267};
  static constexpr Both<bool> durationAsDrawn{1605};  // else from the dates of the layers
  static constexpr Both<bool> keepsGrab{1889};        // a new start leaves the pointer's offsets
  static constexpr Set<PositionAttr> timeBandAt{1888};
  static constexpr Both<bool> leavesOutSymbols{24081};

  // Limits: a rectangle that it stays in, one that it is drawn in, and the limits of its layers.
  static constexpr Set<RectAttr> setLimitRect{1314};
  static constexpr Get<Filled<RectAttr>> limitRect{1314};
  static constexpr Set<RectAttr> clipRect{22};      // its corners in pixels
  static constexpr Get<uint32_t> lowerLimit{1839};  // or kNoPhantomTime
  static constexpr Get<uint32_t> upperLimit{1840};

  // Bar charts: a PhantomCallback, called when a draw finds other dates or another row.
  static constexpr Both<Pointer> changeCallback{1882};
  static constexpr Both<Pointer> changeCallbackData{1883};

  // Where it would land.
  static constexpr Get<Filled<RectAttr>> layerArea{1886};  // the layers of the subject
  static constexpr Get<Filled<PositionAttr>> dropPosition{1879};
  // Before or after the sub-row under the pointer, or 0 where the bar would overlap no other. Only
  // the second counts the dragged bar itself.
  static constexpr Get<Placement> insertPosition{1828};
  static constexpr Get<Placement> insertPositionOfCopy{1829};

  // Net charts.
  static constexpr Both<bool> dropsOnLinksOnly{1413};
  static constexpr Get<bool> isOnLink{1414};
  static constexpr Both<bool> showsDropArrow{1419};
};

}  // namespace vocabulary
