/*
 * Keeps the sources of a curve, its base, fills and marks, and computes its points when they are
 * asked for. Changes merely raise stamps and counts; getPoints compares them with those of the
 * last computation, from the lowest base up to this curve, and computes anew what differs. A curve
 * also remembers how often its base was computed, so a new result below spreads upwards. All this
 * needs a chain of bases that ends, which is checked when a base is set and when a file is loaded.
 */
#include "engine/scales/curves/curve.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/core/project/stored_forms.h"
#include "engine/scales/archived_fields.h"
#include "engine/scales/grids/value_lines.h"
#include "foundation/collections/dictionary.h"
#include "foundation/core/boxes.h"
#include "foundation/time/base_system.h"

namespace engine {

YcCurve::YcCurve(KlSystem* system, CurveKind curveKind)
    : YcGraphObject(system), KlRObj(system), kind(curveKind) {}

YcCurve::~YcCurve() noexcept {
  // Takes this curve out of the counts of the numeric lines that it is filled to; otherwise they
  // would stay too high.
  setFillReference(firstFill, {});
  setFillReference(secondFill, {});
}

// Two curves may be filled to each other, and would then never end.
void YcCurve::detach() {
  setBands({});
  setFillReference(firstFill, {});
  setFillReference(secondFill, {});
}

YcChart* YcCurve::getChart() const { return ownerOf<YcChart>(*this); }

YcHilite* YcCurve::getHilite() const { return &hilite.orDefault(getSystem()); }

void YcCurve::setBands(const Crossing& bands) { bands_ = {bands.row, bands.column}; }

void YcCurve::setBand(YcBand& band) { bands_[band.getOrientation()] = &band; }

void YcCurve::clearBand(YcBand& band) {
  // A band that this curve has already left must not clear its successor.
  if (getRowOrColumn(band.getOrientation()) == &band) bands_[band.getOrientation()] = {};
}

void YcCurve::setFillReference(Fill fill, FillReference reference) {
  const auto count = [](const FillReference& of, int change) {
    if (auto* const line = dynamic_cast<YcNumericLine*>(of.object.get())) {
      line->fillReferenceCount += change;
    }
  };
  // Counts up before down, so that setting the same line again takes its count from 1 to 2 and
  // back, not through 0. The reference is also moved away in the next step. Curves as references
  // aren't counted.
  count(reference, 1);
  count(std::exchange(fills_[fill], std::move(reference)), -1);
}

// Its sources

void YcCurve::setTimeDataContainer(YcDataContainer* times) {
  times_ = times;
  invalidatePoints();
}

void YcCurve::setValueDataContainer(YcDataContainer* values) {
  values_ = values;
  invalidatePoints();
}

std::optional<CurvePoints> YcCurve::readDataContainers() const {
  if (!times_ || !values_) return std::nullopt;
  CurvePoints points;
  // Entries without a partner in the other container are left out.
  const int count = std::min(times_->getNoOfEntries(), values_->getNoOfEntries());
  points.reserve(static_cast<std::size_t>(count));
  for (int i = 0; i < count; ++i) {
    // A single entry with time 0 gives an empty list, not a missing one, so the curve loses its
    // points instead of keeping the old ones.
    const bool isBlank = count == 1 && times_->getTimeValue(i) == 0;  // an emptied container
    if (!isBlank) points.push_back({times_->getTimeValue(i), values_->getDoubleValue(i), i});
  }
  return points;
}

bool YcCurve::writeToDataContainers(const CurvePoints& points) {
  auto* const times = dynamic_cast<YcStoredDC*>(times_.get());
  auto* const values = dynamic_cast<YcStoredDC*>(values_.get());
  // All is checked before either container changes, so false means that both are as they were.
  if (!times || !values || points.size() > YcStoredDC::mostEntries) return false;
  const int count = static_cast<int>(points.size());
  for (YcStoredDC* const container : {times, values}) {
    // The loop below reaches just the first entries. With 4 points and 10 entries, 6 old ones
    // would stay behind, so a longer container is set anew.
    if (container->getNoOfEntries() > count) container->setAllEntries(u';', u"");
  }
  for (int i = 0; i < count; ++i) {
    times->setLongValue(i, static_cast<int32_t>(points[i].time));
    values->setDoubleValue(i, points[i].value);
  }
  return true;
}

YcCurveDataset& YcCurve::changeSetPoints() {
  // The stamp rises before the caller changes anything. Who keeps the reference and changes points
  // after a getPoints has to call this again, or the change goes unnoticed.
  invalidatePoints();
  return setPoints_ ? *setPoints_ : setPoints_.emplace();
}

bool YcCurve::liesOnItself() const {
  // One pointer takes two steps while the other takes one. In a ring they meet, even if the ring
  // starts further down; a curve based on itself is found in the first round. Otherwise the fast
  // one reaches the end.
  const YcCurve* slow = this;
  for (const YcCurve* fast = this; fast && fast->base_;) {
    fast = fast->base_->base_.get();
    slow = slow->base_.get();
    if (fast == slow) return true;
  }
  return false;
}

void YcCurve::setStackRefCurve(YcCurve* base) {
  if (base_ == base) return;
  // The new base is put in place first, since the check walks the real chain. The old one is held
  // meanwhile so that it can be put back.
  const Ref<YcCurve> before = std::exchange(base_, base);
  if (liesOnItself()) {
    base_ = before;
    fail(stackedOnItself, this, "YcCurve::setStackRefCurve: cycle in StackRefCurves");
  }
  invalidatePoints();
}

// Its points

YcCurve::Inputs YcCurve::getInputs(const YcChart* chart) const {
  // Writes into containers that aren't in use count as 0 and so don't make the curve stale.
  const auto writesOf = [this](const Ref<YcDataContainer>& container) {
    return container && pointsFromDataContainers ? container->getWriteCount() : 0;
  };
  return {.sourceStamp = sourceStamp_,
          .timeWrites = writesOf(times_),
          .valueWrites = writesOf(values_),
          .fromContainers = pointsFromDataContainers,
          .baseComputations = base_ ? base_->computed_.computations : 0,
          .kind = kind,
          .baseKind = base_ ? base_->kind : kind,
          .stacking = chart ? chart->settings.curveStacking : CurveStacking::interpolated};
}

// Given that its base is not.
bool YcCurve::isStale(const YcChart* chart) const {
  // Before the first computation the inputs are empty and equal to none, so a new curve is stale.
  if (computed_.inputs != getInputs(chart)) return true;
  const bool isSuspended = chart && chart->isSuspended(Updates::curves);
  return !isSuspended && computed_.arithmetic != static_cast<const CurveArithmetic&>(*this);
}

bool YcCurve::needsRecalculation() const {
  const YcChart* const chart = getChart();
  // Each curve of the chain is asked, because a stale base hasn't raised its count yet and the
  // curve above it can't see the change.
  for (const YcCurve* curve = this; curve; curve = curve->base_.get()) {
    if (curve->isStale(chart)) return true;
  }
  return false;
}

void YcCurve::compute(const YcChart* chart) const {
  // Remembered even if there turns out to be no source. The old points then stay, and the curve
  // isn't stale again until something changes.
  computed_.inputs = getInputs(chart);
  computed_.arithmetic = *this;
  std::optional<CurvePoints> points = pointsFromDataContainers ? readDataContainers()
                                      : setPoints_ ? std::optional(setPoints_->getPoints())
                                                   : std::nullopt;
  if (!points) return;

  // Comes before the stacking, so that the factors and the addend of this curve don't apply to
  // what lies below it.
  applyArithmetic(*points, *this, KlBaseSystem::of(getSystem()).clock);
  if (base_) {
    // Reads the result of the base directly, so the base must be up to date by now; getPoints sees
    // to that.
    CurveCourse below{base_->computed_.points, base_->kind};
    const CurveStacking stacking = computed_.inputs->stacking;
    // A line that stands on a load rises with its steps, and doesn't cut them.
    CurvePoints steps;
    if (kind == CurveKind::line && below.kind != kind && stacking == CurveStacking::aligned) {
      steps = asLine(below);
      below = {steps, kind};
    }
    points = stack({*points, kind}, below, stacking, CurvePoint::ofBase);
  }
  computed_.points = std::move(*points);
  computed_.extents = extentsOf(computed_.points);
  computed_.inTimeOrder = isInTimeOrder(computed_.points);
  // Tells the curves stacked on this one that they are stale. After the early return above it
  // doesn't rise, and they keep their points too.
  ++computed_.computations;
}

const CurvePoints& YcCurve::getPoints() const {
  std::vector<const YcCurve*> pile;
  for (const YcCurve* curve = this; curve; curve = curve->base_.get()) pile.push_back(curve);
  const YcChart* const chart = getChart();
  // Bases come first, because isStale and compute both rely on them. If the lowest goes from 4 to
  // 5 computations, the one above it still remembers 4, is computed too, and so on up to this
  // curve.
  for (auto curve = pile.rbegin(); curve != pile.rend(); ++curve) {
    if ((*curve)->isStale(chart)) (*curve)->compute(chart);
  }
  // The reference shows the results of later computations too; copy the points to keep them.
  return computed_.points;
}

std::optional<CurveExtents> YcCurve::getExtents() const {
  // Called just to bring the extents up to date.
  getPoints();
  return computed_.extents;
}

// Marked points

bool YcCurve::markPoint(int32_t entry, MarkType type) {
  const auto [mark, isNew] = marks_.try_emplace(entry, type);
  // For a new entry the exchange finds the type already there, so isNew has to report the change.
  // For a known one it is true if the type differs.
  return std::exchange(mark->second, type) != type || isNew;
}

bool YcCurve::unmarkPoint(int32_t entry) {
  return entry < 0 ? !std::exchange(marks_, {}).empty() : marks_.erase(entry) > 0;
}

int32_t YcCurve::getFirstMarkedPoint() {
  // Starts below entry 0, so that this one is found as well.
  markCursor_ = -1;
  return getNextMarkedPoint();
}

int32_t YcCurve::getNextMarkedPoint() {
  // The cursor is the last entry given, not an iterator, so marks may come and go during the walk.
  // With marks at 3 and 7 the answers are 3, 7, −1, and −1 again.
  const auto next = marks_.upper_bound(markCursor_);
  return next == marks_.end() ? -1 : markCursor_ = next->first;
}

// Files

void YcCurve::fields(Fields& f) {
  // The same calls read and write, so their order is the layout of the file and must not change.
  YcGraphObject::fields(f);
  if (f.loading()) setSystem(f.archive().getSystem());
  bands_.column.fields(f);
  bands_.row.fields(f);
  hilite.fields(f);
  f.i32(kind).ref(times_).ref(values_);

  // Read into a copy and handed to setFillReference below, as reading into fills_ directly would
  // bypass the counts of the numeric lines.
  std::array<FillReference, 2> fills = fills_;
  if (f.since(4, 8, 1998).absent()) {
    int32_t isFilled = 0;
    f.ref(fills[firstFill].object).ref(base_).i32(isFilled);
    // Older files have one fill and a flag: 1 with an object means filled to it, 1 without one
    // means filled to the axis.
    if (isFilled == 1)
      fills[firstFill].kind = fills[firstFill].object ? FillKind::curve : FillKind::axis;
  } else {
    settingFields(f);
    f.i32(fills[firstFill].kind).i32(fills[secondFill].kind);
    f.ref(fills[firstFill].object).ref(fills[secondFill].object).ref(base_);
  }
  if (Fields named = f.since(3, 11, 1994); !named.absent()) KlRObj::fields(named);
  markFields(f.since(27, 2, 1997));

  if (!f.loading()) return;
  for (const Fill fill : {firstFill, secondFill}) setFillReference(fill, fills[fill]);
  // A ring from a damaged file would keep getPoints from ending, so the base is dropped before the
  // damage is reported.
  if (liesOnItself()) {
    base_ = nullptr;
    f.archive().corrupted();
  }
}

void YcCurve::settingFields(Fields& f) {
  timeUnitField(f, steps.unit);
  f.since(11, 8, 1998).i32(steps.count);
  secondHilite.fields(f);
  f.i32(fillMode).i32(pointsFromDataContainers).i32(sortsPoints).i32(period);
  f.i32(accumulates).i32(multiplier).i32(divisor).i32(addend).i32(subtrahend);
  // Older files hold the text in place, later ones as an object whose value arrives once
  // everything is read.
  if (f.since(1, 1, 2004).absent()) {
    specification = KlString(f.archive().readString());
  } else {
    textField(f, specification);
  }
}

void YcCurve::markFields(Fields f) {
  // Without marks null is written, and reading null leaves the marks alone.
  Ref<KlLongKeyDictionary> stored = marks_.empty() ? nullptr : make<KlLongKeyDictionary>();
  for (const auto& [entry, type] : marks_) {
    stored->addKey(entry, make<KlInteger>(static_cast<int32_t>(type)).get());
  }
  f.ref(stored);
  if (!f.loading() || !stored) return;
  // The dictionary is read out once everything is loaded, so the curve must live until then.
  // Members that aren't a key with an integer are passed over.
  f.archive().whenLoaded([this, stored] {
    for (KlObject* const member : as<KlObject>(*stored)) {
      const auto* const mark = dynamic_cast<KlLongKeyDictionary::Association*>(member);
      const auto* const type = mark ? dynamic_cast<KlInteger*>(mark->getValue()) : nullptr;
      if (type) marks_[mark->getKey()] = static_cast<MarkType>(type->value());
    }
  });
}

}  // namespace engine
