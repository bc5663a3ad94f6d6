#pragma once

#include <optional>
#include <unordered_map>

#include "app/planning/context.h"
#include "app/planning/problem.h"

namespace app {

struct CurveEntry;

namespace RyResourceScheduler {

// What a resource has to offer in each time step: work, or what comes into stock.
struct Profile {
  std::vector<double> values;  // by step, as the engine counts loads
  double highest = 0;          // of its curve, in base time units for each step
};

// Works out profiles from input curves and calendars. A step has its whole value or none. Each
// calendar is walked once, so that no handler may run while this lives.
class Supplies {
 public:
  struct Stretch {  // of time
    uint32_t start;
    uint32_t end;
    int64_t length() const { return int64_t{end} - start; }
  };

  explicit Supplies(Context& context) : context_(context) {}

  // Looks up its calendar, histogram and curve first, and notes them in the resource.
  Profile ofCapacity(Resource& resource);
  Profile ofMaterial(Resource& resource);
  // 1 in each step, or in those that are work time by a calendar.
  Profile ofTime(const RyCalendar* calendar);

 private:
  // With the steps from the first to the one behind the last.
  struct Span : Stretch {
    int firstStep;
    int endStep;
    bool isMoved = false;  // it would have none else
  };

  std::vector<Span> spansOf(const std::vector<Stretch>& workTime) const;
  const std::vector<Span>& workTimeOf(const RyCalendar* calendar);
  RyCalendar* findResourceCalendar(const Resource& resource);
  Profile ofCurve(Resource& resource, RyNode* blamedForHistogram);
  Profile profileOf(const std::vector<CurveEntry>& points, const RyCalendar* calendar,
                    RyNode* record, TextView name);

  Context& context_;
  std::unordered_map<const RyCalendar*, std::vector<Span>> workTimes_;
};

}  // namespace RyResourceScheduler
}  // namespace app
