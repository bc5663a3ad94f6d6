#pragma once

#include <string>

#include "control/web/commands.h"
#include "control/web/web_page.h"

namespace gantt::detail {

// What a page is to draw over the picture that it shows.
struct PictureChanges {
  const platform::Bitmap& picture;
  std::vector<platform::Rect> areas;
};

// The JSON that gantt/web.h shows. Only a page that has told what it shows gets changes.
std::string writeReply(ActXBaseControl& control, const WebPage& page, const Outcome& outcome,
                       const std::optional<PictureChanges>& changes);
// While a dialog waits for its input, and for no longer than that many milliseconds.
std::string writeDialogReply(const WebPage& page, const PictureChanges& changes,
                             std::optional<int64_t> idleIn);

}  // namespace gantt::detail
