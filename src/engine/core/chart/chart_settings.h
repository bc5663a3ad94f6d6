#pragma once

#include <array>
#include <cstdint>

#include "engine/core/geometry.h"
#include "vocabulary/band.h"
#include "vocabulary/bars.h"
#include "vocabulary/chart_kinds.h"
#include "vocabulary/curve.h"
#include "vocabulary/drawing.h"

namespace engine {

// Where the symbols at one end of the links are drawn, as files keep it.
enum class SymbolPlaces : uint8_t { unset = 0, atPort = 1, atSections = 2, inMiddle = 4 };
VOCABULARY_FLAGS(SymbolPlaces);

// What a chart generated from another one takes over.
enum class SubChartCopy : uint8_t { none = 0, formats = 1, hilites = 2, chartAttributes = 4 };
VOCABULARY_FLAGS(SubChartCopy);

// In what links must agree to be tied into one bundle. Their ports always must.
enum class BundleCriteria : uint8_t { formats = 1, hilites = 2, data = 4, symbols = 16, all = 31 };
VOCABULARY_FLAGS(BundleCriteria);

// An entry of one of an object's data containers.
struct DataFieldNumber {
  int16_t container = -1;
  int16_t entry = -1;  // below 0: none
};

// How the links of a chart look. The three lengths and the corners are asked through YcChart, which
// knows their defaults.
struct LinkSettings {
  static constexpr int32_t byDefault = -1;

  LinkCorners corners = LinkCorners::byDefault;
  int32_t cornerRadius = byDefault;
  int32_t trackWidth = byDefault;
  int32_t portSymbolSize = byDefault;
  int16_t priority = 1;  // of drawing; except in bar charts, 1 stands for 0

  SymbolPlaces startSymbols = SymbolPlaces::atPort;
  SymbolPlaces endSymbols = SymbolPlaces::atPort;
  SymbolPlaces plainEndSymbols = SymbolPlaces::unset;  // overrides it for links of value 0
  LinkLayer startLayer = LinkLayer::top;               // of bars, for links that name none
  LinkLayer endLayer = LinkLayer::top;
  SymbolPlaces endSymbolsFor(int32_t linkValue) const {
    return linkValue == 0 && plainEndSymbols != SymbolPlaces::unset ? plainEndSymbols : endSymbols;
  }
  bool marksPorts = false;  // of marked links
  bool showsSuppressed = false;

  bool hasLinkBands = false;  // centre bands between the rank bands
  uint8_t bandOption = 0;     // not 0: links get bands that go with them
  bool atBandEdges = false;   // their pieces start at the edges of bands, not at the centres
  bool straightTracks = false;
  int32_t maxTrackWidth = 2000;  // of the bands of straight tracks
  int32_t slantAngle = 80;       // of straight tracks, in degrees
  int32_t bundlingThreshold = 4;
  BundleCriteria bundleCriteria = BundleCriteria::all;
};

// The plain values of a chart. Setting one here has no other effect; the chart's attributes also
// repaint and lay out what depends on it.
struct ChartSettings {
  LinkSettings links;

  // The line around the whole chart. Its colour is also that of the frame that a numeric scale has
  // on paper.
  bool frameShown = false;
  int32_t frameColor = Color::black;
  int16_t frameLineWidth = 1;

  // Of bands that positions and net charts add; 0 stands for 1000.
  PerAxis<int32_t> newBandSize{1000, 1000};
  // The separator kinds of bands that have none of their own.
  PerAxis<SeparatorKind> defaultSeparator{SeparatorKind::none, SeparatorKind::none};
  bool framesCollapsedNodes = true;
  bool checksCells = false;  // a caller cannot place a node where another object lies

  int32_t markingWidth = 2;   // device units
  int32_t markingColor = -1;  // asked through YcChart::getMarkColorIndex
  bool marksInside = false;   // layers that allow it keep their colours when they are marked
  bool printsMarkings = false;

  // ZMF files: two colours for their head, and the texts that go with each object.
  std::array<int16_t, 2> zmfColors{};
  std::array<DataFieldNumber, 2> zmfTexts{};

  CurveStacking curveStacking = CurveStacking::interpolated;
  bool identifiesCurveAreas = false;  // not only their lines
  bool curvesInBandOrder = false;     // else they lie over all other objects of their bands
  SubChartCopy subChartCopy = SubChartCopy::formats | SubChartCopy::hilites;
  RectWd backgroundRect{-1, -1, -1, -1};  // of the background graphic; below 0: the whole chart

  // Only callers and files know these. They bear the numbers of their attributes.
  struct Stored {
    int32_t value13 = 0;
    int32_t value1415 = 1;
    bool switch1603 = false;
    bool switch1715 = false;
    bool switch1716 = false;
    bool switch1822 = false;
  } stored;
};

}  // namespace engine
