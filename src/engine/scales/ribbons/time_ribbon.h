#pragma once

#include <cstdint>

#include "calendar/calendar.h"
#include "engine/scales/date_text.h"
#include "engine/scales/ribbons/ribbon.h"
#include "engine/scales/ticks.h"

namespace foundation {
class KlTimeSection;
}

namespace engine {

class YcTimeBand;

// The place of a time ribbon within one section of its scale.
struct TimeStrip {
  const YcTimeBand& band;
  const KlTimeSection& section;
  TimeRange shown;       // what the scale shows of the section
  TimeRange drawn;       // the part of that which the view shows
  Seconds precedingEnd;  // the last shown second of the section before; 0 without one
  Span y;
  // What the scale tells: with days, no time of day, and with months, no day. Their ribbons have
  // these units then, and the ribbons that name the longer unit around them move on as well.
  enum class Detail { all, days, months } detail = Detail::all;

  int32_t xOf(Seconds time) const;  // or of the nearest time that the scale shows
  Seconds skipHiddenTime(Seconds time) const;
};

struct TimeRibbonSettings {
  Seconds referenceTime = 0;  // 0: none. Of month ribbons it starts the fiscal year
  bool alignsToReference = false;
  Numbering numbering = Numbering::none;
  bool restarts = false;    // labels its first unit, also when the section before has shown it
  bool hourPrefix = false;  // of minutes, at full hours
  int32_t timeOffset = 0;   // seconds
  DaylightSaving daylightSaving = DaylightSaving::byClient;
  Ref<YcDateFormat> dateFormat;          // without one the text format counts
  Ref<calendar::GsCalendar> calendar;    // of shift and calendar ribbons
  TimeUnit timeUnit = TimeUnit::day;     // of calendar ribbons
  Ref<YcDataContainer> annotationTimes;  // of annotation ribbons
};

// A line of a time scale: years down to seconds, the intervals of a calendar, or texts at given
// times. Drawing it costs what the view shows, however long the scale is.
class YcTimeRibbon : public YcRibbon, public TimeRibbonSettings {
  KL_CLASS(2132, 2132, YcRibbon::classId)

 public:
  YcTimeRibbon(RibbonKind kind, KlSystem* system);

  void setDateFormat(const KlString& text);  // an empty one removes it

  void draw(KlPainter& painter, const TimeStrip& strip);
  // Whether its labels are months or days with their years, days without their months, or times.
  bool namesMonthsOfYears() const;
  bool namesDaysOfYears() const;
  bool namesDaysOfMonths() const;
  bool namesTimesOfDays() const;
  // The text of a labelled tick, by the client's clock as it is set.
  KlString getMajorTickString(const Tick& tick) const;

  void copyTo(YcRibbon& target) const override;
  void fields(Fields& fields) override;

 private:
  class Drawing;
  class Labels;

  void construct();
  void earlyFields(Fields& fields);
  void earlyAnnotationFields(Fields& fields);

  // The first eight kinds are units of time.
  bool countsUnits() const { return kind >= RibbonKind::year && kind <= RibbonKind::second; }
  TimeUnit getUnit() const { return static_cast<TimeUnit>(kind); }
  KlString getPlainText(Seconds time) const;
  KlString getSample(int month, int year) const;
  bool namesYears() const;
  KlString getWidestText() const;
};

}  // namespace engine
