#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <vector>

#include "platform/ui/controls/common_texts.h"
#include "platform/ui/controls/control.h"
#include "platform/ui/timers.h"

namespace controls {

// The screen, mouse and keyboard of one user: windows in their order, the focus, timers, a tool tip
// and a clipboard. It belongs to one thread at a time, and outlives its windows.
//
//   control.h  what windows are made of      layout.h  how a dialog describes its content
//   dialog.h   windows that wait for OK      theme.h   how they look
class Desktop {
 public:
  using Clock = platform::Timers::Clock;
  // Waits for the next input, but no longer than until that time; then it answers an idle one.
  // Nothing means that the user has gone.
  using InputSource = std::function<std::optional<Input>(std::optional<Clock::time_point> until)>;
  static constexpr std::chrono::milliseconds kToolTipDelay{350};

  Theme theme;
  Size size{1280, 800};
  Text clipboard;
  InputSource source;
  std::function<Clock::time_point()> now = Clock::now;
  platform::Timers timers;
  bool rightToLeft = false;  // so open the windows

  // Lets the application write its own text over the built-in one.
  std::function<void(int number, Text& text)> supplyText;
  Text textOf(const SuppliedText& text) const;

  // ---- Windows

  const std::vector<TopWindow*>& windows() const { return windows_; }  // the topmost last
  void open(TopWindow& window);  // on top, at the bounds that it has
  // With its open list, if it has one. The focus returns to where it was before.
  void close(TopWindow& window);
  // The nearest place at which all of it is to be seen, or else its top left corner. What belongs
  // to a window can use all of `extent`.
  Rect keptInSight(Rect bounds) const { return keptWithin(size, bounds); }
  static Rect keptWithin(Size room, Rect bounds);

  // Opens the window, and passes input on until `isOver`. Windows below it get none meanwhile.
  // False when there is no source, or that ends: all loops that are running then end too.
  bool runModal(TopWindow& window, const std::function<bool()>& isOver);
  bool isModal() const { return !modals_.empty(); }
  // The same for work that shows in the window how far it is: now and then it polls. The source is
  // asked with a time that has come, and so does not wait.
  void runMeanwhile(TopWindow& window, const std::function<void()>& work);
  void poll();

  // ---- Input

  // For a caller that has the input itself. False when no window has had a use for it.
  bool dispatch(const Input& input);
  const Modifiers& getModifiers() const { return modifiers_; }  // as they were held last
  Control* getFocus() const { return focus_; }
  void setFocus(Control* control);
  Control* getHovered() const { return hovered_; }
  Control* controlAt(Point point) const;  // null where input is not taken
  const char* getCursor() const;

  // ---- The picture

  // Refreshes and arranges all windows, as is done after each input.
  void update();
  Size extent() const;             // its size, or more where a window needs that
  void paint(Graphics& graphics);  // over what is there
  const std::optional<ToolTip>& getToolTip() const { return toolTip_; }  // while it is shown

  // Something that must not end before the present input is worked off.
  void keepUntilIdle(std::shared_ptr<void> object);

 private:
  friend class Control;
  struct Opened {
    TopWindow* window;
    Control* formerFocus;
  };

  void withModal(TopWindow& window, const std::function<void()>& work);
  void takeInput(std::optional<Clock::time_point> until);
  void forget(const Control& control);  // and all that it contains
  bool takesInput(const Control& window) const;
  bool passOn(const Input& input);
  bool passPress(const Input& input);
  bool passKey(const Input& input);
  bool passMove(const Input& input);
  void cancelPress();
  // Of who is the hovered or the focused control when the time has come.
  void startToolTip(Control* const& owner, Point at);
  void hideToolTip();
  void paintShade(Graphics& graphics, const TopWindow& window) const;
  void paintToolTip(Graphics& graphics) const;

  std::vector<TopWindow*> windows_;
  std::vector<TopWindow*> modals_;
  std::vector<Opened> opened_;
  Control* focus_ = nullptr;
  Control* pressed_ = nullptr;
  Control* hovered_ = nullptr;
  Point pointer_;
  Modifiers modifiers_;
  platform::Timers::Id toolTipTimer_ = 0;
  std::optional<ToolTip> toolTip_;
  Point toolTipPlace_;
  int dispatching_ = 0;
  std::vector<std::shared_ptr<void>> kept_;
  bool sourceHasEnded_ = false;
};

}  // namespace controls
