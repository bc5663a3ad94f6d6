#pragma once

#include "app/scales/scale_handler.h"

namespace app {

// What stays where it is in the window when the user changes the scale.
enum class ScaleChangedViewPosition { atMouse, atDateLine };

// The time scales of a Gantt chart. Times are the engine's seconds.
class RyTimeScaleHandler : public RyScaleHandlerBase {
 public:
  explicit RyTimeScaleHandler(RyGlobalDataHolder& holder);

  // The time that is shown. Unless forced, false when nothing changes.
  bool setStartDate(uint32_t time, bool force = false);
  bool setEndDate(uint32_t time, bool force = false);

  // Gives the engine the sections' start dates; before that, those without one in the visible time
  // can get their share of it.
  enum class Starts { asTheyAre, redistributed };
  void refreshSectionStartDates(Starts starts);
  // As a change by the user. Answers the former start.
  uint32_t setSectionStart(GfSection& section, uint32_t time);

  // Whether the axis would stay within the engine's limits.
  bool isValidUnitWidth(const GfSection& section, double width) const;
  // A unit that would be too wide becomes a finer one. False, and no change, beyond the limits.
  bool setSectionUnitWidth(GfSection& section, double width);
  bool scaleAllSectionWidths(double factor);
  // The axis keeps all time that was ever shown. Where that leaves too little room for units as
  // wide as they were set, it lets go of what isn't shown now.
  void makeRoomForUnits();

  // For all sections of the installed scale; see RySection.
  void reassignRyCalendar(CalendarUser user, RyCalendar* given = nullptr);
  void notifyCalendar(CalendarUser user, const GfCalendar* removed = nullptr);
  void reassignAllCalendars();  // also those of rows and histograms
  // Shades a histogram by its own calendar, or ends that.
  void updateHistogramGrids(bool show, const RyHistogram& histogram);
  // Shows or hides what the engine has of a section's grids. Their definitions stay as they are.
  void setGridVisibility(const GfSection& section, GridKind kind, bool visible);

  bool readSettings(KlBAIniFile& ini) override;
  bool isEqualHandler(const RyScaleHandlerBase& other) const override;

 private:
  struct SectionWidth;

  Range getAxisRange() const override;
  Range getShownRange() const override;
  Text chooseAutomatically(const std::vector<Text>& rules) const override;
  std::unique_ptr<GfScale> createEngineScale(ScalePlace place) const override;
  std::vector<const GfRect*> getGridAreas(GridKind kind) const override;
  void distributeSectionStarts(RyScale& scale) override;
  void afterInstalling() override;
  void beforeUninstalling() override;

  std::vector<SectionWidth> getSectionWidths() const;
  bool fitsAxis(const std::vector<SectionWidth>& widths) const;
  bool setSectionWidths(std::vector<SectionWidth> widths);

  std::optional<Range> uncutAxis_;  // while it has given way
  bool hasBeenInstalled_ = false;  // the first time, the chart is being built and has no nodes
  bool lineGridInHistogram_ = true;
  bool calendarGridInHistogram_ = true;
  ScaleChangedViewPosition viewPosition_ = ScaleChangedViewPosition::atMouse;
};

}  // namespace app
