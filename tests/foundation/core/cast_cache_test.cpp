/*
 * Checks that dynamic_cast answers correctly when the same questions return in several rounds,
 * with objects of different classes and with one still being built.
 */
#include <gtest/gtest.h>

namespace {

struct Root {
  virtual ~Root() = default;
};
struct Left : Root {
  long left = 0;
};
struct Right : Root {
  long right = 0;
};
// Has two Root parts at different addresses, so the way to a target depends on the part asked.
struct Both : Left, Right {};

// Hides the object's type from the compiler.
template <class To>
To* castOf(Root* root) {
  Root* const volatile unknown = root;
  return dynamic_cast<To*>(unknown);
}

struct AsksWhileItIsMade : Root {
  AsksWhileItIsMade();
  bool wasWhole;
};
struct Whole : AsksWhileItIsMade {};
// While this runs the object is no Whole yet, so the cast gives null.
AsksWhileItIsMade::AsksWhileItIsMade() : wasWhole(castOf<Whole>(this)) {}

TEST(RememberedCasts, TellBasesAndStagesApart) {
  for (int time = 0; time < 3; ++time) {
    Both both;
    Left left;
    EXPECT_EQ(castOf<Both>(static_cast<Left*>(&both)), &both);
    EXPECT_EQ(castOf<Both>(static_cast<Right*>(&both)), &both);
    EXPECT_EQ(castOf<Right>(static_cast<Left*>(&both)), static_cast<Right*>(&both));
    EXPECT_EQ(castOf<Right>(&left), nullptr);
    Whole whole;
    EXPECT_FALSE(whole.wasWhole);
    EXPECT_EQ(castOf<Whole>(&whole), &whole);
  }
}

}  // namespace
