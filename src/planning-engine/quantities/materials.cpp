/*
 * Supplies an operation with materials and helping resources while it is being booked. For each
 * booking takeMaterials works out the demand, goes through the requirements of the row, and takes
 * stock or books helpers in the ledger; the strictest answer counts, and unless that is enough,
 * the ledger goes back to its mark. mayRest and nextSupply look at the same rules without taking
 * anything, so that the search can look ahead. After the planning, reportMaterials goes through
 * the takes in the ledger, covers shortages from later stock and reports the amounts.
 */
#include "planning-engine/quantities/materials.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "planning-engine/numbers.h"

namespace planning {
namespace {

// With so many entries in the ledger, an operation takes no more materials.
constexpr std::size_t mostTakes = 49'999;

// What a booking asks of all its materials.
struct Demand {
  double items;      // done in the booking
  double timeItems;  // the time of the booking, measured in items: for StockMode::byTime
  double load;       // for materials that go by load
  int period;        // from which back stock is searched
};

// The items that are made while the next load is booked: between the setup and the extra load.
double itemsOf(const Search& search, double load) {
  // Measures from the end of the operation backwards, so that both directions share one formula:
  // the booking spans from left - load to left, the items from end to start, and their overlap is
  // what is made. With a setup of 20, 10 items of 5 and an extra load of 10, at an efficiency of
  // 100, a first forward booking of 40 has left 80, end 10 and start 60. The overlap is 60 - 40 =
  // 20, which is 4 items.
  const PlanRow& row = search.row;
  const double slower = 100.0 / search.engine.efficiency(row.resource);
  const double left = search.isForward() ? row.load - row.booked : row.booked + load;  // to its end
  const double end = row.extraLoad * slower;
  const double start = end + row.items * row.itemTime * slower;
  const double made = std::min(left, start) - std::max(left - load, end);
  // The overlap is negative when the booking lies wholly in the setup or the extra load; that
  // counts as 0. The upper limit keeps all bookings together from exceeding the items of the row.
  return std::clamp(made / (row.itemTime * slower), 0.0, std::max(row.items - row.itemsTaken, 0.0));
}

Demand demandOf(const Search& search, int period, double load) {
  const Engine& engine = search.engine;
  const TaskPlan& plan = search.plan;
  const PlanRow& row = search.row;
  // Without an item time and without the timed parameters the items stay 0, so only materials that
  // go by load are asked for.
  Demand demand{0, 0, load, period};
  const bool timed =
      toInt(engine.params[Param::timedRow]) == row.number || engine.params[Param::timedRows] > 0;
  if (row.itemTime > 0) {
    demand.items = itemsOf(search, load);
    demand.timeItems = load / row.itemTime;
  } else if (timed) {
    // Items are spread evenly over the load: 20 of a load of 80 with 10 items are 2.5 items.
    demand.items = demand.timeItems = load / row.load * row.items;
  }
  if (engine.on(Param::setupFactor)) {
    // Only the part of the booking that still belongs to the setup counts: with a setup of 30, 20
    // booked and a load of 25, that is 10.
    demand.load = std::clamp(row.setupLoad - row.booked, 0.0, load);
  }
  // Only the first booking of the segment's row looks for stock earlier. The period stays at 1 or
  // above, as row 0 of the stocks holds the modes.
  if (row.number == plan.segment && row.booked == 0) {
    demand.period = std::max(period - plan.segmentLead, 1);
  }
  return demand;
}

// The quantity of one material; all bookings of the operation together need a rounded one.
double quantityOf(const Engine& engine, const TaskPlan& plan, int material, double perItem,
                  const Demand& demand) {
  const int mode = toInt(engine.stocks[0][material]);
  if (mode == StockMode::byLoad) return perItem * demand.load;
  const double items = plan.columns[TaskColumn::quantity];
  // Rounds the need of the whole task and then takes the share of the booking, since rounding each
  // booking would add up to too much. 10 items of 0.25 need 2.5, rounded up to 3 with a step of 1;
  // a booking of 4 items takes 1.2 of that.
  return roundToLot(engine, material, items * perItem) / items *
         (mode == StockMode::byTime ? demand.timeItems : demand.items);
}

// Takes the quantity from the stock of the take's start and of the periods before it; returns what
// is missing.
double takeFromStock(Engine& engine, StockTake take, double quantity) {
  const int mode = toInt(engine.stocks[0][take.material]);
  const bool samePeriod = mode == StockMode::byLoad || mode == StockMode::samePeriod;
  // Outside the two modes for the same period, the number of the mode itself says how many periods
  // back stock may come from. With mode 2 and start 10, the periods 10, 9 and 8 can give, but not
  // 7.
  const int periodsBefore = samePeriod ? 0 : mode;
  for (int latest = take.start; quantity > quantityTolerance; latest = take.period - 1) {
    take.period = engine.ledger.periodWithStock(take.material, latest);
    // Period 0 means that no stock was found. What was taken up to here stays in the ledger;
    // takeMaterials rolls it back if the answer requires that.
    if (take.period == 0 || take.start - take.period > periodsBefore) break;
    take.quantity = std::min(quantity, engine.stocks[take.period][take.material]);
    engine.ledger.take(take);
    quantity -= take.quantity;
  }
  return quantity;
}

// The order of the checks decides. Frozen stock forbids the period even when the shortage rules
// are off; with them off, any other shortage is accepted. Resting without stock comes before the
// start rule and the shortage rule.
Supply supplyDespiteShortage(Engine& engine, int material, int period) {
  const double* const info = engine.stockinfos[material];
  if (engine.on(Param::frozenStock) && period <= info[StockInfoColumn::frozenUntil]) {
    return Supply::forbidden;
  }
  if (engine.params[Param::shortageRules] < 1) return Supply::enough;
  if (info[StockInfoColumn::restsWithout] == 1 && !engine.ledger.hadStock(material, period)) {
    return Supply::rests;
  }
  const bool tooEarly = info[StockInfoColumn::startRule] == shortagesFromStart &&
                        period < engine.params[Param::stockRuleStart];
  if (tooEarly || info[StockInfoColumn::shortageRule] == ShortageRule::forbidsPeriod)
    return Supply::forbidden;
  return info[StockInfoColumn::shortageRule] == ShortageRule::waitsForStock ? Supply::later
                                                                            : Supply::enough;
}

// Decides only whether the missing quantity is recorded, not whether the booking may go on. With
// the start rule for shortages, the period alone decides and the shortage rule isn't asked.
bool notesShortage(const Engine& engine, int material, int period) {
  const double* const info = engine.stockinfos[material];
  if (engine.params[Param::shortageRules] == 0) return true;
  if (info[StockInfoColumn::startRule] == shortagesFromStart)
    return engine.params[Param::stockRuleStart] <= period;
  return info[StockInfoColumn::startRule] == 0 &&
         info[StockInfoColumn::shortageRule] == ShortageRule::noted;
}

Supply takeMaterial(Engine& engine, const TaskPlan& plan, const PlanRow& row, int material,
                    double perItem, const Demand& demand) {
  StockTake take{};
  take.operation = row.operationRow;
  take.material = material;
  // Periods behind the last one with stock look at that last one.
  take.start = std::min(demand.period, engine.stockPeriods - 1);
  take.location = engine.params[Param::stockLocations] > 0 ? 0 : 1;
  take.pool = engine.resources[row.resource][ResourceColumn::pool];

  const double quantity = quantityOf(engine, plan, material, perItem, demand);
  const bool usesStock = take.location > 0 && row.operation[OperationColumn::itemsPerCycle] == 0;
  // With stock locations in use, or with items per cycle, no stock is touched and the whole
  // quantity counts as missing.
  const double missing = usesStock ? takeFromStock(engine, take, quantity) : quantity;
  if (missing <= quantityTolerance) return Supply::enough;
  if (notesShortage(engine, material, take.start)) {
    // takeFromStock works on a copy, so this take still has quantity 0 and carries only the
    // shortage. Its period is the one asked for, without the limit to the stock periods.
    take.period = demand.period;
    take.missing = missing;
    engine.ledger.take(take);
  }
  return supplyDespiteShortage(engine, material, take.start);
}

// Books the resource that has to be there beside the one that does the work.
Supply bookHelper(const Search& search, const Offer& offer, int period, int helper,
                  double fullPeriod) {
  Capacity& capacity = search.engine.capacity;
  const int32_t* const resource = search.engine.resources[helper];
  const int column = resource[ResourceColumn::column];
  if (column == search.column) return Supply::forbidden;  // nobody helps himself
  const float whole = capacity.whole(period, column);
  const float free = capacity.free(period, column);
  if (whole <= 0) return Supply::rests;
  // For a helper the requirement is the load of a full period: 8 with an offered load of 3 at a
  // rate of 6 asks for 4.
  const double load = fullPeriod * offer.load / offer.rate;
  // A lack that is mere dust beside the whole capacity is accepted; anything more refuses the
  // period.
  if (!isDust(load - free, whole)) return Supply::forbidden;
  // An unlimited helper needs enough free capacity too, but keeps it, so several operations can
  // use it in the same period.
  const bool isLimited = resource[ResourceColumn::kind] != ResourceKind::unlimited;
  const double rest = free - (isLimited ? load : 0);
  search.engine.ledger.book({0, column, period, load, load},
                            isDust(rest, whole) ? 0 : static_cast<float>(rest), whole);
  return Supply::enough;
}

// Takes what is missing from the stock of later periods; returns what is still missing.
double coverShortage(Engine& engine, int task, const StockTake& shortage) {
  const int material = shortage.material;
  const double* const info = engine.stockinfos[material];
  const double lead = engine.params[Param::coverLead];
  // Only noted shortages are covered later, and only with a positive lead; otherwise all of it
  // stays missing.
  if (lead <= 0 || info[StockInfoColumn::shortageRule] != ShortageRule::noted)
    return shortage.missing;
  double earliest = std::max(info[StockInfoColumn::coverFrom] + lead, 1.0);
  if (info[StockInfoColumn::startRule] == shortagesFromStart) {
    earliest = std::max(earliest, engine.params[Param::stockRuleStart]);
  }
  double missing = shortage.missing;
  // A missing 10 with later stocks of 4 and 9 takes 4, reports that as partial cover if asked,
  // then takes 6 and returns 0.
  for (int period = toInt(std::ceil(earliest)); period < engine.stockPeriods; ++period) {
    const double stock = engine.stocks[period][material];
    if (stock <= 0) continue;
    engine.ledger.cover(material, period, std::min(missing, stock));
    if (missing <= stock) return 0;
    if (engine.on(Param::reportPartialCover)) {
      engine.reports.send(Report::partialCover,
                          {task, shortage.operation, material, period, toInt(missing * 1000), 0,
                           toInt(stock * 1000), 0, shortage.pool, shortage.location});
    }
    missing -= stock;
  }
  return missing;
}

// Sends as many reports as the amounts need: missing, left, covered and taken.
void reportAmounts(Engine& engine, int task, const StockTake& take,
                   const std::array<double, 4>& amounts) {
  constexpr int64_t largest = std::numeric_limits<int32_t>::max();
  std::array<int64_t, 4> rest{};
  std::ranges::transform(amounts, rest.begin(), [](double amount) {
    // Amounts go out in thousandths. The limit of 1e15 keeps the product within 64 bits.
    return static_cast<int64_t>(std::floor(std::min(amount, 1e15) * 1000));
  });
  // Runs at least once, so that a take with only zeros is reported too. 3,000,000 items are
  // 3,000,000,000 thousandths, which go out as 2,147,483,647 and 852,516,353.
  do {
    std::array<int32_t, 4> part{};
    for (std::size_t i = 0; i < rest.size(); ++i) {
      part[i] = static_cast<int32_t>(std::min(rest[i], largest));
      rest[i] -= part[i];
    }
    engine.reports.send(Report::material,
                        {task, take.operation, take.material, take.period, part[0], part[1],
                         part[2], part[3], take.pool, take.location, take.start});
  } while (std::ranges::any_of(rest, [](int64_t amount) { return amount > 0; }));
}

// Whether the test holds for anything that the row needs: for a material, and how much of it each
// item takes.
bool needsAny(const Engine& engine, const PlanRow& row, const auto& test) {
  // Rows behind the requirement table need nothing.
  if (row.operationRow >= toInt(engine.params[Param::requirementRows])) return false;
  const double* const requirements = engine.mats_reqd[row.operationRow];
  const int end = toInt(engine.params[Param::requirementColumns]);
  // Material and quantity stand in pairs from column 1 on, and the first material 0 ends them. The
  // test for column + 1 leaves out a pair that is cut off.
  for (int column = 1; column + 1 < end; column += 2) {
    const int material = toInt(requirements[column]);
    if (material == 0) break;
    if (test(material, requirements[column + 1])) return true;
  }
  return false;
}

// 0 is no material: row 0 of the tables holds other values, such as the modes and the rounded
// quantity.
bool isMaterial(const Engine& engine, int material) {
  return material > 0 && material < engine.materials;
}

}  // namespace

double roundToLot(const Engine& engine, int material, double quantity) {
  // The result also goes to row 0 of the stock infos, and does so even when nothing is rounded.
  double& rounded = engine.stockinfos[0][StockInfoColumn::roundedQuantity];
  rounded = quantity;
  if (!isMaterial(engine, material)) return quantity;
  const double step = engine.stockinfos[material][StockInfoColumn::lotStep];
  const int rounding = toInt(engine.stockinfos[material][StockInfoColumn::lotRounding]);
  // Only steps up to 1 are used, so that it is enough to round the part behind the decimal point.
  if (!(step > 0 && step <= 1) || rounding < LotRounding::down || rounding > LotRounding::nearest)
    return quantity;

  constexpr double tolerance = 1e-8;  // keeps a quantity that is a multiple but for its last digits
  // 2.3 with a step of 0.25 lies between 2.25 and 2.5; the nearest is 2.25. A tie such as 2.375
  // goes up to 2.5.
  const double whole = std::floor(quantity);
  const double rest = quantity - whole;
  const double lower = std::floor((rest + tolerance) / step) * step;
  const double upper = std::ceil((rest - tolerance) / step) * step;
  const bool upperIsNearer = upper - rest <= rest - lower + tolerance;
  rounded =
      whole + (rounding == LotRounding::up || (rounding == LotRounding::nearest && upperIsNearer)
                   ? upper
                   : lower);
  return rounded;
}

std::optional<int> nextSupply(Engine& engine, int material, int period) {
  if (!isMaterial(engine, material)) return std::nullopt;
  const double* const info = engine.stockinfos[material];
  const int mode = toInt(engine.stocks[0][material]);
  const bool isKept = mode != StockMode::byTime && mode != StockMode::byLoad &&
                      mode != StockMode::samePeriod && info[StockInfoColumn::helper] <= 0;
  if (!isKept) return std::nullopt;
  // Without later stock the answer is the number of periods, unless one of the dates below comes
  // sooner.
  int next = engine.ledger.nextPeriodWithStock(material, period).value_or(engine.periods);
  // The rules can change on these two dates: after the frozen periods and at the start of the
  // stock rules. A date counts only if a shortage isn't forbidden there; a start of 7.5 means
  // period 8.
  for (const double end :
       {info[StockInfoColumn::frozenUntil] + 1, engine.params[Param::stockRuleStart]}) {
    const int other = toInt(std::ceil(end));
    const bool isSooner = other > period && other < next;
    if (isSooner && supplyDespiteShortage(engine, material, other) != Supply::forbidden) {
      next = other;
    }
  }
  return next;
}

bool mayRest(const Search& search, int period) {
  Engine& engine = search.engine;
  if (!engine.on(Param::materials)) return false;
  return needsAny(engine, search.row, [&](int material, double) {
    if (!isMaterial(engine, material)) return false;
    const double* const info = engine.stockinfos[material];
    if (const int helper = toInt(info[StockInfoColumn::helper]); helper > 0) {
      return engine.capacity.whole(period, engine.resources[helper][ResourceColumn::column]) <= 0;
    }
    if (engine.params[Param::shortageRules] < 1) return false;
    // True without a look at the stock, since the material may run out while the row goes on.
    if (info[StockInfoColumn::shortageRule] == ShortageRule::waitsForStock) return true;
    return info[StockInfoColumn::restsWithout] == 1 &&
           !engine.ledger.hadStock(material, std::min(period, engine.stockPeriods - 1));
  });
}

Supply takeMaterials(Search& search, const Offer& offer, int period) {
  Engine& engine = search.engine;
  PlanRow& row = search.row;
  const Demand demand = demandOf(search, period, offer.load);
  // Marks the ledger before the first take, since a later material may refuse what earlier ones
  // have already booked.
  const Ledger::Mark before = engine.ledger.mark();
  Supply supply = Supply::enough;
  needsAny(engine, row, [&](int material, double quantity) {
    // Ends the loop with the answer so far; the remaining materials are neither taken nor
    // reported.
    if (engine.ledger.takes().size() >= mostTakes) return true;
    const bool exists = isMaterial(engine, material);
    const int helper = exists ? toInt(engine.stockinfos[material][StockInfoColumn::helper]) : 0;
    const Supply own = !exists ? Supply::forbidden
                       : helper > 0
                           ? bookHelper(search, offer, period, helper, quantity)
                           : takeMaterial(engine, search.plan, row, material, quantity, demand);
    // Supply is ordered from the mildest to the strictest answer, so the largest one counts. The
    // comparison keeps the first material that gave it, and a refusal ends the loop.
    if (own > supply) search.missing = material;
    supply = std::max(supply, own);
    return supply == Supply::forbidden;
  });
  if (supply == Supply::enough) {
    // Counted only after success, as itemsOf uses it as the limit for the next booking.
    row.itemsTaken += demand.items;
  } else {
    engine.ledger.rollbackTo(before);
  }
  return supply;
}

void reportMaterials(Engine& engine, const TaskPlan& plan) {
  if (!engine.on(Param::reportMaterials) || !engine.sendsReports ||
      engine.params[Param::materials] <= 0) {
    return;
  }
  const auto takes = engine.ledger.takes();
  // Goes through a copy, because coverShortage uses the ledger while the loop runs.
  for (const StockTake& take : std::vector(takes.begin(), takes.end())) {
    // Only materials with a mode above 0 are covered later. Of a missing 10 with 3 still left, 7
    // are reported as covered; for other takes both amounts are 0.
    const bool canCover = take.missing > 0 && engine.stocks[0][take.material] > 0;
    const double left = canCover ? coverShortage(engine, plan.task, take) : 0;
    const double covered = canCover ? take.missing - left : 0;
    reportAmounts(engine, plan.task, take, {take.missing, left, covered, take.quantity});
  }
}

}  // namespace planning
