#pragma once

#include "api/objects/places/places.h"

namespace api {

// The attributes of bands, by the band of a position that they mean. The call's context is the
// column of that position, where there is one.
extern const Attributes kRowAttributes;
extern const Attributes kColumnAttributes;
extern const Attributes kAddressedBandAttributes;

// What a get answers where it needs a time band as the column, and for an unknown attribute.
constexpr int kColumnWithoutTimes = Result::noFormat;

}  // namespace api
