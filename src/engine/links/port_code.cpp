/*
 * Converts port codes between their packed form, a decimal form and those of old files, and
 * matches ports against a code with a tolerance. Digits that make no valid code give nothing, or
 * are taken as packed when they come from old files.
 */
#include "engine/links/port_code.h"

#include <algorithm>
#include <cstdlib>

namespace engine {
namespace {

constexpr int32_t kToleranceUnit = 10000;
constexpr Side kClockwise[] = {Side::top, Side::right, Side::bottom, Side::left};

std::optional<PortCode> codeOfDigits(int side, int offset, int tolerance) {
  if (side < 1 || side > 4 || std::abs(offset) > PortCode::maxOffset) return {};
  return PortCode(kClockwise[side - 1], offset, tolerance);
}

}  // namespace

// -20031 reads as tolerance 2, offset -3 and side 1, the top: the sign belongs to the offset
// alone. 1280011 is refused, as 128 exceeds INT8_MAX.
std::optional<PortCode> PortCode::fromDecimal(int32_t decimal) {
  const int tolerance = std::abs(decimal / kToleranceUnit);
  if (tolerance > INT8_MAX) return {};
  return codeOfDigits(std::abs(decimal % 10), decimal % kToleranceUnit / 10, tolerance);
}

int32_t PortCode::decimal() const {
  const int32_t rest = tolerance() * kToleranceUnit + int(outward());
  return offset() * 10 + (offset() < 0 ? -rest : rest);
}

// The writers of such files kept only the low byte of an offset.
PortCode PortCode::fromOldLinkCode(int32_t stored) {
  // The cast restores the sign: 2531 holds 253, which becomes offset -3.
  return codeOfDigits(std::abs(stored % 10), int8_t(stored % kToleranceUnit / 10),
                      std::abs(stored / kToleranceUnit))
      .value_or(fromPacked(stored));
}

PortCode PortCode::fromOldPortCode(int16_t stored) {
  return codeOfDigits(stored % 10, int8_t(stored / 10), 0).value_or(fromPacked(uint16_t(stored)));
}

// Only this code's tolerance counts: offset 5 with tolerance 2 accepts 3 to 7 on the same side.
bool PortCode::accepts(PortCode port) const {
  return port == *this || (tolerance() != 0 && port.side() == side() &&
                           std::abs(port.offset() - offset()) <= tolerance());
}

std::pair<PortCode, PortCode> PortCode::range() const {
  if (tolerance() == 0) return {*this, *this};
  return {PortCode(side(), std::max(offset() - tolerance(), -maxOffset)),
          PortCode(side(), std::min(offset() + tolerance(), maxOffset))};
}

}  // namespace engine
