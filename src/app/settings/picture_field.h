#pragma once

#include <compare>

#include "app/base/texts/text.h"

namespace app {

// A data field whose texts name pictures. Records are filled by its place and its relationship:
// with others it gets other texts.
struct PictureField {
  int entry;
  int column;
  Text relationship;
  auto operator<=>(const PictureField&) const = default;
};

}  // namespace app
