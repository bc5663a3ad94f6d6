#pragma once

#include <functional>

#include "engine/core/geometry.h"
#include "vocabulary/band.h"

// Where something lands in a chart whose nodes lie in cells.
namespace engine {

class YcBand;
class YcChart;
class YcGraphObject;

struct DropRules {
  const KlObject* dragged = nullptr;  // a node or a link: its own cell counts as empty
  PerAxis<bool> trackSnapEnabled;     // between two rows, and between two columns
  bool stopsAtClusterBorders = false;
  bool findsLinks = false;  // that lead into the cell, to be dropped on
  // Where both tracks are possible, the one of the last drop wins, else that between the rows.
  PerAxis<bool> wasOnTrack;
  // What occupies a band where another one crosses it; by default the object in that cell.
  std::function<YcGraphObject*(YcBand& band, YcBand& cross)> occupantOf = {};
};

struct DropTarget {
  PointWd point;
  PerAxis<bool> onTrack = {};
  Placement sideOfClusterBorder = Placement::after;
  bool isOnLink = false;
};

// The middle of the cell under the pointer. Where that cell and the one on the pointer's side of it
// are both occupied, the track between them: a drop there makes a new row or column.
DropTarget computeDropPosition(const YcChart& chart, PointWd pointer, const DropRules& rules);
// The same, but no further out than a drop at the corners of the limit.
DropTarget computeDropPosition(const YcChart& chart, PointWd pointer, const DropRules& rules,
                               const RectWd& limit);

}  // namespace engine
