#pragma once

#include <string>

#include "control/web/commands.h"
#include "control/web/web_page.h"

namespace gantt::detail {

// What a page is to draw over the picture that it shows.
struct PictureChanges {
  const platform::Bitmap& picture;
  std::vector<platform::Rect> areas;
  bool isFirst;                        // so the page needs the texts of its script too
  const SeenPlaces* places = nullptr;  // while they are others than in the picture that it shows
};

// The JSON that gantt/web.h shows. Only a page that has told what it shows gets changes.
std::string writeReply(ActXBaseControl& control, const WebPage& web, const OpenPage& page,
                       const Outcome& outcome, const std::optional<PictureChanges>& changes);

// A dialog that waits for its input.
struct WaitingDialog {
  std::optional<int64_t> idleIn;        // for no longer than so many milliseconds
  std::optional<platform::Rect> caret;  // while there is something to type in
  std::optional<Text> copied;           // by the user, since the last reply
  Text focused;                         // what has the focus, for who can't see it
  std::optional<platform::Rect> focus;  // and where that is
  Text message;
  bool hasLostValue;  // a command that came meanwhile is not run
};
std::string writeDialogReply(ActXBaseControl& control, const WebPage& page,
                             const PictureChanges& changes, const WaitingDialog& dialog);

}  // namespace gantt::detail
