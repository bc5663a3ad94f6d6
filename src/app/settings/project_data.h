#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/settings/setting.h"
#include "vocabulary/time_unit.h"

namespace app {

class RyGlobalDataHolder;

// The section "ProjectData": from when to when a project runs, and in which steps. Dates are the
// seconds of the owner's client; in the configuration they have the owner's date format.
class RyProjectData : public SettingsRecord {
 public:
  explicit RyProjectData(RyGlobalDataHolder& owner);

  SettingsTable table() override;
  // A project without a start or an end runs for a year; one without both, from now on. Such an end
  // is another one tomorrow, and isn't written, only that it is automatic.
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  bool runsFromNow() const { return dates() == datesFromNow_; }
  void setRunsFromNow() { datesFromNow_ = dates(); }
  // As far as its fixed end lets it.
  DateSpan rangeFromNow() const;
  // In place of the clock.
  void setNow(std::chrono::local_seconds now) { now_ = now; }

  uint32_t getUnifiedProjectStart() const { return start_; }
  void setUnifiedProjectStart(uint32_t date) { change(start_, date); }
  uint32_t getUnifiedProjectEnd() const { return end_; }
  void setUnifiedProjectEnd(uint32_t date) { change(end_, date); }
  uint32_t getUnifiedVisibleProjectStart() const { return visibleStart_; }
  void setUnifiedVisibleProjectStart(uint32_t date) { change(visibleStart_, date); }
  uint32_t getUnifiedVisibleProjectEnd() const { return visibleEnd_; }
  void setUnifiedVisibleProjectEnd(uint32_t date) { change(visibleEnd_, date); }

  // Whether that end was filled in because none was configured.
  bool getAutoProjectStartFlag() const { return automaticStart_; }
  void setAutoProjectStartFlag(bool automatic) { change(automaticStart_, automatic); }
  bool getAutoProjectEndFlag() const { return automaticEnd_; }
  void setAutoProjectEndFlag(bool automatic) { change(automaticEnd_, automatic); }

  // Where a section of the time scale starts; 0 for an index outside of the list.
  uint32_t getStartSectionDate(int index) const;

  // In which durations are counted.
  TimeUnit getTimeUnit() const { return timeUnit_; }
  void setTimeUnit(TimeUnit unit) { change(timeUnit_, unit); }

  // By which dates move. A step has at least one unit.
  TimeUnit getTimeStepUnit() const { return stepUnit_; }
  void setTimeStepUnit(TimeUnit unit) { change(stepUnit_, unit); }
  int getNoOfTimeUnitsPerStep() const { return unitsPerStep_; }
  void setNoOfTimeUnitsPerStep(int count) { change(unitsPerStep_, count < 1 ? 1 : count); }
  int getTimeStepInSeconds() const { return getSecondsOfTimeUnits(stepUnit_, unitsPerStep_); }

  // Units other than days, hours and minutes count as seconds. Too many give the nearest limit.
  static int getSecondsOfTimeUnits(TimeUnit unit, int count);

 private:
  SettingValue asDate(uint32_t& date, const bool& isAutomatic);
  uint32_t toSeconds(TextView stored) const;
  TextView storedFormat() const;
  uint32_t addYears(uint32_t date, int years) const;
  uint32_t now() const;
  void completeRange();
  void readSectionStarts(const KlBAIniFile& ini);

  RyGlobalDataHolder& holder_;
  std::optional<std::chrono::local_seconds> now_;
  uint32_t start_ = 0;
  uint32_t end_ = 0;
  uint32_t visibleStart_ = 0;
  uint32_t visibleEnd_ = 0;
  using Dates = std::array<uint32_t, 4>;
  Dates dates() const { return {start_, end_, visibleStart_, visibleEnd_}; }
  Dates datesFromNow_{};  // none when all of them were read
  bool automaticStart_ = false;
  bool automaticEnd_ = false;
  std::vector<uint32_t> sectionStarts_;
  TimeUnit timeUnit_ = TimeUnit::day;
  TimeUnit stepUnit_ = TimeUnit::day;
  int unitsPerStep_ = 1;
};

}  // namespace app
