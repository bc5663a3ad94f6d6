#pragma once

#include <string_view>

#include "canvas/geometry.h"
#include "canvas/text_options.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/text/text_layout.h"

namespace canvas {

class KlTGISystem;

// A text as it stands in a rectangle or at a point: broken into lines, aligned, perhaps turned. One
// object can arrange text after text and keeps its memory.
class ArrangedText {
 public:
  explicit ArrangedText(const KlTGISystem& system) : system_(system) {}

  // In a rectangle. The padding beside the text grows with the zoom. When the text is only measured
  // (textNotDrawn), a rectangle without width or height has no limit in that direction. On mirrored
  // graphics a text begins at the other end, where that will come to lie.
  void arrange(std::u16string_view text, const platform::Font& font, double zoom,
               const RectDv& rect, const TextOptions& options, bool mirrored = false);
  // From its top left corner on, turned around it by an angle in degrees.
  void arrangeAt(std::u16string_view text, const platform::Font& font, PointDv corner, int angle);

  // Whether all of the text fits into the rectangle's width and the allowed number of lines.
  bool fits(std::u16string_view text, const platform::Font& font, double zoom, const RectDv& rect,
            const TextOptions& options);

  int lineCount() const { return layout_.lineCount(); }
  RectDv usedRect() const;  // with the padding
  void draw(platform::Graphics& graphics, platform::Argb color) const;

 private:
  struct Padding {  // at both ends of the lines
    int before = 0;
    int after = 0;
  };
  Padding paddingOf(const platform::Font& font, double zoom, const TextOptions& options) const;

  const KlTGISystem& system_;
  platform::TextLayout layout_;
  platform::Matrix frame_;  // from the text's own frame, where lines are level, to the device
  platform::RectF box_;     // the room for the text on the device
  Padding padding_;
  bool clipped_ = false;
  bool mirrored_ = false;
};

}  // namespace canvas
