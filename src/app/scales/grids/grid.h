#pragma once

#include <array>
#include <memory>

#include "app/elements/handler.h"
#include "app/scales/grids/grid_and_line.h"
#include "vocabulary/grid.h"

namespace app {

class RyCalendar;
class RyHistogram;

// Lines at regular times or values, or the shading of a calendar. Its sub type is its GridKind.
class RyGrid : public RyGridAndLineBase {
 public:
  enum : Slot {
    kUnit = 0,  // a time unit, or the values from line to line times the divisor
    kPeriod = 1,
    kCalendarName = 2,  // empty: the current calendar, or in a row that of its node
    kCalendarNameField = 3,
    kCalendarNameFieldMap = 4,
    kLongDoubleDivisor = 5,
    kUseHighlight = 6,  // intervals with a look of their own are drawn in it
    kObserveDST = 7,
  };
  static constexpr int kNumericUnitChange = 106;  // unit and divisor

  explicit RyGrid(GridKind kind = GridKind::dateLines);
  RyGrid(const RyGrid& other) : RyGridAndLineBase(other) {}

  GridKind getKind() const { return GridKind{getElementSubType()}; }
  void setElementSubType(int subType) override;
  void setDefaults(int subType = kNoSubType) override;
  void rescale(int divisorSlot, int divisor) override;  // the unit keeps its meaning

  GfGrid* getGfGrid() const;
  void widenSteps(int least);  // the same as those of a ribbon of values
  std::vector<const GfGrid*> getGfGridAndCopies() const;
  bool outdatesCopies(int change) const override;
  // Calendar grids: the one that it names, else the current one. With a calendar given, that one
  // unless it names another.
  void assignCalendar(RyBarChart& chart, RyCalendar* given = nullptr);
  void releaseCalendar(const GfCalendar* calendar);  // null: whichever it has

  // Its copy over one histogram, in the time of a section and with the histogram's calendar.
  void showInHistogram(RyBarChart& chart, const RyHistogram& histogram, const GfSection& section);
  void forgetHistogram(const RyHistogram& histogram);

 private:
  friend class RyGridHandler;

  static const KeyTable& gridKeys();
  GridAndLineType getGridAndLineType() const override;
  std::unique_ptr<GfGridAndLineBase> createGfObject(GfChart& chart) const override;
  void applyOwnSettings(const EngineContext& context, int change) override;
  void applyCalendar(RyBarChart& chart, int change) override;
  void applyOwnData(RyBarChart& chart, RyLogicNode& node, GfGridAndLineBase& copy) override;
  void showCalendar(RyBarChart& chart, GfGrid& grid, RyCalendar* calendar) const;
  bool takesCalendarFromUser() const;  // its copies do, from their rows or histograms
  Text readCalendarName(RyBarChart& chart, const RyLogicNode& node);

  bool inSection_ = false;  // installed there, and not only for copies
  int leastStep_ = 1;       // of lines at values
};

// Those that draw a grid with calendars of their own.
enum class GridUser { rows, histograms };

// The grids of one kind in a section.
class RyGridHandler : public ElementHandler<RyGrid> {
 public:
  explicit RyGridHandler(GridKind kind);
  RyGridHandler(const RyGridHandler& other) : ElementHandler(other), kind_(other.kind_) {}

  GridKind getKind() const { return kind_; }
  // Sections of the configuration end with this: "DateLineGrid", "NumericGrid" or "CalendarGrid".
  TextView getKindName() const;
  std::unique_ptr<RyAttribute> newElement() const override;
  std::unique_ptr<RyAttribute> newElementWithDefaults(TextView name,
                                                      int subType = kNoSubType) const override;

  void installGrids(RyBarChart& chart, const GfSection& section);
  void removeGrids();
  // Shows a change of the grid, also in the proxies that were made from it and in all copies.
  void applyElement(RyGrid& grid, RyBarChart& chart, int change = kAllSlots);
  // Gives the rows their grids again; if these are the time scale's, that is installed anew.
  // Numeric grids follow their scale's handler.
  void applyToChart(RyBarChart& chart) override;

  // An invisible grid is the pattern of those that rows and histograms draw with their own
  // calendars: the first one for rows, the second or only one for histograms. Where all have been
  // made visible, it is the last of several. This is a visible copy of it, which lasts until
  // removeGrids. Null without such a grid.
  RyGrid* getProxyGrid(GridUser user);
  // The grid or proxy behind an object of the engine.
  RyGrid* findGrid(const GfObject& object) const;
  void forgetHistogram(const RyHistogram& histogram);

 private:
  struct Proxy {
    std::unique_ptr<RyGrid> grid;
    Watched<RyGrid> pattern;
  };

  static void takeValues(RyGrid& proxy, const RyGrid& pattern, GridUser user);

  GridKind kind_;
  bool isInTimeScale_ = false;    // in a section that is installed
  std::array<Proxy, 2> proxies_;  // by GridUser
};

}  // namespace app
