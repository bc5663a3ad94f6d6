/*
 * Describes the list of the sections of a time scale and works out how wide a time unit may be.
 * Some columns edit the section itself, others show the look of its first ribbon and write it to
 * all its ribbons. Starts are looked after here as well: giveStart places a new section behind the
 * one before it, and exchangeStarts keeps the dates in order when two sections trade places.
 * Editing a section opens RyRibbonGridAssignmentDialog, which shares widthPerTimeUnit with the
 * width column.
 */
#include "ui/elements/scales/sections.h"

#include <algorithm>

#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/scale_math.h"
#include "app/scales/section.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/project_data.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/scales/section_dialog.h"
#include "ui/elements/scales/texts.h"
#include "wrapper/scales.h"

namespace ui {
namespace {

using app::RyHighlight;
using app::RyRibbon;
using app::RySection;

// The columns for a look show that of the first ribbon, and give it to all.
template <class T>
Column<RySection>::Of<T> ofAllRibbons(std::function<Value<T>(RyRibbon&)> own) {
  // Without a ribbon the cell shows a default T, and setting it does nothing. The accessor is
  // captured by value, because the returned functions are called after this one has ended.
  return [own](RySection& section) -> Value<T> {
    return {[&section, own] {
              RyRibbon* const first = section.getRibbonHandler().at(0);
              return first ? own(*first).get() : T();
            },
            [&section, own](const T& to) {
              for (RyRibbon& ribbon : section.getRibbonHandler()) own(ribbon).set(to);
            }};
  };
}

RyHighlight* lookOfFirstRibbon(RySection& section) {
  RyRibbon* const first = section.getRibbonHandler().at(0);
  // A section without ribbons has no look to show, hence the null pointer.
  return first ? first->getHighlight() : nullptr;
}

bool fillAllRibbons(RySection& section, const CellContent& fill) {
  // The pattern column reads only the first ribbon's highlight, so writing needs this function to
  // reach the others. Each ribbon gets the fill copied into its own highlight.
  for (RyRibbon& ribbon : section.getRibbonHandler()) {
    copyFill(*std::get<HighlightValue>(std::get<CellValue>(fill)), *ribbon.getHighlight());
  }
  return true;
}

Column<RySection>::Of<bool> gridsVisible(vocabulary::GridKind kind) {
  return [kind](RySection& section) -> Value<bool> {
    return {[&section, kind] { return section.getGridsVisible(kind); },
            [&section, kind](bool on) { section.setGridsVisible(on, kind); }};
  };
}

Value<bool> solidRibbons(RySection& section) {
  return {[&section] { return section.getRibbons3DEffect(); },
          [&section](bool on) { section.setRibbons3DEffect(on); }};
}

Columns<RySection> sectionColumns(RyEditorHelper& list) {
  using In = Column<RySection>;
  // The context is captured by reference and must outlive the columns, which call this later with
  // the section of a row.
  const auto widths = [&context = list.context()](RySection& section) {
    return widthPerTimeUnit(context, section);
  };
  return {
      In::spin(u"Width per time unit", number(RySection::kBasicUnitWidth), {})
          .limitedBy(widths)
          .width(130),
      In::choice(u"Time unit", text(RySection::kBasicUnit), textChoices(kTimeUnits))
          .onChange([widths](RySection& section) {
            // A width chosen for the old unit would make no sense for the new one, so it goes back
            // to the usual 100, which is 1 mm. If the axis has room for only 40, it becomes 40.
            // The limit is worked out from the unit in the section, which must be the new one by
            // now.
            section.setInt(RySection::kBasicUnitWidth,
                           std::min(kUsualUnitWidth, widths(section).maximum));
          })
          .width(90),
      In::pattern(u"Pattern", lookOfFirstRibbon).setBy(fillAllRibbons).width(80),
      In::font(u"Font", ofAllRibbons<FontValue>(font({RyRibbon::kFontName, RyRibbon::kFontBody,
                                                      RyRibbon::kFontSize, RyRibbon::kFontColor})))
          .width(90),
      In::color(u"Line color", ofAllRibbons<Argb>([](RyRibbon& ribbon) {
                  return color(*ribbon.getHighlight(), RyHighlight::kLineColor);
                })),
      In::check(u"3D effect", solidRibbons),
      In::check(u"Line grids", gridsVisible(vocabulary::GridKind::dateLines)),
      In::check(u"Calendar grids", gridsVisible(vocabulary::GridKind::calendar)),
      In::check(u"Collapse workfree periods", yesNo(RySection::kCollapse)),
  };
}

// It starts in the middle of what is left of the scale, at a midnight as long as there is one.
void giveStart(RyEditorHelper& list, app::RyAttribute& added) {
  auto& section = static_cast<RySection&>(added);
  const app::RyMultiProject& project = list.context().project();
  const app::RyProjectData& dates = project.getProjectData();
  // The new section is taken to be the last element already, so its predecessor is at size - 2. If
  // there is none, the visible start of the project counts alone.
  const auto* const last = static_cast<RySection*>(list.getElement(list.size() - 2));
  const int64_t after =
      std::max(dates.getUnifiedVisibleProjectStart(), last ? last->getStartTime(project) : 0);
  // The sum is formed in 64 bits, as two 32-bit times could overflow. If the last section starts
  // behind the visible end, the end is raised to that start, and the middle is the start itself.
  const auto middle = static_cast<uint32_t>(
      (after + std::max<int64_t>(dates.getUnifiedVisibleProjectEnd(), after)) / 2);

  Text date = app::RyTool::dateULongToString(project, middle);  // "DD.MM.YYYY;hh:mm:ss;"
  date.replace(date.find(u';'), Text::npos, u";00:00:00;");
  const uint32_t midnight = app::RyTool::dateStringToULong(project, date);
  // From the 1st to the 31st at 00:00 the middle is the 16th at 00:00, which is a midnight.
  // Between 08:00 and 20:00 of one day the middle is 14:00, but its midnight lies before 08:00, so
  // 14:00 is taken.
  section.setStartTime(project, midnight > after ? midnight : middle);
}

void exchangeStarts(app::RyAttribute& one, app::RyAttribute& other) {
  // If A starts in January and B in March, B gets January and A gets March, so the dates still
  // rise along the list. The first date is copied, as the next line overwrites it.
  const Text start = one.getString(RySection::kStartDate);
  one.setString(RySection::kStartDate, other.getString(RySection::kStartDate));
  other.setString(RySection::kStartDate, start);
}

}  // namespace

KlBASpinControlInfo widthPerTimeUnit(const EditContext& context, RySection& section) {
  using namespace vocabulary;
  constexpr int kWidest = 500000;
  // A unit that the mapper doesn't know counts as a day.
  const auto unit = static_cast<TimeUnit>(app::RyDefineMapper::getValue(
      section.getString(RySection::kBasicUnit), static_cast<int>(TimeUnit::day)));
  const app::GfAxis* const axis = context.chart.getTimeScaleHandler().getGfAxis();
  const uint32_t seconds = axis ? axis->get(AxisAttr::endTime) - axis->get(AxisAttr::startTime) : 0;
  // The whole axis may take up half of kWidthLimit, which gives a width per second and, times the
  // seconds of the unit, one per unit. An axis ten times as long allows a tenth of that. Without
  // an axis, or with an empty one, a span of one second avoids a division by zero.
  const double widest = app::kWidthLimit / 2 / std::max(seconds, 1u) * app::RyTool::secondsOf(unit);
  // The clamp keeps the maximum from falling below the minimum of 1 on a very long axis, and it
  // comes before the cast, so the value fits an int.
  return {.format = section.getBasicUnitWidthFormat(),
          .factor = 100,
          .minimum = 1,
          .maximum = static_cast<int>(std::clamp(widest, 1.0, double{kWidest}))};
}

ElementKind timeSections() {
  return {.type = app::ElementType::section,
          .columns = columnsOf<RySection>(sectionColumns),
          .leastCount = 1,
          .prepareNew = giveStart,
          .exchangePlaces = exchangeStarts,
          .edit =
              [](RyEditorHelper& list, app::RyAttribute& section) {
                return RyRibbonGridAssignmentDialog(list.context(),
                                                    static_cast<RySection&>(section))
                    .doModalWithFont();
              },
          .texts = {.newName = kNewSection,
                    .add = kAddSection,
                    .copy = kCopySection,
                    .remove = kRemoveSection,
                    .edit = kEditSection,
                    .up = kPromoteSection,
                    .down = kDemoteSection,
                    .nameRequired = kNameRequired,
                    .nameNotUnique = kNameNotUnique}};
}

}  // namespace ui
