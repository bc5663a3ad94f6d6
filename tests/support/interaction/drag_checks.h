#pragma once

#include <functional>
#include <stdexcept>

#include "support/interaction/user.h"

namespace support {

struct Stroke {
  User::Point from;
  User::Point to;
  User::Keys keys = {};
  bool showsLive = true;  // new nodes and other rows wait for the release
};

template <class Args>
using EventOf = void (gantt::YcGantt::*)(gantt::YcGantt::Handler<Args>);

// Runs a drag that changes something in all the ways in which it can go, and expects that
// - refused, cancelled, or with a handler that throws it leaves all as it was, live or not;
// - accepted it raises each of its two events once, and the moves on its way make no difference.
// Answers the user after the plain one.
template <class Asking, class Telling>
User checkDrag(const std::function<User()>& make, Stroke stroke, EventOf<Asking> asking,
               EventOf<Telling> telling) {
  struct Heard {
    int asked = 0;
    int told = 0;
    std::function<void(Asking&)> answer = [](Asking&) {};
  };
  const auto heard = std::make_shared<Heard>();
  const auto listening = [&] {
    User user = make();
    user.chart.ConfigurationStorage();  // keys stand in the order in which they were first written
    (user.chart.*asking)([heard](Asking& args) { ++heard->asked, heard->answer(args); });
    (user.chart.*telling)([heard](Telling&) { ++heard->told; });
    return user;
  };
  const auto drag = [&](User& user, int moves) {
    user.drag(stroke.from, stroke.to, stroke.keys, moves);
  };

  User live = listening();
  const Snapshot before = live.snapshot();
  for (const int moves : {0, 3}) {
    SCOPED_TRACE(moves == 0 ? "at the release" : "live");
    if (moves > 0) live.useLiveUpdates();
    heard->answer = [](Asking& args) { args.ReturnStatus = gantt::YcReturnStatus::ycRetStatFalse; };
    drag(live, moves);
    EXPECT_TRUE(areSame(live.snapshot(), before)) << "refused";

    heard->answer = [](Asking&) { throw std::domain_error("no"); };
    EXPECT_THROW(drag(live, moves), std::domain_error);
    EXPECT_TRUE(areSame(live.snapshot(), before)) << "thrown";

    live.press(stroke.from, stroke.keys);
    live.hover(stroke.to, stroke.keys);
    EXPECT_TRUE(moves == 0 || !stroke.showsLive ? live.snapshot() == before
                                                : live.chart.RenderPng() != before.picture)
        << "under way";
    live.rightClick(stroke.to);
    live.release(stroke.to, stroke.keys);
    EXPECT_TRUE(areSame(live.snapshot(), before)) << "cancelled";
  }
  EXPECT_EQ(heard->told, 0);

  *heard = {};
  User plain = listening();
  drag(plain, 0);
  EXPECT_EQ(heard->asked, 1);
  EXPECT_EQ(heard->told, 1);
  const Snapshot after = plain.snapshot();
  EXPECT_NE(after, before);

  User moving = listening();
  drag(moving, 50);
  EXPECT_TRUE(areSame(moving.snapshot(), after)) << "with moves";
  drag(live, 3);
  EXPECT_TRUE(areSame(live.snapshot(), after)) << "live";
  return plain;
}

// For a drag that comes to nothing: the application isn't even asked.
template <class Asking>
void expectNoChange(User user, Stroke stroke, EventOf<Asking> asking) {
  (user.chart.*asking)([](Asking&) { ADD_FAILURE() << "asked"; });
  const Snapshot before = user.snapshot();
  user.drag(stroke.from, stroke.to, stroke.keys);
  EXPECT_TRUE(areSame(user.snapshot(), before));
}

}  // namespace support
