#pragma once

#include "app/engine_names.h"

namespace app {

class RyBarChart;
class RyClient;
class RyFormatsHighlights;
class RyGlobalDataHolder;
class RyMapHandler;

// What an element needs on its way into the engine. The chart hands it out.
struct EngineContext {
  RyGlobalDataHolder& holder;
  RyClient& client;
  GfProject& project;
  GfChart& chart;
  RyFormatsHighlights& translator;
  RyMapHandler& maps;
  RyBarChart& model;
};

}  // namespace app
