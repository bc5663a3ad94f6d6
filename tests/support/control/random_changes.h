#pragma once

#include <cstdint>
#include <deque>
#include <initializer_list>
#include <iosfwd>
#include <memory>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "support/control/plans.h"

// For tests that change a chart at random, and then compare it with a new one.
namespace support {

struct Variant {
  const char* name;
  std::string configuration;
  bool has(const char* key) const { return configuration.find(key) != std::string::npos; }
};
void PrintTo(const Variant& variant, std::ostream* out);

// A chart, and the dice that decide what is done to it.
class RandomPlan {
 public:
  explicit RandomPlan(const Variant& variant);

  gantt::YcGantt chart;
  std::mt19937 dice;

  int upTo(int last) { return static_cast<int>(dice() % (last + 1)); }
  bool heads() { return upTo(1) == 1; }
  template <class T>
  T oneOf(std::initializer_list<T> values) {
    return values.begin()[dice() % values.size()];
  }

  // Days from 1 March on, or so many hours where the chart counts these.
  gantt::DateTime after(int units) const { return march(1) + units * unit_; }
  gantt::FieldValues task(int number, const std::string& code, const std::string& team);
  void write(const gantt::YcNode& node, NodeField field, const gantt::FieldValue& value);
  void changeDates(const gantt::YcNode& node);

  // What the visitor's page sends, and its answer.
  std::string post(const gantt::YcRequest& fields);
  // Only in time.
  void drag(int x, int y, int by);

 private:
  std::chrono::hours unit_;
};

// A new chart with the configuration and the records of another.
gantt::YcGantt freshCopyOf(gantt::YcGantt& chart);

template <class Plan>
struct RandomChange {
  const char* name;
  void (*make)(Plan&);
};

#define CHANGE(name, ...)                 \
  {                                       \
    name, [](Plan& plan) { __VA_ARGS__; } \
  }

// Each has dice of its own, so that it does about the same without the steps before it.
template <class Plan>
struct RandomStep {
  const RandomChange<Plan>* change;
  uint32_t seed;
  enum Who { program, handler, refusal, correction } who;  // the others wait for the next event

  void take(Plan& plan) const {
    plan.dice.seed(seed);
    try {
      change->make(plan);
    } catch (const gantt::YcPrimaryKeyNotUniqueException&) {
    } catch (const gantt::YcElementCannotBeDeletedException&) {  // it is in use
    } catch (const gantt::YcOutOfRangeException&) {              // what was typed is no date
    } catch (const gantt::YcObjectDisposedException&) {          // a handler has deleted the node
    }
  }
};

template <class Plan>
using RandomSteps = std::vector<RandomStep<Plan>>;

template <class Plan, std::size_t count>
RandomSteps<Plan> randomSteps(const RandomChange<Plan> (&changes)[count], int seed,
                              std::initializer_list<typename RandomStep<Plan>::Who> others) {
  std::mt19937 dice(seed);
  RandomSteps<Plan> steps(25);
  for (RandomStep<Plan>& step : steps) {
    step = {&changes[dice() % count], uint32_t(dice()), RandomStep<Plan>::program};
    if (others.size() > 0 && dice() % 4 == 0) step.who = others.begin()[dice() % others.size()];
  }
  return steps;
}

bool isOfSchedule(const auto& event) {
  if constexpr (requires { event.ModificationType; }) {
    constexpr int kBySchedule = int(gantt::YcModificationTypes::ycModifiedBySchedule);
    return int(event.ModificationType) & kBySchedule;
  }
  return false;
}

// `listen` gets the function that is to answer events.
template <class Plan, class Listen>
void takeAll(Plan& plan, const RandomSteps<Plan>& steps, Listen listen) {
  using Step = RandomStep<Plan>;
  const auto waiting = std::make_shared<std::deque<Step>>();
  plan.chart.SetEventsSecurityCheck(false);
  listen([&plan, waiting](auto& event) {
    if (waiting->empty()) return;
    const Step step = waiting->front();
    waiting->pop_front();
    if (step.who == Step::handler) return step.take(plan);
    if constexpr (requires { event.Node.SetDataField(kEnd, {}), event.ReturnStatus; }) {
      if (isOfSchedule(event)) {  // which would ask for the same again in its next run
        event.Node.SetDataField(kDuration, int(step.seed % 9));
      } else if (step.who == Step::refusal) {
        event.ReturnStatus = gantt::YcReturnStatus::ycRetStatFalse;
      } else {
        event.Node.SetDataField(kEnd, march(step.seed % 40));
        if (step.seed % 3 == 0) event.Node.SetDataField(kTeam, "Ta");
      }
    }
  });
  for (const Step& step : steps)
    step.who != Step::program ? waiting->push_back(step) : step.take(plan);
  waiting->clear();
}

// Leaves out every step without which the fault is still there, and names the others.
template <class Plan, class IsFaulty>
std::string shorten(RandomSteps<Plan>& steps, const IsFaulty& isFaulty) {
  for (std::size_t index = steps.size(); index-- > 0;) {
    RandomSteps<Plan> fewer = steps;
    fewer.erase(fewer.begin() + index);
    if (isFaulty(fewer)) steps = std::move(fewer);
  }
  constexpr const char* kBy[] = {"", " in a handler", " refused", " corrected"};
  std::string names;
  for (const RandomStep<Plan>& step : steps)
    names += std::string(" <") + step.change->name + kBy[step.who] + '>';
  return names;
}

}  // namespace support
