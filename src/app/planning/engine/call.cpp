/*
 * Runs the engine over the prepared arrays and gathers what it reports on its way. The engine
 * reports through a static call-back, which finds its EngineCall in a thread-local pointer and
 * hands the words to a handler chosen by code. The handlers add up loads and consumption by step
 * and column, and keep processing, refusals and turns by row. A stop works through
 * params[Param::abort], set when the view asks for it or a handler throws. Once the engine has
 * returned, run() tells these cases apart, closes the last open booking and gives the collected
 * Reports away.
 */
#include "app/planning/engine/call.h"

#include <exception>

#include "app/chart_view.h"
#include "app/model/document/project.h"

namespace app::RyResourceScheduler {
namespace {

using planning::Report;
using Clock = std::chrono::steady_clock;

// The words of the reports.
struct ProgressWord {
  // Indices into the words of a report. They count from 1; word 0 is not read.
  enum : int { number = 1 };
};
struct BookingWord {
  enum : int { task = 1, column = 2, step = 3, amount = 5, operation = 6 };
};
struct MaterialWord {
  enum : int { material = 3, stockStep = 4, missing = 5, taken = 8, bookingStep = 11 };
};
struct RefusalWord {
  enum : int { task = 1, operation = 3, reason = 7, count = 8, material = 9 };
};

class EngineCall {
 public:
  EngineCall(const Context& context, EngineArrays& arrays, const RefusalLog& log);

  Reports run();

 private:
  // A large amount comes in several reports.
  struct Booking {
    // Row 0 is no operation, so finishBooking() passes over a booking that was never opened.
    int operation = 0;
    int step = 0;
    int64_t amount = 0;
  };

  static int32_t onEngineCallback(int32_t code, int32_t* const* rows);
  static int32_t onEngineCallbackFamily1(int32_t code, int32_t* const* record);

  void callEngineEntry();
  void receive(int32_t code, const int32_t* words) noexcept;
  void dispatch(int32_t code, const int32_t* words);
  void onProgress(int number);
  void onBooking(const int32_t* words);
  void onMaterial(const int32_t* words);
  void onRefusal(const int32_t* words);
  void giveTurn(int task);
  void finishBooking();
  Processing processingOf(int row) const;
  bool tellProgress(int number) const;

  // The call-back carries no pointer of its caller.
  static thread_local EngineCall* current_;

  const Context& context_;
  EngineArrays& arrays_;
  const RefusalLog& log_;
  Reports reports_;
  Booking open_;
  int lastProgress_ = 0;
  std::exception_ptr failure_;
};

thread_local EngineCall* EngineCall::current_ = nullptr;

// Index 0 counts as outside: of 4 elements, 1 to 3 are accepted. The handlers drop what a report
// says about any other row.
bool isRowOf(const auto& rows, int row) { return row >= 1 && row < std::ssize(rows); }

void addAmount(RowMatrix<int64_t>& sums, int step, int column, int64_t amount) {
  if (step >= 1 && step < sums.rows() && isRowOf(sums[step], column)) sums[step][column] += amount;
}

EngineCall::EngineCall(const Context& context, EngineArrays& arrays, const RefusalLog& log)
    : context_(context), arrays_(arrays), log_(log) {
  // These have the shape of the engine's arrays, so that steps, columns and rows in its reports
  // index them directly.
  reports_.loads = {u"calendars", arrays.calendars.rows(), arrays.calendars.columns()};
  reports_.consumption = {u"stocks", arrays.stocks.rows(), arrays.stocks.columns()};
  reports_.processing.resize(arrays.operations.rows());
  reports_.isIncomplete.resize(arrays.operations.rows());
  reports_.refusals.resize(arrays.operations.rows());
  reports_.missing.resize(arrays.operations.rows());
  reports_.turns.resize(arrays.tasks.rows());
  reports_.isBeyondLimit.resize(arrays.tasks.rows());
}

Reports EngineCall::run() {
  if (arrays_.hasWork()) callEngineEntry();
  // This comes before the check of abort, which receive() sets along with failure_; otherwise an
  // exception of the view would pass for an engine that gave up.
  if (failure_) std::rethrow_exception(failure_);
  if (arrays_.params[Param::abort] != 0 && !reports_.wasStopped) {
    throw ScheduleResult{ScheduleResultEnum::failed};
  }
  // No further booking follows to close the last one, so its amount would be lost without this.
  finishBooking();
  // The view hears of the last task even if the engine did not announce it, as when there was no
  // work and thus no call.
  if (const int last = saturated(arrays_.params[Param::lastTask]); last != lastProgress_) {
    tellProgress(last);
  }
  return std::move(reports_);
}

void EngineCall::callEngineEntry() {
  EngineArrays& a = arrays_;
  const auto countOf = [&](int param) { return std::max<int64_t>(saturated(a.params[param]), 0); };
  const bool listsCoverage =
      a.params[Param::coverage] != 0 || a.params[Param::coverageOfDemand] != 0;
  RowMatrix<double> coverage(u"coverage_list", listsCoverage ? planning::coverageRows : 1,
                             planning::CoverageColumn::count);
  RowMatrix<int32_t> reserved(u"reserved_matrix", countOf(Param::reservedRows),
                              countOf(Param::reservedColumns) + 1);
  std::vector<int32_t> controlBlock(planning::controlBlockWords);

  // The call-backs reach this object through current_, so it must be set before the entry is
  // called, and the engine has to report on the calling thread.
  const Restore current(current_, this);
  context_.engine.entry(
      a.params.data(), a.userParams.rowPointers().data(), controlBlock.data(),
      a.tasks.rowPointers().data(), a.operations.rowPointers().data(),
      a.resources.rowPointers().data(), a.calendars.rowPointers().data(),
      a.results.rowPointers().data(), a.requirements.rowPointers().data(),
      reserved.rowPointers().data(), a.stocks.rowPointers().data(), a.links.rowPointers().data(),
      countOf(Param::lastTask), a.stockInfos.rowPointers().data(), coverage.rowPointers().data(),
      context_.engine.family.reportsInRecord() ? onEngineCallbackFamily1 : onEngineCallback);
}

int32_t EngineCall::onEngineCallback(int32_t code, int32_t* const* rows) {
  current_->receive(code, rows[1]);
  return 0;
}

int32_t EngineCall::onEngineCallbackFamily1(int32_t code, int32_t* const* record) {
  // Here the pointer itself is the start of the 32-bit words, not a list of rows. With 21 passed
  // over, words[1] is word 22 of the record, counted from 0.
  constexpr int kWordsBefore = 21;
  current_->receive(code, reinterpret_cast<const int32_t*>(record) + kWordsBefore);
  return 0;
}

// The engine would swallow an exception, and take it for a stop.
void EngineCall::receive(int32_t code, const int32_t* words) noexcept {
  // After a failure, further reports are neither handled nor counted, and the first exception is
  // the one kept.
  if (failure_) return;
  const Clock::time_point start = context_.writesDumps ? Clock::now() : Clock::time_point();
  try {
    dispatch(code, words);
  } catch (...) {
    failure_ = std::current_exception();
    arrays_.params[Param::abort] = 1;
  }
  ++reports_.count;
  if (context_.writesDumps) reports_.time += Clock::now() - start;
}

void EngineCall::dispatch(int32_t code, const int32_t* words) {
  // A code without a case is ignored, though receive() still counts it.
  switch (code) {
    case Report::progress:
      return onProgress(words[ProgressWord::number]);
    case Report::booking:
      return onBooking(words);
    case Report::material:
      return onMaterial(words);
    case Report::refusal:
      return onRefusal(words);
    case Report::incomplete:
      if (const int row = words[RefusalWord::operation]; isRowOf(reports_.isIncomplete, row)) {
        reports_.isIncomplete[row] = true;
      }
  }
}

bool EngineCall::tellProgress(int number) const {
  ChartView* const view = context_.project.getView();
  // Without a view nobody can ask for a stop, so the result is false and planning goes on.
  return view &&
         view->eventResourceSchedulingProgress(number, saturated(arrays_.params[Param::lastTask]));
}

void EngineCall::onProgress(int number) {
  if (tellProgress(number)) {
    arrays_.params[Param::abort] = 1;
    reports_.wasStopped = true;
  } else {
    lastProgress_ = number;
  }
}

void EngineCall::onBooking(const int32_t* words) {
  const int operation = words[BookingWord::operation];
  const int step = words[BookingWord::step];
  addAmount(reports_.loads, step, words[BookingWord::column], words[BookingWord::amount]);
  // Successive reports for the same operation and step are parts of one booking: amounts of 300
  // and 200 reach Processing as a single 500. A change of either closes the open booking first.
  if (operation != open_.operation || step != open_.step) {
    finishBooking();
    open_ = {operation, step};
  }
  open_.amount += words[BookingWord::amount];
  giveTurn(words[BookingWord::task]);
}

void EngineCall::finishBooking() {
  if (!isRowOf(reports_.processing, open_.operation)) return;
  std::optional<Processing>& processing = reports_.processing[open_.operation];
  if (!processing) processing = processingOf(open_.operation);
  processing->addBooking(open_.step, open_.amount);
}

Processing EngineCall::processingOf(int row) const {
  const auto operation = arrays_.operations[row];
  const int resource = operation[OperationColumn::bookedResource];
  const int efficiency = resource >= 1 && resource < arrays_.resources.rows()
                             ? arrays_.resources[resource][ResourceColumn::efficiency]
                             : 0;
  // An efficiency of 80 raises the load by 100 / 80, so one unit counts 12,500 parts instead of
  // 10,000. Without a valid resource or a positive efficiency it stays at 10,000.
  const double scale = Reports::kLoadUnits * (efficiency > 0 ? 100.0 / efficiency : 1);
  double done = operation[OperationColumn::loadDone];
  // Each call uses up some of what is done. With loadDone 5, setupLoad 3 and 4 items of load 2,
  // the setup is finished, 2 of the 8 for items are done and 6 remain, and the extra load stays
  // whole. A negative load counts as 0.
  const auto loadIn = [&](int column, double items = 1) {
    const double load = operation[column] * items;
    const double doneOfIt = std::clamp(done, 0.0, std::max(load, 0.0));
    done -= doneOfIt;
    return saturated<int64_t>(std::max((load - doneOfIt) * scale, 0.0));
  };

  double items =
      std::trunc(arrays_.tasks[arrays_.operationOfRow[row]->task->row][TaskColumn::quantity]);
  if (arrays_.params[Param::workInProcess] > 0) items -= operation[OperationColumn::workInProcess];
  // The direction is read only where the engine is told of full rows; otherwise the operation
  // counts as planned as soon as possible.
  const bool tellsDirection = context_.widths.operations >= OperationColumn::count;
  // In this order, since what is done was done first.
  const int64_t preparation = loadIn(OperationColumn::setupLoad);
  const int64_t processing = loadIn(OperationColumn::itemLoad, items);
  return {
      {preparation, processing, loadIn(OperationColumn::extraLoad)},
      !tellsDirection || operation[OperationColumn::direction] == TaskDirection::asSoonAsPossible};
}

void EngineCall::onMaterial(const int32_t* words) {
  // The step of the booking goes before that of the stock, if there is one. Consumption includes
  // what was missing: 700 taken and 300 missing add 1000, summed in 64 bits so that two large
  // words cannot overflow.
  const int booked = words[MaterialWord::bookingStep];
  addAmount(reports_.consumption, booked > 0 ? booked : words[MaterialWord::stockStep],
            words[MaterialWord::material],
            int64_t{words[MaterialWord::taken]} + words[MaterialWord::missing]);
}

void EngineCall::onRefusal(const int32_t* words) {
  const int task = words[RefusalWord::task];
  giveTurn(task);
  if (words[RefusalWord::reason] == planning::Reason::tooManyBookings &&
      isRowOf(reports_.isBeyondLimit, task)) {
    reports_.isBeyondLimit[task] = true;
  }
  const int reason = words[RefusalWord::reason];
  if (const int row = words[RefusalWord::operation]; isRowOf(reports_.refusals, row)) {
    int& kept = reports_.refusals[row];
    // The first reason stays, unless a start lock or missing material comes later; these two
    // replace whatever was kept, even each other.
    const bool tellsMore =
        reason == planning::Reason::startLock || reason == planning::Reason::noMaterial;
    if (kept == planning::Reason::none || tellsMore) kept = reason;
    if (reason == planning::Reason::noMaterial) {
      reports_.missing[row] = words[RefusalWord::material];
    }
  }
  if (!log_) return;
  const Clock::time_point start = Clock::now();
  // The log gets words 1 to 8, so the reason, word 7, is its element 6. When dumps are written,
  // this time is also contained in reports_.time.
  log_({words + 1, RefusalWord::count});
  reports_.loggingTime += Clock::now() - start;
}

void EngineCall::giveTurn(int task) {
  // 0 means no turn yet, so only the first booking or refusal of a task gives it a number.
  if (isRowOf(reports_.turns, task) && reports_.turns[task] == 0) {
    reports_.turns[task] = ++reports_.turnCount;
  }
}

}  // namespace

Reports runEngine(const Context& context, EngineArrays& arrays, const RefusalLog& log) {
  return EngineCall(context, arrays, log).run();
}

}  // namespace app::RyResourceScheduler
