/*
 * Builds extra parts for a Gantt through its client handles, and reaches the engine's objects
 * behind such handles. The builders create an object from the chart or the project, set its
 * attributes and return the handle; foldWeeks() instead rearranges what the Gantt already has.
 */
#include "support/bars.h"

#include "engine/core/project/project_node.h"

namespace support {

engine::YcBarChart& barChartOf(const Gantt& gantt) {
  return gantt.client.engineObject<engine::YcBarChart>(gantt.chart);
}

// The node must already have a chart node in this chart. If that is of another kind, the cast to a
// reference throws std::bad_cast.
engine::YcBarNode& barNodeOf(const Gantt& gantt, Handle node) {
  auto& projectNode = gantt.client.engineObject<engine::YcProjectNode>(node);
  return dynamic_cast<engine::YcBarNode&>(*projectNode.getChartNode(barChartOf(gantt)));
}

engine::YcCompoundObj& barOf(const Gantt& gantt, Handle node) {
  return barNodeOf(gantt, node).getBar();
}

// The height is read from the Gantt's own layer at this moment; a later change there doesn't reach
// the new one.
Object<LayerAttr> newLayer(const Gantt& gantt, LayerKind kind, uint32_t rgb) {
  return gantt.chart.create<LayerAttr>(kind)
      .set(LayerAttr::startDateField, Gantt::startEntry)
      .set(LayerAttr::endDateField, Gantt::endEntry)
      .set(LayerAttr::height, gantt.layer.get(LayerAttr::height))
      .set(LayerAttr::hilite, gantt.look(rgb));
}

Object<FormatAttr> newLabel(const Gantt& gantt, const std::u16string& layoutDefinition) {
  const auto label = gantt.chart.create<FormatAttr>(FormatKind::layer)
                         .set(FormatAttr::layoutDefinition, layoutDefinition);
  label.field()
      .set(FieldAttr::dataField, Gantt::nameEntry)
      .set(FieldAttr::width, FieldValue::widthOfContent);
  return label;
}

// Nests profiles: hours in a day, days in a week, the week in a calendar. With 8 and 16, the day
// is non-working from 0 to 24 except for work from 8 to 16, and it applies to weekdays 1 to 5.
Object<CalendarAttr> newWorkWeek(const Gantt& gantt, int fromHour, int toHour) {
  const auto hour = [&](int value) {
    return gantt.project.create<TimeAttr>(TimeKind::recurrent).set(TimeAttr::hour, value);
  };
  const auto weekday = [&](int value) {
    return gantt.project.create<TimeAttr>(TimeKind::recurrent).set(TimeAttr::weekday, value);
  };
  const auto span = [&](Handle start, Handle end) {
    return gantt.project.create<IntervalAttr>(IntervalKind::range)
        .set(IntervalAttr::setStart, start)
        .set(IntervalAttr::setEnd, end);
  };
  const auto week = gantt.project.create<ProfileAttr>(ProfileKind::week);
  // The default of 0 to 24 needs no day profile, as only the weekend is taken out then.
  if (toHour - fromHour < 24) {
    const auto day = gantt.project.create<ProfileAttr>(ProfileKind::day)
                         .set(ProfileAttr::addNonWorkInterval, span(hour(0), hour(24)))
                         .set(ProfileAttr::addWorkInterval, span(hour(fromHour), hour(toHour)));
    check(ycAddProfile(gantt.client, week, 0, span(weekday(1), weekday(5)), day));
  }
  week.set(ProfileAttr::addNonWorkTime, weekday(6)).set(ProfileAttr::addNonWorkTime, weekday(7));
  const auto calendar = gantt.project.create<CalendarAttr>(CalendarKind::plain);
  // The two zeros stand where the call above passes a span: the week isn't limited to one.
  check(ycAddProfile(gantt.client, calendar, 0, 0, week));
  return calendar;
}

void foldWeeks(const Gantt& gantt, int row, int32_t gridRowHeight) {
  // A day has 24 * 3600 = 86400 seconds, and seven such periods make up the week. This changes the
  // Gantt's own section, not a copy.
  gantt.section.set(SectionAttr::periodLength, 86400).set(SectionAttr::periodsPerRange, 7);
  const auto grid = gantt.chart.create<GridAttr>(GridKind::bandGrid)
                        .set(GridAttr::addSection, gantt.section)
                        .set(GridAttr::rowHeight, gridRowHeight);
  gantt.cell(Gantt::timeColumn, row)
      .as<BandAttr>()
      .set(BandAttr::timeAxis, gantt.axis)
      .set(BandAttr::bandGrid, grid);
}

}  // namespace support
