#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

namespace planning {

// What resources can do in each period: the caller's free capacity, which bookings lower, and the
// whole capacity that was there at first.
class Capacity {
 public:
  // Capacities below 0 become 0.
  Capacity(float** free, int periods, int columns);

  float free(int period, int column) const { return free_[period][column]; }
  float whole(int period, int column) const { return whole_[index(period, column)]; }

  // Whether bookings of this run use the period.
  bool used(int period, int column) const { return free(period, column) != whole(period, column); }

  void set(int period, int column, float free, float whole) {
    free_[period][column] = free;
    whole_[index(period, column)] = whole;
  }

  // Work that has to wait for something within the period stands in a queue there, so that no two
  // use the same part of it. All other work finds its time around that.
  struct Queue {
    double end = 0;  // load that fits into the period before the point where the next one goes on
    int direction = 0;  // 1, or -1 when it grows toward the start; 0: nothing waits
  };
  Queue queue(int period, int column) const {
    const auto found = queues_.find(index(period, column));
    return found == queues_.end() ? Queue{} : found->second;
  }
  void setQueue(int period, int column, Queue queue) { queues_[index(period, column)] = queue; }

 private:
  std::size_t index(int period, int column) const {
    return static_cast<std::size_t>(period) * columns_ + static_cast<std::size_t>(column);
  }

  float** free_;
  std::size_t columns_;
  std::vector<float> whole_;
  std::unordered_map<std::size_t, Queue> queues_;
};

// Load that an operation does on a resource in one period.
struct Booking {
  int operation;  // row; 0: the resource only helps with the one that is booked next, or without
                  //     a load, is only kept for one
  int column;     // of the resource
  int period;
  double load;
  double end;  // load that fits into the period before the point where the work ends
  Capacity::Queue queue = {};        // that it leaves, if it has to wait within the period
  Capacity::Queue queueBefore = {};  // set by the ledger
  float freeBefore = 0;              // the capacity before the booking: set by the ledger
  float wholeBefore = 0;
};

// Material that a booking took from stock, or missed.
struct StockTake {
  int operation = 0;  // row; 0: it covers a demand or a shortage
  int material = 0;
  int period = 0;          // whose stock it was; the period of the booking for a shortage
  int start = 0;           // period in which the search for stock began
  int location = 0;        // 1; 0 when the material lies at a location that the engine doesn't know
  int pool = 0;            // key of the resource's pool
  double quantity = 0;     // taken from stock
  double missing = 0;      // that no stock had
  double stockBefore = 0;  // set by the ledger
};

// What the task being planned has booked and taken so far. It is undone from the end, and puts back
// the very values that were there before. What isn't kept is undone when the ledger goes. The
// entries of kept tasks can be undone as long as they are not forgotten.
class Ledger {
 public:
  struct Mark {
    std::size_t bookings = 0;
    std::size_t takes = 0;
  };

  Ledger(Capacity& capacity, double** stocks, int stockPeriods)
      : capacity_(capacity), stocks_(stocks), stockPeriods_(stockPeriods) {}
  ~Ledger() {
    if (!kept_) rollbackTo(start_);
  }
  Ledger(const Ledger&) = delete;
  Ledger& operator=(const Ledger&) = delete;

  void forget();

  // Begins a task without entries.
  void begin();

  // Leaves `free` and `whole` as the capacity of the period.
  void book(Booking booking, float free, float whole);
  void take(StockTake take);
  // What the stock has for a demand or a shortage: nobody's work takes it.
  void cover(int material, int period, double quantity) {
    if (quantity > 0) take({.material = material, .period = period, .quantity = quantity});
  }

  // The latest period up to this one that has stock of the material; 0 when there is none.
  // O(log n), once the periods of the material are listed.
  int periodWithStock(int material, int latest);
  // The next one after a period; nothing when there is none.
  std::optional<int> nextPeriodWithStock(int material, int period);
  // Whether the period had any before the run.
  bool hadStock(int material, int period) {
    return stockOf(material).atFirst[static_cast<std::size_t>(period)];
  }

  Mark mark() const { return {bookings_.size(), takes_.size()}; }
  void rollbackTo(Mark mark);
  void undoTask() { rollbackTo(start_); }
  void keep() { kept_ = true; }

  // Of the task; also when they are kept.
  std::span<const Booking> bookings() const {
    return std::span(bookings_).subspan(start_.bookings);
  }
  std::span<const StockTake> takes() const { return std::span(takes_).subspan(start_.takes); }

 private:
  Capacity& capacity_;
  double** stocks_;
  int stockPeriods_;
  struct Stocked {
    std::set<int> periods;  // that have any
    std::vector<bool> atFirst;
  };
  Stocked& stockOf(int material);

  std::map<int, Stocked> stocked_;                 // by material
  std::vector<std::set<int>::node_type> emptied_;  // for each take: undoing needs no memory
  std::vector<Booking> bookings_;
  std::vector<StockTake> takes_;
  Mark start_;  // of the task
  bool kept_ = false;
};

}  // namespace planning
