#pragma once

#include <map>
#include <ostream>
#include <string>

#include "calendar/patterns.h"
#include "calendar/scheduling/scheduler.h"

namespace calendar {

constexpr Seconds at(int day, int hour) {  // of the week of kMonday; 1 is that Monday
  return kMonday + static_cast<Seconds>(day - 1) * kDay + static_cast<Seconds>(hour) * kHour;
}

// Activities with a letter each, counted in hours of a week from Monday to Friday, 8:00 to 16:00.
// The project starts on Monday at 8:00.
class Plan {
 public:
  Plan() {
    const Ref<GsCalendar> calendar = makeCalendar(system.get(), makeWeek(system.get()).get());
    calendar->roundTimes = true;
    project->setProjectCalendar(calendar.get());
    project->setTimeUnit(TimeUnit::hour);
    project->given.start = at(1, 8);
  }

  GsNode& add(char name, std::uint32_t duration) {
    GsNode* const node = (nodes_[name] = make<GsNode>()).get();
    node->set(&GsNode::duration, duration);
    project->addNode(node);
    return *node;
  }
  GsLink& link(char predecessor, char successor, GsLink::Type type = GsLink::Type::finishStart,
               std::int32_t lag = 0) {
    const Ref<GsLink> link = make<GsLink>(type);
    link->set(&GsLink::lag, lag);
    project->addLink(&(*this)[predecessor], &(*this)[successor], link.get());
    return *link;
  }
  GsNode& operator[](char name) { return *nodes_.at(name); }

  // "1. 8-2. 12:30" is from the first Monday at 8:00 to half past twelve on Tuesday.
  static std::string toText(const Dates& dates) {
    return dayAndHour(dates.start) + "-" + dayAndHour(dates.end);
  }
  static std::string toText(const GsSchedulObject::Results& results) {
    std::string text = "early " + toText(results.early) + ", late " + toText(results.late);
    if (results.early.start == 0) return text;  // a link without dates keeps its floats
    for (const auto& [name, value] : {std::pair(", float ", results.totalFloat),
                                      {", free ", results.freeFloat},
                                      {", independent ", results.independentFloat},
                                      {", free backward ", results.freeBackwardFloat}}) {
      text += name + std::to_string(value);
    }
    return text;
  }

  Ref<foundation::KlBaseSystem> system = makeSystem();
  Ref<GsProject> project = make<GsProject>(system.get());
  Ref<GsScheduler> scheduler = make<GsScheduler>();

 private:
  std::map<char, Ref<GsNode>> nodes_;
};

inline void PrintTo(const Dates& dates, std::ostream* out) { *out << Plan::toText(dates); }

}  // namespace calendar
