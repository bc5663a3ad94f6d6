#pragma once

#include <optional>
#include <string_view>

#include "engine/scales/ribbons/time_ribbon.h"

namespace engine {

// How the texts of a ribbon lie in one strip.
struct LabelLayout {
  int32_t gap = 0;        // between a tick and its text; on both sides of one in the middle
  int32_t textWidth = 0;  // of the widest text; 0 when that is not known
  TickTextAlignment alignment = {};
  bool shortensAll = false;
  bool labelsOnly = false;      // there are no ticks between two texts
  bool namesFirstTime = false;  // a text reads as the time at which it stands
  bool staysInSight = false;    // a text moves within what it names

  int32_t roomFor(int32_t width) const {
    return width + (alignment == TickTextAlignment::center ? 2 : 1) * gap;
  }
};

// Decides which units of a strip get a tick, which of these a text, and what it says. Where texts
// have no room, several units share one, or longer units take their place.
class YcTimeRibbon::Labels : public LabelLayout {
 public:
  Labels(YcTimeRibbon& ribbon, KlPainter& painter, const TimeStrip& strip, int32_t fontHeight);

  // Ticks that lie closer than the pixels become a solid strip. Nothing when even major ones do, or
  // when nothing has room.
  enum class Solid { none, minorTicks, majorTicks };
  std::optional<TickRule> planTicks();
  Solid getSolidTicks() const { return solid_; }
  KlString textOf(const Tick& tick) const;

 private:
  std::optional<TickRule> chooseTicks();
  void giveWayToLongerUnits(TickRule& rule);
  std::optional<TickRule> planMonths(TickRule rule);
  void spreadLongUnits(TickRule& rule);
  int32_t calcEmptyMajorTicks(const TickRule& rule) const;
  KlString getWidestNumber() const;
  bool lacksRoomInShortUnits() const;
  bool namesFirstDays(TimeUnit unit) const;
  Ref<YcDateFormat> formatOf(std::u16string_view fields) const;
  KlString getSample(int dayOfSeptember, int year) const;

  YcTimeRibbon& ribbon_;
  KlPainter& painter_;
  const TimeStrip& strip_;
  const double pixel_;        // its width in the world
  Ref<YcDateFormat> format_;  // in place of the ribbon's own, where a label stands for longer units
  Solid solid_ = Solid::none;
};

}  // namespace engine
