#pragma once

#include "engine/formats/highlight.h"

namespace engine {

// The highlights that a chart uses itself. All but the first may be missing.
struct ChartHilites {
  HiliteSlot area;  // of areas that have none of their own

  HiliteSlot marking;       // of marked objects and the frames and handles of marked bands
  HiliteSlot tableMarking;  // of marked table cells
  HiliteSlot linkMarking;   // overlays marked links
  HiliteSlot bandMarking;   // fills the bands that are marked together with their objects

  HiliteSlot band;          // of bands that have none of their own
  HiliteSlot alternateRow;  // the same for every second row

  // The lines at the ends of bands after which a page must end, and may end.
  HiliteSlot pageBreak;
  HiliteSlot optionalPageBreak;
};

}  // namespace engine
