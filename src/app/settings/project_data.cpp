#include "app/settings/project_data.h"

#include <algorithm>
#include <limits>

#include "app/base/dates/date_time.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/settings_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"

namespace app {
namespace {

// Work time has no weeks or months.
TimeUnit timeUnitNamed(TextView key, TextView name, TimeUnit otherwise) {
  const auto unit = static_cast<TimeUnit>(
      RyDefineMapper::getValueIn(YCDefineContext::timeUnit, name).value_or(0));
  if (unit >= TimeUnit::day && unit <= TimeUnit::second) return unit;
  KlBAMessenger::showError(formatText(
      u"[ProjectData] %1=%2 can't be used: it is YC_DAY, YC_HOUR, YC_MINUTE or YC_SECOND.",
      {Text(key), Text(name)}));
  return otherwise;
}

Text nameOfTimeUnit(TimeUnit unit) {
  return Text(RyDefineMapper::getYCDefineString(YCDefineContext::timeUnit, unit));
}

}  // namespace

RyProjectData::RyProjectData(RyGlobalDataHolder& owner) : SettingsRecord(&owner), holder_(owner) {}

SettingsTable RyProjectData::table() {
  const SettingValue timeUnit(
      [this] { return nameOfTimeUnit(timeUnit_); },
      [this](TextView name) { timeUnit_ = timeUnitNamed(u"TimeUnit", name, TimeUnit::hour); });
  const SettingValue stepUnit(
      [this] { return nameOfTimeUnit(stepUnit_); },
      [this](TextView name) {
        stepUnit_ = name.empty() ? timeUnit_ : timeUnitNamed(u"TimeStepUnit", name, timeUnit_);
      });
  const SettingValue unitsPerStep(
      [this] { return toText(unitsPerStep_); },
      [this](TextView count) { setNoOfTimeUnitsPerStep(toInt(count)); });
  const auto date = [this](TextView key, uint32_t& member, const bool& isAutomatic) {
    return SettingKey(key, asDate(member, isAutomatic)).ifMissing(u"").omittedWhen(u"");
  };
  return {{u"ProjectData",
           {
               date(u"VisibleProjectStart", visibleStart_, automaticStart_),
               date(u"VisibleProjectEnd", visibleEnd_, automaticEnd_),
               date(u"ProjectStart", start_, automaticStart_),
               date(u"ProjectEnd", end_, automaticEnd_),
               SettingKey(u"AutoProjectStart", automaticStart_).ifMissing(u"NO"),
               SettingKey(u"AutoProjectEnd", automaticEnd_).ifMissing(u"NO"),
               SettingKey(u"TimeUnit", timeUnit).ifMissing(u"YC_DAY"),
               SettingKey(u"TimeStepUnit", stepUnit).ifMissing(u""),
               SettingKey(u"TimeUnitsPerStep", unitsPerStep).ifMissing(u"1"),
           }}};
}

SettingValue RyProjectData::asDate(uint32_t& date, const bool& isAutomatic) {
  return {[this, &date, &isAutomatic] {
            if (isAutomatic && runsFromNow()) return Text();
            return RyTool::rewriteDate(RyTool::dateULongToString(holder_.getGfClient(), date),
                                       kDefaultDateFormat, storedFormat());
          },
          [this, &date](TextView stored) { date = toSeconds(stored); }};
}

uint32_t RyProjectData::toSeconds(TextView stored) const {
  return RyTool::dateStringToULong(holder_.getGfClient(),
                                   RyTool::rewriteDate(stored, storedFormat(), kDefaultDateFormat));
}

TextView RyProjectData::storedFormat() const {
  return holder_.getSettingsData().getDateIniFileFormat();
}

void RyProjectData::readSettings(KlBAIniFile& ini, TextView) {
  SettingsRecord::readSettings(ini);
  completeRange();
  readSectionStarts(ini);
}

DateSpan RyProjectData::rangeFromNow() const {
  const uint32_t today = now();
  const DateSpan year{today, addYears(today, 1)};
  if (!automaticStart_) return {start_, year.end > start_ ? year.end : addYears(start_, 1)};
  if (!automaticEnd_) return {year.start < end_ ? year.start : addYears(end_, -1), end_};
  return year;
}

void RyProjectData::completeRange() {
  if (start_ == 0) start_ = visibleStart_;
  if (end_ == 0) end_ = visibleEnd_;
  const bool lacksStart = start_ == 0, lacksEnd = end_ == 0;
  // As asDate leaves them out.
  const bool isWithoutNow = lacksStart == automaticStart_ && lacksEnd == automaticEnd_;
  const bool isFromNow = (lacksStart && lacksEnd) || (lacksStart != lacksEnd && isWithoutNow);
  automaticStart_ |= lacksStart;
  automaticEnd_ |= lacksEnd;
  if (isFromNow) {
    const DateSpan range = rangeFromNow();
    if (lacksStart) start_ = range.start;
    if (lacksEnd) end_ = range.end;
  } else if (lacksStart) {
    start_ = addYears(end_, -1);
  } else if (lacksEnd) {
    end_ = addYears(start_, 1);
  }
  if (visibleStart_ == 0) visibleStart_ = start_;
  if (visibleEnd_ == 0) visibleEnd_ = end_;
  datesFromNow_ = isFromNow ? dates() : Dates();
}

uint32_t RyProjectData::now() const {
  KlBADateTime time;
  now_ ? time.setLocalTime(*now_) : time.setToNow();
  Text text;
  time.formatDateString(text, kDefaultDateFormat);
  return RyTool::dateStringToULong(holder_.getGfClient(), text);
}

uint32_t RyProjectData::addYears(uint32_t date, int years) const {
  Text text = RyTool::dateULongToString(holder_.getGfClient(), date);
  KlBADateTime time(text, kDefaultDateFormat);
  time.addYears(years);
  time.formatDateString(text, kDefaultDateFormat);
  return RyTool::dateStringToULong(holder_.getGfClient(), text);
}

void RyProjectData::readSectionStarts(const KlBAIniFile& ini) {
  sectionStarts_.clear();
  for (int number = 1;; ++number) {
    const uint32_t start = toSeconds(ini.readString(u"StartSection" + toText(number)));
    if (start == 0) break;
    sectionStarts_.push_back(start);
  }
  if (sectionStarts_.empty()) sectionStarts_.push_back(start_);
}

uint32_t RyProjectData::getStartSectionDate(int index) const {
  return index >= 0 && index < std::ssize(sectionStarts_) ? sectionStarts_[index] : 0;
}

int RyProjectData::getSecondsOfTimeUnits(TimeUnit unit, int count) {
  using Limits = std::numeric_limits<int>;
  const int64_t seconds = int64_t{count} * RyTool::secondsOf(unit);
  return static_cast<int>(std::clamp<int64_t>(seconds, Limits::min(), Limits::max()));
}

}  // namespace app
