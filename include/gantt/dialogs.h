#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "gantt/enums/control.h"

// A dialog is drawn over the chart's picture. The call that opens it returns when it is closed;
// meanwhile it asks the application for the user's input, one at a time:
//
//   chart.SetInputSource([&](auto until) {
//     showToTheUser(chart.RenderDesktopPng());
//     return nextInputOfTheUser(until);
//   });
//   chart.OpenAboutBox();
//
// With a source, a double click on a bar opens the record editor. What the program changes in the
// meantime waits for the end of the dialog, unless the source writes it into the chart, as it may.
namespace gantt {

// A key that gives a character comes as ycKeyDown, ycText and ycKeyUp; a double click as ycPress,
// ycRelease, ycDoubleClick and ycRelease.
enum class YcInputKind : std::int32_t {
  ycIdle,  // nothing but time has passed
  ycMove,
  ycPress,
  ycDoubleClick,
  ycRelease,
  ycRightClick,
  ycWheel,
  ycKeyDown,
  ycKeyUp,
  ycText,
};

struct YcInput {
  YcInputKind Kind = YcInputKind::ycIdle;
  int X = 0;  // in pixels of RenderDesktopPng
  int Y = 0;
  bool Shift = false;
  bool Control = false;
  bool Alt = false;
  int Key = 0;            // its Windows code
  int Notches = 0;        // of the wheel; positive is down
  std::string Text = {};  // what was typed; with Control and V, what the user's clipboard has
};

// Waits for the next input. With a time it answers an idle one then at the latest, so that a tool
// tip can appear. While pages are printed that time has always come: the source shows how far they
// are, and answers without waiting. Answering nothing cancels all dialogs that are open.
using YcInputSource = std::function<std::optional<YcInput>(
    std::optional<std::chrono::steady_clock::time_point> until)>;

// F1, or the button "Help".
struct YcHelpRequestedEventArgs {
  YcDialogType DialogType;  // other dialogs have numbers without a name
};

}  // namespace gantt
