#pragma once

#include <cstdint>

// The enumerations for links.
namespace gantt {

// What is drawn where a link starts.
enum class YcLinkPredecessorPortSymbol : std::int32_t {
  ycLPSNone = 0,
  ycLPSArrow = 64,
  ycLPSDoubleArrow = 65,
  ycLPSFilledArrow = 72,
  ycLPSFilledDoubleArrow = 88,
  ycLPSSemiCircle = 96,
  ycLPSDoubleSemiCircle = 97,
  ycLPSFilledSemiCircle = 104,
  ycLPSFilledDoubleSemiCircle = 120,
  ycLPSBlankArrow = 160,
  ycLPSRhomb = 192,
  ycLPSFilledRhomb = 200,
};

// What is drawn where a link ends.
enum class YcLinkSuccessorPortSymbol : std::int32_t {
  ycLSSNone = 0,
  ycLSSArrow = 32,
  ycLSSDoubleArrow = 33,
  ycLSSFilledArrow = 40,
  ycLSSFilledDoubleArrow = 56,
  ycLSSBlankArrow = 128,
  ycLSSRhomb = 192,
  ycLSSFilledRhomb = 200,
};

// The way that a link takes. Distinguishable links each have a track of their own.
enum class YcLinkRoutingType : std::int32_t {
  ycLRTOrthogonal = 1,
  ycLRTOrthogonalDistinguishable = 2,
  ycLRTStraightLined = 4,
};

}  // namespace gantt
