#pragma once

#include <cstdint>

#include "api/yc_api.h"
#include "vocabulary/pane.h"
#include "vocabulary/scrolling.h"

// Panes: chart views side by side in a parent view, each with its limits and its scroll bars, that
// can scroll together. Results are those of yc_api.h; a handle that names no pane is
// `invalidHandle`. A pane ends with `paneDestroy`, or with its client. Once its chart has gone
// it can only be destroyed; all else answers `noSystem`.

struct PaneScrollInfo {
  uint32_t size = sizeof(PaneScrollInfo);
  uint32_t mask = 15;  // all that follows is valid
  int32_t minimum = 0;
  int32_t maximum = 0;
  int32_t page = 0;
  int32_t position = 0;
  int32_t trackPosition = 0;
};

// Callers draw a scroll bar from this. It stays where it is until the bar is removed.
struct PaneScrollBar {
  PaneScrollInfo* info = nullptr;
  int32_t left = 0;  // pixels of the parent view
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;
};

// An answer other than 0 before a scroll cancels it, and is its result.
using PaneScrollCodeCallback = int32_t (*)(YcHandle pane, int32_t data, vocabulary::ScrollPhase,
                                           vocabulary::ScrollAxis, vocabulary::ScrollCode);
template <class Data>
using PaneScrollCallback = int32_t (*)(YcHandle pane, Data data, vocabulary::ScrollPhase,
                                       vocabulary::ScrollAxis, vocabulary::PaneScroll,
                                       int32_t oldStart, int32_t newStart);

int paneCreate(YcClientId, YcHandle chart, YcHandle parentView, int32_t unused, YcHandle* pane);
int paneDestroy(YcClientId, YcHandle pane);

int paneSetAttr(YcClientId, YcHandle pane, int32_t attribute, int32_t value, YcText text = nullptr);
int paneGetAttr(YcClientId, YcHandle pane, int32_t attribute, int32_t* value, int32_t size = 0,
                char16_t* buffer = nullptr);
int paneSetPtrAttr(YcClientId, YcHandle pane, int32_t attribute, int64_t pointer);
int paneGetPtrAttr(YcClientId, YcHandle pane, int32_t attribute, int64_t* pointer);

// `option` is a PaneScroll.
int paneScrollByOption(YcClientId, YcHandle pane, int32_t option, int32_t value);
// Adds (1) or removes (0) the bars of a HorizontalBarSide and a VerticalBarSide.
int paneSetScrollBars(YcClientId, YcHandle pane, int32_t horizontalSide, int32_t verticalSide,
                      int32_t on);
// Places the pane in its parent view, and recalculates it.
int paneSetRect(YcClientId, YcHandle pane, int32_t x, int32_t y, int32_t width, int32_t height);
int paneGetRect(YcClientId, YcHandle pane, int32_t* x, int32_t* y, int32_t* width, int32_t* height);
