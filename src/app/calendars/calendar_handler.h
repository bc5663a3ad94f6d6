#pragma once

#include <functional>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "app/calendars/calendar.h"

namespace app {

class RyMultiProject;

// The calendars of a document. One of them is current: it counts wherever no other is named.
class RyCalendarHandler : public ElementHandler<RyCalendar> {
 public:
  explicit RyCalendarHandler(RyMultiProject& project);
  ~RyCalendarHandler() override;
  RyCalendarHandler(const RyCalendarHandler&) = delete;

  RyMultiProject& getProject() const { return project_; }

  // Case counts; null when there is none. O(1).
  RyCalendar* getCalendarByName(TextView name) const;
  GfCalendar* getGfCalendarByName(TextView name) const;
  RyCalendar* findCalendar(const GfCalendar* engineCalendar) const;  // O(1) too
  // The one without a profile when the current name is no calendar's.
  RyCalendar& getCurrCalendar();
  const Text& getCurrCalendarName() const { return currentName_; }
  bool setCurrCalendar(TextView name);  // false when there is no such calendar
  // These two are not in the list. In the first all time is work time.
  RyCalendar& getCalendarWithoutProfile() { return withoutProfile_; }
  RyGlobalCalendar& getGlobalCalendar() { return global_; }

  // In the time unit of the project.
  uint32_t addDuration(const RyCalendar& calendar, uint32_t time, int duration) const;
  int calcDuration(const RyCalendar& calendar, uint32_t start, uint32_t end) const;

  // Brings the engine's calendars up to date: to be called before a picture. O(1) when they are.
  void applyPendingIntervals();
  // Lets bars, tables and curves follow the work time of a calendar, and of those that merge it.
  // While updates are suspended, the second is owed as Update::calendars.
  void followChangeOf(RyCalendar& calendar);
  void updateSuspendedObjects();

  // Grows with each change of any calendar.
  uint64_t getRevision() const { return revision_; }
  // The changes of the calendars that it merges count too.
  bool hasChangedSince(const RyCalendar& calendar, uint64_t revision) const;

  // For shift ribbons and calendar grids: the texts and looks of intervals, by data index.
  GfDataContainer& getShiftTexts();
  GfDataContainer& getIntervalHighlights();
  // Those looks belong to a chart: to be called before it ends.
  void releaseIntervalHighlights();

  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;
  void writeCurrentCalendar(KlBAIniFile& ini);  // if another has become current
  bool isEssentialElement(TextView name) const override { return name == currentName_; }
  // The current name follows a renamed calendar.
  void handleElementUsage(KlBAElementUsageDescriptor& descriptor) override;
  // Calendars read no data field, and may belong to another file than the configuration.
  void convertDataFieldReferences(const DataFieldNames&, FieldConversion) override {}

  // Scales, grids and nodes get the calendars that they name now.
  void applyToChart(RyBarChart& chart) override;

 private:
  friend class RyCalendar;
  friend class RyCalendarAndProfileBase;
  struct Operands;

  void beforeReadElements(KlBAIniFile& ini) override;
  bool initializeDefaultElement(RyAttribute& element) override;
  void elementAdded(RyAttribute& element) override;
  void elementLeaves(RyAttribute& element) override;

  void noteDefinitionChange(RyCalendar& calendar);
  void noteNamesChange();
  GfCalendar& createGfCalendar(RyCalendar& calendar);
  void fillGfCalendar(RyCalendar& calendar);
  void linkMergeCalendar(RyCalendar& calendar);
  RyCalendar* getMergePartner(const RyCalendar& calendar) const;
  bool isOrMerges(const RyCalendar& calendar, const auto& isWanted) const;
  bool closesRing(const RyCalendar& calendar) const;
  // Kept for all calculations.
  GfTime& timeAt(uint32_t seconds);
  GfInterval& intervalBetween(uint32_t start, uint32_t end);

  RyMultiProject& project_;
  Text currentName_;
  bool currentNameChanged_ = false;
  bool exclusiveRanges_ = false;  // the period of one profile is taken from all others
  mutable std::map<Text, RyCalendar*, std::less<>> byName_;  // made anew when it is empty
  std::unordered_map<const GfCalendar*, Watched<RyCalendar>> byEngineCalendar_;

  std::unique_ptr<Operands> operands_;
  std::unique_ptr<IntervalEntries> entries_;
  RyGlobalCalendar global_;
  RyCalendar withoutProfile_;
  bool mergesOutOfDate_ = false;
  uint64_t revision_ = 0;
  std::unordered_map<const RyCalendar*, Watched<RyCalendar>> suspended_;
  // Those of deleted calendars, until nodes and grids have let go of them.
  std::vector<std::unique_ptr<EngineCalendar>> retired_;
};

}  // namespace app
