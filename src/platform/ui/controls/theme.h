#pragma once

#include "platform/graphics/graphics.h"
#include "platform/ui/controls/input.h"

namespace controls {

using platform::Align;
using platform::Graphics;

// The look of all controls: flat, in few colours, and with measures that follow the font.
struct Theme {
  static constexpr Argb kGround = 0xFFFFFFFF;
  static constexpr Argb kInk = 0xFF1F2933;
  static constexpr Argb kSoftInk = 0xFF66727F;
  static constexpr Argb kDisabledInk = 0xFFA3ADB8;
  static constexpr Argb kLines = 0xFFDDE3E9;
  static constexpr Argb kFieldLines = 0xFFB9C1CE;
  static constexpr Argb kPanel = 0xFFF3F6F9;
  static constexpr Argb kAccent = 0xFF3E7CB1;
  static constexpr Argb kSelection = 0xFFD6E6F5;
  static constexpr Argb kRefusal = 0xFFB42318;
  static constexpr double kUsualFontSize = 13;

  explicit Theme(TextView family = u"Arial", double fontSize = kUsualFontSize);

  platform::Font font;
  platform::Font bold;
  platform::Font italic;
  platform::Font boldItalic;
  const platform::Font& styled(bool isBold, bool isItalic) const {
    return isItalic ? (isBold ? boldItalic : italic) : (isBold ? bold : font);
  }

  // A length that is meant for the usual font, at this one.
  int scaled(int pixels) const;
  int fieldHeight() const { return scaled(28); }
  int rowHeight() const { return scaled(24); }  // of lists and grids
  int iconSize() const { return scaled(16); }
  int gap() const { return scaled(8); }
  int margin() const { return scaled(16); }

  // A box with round corners and a line of one pixel inside its edge. 0 is no colour.
  void drawBox(Graphics& graphics, const Rect& box, Argb fill, Argb line) const;
  void drawFocusRing(Graphics& graphics, const Rect& box) const;
  // The ground of an edit, a list or their like.
  void drawField(Graphics& graphics, const Rect& box, bool enabled, bool focused) const;
};

struct TextStyle {
  platform::Font font;
  Argb color = Theme::kInk;
  Align align = Align::near;
  bool rightToLeft = false;
  bool keepsEnd = false;  // too long a text is shortened in the middle, as a path is
};

// With its blanks, and a line for each "\n". A width makes it wrap there.
Size measureText(TextView text, const platform::Font& font, int widest = 0);
// The room for a line that may have been written by anybody: no window grows out of sight for it.
int roomForText(TextView text, const platform::Font& font);
// The same for a text that wraps: what is too much is left out in its middle.
Text shortened(TextView text);
// In the middle of the box's height. What is too long ends in "...".
void drawText(Graphics& graphics, TextView text, const Rect& box, const TextStyle& style);
// What it shows of a text in a box of that width.
Text abbreviateToWidth(TextView text, int width, const TextStyle& style);
void fill(Graphics& graphics, const Rect& area, Argb color);
Rect inset(const Rect& rect, int x, int y);
platform::RectF toRectF(const Rect& rect);

// With zeros in front where it has fewer digits than that.
Text digitsOf(int number, int leastDigits = 1);

// In a caption "&" marks the letter that works with Alt, and "&&" is an ampersand.
Text plainCaption(TextView caption);
Key mnemonicOf(TextView caption);
// As `drawText`, with that letter underlined.
void drawCaption(Graphics& graphics, TextView caption, const Rect& box, const TextStyle& style);

}  // namespace controls
