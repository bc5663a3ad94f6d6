#pragma once

#include <cstdint>

namespace vocabulary {

// How ycIdentifyLayer goes through the layers under a point, from the top.
enum class LayerSearch : int32_t {
  next = 1,
  first = 3,
  firstWithLabels = 1371,
  nextWithLabels = 1372,
};

// Which of the two points of a curve around an x ycIdentifyCurvePoint answers.
enum class CurvePointSearch : int32_t { after = 1, before = 1049, nearest = 1124 };

// The parts of a link in a net chart, from its start to its end.
enum class LinkRegion : int32_t {
  atStartPort = 1422,
  beforeOwnSection = 1423,
  annotation = 1424,
  ownSection = 1425,  // the one that it shares with no other link
  atEndPort = 1426,
  behindOwnSection = 1427,
};

// The event texts of ycProcessClick.
struct ClickEvent {
  static constexpr const char16_t* toggle = u"T";  // the result is a ClickEffect
  static constexpr const char16_t* sash = u"S";    // the result is 0, or kFirstSash + its index
};
inline constexpr int32_t kFirstSash = 1920;

}  // namespace vocabulary
