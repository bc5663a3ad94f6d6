#pragma once

#include "engine/feedback/nets/drop_target.h"
#include "engine/feedback/phantom.h"

namespace engine {

// A phantom that jumps from cell to cell and onto the tracks between them, when it is positioned in
// cells.
class DropPhantom : public YcPhantom {
 public:
  PerAxis<bool> trackSnapEnabled;
  bool stopsAtClusterBorders = false;
  PhantomLines lines = PhantomLines::single;

  const DropTarget& getDrop() const { return drop_; }  // as of the last draw

 protected:
  using YcPhantom::YcPhantom;

  bool doublesLines() const { return lines == PhantomLines::doubled; }
  DropRules dropRulesFor(const KlObject* dragged) const {
    return {.dragged = dragged,
            .trackSnapEnabled = trackSnapEnabled,
            .stopsAtClusterBorders = stopsAtClusterBorders,
            .wasOnTrack = drop_.onTrack};
  }

  DropTarget drop_;
};

}  // namespace engine
