#pragma once

#include <functional>
#include <string>
#include <vector>

#include "support/control/plans.h"

// The test that every property passes. A row names the way to the object, the property, another
// value, and what to expect:
//
//   YcLayer taskLayer(YcGantt& chart) { return chart.LayerCollection().LayerByName("Task"); }
//
//   checkProperties(stage, {
//       PROPERTY(taskLayer, Height, 500, kShows),
//       PROPERTY(taskLayer, PatternColor, 0xFF00FF00, kShows).after(hatchTasks),
//       PROPERTY(taskLayer, Marked, true, kInvisible | kNotSaved),
//   });
//   checkRefusals(stage, {REFUSED(taskLayer, LineThickness, 0, YcOutOfRangeException)});
//
// A value with commas of its own stands in parentheses.
namespace support {

using Step = std::function<void(gantt::YcGantt&)>;

// The chart on which the rows are tried, each on a new one.
struct Stage {
  std::string configuration = {};  // over the built-in one, as for testLookWith
  Step shape = {};                 // changes what is saved; runs once, before there are records
  Step load = loadSmallPlan;       // the size, the records, and all else that is not saved
  Step update = {};                // for kShowsAfterUpdate
  std::function<std::string(gantt::YcGantt&)> draw = &gantt::YcGantt::RenderPng;
};

enum Expected { kInvisible = 0, kShows = 1, kShowsAfterUpdate = 2, kNotSaved = 4 };

struct PropertyRow {
  std::string name;
  int expected;
  Step set;
  std::function<bool(gantt::YcGantt&)> readsValue;
  std::function<Step(gantt::YcGantt&)> remember;  // answers the step back to the present value
  Step before = {};

  // Something that the property needs in order to show. It has to be saved too.
  PropertyRow after(Step step) const;
};

// On a control that has drawn:
//   1. Reading changes neither the configuration nor the picture.
//   2. A second look-up reads the value that was set.
//   3. The picture changes, or stays as it was, as the row expects.
//   4. A control made from the saved configuration reads the value, and draws the same bytes.
//   5. With the old value, the first picture is back.
// A failure names the property, and writes both pictures into the folder for temporary files.
void checkProperties(const Stage& stage, const std::vector<PropertyRow>& rows);

struct RefusalRow {
  std::string name;
  std::function<bool(gantt::YcGantt&)> isRefused;
};

// Each throws its exception, and leaves configuration and picture as they were.
void checkRefusals(const Stage& stage, const std::vector<RefusalRow>& rows);

// A control as the rows find it. Any error that it reports fails the test.
gantt::YcGantt chartOn(const Stage& stage);
// Fails unless a new control, made from this one's configuration, draws the same.
void expectSameWhenReloaded(const Stage& stage, gantt::YcGantt& chart, const std::string& name);

template <class Way>
using ObjectAt = std::remove_cvref_t<std::invoke_result_t<Way, gantt::YcGantt&>>;

template <class Way, class Object, class Value, class Setter>
PropertyRow propertyRow(const char* name, Way way, Value (Object::*get)() const, Setter set,
                        std::type_identity_t<Value> value, int expected) {
  const auto setting = [=](Value given) -> Step {
    return [=](gantt::YcGantt& chart) { (way(chart).*set)(given); };
  };
  return {name, expected, setting(value),
          [=](gantt::YcGantt& chart) { return (way(chart).*get)() == value; },
          [=](gantt::YcGantt& chart) { return setting((way(chart).*get)()); }};
}

// For calls other than setters too.
template <class Exception>
RefusalRow refusalRow(const char* name, Step step) {
  return {name, [=](gantt::YcGantt& chart) {
            try {
              step(chart);
            } catch (const Exception&) {
              return true;
            }
            return false;
          }};
}

#define PROPERTY(way, Name, value, expected)                                             \
  ::support::propertyRow(#way "." #Name, way, &::support::ObjectAt<decltype(way)>::Name, \
                         &::support::ObjectAt<decltype(way)>::Set##Name, value, expected)

#define REFUSED(way, Name, value, Exception)                  \
  ::support::refusalRow<Exception>(#way "." #Name " " #value, \
                                   [=](::gantt::YcGantt& chart) { way(chart).Set##Name(value); })

}  // namespace support
