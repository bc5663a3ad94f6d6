/*
 * Holds the settings of one stretch of a scale and, while it is installed, keeps an engine section
 * in step with them. installIntoAxis builds the engine section, hands the settings over through
 * apply, puts it into the axis and adds ribbons and grids. Later changes come through apply with a
 * change code, and uninstall takes it all back. Two members steer this: section_ is there while an
 * engine section exists, target_ once the axis has accepted it. A section of values also has its
 * unit height and number steps fitted to the length of the axis.
 */
#include "app/scales/section.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <optional>

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/resource_text.h"
#include "app/calendars/calendar_handler.h"
#include "app/elements/engine_settings.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "foundation/core/format_number.h"
#include "wrapper/calendars.h"
#include "wrapper/scales.h"

namespace app {
namespace {

constexpr double kDefaultUnitWidth = 100;
constexpr TextView kCollapseKey = u"CollapseCalendarName";

// The last three slots have no name because they are no plain entries: readExtras and writeExtras
// keep the collapse flag and the calendar name together in one entry.
constexpr Key kSectionKeys[] = {
    {.slot = RySection::kModificationAllowed, .name = u"ModificationAllowed", .fresh = u"YES"},
    {.slot = RySection::kBasicUnit,
     .name = u"BasicUnit",
     .ifEmpty = u"-1",
     .names = YCDefineContext::timeUnit,
     .interactive = true},
    {.slot = RySection::kBasicUnitWidth,
     .name = u"BasicUnitWidth",
     .fresh = u"100",
     .missing = u"100",
     .ifEmpty = u"1",
     .interactive = true},
    {.slot = RySection::kLongDoubleDivisor, .name = u"LongDoubleDivisor"},
    {.slot = RySection::kGreatestHeight, .name = u"GreatestHeight", .interactive = true},
    {.slot = RySection::kCollapse},
    {.slot = RySection::kCollapseCalendarName},
    {.slot = RySection::kStartDate},
};

const KeyTable& sectionKeys() {
  // Allocated once and never deleted, so the reference handed to the base stays valid even for a
  // section that is destroyed while the program ends.
  static const KeyTable& table =
      *new KeyTable(kSectionKeys, {.lastCompared = RySection::kBasicUnit});
  return table;
}

// clang-format off
constexpr Setting<SectionAttr> kNumericSectionSettings[] = {
    {.slot = RySection::kLongDoubleDivisor, .attribute = SectionAttr::valueUnitDivisor,
     .when = isPositive},
    {.slot = RySection::kBasicUnit, .attribute = SectionAttr::valueUnit, .when = isPositive,
     .otherwise = 1},
};
// clang-format on

// A day or less.
std::optional<TimeUnit> readBasicUnit(const Text& name) {
  const std::optional<int> unit = RyDefineMapper::getValueIn(YCDefineContext::timeUnit, name);
  // An empty optional compares as less than any number, so an unknown name gives none, just like a
  // longer unit, whose number is smaller than that of the day.
  return unit >= int(TimeUnit::day) ? std::optional(static_cast<TimeUnit>(*unit)) : std::nullopt;
}

// The texts are numbered in the order of the units, so the unit after the day gets 11395. A longer
// unit would lead to a number before the first of these texts.
TextView wordForUnit(TimeUnit unit) {
  constexpr int kDayText = 11394;  // "day"; hour, minute and second follow
  return loadString(kDayText + int(unit) - int(TimeUnit::day));
}

GridKind lineGridKindOf(SectionKind kind) {
  return kind == SectionKind::numeric ? GridKind::numericLines : GridKind::dateLines;
}

// Where the values of a histogram begin depends on the steps between their numbers.
void followSteps(RyBarChart& chart) {
  RyHistogramHandler* const histograms = chart.getHistogramHandler();
  if (!histograms) return;
  for (RyHistogram& histogram : *histograms) histogram.getCurveHandler().requestFinish();
}

// 1, 2, 5, 10, 20 and so on.
int roundStep(double least) {
  // For 450, the powers 1 and 10 offer no more than 50, then 100 and 200 are too small and 500 is
  // returned. A number of 1 or less gives 1.
  for (int64_t power = 1; power < INT_MAX / 10; power *= 10) {
    for (const int digit : {1, 2, 5}) {
      if (digit * power >= least) return static_cast<int>(digit * power);
    }
  }
  return INT_MAX / 10;
}

// An axis sorts a section in before one with the same start. It belongs behind it.
bool appendSection(GfAxis& axis, GfSection& section) {
  const auto add = [&] { return axis.set(AxisAttr::addSection, &section) == Result::ok; };
  const std::vector<GfSection*> before = axis.getAll(AxisAttr::firstSection, AxisAttr::nextSection);
  if (before.empty() || section.get(SectionAttr::kind) != SectionKind::time) return add();

  const uint32_t start = section.get(SectionAttr::startTime);
  // If both start at 1000, the new one is added with 1001, which sorts it behind, and then gets
  // its 1000 back. Only the last section is compared, so a tie with an earlier one goes unnoticed.
  const bool isTied = start == before.back()->get(SectionAttr::startTime);
  if (!isTied || start >= axis.get(AxisAttr::endTime)) return add();
  section.set(SectionAttr::startTime, start + 1);
  return add() && section.set(SectionAttr::startTime, start) == Result::ok;
}

}  // namespace

RySection::RySection(SectionKind kind)
    : RyAttribute(sectionKeys()),
      ribbons_({.type = ElementType::ribbon, .baseName = u"Ribbon"}),
      lineGrids_(lineGridKindOf(kind)) {
  setElementSubType(int(kind));
}

// The engine section and the target are left out: a copy has the same settings, ribbons and grids
// but is not installed.
RySection::RySection(const RySection& other)
    : RyAttribute(other),
      ribbons_(other.ribbons_),
      lineGrids_(other.lineGrids_),
      calendarGrids_(other.calendarGrids_) {}

// Must run while the ribbons and grids still exist. Members are destroyed in reverse order, so
// section_ would otherwise go first, with the axis still holding it.
RySection::~RySection() { uninstall(); }

// Its ribbons and grids

RyGridHandler* RySection::getGridHandler(GridKind kind) {
  if (kind == GridKind::dateLines || kind == GridKind::numericLines) return &lineGrids_;
  return kind == GridKind::calendar && isOfTime() ? &calendarGrids_ : nullptr;
}

// A section of values owns a calendar list too, but it is left out here, so the loops that
// install, read or write grids pass it by.
std::vector<RyGridHandler*> RySection::gridHandlers() {
  if (isOfTime()) return {&lineGrids_, &calendarGrids_};
  return {&lineGrids_};
}

bool RySection::getRibbons3DEffect() const {
  return !ribbons_.isEmpty() && ribbons_.at(0)->evaluateYesNoString(RyRibbon::k3DEffect);
}

bool RySection::setRibbons3DEffect(bool on) {
  for (RyRibbon& ribbon : ribbons_) ribbon.setYesNoString(RyRibbon::k3DEffect, on);
  return !ribbons_.isEmpty();
}

bool RySection::getGridsVisible(GridKind kind) {
  const RyGridHandler* const grids = getGridHandler(kind);
  return grids && !grids->isEmpty() && grids->at(0)->isVisible();
}

bool RySection::setGridsVisible(bool visible, GridKind kind) {
  const RyGridHandler* const grids = getGridHandler(kind);
  if (!grids) return false;
  for (RyGrid& grid : *grids) grid.setYesNoString(RyGrid::kVisible, visible);
  return !grids->isEmpty();
}

// Its values

Text RySection::getBasicUnitWidthFormat() const {
  // A unit that is unknown or longer than a day falls back to the day, so there is a text for it
  // in any case.
  const TimeUnit unit = readBasicUnit(getString(kBasicUnit)).value_or(TimeUnit::day);
  return u"%4.2f mm/" + Text(wordForUnit(unit));
}

uint32_t RySection::getStartTime(const GfObject& context) const {
  const Text& date = getString(kStartDate);
  return date.empty() ? 0 : RyTool::dateStringToULong(context, date);
}

void RySection::setStartTime(const GfObject& context, uint32_t time) {
  // No time is kept as an empty text, which getStartTime turns back into 0 without converting a
  // date.
  setString(kStartDate, time == 0 ? Text() : RyTool::dateULongToString(context, time));
}

// The given sub type is ignored and the present one passed on, because the ribbons and grids below
// depend on it.
void RySection::setDefaults(int) {
  RyAttribute::setDefaults(getElementSubType());
  setString(kBasicUnit, isOfTime() ? u"YC_DAY" : u"1");
  ribbons_.deleteAllElements();
  if (isOfTime()) {
    ribbons_.addWithDefaults({}, int(RibbonType::month));
    ribbons_.addWithDefaults({}, int(RibbonType::day));
  } else {
    setString(kLongDoubleDivisor, u"1");
    // The ten values of a new histogram can be read, and more of them get no higher.
    setString(kBasicUnitWidth, u"300");
    // The height goes last, since slotChanged empties it when the unit or its width changes. With
    // 300 for each value, 3000 is reached at ten values.
    setString(kGreatestHeight, u"3000");
    ribbons_.addWithDefaults({}, int(RibbonType::numeric));
  }
  for (RyGridHandler* const grids : gridHandlers()) {
    grids->deleteAllElements();
    grids->addWithDefaults({});
  }
}

void RySection::setName(TextView name) {
  RyAttribute::setName(name);
  RyTool::renumberElements(getName() + u"Ribbon", ribbons_.getElementList());
  RyTool::renumberElements(getName() + u"LineGrid", lineGrids_.getElementList());
  RyTool::renumberElements(getName() + u"CalendarGrid", calendarGrids_.getElementList());
}

void RySection::rescale(int divisorSlot, int divisor) {
  // The unit is converted while the former divisor is still in its slot; the next step overwrites
  // it.
  rescaleByFactor(kBasicUnit, divisorSlot, divisor);
  setInt(divisorSlot, divisor);
}

// The configuration

std::vector<OwnedPart> RySection::parts(TextView section) {
  std::vector<OwnedPart> all{
      {.list = &ribbons_, .section = Text(section) + u"Ribbon", .required = true}};
  for (RyGridHandler* const grids : gridHandlers()) {
    all.push_back({.list = grids, .section = Text(section) + Text(grids->getKindName())});
  }
  return all;
}

void RySection::readExtras(KlBAIniFile& ini) {
  // The engine gets no unit longer than a day, so such a unit, or an unreadable one, is replaced
  // here and not only skipped in apply.
  if (isOfTime() && !readBasicUnit(getString(kBasicUnit))) setString(kBasicUnit, u"YC_DAY");
  Text calendarName;
  // This call fills calendarName besides returning the flag, so the name can be stored only
  // afterwards.
  setYesNoString(kCollapse, ini.readYesNoPrefixedString(kCollapseKey, false, calendarName));
  setString(kCollapseCalendarName, calendarName);
}

void RySection::writeExtras(KlBAIniFile& ini) const {
  ini.writeYesNoPrefixedString(kCollapseKey, evaluateYesNoString(kCollapse),
                               getString(kCollapseCalendarName));
}

void RySection::afterReading() {
  // A section of values that was read without grids gets a hidden one. Without it, setGridsVisible
  // would have nothing to switch on and return false.
  if (isOfTime() || !lineGrids_.isEmpty()) return;
  lineGrids_.addWithDefaults({}).setYesNoString(RyGrid::kVisible, false);
}

void RySection::readGrids(KlBAIniFile& ini, TextView section) {
  for (RyGridHandler* const grids : gridHandlers()) {
    // The handler works under its own base name, so this is set before reading. The name stays
    // with the handler afterwards.
    grids->setSectionBaseName(Text(section) + Text(grids->getKindName()));
    grids->readSettings(ini);
  }
}

void RySection::writeGrids(KlBAIniFile& ini, TextView section) {
  for (RyGridHandler* const grids : gridHandlers()) {
    grids->setSectionBaseName(Text(section) + Text(grids->getKindName()));
    grids->writeSettings(ini);
  }
}

// In the engine

GfObject* RySection::getGfObject() const { return section_.get(); }

void RySection::installIntoAxis(RyBarChart& chart, const ScaleInChart& target) {
  // Makes a repeated call possible: what is left of a former installation is removed before
  // section_ is replaced.
  uninstall();
  section_ = std::make_unique<GfSection>(chart.getGfProject(), getKind());
  if (isOfTime()) {
    section_->set(SectionAttr::marksHiddenTime, true);
  } else {
    section_->set(SectionAttr::startValue, target.axis.get(AxisAttr::startValue));
  }
  // Comes before the section is added, because appendSection needs the start time to find its
  // place. As target_ is not set yet, the fitting within apply does nothing.
  apply(chart);
  // When the axis refuses the section, it is dropped before target_, ribbons or grids are touched,
  // and the object counts as not installed.
  if (!appendSection(target.axis, *section_)) return section_.reset();
  target_.emplace(target);
  installRibbons(chart);
  for (RyGridHandler* const grids : gridHandlers()) grids->installGrids(chart, *section_);
  // Only now are the ribbons and grids in the engine and target_ known, so that the steps can be
  // widened for the length of the axis.
  fitToAxis();
}

// Each goes to the end, so that they keep their order also where they were there before.
void RySection::installRibbons(RyBarChart& chart) {
  for (RyRibbon& ribbon : ribbons_) {
    const Text& positions = ribbon.getString(RyRibbon::kPositions);
    // Any text other than Bottom or None means the top. A ribbon whose place has no scale is left
    // out.
    GfScale* const scale = positions == u"Bottom" ? target_->bottom : target_->top;
    if (scale && positions != u"None") ribbon.insertIntoScale(chart, *scale, *section_);
  }
}

void RySection::applyToRibbon(RyBarChart& chart, RyRibbon& ribbon, int change) {
  if (!section_) return;
  // One ribbon alone cannot be put back in its place, so all are inserted again. The fitting
  // follows in both cases, because the ribbon may have returned to the step that was set for it.
  ribbon.needsRebuilding(change) ? installRibbons(chart) : void(ribbon.apply(chart, change));
  fitToAxis();
}

bool RySection::uninstall() {
  if (!section_) return false;
  // The order is the reverse of installing: ribbons and grids leave first, then the axis lets go
  // of the section, and only then is it freed.
  for (RyRibbon& ribbon : ribbons_) ribbon.removeFromScale();
  for (RyGridHandler* const grids : gridHandlers()) grids->removeGrids();
  if (target_) target_->axis.set(AxisAttr::removeSection, section_.get());
  target_.reset();
  section_.reset();
  return true;
}

// Takes the set height of a value or, if lower, its share of kGreatestHeight, and derives the step
// from it. With a unit of 1, a width of 300 and 3000 in all, 100 values get 30 each; a number
// needs 400 / 30, about 13.3 values, so the step is 20. Ten values keep 300 and get a step of 2.
// The unit counts as at least 1, which rules out a division by 0.
std::optional<RySection::ValueFit> RySection::findFit(int64_t count) const {
  constexpr double kLeastStep = 400;  // room for a number
  const int greatest = getInt(kGreatestHeight);
  if (greatest < 1 || count < 1) return std::nullopt;
  const int unit = std::max(getIntWithDefault(kBasicUnit, 1), 1);
  const double usual = getDoubleWithDefault(kBasicUnitWidth, kDefaultUnitWidth) / unit;
  const double height = std::min(usual, greatest / static_cast<double>(count));
  return ValueFit{height * unit, roundStep(kLeastStep / height)};
}

void RySection::fitValues(int64_t count) {
  const std::optional<ValueFit> fit = findFit(count);
  if (!section_ || !fit) return;
  section_->setBasicUnitWidth(fit->unitHeight);
  // Ribbons and lines get the same step, so that lines and numbers stay together.
  for (RyRibbon& ribbon : ribbons_) ribbon.widenSteps(fit->step);
  for (RyGrid& grid : lineGrids_) grid.widenSteps(fit->step);
}

void RySection::fitToAxis() {
  if (isOfTime() || !target_) return;
  // Subtracted in 64 bits, since the distance from a very low to a very high value may not fit
  // into 32.
  fitValues(int64_t{target_->axis.get(AxisAttr::endValue)} -
            target_->axis.get(AxisAttr::startValue));
}

void RySection::stretchUnitTo(double width) {
  setString(kBasicUnitWidth, fromUtf8(foundation::formatNumber("%g", width)));
  // Setting the width has just emptied the height. A huge one in its place no longer limits the
  // units in practice, but findFit still gives a result and the steps keep following. The text has
  // six significant digits.
  if (!isOfTime()) setInt(kGreatestHeight, INT_MAX);
}

int32_t RySection::toWholeStep(int32_t lowest, int32_t highest) const {
  int64_t start = lowest;
  // A lower start means more values, which may need a wider step, so this repeats until the step
  // stays the same. With 3000 for all and a width of 300, -7 to 93 gives a step of 20 and a start
  // of -20; the 113 values from there still need 20, and -20 is returned.
  for (int step = 1;;) {
    const std::optional<ValueFit> fit = findFit(highest - start);
    if (!fit || fit->step == step) break;
    step = fit->step;
    // Rounds down also below zero, where a whole-number division would turn -7 / 20 into 0, above
    // the lowest value.
    start = static_cast<int64_t>(std::floor(static_cast<double>(start) / step)) * step;
  }
  return static_cast<int32_t>(std::max<int64_t>(start, INT32_MIN));
}

void RySection::slotChanged(Slot slot) {
  // A unit or width that is set ends the automatic fitting. Emptying the height comes back here
  // with its own slot and stops at this line.
  if (getInt(kGreatestHeight) < 1 || (slot != kBasicUnit && slot != kBasicUnitWidth)) return;
  setString(kGreatestHeight, {});
  for (RyRibbon& ribbon : ribbons_) ribbon.widenSteps(1);  // to those that are set
  for (RyGrid& grid : lineGrids_) grid.widenSteps(1);
}

double RySection::getUnitWidth() const {
  const double width = getDoubleWithDefault(kBasicUnitWidth, kDefaultUnitWidth);
  // A width of 0 or less counts like a missing one.
  return width > 0 ? width : kDefaultUnitWidth;
}

bool RySection::isNarrowed() const {
  return section_ && section_->getBasicUnitWidth() < getUnitWidth();
}

bool RySection::apply(RyBarChart& chart, int change) {
  if (!section_) return false;
  if (isOfTime()) {
    // Without a start date, the engine section keeps the start that it has.
    const uint32_t start = concerns(change, {kStartDate}) ? getStartTime(*section_) : 0;
    if (start != 0) section_->set(SectionAttr::startTime, start);
    const std::optional<TimeUnit> unit = readBasicUnit(getString(kBasicUnit));
    if (unit && concerns(change, {kBasicUnit})) section_->set(SectionAttr::timeUnit, *unit);
    if (concerns(change, {kCollapse})) reassignCalendar(CalendarUser::collapsing, chart);
  } else if (concerns(change, {kBasicUnit, kLongDoubleDivisor, kNumericUnitChange})) {
    // Unit and divisor are handed over together whichever of them changed. Numbers that are not
    // positive are held back, and the unit then becomes 1.
    applySettings<SectionAttr>(kNumericSectionSettings, *this, kAllSlots, chart.getClient(),
                               *section_);
  }
  // A width that was too much for the former unit may fit now.
  if (concerns(change, {kBasicUnitWidth, kBasicUnit, kNumericUnitChange})) {
    section_->setBasicUnitWidth(getUnitWidth());
    // Not while installing, which hands over all slots at once; only a later change has to reach
    // the curves.
    if (!isOfTime() && change != kAllSlots) followSteps(chart);
  }
  // Must follow the width set above, which would otherwise overwrite the fitted height.
  if (concerns(change, {kBasicUnitWidth, kGreatestHeight})) fitToAxis();
  return true;
}

void RySection::reassignCalendar(CalendarUser user, RyBarChart& chart, RyCalendar* given) {
  if (!section_ || !isOfTime()) return;
  RyCalendarHandler& calendars = chart.getProject().getCalendarHandler();
  switch (user) {
    case CalendarUser::collapsing:
      // Here the given calendar plays no part: collapsing follows the current one, and without
      // collapsing the engine gets none.
      section_->set(SectionAttr::calendar, evaluateYesNoString(kCollapse)
                                               ? calendars.getCurrCalendar().getGfCalendar()
                                               : nullptr);
      break;
    case CalendarUser::ribbons:
      for (RyRibbon& ribbon : ribbons_) ribbon.reassignCalendar(calendars, given);
      break;
    case CalendarUser::grids:
      for (RyGrid& grid : calendarGrids_) grid.assignCalendar(chart, given);
  }
}

void RySection::notifyCalendar(CalendarUser user, const GfCalendar* removed) {
  if (!section_ || !isOfTime()) return;
  switch (user) {
    case CalendarUser::collapsing:
      // The setting itself stays, so a later reassignCalendar can hide the time without work
      // again.
      section_->set(SectionAttr::calendar, nullptr);
      break;
    case CalendarUser::ribbons:
      for (RyRibbon& ribbon : ribbons_) ribbon.calendarRemoved(removed);
      break;
    case CalendarUser::grids:
      for (RyGrid& grid : calendarGrids_) grid.releaseCalendar(removed);
  }
}

// RySectionHandler

RySectionHandler::RySectionHandler(SectionKind kind)
    : ElementHandler({.type = ElementType::section, .baseName = u"Section"}), kind_(kind) {}

std::unique_ptr<RyAttribute> RySectionHandler::newElement() const {
  return std::make_unique<RySection>(kind_);
}

// The defaults come first, because setName numbers the ribbons and grids that are in the lists by
// then.
bool RySectionHandler::initializeDefaultElement(RyAttribute& element) {
  element.setDefaults();
  element.setName(u"Standard");
  return true;
}

}  // namespace app
