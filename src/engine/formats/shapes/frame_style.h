#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/geometry.h"
#include "vocabulary/format.h"
#include "vocabulary/highlight.h"

namespace engine {

// How the frame of a format is drawn, whatever its shape.
struct FrameStyle {
  static constexpr int16_t defaultPileOffset = 120;

  int16_t lineThickness = 0;
  int32_t doubleFrame = 0;  // not 0: a second outline around the first
  bool innerFrame = true;   // lines between the fields and the ends of the shape
  Effect3D effect3D = Effect3D::none;

  int32_t shadow = 0;                      // 1: to the lower right, unless there is a pile
  int16_t pileDepth = 0;                   // copies behind it, to the upper right
  int16_t pileOffset = defaultPileOffset;  // of the shadow, and of each copy
  ShadowForm shadowForm = ShadowForm::asFrame;
  int32_t shadowColor = Color::black;  // also fills the copies
  int32_t pileSeparationColor = Color::white;

  int32_t labelled = 0;  // 1: a small box with the title hangs at the lower left corner
  std::optional<std::u16string> title = {};

  bool hasRelief() const {
    return effect3D == Effect3D::raised || effect3D == Effect3D::raisedFrame;
  }
  // The room that the label box needs left of the frame and below it.
  SizeWd getLabelExtent() const;
  void labelFields(Fields fields);

  bool operator==(const FrameStyle&) const = default;
};

}  // namespace engine
