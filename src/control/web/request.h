#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/interaction/base/actions.h"
#include "app/interaction/base/mouse_input.h"
#include "app/views/picture.h"
#include "control/web/seen_places.h"
#include "gantt/dialogs.h"
#include "gantt/web.h"
#include "vocabulary/scrolling.h"

namespace gantt::detail {

class WebPage;

// In percent.
inline constexpr int kLeastPixelRatio = 50;
inline constexpr int kGreatestPixelRatio = 400;

// Where somebody has used the mouse, and what he had before him.
struct Gesture {
  app::KeyState keys = {};
  app::PicturePoint at = {};                // of that picture
  bool byFinger = false;                    // whose tip covers some pixels around it
  std::optional<std::string> picture = {};  // its name
  std::optional<Spot> there = {};           // what lay at the point; else this process may know it
  std::optional<Spot> latest = {};          // and in a newer picture, too new for him to notice
};

// One command of a page.
struct Request {
  enum class Command {
    none,
    refresh,
    click,
    rightClick,
    doubleClick,
    press,
    release,
    drop,
    cancel,
    scroll,
    zoom,
    key,
    tooltip,
    paint,
  };
  struct Scroll {
    app::RyBarChartComponent pane{};
    app::ScrollAxis axis{};
    std::optional<int> position = {};  // or else
    int lines = 0;
  };

  int number = 1;  // among those that come together
  Command command = Command::none;
  std::optional<app::BasicMode> mode = {};  // what the mouse does on that page
  Gesture gesture = {};
  std::optional<Gesture> press = {};  // of a release: another process may have got that
  int key = 0;
  std::vector<app::Text> records = {};  // that are dropped, each as a line of a data file
  Scroll scroll = {};
  int zoomSteps = 0;                   // in or, below 0, out
  std::optional<app::Text> cell = {};  // the name of the one in which the visitor types
  std::optional<app::Text> value = {};
  std::optional<app::Text> former = {};  // what the cell showed when he began
};

// The posted fields of one control, checked.
struct Post {
  std::vector<Request> requests;  // at least one

  // What the page shows, or wants to be shown.
  std::optional<app::PixelSize> size = {};
  std::optional<int> pixelRatio = {};    // in percent
  std::optional<std::string> seen = {};  // the name of its picture
  std::string page = {};                 // tells it apart from others of the same control
  std::string visitor = {};              // who may have opened several of them
  std::optional<int> number = {};        // among the requests of that page

  bool paints() const;
};

struct PictureScale {
  app::PixelSize size;
  int pixelRatio;  // in percent
};

// Throws YcOutOfRangeException for all that is malformed, or not allowed. `present` holds for what
// the page leaves as it is.
Post readPost(const YcRequest& fields, const WebPage& page, const PictureScale& present);
// What mouse and keys do in a dialog; nothing for other posts.
std::optional<YcInput> readInput(const YcRequest& fields, const std::string& controlId);

}  // namespace gantt::detail
