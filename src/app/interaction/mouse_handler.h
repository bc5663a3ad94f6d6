#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/interaction/base/drag.h"
#include "app/views/running_interaction.h"

namespace app {

class Clipboards;
class Managers;
class RyInteractionManager;
class RyInPlaceEditor;
enum class ParameterFlag;

// The keys that do something, by the codes that browsers give them.
enum class KeyCode {
  tab = 9,     // only in an open editor
  enter = 13,  // in the editor, once its text is stored
  escape = 27,
  space = 32,
  pageUp = 33,
  pageDown = 34,
  left = 37,
  up = 38,
  right = 39,
  down = 40,
  insert = 45,
  c = 67,
  v = 86,
  x = 88,
  f2 = 113,
  f4 = 115,
};

// Records that are dragged in from outside, each as a line of a data file.
struct DropList {
  enum class Effect { none, copy, move };
  std::vector<Text> records;
  Effect effect = Effect::none;

  bool isOffered() const { return effect != Effect::none && !records.empty(); }
};

// Takes the mouse and the keyboard for a view. It finds out what lies under the pointer, has a
// manager say what can be done there, and runs the drag or the click that comes of it.
//
//   managers.cpp   who is asked, in which order      base/drag.h      the steps of a drag
//   keys.cpp       what the keys do                  base/actions.h   what is known of each action
//
// Input that comes from the handler of an event, while other input is being worked on, is ignored.
class RyMouseHandler final : private RunningInteraction {
 public:
  // The view shows its chart as long as this lives.
  explicit RyMouseHandler(RyBarView& view);
  ~RyMouseHandler();

  RyBarView& view() const { return view_; }
  bool getFlag(ParameterFlag flag) const;
  RyInPlaceEditor& getInPlaceEditor() const { return *editor_; }
  Clipboards& clipboards() const { return *clipboards_; }

  BasicMode getBasicMode() const { return mode_; }
  void setBasicMode(BasicMode mode);  // cancels a drag

  // The remote mouse, in pixels of the picture. Each call first moves the pointer to its point.
  // A release within four pixels of the press is a click, unless the pointer has been further off.
  void hover(Point at, KeyState keys = {});  // with the button down, that is a move of the drag
  void press(Point at, KeyState keys = {});  // cancels a drag whose release was lost
  void release(Point at, KeyState keys = {});
  void click(Point at, KeyState keys = {});
  void rightClick(Point at, KeyState keys = {});  // during a drag it only cancels that
  void doubleClick(Point at, KeyState keys = {});

  // False for a key that does nothing. Each user has a clipboard of his own.
  bool key(KeyCode code, KeyState keys = {}, const std::string& user = {});

  // The keys that do something only in some charts, or with some settings.
  std::vector<KeyCode> getFurtherKeys() const;

  // A task without dates, above what was marked last, or below all others.
  void insertNewNode();
  // Moves what is marked by so many steps of a drag, or with Shift its end.
  void stepMarkedNodes(int steps, KeyState keys);

  // Takes back a drag, and forgets the press.
  void cancelInteraction();
  // On a bar that is dragged, or anything else.
  bool isPressed() const { return press_.has_value(); }

  Point getPosition() const { return position_; }
  Cursor getCursor() const { return cursor_; }
  Cursor getCursorAt(Point at) const;  // for who only looks while another one drags
  Action getRunningAction() const { return drag_ ? drag_->getAction() : Action::none; }
  std::optional<PhantomDescription> getPhantomDescription() const;  // as it was at the press
  Text getInfoText() const;  // of the info window: the dates of a bar that is being dragged

  // While it offers records, a release without a press drops them, and empties it.
  DropList& dropList() { return dropList_; }

  // When the chart follows a drag. A browser sends only press and release, so that is at the
  // release, whatever the update behaviours say; another source can say otherwise.
  using TriggerSource = std::function<UpdateTrigger(UpdateContext, TextView behaviorName)>;
  void setTriggerSource(TriggerSource source) { triggerSource_ = std::move(source); }
  UpdateTrigger getUpdateTrigger(UpdateContext context, TextView behaviorName) const;

 private:
  struct Press {
    Point at;
    KeyState keys;
    const GfObject* object;  // only to be compared
    const RyLogicNode* node;
    bool hasLeft = false;  // the pointer has been beyond the threshold
  };

  bool isInteractionRunning() const override;
  bool isPutOffByInteraction(Update kind) const override;
  void terminateInteractionsOnObject(GfDCUser& object) override;
  void cancelInPlaceEditing() override;

  void takeInput(const std::function<void()>& work);
  void takePointerInput(Point at, const std::function<void()>& work);
  MouseInput inputAt(Point at, KeyState keys) const;
  bool isDragThresholdExceeded(Point at);
  void showOffer(const MouseInput& input);
  void handleClick(RyClickType type, const MouseInput& input);
  void runDrag(void (Drag::*step)(const MouseInput&), const MouseInput& input);
  void runAtOnce(std::unique_ptr<Drag> drag, const MouseInput& input);
  void drop(const MouseInput& input);
  void endPress();

  RyBarView& view_;
  std::unique_ptr<Managers> managers_;
  std::unique_ptr<RyInPlaceEditor> editor_;
  std::unique_ptr<Clipboards> clipboards_;
  TriggerSource triggerSource_;

  BasicMode mode_ = BasicMode::arrow;
  DropList dropList_;
  Point position_;
  Cursor cursor_ = Cursor::arrow;
  Text statusLine_;  // of the last hover
  std::optional<Press> press_;
  std::unique_ptr<Drag> drag_;
  std::optional<PhantomDescription> phantom_;
  bool takingInput_ = false;
  bool dragAtWork_ = false;
};

}  // namespace app
