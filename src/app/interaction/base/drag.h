#pragma once

#include <optional>
#include <vector>

#include "app/interaction/base/actions.h"
#include "app/interaction/base/mouse_input.h"
#include "app/interaction/base/undo_list.h"
#include "app/settings/interaction/update_behaviors.h"
#include "app/views/user_events.h"

namespace app {

class RyBarChart;
class RyMouseHandler;

// The rectangle that a browser moves with the pointer. It counts from the corner of the pane.
struct PhantomDescription {
  PixelArea area;
  RyBarChartComponent pane = RyBarChartComponent::Diagram;
  BrowserMoves modificationType = BrowserMoves::none;
  std::vector<PixelArea> others = {};  // of the bars that go along
};

// One drag, from the press to the release. A manager makes it; it owns its phantoms.
//
//   press      the constructor   takes hold of the objects, and writes nothing
//   each move  follow            works out what the pointer means, and writes nothing
//   release    follow, prepare, removeFeedback, ask, apply, report
//
// Unless `ask` accepts, the undo list is played back: also after a cancel, and when a step throws.
// Other requests come between two inputs, and handlers run within `ask`. So a drag holds its
// objects as Watched, and takes their old values in `prepare`.
class Drag {
 public:
  Drag(RyMouseHandler& mouse, Action action, const MouseInput& press);
  virtual ~Drag() = default;
  Drag(const Drag&) = delete;
  Drag& operator=(const Drag&) = delete;

  // The protocol, which the mouse handler runs.
  void move(const MouseInput& input);
  void release(const MouseInput& input);
  void cancel();  // from a handler within a step, it is undone when that step is over
  bool isCancelled() const { return cancelled_; }

  Action getAction() const { return action_; }
  virtual Cursor getDragCursor() const { return traitsOf(action_).cursor; }
  virtual std::optional<PhantomDescription> describePhantom() const { return {}; }
  // Of the bar that it moves, with the pointer where it is; for the info window.
  virtual std::optional<DateSpan> getBarDates() const { return {}; }

  // Both cancel it: the end of a node or link that it needs, and a "no" before a step.
  virtual bool isObjectInInteraction(const GfDCUser&) const { return false; }
  virtual bool hasItsObjects() const { return true; }
  // Before the end of one that it can do without.
  virtual void letGoOf(const GfDCUser&) {}

  // What the document asks its view; see ChartView. The mouse handler passes it on while a step
  // runs.
  virtual bool holdsBackUpdates() const { return false; }  // isInteractionRunning
  virtual bool putsOff(Update) const { return false; }

 protected:
  virtual void follow(const MouseInput& input) = 0;
  // Writes what the application has to see when it is asked. False when there is nothing to ask
  // about, or it can't be done.
  virtual bool prepare() = 0;
  virtual void removeFeedback() {}  // may be called twice
  virtual EventStatus ask() = 0;    // the event in -ing
  virtual void apply() {}           // what is done only once it is accepted
  virtual void report() {}          // the event in -ed, unless that is a pending one

  // A live drag shows its change at each move: it takes the former one back before `follow`, and
  // then runs prepare and apply, so both have to note what they write. With "InInteractionEvents"
  // it asks in between. The release takes back too, and goes on as any other.
  virtual void takeBackLiveChange() { undo_.playBack(); }
  virtual void updateLive();
  // In the constructor, for each kind of work that the drag causes. The earliest trigger counts.
  UpdateTrigger registerUpdateContext(UpdateContext context, TextView behaviorName = {});
  UpdateTrigger getUpdateTrigger() const { return trigger_; }
  bool isLive() const { return trigger_ > UpdateTrigger::onMouseUp; }

  void setAction(Action action) { action_ = action; }
  Point pressPoint() const { return pressPoint_; }
  UndoList& undo() { return undo_; }

  RyMouseHandler& mouse() const { return mouse_; }
  RyBarView& view() const;
  RyBarChart& chart() const;

 private:
  template <class Steps>
  void runSteps(const Steps& steps);
  bool goesOn();
  bool isAccepted();

  RyMouseHandler& mouse_;
  Action action_;
  Point pressPoint_;
  UpdateTrigger trigger_ = UpdateTrigger::onMouseUp;
  UndoList undo_;
  bool inStep_ = false;
  bool cancelled_ = false;
};

}  // namespace app
