/*
 * Checks how the handler gathers time notches from its sources and finds the nearest one before or
 * after a time. The sources are asked at the first real question and the answers are kept, which a
 * counter in the test source makes visible. One long test adds, queries, changes and removes
 * sources in turn, so each step builds on the state left by the one before.
 */
#include "foundation/axis/notches.h"

#include <gtest/gtest.h>

namespace foundation {
namespace {

struct Source : KlObject {
  explicit Source(std::vector<Seconds> times) : times(std::move(times)) {}
  bool providesTimeMarks() const override { return true; }
  void collectTimeMarks(KlTimeNotchHandler& notches) override {
    ++asked;
    // Each notch names this source as its object, by which a found notch can be traced back to it.
    for (const Seconds time : times) notches.addNotch(time, this);
  }
  std::vector<Seconds> times;
  int asked = 0;
};

constexpr Seconds at(Seconds hour) { return 3600 * hour; }
// No notch becomes 0, which is how the table below writes it; this works because no source offers
// a notch at 0.
Seconds timeOf(const Notch* notch) { return notch ? notch->time : 0; }

TEST(TimeNotches, FindTheNearestNotchInAnyOrderOfQuestions) {
  // The times are out of order on purpose, and 12 from the other source belongs between them.
  const Ref<Source> source = make<Source>(std::vector{at(14), at(10)});
  const Ref<Source> other = make<Source>(std::vector{at(12)});
  Local<KlTimeNotchHandler> notches(nullptr);
  EXPECT_TRUE(notches.addSource(source.get()));
  EXPECT_TRUE(notches.addSource(other.get()));
  EXPECT_FALSE(notches.addSource(source.get()));
  EXPECT_FALSE(notches.addSource(nullptr));
  // Time 0 finds nothing, although 10 o'clock would follow, and does not make the handler ask its
  // sources.
  EXPECT_EQ(notches.findNotchAfter(0), nullptr);
  EXPECT_EQ(source->asked, 0);

  const struct {
    Seconds time, before, after, beforeWrapped, afterWrapped;
  } cases[] = {
      {at(12), at(10), at(14), at(10), at(14)}, {at(14), at(12), 0, at(12), at(10)},
      {at(10), 0, at(12), at(14), at(12)},      {at(20), at(14), 0, at(14), at(10)},
      {at(11), at(10), at(12), at(10), at(12)},
  };
  // A notch at the time itself is passed over: from 12 the neighbours are 10 and 14. Wrapped, the
  // search goes on at the other end, so after 14 comes 10.
  for (const auto& c : cases) {
    EXPECT_EQ(timeOf(notches.findNotchBefore(c.time)), c.before) << c.time;
    EXPECT_EQ(timeOf(notches.findNotchAfter(c.time)), c.after) << c.time;
    EXPECT_EQ(timeOf(notches.findNotchBefore(c.time, true)), c.beforeWrapped) << c.time;
    EXPECT_EQ(timeOf(notches.findNotchAfter(c.time, true)), c.afterWrapped) << c.time;
  }
  EXPECT_EQ(notches.findNotchAfter(at(11))->object, other.get());
  // One collection has served all questions so far.
  EXPECT_EQ(source->asked, 1);

  using enum KlTimeNotchHandler::Direction;
  const Seconds halfPastTwelve = at(12) + 1800;
  // The next notch, at 14, is an hour and a half away. With the last argument true, the search may
  // turn back to 12, half an hour behind.
  EXPECT_EQ(notches.findNotchWithin(after, halfPastTwelve, at(1), false), nullptr);
  EXPECT_EQ(timeOf(notches.findNotchWithin(after, halfPastTwelve, at(1), true)), at(12));
  // The distance is inclusive: 12 is exactly 1800 seconds away.
  EXPECT_EQ(timeOf(notches.findNotchWithin(before, halfPastTwelve, 1800, false)), at(12));

  other->times = {at(13)};
  // Kept notches stay in use until the handler is told; only then does 13 replace 12.
  notches.sourceMayHaveChanged(*other);
  EXPECT_EQ(timeOf(notches.findNotchAfter(at(11))), at(13));

  // Its notches go with a source, the others stay as they are.
  EXPECT_TRUE(notches.removeSource(other.get()));
  EXPECT_FALSE(notches.removeSource(other.get()));
  EXPECT_EQ(timeOf(notches.findNotchAfter(at(11))), at(14));
  EXPECT_EQ(source->asked, 1);
  EXPECT_TRUE(notches.removeAllSources());
  EXPECT_EQ(notches.findNotchAfter(at(11), true), nullptr);

  const Ref<Source> only = make<Source>(std::vector{at(12)});
  notches.addSource(only.get());
  EXPECT_EQ(notches.findNotch(after, at(12), true), nullptr);  // the time itself is no step
}

}  // namespace
}  // namespace foundation
