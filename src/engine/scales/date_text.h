#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "engine/core/geometry.h"
#include "foundation/time/date_format.h"

namespace engine {

class YcDataContainer;
class YcStoredDC;

// Where the words for dates stand in a table of date texts, which is a data container. Clients have
// one, and charts, ribbons and fields can have their own.
struct DateTextEntry {
  static constexpr int month(int month) { return month - 1; }
  static constexpr int weekday(int dayOfWeek) { return 11 + dayOfWeek; }  // Monday is 1
  static constexpr int quarter(int quarter) { return 18 + quarter; }
  static constexpr int week = 23;
  static constexpr int hour = 24;
  static constexpr int am = 25;
  static constexpr int pm = 26;
  // Ten numbers that split a duration into its parts, such as 60, 60 and 24.
  static constexpr int divisor(int part) { return 27 + part; }
  static constexpr int count = 37;
};

void fillDefaultDateTexts(YcStoredDC& table, Language language);

// A date format that takes its words from a table of date texts, and that can write how far a time
// lies from another one: "X" is the sign, "x" a minus only, "C0" to "C9" are the parts of the
// duration, with as many digits as follow the "C".
class YcDateFormat : public KlDateFormat {
  KL_CLASS(1616)

 public:
  explicit YcDateFormat(KlSystem* system) : KlDateFormat(system) {}
  // The owner is a chart, a project or a client, and is not held.
  YcDateFormat(KlSystem* system, std::u16string_view text, KlObject* owner,
               bool isParseFormat = false);
  void setOwner(KlObject* owner) { owner_ = owner; }

  // Without a table it takes that of the owner, of the owner's parent or of the client; without an
  // owner either it writes what the base writes. Durations count from `reference`. Time 0 gives an
  // empty text. Fiscal years give another time as `shownAs`, for all but durations.
  KlString timeToString(Seconds time, const YcDataContainer* table, Seconds reference = 0,
                        Seconds shownAs = 0) const;
  KlString formatTime(Seconds time) const override { return timeToString(time, nullptr); }
  using KlDateFormat::timeToString;
  bool names(DateField field) const;

 private:
  const YcDataContainer* ownersTable() const;
  KlString wordOf(DateField field, const LocalTime& time, const YcDataContainer& table) const;
  bool needsFourthLetter(int month, const YcDataContainer& table) const;
  Seconds distanceOf(Seconds time, Seconds reference) const;
  KlString durationOf(const DateToken& token, Seconds time, Seconds reference,
                      const YcDataContainer& table) const;

  KlObject* owner_ = nullptr;

  // Worked out once for the names of a table.
  struct AlikeMonths {
    std::uint64_t table = 0;
    std::uint32_t written = 0;
    std::array<bool, 12> needLetter{};
  };
  mutable AlikeMonths alikeMonths_;
};

}  // namespace engine
