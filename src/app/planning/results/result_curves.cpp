/*
 * Shows the loads and stocks of a run as curves in the histograms of the resources.
 * `writeResultCurves` first clears old results, then writes the capacities, the materials in use
 * and, with tables, the materials that nothing needs. Each writer turns its numbers into one value
 * per step, which `writeResultCurve` hands to `setSteps` once it has found a suitable curve. Where
 * none is found a warning is raised, and a stop ends only the writer at work, so the next one
 * still runs.
 */
#include <unordered_set>

#include "app/base/texts/number_text.h"
#include "app/data/record.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/planning/input/supply.h"
#include "app/planning/results/write_back.h"

namespace app::RyResourceScheduler {
namespace {

enum class Shown { load, stock };

void clearCurves(RyHistogram& histogram, const auto& isResult) {
  RyCurveHandler& curves = histogram.getCurveHandler();
  for (RyCurve& curve : curves) {
    if (isResult(curve.getName())) curves.resetSetExternCurve(curve);
  }
}

// Without tables, only the curve named exactly by load prefix and histogram name is cleared. With
// tables, a curve goes if its name starts with either prefix, but only in histograms that belong
// to a resource.
void resetResultCurves(const Context& context, RyHistogramHandler& histograms) {
  const Text& loadPrefix = context.settings[TextSetting::loadCurvePrefix];
  const Text& stockPrefix = context.settings[TextSetting::stockCurvePrefix];
  if (!context.usesTables()) {
    for (RyHistogram& histogram : histograms) {
      clearCurves(histogram, [&](const Text& name) {
        return !loadPrefix.empty() && name == loadPrefix + histogram.getName();
      });
    }
    return;
  }
  // An empty prefix would take the input curves too.
  const auto isResult = [&](const Text& name) {
    return (!loadPrefix.empty() && name.starts_with(loadPrefix)) ||
           (!stockPrefix.empty() && name.starts_with(stockPrefix));
  };
  for (int type = 0; type < context.tables.resourceTypeCount(); ++type) {
    for (RyNode* const record : recordsOf(context.tables.resources[type].table)) {
      RyHistogram* const histogram = context.findHistogram(context.nameOfResource(*record, type));
      if (histogram) clearCurves(*histogram, isResult);
    }
  }
}

// A point wherever the value changes. The values go by step, as the engine counts loads.
void setSteps(const Context& context, RyCurveHandler& curves, RyCurve& curve,
              const std::vector<double>& values, Shown shown) {
  const TimeBase& time = context.time;
  curves.resetSetExternCurve(curve);
  // Starting from 0 means that leading zeros set no point. Values of 0, 5, 5, 0 for steps 1 to 4
  // give two points: 5 where step 2 begins, and 0 where step 4 begins. `values` must reach up to
  // the last planned step.
  double last = 0;
  for (int step = 1; step < time.timeStepCount(); ++step) {
    if (values[step] == last) continue;
    last = values[step];
    // A value counts for a whole step and is scaled by the multiplier. With 60 units per step and
    // a multiplier of 2, a value of 120 is shown as 1.
    curves.setValues(curve, time.stepToDate(step),
                     KlBATool::convertDToA(last / time.unitsPerStep() / context.multiplier));
  }
  // A load ends with the planned time, so it is brought down to 0 there. A stock keeps its last
  // level.
  if (shown == Shown::load && last != 0) {
    curves.setValues(curve, time.stepToDate(time.timeStepCount()), u"0");
  }
}

// False when a warning is answered with a stop.
bool writeResultCurve(Context& context, const Resource& resource, const std::vector<double>& values,
                      Shown shown) {
  const Text& prefix = context.settings[shown == Shown::load ? TextSetting::loadCurvePrefix
                                                             : TextSetting::stockCurvePrefix];
  // An empty prefix switches this kind of curve off, which is no reason to warn or to stop.
  if (prefix.empty()) return true;
  RyHistogram* const histogram =
      resource.hasCurve ? context.findHistogram(resource.histogram) : nullptr;
  RyCurve* const curve =
      histogram ? histogram->getCurveHandler().getCurveByName(prefix + resource.curve) : nullptr;
  // Only a curve whose values are set from outside is written to. Any other gets the warning about
  // its type, and a missing histogram counts as a missing curve.
  if (curve && curve->isDetermined(Determination::setExtern)) {
    setSteps(context, histogram->getCurveHandler(), *curve, values, shown);
    return true;
  }
  context.warnings.add(curve ? Warning::outputCurveOfFalseType : Warning::outputCurveNotFound,
                       resource.record.get(), resource.name);
  return context.warnings.raise();
}

// Steps count from 1, so row 0 is left at 0. Dividing by `unit` turns the whole numbers of the
// engine back into amounts.
template <class Number>
std::vector<double> columnOf(const RowMatrix<Number>& matrix, int column, double unit = 1) {
  std::vector<double> values(matrix.rows());
  for (int step = 1; step < matrix.rows(); ++step) values[step] = matrix[step][column] / unit;
  return values;
}

// Adds up what comes in less what is used, step by step, in the copy that it was passed. Receipts
// of 10, 0, 5 and a consumption of 3, 4, 0 give levels of 7, 3, 8. `consumption` must be at least
// as long as `receipts`.
std::vector<double> stockLevels(std::vector<double> receipts,
                                const std::vector<double>& consumption) {
  double level = 0;
  for (std::size_t step = 1; step < receipts.size(); ++step) {
    receipts[step] = level += receipts[step] - consumption[step];
  }
  return receipts;
}

void writeLoadCurves(Context& context, const Problem& problem, const Reports& reports) {
  for (int column = 1; column < reports.loads.columns(); ++column) {
    const Resource& resource = problem.resourceOf(column);
    if (resource.isUsed &&
        !writeResultCurve(context, resource, columnOf(reports.loads, column, Reports::kLoadUnits),
                          Shown::load)) {
      return;
    }
  }
}

void writeMaterialCurves(Context& context, const Problem& problem, const EngineArrays& arrays,
                         const Reports& reports) {
  for (int column = 1; column < reports.consumption.columns(); ++column) {
    if (problem.material(column).worker != 0) continue;  // it has its load as a capacity
    std::vector<double> values = columnOf(reports.consumption, column, Reports::kMaterialUnits);
    // A material that is not kept in stock has no level to show, so its consumption is drawn like
    // a load.
    const Shown shown = arrays.isKeptInStock(column) ? Shown::stock : Shown::load;
    if (shown == Shown::stock) values = stockLevels(columnOf(arrays.receipts, column), values);
    if (!writeResultCurve(context, problem.material(column), values, shown)) return;
  }
}

// Those that no operation needs only pile up.
void writeMaterialCurvesWithoutStock(Context& context, const Problem& problem) {
  std::unordered_set<const RyNode*> needed;
  for (const Resource& material : problem.materials) needed.insert(material.record.get());
  // The list is complete before the first warning is raised, so the tables are not walked while
  // the application may react.
  std::vector<Resource> others;
  for (int type = 0; type < context.tables.resourceTypeCount(); ++type) {
    if (context.kindOf(type) != ResSchedResourceType::material) continue;
    for (RyNode* const record : recordsOf(context.tables.resources[type].table)) {
      if (!needed.contains(record)) {
        others.push_back({record, type, context.nameOfResource(*record, type)});
      }
    }
  }
  // Without any consumption, the level is simply the sum of the receipts so far.
  const std::vector<double> nothing(context.time.timeStepCount());
  for (Resource& material : others) {
    // A record that has gone since the list was made is passed over.
    if (!material.record.get()) continue;
    const Profile receipts = Supplies(context).ofMaterial(material);
    if (!context.warnings.raise() ||
        !writeResultCurve(context, material, stockLevels(receipts.values, nothing), Shown::stock)) {
      return;
    }
  }
}

}  // namespace

void writeResultCurves(Context& context, const Problem& problem, const EngineArrays& arrays,
                       const Reports& reports) {
  RyHistogramHandler* const histograms = context.chart.getHistogramHandler();
  if (!histograms) return;
  // Clearing comes before the check of the load prefix. With tables, old stock curves therefore go
  // even if an empty load prefix then ends the work.
  resetResultCurves(context, *histograms);
  if (context.settings[TextSetting::loadCurvePrefix].empty()) return;
  writeLoadCurves(context, problem, reports);
  writeMaterialCurves(context, problem, arrays, reports);
  if (context.usesTables()) writeMaterialCurvesWithoutStock(context, problem);
}

}  // namespace app::RyResourceScheduler
