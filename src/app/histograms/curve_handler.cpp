// The curves of a histogram as a list, and their way into the engine. Their values are computed in
// curve_updates.cpp.
#include "app/histograms/curve_handler.h"

#include <algorithm>

#include "app/elements/engine_settings.h"
#include "app/histograms/histogram_handler.h"
#include "app/histograms/older_curves.h"
#include "app/model/chart/bar_chart.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"

namespace app {
namespace {

// clang-format off
constexpr Setting<CurveAttr> kCurveSettings[] = {
    {.slot = RyCurve::kDrawingPriority, .attribute = CurveAttr::priority,
     .adjust = asDrawingPriority},
    {.slot = RyCurve::kVisible, .attribute = CurveAttr::visible, .as = Conversion::yesNo,
     .otherwise = false},
    {.slot = RyCurve::kAccumulateValues, .attribute = CurveAttr::accumulates,
     .as = Conversion::yesNo, .otherwise = false},
    {.slot = RyCurve::kAddValue, .attribute = CurveAttr::addend, .otherwise = 0},
};
// clang-format on

constexpr CurveAttr::Both<int> kFillReferences[] = {CurveAttr::fillReference,
                                                    CurveAttr::secondFillReference};

// The engine deletes no curve that another one refers to.
void dropReferences(GfCurve& user, const GfCurve& target) {
  // The engine holds the stacking reference as a pointer to a curve, but each fill reference as a
  // number, which is either a curve's handle or a FillKind. So the two are compared and cleared in
  // different ways.
  if (user.get(CurveAttr::stackedOn) == &target) user.set(CurveAttr::stackedOn, nullptr);
  for (const auto& reference : kFillReferences) {
    if (user.get(reference) == target.getHandle()) user.set(reference, int(FillKind::none));
  }
}

}  // namespace

RyCurveHandler::RyCurveHandler(RyHistogram& histogram)
    : ElementHandler({.type = ElementType::curve, .baseName = u"HISTOGRAM_1CURVE"}),
      histogram_(histogram) {}

// progress_ is not copied, because its keys are the addresses of the other handler's curves. The
// new curves start without known shares and get them when they are installed and computed.
RyCurveHandler::RyCurveHandler(RyHistogram& histogram, const RyCurveHandler& other)
    : ElementHandler(other), histogram_(histogram) {}

// This has to happen here: once this destructor has ended, progress_ is gone and the base class
// can no longer reach elementLeaves of this class.
RyCurveHandler::~RyCurveHandler() { removeCurves(); }

RyBarChart* RyCurveHandler::getChart() const { return histogram_.getChart(); }

void RyCurveHandler::beforeReadElements(KlBAIniFile& ini) {
  repairAdditionalHighlights(ini, getSectionBaseName());
}

bool RyCurveHandler::isReferenceChain(const RyCurve& from, const RyCurve& to, Slot slot) const {
  const RyCurve* curve = &from;
  // Counting the steps ends the walk when the references form a circle. With A on B and B on C,
  // the walk from A finds C after two steps, and a curve reaches itself after none.
  for (int step = 0; curve && curve != &to && step < size(); ++step) {
    curve = find(curve->getString(slot));
  }
  return curve == &to;
}

// In the chart

void RyCurveHandler::installCurves() {
  RyBarChart* const chart = getChart();
  if (!chart) return;
  std::vector<RyCurve*> added;
  // All new curves get their engine objects before one of them is set up, since a curve can refer
  // to one further down the list, and applyReferences needs the handle or pointer of that one. It
  // also means that the call of installCurves in modifyGfCurve finds nothing left to do.
  for (RyCurve& curve : *this) {
    if (curve.isInstalled()) continue;
    curve.installGfObjects(chart->getGfChart(), chart->getGfProject());
    added.push_back(&curve);
  }
  if (!added.empty()) chart->getGfChart().set(ChartAttr::curveStacking, CurveStacking::aligned);
  for (RyCurve* const curve : added) {
    modifyGfCurve(*curve);
    curve->getGfCurve()->set(CurveAttr::position, histogram_.getGfCellPosition());
    flatten(*curve);
    // Set after flatten, which replaces the whole progress entry and so would clear the mark.
    progress_[curve].outOfDate = true;
  }
}

void RyCurveHandler::removeCurve(RyCurve& curve) {
  progress_.erase(&curve);
  if (!curve.isInstalled()) return;
  // removeGfObjects requires that no other curve refers to this one, so the references are cut
  // first. The slots keep their names, and from them modifyGfCurve can set the references again.
  for (const RyCurve& other : *this) {
    if (other.isInstalled()) dropReferences(*other.getGfCurve(), *curve.getGfCurve());
  }
  curve.removeGfObjects();
}

void RyCurveHandler::removeCurves() {
  for (RyCurve& curve : *this) removeCurve(curve);
}

void RyCurveHandler::elementLeaves(RyAttribute& element) {
  removeCurve(static_cast<RyCurve&>(element));
}

void RyCurveHandler::applyToChart(RyBarChart& chart) {
  // Taking the curves out first makes updateCurves install them afresh, with all their settings
  // and values.
  removeCurves();
  updateCurves();
  chart.getHistogramHandler()->updateOverloadCalendars();
}

void RyCurveHandler::modifyGfCurve(RyCurve& curve, int change) {
  installCurves();
  GfCurve* const shown = curve.getGfCurve();
  if (!shown) return;
  RyClient& client = getChart()->getClient();
  applySettings<CurveAttr>(kCurveSettings, curve, change, client, *shown);
  if (concerns(change, {RyCurve::kKindChange})) shown->set(CurveAttr::kind, curve.getKind());
  applyReferences(curve, change);
  if (concerns(change, {RyCurve::kHighlightChange})) {
    RyHighlight& look = *curve.getHighlight(RyCurve::kCurveHighlight);
    modifyGfHighlight(client, look.engine(), look, kAllSlots, LineValues::legacy);
  }
  if (concerns(change, {RyCurve::kAdditionalHighlightChange})) {
    RyHighlight& look = *curve.getHighlight(RyCurve::kAdditionalHighlight);
    modifyGfHighlight(client, look.engine(), look);
  }
  if (concerns(change, {RyCurve::kDetermination})) {
    const bool isSet = curve.isDetermined(Determination::setExtern);
    shown->set(CurveAttr::pointsFromContainers, isSet);
    shown->set(CurveAttr::sortsPoints, isSet);
  }
}

// A name that no curve has leaves a reference as it is.
void RyCurveHandler::applyReferences(RyCurve& curve, int change) {
  GfCurve& shown = *curve.getGfCurve();
  const auto fillOf = [&](Slot slot) -> std::optional<int> {
    const Text& name = curve.getString(slot);
    if (!concerns(change, {slot})) return std::nullopt;
    if (name.empty() || name == RyCurve::kAxis) {
      return int(name.empty() ? FillKind::none : FillKind::axis);
    }
    const RyCurve* const other = find(name);
    // The other curve is installed by now, because modifyGfCurve, which calls this, installs all
    // curves first.
    return other ? std::optional(other->getGfCurve()->getHandle()) : std::nullopt;
  };

  if (concerns(change, {RyCurve::kStackReferenceCurve})) {
    const Text& name = curve.getString(RyCurve::kStackReferenceCurve);
    const RyCurve* const base = find(name);
    if (base || name.empty()) shown.set(CurveAttr::stackedOn, base ? base->getGfCurve() : nullptr);
  }
  if (const auto fill = fillOf(RyCurve::kFillReferenceCurve)) {
    shown.set(CurveAttr::fillReference, *fill);
  }
  if (const auto fill = fillOf(RyCurve::kFillReference2Curve)) {
    shown.set(CurveAttr::secondFillReference, *fill);
    // Only a curve can be a limit. With the axis or an empty name the filling is plain, and the
    // second highlight is taken away.
    const bool hasLimit = find(curve.getString(RyCurve::kFillReference2Curve)) != nullptr;
    shown.set(CurveAttr::fillMode, hasLimit ? CurveFillMode::overload : CurveFillMode::plain);
    shown.set(CurveAttr::secondHilite,
              hasLimit ? curve.getGfHighlight(RyCurve::kAdditionalHighlight) : nullptr);
  }
}

// Marking

void RyCurveHandler::unmarkAllCurves() {
  for (RyCurve& curve : *this) curve.markCurve(false);
}

RyCurve* RyCurveHandler::getMarkedCurve() const {
  const Iterator found = std::find_if(begin(), end(), [](auto& curve) { return curve.isMarked(); });
  return found == end() ? nullptr : &*found;
}

RyCurve* RyCurveHandler::toggleMarkCurve(const GfCurve& shown, bool keep) {
  auto* const curve = static_cast<RyCurve*>(searchElement(shown));
  // A curve that can't be marked leaves the present mark as it is.
  if (!curve || !curve->isMarkable()) return nullptr;
  // Read before all curves are unmarked. A marked curve ends up unmarked when keep is false and is
  // returned all the same, so the result does not tell whether it is marked now.
  const bool wasMarked = curve->isMarked();
  unmarkAllCurves();
  if (keep || !wasMarked) curve->markCurve(true);
  return curve;
}

}  // namespace app
