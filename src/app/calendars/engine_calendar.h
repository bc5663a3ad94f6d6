#pragma once

#include <memory>
#include <vector>

#include "app/engine_names.h"

namespace app {

class IntervalEntries;
class RyCalendar;
class RyBarChart;
class RyInterval;

// What stands for one RyCalendar in the engine. The engine copies intervals and cannot take one
// out, so each change fills the calendar anew. It gets profiles of its own for that, also of the
// global ones: no other calendar is touched by it.
class EngineCalendar {
 public:
  explicit EngineCalendar(GfProject& project);
  ~EngineCalendar();

  // It stays the same, until a calendar without a merge calendar gets one.
  GfCalendar& get() const { return merged_ ? *merged_ : *own_; }

  // With `exclusiveRanges`, the period of one profile is taken from all others.
  void fill(RyCalendar& definition, IntervalEntries& entries, bool exclusiveRanges);
  bool merges() const { return merged_ != nullptr; }
  void mergeWith(EngineCalendar* partner);  // in place of the former one, and as it is now

  // From now on, and after each filling, its intervals have their looks in that chart.
  void showLooksIn(RyBarChart& chart);
  void forgetChart() { chart_ = {}; }

  const LifeToken& lifeToken() const { return life_; }

  bool outOfDate = false;

 private:
  class Filling;

  void clear();
  void registerLooks();

  GfProject& project_;
  std::vector<std::unique_ptr<GfProfile>> profiles_;  // each behind those that it uses
  std::unique_ptr<GfCalendar> own_;
  std::unique_ptr<GfCalendar> merged_;  // of the own one and the partner's
  Watched<EngineCalendar> partner_;
  GfCalendar* partnersCalendar_ = nullptr;

  std::vector<Watched<RyInterval>> indexedIntervals_;
  // Theirs. The engine tells what lies at a pixel only while these live.
  std::vector<std::unique_ptr<GfInterval>> indexedPeriods_;
  Watched<RyBarChart> chart_;
  LifeToken life_;
};

}  // namespace app
