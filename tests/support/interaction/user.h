#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "app/interaction/mouse_handler.h"
#include "control/base/control.h"
#include "gantt/gantt.h"
#include "support/control/plans.h"

namespace support {

// All that a refused drag has to leave as it was.
struct Snapshot {
  std::string records;
  gantt::YcConfigurationStorage configuration;
  std::string picture;
  bool operator==(const Snapshot&) const = default;
  // A failure names the first lines that differ, and files with the pictures.
  friend testing::AssertionResult areSame(const Snapshot& one, const Snapshot& other);
};

// A person with a mouse, at a control. In the small plan the rows lie at y = 63, 93 and 123, a day
// is 11 pixels wide, and the second bar reaches from x = 514 to 646.
class User {
 public:
  using Point = app::Point;
  using Keys = app::KeyState;
  static constexpr Keys kShift{.shift = true};
  static constexpr Keys kControl{.control = true};

  explicit User(const gantt::YcConfigurationStorage& storage = testLook())
      : chart(smallPlan(storage)) {}
  explicit User(gantt::YcGantt loaded) : chart(std::move(loaded)) {}

  gantt::YcGantt chart;

  // Each is one public call: pending events come at its end, and what a handler throws comes out.
  void hover(Point at, Keys keys = {});
  void press(Point at, Keys keys = {});
  void release(Point at, Keys keys = {});
  void click(Point at, Keys keys = {});
  void rightClick(Point at, Keys keys = {});
  void doubleClick(Point at, Keys keys = {});
  void key(app::KeyCode code, Keys keys = {});
  void drag(Point from, Point to, Keys keys = {}, int moves = 0);  // that many lie between

  // The chart follows every move of later drags.
  void useLiveUpdates();

  // For a look inside. What may change something or raise an event goes through `inside`.
  gantt::detail::ActXBaseControl& control() const;
  app::RyMouseHandler& mouse() const { return control().mouse(); }
  template <class Work>
  auto inside(const Work& work) {
    return control().run([&] { return work(mouse()); });
  }

  Snapshot snapshot();
  std::vector<std::string> rows();  // the IDs of the nodes from the top down
  int xOf(gantt::DateTime date);
  int yOf(const std::string& nodeId);  // the middle of its bar
};

class InteractionTest : public testing::Test, public User {
 protected:
  using User::User;
};

}  // namespace support
