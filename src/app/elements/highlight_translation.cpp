// The way of a highlight into the engine.

#include "app/elements/engine_settings.h"
#include "app/elements/highlight.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

using Look = RyHighlight;
using LookSetting = Setting<HighlightAttr>;

// clang-format off
constexpr LookSetting kColorsAndPatterns[] = {
    {.slot = Look::kBackgroundColor, .attribute = HighlightAttr::fillColor,
     .as = Conversion::color, .mapped = true},
    {.slot = Look::kLineColor, .attribute = HighlightAttr::lineColor,
     .as = Conversion::color, .when = isNotZero, .mapped = true},
    {.slot = Look::kSeparationLineColor, .attribute = HighlightAttr::separatorColor,
     .as = Conversion::color, .when = isNotZero},
    {.slot = Look::kStrikeThrough, .attribute = HighlightAttr::strikePattern,
     .as = Conversion::symbolicName},
    {.slot = Look::kStrikeThroughColor, .attribute = HighlightAttr::strikeColor,
     .as = Conversion::color, .when = isNotZero},
    {.slot = Look::kFillPattern, .attribute = HighlightAttr::fillPattern,
     .as = Conversion::symbolicName, .when = isNotZero, .mapped = true},
    {.slot = Look::kPatternBackground, .attribute = HighlightAttr::patternBackgroundColor,
     .as = Conversion::color, .mapped = true},
};

// Differs from kLegacyLines only in the row of the line type, which is passed on here without
// renumbering. A thickness of 0 or less is not set in either table.
constexpr LookSetting kLinesAsGiven[] = {
    {.slot = Look::kLineType, .attribute = HighlightAttr::lineType, .as = Conversion::symbolicName},
    {.slot = Look::kLineThickness, .attribute = HighlightAttr::lineThickness, .when = isPositive},
};
// clang-format on

int numberedLineType(int type) {
  // Gives the four basic types their places in the engine's numbered series. The first three
  // follow each other, but dashDot is at firstNumbered + 14, so the place cannot be had by adding
  // an offset to the type.
  switch (type) {
    case LineType::solid:
      return LineType::firstNumbered;
    case LineType::dashed:
      return LineType::firstNumbered + 1;
    case LineType::dotted:
      return LineType::firstNumbered + 2;
    case LineType::dashDot:
      return LineType::firstNumbered + 14;
    default:
      // Types outside these four, such as those already numbered, pass through unchanged.
      return type;
  }
}

// clang-format off
constexpr LookSetting kLegacyLines[] = {
    {.slot = Look::kLineType, .attribute = HighlightAttr::lineType, .as = Conversion::symbolicName,
     .adjust = numberedLineType, .otherwise = LineType::solid},
    {.slot = Look::kLineThickness, .attribute = HighlightAttr::lineThickness, .when = isPositive},
};
// clang-format on

void applyLook(RyClient& client, auto& target, const RyHighlight& highlight, int change,
               LineValues lines) {
  // The target may be one engine highlight or a set of copies; the same tables serve both. Colours
  // and patterns do not depend on `lines`, so just one of the two line tables follows. Both calls
  // get the same change code, and a slot that stands in neither table alters nothing here.
  applySettings<HighlightAttr>(kColorsAndPatterns, highlight, change, client, target);
  applySettings<HighlightAttr>(lines == LineValues::legacy ? kLegacyLines : kLinesAsGiven,
                               highlight, change, client, target);
}

}  // namespace

void modifyGfHighlight(RyClient& client, GfHighlight& target, const RyHighlight& highlight,
                       int change, LineValues lines) {
  applyLook(client, target, highlight, change, lines);
}

void modifyGfHighlight(RyClient& client, EngineCopies<GfHighlight>& target,
                       const RyHighlight& highlight, int change, LineValues lines) {
  applyLook(client, target, highlight, change, lines);
}

// The caller owns the result. It is independent of the highlight's own engine object, which is
// neither used nor replaced.
std::unique_ptr<GfHighlight> makeGfHighlight(RyClient& client, GfChart& chart,
                                             const RyHighlight& highlight) {
  auto made = std::make_unique<GfHighlight>(chart);
  // No row of the tables sets the priority, so the call below does not touch this value.
  made->set(HighlightAttr::priority, 1);
  // Uses the default arguments: all slots, with line values as given.
  modifyGfHighlight(client, *made, highlight);
  return made;
}

}  // namespace app
