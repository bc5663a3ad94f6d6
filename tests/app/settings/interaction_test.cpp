/*
 * Checks the settings for updates during interaction and for the additional views by reading them
 * from a configuration, changing them and writing them back. The stored text or a second handler
 * then shows what has survived. The timer test stands apart: it uses a window that counts timer
 * messages and needs no control.
 */
#include <gtest/gtest.h>

#include "app/settings/configured.h"
#include "app/settings/interaction/additional_views.h"
#include "app/settings/interaction/timer.h"
#include "app/settings/interaction/update_behaviors.h"
#include "platform/ui/window.h"

namespace app {
namespace {

using enum UpdateTrigger;

TEST(UpdateBehaviors, AnEmptyConfigurationHasTheTwoBuiltInOnes) {
  Configured control;
  RyUpdateBehaviorHandler behaviors(control.holder);
  ASSERT_EQ(control.read(behaviors).size(), 2);
  EXPECT_EQ(behaviors.getCurrentName(), u"Standard");
  EXPECT_EQ(behaviors.lookupTrigger(UpdateContext::nodeDates), (UpdateTiming{onMouseUp, 0}));
  EXPECT_EQ(behaviors.lookupTrigger(UpdateContext::nodeGroup, u"LiveUpdate"),
            (UpdateTiming{onPause, 500}));

  behaviors.setCurrentName(u"LiveUpdate");
  control.write(behaviors);
  const Text written = control.contents();
  RyUpdateBehaviorHandler again(control.holder);
  EXPECT_EQ(control.read(again).lookupTrigger(UpdateContext::nodeDates),
            (UpdateTiming{onMouseMove, 500}));
  // An unknown name gives the timing of the standard behavior, not that of the current one, which
  // is LiveUpdate by now.
  EXPECT_EQ(again.lookupTrigger(UpdateContext::nodeDates, u"Unknown"),
            (UpdateTiming{onMouseUp, 0}));
  control.write(again);
  EXPECT_EQ(control.contents(), written);
}

TEST(UpdateBehaviors, BuiltInOnesIgnoreTheirEntriesAndOwnOnesAreCompleted) {
  // The ID decides what is built in: the first entry is found as "Standard" despite its name
  // "Old", and its line for 101 is dropped. "Own" has no ID, keeps its lines and is filled up to
  // 35 entries.
  Configured control(
      u"[BarUpdateBehavior_1]\nName=Old\nUpdateBehaviorID=RY_STANDARD\n1=101,OnMouseMove,9\n"
      u"[BarUpdateBehavior_2]\nName=Own\n1=101,OnMouseMove\n2=102,Sometimes,100\n"
      u"[BarUpdateBehavior_3]\nName=Live\nUpdateBehaviorID=RY_LIVE_UPDATE\nVersion=102");
  RyUpdateBehaviorHandler behaviors(control.holder);
  ASSERT_EQ(control.read(behaviors).size(), 3);
  EXPECT_EQ(behaviors.find(u"Standard")->findTiming(UpdateContext::nodeDates), UpdateTiming());
  EXPECT_FALSE(behaviors.find(u"LiveUpdate")->setDelay(UpdateContext::nodeDates, 1));

  RyUpdateBehavior& own = *behaviors.find(u"Own");
  EXPECT_TRUE(own.isModifiable());
  EXPECT_EQ(own.entries().size(), 35u);
  // The word "Sometimes" is no trigger, but the delay beside it is kept.
  EXPECT_EQ(own.findTiming(UpdateContext::nodeGroup), (UpdateTiming{unknown, 100}));
  EXPECT_TRUE(own.setDelay(UpdateContext::nodeDates, 20));
  EXPECT_TRUE(own.setTrigger(UpdateContext::nodeGroup, onPause));
  control.write(behaviors);
  EXPECT_EQ(control.stored(u"BarUpdateBehavior_2", u"1"), u"101,OnMouseMove,20");
  EXPECT_EQ(control.stored(u"BarUpdateBehavior_2", u"2"), u"102,OnPauseWhileMouseMoving,100");
  EXPECT_TRUE(behaviors.isKnownContextId(1400));
  EXPECT_FALSE(behaviors.isKnownContextId(401));
}

TEST(AdditionalViews, TheWorldViewTakesOverItsOlderKeys) {
  Configured control(
      u"[Parameter]\nWorldViewVisibility=YES\nWorldViewPosition=10,20,-1,300\n"
      u"WorldViewPhantomColor=RGB(1,2,3)");
  RyAdditionalViewHandler views(control.holder);
  KlBAIniFile ini(control.holder);
  // The older keys are imported after the normal reading, so that they change views which exist
  // already. Writing then stores them in the view's own section and removes them from [Parameter].
  control.read(views).importLegacyWorldViewSettings(ini);
  control.write(views);
  EXPECT_EQ(control.stored(u"Parameter", u"WorldViewPosition"), u"(none)");
  EXPECT_EQ(control.stored(u"BarAdditionalView_2", u"Name"), u"LegendView");
  EXPECT_EQ(control.stored(u"BarAdditionalView_2", u"MarkingColor"), u"(none)");

  const auto& world = *control.read(views).getAdditionalViewByType(AdditionalViewType::world);
  // The width of -1 in the old position is replaced by 100; the other three numbers are taken as
  // they are.
  EXPECT_EQ(std::tuple(world.getLeft(), world.getTop(), world.getWidth(), world.getHeight()),
            std::tuple(10, 20, 100, 300));
  EXPECT_EQ(world.getWorldViewMarkingColor(), 0xFF010203);
  EXPECT_TRUE(world.isShown());
  views.setViewsSuppressed(true);
  EXPECT_TRUE(world.isVisible());
  EXPECT_FALSE(world.isShown());
}

TEST(AdditionalViews, TogglingIsWrittenBackWithTheUsersChanges) {
  Configured control;
  RyAdditionalViewHandler views(control.holder);
  control.read(views);
  EXPECT_EQ(views.find(u"WorldView")->getWorldViewMarkingColor(), 0xFF00FF00);
  control.write(views);
  // The full write comes first, so the YES found below can only stem from writing the interactive
  // changes.
  views.toggleAdditionalViewVisibility(AdditionalViewType::legend);
  KlBAIniFile ini(control.holder);
  views.writeInteractiveChanges(ini);
  EXPECT_EQ(control.stored(u"BarAdditionalView_2", u"Visible"), u"YES");
}

TEST(Timer, SendsItsMessagesUnlessItIsSuspended) {
  using namespace std::chrono_literals;
  using namespace platform;
  int messages = 0;
  const Window window({0, 0, 1, 1}, nullptr, [&](Window&, const Message& message) {
    return messages += message.kind == Message::timer;
  });
  Timers timers;
  const auto firesWithin = [&](std::chrono::hours time) {
    messages = 0;
    // The timers are run up to a time in the future, so no hours have to pass. Each call counts
    // from the present, not from the end of the call before.
    timers.run(Timers::Clock::now() + time);
    return messages > 0;
  };
  {
    KlBATimer timer(timers, window.handle(), 7, 2h);
    EXPECT_FALSE(firesWithin(1h));
    timer.suspend();
    EXPECT_FALSE(firesWithin(3h));
    // A limited suspension ends by itself: the message comes within the hour, although the
    // interval is 2 hours. reInitialize() then brings the full interval back.
    timer.suspend(30min);
    EXPECT_TRUE(firesWithin(1h));
    timer.reInitialize();
    EXPECT_FALSE(firesWithin(1h));
    EXPECT_TRUE(firesWithin(3h));
  }
  // The timer was destroyed with its block, so even 9 hours bring no message to the window.
  EXPECT_FALSE(firesWithin(9h));
}

}  // namespace
}  // namespace app
