#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "platform/graphics/text/font_face.h"

namespace platform {

// Where the letters of a line stand, for a caret that goes between them. What is read from right to
// left begins at its right, and may lie in the middle of a text that is read the other way.
class CaretPlaces {
 public:
  // `usuallyRightToLeft` as in TextFormat.
  CaretPlaces(std::u16string_view line, const Font& font, bool usuallyRightToLeft);

  double width() const { return width_; }
  bool rightToLeft() const { return rightToLeft_; }  // how the line is read

  // In front of a letter; for the length of the line, behind the last one.
  double caretAt(std::size_t place) const;
  std::size_t placeAt(double x) const;  // the nearest

  struct Span {
    double from;
    double to;
  };
  // What a part of the line covers, from left to right.
  std::vector<Span> spansOf(std::size_t from, std::size_t to) const;

 private:
  struct Letter {  // one for each code unit
    Span span;
    bool rightToLeft;
  };

  std::vector<Letter> letters_;
  double width_ = 0;
  bool rightToLeft_ = false;
};

}  // namespace platform
