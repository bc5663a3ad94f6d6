/*
 * Draws lines at regular dates or values and the shading of calendars, in a section, in rows and
 * over histograms. A RyGrid holds the settings and hands them to its main object in the engine and
 * to the copies made for rows and histograms. RyGridHandler installs the grids of one kind into a
 * section; later changes go through applyElement, which also updates the proxies and has copies
 * renewed where needed. A proxy is a visible duplicate of a pattern grid whose calendar comes from
 * the row or histogram that draws it. removeGrids drops the proxies and the engine objects
 * together.
 */
#include "app/scales/grids/grid.h"
#include "app/settings/parameters.h"

#include <algorithm>

#include "app/calendars/calendar_handler.h"
#include "app/elements/engine_settings.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/histogram.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/document/project.h"
#include "app/scales/reference_date.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"
#include "wrapper/scales.h"

namespace app {
namespace {

// What proxies have in place of a calendar's name.
constexpr TextView kCalendarOfRow = u"<CALENDAR_INQUIRED_FROM_GROUPING>";
// takesCalendarFromUser treats both texts like an empty name, and takeValues writes them over
// whatever name the pattern had.
constexpr TextView kCalendarOfHistogram = u"<CALENDAR_INQUIRED_FROM_HISTOGRAM>";

enum class GridVariant { lines, calendar };
constexpr Variants kOfCalendarGrids = variantsOf(GridVariant::calendar);

// clang-format off
constexpr Key kGridKeys[] = {
    {.slot = RyGrid::kUnit, .name = u"Unit", .ifEmpty = u"YC_MONTH",
     .names = YCDefineContext::timeUnit},
    {.slot = RyGrid::kPeriod, .name = u"Period", .ifEmpty = u"1"},
    {.slot = RyGrid::kLongDoubleDivisor, .name = u"LongDoubleDivisor"},
    {.slot = RyGrid::kUseHighlight, .name = u"UseHighlight", .names = YCDefineContext::yesNo},
    {.slot = RyGrid::kObserveDST, .name = u"ObserveDST", .ifEmpty = u"YC_NOT_SET",
     .names = YCDefineContext::yesNoOrNotSet},
    {.slot = RyGrid::kCalendarName, .name = u"CalendarName", .refersTo = ElementType::calendar,
     .variants = kOfCalendarGrids},
    {.slot = RyGrid::kCalendarNameField, .name = u"CalendarNameField", .kind = Key::dataField,
     .variants = kOfCalendarGrids},
    {.slot = RyGrid::kCalendarNameFieldMap, .name = u"CalendarNameFieldMap",
     .refersTo = ElementType::map, .variants = kOfCalendarGrids},
};

// A period of 0 or −3 becomes 1, while 4 stays 4, so the engine gets a step of one unit at least.
constexpr int atLeastOne(int period) { return std::max(period, 1); }

constexpr Conversion kSymbolic = Conversion::symbolicName;
constexpr Setting<GridAttr> kDateLineGridSettings[] = {
    {.slot = RyGrid::kUnit, .attribute = GridAttr::unit, .as = kSymbolic},
    {.slot = RyGrid::kPeriod, .attribute = GridAttr::period, .adjust = atLeastOne},
    {.slot = RyGrid::kObserveDST, .attribute = GridAttr::daylightSaving, .as = kSymbolic},
    {.slot = RyGrid::kAdjustToReferenceDate, .attribute = GridAttr::alignsToReference,
     .as = Conversion::yesNo},
    {.slot = RyGrid::kCenterNotched, .attribute = GridAttr::snapTarget, .as = Conversion::yesNo},
};
// Unit and divisor are passed on only when positive. Together they give the distance of the lines:
// unit 25 with divisor 10 stands for steps of 2.5.
constexpr Setting<GridAttr> kNumericGridSettings[] = {
    {.slot = RyGrid::kLongDoubleDivisor, .attribute = GridAttr::divisor, .when = isPositive},
    {.slot = RyGrid::kUnit, .attribute = GridAttr::interval, .when = isPositive},
};
constexpr Setting<GridAttr> kCalendarGridSettings[] = {
    {.slot = RyGrid::kLeftNotched, .attribute = GridAttr::snapsToStarts, .as = Conversion::yesNo},
    {.slot = RyGrid::kRightNotched, .attribute = GridAttr::snapsToEnds, .as = Conversion::yesNo},
};
// clang-format on

struct FreshGrid {
  GridKind kind;
  // setDefaults writes empty texts as well, so that no value of an earlier kind stays behind in
  // the slot.
  TextView unit, divisor, priority, visible, useReferenceDate;
  TextView lineColor, lineType, fillPattern, fillColor;
};

// clang-format off
constexpr FreshGrid kFreshGrids[] = {
    {GridKind::dateLines,    u"YC_MONTH", {},   u"-50",  u"YES", u"NO",
     u"RGB(0,0,0)", u"YC_SOLID",  u"YC_NO_PATTERN", {}},
    {GridKind::numericLines, u"2",        u"1", u"-50",  u"YES", {},
     {},            u"YC_DOTTED", u"YC_NO_PATTERN", {}},
    {GridKind::calendar,     {},          {},   u"-100", u"NO",  {},
     {},            u"YC_NONE",   u"YC_NO_PATTERN", u"RGB(240,240,240)"},
};
// clang-format on

GfGrid& asGrid(GfGridAndLineBase& object) { return static_cast<GfGrid&>(object); }

}  // namespace

const KeyTable& RyGrid::gridKeys() {
  // The table is allocated and not destroyed, so grids that are still alive while the program ends
  // can read their keys. Its base adds the slots that grids and lines share.
  static const KeyTable& table = *new KeyTable(kGridKeys, {.base = &commonKeys()});
  return table;
}

RyGrid::RyGrid(GridKind kind) : RyGridAndLineBase(gridKeys()) {
  RyGrid::setElementSubType(int(kind));
}

void RyGrid::setElementSubType(int subType) {
  RyGridAndLineBase::setElementSubType(subType);
  // The variant decides whether the calendar slots belong to this grid, so it has to follow each
  // change of the sub type.
  setVariant(getKind() == GridKind::calendar ? GridVariant::calendar : GridVariant::lines);
}

void RyGrid::setDefaults(int subType) {
  RyGridAndLineBase::setDefaults(subType == kNoSubType ? getElementSubType() : subType);
  RyHighlight& look = *getHighlight();
  look.setLineThickness(1);
  const FreshGrid* const fresh = std::ranges::find(kFreshGrids, getKind(), &FreshGrid::kind);
  if (fresh == std::end(kFreshGrids)) return;
  setString(kUnit, fresh->unit);
  setString(kLongDoubleDivisor, fresh->divisor);
  setString(kDrawingPriority, fresh->priority);
  setString(kVisible, fresh->visible);
  setString(kUseReferenceDate, fresh->useReferenceDate);
  look.setString(RyHighlight::kLineColor, fresh->lineColor);
  look.setString(RyHighlight::kLineType, fresh->lineType);
  look.setString(RyHighlight::kFillPattern, fresh->fillPattern);
  look.setString(RyHighlight::kPatternBackground, fresh->fillColor);
}

void RyGrid::rescale(int divisorSlot, int divisor) {
  // This must come before the new divisor is stored, as the slot still holds the old one. Unit 2
  // with divisor 1 becomes 20 when the divisor goes to 10, still a step of 2.
  rescaleByFactor(kUnit, divisorSlot, divisor);
  setInt(divisorSlot, divisor);
}

// In the engine

GfGrid* RyGrid::getGfGrid() const { return static_cast<GfGrid*>(getGfGridAndLineBase()); }

std::vector<const GfGrid*> RyGrid::getGfGridAndCopies() const {
  std::vector<const GfGrid*> all;
  engine().forEach([&](GfGridAndLineBase& object) { all.push_back(&asGrid(object)); });
  return all;
}

bool RyGrid::outdatesCopies(int change) const {
  // Copies hold the calendar that was read for their row, so a new name, field or map can't be
  // passed on like a plain setting; the copies have to be made again.
  const bool ofCalendar =
      concerns(change, {kCalendarName, kCalendarNameField, kCalendarNameFieldMap});
  return (ofCalendar && engine().countCopies() > 0) || RyGridAndLineBase::outdatesCopies(change);
}

GridAndLineType RyGrid::getGridAndLineType() const {
  return getKind() == GridKind::calendar ? GridAndLineType::calendarGrid
                                         : GridAndLineType::lineGrid;
}

std::unique_ptr<GfGridAndLineBase> RyGrid::createGfObject(GfChart& chart) const {
  auto grid = std::make_unique<GfGrid>(chart, getKind());
  if (getKind() != GridKind::numericLines) {
    grid->set(GridAttr::collapseMarking,
              getKind() == GridKind::dateLines ? CollapseMarking::on : CollapseMarking::off);
  }
  return grid;
}

void RyGrid::widenSteps(int least) {
  leastStep_ = least;
  // With a least step of 5, a unit of 2 gives 5 and a unit of 10 stays 10. The slot keeps its 2,
  // which counts again once the least step is smaller.
  const int step = std::max(getInt(kUnit), least);
  engine().forEach(
      [step](GfGridAndLineBase& object) { asGrid(object).set(GridAttr::interval, step); });
}

void RyGrid::applyOwnSettings(const EngineContext& context, int change) {
  const auto applyRows = [&](std::span<const Setting<GridAttr>> rows, int which) {
    engine().forEach([&](GfGridAndLineBase& object) {
      applySettings<GridAttr>(rows, *this, which, context.client, asGrid(object));
    });
  };
  if (getKind() == GridKind::numericLines) {
    // kNumericUnitChange reports unit and divisor at once and is no slot itself, so the settings
    // run with kAllSlots and not with the change.
    if (concerns(change, {kUnit, kLongDoubleDivisor, kNumericUnitChange})) {
      applyRows(kNumericGridSettings, kAllSlots);
      // The settings have just written the bare unit as the interval, so the least step has to be
      // put on top again.
      if (leastStep_ > 1) widenSteps(leastStep_);
    }
  } else if (getKind() == GridKind::calendar) {
    applyRows(kCalendarGridSettings, change);
  } else {
    applyRows(kDateLineGridSettings, change);
    if (concerns(change, {kUseReferenceDate, kReferenceDate, kAdjustToReferenceDate})) {
      // The time is worked out once, from the main object, and given to the copies too, so that
      // lines in rows and in the section count from the same moment. install and apply see to it
      // that the main object exists.
      const uint32_t time =
          readReferenceDate(*getGfGrid(), *this, kUseReferenceDate, kReferenceDate);
      engine().forEach([time](auto& object) { asGrid(object).set(GridAttr::referenceTime, time); });
    }
    // Grids have no format of their own to offer, so only a named line format gives them labels.
    applyLabels(context, change, nullptr);
  }
}

// Calendars

void RyGrid::applyCalendar(RyBarChart& chart, int change) {
  // Field and map are left out because they matter to copies alone, for which outdatesCopies asks
  // for renewal.
  if (concerns(change, {kCalendarName, kUseHighlight})) assignCalendar(chart);
}

void RyGrid::showCalendar(RyBarChart& chart, GfGrid& grid, RyCalendar* calendar) const {
  const bool showsLooks = evaluateYesNoString(kUseHighlight);
  // The calendar registers its looks before the grid is given the project's set of them. Without
  // kUseHighlight the set is detached.
  if (calendar && showsLooks) calendar->registerIntervalHighlights(chart);
  RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  grid.set(GridAttr::appearances, showsLooks ? &calendars.getIntervalHighlights() : nullptr);
  grid.set(GridAttr::calendar, calendar ? calendar->getGfCalendar() : nullptr);
}

bool RyGrid::takesCalendarFromUser() const {
  const Text& name = getString(kCalendarName);
  return getInt(kCalendarNameField) >= 0 || name.empty() || name == kCalendarOfRow ||
         name == kCalendarOfHistogram;
}

void RyGrid::assignCalendar(RyBarChart& chart, RyCalendar* given) {
  if (!getGfGrid() || getKind() != GridKind::calendar) return;
  RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  const Text& name = getString(kCalendarName);
  RyCalendar* calendar = calendars.getCalendarByName(name);
  if (given) {
    // A given calendar goes to a grid that names none or just this one; a grid that names another
    // gets null from this call.
    calendar = name.empty() || name == given->getName() ? given : nullptr;
  } else if (name.empty() && inSection_) {
    // The current calendar steps in only for a grid installed in a section. One that exists just
    // for its copies leaves the choice to the rows.
    calendar = &calendars.getCurrCalendar();
  }
  showCalendar(chart, *getGfGrid(), calendar);
  engine().forEachCopy([&](GfGridAndLineBase& object) {
    GfGrid& copy = asGrid(object);
    // A copy whose calendar came from a row or histogram keeps it: it is found again by its engine
    // object and set anew, which brings the looks up to date.
    const GfCalendar* const own = copy.get(GridAttr::calendar);
    showCalendar(chart, copy, takesCalendarFromUser() ? calendars.findCalendar(own) : calendar);
  });
}

void RyGrid::releaseCalendar(const GfCalendar* calendar) {
  engine().forEach([calendar](GfGridAndLineBase& object) {
    GfGrid& grid = asGrid(object);
    if (!calendar || grid.get(GridAttr::calendar) == calendar)
      grid.set(GridAttr::calendar, nullptr);
  });
}

// By its own field, else by that of the group's level or of all nodes; without any, the current
// one.
Text RyGrid::readCalendarName(RyBarChart& chart, const RyLogicNode& node) {
  if (!takesCalendarFromUser()) return getString(kCalendarName);
  // A field that is set ends the search even if its text is empty, since only a missing field
  // yields no value.
  if (auto mapped = readMappedField(chart, node, kCalendarNameField, kCalendarNameFieldMap)) {
    return *mapped;
  }
  const RyBarGroup* const group = node.getHeadedGroup();
  // A node that heads no group has no level to ask. If the level gives −1 and the common field is
  // 4, entry 4 of the node names the calendar; if both are negative, the current calendar does.
  int field = group ? chart.getGroupHandler().getCalendarFieldOfLevel(group->getLevel()) : kNoField;
  if (field < 0)
    field = chart.getProject().getParameterData().getEncryptedYcDCEntry(PseudoField::calendar);
  if (field < 0) return chart.getProject().getCalendarHandler().getCurrCalendar().getName();
  return node.readEntry(field).value_or(u"");
}

void RyGrid::applyOwnData(RyBarChart& chart, RyLogicNode& node, GfGridAndLineBase& copy) {
  if (const GfAxis* const axis = chart.getTimeScaleHandler().getGfAxis()) {
    asGrid(copy).set(GridAttr::addAxisSections, axis);
  }
  if (getKind() != GridKind::calendar) return;
  const RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  showCalendar(chart, asGrid(copy), calendars.getCalendarByName(readCalendarName(chart, node)));
}

void RyGrid::showInHistogram(RyBarChart& chart, const RyHistogram& histogram,
                             const GfSection& section) {
  // Section and area are added to a copy and don't replace earlier ones, so the old copy goes
  // first. Otherwise a second call would leave the former area in place.
  forgetHistogram(histogram);
  GfGrid& copy = asGrid(provideCopy(chart, &histogram));
  const RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  showCalendar(chart, copy, calendars.getCalendarByName(histogram.getCalendarName()));
  copy.set(GridAttr::addSection, &section);
  copy.set(GridAttr::addArea, histogram.getCellRect());
}

void RyGrid::forgetHistogram(const RyHistogram& histogram) { engine().erase(&histogram); }

// RyGridHandler

RyGridHandler::RyGridHandler(GridKind kind)
    : ElementHandler(
          {.type = kind == GridKind::calendar ? ElementType::calendarGrid : ElementType::lineGrid}),
      kind_(kind) {
  setSectionBaseName(getKindName());
}

TextView RyGridHandler::getKindName() const {
  return kind_ == GridKind::calendar       ? u"CalendarGrid"
         : kind_ == GridKind::numericLines ? u"NumericGrid"
                                           : u"DateLineGrid";
}

std::unique_ptr<RyAttribute> RyGridHandler::newElement() const {
  return std::make_unique<RyGrid>(kind_);
}

std::unique_ptr<RyAttribute> RyGridHandler::newElementWithDefaults(TextView name, int) const {
  // The sub type passed in is ignored, since a handler keeps grids of its own kind only.
  return ElementHandler::newElementWithDefaults(name, int(kind_));
}

void RyGridHandler::installGrids(RyBarChart& chart, const GfSection& section) {
  isInTimeScale_ = kind_ != GridKind::numericLines;
  for (RyGrid& grid : *this) {
    // This has to be set before install, which leads to assignCalendar, where the flag lets a grid
    // without a calendar name take the current one.
    grid.inSection_ = true;
    grid.install(chart);
    grid.getGfGrid()->set(GridAttr::addSection, &section);
  }
}

void RyGridHandler::removeGrids() {
  isInTimeScale_ = false;
  // Destroying the proxies also takes their copies out of the engine and out of the nodes, through
  // the destructor of the base class.
  proxies_ = {};
  for (RyGrid& grid : *this) grid.removeGfObjects();
}

void RyGridHandler::applyElement(RyGrid& grid, RyBarChart& chart, int change) {
  grid.apply(chart, change);
  bool renewsCopies = grid.outdatesCopies(change);
  // Which grids are patterns goes by their visibility.
  if (isInTimeScale_ && concerns(change, {RyGrid::kVisible})) {
    // The loop below then finds no proxy to update; getProxyGrid picks the patterns anew when it
    // is next asked.
    proxies_ = {};
    renewsCopies = true;
  }
  for (const GridUser user : {GridUser::rows, GridUser::histograms}) {
    const Proxy& proxy = proxies_[int(user)];
    if (!proxy.grid || proxy.pattern.get() != &grid) continue;
    // apply reads the slots of the proxy, so the pattern's new values have to be there first.
    takeValues(*proxy.grid, grid, user);
    proxy.grid->apply(chart, change);
    renewsCopies |= proxy.grid->outdatesCopies(change);
  }
  if (renewsCopies) renewGridCopies(chart);
}

void RyGridHandler::applyToChart(RyBarChart& chart) {
  if (isInTimeScale_) return void(chart.getTimeScaleHandler().installCurrentScaleIntoChart());
  if (kind_ == GridKind::numericLines) return;
  for (RyGrid& grid : *this) grid.apply(chart);
  renewGridCopies(chart);
}

void RyGridHandler::takeValues(RyGrid& proxy, const RyGrid& pattern, GridUser user) {
  const auto copySlots = [](RyAttribute& to, const RyAttribute& from) {
    for (const Key& key : from.getKeyTable().keys())
      to.setString(key.slot, from.getString(key.slot));
  };
  copySlots(proxy, pattern);
  copySlots(*proxy.getHighlight(), *pattern.getHighlight());
  // Visibility and calendar name are set after the copying, which would otherwise bring back those
  // of the pattern.
  proxy.setString(RyGrid::kVisible, u"YC_YES");
  proxy.setString(RyGrid::kCalendarName,
                  user == GridUser::rows ? kCalendarOfRow : kCalendarOfHistogram);
}

RyGrid* RyGridHandler::getProxyGrid(GridUser user) {
  Proxy& proxy = proxies_[int(user)];
  if (proxy.grid) return proxy.grid.get();
  std::vector<RyGrid*> patterns;
  for (RyGrid& grid : *this) {
    if (!grid.isVisible()) patterns.push_back(&grid);
  }
  // A single visible grid gives no pattern, and the result is null; of three visible ones the
  // third serves.
  if (patterns.empty() && size() > 1) patterns = {at(size() - 1)};
  if (patterns.empty()) return nullptr;
  // With A and B invisible, rows draw A and histograms B. With A alone both draw it, each through
  // a proxy of its own.
  RyGrid& pattern = *patterns[user == GridUser::histograms && patterns.size() > 1 ? 1 : 0];
  proxy = {std::make_unique<RyGrid>(pattern), &pattern};
  takeValues(*proxy.grid, pattern, user);
  return proxy.grid.get();
}

RyGrid* RyGridHandler::findGrid(const GfObject& object) const {
  // Proxies are not elements of the handler, so searchElement would miss them.
  for (const Proxy& proxy : proxies_) {
    if (proxy.grid && proxy.grid->isShownBy(object)) return proxy.grid.get();
  }
  return static_cast<RyGrid*>(searchElement(object));
}

void RyGridHandler::forgetHistogram(const RyHistogram& histogram) {
  // The stored proxy is used directly because getProxyGrid might build one just to forget a
  // histogram.
  if (const auto& proxy = proxies_[int(GridUser::histograms)].grid)
    proxy->forgetHistogram(histogram);
}

}  // namespace app
