/*
 * Describes the lists of ribbons and grids that belong to a section: the columns, how a cell reads
 * and writes its attribute, and what a new element starts with. Each ElementKind gets a column
 * builder, which takes calendars, formats and text direction from the list it is called with. The
 * grid builders are templates over Mapped, so that the lists for a section and those for the rows
 * of a grouping share their columns and differ in the index column, the field mappings and the
 * names. A change of a ribbon's type goes through changeType, which adjusts ticks and date format
 * along with it.
 */
#include "ui/elements/scales/section_lists.h"

#include <algorithm>

#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/section.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/symbolic_names.h"
#include "ui/controls/dialog/sides.h"
#include "ui/elements/base/typed_formats.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/scales/texts.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyGrid;
using app::RyRibbon;

// Columns of both

template <class Row>
Columns<Row> referenceDateColumns(RyEditorHelper& list) {
  using In = Column<Row>;
  const app::RyMasterSettingsData& settings = list.context().holder().getMasterSettingsData();
  // The date cell is enabled only in rows whose kUseReferenceDate evaluates to yes. Switching it
  // off doesn't clear the date here.
  return {
      In::check(u"Use reference date", yesNo(Row::kUseReferenceDate)),
      In::date(u"Reference date", text(Row::kReferenceDate), settings.getGenDateInputFormat())
          .enabledIf([](Row& row) { return row.evaluateYesNoString(Row::kUseReferenceDate); })
          .width(130),
      In::check(u"Adjust to reference date", yesNo(Row::kAdjustToReferenceDate)),
  };
}

template <class Row>
Column<Row> observeDST() {
  // This is a choice and not a check box because "not set" is a state of its own beside yes and
  // no.
  return Column<Row>::choice(u"Observe DST", text(Row::kObserveDST), textChoices(kYesNoOrNotSet));
}

template <class Row>
Columns<Row> joined(std::initializer_list<Columns<Row>> groups) {
  Columns<Row> all;
  // The groups are appended in the order given, which becomes the order of the columns. They are
  // copied, as an initializer list gives only const access to its elements.
  for (const Columns<Row>& group : groups) all.insert(all.end(), group.begin(), group.end());
  return all;
}

// Ribbons

// What a ribbon of that type says unless the user wants something else, and the category of the
// formats that are offered for it.
struct FormatOfType {
  app::RibbonType type;
  TextView category;
  TextView format;
};
// Types may share a category: year and fiscalYear both have Y, so a ribbon that goes from one to
// the other is offered the same formats. A shift is written with the hour format hh but has the
// category S, so it isn't offered the formats of an hour as such.
constexpr FormatOfType kFormatsOfTypes[] = {
    {app::RibbonType::year, u"Y", u"YYYY"},     {app::RibbonType::fiscalYear, u"Y", u"YYYY"},
    {app::RibbonType::quarter, u"Q", u"Q"},     {app::RibbonType::fiscalQuarter, u"Q", u"Q"},
    {app::RibbonType::month, u"M", u"MMM 'YY"}, {app::RibbonType::week, u"W", u"WW"},
    {app::RibbonType::day, u"D", u"DD"},        {app::RibbonType::hour, u"h", u"hh"},
    {app::RibbonType::minute, u"m", u"mm"},     {app::RibbonType::second, u"s", u"ss"},
    {app::RibbonType::shift, u"S", u"hh"},      {app::RibbonType::calendar, u"C", u"MMM"},
};

FormatOfType formatOf(const RyRibbon& ribbon) {
  const auto* const row = std::ranges::find(kFormatsOfTypes, ribbon.getType(), &FormatOfType::type);
  // A type without a row yields an empty category and an empty format. changeType takes the empty
  // format as a sign to leave the ribbon's format as it is.
  return row == std::end(kFormatsOfTypes) ? FormatOfType() : *row;
}

// The result follows the type that the ribbon has at the moment of the call, so it must be asked
// for before kType is overwritten if the old type is meant.
std::vector<Choice<Text>> formatsFor(const RyRibbon& ribbon) {
  return textChoices(kDateFormats, formatOf(ribbon).category).list();
}

// Pairs the slot, which holds what has been set for the ribbon, with the getter, which tells the
// number in use even when the slot is empty.
struct Ticks {
  app::Slot slot;
  int (RyRibbon::*get)() const;
};
constexpr Ticks kMajorTicks{RyRibbon::kMajorTicks, &RyRibbon::getMajorTicks};
constexpr Ticks kMinorTicks{RyRibbon::kMinorTicks, &RyRibbon::getMinorTicks};

// As many as a ribbon of that type has by itself.
bool areUsual(const RyRibbon& ribbon, const Ticks& ticks) {
  // The slot is emptied in a copy, so that the getter there answers with the ribbon's own number
  // while the real ribbon stays untouched. A number that was typed in but equals that one counts
  // as usual too: if the type has 4 by itself, a slot with 4 is usual and one with 5 is not.
  RyRibbon usual(ribbon);
  usual.setString(ticks.slot, {});
  return (ribbon.*ticks.get)() == (usual.*ticks.get)();
}

// A format and ticks of the user's own survive another type.
bool changeType(RyRibbon& ribbon, const CellContent& type) {
  // This has to run while the ribbon still has its old type, since areUsual compares with the
  // number of the current type. An emptied slot then takes the number of the new type, and any
  // other number stays.
  for (const Ticks& ticks : {kMajorTicks, kMinorTicks}) {
    if (areUsual(ribbon, ticks)) ribbon.setString(ticks.slot, {});
  }
  // Usual means offered for the old type, not equal to its first format. A day ribbon with any
  // format of category D gets MMM 'YY when it becomes a month, while a format from outside that
  // category is kept. This too must be settled before the next line changes the type.
  const bool isUsual =
      std::ranges::count(formatsFor(ribbon), ribbon.getString(RyRibbon::kDateOutputFormat),
                         &Choice<Text>::value) > 0;
  ribbon.setString(RyRibbon::kType, std::get<Text>(type));
  const TextView format = formatOf(ribbon).format;
  if (isUsual && !format.empty()) ribbon.setString(RyRibbon::kDateOutputFormat, format);
  return true;
}

Column<RyRibbon>::Of<int> ticksOf(const Ticks& ticks) {
  // Reading goes through the getter, so the cell shows the number in use even if none was set.
  // Writing goes to the slot, which areUsual later compares with the ribbon's own number. The
  // ticks are captured by value, since the lambda outlives the parameter.
  return [ticks](RyRibbon& ribbon) -> Value<int> {
    return {[&ribbon, ticks] { return (ribbon.*ticks.get)(); }, number(ribbon, ticks.slot).set};
  };
}

Value<FontValue> fontOfRibbon(RyRibbon& ribbon) {
  const Value<FontValue> own = font({RyRibbon::kFontName, RyRibbon::kFontBody, RyRibbon::kFontSize,
                                     RyRibbon::kFontColor})(ribbon);
  // The background is not among the four font slots, so it is read from the highlight each time,
  // and the sample shows the text on the ribbon's current fill. Writing goes through own alone,
  // which knows only those four slots.
  return {[&ribbon, own] {
            FontValue shown = own.get();
            shown.backgroundColor =
                color(*ribbon.getHighlight(), app::RyHighlight::kBackgroundColor).get();
            return shown;
          },
          own.set};
}

Columns<RyRibbon> ribbonColumns(RyEditorHelper& list) {
  using In = Column<RyRibbon>;
  const app::RyCalendarHandler& calendars = list.context().project().getCalendarHandler();
  // Despite its name this also accepts a name for which no calendar is found, so that an entry
  // such as "<not specified>" isn't ruled out for lacking shifts. Only calendars that exist and
  // are of another type are left out.
  const auto hasShifts = [&calendars](RyRibbon&, const CellContent& name) {
    const app::RyCalendar* const calendar = calendars.find(std::get<Text>(name));
    return !calendar || calendar->getType() == app::CalendarType::shifts;
  };
  const KlBASpinControlInfo kTicks{.minimum = 1, .maximum = 10000};
  // The height is kept in hundredths of a millimetre: with the factor of 100 a stored 32000 reads
  // 320.0 mm, and a step of 10 is 0.1 mm.
  return joined<RyRibbon>({
      {
          indexColumn(list),
          In::choice(u"Type", text(RyRibbon::kType), textChoices(kRibbonTypes))
              .setBy(changeType)
              .width(110),
          In::choice(u"Position", text(RyRibbon::kPositions), textChoices(kRibbonPositions)),
          In::spin(
              u"Minimum height", number(RyRibbon::kExtent),
              {.format = u"%4.1f mm", .factor = 100, .step = 10, .minimum = 1, .maximum = 32000}),
          In::spin(u"Major ticks", ticksOf(kMajorTicks), kTicks),
          In::spin(u"Minor ticks", ticksOf(kMinorTicks), kTicks),
          In::pattern(u"Pattern", [](RyRibbon& ribbon) { return ribbon.getHighlight(); }),
          In::font(u"Font", fontOfRibbon).width(90),
          In::choice(u"Date format", text(RyRibbon::kDateOutputFormat), textChoices(kDateFormats))
              .offersIf([](RyRibbon& ribbon, const CellContent& format) {
                // The column knows the formats of all types, as its rows differ in type. This
                // narrows them for one row, so that a day ribbon is offered only those of category
                // D.
                return std::ranges::count(formatsFor(ribbon), std::get<Text>(format),
                                          &Choice<Text>::value) > 0;
              })
              .typedBy(readShownDateFormat)
              .width(100),
          In::choice(u"Unit separation", text(RyRibbon::kUnitSeparation),
                     textChoices(kUnitSeparations)),
          In::choice(u"Tick position", text(RyRibbon::kTickPosition),
                     textChoices(kTickPositions, u"T")),
          In::color(u"Tick color",
                    [](RyRibbon& ribbon) {
                      // The tick color is kept in the ribbon's highlight, as its separation line
                      // color, and not in the ribbon itself.
                      return color(*ribbon.getHighlight(), app::RyHighlight::kSeparationLineColor);
                    }),
          In::choice<Text>(u"Alignment", text(RyRibbon::kTextAlignment),
                           sidesAsSeen(textChoices(kAlignments).list(),
                                       list.context().dialog.desktop.rightToLeft)),
          In::choice(u"Serial annotation", text(RyRibbon::kSerialNumbers),
                     textChoices(kSerialAnnotations)),
      },
      referenceDateColumns<RyRibbon>(list),
      {
          In::choice(u"Calendar", text(RyRibbon::kCalendarName),
                     list.context().names(ElementType::calendar).with(u"<not specified>", {}))
              .offersIf(hasShifts)
              .width(110),
          observeDST<RyRibbon>(),
      },
  });
}

// Grids

// Whether something of it can depend on the data of a row.
enum class Mapped { no, yes };

template <Mapped mapped>
Column<RyGrid> lookColumn(const Column<RyGrid>& look) {
  // Only the grids of rows let their look depend on maps. The width is the same for both lists.
  return (mapped == Mapped::yes ? look.withMaps() : look).width(90);
}

template <Mapped mapped>
Columns<RyGrid> firstColumns(RyEditorHelper& list) {
  using In = Column<RyGrid>;
  const In isVisible = In::check(u"Visible", yesNo(RyGrid::kVisible));
  // The list of a section starts with an index column. The one for rows has none, and its
  // visibility can instead be decided by a data field and a text map.
  if constexpr (mapped == Mapped::no) return {indexColumn(list), isVisible};
  return {isVisible.mappedBy(
      mapping(RyGrid::kVisibleField, RyGrid::kVisibleFieldMap, app::MapKind::text))};
}

template <Mapped mapped>
Column<RyGrid> lineColumn() {
  const auto look = [](RyGrid& grid) { return grid.getHighlight(); };
  return lookColumn<mapped>(Column<RyGrid>::line(u"Line type", look).orNoLine());
}

Column<RyGrid> priorityColumn() {
  return Column<RyGrid>::spin(u"Priority", number(RyGrid::kDrawingPriority),
                              {.minimum = -100, .maximum = 100});
}

// Such as "2 Months".
KlBASpinControlInfo intervalOf(RyGrid& grid) {
  // The format is built for each grid because the name of its unit is part of it, so the text
  // after the number follows the Type column. The range of 1 to 100 is the same for each unit.
  return {.format = u"%d " + textChoices(kRibbonTypes).show(grid.getString(RyGrid::kUnit)),
          .minimum = 1,
          .maximum = 100};
}

Value<vocabulary::NinePoint> labelAlignment(RyGrid& grid) {
  using vocabulary::NinePoint;
  // The attribute holds the alignment as a number that must agree with the values of NinePoint,
  // since it is cast both ways without a table. The column offers only left, center and right.
  const Value<int> own = symbol(grid, RyGrid::kHorAlignment);
  return {[own] { return static_cast<NinePoint>(own.get()); },
          [own](NinePoint to) { own.set(int(to)); }};
}

template <Mapped mapped>
Columns<RyGrid> lineGridColumns(RyEditorHelper& list) {
  using In = Column<RyGrid>;
  using enum vocabulary::NinePoint;
  // The same accessor serves the cell and its chooser button, so that both read and write one
  // attribute.
  const auto format = text(RyGrid::kFormatName);
  EditContext& context = list.context();
  // The three checks for top, center and bottom share the attribute kVerPositions and are told
  // apart by the index 0, 1 or 2. They are separate checks and not one choice, so labels can be
  // asked for at several heights at once.
  return joined<RyGrid>({
      firstColumns<mapped>(list),
      {
          In::choice(u"Type", text(RyGrid::kUnit), textChoices(kRibbonTypes, u"G")).width(110),
          In::spin(u"Interval", number(RyGrid::kPeriod), {}).limitedBy(intervalOf).width(100),
          lineColumn<mapped>(),
          priorityColumn(),
      },
      referenceDateColumns<RyGrid>(list),
      {
          observeDST<RyGrid>(),
          In::check(u"Snap target", yesNo(RyGrid::kCenterNotched)),
          In::choice(context.textOf(kElementHeading, ElementType::lineFormat), format,
                     context.names(ElementType::lineFormat).with(u"<not specified>", {}))
              .button(context.chooser<RyGrid>(ElementType::lineFormat, format))
              .width(110),
          In::check(u"Turn", yesNo(RyGrid::kTextRotate)),
          In::sample<vocabulary::NinePoint>(u"Alignment", ColumnKind::position, labelAlignment,
                                            {left, center, right}),
          In::check(u"At top", yesNo({RyGrid::kVerPositions, 0})),
          In::check(u"At center", yesNo({RyGrid::kVerPositions, 1})),
          In::check(u"At bottom", yesNo({RyGrid::kVerPositions, 2})),
      },
  });
}

template <Mapped mapped>
Columns<RyGrid> calendarGridColumns(RyEditorHelper& list) {
  using In = Column<RyGrid>;
  In calendar = In::choice(u"Calendar", text(RyGrid::kCalendarName),
                           list.context().names(ElementType::calendar).with(u"<not specified>", {}))
                    .width(120);
  // Only the grids of rows can take the name of their calendar from a data field and a map. For a
  // section the column stays a plain choice.
  if constexpr (mapped == Mapped::yes) {
    calendar = calendar.mappedBy(
        mapping(RyGrid::kCalendarNameField, RyGrid::kCalendarNameFieldMap, app::MapKind::text));
  }
  return joined<RyGrid>({
      firstColumns<mapped>(list),
      {
          calendar,
          lookColumn<mapped>(
              In::pattern(u"Pattern", [](RyGrid& grid) { return grid.getHighlight(); })),
          lineColumn<mapped>(),
          priorityColumn(),
          In::check(u"Use graphical attributes", yesNo(RyGrid::kUseHighlight)),
          In::check(u"Identifiable", yesNo(RyGrid::kIdentifiable)),
          In::check(u"Start snap target", yesNo(RyGrid::kLeftNotched)),
          In::check(u"End snap target", yesNo(RyGrid::kRightNotched)),
      },
  });
}

template <vocabulary::GridKind kind, Mapped mapped>
ElementKind grids() {
  // Both kinds of grid are RyGrid objects, so the kind decides here on the element type and the
  // column builder. It also goes into subType as a number.
  constexpr bool isOfCalendar = kind == vocabulary::GridKind::calendar;
  return {.type = isOfCalendar ? ElementType::calendarGrid : ElementType::lineGrid,
          .subType = int(kind),
          .columns = columnsOf<RyGrid>(isOfCalendar ? &calendarGridColumns<mapped>
                                                    : &lineGridColumns<mapped>),
          .hasNames = mapped == Mapped::yes,
          .appliesToAll = true,
          .texts = {.newName = kNewGrid}};
}

}  // namespace

// A new ribbon looks as solid as the others.
ElementKind timeRibbons() {
  // A section can't lose its last ribbon, as leastCount is 1. New ones start as day ribbons.
  return {.type = ElementType::ribbon,
          .subType = int(app::RibbonType::day),
          .columns = columnsOf<RyRibbon>(ribbonColumns),
          .hasNames = false,
          .leastCount = 1,
          .appliesToAll = true,
          .prepareNew =
              [](RyEditorHelper& list, app::RyAttribute& ribbon) {
                // The new ribbon is already in the list at this point, so there is an element 0.
                // If that is the new ribbon itself, there is no other to take the effect from.
                const app::RyAttribute& first = *list.getElement(0);
                if (&ribbon == &first) return;
                ribbon.setString(RyRibbon::k3DEffect, first.getString(RyRibbon::k3DEffect));
              },
          .texts = {.up = kPromoteRibbon, .down = kDemoteRibbon}};
}

ElementKind dateLineGrids() { return grids<vocabulary::GridKind::dateLines, Mapped::no>(); }
ElementKind calendarGrids() { return grids<vocabulary::GridKind::calendar, Mapped::no>(); }
ElementKind dateLineGridsOfRows() { return grids<vocabulary::GridKind::dateLines, Mapped::yes>(); }
ElementKind calendarGridsOfRows() { return grids<vocabulary::GridKind::calendar, Mapped::yes>(); }

}  // namespace ui
