/*
 * Turns curves and calendars into one value for each time step. Both first become stretches of
 * time: the work time of a calendar, and the parts of a curve that aren't zero. spansOf lays both
 * on steps by the same rules, and profileOf writes the scaled value of the curve wherever the two
 * overlap. The calendar has to be found before ofCurve runs, as that reads it from the resource.
 * The spans of each calendar are kept in workTimes_ and shared by all profiles that use it.
 */
#include "app/planning/input/supply.h"

#include "app/calendars/calendar_handler.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"

namespace app::RyResourceScheduler {
namespace {

constexpr uint32_t kForEver = UINT32_MAX;

using Stretch = Supplies::Stretch;

// From two steps before the run on, since a shift may have begun there. All time counts without a
// calendar, and behind the run.
std::vector<Stretch> findWorkTime(const RyCalendar* calendar, const TimeBase& time) {
  std::vector<Stretch> found;
  const uint32_t horizon = time.stepToDate(time.timeStepCount());
  // Subtracted in 64 bits and held at 1 or more, since an unsigned time would wrap around below
  // zero.
  const auto first =
      static_cast<uint32_t>(std::max<int64_t>(int64_t{time.start()} - 2 * time.stepSeconds(), 1));
  uint32_t start = calendar ? first : time.start();
  while (calendar && start < horizon) {
    if (!calendar->isWorktime(start)) {
      const uint32_t next = calendar->getStartOfNextWorktime(start);
      // Without progress the loop would not end. The result then lacks the open stretch that is
      // added below.
      if (next <= start) return found;
      start = next;
    }
    const uint32_t border = calendar->getNextIntervalBorder(start);
    // A stretch without a later border is open, which also ends the loop.
    found.push_back({start, border > start ? border : kForEver});
    start = found.back().end;
  }
  // Begins where the loop stopped, or at the start of the run without a calendar. It is empty if
  // the last stretch found is open already.
  found.push_back({start, kForEver});
  return found;
}

// The shift to which each stretch belongs. A break is shorter than the work on both sides of it,
// and all of a shift fits into a step.
std::vector<Stretch> shiftsOf(const std::vector<Stretch>& workTime, int64_t stepSeconds) {
  std::vector<Stretch> shifts = workTime;
  // The shift being built begins at the index first. With steps of a day, work from 6 to 12 and
  // from 13 to 17 has a pause of 1 hour, less than the shorter part of 4, so both get 6 to 17. The
  // night of 13 hours then ends the shift.
  for (std::size_t first = 0, next = 1; next < workTime.size(); ++next) {
    const Stretch &before = workTime[next - 1], &work = workTime[next];
    const Stretch whole{workTime[first].start, work.end};
    const int64_t pause = int64_t{work.start} - before.end;
    if (pause < std::min(before.length(), work.length()) && whole.length() <= stepSeconds) {
      // Goes back to the first part, so that those widened before also get the new end.
      std::fill(&shifts[first], &shifts[next] + 1, whole);
    } else {
      first = next;
    }
  }
  return shifts;
}

// As the histogram shows it.
std::vector<CurveEntry> pointsOf(const RyCurve& curve, const Context& context) {
  const TimeBase& time = context.time;
  std::vector<CurveEntry> points =
      RyCurveHandler::getSetValues(curve, {time.start(), time.end()}, context.project);
  // A value that isn't finite offers nothing. Others are scaled to a whole step: 2 becomes 16
  // where a step has 8 units.
  for (auto& [_, value] : points) value = std::isfinite(value) ? value * time.unitsPerStep() : 0;
  // Has to be stable: of several points at the same time, profileOf lets the last one count, as
  // those before it have no length.
  std::ranges::stable_sort(points, {}, &CurveEntry::time);
  return points;
}

// The field with a node's resources can hold no other name.
Text ownText(const Context& context, const Resource& resource, int field) {
  if (!context.usesTables() && field == context.settings[TypeField::name][0]) return {};
  return context.fieldsOf(*resource.record.get()).text(field);
}

}  // namespace

Profile Supplies::ofCapacity(Resource& resource) {
  resource.calendar = findResourceCalendar(resource);
  if (context_.usesTables()) return ofCurve(resource, nullptr);
  resource.histogram = ownText(context_, resource, context_.settings[Field::resourceHistogram]);
  const int curveField = context_.settings[Field::resourceCurve];
  // With a histogram named, the curve field is read even if it is the one with the resources.
  // Without one, that field gives an empty text, and ofCurve falls back on the histogram's name.
  resource.curve = resource.histogram.empty()
                       ? ownText(context_, resource, curveField)
                       : context_.fieldsOf(*resource.record.get()).text(curveField);
  return ofCurve(resource, resource.record.get());
}

Profile Supplies::ofMaterial(Resource& resource) {
  resource.calendar = findResourceCalendar(resource);
  return ofCurve(resource, nullptr);
}

// A single point holds from the start of the run on, so that the calendar alone shapes the
// profile. No record or name is there to be blamed in a warning.
Profile Supplies::ofTime(const RyCalendar* calendar) {
  return profileOf({{context_.time.start(), 1}}, calendar, nullptr, {});
}

// Goes from the special to the general: the calendar of the node, the one named in the field or
// else like the resource, the default one, the current one. Material gets null, so that all time
// counts for it.
RyCalendar* Supplies::findResourceCalendar(const Resource& resource) {
  if (context_.kindOf(resource.type) == ResSchedResourceType::material) return nullptr;
  RyNode& record = *resource.record.get();
  if (const RyLogicNode* const node = context_.usesTables() ? nullptr : record.getLogicNode()) {
    if (RyCalendar* const own = context_.project.nodeCalendars().getCalendarForNode(*node)) {
      return own;
    }
  }
  RyCalendarHandler& calendars = context_.project.getCalendarHandler();
  const Text named =
      ownText(context_, resource, context_.settings[TypeField::calendar][resource.type]);
  if (RyCalendar* const found =
          calendars.getCalendarByName(named.empty() ? resource.name : named)) {
    return found;
  }
  // A calendar that was only sought by the resource's name may be absent without a warning.
  if (!named.empty()) context_.warnings.add(Warning::calendarNotFound, &record, resource.name);
  RyCalendar* const usual =
      calendars.getCalendarByName(context_.settings[TextSetting::defaultCalendar]);
  return usual ? usual : &calendars.getCurrCalendar();
}

Profile Supplies::ofCurve(Resource& resource, RyNode* blamedForHistogram) {
  // The order matters: the curve may take over a name that the histogram has just taken from the
  // resource.
  if (resource.histogram.empty()) resource.histogram = resource.name;
  if (resource.curve.empty()) resource.curve = resource.histogram;
  RyHistogram* const histogram = context_.findHistogram(resource.histogram);
  const RyCurve* const curve =
      histogram ? histogram->getCurveHandler().getCurveByName(resource.curve) : nullptr;
  resource.hasHistogram = histogram != nullptr;
  resource.hasCurve = curve != nullptr;
  if (curve) {
    return profileOf(pointsOf(*curve, context_), resource.calendar.get(), resource.record.get(),
                     resource.name);
  }
  if (!histogram && !resource.curve.empty() && context_.chart.getHistogramHandler()) {
    context_.warnings.add(Warning::histogramNotFound, blamedForHistogram, resource.name);
  }
  context_.warnings.add(Warning::inputCurveNotFound, resource.record.get(), resource.name);
  // Without a curve each step offers 0, and the highest value stays 0.
  return {std::vector<double>(context_.time.timeStepCount())};
}

// What would vanish between two steps belongs to the one in which its shift begins, unless there
// are shifts more than twice as long.
std::vector<Supplies::Span> Supplies::spansOf(const std::vector<Stretch>& workTime) const {
  const TimeBase& time = context_.time;
  const uint32_t horizon = time.stepToDate(time.timeStepCount());
  const std::vector<Stretch> shifts = shiftsOf(workTime, time.stepSeconds());
  int64_t longest = 0;
  for (const Stretch& shift : shifts) {  // a calendar may be told for the time of the run alone
    // This also keeps out the open stretch at the end, which would be the longest by far and let
    // no short shift count.
    const bool isInside = shift.end > time.start() && shift.end <= horizon;
    if (isInside) longest = std::max(longest, shift.length());
  }
  std::vector<Span> spans;
  for (std::size_t i = 0; i < workTime.size(); ++i) {
    const auto [start, end] = workTime[i];
    // profileOf pairs spans with values by their place, so it has to leave out the same stretches
    // before it calls this.
    if (end <= time.start()) continue;
    Span& span =
        spans.emplace_back(Span{{start, end}, time.nearestStep(start), time.nearestStep(end)});
    // With a longest shift of 8 hours, one of 3 may vanish, while one of 4 is moved to a step.
    if (span.firstStep < span.endStep || 2 * shifts[i].length() < longest) continue;
    // A break lets a part vanish, but not the shift: then that one's step counts.
    const Stretch& shift = shifts[i];
    span.firstStep = time.nearestStep(shift.start);
    if (span.firstStep == time.nearestStep(shift.end)) {
      span.firstStep = time.lastStepBefore(shift.start + 1);
    }
    // A shift that begins behind the last step still gets none.
    span.endStep = std::min(span.firstStep + 1, time.timeStepCount());
    span.isMoved = true;
  }
  return spans;
}

// The reference outlasts later calls, since this map doesn't move its elements when it grows. Null
// is a key like any other and stands for all time.
const std::vector<Supplies::Span>& Supplies::workTimeOf(const RyCalendar* calendar) {
  const auto [known, isNew] = workTimes_.try_emplace(calendar);
  if (isNew) known->second = spansOf(findWorkTime(calendar, context_.time));
  return known->second;
}

// Each point holds up to the next one.
Profile Supplies::profileOf(const std::vector<CurveEntry>& points, const RyCalendar* calendar,
                            RyNode* record, TextView name) {
  std::vector<Stretch> stretches;
  std::vector<double> values;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const uint32_t end = i + 1 < points.size() ? points[i + 1].time : kForEver;
    // What ends before the run has to go here, as spansOf skips it too: else each later span would
    // get the value of the one before.
    if (points[i].value == 0 || end <= std::max(points[i].time, context_.time.start())) continue;
    stretches.push_back({points[i].time, end});
    values.push_back(points[i].value);
  }

  Profile profile{std::vector<double>(context_.time.timeStepCount())};
  const std::vector<Span>& workTime = workTimeOf(calendar);
  bool offersAnything = false;
  for (auto value = values.begin(); const Span& stretch : spansOf(stretches)) {
    const double offered = saturated<double>(*value * context_.multiplier);
    // Finds the first work that ends after the stretch begins. Times are compared here and not
    // steps, so that a moved span doesn't meet work it never overlapped.
    for (auto work = std::ranges::upper_bound(workTime, stretch.start, {}, &Span::end);
         work != workTime.end() && work->start < stretch.end; ++work) {
      const int endStep = std::min(work->endStep, stretch.endStep);
      // Steps are filled from 1 on, and the value of step 0 stays 0.
      for (int step = std::max({work->firstStep, stretch.firstStep, 1}); step < endStep; ++step) {
        // A moved stretch yields to a value that is there already, while an ordinary one replaces
        // it.
        if (!stretch.isMoved || profile.values[step] == 0) profile.values[step] = offered;
      }
      // Taken without the multiplier, and even if the overlap covers no step.
      profile.highest = std::max(profile.highest, *value);
      offersAnything = true;
    }
    ++value;
  }
  if (!offersAnything) context_.warnings.add(Warning::inputCurveIsZero, record, name);
  return profile;
}

}  // namespace app::RyResourceScheduler
