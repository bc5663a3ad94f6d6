/*
 * Gives the text slots of a curve typed meanings, keeps the points that were set, and exchanges
 * curve data with the engine. The engine's objects exist from installGfObjects() to
 * removeGfObjects(); without them, reading gives nothing and setting entries has no effect.
 * Entries go in through two containers with setEntries() and come back with readEntries(), on
 * which getValues(), getSumBefore() and getLevel() build. Overloads are fetched from the engine
 * one by one, noted as dates in a slot, and can later be read from there without searching again.
 */
#include "app/histograms/curve.h"

#include <algorithm>
#include <cmath>

#include "app/base/texts/number_text.h"
#include "app/histograms/older_curves.h"
#include "app/settings/date_converter.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

constexpr ElementType kOtherCurve = ElementType::curve;
// Says that no overloads were found, whereas an empty slot says that none have been noted yet.
constexpr TextView kNoOverloads = u"NONE";

// clang-format off
constexpr Key kCurveKeys[] = {
    {.slot = RyCurve::kFilterName, .name = u"FilterName", .refersTo = ElementType::filter,
     .keepsEmpty = true},
    {.slot = RyCurve::kLayerName, .name = u"LayerName", .refersTo = ElementType::layer,
     .keepsEmpty = true},
    {.slot = RyCurve::kUpdateBehaviorName, .name = u"UpdateBehaviorName",
     .refersTo = ElementType::updateBehavior, .keepsEmpty = true},
    {.slot = RyCurve::kStackReferenceCurve, .name = u"StackReferenceCurve", .refersTo = kOtherCurve,
     .keepsEmpty = true},
    {.slot = RyCurve::kFillReferenceCurve, .name = u"FillReferenceCurve", .refersTo = kOtherCurve,
     .keepsEmpty = true},
    {.slot = RyCurve::kFillReference2Curve, .name = u"FillReference2Curve", .refersTo = kOtherCurve,
     .keepsEmpty = true},
    {.slot = RyCurve::kDates, .name = u"Dates", .kind = Key::dataField, .list = true,
     .keepsEmpty = true},
    {.slot = RyCurve::kFields, .name = u"Fields", .kind = Key::dataField, .list = true,
     .keepsEmpty = true},
    {.slot = RyCurve::kTimeUnit, .name = u"TimeUnit", .fresh = u"YC_DAY", .ifEmpty = u"-1",
     .names = YCDefineContext::timeUnit, .keepsEmpty = true},
    {.slot = RyCurve::kTimeUnitsPerStep, .name = u"TimeUnitsPerStep", .fresh = u"1",
     .ifEmpty = u"1", .limits = {INT16_MIN, INT16_MAX}, .keepsEmpty = true},
    {.slot = RyCurve::kAccumulateValues, .name = u"AccumulateValues", .fresh = u"YC_NO",
     .keepsEmpty = true},
    {.slot = RyCurve::kValencyField, .name = u"Value", .kind = Key::dataField, .keepsEmpty = true},
    {.slot = RyCurve::kDetermination, .name = u"CurveDetermination", .fresh = u"SetExtern",
     .keepsEmpty = true},
    {.slot = RyCurve::kAddValue, .name = u"AddValue", .keepsEmpty = true},
    {.slot = RyCurve::kEquidistant, .name = u"SetCurveEquidistant", .fresh = u"NO",
     .keepsEmpty = true},
    {.slot = RyCurve::kDrawingPriority, .name = u"DrawingPriority", .keepsEmpty = true},
    {.slot = RyCurve::kVisible, .name = u"Visible", .fresh = u"YC_YES", .keepsEmpty = true},
    {.slot = RyCurve::kMoveCurvePointMode, .name = u"MoveCurvePointMode"},
    {.slot = RyCurve::kOverloadResultsCalendarName, .name = u"OverloadResultsCalendarName",
     .refersTo = ElementType::calendar},
    {.slot = RyCurve::kOverloads, .name = u"Overloads"},
};
// clang-format on

const KeyTable& curveKeys() {
  // Built at first use and never destroyed, so curves that go at the very end of the program still
  // have their table.
  static const KeyTable& table = *new KeyTable(kCurveKeys, {.lastCompared = RyCurve::kEquidistant});
  return table;
}

// The texts that the slot holds, used in both directions.
constexpr std::pair<Determination, TextView> kDeterminationNames[] = {
    {Determination::dates, u"Dates"},   {Determination::layer, u"Layer"},
    {Determination::containers, u"DC"}, {Determination::setExtern, u"SetExtern"},
    {Determination::fields, u"Fields"},
};

}  // namespace

// The curve refers to both containers. Members are destroyed in reverse order, so it has to stay
// the last one to go before them.
struct RyCurve::InEngine {
  InEngine(GfChart& chart, GfProject& project, CurveKind kind)
      : times(project), values(project), curve(chart, kind) {}

  // A curve that is summed from blocks has points of its own, and these are only its way in and
  // out.
  GfSetDataContainer times;
  GfSetDataContainer values;
  GfCurve curve;
};

RyCurve::RyCurve() : RyAttributeEx(curveKeys()) { setElementSubType(int(CurveKind::capacity)); }

// The engine's objects and the backup are not copied: a copy starts uninstalled and with no
// backup.
RyCurve::RyCurve(const RyCurve& other)
    : RyAttributeEx(other),
      highlight_(other.highlight_),
      additionalHighlight_(other.additionalHighlight_),
      points_(other.points_) {}

// Stands here because InEngine is complete only in this file.
RyCurve::~RyCurve() = default;

// Its values

Determination RyCurve::getCurveDeterminationType() const {
  for (const auto& [determination, name] : kDeterminationNames) {
    if (getString(kDetermination) == name) return determination;
  }
  // An empty or unknown text counts as determined by layer.
  return Determination::layer;
}

// A value that has no name in the table leaves the slot as it was.
void RyCurve::setCurveDeterminationType(Determination determination) {
  for (const auto& [known, name] : kDeterminationNames) {
    if (known == determination) setString(kDetermination, name);
  }
}

// `by` may combine several determinations; one in common is enough.
bool RyCurve::isDetermined(Determination by) const {
  return (getCurveDeterminationType() & by) != Determination::none;
}

std::optional<TimeUnit> RyCurve::getSetCurveTimeUnit() const {
  const auto unit = RyDefineMapper::getValueIn(YCDefineContext::timeUnit, getString(kTimeUnit));
  return unit ? std::optional(static_cast<TimeUnit>(*unit)) : std::nullopt;
}

// Takes the older spelling too, for texts that haven't gone through readExtras(), which replaces
// it.
std::optional<PointMove> readPointMove(TextView text) {
  if (text == kOlderNoPointMove) return PointMove::none;
  const std::optional<int> mode = RyDefineMapper::getValueIn(YCDefineContext::moveMode, text);
  return mode ? std::optional(static_cast<PointMove>(*mode)) : std::nullopt;
}

std::optional<PointMove> RyCurve::getMoveCurvePointMode() const {
  return readPointMove(getString(kMoveCurvePointMode));
}

void RyCurve::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType == kNoSubType ? int(CurveKind::capacity) : subType);
  completeHighlights();
}

void RyCurve::setName(TextView name) {
  RyAttributeEx::setName(name);
  additionalHighlight_.setName(name);
}

// Any index but that of the additional highlight gives the main one, so the answer is never null.
RyHighlight* RyCurve::getHighlight(int index) {
  return index == kAdditionalHighlight ? &additionalHighlight_ : &highlight_;
}

// Fills only the slots that are empty, so a look that was set stays.
void RyCurve::completeHighlights() {
  constexpr std::pair<Slot, TextView> kLook[] = {
      {RyHighlight::kPatternBackground, u"RGB(255,255,255)"},
      {RyHighlight::kBackgroundColor, u"RGB(0,0,0)"},
      {RyHighlight::kFillPattern, u"YC_NO_PATTERN"}};
  for (RyHighlight* const look : {&highlight_, &additionalHighlight_}) {
    for (const auto& [slot, text] : kLook) {
      if (look->getString(slot).empty()) look->setString(slot, text);
    }
  }
}

// The calendar's name stays in its slot, but counts only while there is a second reference curve
// for the fill.
Text RyCurve::getOverloadCalendarName() const {
  return getString(kFillReference2Curve).empty() ? Text() : getString(kOverloadResultsCalendarName);
}

std::vector<OwnedPart> RyCurve::parts(TextView section) {
  return {{.attribute = &highlight_, .section = curveHighlightSection(section), .required = true},
          {.attribute = &additionalHighlight_, .section = additionalHighlightSection(section)}};
}

void RyCurve::readExtras(KlBAIniFile& ini) {
  readSubType(ini, YCDefineContext::curveType);
  if (getString(kMoveCurvePointMode) == kOlderNoPointMove) setString(kMoveCurvePointMode, u"YC_NO");
}

void RyCurve::writeExtras(KlBAIniFile& ini) const { writeSubType(ini, YCDefineContext::curveType); }

// The points that were set

// Nobody edits them.
void RyCurve::followChanges(const RyAttribute& former, const RyAttribute& present) {
  RyAttributeEx::followChanges(former, present);
  // The cast relies on `present` being a curve too. Its points are taken over as a whole.
  points_ = static_cast<const RyCurve&>(present).points_;
}

void RyCurve::addPoint(uint32_t time, double value) {
  addValues(time, KlBATool::convertDToA(value));
}

// Appends without sorting and without looking for a point at the same time. If there are several,
// pointAt() finds the one added first, so modifyPoint() and deletePoint() concern only that one.
void RyCurve::addValues(uint32_t time, TextView values) {
  points_.push_back({time, Text(values)});
  setModified(true);
}

std::vector<SetPoint>::iterator RyCurve::pointAt(uint32_t time) {
  return std::ranges::find(points_, time, &SetPoint::time);
}

// `what` decides which arguments count: with PointMove::value the new time is ignored, with
// PointMove::time the value. False means that there is no point at `time`.
bool RyCurve::modifyPoint(uint32_t time, uint32_t newTime, double value, PointMove what) {
  const auto point = pointAt(time);
  if (point == points_.end()) return false;
  if (what == PointMove::time || what == PointMove::both) point->time = newTime;
  if (what == PointMove::value || what == PointMove::both)
    point->values = KlBATool::convertDToA(value);
  setModified(true);
  return true;
}

bool RyCurve::deletePoint(uint32_t time) {
  const auto point = pointAt(time);
  if (point == points_.end()) return false;
  points_.erase(point);
  setModified(true);
  return true;
}

// Saving needs that there is no backup, and the other steps need one; otherwise nothing happens
// and the answer is false. Restoring keeps the backup, so save, restore, restore, discard all
// succeed, while a second save before the discard is refused.
bool RyCurve::backupPoints(Backup step) {
  if (backup_.has_value() == (step == Backup::save)) return false;
  if (step == Backup::save) backup_ = points_;
  if (step == Backup::restore) points_ = *backup_;
  if (step == Backup::discard) backup_.reset();
  return true;
}

// In the engine

GfCurve* RyCurve::getGfCurve() const { return engine_ ? &engine_->curve : nullptr; }

GfObject* RyCurve::getGfObject() const { return getGfCurve(); }

void RyCurve::installGfObjects(GfChart& chart, GfProject& project) {
  if (engine_) return;
  engine_ = std::make_unique<InEngine>(chart, project, getKind());
  engine_->curve.set(CurveAttr::hilite, &highlight_.getOrCreateGfHighlight(chart));
  additionalHighlight_.getOrCreateGfHighlight(chart);
  // The curve is given the addresses of the containers. They live in engine_ beside it, so they
  // last as long as it does.
  engine_->curve.set(CurveAttr::times, &engine_->times);
  engine_->curve.set(CurveAttr::values, &engine_->values);
}

// The curve goes first, since it refers to the highlight whose engine object is released next.
void RyCurve::removeGfObjects() {
  engine_.reset();
  highlight_.engine().releaseAll();
  additionalHighlight_.engine().releaseAll();
}

// Both containers are emptied first, so that no entries of a longer former curve remain. An entry
// with time 0 isn't written but still takes up its index: times 10, 0, 20 fill the places 0 and 2.
void RyCurve::setEntries(std::span<const CurveEntry> entries) {
  if (!engine_) return;
  engine_->times.setAllEntries(u';', {});
  engine_->values.setAllEntries(u';', {});
  for (int index = 0; const auto& [time, value] : entries) {
    if (time != 0) {
      engine_->times.writeSecondsEntry(index, time);
      engine_->values.writeDoubleEntry(index, value);
    }
    ++index;
  }
  engine_->curve.modify(CurveOperation::loadSetPoints);
}

// Two points at the ends of the visible time, with the value that a CurveEntry has by default.
void RyCurve::setFlatData(VisibleTime visible) {
  const CurveEntry flat[] = {{visible.start}, {visible.end}};
  setEntries(flat);
}

bool RyCurve::isMarkable() const {
  return isDetermined(Determination::setExtern) && !isEquidistant();
}

bool RyCurve::isMarked() const {
  return engine_ && engine_->curve.get(CurveAttr::markType) == MarkType::handles;
}

bool RyCurve::markCurve(bool marked) {
  if (engine_) engine_->curve.set(CurveAttr::markType, marked ? MarkType::handles : MarkType::none);
  return isInstalled();
}

// More than a plain getter: the curve stores its points into the containers and loads them again
// on each call, so ask once and keep the result where several values are needed. Places without a
// time are left out, hence positions in the answer may differ from those in the containers. A
// value that can't be read counts as 0.
std::vector<CurveEntry> RyCurve::readEntries() const {
  if (!engine_) return {};
  engine_->curve.modify(CurveOperation::storeSetPoints);
  engine_->curve.modify(CurveOperation::loadSetPoints);
  const QuietErrors quiet(*engine_->curve.getClient());
  std::vector<CurveEntry> entries;
  for (int index = 0, count = engine_->times.getNoOfEntries(); index < count; ++index) {
    const uint32_t time = engine_->times.readSecondsEntry(index).value_or(0);
    if (time != 0) entries.push_back({time, engine_->values.readDoubleEntry(index).value_or(0)});
  }
  return entries;
}

// Finds the nearest entries around a time, in whatever order they come. With entries at 10, 20 and
// 30, time 25 gives 20 and 30, and time 20 gives 20 twice. Beyond the ends, the nearest entry
// serves as both: 5 gives 10 twice, 35 gives 30 twice. Only a curve without entries has no answer.
// The additional value is included in both.
std::optional<RyCurve::Neighbours> RyCurve::getValues(uint32_t time) const {
  const std::vector<CurveEntry> entries = readEntries();
  const CurveEntry *before = nullptr, *after = nullptr;
  for (const CurveEntry& entry : entries) {
    // Of several entries at the same time, the last counts here, but the first in the search for
    // the one after.
    if (entry.time <= time && (!before || entry.time >= before->time)) before = &entry;
    if (entry.time > time && (!after || entry.time < after->time)) after = &entry;
  }
  if (!before) before = after;
  if (!before) return std::nullopt;
  if (!after || before->time == time) after = before;
  return Neighbours{{before->time, before->value + getAddValue()},
                    {after->time, after->value + getAddValue()}};
}

// Sums the entries strictly before the time, and is 0 unless the curve accumulates. The additional
// value is not in it, since getValues() adds that once to the entry itself.
double RyCurve::getSumBefore(uint32_t time) const {
  double sum = 0;
  if (!evaluateYesNoString(kAccumulateValues)) return sum;
  for (const CurveEntry& entry : readEntries()) sum += entry.time < time ? entry.value : 0;
  return sum;
}

// With accumulation, entries of 2 at 10 and 3 at 20, and no additional value, the levels are 2 and
// 2+3=5. At 15 half of the way has passed, so a line gives 3.5 and a step curve already 5, while
// other kinds stay at 2 until 20.
double RyCurve::getLevel(uint32_t time) const {
  const std::optional<Neighbours> values = getValues(time);
  if (!values) return 0;
  const auto [before, after] = *values;
  const double level = getSumBefore(before.time) + before.value;
  const double next = getSumBefore(after.time) + after.value;
  // Before the first entry both neighbours are the same, so this gives 0 and the unsigned
  // difference, which would wrap around there, is not computed.
  const double passed =
      after.time > before.time ? double(time - before.time) / (after.time - before.time) : 0;
  if (getKind() == CurveKind::line) return std::lerp(level, next, passed);
  return getKind() == CurveKind::step && passed >= 0.5 ? next : level;
}

// Takes two points from the engine, a start and an end, and goes on from there with Step::next, so
// a search has to begin with Step::first. A start without an end gives no overload and thus ends
// the loop in noteOverloads().
std::optional<RyCurve::Overload> RyCurve::getOverload(GfChart& chart, Step step) const {
  if (!engine_) return std::nullopt;
  const QuietErrors quiet(*chart.getClient());
  GfCurvePointPosition point(chart);
  const auto read = [&](const CurveAttr::Get<Filled<PositionAttr>>& which, CurveEntry& entry) {
    if (engine_->curve.fill(which, point) != Result::ok) return false;
    entry = {point.get(PositionAttr::seconds), point.get(PositionAttr::exactValue)};
    return true;
  };
  Overload found;
  const bool starts =
      read(step == Step::first ? CurveAttr::firstOverloadPoint : CurveAttr::nextOverloadPoint,
           found.start);
  return starts && read(CurveAttr::nextOverloadPoint, found.end) ? std::optional(found)
                                                                 : std::nullopt;
}

// Their starts and ends by turns.
void RyCurve::setOverloads(const std::vector<Text>& dates) {
  dates.empty() ? setString(kOverloads, kNoOverloads) : setItems(kOverloads, dates);
}

// Two overloads give four texts, start and end in turn, which getKnownOverloads() pairs up again.
void RyCurve::noteOverloads(GfChart& chart) {
  RyTool::DateConverter converter(chart);
  std::vector<Text> dates;
  for (auto found = getOverload(chart, Step::first); found; found = getOverload(chart, Step::next))
    for (const uint32_t time : {found->start.time, found->end.time})
      dates.push_back(converter.toText(time));
  setOverloads(dates);
}

// Without a value, nobody has noted overloads yet and they have to be looked for; an empty list
// means that there are none.
std::optional<std::vector<DateSpan>> RyCurve::getKnownOverloads(const GfObject& context) const {
  if (getString(kOverloads).empty()) return std::nullopt;
  const std::vector<Text> dates = getItems(kOverloads);
  const QuietErrors quiet(*context.getClient());  // nobody writes them by hand
  RyTool::DateConverter converter(context);
  std::vector<DateSpan> overloads;
  // `end` runs over 1, 3 and so on, each time with the start just before it. The single item that
  // stands for no overloads never enters the loop.
  for (std::size_t end = 1; end < dates.size(); end += 2) {
    overloads.push_back({converter.toSeconds(dates[end - 1]), converter.toSeconds(dates[end])});
  }
  return overloads;
}

}  // namespace app
