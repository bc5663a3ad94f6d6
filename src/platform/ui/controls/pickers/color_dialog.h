#pragma once

#include "platform/ui/controls/dialog.h"

namespace controls {

// A translucent colour is opaque at the top, and lets a chequerboard through towards the bottom.
void drawSwatch(Graphics& graphics, const Rect& area, Argb color);

// Each from 0 to 1.
struct Hsv {
  double hue = 0;
  double saturation = 0;
  double value = 0;
};

// Mixes a colour by hue and shade, or from red, green and blue.
class ColorDialog final : public Dialog {
 public:
  enum class Transparency { none, offered };  // without it the result is opaque
  ColorDialog(Desktop& desktop, Argb color, Transparency transparency = Transparency::none);

  Argb getColor() const { return color_; }

 private:
  Layout content() override;
  Value<int> channel(int shift);

  Transparency transparency_;
  Argb color_;
  Hsv mix_;  // remembers the hue while the colour is grey
};

}  // namespace controls
