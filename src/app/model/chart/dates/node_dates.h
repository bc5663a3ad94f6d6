#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "vocabulary/time_unit.h"

namespace app {

class RyBarChart;
class TaskWork;
struct TaskDates;

// Which end of a bar a shift takes hold of.
enum class BarPart { whole, start, end };

struct DatedNode {
  GfNode* node;
  DateSpan dates;
};
std::optional<DateSpan> rangeOf(std::span<const DatedNode> nodes);  // nothing without any

// How far a bar goes, in units of work time. Where some days are shorter, no number of them may
// lead to the day to which somebody has dragged one of its dates: that date goes there all the
// same.
struct DateShift {
  DateShift(int units) : units(units) {}
  DateShift(int units, uint32_t from, uint32_t to) : units(units), from(from), to(to) {}

  int units;
  uint32_t from = 0;  // 0 where no date was dragged
  uint32_t to = 0;
};

// A node with its values, or with others that it may get.
struct PlannedNode {
  PlannedNode(const GfNode& node);
  PlannedNode(const GfNode& node, const GfDCUser& values) : node(node), values(values) {}

  const GfNode& node;
  const GfDCUser& values;
};

// Makes it the view's last error that a calendar has not enough work for a bar that is moved.
void tellOfMissingWork(const RyBarChart& chart);

// Reads and writes the dates of nodes by the fields that their layers name. A layer with a duration
// field ends so long after its start on the node's calendar. A symbol has only a start. 0 is no
// date.
//
// Who writes dates tells the chart afterwards: see NodeChanges.
class NodeDates {
 public:
  explicit NodeDates(RyBarChart& chart) : chart_(chart) {}

  // From the earliest start to the latest end of its layers, or of one; nothing when none has a
  // date.
  std::optional<DateSpan> getNodeStartEnd(const GfNode& node, const GfLayer* layer = nullptr) const;
  // The same as its record says it, which may name the last day of work in place of its end.
  std::optional<DateSpan> getRecordedDates(const GfNode& node, const GfLayer* layer) const;
  std::vector<DatedNode> getDatedNodes(std::span<GfNode* const> nodes) const;  // that have dates
  // The same for nodes without bars, by all layers that they might have there; when all layers are
  // hidden, by these.
  std::vector<DatedNode> getDatesWithoutBars(std::span<GfNode* const> nodes) const;
  // The end date of a layer, also where the bar goes on to the end of the day that it names.
  uint32_t getNodeEnd(const GfNode& node, const GfLayer& layer, bool withoutDst = false) const;

  // Without a layer, these work on all that the node has. A field that layers share is written
  // once.
  // By units of work time: the node's own unless one is given. A whole bar keeps its duration, as
  // everywhere (see letDatesAgree). True when a date has changed. Where the calendar has not enough
  // work for all of them, none does, and the user is told.
  bool shiftLayers(GfNode& node, const GfLayer* layer, BarPart part, const DateShift& delta,
                   std::optional<TimeUnit> unit = {}) const;
  bool shiftLayers(GfNode& node, std::span<const GfLayer* const> layers, BarPart part,
                   const DateShift& delta, std::optional<TimeUnit> unit = {}) const;
  // What that would make of them.
  std::optional<DateSpan> getShiftedDates(PlannedNode planned, const GfLayer* layer, BarPart part,
                                          const DateShift& delta,
                                          std::optional<TimeUnit> unit = {}) const;
  // What a bar has from which that would take all of its length: the layer or the task.
  std::optional<DateSpan> findEmptiedBar(const GfNode& node, const GfLayer* layer, BarPart edge,
                                         const DateShift& delta, TimeUnit unit) const;
  // Moves one date as an edge of the bar that decides on it. False without such a bar.
  bool moveDate(GfNode& node, int field, int delta, TimeUnit unit) const;
  // How much of a shift in the project's units the whole bar can make before a layer passes its
  // minimum start or its maximum end.
  int keepWithinLimits(PlannedNode planned, int delta) const;
  // After the node has got another calendar, or a start: layers that are drawn by their durations
  // get the ends that follow. True when any is another now; before that, `beforeChange` is called.
  bool redateForCalendar(GfNode& node, const std::function<void()>& beforeChange = {}) const;
  // In new values for a node that lead to another calendar than the former ones: its other layers,
  // such as a set-up, take as long as before. One that leads to the task starts so long before it.
  // An end that is new already stays, as that which letDatesAgree has found for the task.
  void keepLengths(const GfNode& node, const GfDCUser& former, GfDCUser& values) const;

 private:
  struct Fields;
  struct Shifted;

  Fields fieldsOf(const GfLayer& layer) const;
  std::vector<Fields> fieldsOf(std::span<const GfLayer* const> layers) const;
  std::vector<Fields> fieldsOf(const GfNode& node, const GfLayer* layer) const;
  std::optional<DateSpan> startEndBy(std::span<const Fields> layers, const GfDCUser& node) const;
  std::optional<int> lengthIn(const GfDCUser& node, int field) const;  // also for no field
  // The task's own dates. Other bars can begin or end with these, and have days of their own.
  Fields fieldsOfTask() const;
  bool showsTask(const GfDCUser& node, const Fields& bar, const Fields& task) const;
  // Nothing for a bar with days of its own whose end another one tells, too.
  int endDecidedBy(const GfDCUser& node, const Fields& bar, std::span<const Fields> all,
                   const Fields& task) const;
  std::vector<Fields> barsOf(PlannedNode planned) const;
  Fields barOfTask(const GfNode& node) const;
  std::optional<BarPart> findPartOfTask(const GfDCUser& node, std::span<const Shifted> shifted,
                                        BarPart part) const;
  Fields withUnseenEnd(const GfDCUser& node, Fields fields) const;
  uint32_t endOf(const GfDCUser& node, const Fields& fields, int durationField) const;
  uint32_t endOf(const GfDCUser& node, const Fields& fields, int durationField,
                 uint32_t start) const;
  uint32_t addWork(const GfDCUser& node, uint32_t date, int amount, TimeUnit unit) const;
  std::vector<const GfLayer*> layersOf(const GfNode& node, const GfLayer* layer) const;
  std::vector<Shifted> shift(PlannedNode planned, std::span<const GfLayer* const> layers,
                             BarPart part, const DateShift& delta, TimeUnit unit) const;
  std::vector<Shifted> shiftWithTask(const GfNode& node, std::span<const GfLayer* const> layers,
                                     BarPart part, const DateShift& delta, TimeUnit unit) const;
  std::vector<Shifted> shiftBars(PlannedNode planned, std::vector<Fields> all, BarPart part,
                                 const DateShift& delta, TimeUnit unit) const;
  TaskDates shift(const GfDCUser& node, const Fields& fields, BarPart part, const DateShift& delta,
                  TimeUnit unit) const;
  uint32_t shiftDate(const GfDCUser& node, uint32_t date, int units, TimeUnit unit) const;
  uint32_t shiftDate(const GfDCUser& node, uint32_t date, BarPart part, const DateShift& delta,
                     TimeUnit unit) const;
  int workBetween(const GfDCUser& node, DateSpan span) const;
  TaskWork workOf(const GfDCUser& node, TimeUnit unit) const;
  TaskDates startingAt(const GfDCUser& node, const Fields& fields, uint32_t start,
                       TaskDates task) const;
  uint32_t toWorkTime(const GfDCUser& node, uint32_t start) const;
  uint32_t toEndOfWork(const GfDCUser& node, DateSpan dates) const;
  TimeUnit unitOf(const GfDCUser& node) const;

  RyBarChart& chart_;
};

}  // namespace app
