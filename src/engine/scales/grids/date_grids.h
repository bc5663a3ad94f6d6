#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "calendar/calendar.h"
#include "engine/core/data/data_container.h"
#include "engine/scales/grids/grid.h"
#include "engine/scales/ticks.h"
#include "foundation/axis/time_section.h"

namespace engine {

class YcTimeBand;

// A grid along a time band. Drawing it costs what the view shows. As a snap target it gives the
// chart a notch for each of its lines or borders in the whole band.
class YcDateGrid : public YcGrid {
  KL_CLASS(2135, 2135, YcGrid::classId, YcGridAndLineBase::classId, YcGraphObject::classId)

 public:
  bool providesTimeMarks() const override { return true; }
  void collectTimeMarks(KlTimeNotchHandler& notches) override;

 protected:
  explicit YcDateGrid(KlSystem* system) : YcGrid(system, Axis::x) {}

  void drawGrid(const GridPass& pass, const KlSection& section) final;
  // The range lies within the section and the band, and is not empty.
  virtual void drawRange(const GridPass& pass, const KlTimeSection& section, TimeRange range) = 0;
  virtual void addNotches(KlTimeNotchHandler&, const KlTimeSection&, TimeRange) {}

  // Those that touch the range. Their ends are right for ten days beyond it.
  static std::vector<calendar::Interval> getIntervalsAround(calendar::GsCalendar& calendar,
                                                            TimeRange range);
  bool marksHiddenTime(const KlTimeSection& section) const;
  // Whether a line at that time is drawn at all.
  bool showsLineAt(const KlTimeSection& section, Seconds time) const;

  // In a folded section a time has a row of the band grids as well as an x.
  enum class LineForm { full, inItsRow, aboveItsRow };
  void drawLine(const GridPass& pass, Seconds time, LineForm form);
};

// Shades the time in which a calendar has no work, and work time that has an appearance.
class YcCalendarGrid : public YcDateGrid {
  KL_CLASS(2112, 2112, YcDateGrid::classId, YcGrid::classId, YcGridAndLineBase::classId,
           YcGraphObject::classId)

 public:
  explicit YcCalendarGrid(KlSystem* system);
  GridKind getKind() const override { return GridKind::calendar; }

  // The interval that is shaded at a point. A new grid is not identifiable.
  std::optional<calendar::Interval> identifyInterval(PointWd point) const;
  KlObject* identify(const RectWd& rect) override;

  bool isSnapTarget() const override { return startSnapTarget || endSnapTarget; }
  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  Ref<calendar::GsCalendar> calendar;
  Ref<YcDataContainer> appearanceContainer;  // highlights, by the user codes of the intervals
  TimeUnit timeUnit = TimeUnit::day;         // only kept
  bool startSnapTarget = false;
  bool endSnapTarget = false;

 protected:
  void drawRange(const GridPass& pass, const KlTimeSection& section, TimeRange range) override;
  void addNotches(KlTimeNotchHandler& notches, const KlTimeSection& section,
                  TimeRange range) override;

 private:
  struct Shade {
    TimeRange time;  // within the section
    const YcHilite* hilite;
    bool isLine;  // the section hides it
  };
  std::optional<Shade> selectInterval(const calendar::Interval& interval,
                                      const KlTimeSection& section) const;
  std::vector<Shade> getShades(const KlTimeSection& section, TimeRange range) const;
  void drawShade(const GridPass& pass, const KlTimeSection& section, const Shade& shade);
};

// An upright line every `period` units of time.
class YcDateLineGrid : public YcDateGrid {
  KL_CLASS(2123, 2123, YcDateGrid::classId, YcGrid::classId, YcGridAndLineBase::classId,
           YcGraphObject::classId)

 public:
  explicit YcDateLineGrid(KlSystem* system) : YcDateGrid(system) {}
  GridKind getKind() const override { return GridKind::dateLines; }

  Seconds getReferenceTime() const override { return useReferenceTime ? referenceTime : 0; }
  bool isSnapTarget() const override { return snapTarget; }
  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  GridUnit unit = GridUnit::month;
  int32_t period = 1;  // counts as at least 1
  // Years, quarters and months count from the reference time if there is one, the shorter units
  // only when told to.
  Seconds referenceTime = 0;
  bool useReferenceTime = false;
  DaylightSaving daylightSaving = DaylightSaving::byClient;  // not archived
  bool snapTarget = false;

 protected:
  void drawRange(const GridPass& pass, const KlTimeSection& section, TimeRange range) override;
  void addNotches(KlTimeNotchHandler& notches, const KlTimeSection& section,
                  TimeRange range) override;

 private:
  struct Lines {
    TickRule rule;
    LineForm form = LineForm::full;
    Seconds first = 0;        // none lies before it
    bool oneRowOnly = false;  // the lines of the other rows would lie on top of them
  };
  Lines planLines(const KlTimeSection& section);
  TickRule planRanges(const KlTimeSection& section) const;
  void fold(Lines& lines, const KlTimeSection& section) const;
  void thinOut(TickRule& rule, double leastDistance) const;  // in seconds
  // With one more on each side of the range, whose labels may reach into it.
  void forEachLine(const Lines& lines, const KlTimeSection& section, TimeRange range,
                   const std::function<void(Seconds)>& action) const;
};

// An upright line where each interval of a calendar starts.
class YcShiftGrid : public YcDateGrid {
  KL_CLASS(2128, 2128, YcDateGrid::classId, YcGrid::classId, YcGridAndLineBase::classId,
           YcGraphObject::classId)

 public:
  explicit YcShiftGrid(KlSystem* system) : YcDateGrid(system) {}
  GridKind getKind() const override { return GridKind::shifts; }

  void copyAttributesTo(YcGridAndLineBase& other) const override;
  void fields(Fields& fields) override;

  Ref<calendar::GsCalendar> calendar;

 protected:
  void drawRange(const GridPass& pass, const KlTimeSection& section, TimeRange range) override;
};

}  // namespace engine
