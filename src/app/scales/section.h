#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/scales/grids/grid.h"
#include "app/scales/ribbon.h"
#include "vocabulary/scale.h"

namespace app {

// What in a section has a calendar.
enum class CalendarUser { collapsing = 132, ribbons = 134, grids = 138 };
inline constexpr CalendarUser kCalendarUsers[] = {CalendarUser::collapsing, CalendarUser::ribbons,
                                                  CalendarUser::grids};

// The engine's objects that a scale is installed into. A place that is off has no scale.
struct ScaleInChart {
  GfAxis& axis;
  GfScale* top;
  GfScale* bottom;
};

// A stretch of a scale with one unit, and its ribbons and grids. Its sub type is its SectionKind.
// The grouping has one that is in no scale, for the grids of its rows.
class RySection : public RyAttribute {
 public:
  enum : Slot {
    kModificationAllowed = 0,
    kBasicUnit = 1,  // a time unit, or so many values times the divisor
    // These take no part in equality.
    kBasicUnitWidth = 2,
    kCollapse = 3,  // the time without work in the current calendar is hidden
    kCollapseCalendarName = 4,
    kStartDate = 5,  // not stored
    kLongDoubleDivisor = 6,
    kGreatestHeight = 7,  // of all values, in 1/100 mm; until the application sets the unit's
  };
  static constexpr int kNumericUnitChange = 107;  // a change code: unit and divisor

  explicit RySection(SectionKind kind = SectionKind::time);
  RySection(const RySection& other);
  ~RySection() override;

  SectionKind getKind() const { return SectionKind{getElementSubType()}; }
  RyRibbonHandler& getRibbonHandler() { return ribbons_; }
  const RyRibbonHandler& getRibbonHandler() const { return ribbons_; }
  // Lines of either kind are one list. Null for a kind that the section cannot have.
  RyGridHandler* getGridHandler(GridKind kind);
  // The grids alone, as those of that section of the configuration.
  void readGrids(KlBAIniFile& ini, TextView section);
  void writeGrids(KlBAIniFile& ini, TextView section);

  // Each is read from the first ribbon or grid, and set for all. Setting is false without any.
  bool getRibbons3DEffect() const;
  bool setRibbons3DEffect(bool on);
  bool getGridsVisible(GridKind kind);
  bool setGridsVisible(bool visible, GridKind kind);
  // For printf, such as "%4.2f mm/day".
  Text getBasicUnitWidthFormat() const;

  // kStartDate in the engine's seconds, by the client of `context`; 0 without one.
  uint32_t getStartTime(const GfObject& context) const;
  void setStartTime(const GfObject& context, uint32_t time);

  // Months and days with a grid of each kind, or one ribbon and grid of values. Its kind stays.
  void setDefaults(int subType = kNoSubType) override;
  void setName(TextView name) override;                 // ribbons and grids are named after it
  void rescale(int divisorSlot, int divisor) override;  // the unit keeps its meaning

  // With its ribbons and grids. The grids are in no area yet.
  void installIntoAxis(RyBarChart& chart, const ScaleInChart& target);
  bool uninstall();
  // Where so many values would be higher than kGreatestHeight, the units get lower and the steps
  // from number to number wider.
  void fitValues(int64_t count);
  // In the user's name: the steps from number to number go on following.
  void stretchUnitTo(double width);
  // The number at or below the lowest value, where the steps between numbers count from 0.
  int32_t toWholeStep(int32_t lowest, int32_t highest) const;
  double getUnitWidth() const;
  // Whether the engine has no room for units as wide as they were set.
  bool isNarrowed() const;
  // Lets the engine follow a change. False while it is not installed.
  bool apply(RyBarChart& chart, int change = kAllSlots);
  // The same for one of its ribbons. A new position needs the scale installed anew.
  void applyToRibbon(RyBarChart& chart, RyRibbon& ribbon, int change);
  GfSection* getGfSection() const { return section_.get(); }
  GfObject* getGfObject() const override;

  // See RyRibbon and RyGrid for what a given calendar means.
  void reassignCalendar(CalendarUser user, RyBarChart& chart, RyCalendar* given = nullptr);
  void notifyCalendar(CalendarUser user, const GfCalendar* removed = nullptr);

 private:
  std::vector<OwnedPart> parts(TextView section) override;
  void readExtras(KlBAIniFile& ini) override;
  void writeExtras(KlBAIniFile& ini) const override;
  void afterReading() override;
  void slotChanged(Slot slot) override;
  bool isOfTime() const { return getKind() != SectionKind::numeric; }
  std::vector<RyGridHandler*> gridHandlers();
  void installRibbons(RyBarChart& chart);
  struct ValueFit {
    double unitHeight;
    int step;  // from number to number
  };
  void fitToAxis();
  std::optional<ValueFit> findFit(int64_t count) const;  // none without a kGreatestHeight

  RyRibbonHandler ribbons_;
  RyGridHandler lineGrids_;
  RyGridHandler calendarGrids_{GridKind::calendar};  // of a time section
  std::unique_ptr<GfSection> section_;
  std::optional<ScaleInChart> target_;  // while it is installed
};

// The sections of one scale.
class RySectionHandler : public ElementHandler<RySection> {
 public:
  explicit RySectionHandler(SectionKind kind);

  std::unique_ptr<RyAttribute> newElement() const override;  // of the scale's kind

 private:
  bool initializeDefaultElement(RyAttribute& element) override;

  SectionKind kind_;
};

}  // namespace app
