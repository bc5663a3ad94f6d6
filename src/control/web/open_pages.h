#pragma once

#include <list>
#include <optional>
#include <string>

#include "app/interaction/editing/shown_field.h"
#include "app/views/bar_view.h"
#include "control/web/marks.h"
#include "control/web/request.h"
#include "control/web/seen_pictures.h"

namespace gantt::detail {

// What a request has to tell beyond the state of the control.
struct Outcome {
  std::optional<app::Cursor> cursor = {};  // else that of the mouse
  app::Text tooltip = {};
  app::Text message = {};
  std::vector<int> missed = {};  // numbers of commands: what they meant is not where it was seen
  bool hasLostValue = false;     // the editor of the cell that it was for had been closed
  bool hasRefusedValue = false;  // and `message` says why
  std::optional<app::Text> cell = {};  // in which the visitor types while his page only looks
};

// What somebody holds with the mouse. Another process may have got it: then only the gesture is
// known.
struct Press {
  struct Grip {  // another press gets the same again, or has missed
    std::optional<app::BasicMode> mode = {};
    app::Action action = app::Action::none;
    app::Text task = {};               // by its name, as the plan may be loaded anew
    const GfObject* object = nullptr;  // or anything else, only to be compared
    bool operator==(const Grip&) const = default;
  };

  Gesture gesture;
  Point pixel = {};  // of the view
  // In which that was, and where the diagram began: panes move when the chart gets another size.
  app::RyBarChartComponent pane = app::RyBarChartComponent::None;
  Point corner = {};
  Grip grip = {};
  std::optional<Point> place = {};  // of the task
  uint32_t leftDate = 0;            // to which the view had been scrolled
  bool scrollsRows = false;         // since then
};

// What a control remembers of one page that shows it.
struct OpenPage {
  std::string id;
  std::string visitor = {};
  std::optional<app::PixelSize> size = {};  // of its picture, if it has told that
  SeenPictures pictures = {};
  // Where it has scrolled to, and what its visitor has marked, while the control shows those of
  // another page; nothing for a page that goes where the application leads it.
  std::optional<app::RyBarView::Place> place = {};
  std::optional<Marks> marks = {};

  // What its visitor had begun when another page did something. He goes on with it when he does
  // something again himself.
  std::optional<app::ShownField> edit = {};
  std::optional<Press> press = {};  // the latest, until that is released or given up
  bool hasPressed = false;          // here, and not only in a process that has ended since

  // A request comes again when its reply has got lost. It gets the same one, and isn't run twice.
  std::optional<int> latestRequest = {};
  Outcome outcome = {};
};

// There may be many, and none says that it has been closed: the one that has been silent longest
// makes room for a new one.
class OpenPages {
 public:
  static constexpr std::size_t kMost = 200;
  static constexpr std::size_t kMostBytes = 16 * 1024 * 1024;  // of what is kept of their pictures

  OpenPage& visit(const std::string& id);  // known or new
  OpenPage* find(const std::string& id);
  // Of a control that has been replaced, and of one whose nodes are there again.
  void forgetPlaces();
  void keepPlaces(const app::SameNodes& same);
  // To the date or the row that a program has chosen since then, and to what it has marked.
  void lead(app::RyBarView& view, const app::RyBarView::Leads& then);
  const Marks& getMarksForAll() const { return marksForAll_; }
  // The one that has just been painted for a page, which still shows `seen`.
  void keepPicture(OpenPage& page, const std::string& seen, SeenPicture picture);

 private:
  void boundPictures();

  std::shared_ptr<const SeenPlaces> places_;  // the latest
  Marks marksForAll_;                         // by a program
  std::list<OpenPage> pages_;                 // the one that was heard last is the first
};

}  // namespace gantt::detail
