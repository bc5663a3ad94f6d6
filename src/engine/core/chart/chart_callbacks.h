#pragma once

#include <cstdint>

#include "vocabulary/chart_kinds.h"

namespace engine {

// The functions that a client has given to its charts; any may be null. Objects are named by their
// handles.
struct ChartCallbacks {
  using Phase = vocabulary::DrawPhase;
  using Box = const int32_t*;  // left, top, right and bottom in device units; the last two outside

  // Before and after an object is drawn. An answer other than 0 before it means that the client has
  // drawn it. Of the three forms the fullest that is set is called.
  using Draw = int32_t (*)(int32_t client, int32_t chart, int32_t view, int64_t deviceContext,
                           int32_t object, int32_t context, Box box, Box clippedBox, Phase phase,
                           float lineWidth);
  using DrawScaled = int32_t (*)(int32_t client, int32_t chart, int32_t view, int64_t deviceContext,
                                 int32_t object, int32_t context, Box box, Box clippedBox, Box clip,
                                 double scaleX, double scaleY, Phase phase, float lineWidth);
  using DrawTransformed = int32_t (*)(int32_t client, int32_t chart, int32_t view,
                                      int64_t deviceContext, int32_t object, int32_t context,
                                      Box box, Box clippedBox, Box clip, double scaleX,
                                      double scaleY, const float* matrix, Phase phase,
                                      float lineWidth);
  Draw draw = nullptr;
  DrawScaled drawScaled = nullptr;
  DrawTransformed drawTransformed = nullptr;

  // Before each page, and with page 0 at both ends of an output. `queryCancel` comes first and
  // cancels with an answer other than 0.
  using QueryCancel = int32_t (*)(int32_t page, int32_t pages, int64_t data);
  using Progress = int32_t (*)(int32_t page, int32_t pages);
  QueryCancel queryCancel = nullptr;
  int64_t queryCancelData = 0;
  Progress progress = nullptr;

  using ExtentChanged = int32_t (*)(int32_t client, int32_t chart, vocabulary::ExtentChange which);
  ExtentChanged extentChanged = nullptr;

  // Writes the title of a rank, whose value is a number or a text, into a buffer of 256 units.
  using RankTitle = int32_t (*)(int32_t client, int32_t chart, int32_t box, int32_t number,
                                const char16_t* text, char16_t* title);
  RankTitle rankTitle = nullptr;
};

}  // namespace engine
