/*
 * Checks how stock decides when and whether work is done, and what a plan leaves of it. Tests fill
 * the stock by period, set a rule for shortages, plan once and compare bookings, status, stock and
 * reports with figures worked out by hand. Row 0 of the stock table is no period but holds the
 * mode of the search, so stock starts in row 1. Helpers and staff needed by time, quantities
 * rounded to lots, and demand covered by what other tasks make too much are tested in the same
 * way.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "workshop.h"

namespace planning {
namespace {

// One task of several items, 50 of load each, and each of them needs one piece of material 1, whose
// stock is searched in the period of a booking and in `mode` periods before it.
Workshop workshopWithStock(int items, int mode, const std::vector<double>& stock) {
  Workshop shop({.materials = 1});
  shop.add(1, 1, 50);
  shop.tasks[1][TaskColumn::quantity] = items;
  shop.requirements[1][1] = 1;
  shop.requirements[1][2] = 1;
  shop.stocks[0][1] = mode;
  for (std::size_t i = 0; i < stock.size(); ++i) shop.stocks[static_cast<int>(i) + 1][1] = stock[i];
  shop.params[Param::materials] = 1;
  shop.params[Param::shortageRules] = 2;
  return shop;
}

std::vector<double> stockOf(Workshop& shop) {
  std::vector<double> stock;
  for (int period = 1; period <= shop.sizes.periods; ++period) {
    stock.push_back(shop.stocks[period][1]);
  }
  return stock;
}

TEST(Materials, DecideWhereAnOperationIsDone) {
  enum Rule { noted = 0, forbids = 1, waits = 2 };
  using Stock = std::vector<double>;
  const struct {
    const char* what;
    int mode;
    Rule rule;
    Stock stock;
    const char* bookings;
    Stock left;
  } cases[] = {
      {"enough in the same period",
       0,
       forbids,
       {2, 2, 9, 0, 0},
       "r1: p1 100 p2 100",
       {0, 0, 9, 0, 0}},
      {"enough before", 1, forbids, {0, 4, 0, 0, 0}, "r1: p2 100 p3 100", {0, 0, 0, 0, 0}},
      {"too long before", 1, forbids, {9, 0, 0, 0, 0}, "r1: p1 100 p2 100", {5, 0, 0, 0, 0}},
      {"never enough", 1, forbids, {3, 0, 0, 0, 0}, "", {3, 0, 0, 0, 0}},
      {"waits between two periods",
       0,
       waits,
       {2, 1, 2, 0, 0},
       "r1: p1 100 p3 100",
       {0, 1, 0, 0, 0}},
      {"shortage is only noted", 0, noted, {1, 0, 0, 0, 0}, "r1: p1 100 p2 100", {0, 0, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    // Two items fit into a period, so a full period needs 2 pieces. With a stock of 2, 1 and 2 the
    // rule `waits` passes over period 2 and leaves its single piece. Under `forbids`, 3 pieces are
    // too few for 4 items: nothing is booked, and the 3 must be there again afterwards.
    Workshop shop = workshopWithStock(4, c.mode, c.stock);
    shop.stockInfos[1][StockInfoColumn::shortageRule] = c.rule;
    shop.plan();
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.what;
    EXPECT_EQ(stockOf(shop), c.left) << c.what;
    const int status = *c.bookings != 0 ? TaskStatus::planned : TaskStatus::notPlannedWithMaterials;
    EXPECT_EQ(shop.status(1), status) << c.what;
  }
}

TEST(Materials, AreTakenForEachItemOnce) {
  const struct {
    const char* what;
    int setup, efficiency;
    double secondStock;
  } cases[] = {
      {"with setup", 120, 100, 9},
      {"on a slow resource", 0, 50, 9},
      {"when the operation starts anew behind a shortage", 0, 100, 0},
  };
  for (const auto& c : cases) {
    Workshop shop = workshopWithStock(3, StockMode::samePeriod, {9, c.secondStock, 9, 9, 9});
    shop.operations[1][OperationColumn::setupLoad] = c.setup;
    shop.resources[1][ResourceColumn::efficiency] = c.efficiency;
    shop.stockInfos[1][StockInfoColumn::shortageRule] = 1;
    shop.plan();
    // 36 is the stock of the four other periods, so what remains after the loop is what the plan
    // took: one piece for each of 3 items. In the last case the work breaks off in period 2; if
    // that try kept its 2 pieces, the result would be 5.
    double taken = 36 + c.secondStock;
    for (const double left : stockOf(shop)) taken -= left;
    EXPECT_NEAR(taken, 3, 1e-9) << c.what;
  }
}

TEST(Materials, AreThereWhenTheItemsAreMade) {
  // A period of setup, two items, and a period of cooling, within periods 2 to 5.
  for (const int direction : {1, 2}) {
    for (const int delivery : {3, 4}) {
      Workshop shop = workshopWithStock(2, 5, {});
      shop.tasks[1][TaskColumn::direction] = direction;
      shop.tasks[1][TaskColumn::earliest] = 2;
      shop.stocks[delivery][1] = 2;
      shop.stockInfos[1][StockInfoColumn::shortageRule] = ShortageRule::forbidsPeriod;
      shop.operations[1][OperationColumn::setupLoad] = 100;
      shop.operations[1][OperationColumn::itemLoad] = 100;
      shop.operations[1][OperationColumn::extraLoad] = 100;
      shop.plan();
      // Four loads of 100 fill periods 2 to 5 exactly, so the items are made in 3 and 4 in either
      // direction. A delivery in period 3 serves both, as earlier stock may be used; one in period
      // 4 is too late for the first item.
      EXPECT_EQ(shop.status(1) == TaskStatus::planned, delivery == 3) << direction;
    }
  }
}

// Items take a period each. What is in stock at first lasts for some; the rest comes later.
TEST(Materials, WorkStartsWithWhatIsInStock) {
  const struct {
    const char* what;
    int items, inStock, delivery;  // the last is its period
    int dayOff;
    const char* bookings;
  } cases[] = {
      {"all comes in time", 4, 3, 4, 0, "r1: p1 100 p2 100 p3 100 p4 100"},
      {"it would run out", 4, 1, 5, 0, "r1: p4 100 p5 100 p6 100 p7 100"},
      {"nothing is there", 2, 0, 6, 0, "r1: p6 100 p7 100"},
      {"it comes on a day off", 3, 1, 4, 4, "r1: p3 100 p5 100 p6 100"},
      {"no more comes", 4, 3, 0, 0, ""},
  };
  for (const auto& c : cases) {
    Workshop shop({.tasks = 2, .operations = 2, .periods = 8, .materials = 1});
    shop.add(1, 1, 100);
    shop.tasks[1][TaskColumn::quantity] = c.items;
    shop.requirements[1][1] = shop.requirements[1][2] = 1;
    shop.stocks[0][1] = 9;
    shop.stocks[1][1] = c.inStock;
    // Without a delivery this adds 0 to row 0, which has to keep its 9: the mode that lets a
    // booking look back over all 8 periods.
    shop.stocks[c.delivery][1] += c.delivery == 0 ? 0 : 9;
    shop.stockInfos[1][StockInfoColumn::shortageRule] = ShortageRule::forbidsPeriod;
    shop.calendars[c.dayOff][1] = 0;
    for (const int param : {Param::materials, Param::shortageRules, Param::startInUsedPeriods}) {
      shop.params[param] = 1;
    }
    shop.plan();
    // Work starts so late that it doesn't run out: with 1 piece at first and more in period 5, the
    // first item is made in period 4. If the delivery falls on a day off in period 4, the first
    // item is made in 3 and the others from 5 on.
    EXPECT_EQ(shop.bookings(1), c.bookings) << c.what;
  }
}

TEST(Materials, AHelperIsThereForAsLongAsTheWorkTakes) {
  // Resource 2 helps resource 1, which does half of its load in a period; then he has work himself.
  Workshop shop({.tasks = 2, .operations = 2, .resources = 2, .materials = 1});
  shop.add(1, 1, 100)[OperationColumn::largestLoad] = 50;
  shop.add(2, 2, 100);
  shop.requirements[1][1] = 1;
  shop.requirements[1][2] = 100;
  shop.stockInfos[1][StockInfoColumn::helper] = 2;
  shop.calendars[2][2] = 0;  // a day off
  shop.params[Param::materials] = 1;
  shop.plan();
  // Half of the load takes resource 1 a whole period, so the helper is booked with 100 each time
  // and not with 50. His day off in period 2 stops the work too, and his own task has to wait
  // until period 4.
  EXPECT_EQ(shop.bookings(1), "r2: p1 100; r1: p1 50; r2: p3 100; r1: p3 50");
  EXPECT_EQ(shop.bookings(2), "r2: p4 100");
}

TEST(Materials, ByTimeAreNeededAsLongAsTheResourceWorks) {
  // Two slow machines, and staff for one: a load of 100 in each period.
  Workshop shop({.tasks = 2, .operations = 2, .resources = 2, .materials = 1});
  for (const int task : {1, 2}) {
    shop.add(task, task, 100);
    shop.resources[task][ResourceColumn::efficiency] = 50;
    shop.requirements[task][1] = 1;
    shop.requirements[task][2] = 100;
  }
  for (int period = 1; period <= shop.sizes.periods; ++period) shop.stocks[period][1] = 100;
  shop.stocks[0][1] = StockMode::byTime;
  shop.stockInfos[1][StockInfoColumn::shortageRule] = 1;
  shop.params[Param::materials] = 1;
  shop.params[Param::shortageRules] = 2;
  shop.plan();
  EXPECT_EQ(shop.bookings(1), "r1: p1 100 p2 100");
  // At an efficiency of 50 a load of 100 takes two full periods, and staff is needed for 100 in
  // each. Counted by items it would be 50 a period, and both machines could work side by side.
  EXPECT_EQ(shop.bookings(2), "r2: p3 100 p4 100");
}

TEST(Materials, ReportWhatWasTakenMissedAndCovered) {
  for (const bool hasAppointment : {false, true}) {
    Workshop shop = workshopWithStock(2, 0, {0.5, 0, 0, 1, 9});
    shop.operations[1][OperationColumn::hasAppointment] = hasAppointment;  // it is tried out first
    shop.params[Param::coverLead] = 3;
    shop.params[Param::reportPartialCover] = 1;
    shop.stocks[0][1] = 1;
    shop.plan();
    // Two items need 2 pieces: 0.5 is taken in period 1 and 1.5 is missed, made up for by 1 from
    // period 4 and 0.5 from period 5, so 8.5 stay. The reports count in thousandths. Trying out an
    // appointment must add no reports and use no stock, so both rounds expect the same.
    ASSERT_EQ(shop.messages(Report::partialCover).size(), 1u);
    const auto reports = shop.messages(Report::material);
    ASSERT_EQ(reports.size(), 2u);
    using Words = std::array<int32_t, 21>;
    EXPECT_EQ(reports[0].words, (Words{0, 1, 1, 1, 1, 0, 0, 0, 500, 0, 1, 1}));
    EXPECT_EQ(reports[1].words, (Words{0, 1, 1, 1, 1, 1500, 0, 1500, 0, 0, 1, 1}));
    EXPECT_EQ(stockOf(shop), (std::vector<double>{0, 0, 0, 0, 8.5}));
  }
}

TEST(Materials, RefuseAMaterialThatDoesNotExist) {
  Workshop shop = workshopWithStock(1, 0, {9, 9, 9, 9, 9});
  // The workshop has one material, so number 2 doesn't exist, however much there is of the first.
  shop.requirements[1][1] = 2;
  shop.plan();
  EXPECT_EQ(shop.status(1), TaskStatus::notPlannedWithMaterials);
  EXPECT_EQ(shop.messages(Report::refusal).at(0).words[7], Reason::noMaterial);
}

TEST(Materials, RoundTheQuantityOfATask) {
  // The order matters, as the values go into the lotRounding column.
  enum Rounding { down, up, nearer };
  const struct {
    double quantity, step;
    Rounding rounding;
    double rounded;
  } cases[] = {
      {2.375, 0.25, down, 2.25}, {2.375, 0.25, up, 2.5}, {2.375, 0.25, nearer, 2.5},
      {2.3, 0.25, nearer, 2.25}, {2.5, 0.25, up, 2.5},   {2.5, 1, nearer, 3},
      {2.5, 1, down, 2},         {2.2, 1, up, 3},        {1.1 * 10, 1, up, 11},
      {2.375, 0, up, 2.375},     {2.375, 5, up, 2.375},
  };
  for (const auto& c : cases) {
    Workshop shop = workshopWithStock(1, 0, {});
    shop.tasks[1][TaskColumn::quantity] = c.quantity;
    shop.tasks[1][TaskColumn::quantityFactor] = 1;
    shop.tasks[1][TaskColumn::material] = 1;
    shop.stockInfos[1][StockInfoColumn::lotStep] = c.step;
    shop.stockInfos[1][StockInfoColumn::lotRounding] = c.rounding;
    shop.plan();
    // The plan writes the rounded quantity back to the task. 2.375 is 9.5 steps of 0.25, and
    // `nearer` takes the half upward to 2.5; 2.3 is 9.2 steps and goes down to 2.25. A step of 0,
    // or of 5 for 2.375, is expected to change nothing.
    EXPECT_NEAR(shop.tasks[1][TaskColumn::quantity], c.rounded, 1e-9)
        << c.quantity << " in steps of " << c.step;
  }
}

TEST(Materials, StockThatAFailedTaskHasUsedUpIsFoundAgain) {
  Workshop shop({.tasks = 3, .operations = 3, .materials = 1});
  for (const auto& [task, need] : {std::pair(1, 4), {2, 3}, {3, 1}}) {
    shop.add(task, 1, 10);
    shop.tasks[task][TaskColumn::earliest] = 4;
    shop.requirements[task][1] = 1;
    shop.requirements[task][2] = need;
  }
  shop.stocks[0][1] = 5;
  shop.stocks[1][1] = 1;
  shop.stocks[3][1] = 2;
  shop.stockInfos[1][StockInfoColumn::shortageRule] = ShortageRule::forbidsPeriod;
  shop.params[Param::materials] = 1;
  shop.params[Param::shortageRules] = 2;
  shop.params[Param::startInUsedPeriods] = 1;
  shop.plan();
  // There are 3 pieces: too few for the 4 of task 1, just enough for task 2, and then none for
  // task 3. Had task 1 kept any of them, task 2 would fail too.
  EXPECT_EQ(shop.bookings(1) + "|" + shop.bookings(2) + "|" + shop.bookings(3), "|r1: p4 10|");
  EXPECT_EQ(stockOf(shop), std::vector<double>(5));
}

// "1 takes 4 from stock, 3 takes 2 from task 2": how the demand of tasks is covered.
std::string coversOf(Workshop& shop) {
  std::ostringstream text;
  // Row 0 holds the number of entries, which start in row 1.
  for (int row = 1; row <= shop.coverage[0][0]; ++row) {
    const double* const entry = shop.coverage[row];
    const double source = entry[CoverageColumn::coveringTask];
    text << (row == 1 ? "" : ", ") << entry[CoverageColumn::task] << " takes "
         << entry[CoverageColumn::quantity] << " from ";
    source == 0 ? text << "stock" : text << "task " << source;
  }
  return text.str();
}

// Each task needs 4, and makes 5 or none. What is tried out for an appointment takes no stock.
TEST(Materials, CoverDemandFromStockAndFromWhatOthersMakeTooMuch) {
  for (const bool hasAppointment : {false, true}) {
    Workshop shop({.tasks = 5, .operations = 5, .resources = 2, .materials = 1});
    for (const int task : {1, 2, 3, 4}) {
      shop.add(task, 1, 10);
      shop.tasks[task][TaskColumn::quantity] = 4;
      shop.tasks[task][TaskColumn::material] = 1;
      shop.tasks[task][TaskColumn::coverFromStock] = 1;
      shop.tasks[task][TaskColumn::lotStep] = 5;
    }
    shop.add(5, 2, 10)[OperationColumn::hasAppointment] = hasAppointment;
    shop.stocks[2][1] = 6;
    shop.coverage = {10, 14};
    shop.params[Param::coverage] = 1;
    shop.plan();
    // Task 1 takes 4 of the 6 in stock, task 2 the other 2. Task 2 still lacks 2, makes a lot of 5
    // and has 3 over for task 3, which lacks 1, makes 5 as well and has 4 over for task 4. So task
    // 1 counts as planned without any booking.
    EXPECT_EQ(coversOf(shop),
              "1 takes 4 from stock, 2 takes 2 from stock, 3 takes 3 from task 2, "
              "4 takes 4 from task 3");
    EXPECT_EQ(shop.bookings(1) + "|" + shop.bookings(2), "|r1: p1 50");
    EXPECT_EQ(shop.status(1), TaskStatus::planned);
    EXPECT_EQ(shop.stocks[2][1], 0);
  }
}

}  // namespace
}  // namespace planning
