/*
 * Turns left and right around between a page and the control, for requests on their way in and
 * replies on their way out. Both use the same reflection across the width, which undoes itself
 * when applied twice; heights and vertical scrolling stay as they are.
 */
#include "control/web/mirroring.h"

#include <nlohmann/json.hpp>

#include "app/interaction/mouse_handler.h"
#include "app/views/bar_view.h"
#include "app/views/scrolling.h"

namespace gantt::detail {
namespace {

using Json = nlohmann::json;

void exchange(Json& word, const char* one, const char* other) {
  word = word == one ? Json(other) : word == other ? Json(one) : word;
}

// The right edge becomes the left one: in a width of 1000, x 100 and width 200 give x 700. Null,
// as for an absent editor, stays null.
void mirrorPlace(Json& object, int width) {
  if (!object.is_null()) object["x"] = width - int(object["x"]) - int(object["width"]);
}

}  // namespace

Request mirrored(Request request, ActXBaseControl& control) {
  RyBarView& view = control.view();
  request.at = acrossPicture(control, request.at);
  const KeyCode key{request.key};
  if (key == KeyCode::left || key == KeyCode::right) {
    request.key = static_cast<int>(key == KeyCode::left ? KeyCode::right : KeyCode::left);
  }
  Request::Scroll& scroll = request.scroll;
  if (request.command != Request::Command::scroll || scroll.axis != ScrollAxis::horizontal) {
    return request;
  }
  scroll.lines = -scroll.lines;
  const std::optional<ScrollRange> range = getScrollRange(view, scroll.pane, scroll.axis);
  // With length 500 and page 100, position 0 becomes 400. Without a range the position stays as
  // posted.
  if (scroll.position && range) scroll.position = range->length - range->page - *scroll.position;
  return request;
}

void mirror(Json& reply) {
  const int width = reply["width"];
  for (const char* const list : {"panes", "scrollBars", "splitters"}) {
    for (Json& one : reply[list]) mirrorPlace(one, width);
  }
  for (Json& bar : reply["scrollBars"]) {
    if (!bar["vertical"])
      bar["position"] = int(bar["max"]) - int(bar["page"]) - int(bar["position"]);
  }
  mirrorPlace(reply["editor"], width);
  if (!reply["editor"].is_null()) exchange(reply["editor"]["align"], "left", "right");
  exchange(reply["cursor"], "w-resize", "e-resize");

  Json& phantom = reply["phantom"];
  // Whatever concerns other parts of the reply has to come before this return.
  if (phantom.is_null()) return;
  mirrorPlace(phantom, width);
  constexpr int kStart = 2, kEnd = 4;  // which edge follows the pointer
  const int moves = phantom["modificationType"];
  // Swaps the two bits and keeps the others: 3 becomes 5, and 6 stays 6.
  phantom["modificationType"] =
      (moves & ~(kStart | kEnd)) | (moves & kStart ? kEnd : 0) | (moves & kEnd ? kStart : 0);
}

}  // namespace gantt::detail
