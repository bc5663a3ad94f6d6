#pragma once

#include <bitset>
#include <functional>
#include <span>
#include <type_traits>
#include <utility>

#include "app/chart_types.h"

namespace app {

class RyBarChart;

// An update, and how it is made up for.
struct OwedUpdate {
  Update kind;
  void (*perform)(RyBarChart&);
};
// All of them, in the order in which they run.
std::span<const OwedUpdate> owedUpdates();

// What a suspension holds back beside the updates of the chart model.
enum class Hold {
  // Nothing. For the change of one record.
  updatesOnly,
  // The engine's layout and drawing too. It saves a little with each change, and costs a pass over
  // all rows.
  layout,
  // The same, from the first of many changes or of one that concerns all rows. For suspensions of
  // which nobody knows what they will bring.
  layoutIfMany,
};

enum class Events { keep, raise };  // what becomes of the view's pending events on resuming

// Holds back the expensive updates of a chart during a run of changes, and carries out each that
// was asked for once, when the outermost suspension ends. Automatic scheduling has its turn then in
// any case, so that nobody can forget it. An update begins with
//
//   if (chart.updates().defer(Update::layers)) return;
class UpdateSuspension {
 public:
  explicit UpdateSuspension(RyBarChart& chart, std::span<const OwedUpdate> table = owedUpdates());

  // Answers what `work` answers. If that throws, the suspension ends and what is owed stays owed.
  template <class Work>
  auto whileSuspended(Work&& work, Hold hold = Hold::layout, Events events = Events::keep) {
    Level level(*this, hold);
    if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
      work();
      level.resume(events);
    } else {
      auto result = work();
      level.resume(events);
      return result;
    }
  }

  // The same for a change of so many records. It holds what is cheaper then.
  template <class Work>
  auto whileChanging(std::size_t records, Work&& work, Events events = Events::keep) {
    return whileSuspended(std::forward<Work>(work), holdFor(records), events);
  }

  // For suspensions that outlast a call: the loading phase, and the application's own.
  void suspend(Hold hold = Hold::layout);
  void holdLayoutIfSuspended();  // before a change that concerns all rows
  // For a handler that looks at the chart during a change. Links and heights of rows wait otherwise
  // until it ends.
  void layWaitingLinks();
  void resume(Events events = Events::keep);  // nothing when none is open

  // For a chart that is about to end: nothing is laid out any more, and nothing made up for.
  void suspendForGood();

  // True when the caller must not run its update now; it is then owed.
  bool defer(Update kind);
  bool isOwed(Update kind) const { return owed_[static_cast<int>(kind)]; }
  void cancel(Update kind) { owed_.reset(static_cast<int>(kind)); }
  // For an update whose handlers may change any records: this one, whose turn may be over, waits
  // until that work ends.
  void whileWaiting(Update kind, const std::function<void()>& work);

  bool isSuspended() const { return depth_ > 0; }
  // Whether any suspension has ended since this was last asked. Every change has one.
  bool takeHasChanged() { return std::exchange(hasChanged_, false); }
  // Whether the application has suspended them, around changes of which any number may come.
  bool isInRunOfChanges() const { return inRunOfChanges_; }
  void setInRunOfChanges(bool on) { inRunOfChanges_ = on; }
  int getPerfImproverActivationCount() const { return depth_; }

  // Runs before each change, which is the last moment to give the chart back what a preview has
  // hidden. Empty for none.
  void setBeforeChanges(std::function<void()> prepare) { beforeChanges_ = std::move(prepare); }

  // Tells the view what has changed; while suspended, once on resuming.
  void updatePanes(PaneUpdate what);

 private:
  class Level {
   public:
    Level(UpdateSuspension& updates, Hold hold) : updates_(&updates) { updates.suspend(hold); }
    explicit Level(UpdateSuspension& updates) : updates_(&updates) {}  // one that is open
    // Still open only after a failure, which is the one to be told.
    ~Level() {
      if (!updates_) return;
      try {
        updates_->leave();
      } catch (...) {
      }
    }
    Level(const Level&) = delete;
    Level& operator=(const Level&) = delete;
    void leave() { std::exchange(updates_, nullptr)->leave(); }
    void resume(Events events) { std::exchange(updates_, nullptr)->resume(events); }

   private:
    UpdateSuspension* updates_;
  };

  Hold holdFor(std::size_t changes) const;
  void widen(Hold hold);  // until the outermost suspension ends
  void performSuspendedUpdates();
  void performIfOwed(const OwedUpdate& update);
  void leave();
  void tellView(Events events);

  RyBarChart& chart_;
  std::span<const OwedUpdate> table_;
  int depth_ = 0;
  bool performing_ = false;
  bool holdsLayout_ = false;
  bool inRunOfChanges_ = false;
  bool hasChanged_ = false;
  std::function<void()> beforeChanges_;
  int depthOfChanges_ = 0;  // where those begin that count for `layoutIfMany`
  std::size_t changes_ = 0;
  std::bitset<kUpdateCount> owed_;
  std::bitset<kUpdateCount> stillToCome_;  // while performing
  PaneUpdate owedToPanes_ = PaneUpdate::none;
  ChartSizes sizesBefore_;
};

// What the view must be told when the sizes of a chart have changed so.
PaneUpdate paneUpdateBetween(const ChartSizes& before, const ChartSizes& after);

}  // namespace app
